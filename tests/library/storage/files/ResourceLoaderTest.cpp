/*
 * Checks which file ResourceLoader chooses for a name, given the language, the density of the
 * display, the prefix of the title and the ending. The fixture points the content folder to a
 * temporary one through an environment variable, and Ship puts files there. What
 * ResolveLanguagePath lists is the order in which the loading methods try the variants.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

#include "engine/files/Files.h"
#include "engine/files/Resources.h"
#include "library/foundation/program/DisplayMetrics.h"
#include "library/foundation/program/GameConfig.h"
#include "library/storage/files/ResourceLoader.h"
#include "library/storage/packing/XorScrambler.h"
#include "tests/EnvironmentGuard.h"
#include "tests/TemporaryFolder.h"

namespace vorel {
namespace {

class ResourceLoaderTest : public testing::Test {
protected:
    // The density is static and would otherwise carry over into later tests. 1.6 stands for 256
    // dots per inch, which belongs to the 320dpi folder.
    void TearDown() override { DisplayMetrics::SetDensity(1.6f); }

    void Ship(const std::string& name, const std::string& bytes) {
        engine::Files::Write(content / name, std::vector<uint8_t>(bytes.begin(), bytes.end()));
        // The index of resources is brought up to date after the write so that the next lookup
        // finds the new file.
        engine::Resources::Refresh();
    }
    static std::string Read(const Bytes& bytes) {
        return bytes.IsNull() ? "none" : std::string(bytes.begin(), bytes.end());
    }

    const TemporaryFolder content;
    // Has to follow content, whose path it takes. Members are destroyed in reverse, so the
    // variable is restored before the folder goes.
    const EnvironmentGuard folder{"CONCOURSE_CONTENT", content.Path().c_str()};
};

TEST_F(ResourceLoaderTest, TriesTheClosestVariantFirst) {
    // Density 1 is 160 dots per inch. That folder comes first, then the denser ones, then 120dpi
    // and last the plain folder, and in each the English file goes before the general one.
    DisplayMetrics::SetDensity(1);
    const Array<Text> names = ResourceLoader::ResolveLanguagePath(u"images/logo.png");
    EXPECT_EQ(std::vector<Text>(names.begin(), names.end()),
              (std::vector<Text>{
                  u"images/160dpi/en/logo.png",
                  u"images/160dpi/logo.png",
                  u"images/240dpi/en/logo.png",
                  u"images/240dpi/logo.png",
                  u"images/320dpi/en/logo.png",
                  u"images/320dpi/logo.png",
                  u"images/120dpi/en/logo.png",
                  u"images/120dpi/logo.png",
                  u"images/en/logo.png",
                  u"images/logo.png",
              }));
}

TEST_F(ResourceLoaderTest, ChoosesTheFolderOfTheDisplay) {
    const struct {
        float dotsPerInch;
        Text folder;
    } cases[] = {
        {139, u"120dpi/"},
        {140, u"160dpi/"},
        {179, u"160dpi/"},
        {185, u"120dpi/"},
        {190, u"240dpi/"},
        {249, u"240dpi/"},
        {250, u"320dpi/"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.dotsPerInch);
        DisplayMetrics::SetDensity(c.dotsPerInch / 160);
        // The first name is the English variant in the same folder, so the second shows the folder
        // alone.
        EXPECT_EQ(ResourceLoader::ResolveLanguagePath(u"logo")[1], c.folder + u"logo");
    }
}

TEST_F(ResourceLoaderTest, LoadsTheBestVariantThatExists) {
    Ship("logo", "plain");
    EXPECT_EQ(Read(ResourceLoader::LoadResourceBytes(u"logo.png")), "plain");
    Ship("en/logo.png", "English");
    EXPECT_EQ(Read(ResourceLoader::LoadResourceBytes(u"logo.png")), "English");
    // This way of loading skips the language folder, so it finds the plain file although an
    // English one exists.
    EXPECT_EQ(Read(ResourceLoader::LoadBytesOnMainThread(u"logo.png")), "plain");
    Ship("other/320dpi/logo.png", "other");
    EXPECT_EQ(Read(ResourceLoader::LoadResourceBytesIn(u"other", u"logo.png")), "other");
    EXPECT_EQ(Read(ResourceLoader::LoadResourceBytes(u"missing")), "none");

    EXPECT_TRUE(ResourceLoader::Exists(u"logo.png"));
    // Exists and OpenResourceStream look in the named folder itself and miss the file in
    // other/320dpi. OpenLocalizedStream tries the variants and finds its five bytes.
    EXPECT_FALSE(ResourceLoader::Exists(u"other/logo.png"));
    EXPECT_EQ(ResourceLoader::OpenResourceStream(u"other/logo.png"), nullptr);
    EXPECT_EQ(ResourceLoader::OpenLocalizedStream(u"other/logo.png")->Available(), 5);

    Ship("station/logo", "of the title");
    // With the prefix set, the title's own file goes before the general one of the same name.
    GameConfig::KeyPrefix = u"station/";
    EXPECT_EQ(Read(ResourceLoader::LoadResourceBytes(u"logo")), "of the title");
}

TEST_F(ResourceLoaderTest, UnscramblesMarkedFilesWhenToldTo) {
    Ship("table.scrambled", "a");
    Ship("below/table.scrambled", "a");
    // The key is the one byte that turns a into b. As long as the option is off the bytes come
    // back as stored, and even with it on the file in the folder below is left as it is.
    XorScrambler::PushKey({'a' ^ 'b'});
    EXPECT_EQ(Read(ResourceLoader::LoadResourceBytes(u"table.scrambled")), "a");
    ResourceLoader::SetOptions(true);
    EXPECT_EQ(Read(ResourceLoader::LoadResourceBytes(u"table.scrambled")), "b");
    EXPECT_EQ(Read(ResourceLoader::LoadResourceBytes(u"below/table.scrambled")), "a");
    // Takes the key off again, so it doesn't stay in use after this test.
    XorScrambler::PopKey();
}

TEST_F(ResourceLoaderTest, TakesNoSpacesAroundThePartsOfAName) {
    const Array<Text> names = ResourceLoader::ResolveLanguagePath(u"maps / east / hall.png");
    // The last name is the plain one without language or density, so it shows just how the given
    // name was cleaned.
    EXPECT_EQ(names[names.Length() - 1], u"maps/east/hall.png");
}

}  // namespace
}  // namespace vorel
