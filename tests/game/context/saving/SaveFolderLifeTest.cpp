/*
 * Lives through random days of a player's save folder and checks at each start that the game found
 * there is one the player may have left. Each save writes a new number into the purse and into the
 * town played, so a state can be recognised from these numbers alone. LongLife keeps the states
 * that the folder may hold: a deed that succeeds leaves one, a deed that fails adds a second, and
 * the next start settles which it was. Deeds in the game run under disk faults; deeds in the
 * folder copy, swap and damage files between sessions, and change the expected states to match.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <filesystem>
#include <fstream>
#include <functional>
#include <map>
#include <optional>
#include <random>
#include <sstream>
#include <string>
#include <utility>
#include <vector>

#include "game/context/packs/DataFile.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/Saves.h"
#include "game/context/saving/StageRecords.h"
#include "game/online/transfer/ForeignSaves.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/storage/files/SaveDataFile.h"
#include "tests/FaultyDisk.h"
#include "tests/TemporaryFolder.h"
#include "tests/UnreadableFiles.h"
#include "tests/game/TestGame.h"

namespace game {
namespace {

using std::filesystem::path;
using vorel::Bytes;
using vorel::SaveDataFile;

// Fewer towns than deeds, so the same town is soon saved, put back and damaged again.
constexpr int TownCount = 3;

/// What a game holds, as far as its player can tell: each save leaves a number of its own.
struct SavedGame {
    int32_t purse = 0;
    // From town to the number of its last save. A town without a save has no entry, which differs
    // from an entry of 0.
    std::map<int, int32_t> towns = {};

    friend bool operator==(const SavedGame&, const SavedGame&) = default;
    friend std::ostream& operator<<(std::ostream& output, const SavedGame& game) {
        output << "purse " << game.purse;
        for (const auto& [town, mark] : game.towns) output << ", town " << town << ": " << mark;
        return output;
    }
};

/// After a save that was cut off, it may be the one before or the one after.
using Possible = std::vector<SavedGame>;

// The content of a town's main file, with the number that it must show once it is put back.
struct KeptStation {
    int town;
    int32_t mark;
    std::string content;
};

// A copy of the whole folder. It keeps all states that were possible when it was made, since a
// copy taken after a cut-off save is just as uncertain as the folder was.
struct KeptGame {
    path folder;
    Possible games;
};

// Files as they would arrive from another device, with the one state that they must show
// afterwards.
struct Parcel {
    ForeignSaves files = {};
    SavedGame game;
};

// A file that can't be opened gives an empty string, which Damage relies on to leave missing files
// alone.
std::string ReadAll(const path& file) {
    std::ifstream input(file, std::ios::binary);
    return {std::istreambuf_iterator<char>(input), {}};
}

/// A player with a file manager, on a machine with bad luck.
class LongLife {
public:
    // The first save is made without faults, so the first day begins with a folder that holds
    // exactly one known state.
    explicit LongLife(uint32_t seed) : random(seed) {
        SaveFiles::PrepareSaveSlots();
        saves.StoreProfile();
        Play(0, Luck::Good);
    }

    /// False: something isn't as the player left it. `GetStory` tells what happened last.
    bool LiveADay() {
        if (Chance(8)) StartWithReadErrors();
        if (Chance(8)) StartAndEndAtOnce();
        if (!Start(Chance(8))) return false;
        // The town whose copy was damaged is saved once without faults before anything else may go
        // wrong, since until then a single copy may be all it has. The exchange also clears the
        // note, so this happens once.
        if (const auto town = std::exchange(damagedTown, std::nullopt)) Play(*town, Luck::Good);
        // A fault in a deed clears isRunning and ends the session early; the deeds in the folder
        // follow all the same.
        for (int deed = Below(3); deed > 0 && isRunning; --deed) ActInTheGame();
        for (int deed = Below(3); deed > 0; --deed) ActInTheFolder();
        if (Chance(6)) Damage();
        return !isWrong;
    }

    std::string GetStory() const {
        // Only the tail is printed, as the last days explain a failure. A shorter story is
        // returned whole, because the start of the substring can't fall below 0.
        constexpr size_t Most = 2500;
        return story.substr(story.size() - std::min(story.size(), Most));
    }

private:
    enum class Luck { Good, Any };

    // The numbers of std::mt19937 are fixed by the standard and those of its distributions are
    // not, so the plain remainder repeats a seed's life with any library. The count must be above
    // 0.
    int Below(int count) { return static_cast<int>(random() % static_cast<uint32_t>(count)); }
    bool Chance(int oneIn) { return Below(oneIn) == 0; }
    template <typename Item>
    const Item& Any(const std::vector<Item>& items) {
        // The list must not be empty, or Below would divide by zero; callers test this first.
        return items[static_cast<size_t>(Below(static_cast<int>(items.size())))];
    }

    template <typename... Parts>
    void Tell(const Parts&... parts) {
        std::ostringstream line;
        (line << ... << parts) << "\n";
        story += line.str();
    }
    template <typename... Parts>
    void Complain(const Parts&... parts) {
        Tell("WRONG: ", parts...);
        isWrong = true;
    }

    // The game

    bool Start(bool isDiskFull) {
        std::optional<FaultyDisk> disk;
        // From call 0 on means that already the first call fails. The fault lasts until Start
        // returns, so even then loading must find the game.
        if (isDiskFull) disk.emplace(FaultyDisk::Fault::FromThenOn, 0);
        saves.EndGame();
        SaveDataFile::InitDefaultStorage();
        const LoadResult result = saves.LoadProfile();
        vorel::RunAndLogErrors<vorel::Error>(SaveFiles::PrepareSaveSlots);
        if (Succeeded(result)) saves.StoreProfile();
        isRunning = true;
        // Comes before the list of states is narrowed, so a folder that the start has put aside is
        // booked with the states known before it.
        NoteFormerGames();

        const SavedGame found = Look();
        Tell("start", isDiskFull ? " with a full disk" : "", ": ", found);
        if (Succeeded(result) && std::ranges::find(possible, found) != possible.end()) {
            // The game has now shown which of the possible states is real, and the following deeds
            // build on that one alone.
            possible = {found};
            return true;
        }
        Complain("result ", static_cast<int>(result));
        for (const SavedGame& game : possible) Tell("expected: ", game);
        return false;
    }

    SavedGame Look() {
        SavedGame found{.purse = context.profile[ProfileInt::Tokens]};
        // Looks at all slots and not just at the towns in play, so a station that turned up in
        // some other slot would show as a difference.
        for (int town = 0; town < SaveSlotCount; ++town)
            if (context.stages.IsStageRecordUsed(town)) found.towns[town] = ReadMark(town);
        return found;
    }

    static int32_t ReadMark(int town) {
        const SaveFiles files = SaveFiles::OfStage(town);
        // The second file is asked only when the main one holds no saved game. An error in loading
        // leaves the bytes empty and the search goes on. The final -1 matches no expected number,
        // since those start at 0 and only grow.
        for (const int32_t file : {files.GetMainFile(), files.GetSecondFile()}) {
            Bytes bytes;
            vorel::RunAndLogErrors<vorel::Error>([&] { bytes = SaveDataFile::LoadData(SaveFileKind, file); });
            if (IsSavedGame(bytes)) return GameRecord::Parse(bytes)->Ints()[int(GameInt::SpareCounter)];
        }
        return -1;
    }

    void ActInTheGame() {
        // Three of six numbers lead to playing on, so a new game, a parcel and an arrival each
        // come up once in six deeds.
        switch (Below(6)) {
            case 0:
                return BeginAnotherGame();
            case 1:
                return Pack();
            case 2:
                return Receive();
            default:
                return Play(Below(TownCount), Luck::Any);
        }
    }

    void Play(int town, Luck luck) {
        // While a game runs and nothing has gone wrong, the list holds a single state, so the
        // front is the present one.
        SavedGame after = possible.front();
        const auto known = after.towns.find(town);
        // EnterStage must drop this extra token together with the unsaved play: the check below
        // still expects the purse of the last save.
        if (context.game.IsRunning()) ++context.profile[ProfileInt::Tokens];  // which no save has seen
        const LoadResult result = saves.EnterStage(town);
        // A town without a save starts with a counter of 0.
        const int32_t mark = known == after.towns.end() ? 0 : known->second;
        if (!Succeeded(result) || context.game[GameInt::SpareCounter] != mark ||
            context.profile[ProfileInt::Tokens] != after.purse)
            Complain("in town ",
                     town,
                     ": ",
                     context.game.IsRunning() ? context.game[GameInt::SpareCounter] : -1,
                     ", purse ",
                     context.profile[ProfileInt::Tokens],
                     ", result ",
                     static_cast<int>(result));
        if (!Succeeded(result)) return;
        // Purse and town get the same new number. With purse 4, town 0 at 4 and a last number of
        // 4, playing town 2 gives purse 5, town 0 at 4 and town 2 at 5.
        after.purse = after.towns[town] = ++lastMark;
        Save(after, luck);
    }

    // The expected state names only the one new town, so the old game's other towns must be gone
    // once the save succeeds. If it is cut off, the old game stays possible beside the new one.
    void BeginAnotherGame() {
        saves.EndGame();
        saves.CreateFreshProfile();
        const int town = Below(TownCount);
        saves.EnterStage(town);
        Tell("a new game");
        ++lastMark;
        Save({.purse = lastMark, .towns = {{town, lastMark}}}, Luck::Any);
    }

    void Save(const SavedGame& after, Luck luck) {
        context.profile[ProfileInt::Tokens] = context.game[GameInt::SpareCounter] = after.purse;
        CarryOut("save", after, luck, [this] { return saves.SaveGameWithRetry(); });
    }

    /// A deed that succeeds or changes nothing.
    void CarryOut(const char* name, const SavedGame& after, Luck luck, const std::function<bool()>& deed) {
        using enum FaultyDisk::Fault;
        std::optional<FaultyDisk> disk;
        // The call may lie beyond the last one that the deed makes. Then the fault never strikes,
        // and the deed has to succeed like any other.
        const int call = Below(70), fault = Below(3);
        if (luck == Luck::Any && Chance(2))
            disk.emplace(std::array{Once, FromThenOn, ProcessEnds}[fault], call);
        const bool isDone = deed();
        // A fault that struck ends the session even if the deed reports success; the next start
        // then has to load from the folder.
        isRunning = !disk || !disk->HasFailed();
        Tell(name,
             " ",
             after,
             isDone ? "" : " (failed)",
             isRunning ? "" : ", fault ",
             isRunning ? 0 : fault,
             " at call ",
             call);
        if (isRunning && !isDone) Complain("it has failed");
        // A deed reported as done leaves only the new state. One that failed may still have got
        // its files into place before the fault, so the new state is added and the old one stays.
        if (isDone)
            possible = {after};
        else
            possible.push_back(after);
        disk.reset();
        NoteFormerGames();
    }

    void Pack() {
        Parcel parcel{.game = possible.front()};
        const auto add = [&](const SaveFiles& files) {
            const Bytes bytes = SaveDataFile::LoadData(SaveFileKind, files.GetMainFile());
            // Both names get the content of the main file, so the parcel carries two equal copies
            // of the profile and of each town.
            parcel.files[files.GetMainFile()] = parcel.files[files.GetSecondFile()] = bytes;
        };
        add(SaveFiles::OfProfile());
        for (const auto& [town, mark] : parcel.game.towns) add(SaveFiles::OfStage(town));
        parcels.push_back(parcel);
    }

    void Receive() {
        if (parcels.empty()) return;
        const Parcel parcel = Any(parcels);
        saves.EndGame();
        CarryOut("arrival of", parcel.game, Luck::Any, [&] { return ReplaceSaves(context, parcel.files); });
        // Even without a fault the session ends here, so the arrived files are judged by a fresh
        // start.
        isRunning = false;
    }

    /// While it may still set the folder right.
    void StartAndEndAtOnce() {
        // The expected states stay untouched: wherever this start breaks off, the next one must
        // find the same game.
        const int call = Below(40);
        Tell("a start that ends at call ", call);
        const FaultyDisk disk(FaultyDisk::Fault::ProcessEnds, call);
        saves.EndGame();
        SaveDataFile::InitDefaultStorage();
        if (Succeeded(saves.LoadProfile())) saves.StoreProfile();
    }

    /// They must cost nothing.
    void StartWithReadErrors() {
        std::vector<path> files;
        // Picks about one in six of the files with content. The fault ends with the function, and
        // since no expected state changes here, whatever was loaded or stored meanwhile must leave
        // the game intact.
        for (const auto& entry : std::filesystem::directory_iterator(folder))
            if (entry.is_regular_file() && entry.file_size() > 0 && Chance(6)) files.push_back(entry.path());
        for (const path& file : files) Tell("unreadable just now: ", file.filename());
        const UnreadableFiles fault(files);
        saves.EndGame();
        SaveDataFile::InitDefaultStorage();
        if (!Succeeded(saves.LoadProfile())) return;
        saves.StoreProfile();
        for (int town = 0; town < TownCount; ++town)
            if (context.stages.IsStageRecordUsed(town)) saves.EnterStage(town);
    }

    // The folder, while no game runs

    void ActInTheFolder() {
        if (!exists(folder)) return;  // a game was cut off on its way into it
        switch (Below(8)) {
            case 0:
            case 1:
                return KeepStation();
            case 2:
            case 3:
            case 4:
                return PutBackStation();
            case 5:
                return KeepGame();
            case 6:
                return PutBackGame();
            default:
                return TakeBackFormerGame();
        }
    }

    path PathOf(int32_t file) const {
        return folder / SaveDataFile::GetFileName(SaveFileKind, file).ToUtf8();
    }

    void KeepStation() {
        // A file is copied only when its number is certain: not after a cut-off save, and not
        // while an unfinished write lies in the folder that the next start may still carry out.
        const bool isUnfinished = exists(folder / SaveDataFile::UnfinishedName.ToUtf8());
        if (possible.size() > 1 || isUnfinished || possible.front().towns.empty()) return;
        const auto& towns = possible.front().towns;
        const auto [town, mark] = *std::next(towns.begin(), Below(static_cast<int>(towns.size())));
        stations.push_back({town, mark, ReadAll(PathOf(SaveFiles::OfStage(town).GetMainFile()))});
    }

    void PutBackStation() {
        if (stations.empty()) return;
        const KeptStation& kept = Any(stations);
        std::ofstream(PathOf(SaveFiles::OfStage(kept.town).GetMainFile()), std::ios::binary) << kept.content;
        // Only the town changes and the purse stays. With purse 9 and town 1 at 9, putting back a
        // file of number 4 must give purse 9 and town 1 at 4, in each state still possible.
        for (SavedGame& game : possible) game.towns[kept.town] = kept.mark;
        Tell("put back town ", kept.town, ": ", kept.mark);
    }

    void KeepGame() {
        // The number of copies so far serves as the name, so names never repeat: 0, 1, 2.
        const path copy = copies / std::to_string(games.size());
        std::filesystem::copy(folder, copy, std::filesystem::copy_options::recursive);
        games.push_back({copy, possible});
        Tell("keep a copy of the whole game");
    }

    /// In place of all, or only over the files of the same names.
    void PutBackGame() {
        if (games.empty()) return;
        const KeptGame& kept = Any(games);
        // Without the removal, files that the copy doesn't have stay beside the old ones. The
        // expected result is the same either way: the copied game counts.
        const bool replaces = Chance(2);
        if (replaces) std::filesystem::remove_all(folder);
        std::filesystem::copy(
            kept.folder,
            folder,
            std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing);
        possible = kept.games;
        Tell("put back a whole game", replaces ? "" : " over the other", ": ", possible.front());
    }

    // Finds folders that the game has put beside its own. A path seen for the first time is booked
    // with the states of the previous call, since what was set aside is the game from before the
    // deed; try_emplace leaves known paths as they are. So it must run after each deed that can
    // set a game aside.
    void NoteFormerGames() {
        for (const auto& entry : std::filesystem::directory_iterator(folder.parent_path()))
            if (entry.path() != folder && entry.path().filename().string()[0] != '.')
                formerGames.try_emplace(entry.path(), lastGame);
        lastGame = possible;
    }

    void TakeBackFormerGame() {
        if (formerGames.empty()) return;
        const auto former = std::next(formerGames.begin(), Below(static_cast<int>(formerGames.size())));
        // Three renames swap the two folders. The path in the map stays the same but now holds the
        // other game, so the states are swapped too, and lastGame follows so that the next folder
        // put aside is booked rightly.
        const path between = folder.parent_path() / "between";
        std::filesystem::rename(folder, between);
        std::filesystem::rename(former->first, folder);
        std::filesystem::rename(between, former->first);
        std::swap(possible, former->second);
        lastGame = possible;
        Tell("take back a former game: ", possible.front());
    }

    /// In one of two copies. Until the station was saved again, a second fault could cost it.
    void Damage() {
        if (possible.size() > 1 || exists(folder / SaveDataFile::UnfinishedName.ToUtf8())) return;
        const int town = Below(TownCount);
        const bool isOfProfile = Chance(3);
        if (!isOfProfile && !possible.front().towns.contains(town)) return;
        const SaveFiles files = isOfProfile ? SaveFiles::OfProfile() : SaveFiles::OfStage(town);
        const path file = PathOf(Chance(2) ? files.GetMainFile() : files.GetSecondFile());
        std::string content = ReadAll(file);
        // The copies must be equal before one is damaged, since the other has to stand in for it.
        if (content.empty() || ReadAll(PathOf(files.GetMainFile())) != ReadAll(PathOf(files.GetSecondFile())))
            return;
        // Flips one bit in the middle and keeps the length, so only the content can give the
        // damage away.
        content[content.size() / 2] ^= 1;
        std::ofstream(file, std::ios::binary) << content;
        if (!isOfProfile) damagedTown = town;
        Tell("damage ", file.filename());
    }

    std::mt19937 random;
    TestGame game;
    // Initialised in the order of declaration: context needs game, saves needs context, and copies
    // needs copyFolder.
    GameContext& context = game.GetContext();
    Saves& saves = context.saves;
    const path folder = vorel::StoragePaths::GetDirectory(vorel::DataKind::Saves) / "s_";
    const TemporaryFolder copyFolder;
    const path copies = copyFolder.Path();

    std::string story;
    bool isWrong = false;
    Possible possible = {SavedGame()}, lastGame;
    // Grows across all games of a life, even after a new game or an old copy, so no two saves
    // share a number.
    int32_t lastMark = 0;
    bool isRunning = true;
    std::optional<int> damagedTown;
    std::vector<KeptStation> stations;
    std::vector<KeptGame> games;
    std::vector<Parcel> parcels;
    std::map<path, Possible> formerGames;
};

TEST(SaveFolder, HoldsTheGameThatThePlayerLeftThereThroughALongLife) {
    constexpr int Days = 13;
    for (const uint32_t seed : {3, 6}) {
        LongLife life(seed);
        // The count passes 13 only if each day went well, so a life that stops on day 5 fails with
        // 5 and its story.
        int day = 1;
        while (day <= Days && life.LiveADay()) ++day;
        EXPECT_GT(day, Days) << "seed " << seed << "\n" << life.GetStory();
    }
}

}  // namespace
}  // namespace game
