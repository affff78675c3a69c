#include <gtest/gtest.h>

#include <string_view>

#include "engine/files/Files.h"
#include "engine/files/Resources.h"
#include "library/foundation/maths/Vectors.h"
#include "library/foundation/program/GameConfig.h"
#include "library/storage/names/ReflectionInvoker.h"
#include "library/storage/records/KeyValueConfigLoader.h"
#include "tests/EnvironmentGuard.h"
#include "tests/TemporaryFolder.h"

namespace vorel {
namespace {

struct Lamp : KeyValueConfigLoader {
    float GetGlow() const { return glow; }
    void SetGlow(float value) { shown = value; }
    void OnLoaded() override { ++loads; }
    void CollectEntries() override {
        AddEntry({u"name", nullptr, [this](const std::any& value) { written = std::any_cast<Text>(value); }});
    }

    int32_t count = 1;
    float glow = 1;
    bool isLit = false;
    Text name = u"lamp";
    FloatVector4 place;
    int32_t loads = 0;
    float shown = 0;
    Text written;
};

class KeyValueConfigLoaderTest : public testing::Test {
protected:
    KeyValueConfigLoaderTest() {
        ReflectionInvoker::Register<Lamp>(u"hall.Lamp")
            .Add(u"count", &Lamp::count)
            .Add(u"glow", &Lamp::glow)
            .Add(u"isLit", &Lamp::isLit)
            .Add(u"name", &Lamp::name)
            .Add(u"place", &Lamp::place)
            .AddProperty(u"Glow", &Lamp::GetGlow, &Lamp::SetGlow)
            .Mark(u"glow", true)
            .Mark(u"name", true)
            .Mark(u"count", false);
        constexpr std::string_view Lines =
            "glow = 2.5\ncount = many\nheight = 3\nno sign\nisLit=True\nname = by the door \nplace = 1, 2, "
            "3, 4\n";
        engine::Files::Write(content / "config/Lamp.txt", std::vector<uint8_t>(Lines.begin(), Lines.end()));
        engine::Resources::Refresh();
    }

    const TemporaryFolder content;
    const EnvironmentGuard folder{"CONCOURSE_CONTENT", content.Path().c_str()};
    Lamp lamp;
};

TEST_F(KeyValueConfigLoaderTest, ReadsTheFieldsOnceAndPassesOverWrongLines) {
    GameConfig::DesktopMode = false;
    lamp.LoadFromTextAsset();
    EXPECT_EQ(lamp.glow, 2.5f);
    EXPECT_EQ(lamp.count, 1);
    EXPECT_TRUE(lamp.isLit);
    EXPECT_EQ(lamp.name, u"by the door");
    EXPECT_EQ(lamp.place, (FloatVector4{1, 2, 3, 4}));

    lamp.glow = 3;
    lamp.LoadFromTextAsset();
    EXPECT_EQ(lamp.glow, 3);
    EXPECT_EQ(lamp.loads, 2);
}

TEST_F(KeyValueConfigLoaderTest, KeepsWhatIsBuiltInOnTheDesktop) {
    GameConfig::DesktopMode = true;
    lamp.LoadFromTextAsset();
    EXPECT_EQ(lamp.glow, 1);
    EXPECT_EQ(lamp.loads, 1);
}

TEST_F(KeyValueConfigLoaderTest, HandsMarkedFieldsToPropertiesAndEntries) {
    lamp.glow = 4;
    KeyValueConfigLoader::ApplyEntries(lamp, true);
    EXPECT_EQ(lamp.shown, 4);
    EXPECT_EQ(lamp.written, u"lamp");
}

TEST_F(KeyValueConfigLoaderTest, HandsOnTheFieldsOfAnyObject) {
    struct Sign {
        int32_t GetSize() const { return shown; }
        void SetSize(int32_t size) { shown = size; }
        int32_t wanted = 3, shown = 0;
    } sign;
    ReflectionInvoker::Register<Sign>(u"Sign")
        .Add(u"size_", &Sign::wanted)
        .AddProperty(u"Size", &Sign::GetSize, &Sign::SetSize)
        .Mark(u"size_", false);
    KeyValueConfigLoader::ApplyEntries(sign, true);
    EXPECT_EQ(sign.shown, 0);
    KeyValueConfigLoader::ApplyEntries(sign, false);
    EXPECT_EQ(sign.shown, 3);
}

TEST_F(KeyValueConfigLoaderTest, ExistsOnceAskedFor) {
    EXPECT_EQ(KeyValueConfigLoader::GetInstance<Lamp>(), nullptr);
    Lamp& made = KeyValueConfigLoader::GetOrCreate<Lamp>();
    EXPECT_EQ(KeyValueConfigLoader::GetInstance<Lamp>(), &made);
    EXPECT_EQ(&KeyValueConfigLoader::GetOrCreate<Lamp>(), &made);
}

}  // namespace
}  // namespace vorel
