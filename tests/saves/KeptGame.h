#pragma once

#include <filesystem>

#include "tests/TemporaryFolder.h"
#include "tests/game/TestGame.h"

namespace game {

/// The rules, with the saves of `tests/saves/kept` in their home and that profile loaded: a busy station of
/// two floors. The folder is found from the project's root.
struct KeptGame {
    static constexpr int Stage = 1;

    const TemporaryFolder home;
    TestGame game{{.home = FillWithSaves(home.Path())}};
    GameContext& context = game.GetContext();

private:
    static std::filesystem::path FillWithSaves(const std::filesystem::path& home) {
        const std::filesystem::path saves = home / "concourse/saves/s_";
        std::filesystem::create_directories(saves);
        std::filesystem::copy("tests/saves/kept", saves);
        return home;
    }
};

}  // namespace game
