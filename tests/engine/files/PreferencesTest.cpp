#include <gtest/gtest.h>

#include <limits>
#include <string>

#include "engine/files/Files.h"
#include "engine/files/Preferences.h"
#include "engine/program/Error.h"
#include "tests/FaultyDisk.h"
#include "tests/TemporaryFolder.h"

namespace engine {
namespace {

TEST(Preferences, OutlastTheProgramWithAnyKeyAndText) {
    const TemporaryFolder folder;
    const auto file = folder / "below" / "preferences";
    const std::string texts[] = {
        "",
        "a\tb\nc\r\n\\n\\",
        "end",
        std::string("\0\xff", 2),
        std::string(300'000, '\n'),
    };
    {
        Preferences preferences(file);
        for (const std::string& text : texts) preferences.SetString("key " + text, text);
        preferences.SetInt("int", std::numeric_limits<int32_t>::min());
        preferences.SetFloat("float", 0.1f);
        preferences.SetInt("dropped", 1);
        preferences.Save();
        preferences.DeleteKey("dropped");
        preferences.Save();
    }
    const Preferences preferences(file);
    for (const std::string& text : texts) EXPECT_EQ(preferences.GetString("key " + text, "none"), text);
    EXPECT_EQ(preferences.GetInt("int"), std::numeric_limits<int32_t>::min());
    EXPECT_EQ(preferences.GetFloat("float"), 0.1f);
    EXPECT_FALSE(preferences.HasKey("dropped"));

    EXPECT_EQ(preferences.GetInt("float", 7), 7);
    EXPECT_EQ(preferences.GetFloat("int", 7), 7);
    EXPECT_EQ(preferences.GetString("int", "other type"), "other type");
    EXPECT_EQ(std::filesystem::status(file).permissions(), std::filesystem::perms(0600));
}

TEST(Preferences, ACutOffFileIsSetAside) {
    const TemporaryFolder folder;
    const auto file = folder / "preferences";
    Preferences written(file);
    written.SetInt("volume", 80);
    written.SetString("name", "Ada\n");
    written.Save();
    const std::vector<uint8_t> whole = Files::Read(file).value();

    for (size_t length = 0; length + 1 < whole.size(); length += 7) {
        SCOPED_TRACE(length);
        const std::vector<uint8_t> cut(whole.begin(), whole.begin() + static_cast<std::ptrdiff_t>(length));
        Files::Write(file, cut);
        Preferences preferences(file);
        EXPECT_FALSE(preferences.HasKey("volume"));
        EXPECT_EQ(Files::Read(folder / "preferences.damaged"), cut);
        preferences.SetInt("volume", 20);
        preferences.Save();
        EXPECT_EQ(Preferences(file).GetInt("volume"), 20);
    }
}

TEST(Preferences, AFileThatCannotBeOpenedJustNowIsNotDamaged) {
    const TemporaryFolder folder;
    const std::filesystem::path file = folder / "preferences";
    Preferences healthy(file);
    healthy.SetInt("volume", 80);
    healthy.SetInt("width", 640);
    healthy.Save();

    std::filesystem::rename(file, folder / "away");
    std::filesystem::create_symlink(file, file);  // leads nowhere, and so fails to open
    Preferences unlucky(file);
    std::filesystem::rename(folder / "away", file);
    unlucky.SetInt("width", 800);
    unlucky.Save();

    EXPECT_EQ(Preferences(file).GetInt("volume"), 80);
    EXPECT_EQ(Preferences(file).GetInt("width"), 800);
}

TEST(Preferences, AFailedSaveCanBeTriedAgain) {
    const TemporaryFolder folder;
    Preferences preferences(folder / "preferences");
    preferences.SetInt("volume", 80);
    {
        const FaultyDisk disk(FaultyDisk::Fault::Once, 1);
        EXPECT_THROW(preferences.Save(), IoError);
    }
    preferences.Save();
    EXPECT_EQ(Preferences(folder / "preferences").GetInt("volume"), 80);
}

}  // namespace
}  // namespace engine
