#include <gtest/gtest.h>

#include <csignal>
#include <cstdlib>

#include "engine/files/Resources.h"
#include "library/device/dialogs/MessageDialog.h"
#include "library/foundation/program/GameConfig.h"
#include "library/storage/files/ResourceLoader.h"
#include "library/text/languages/LetterScale.h"
#include "tests/PlayedProgram.h"
#include "tests/TemporaryFolder.h"

namespace {

/// A test may set the configuration as it likes, ship files of its own, and leave a message that nobody has
/// read: the next one finds nothing of it.
class Restorer : public testing::EmptyTestEventListener {
    void OnTestEnd(const testing::TestInfo&) override {
        vorel::GameConfig::SetDefaults();
        vorel::LetterScale::SetDefaultPercent(100);
        vorel::MessageDialog::Drop();
        vorel::ResourceLoader::SetOptions(false);
        engine::Resources::Refresh();
    }
};

}  // namespace

int main(int argc, char** argv) {
#ifdef __SANITIZE_THREAD__
    testing::GTEST_FLAG(death_test_style) = "threadsafe";  // it can't follow threads into a fork
#endif
    testing::InitGoogleTest(&argc, argv);
    testing::UnitTest::GetInstance()->listeners().Append(new Restorer);  // owned by the list
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    setenv("SDL_AUDIODRIVER", "dummy", 0);
    setenv("LC_ALL", "C", 1);      // the game takes its language from the system, else it speaks English
    std::signal(SIGINT, SIG_DFL);  // a shell has its background jobs ignore it, and so would the game
    PlayedProgram::EndPatiently();

    const TemporaryFolder home;  // no test reads or writes a player's files
    for (const char* name : {"XDG_CACHE_HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_STATE_HOME"})
        setenv(name, (home / name).c_str(), 1);
    return RUN_ALL_TESTS();
}
