#include <algorithm>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <iostream>
#include <optional>
#include <span>

#include "engine/program/Usage.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/Saves.h"
#include "library/text/languages/TextResources.h"
#include "tests/Complaints.h"
#include "tests/bot/BusyStation.h"
#include "tests/gallery/Gallery.h"
#include "tests/gallery/RegionInspector.h"
#include "tests/gallery/TextInspector.h"
#include "tests/game/BusyView.h"

namespace game {
namespace {

constexpr const char* Usage = R"(gallery FOLDER [--language CODE] [--size WxH] [NAME-PREFIX...]
    Saves a picture of each exhibit, or of those that are named, such as the towns ("field-town"). Fails when
    a text is cut, too small to read, lacks a letter or is left in English, when words of a window lie over
    each other or run under a button, when a click reaches something else than what is seen there, and when a
    picture, script or sound is asked for and missing.
)";

// How the names of exhibits begin whose texts are not all the game's own, or not for players
constexpr std::string_view FromServers = "online", ForDevelopers = "debug";

struct Arguments {
    bool Wants(const Exhibit& exhibit) const {
        const auto matches = [&](const std::string& prefix) { return exhibit.name.starts_with(prefix); };
        return prefixes.empty() ? !exhibit.isForTheEye : std::ranges::any_of(prefixes, matches);
    }

    std::filesystem::path folder;
    std::string language = "en";
    engine::Size size = {1280, 720};
    std::vector<std::string> prefixes;
};

Arguments Parse(std::span<char*> words) {
    Arguments arguments;
    arguments.folder = words.front();
    for (size_t i = 1; i < words.size(); ++i) {
        const std::string word = words[i];
        const bool hasValue = i + 1 < words.size(), isOption = word.starts_with('-');
        if (word == "--language" && hasValue)
            arguments.language = words[++i];
        else if (word == "--size" && hasValue &&
                 std::sscanf(words[i + 1], "%dx%d", &arguments.size.width, &arguments.size.height) == 2)
            ++i;
        else if (!isOption)
            arguments.prefixes.push_back(word);
        else
            throw std::runtime_error("\"" + word + "\" is unknown, or lacks its value\n" + Usage);
    }
    return arguments;
}

void SetUp(PlayedGame& game, Backdrop backdrop) {
    constexpr int Passengers = 500;
    static std::optional<Backdrop> current;
    CloseWindows(game);
    const std::optional<Backdrop> last = std::exchange(current, backdrop);
    if (game.Shows(ScreenId::Field)) {
        if (last == backdrop && game.GetContext().profile[ProfileInt::CurrentStage] == backdrop.stage) return;
        game.GetContext().saves.EndGame();
        game.GetManager().PushTitleScreen();
        game.GoToTitle();
    }
    if (backdrop.isBusy)
        EnterBusyStation(game, Passengers, backdrop.stage);
    else
        EnterRichStation(game);
}

/// Whatever lies on the play screen, the key for going back leaves it, or the next page of it.
bool IsLeftByEscape(PlayedGame& game) {
    const vorel::Ref<vorel::LibraryScreen> screen = game.GetManager().GetTop();
    const auto isOpen = [&] { return game.GetManager().GetTop() == screen && !game.Shows(ScreenId::Field); };
    for (int presses = 0; presses < 5 && isOpen(); ++presses) {
        game.Tap(SDLK_ESCAPE);
        game.Frame(30);
    }
    return !isOpen();
}

/// Answers what is wrong with it, such as with its texts.
std::set<std::string> Photograph(PlayedGame& game, const Exhibit& exhibit,
                                 const std::filesystem::path& folder) {
    SetUp(game, exhibit.backdrop);
    exhibit.show(game);
    std::set<std::string> faults;
    std::string name = exhibit.name;
    for (int page = 1;; ++page) {
        TextInspector inspector(exhibit.name.starts_with(FromServers) ? English::Allowed : English::IsFault);
        game.Frame();
        inspector.InspectPlaces();
        faults.merge(FindMisledClicks());
        game.SavePicture(folder / (name + ".png"));
        if (game.HasCrashed()) throw std::runtime_error("the game has crashed");
        if (!exhibit.name.starts_with(ForDevelopers)) faults.merge(std::set(inspector.GetFaults()));
        if (!exhibit.turnTo || !exhibit.turnTo(game, page)) break;
        name = exhibit.name + "-" + std::to_string(page);
    }
    const bool mayWait = exhibit.name.starts_with(FromServers);
    if (!IsLeftByEscape(game) && !mayWait) faults.insert("Escape doesn't leave it");
    return faults;
}

void Run(const Arguments& arguments) {
    std::filesystem::create_directories(arguments.folder);
    setenv("LC_ALL", arguments.language.c_str(), 1);
    unsetenv("LANGUAGE");
    Complaints complaints;
    PlayedGame game({.size = arguments.size, .frames = PlayedGame::Frames::Painted});
    // The game has made requests of them, which nobody here would follow.
    for (const int end : {SIGINT, SIGTERM}) std::signal(end, SIG_DFL);
    game.GoToTitle();
    if (vorel::TextResources::CurrentLanguageCode().ToUtf8() != arguments.language)
        throw std::runtime_error("there is no language " + arguments.language);

    std::string faults;
    for (const Exhibit& exhibit : Exhibits::GetAll()) {
        if (!arguments.Wants(exhibit)) continue;
        std::cout << exhibit.name << std::endl;
        const auto report = [&](const std::string& fault) { faults += "\n" + exhibit.name + ": " + fault; };
        try {
            std::ranges::for_each(Photograph(game, exhibit, arguments.folder), report);
        } catch (const std::exception& error) {
            report(error.what());
        }
        std::ranges::for_each(complaints.Take(), report);
        if (game.HasCrashed()) break;
    }
    if (!faults.empty()) throw std::runtime_error("there are faults" + faults);
}

}  // namespace
}  // namespace game

int main(int argc, char** argv) {
    if (argc < 2 || argv[1] == std::string_view("--help")) return engine::ShowUsage(game::Usage, argc, argv);
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    setenv("SDL_AUDIODRIVER", "dummy", 0);
    const TemporaryFolder home;  // a player's files are left alone
    for (const char* name : {"XDG_CACHE_HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_STATE_HOME"})
        setenv(name, (home / name).c_str(), 1);
    try {
        game::Run(game::Parse({argv + 1, argv + argc}));
        return EXIT_SUCCESS;
    } catch (const std::exception& error) {
        std::cerr << "gallery: " << error.what() << '\n';
        return EXIT_FAILURE;
    }
}
