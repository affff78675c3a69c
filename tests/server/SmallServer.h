#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <mutex>
#include <set>
#include <string>
#include <vector>

#include "library/foundation/lists/Array.h"
#include "tests/TextBytes.h"
#include "tests/server/GameServer.h"

/// All that the game asks of a server, kept in memory for as long as this lives.
class SmallServer {
public:
    struct Player {
        std::string name = "";
        int minutes = 0;
        std::set<int> friends = {}, applicants = {};  // nobody is both
        std::string region = "";                      // such as "GB"
        std::string id =
            "";  // known to the player's own game alone, which logs in with it; empty: nobody can
    };
    struct Upload {
        std::string info, block;
        std::string code = "";  // by which it can be fetched
    };
    struct MovedGame {
        std::string bytes;
        int state;  // a `game::CodeState`
    };
    using Record = std::map<std::string, std::string>;  // a station's values, as they are stored
    using Result = std::pair<int, int64_t>;             // a player's
    using Ranking = std::vector<Result>;                // the best first

    struct Store {
        std::map<int, Player> players;                 // by their numbers, which all may know
        std::map<int, std::map<int, int64_t>> boards;  // the best result of each player
        std::map<int, Record> stations;                // by their owners
        std::map<std::string, Upload> uploads;         // by their stamps
        std::map<std::string, MovedGame> movedGames;
        std::map<std::string, std::string> files;  // pictures, their "list", and languages, by their names
        std::vector<std::string> reports;
    };

    static constexpr int Nobody = 0;  // has no player's number
    static constexpr int NotAllowed = 403;
    static constexpr int FirstPlayer = 100'000'000, DailyTokens = 3, RowsPerPage = 12;
    static constexpr int64_t Now = 1'718'150'400'000;  // its clock, unless it is given another
    static constexpr int WrongCodeDelayMs = 1000;      // nobody should get far by guessing

    /// Chooses the numbers of accounts, and the codes.
    using Lottery = std::function<int64_t(int64_t least, int64_t most)>;
    static int64_t DrawAtRandom(int64_t least, int64_t most);
    /// One after the other, so that a test knows them.
    static Lottery DrawInOrder();

    /// Sees every answer before it leaves.
    using Watcher = std::function<void(const GameRequest&, HttpAnswer&)>;
    /// Gets the code of saves that have come. It is for whoever runs the server: they hold an account.
    using UploadListener = std::function<void(const std::string& code)>;

    explicit SmallServer(
        uint16_t port = 0, std::function<int64_t()> clock = [] { return Now; },
        Lottery lottery = DrawInOrder());

    vorel::Text GetAddress() const { return server.GetAddress(); }
    int GetRequestCount() const { return server.GetRequestCount(); }
    void Watch(Watcher newWatcher);
    void ListenForUploads(UploadListener newListener);
    void Change(const std::function<void(Store&)>& change);
    Store GetStore();

private:
    HttpAnswer Answer(const GameRequest& request, HttpAnswer (SmallServer::*route)(const GameRequest&));
    HttpAnswer RouteSigned(const GameRequest& request);
    HttpAnswer AnswerAll(const GameRequest& batch);
    HttpAnswer RoutePlain(const GameRequest& request);

    /// With as many digits as the least.
    int64_t Draw(int64_t least, const std::function<bool(int64_t)>& isTaken);
    /// The number of the player who asks; `Nobody`: the server doesn't know them.
    int GetUser(const GameRequest& request) const;
    HttpAnswer LogIn(const GameRequest& request);
    HttpAnswer ShowAccount(const GameRequest& request);
    HttpAnswer GiveDailyTokens();
    HttpAnswer MoveGame(const GameRequest& request);
    HttpAnswer TransferSaves(const GameRequest& request);
    HttpAnswer TakeSaves(const GameRequest& request);
    const Upload* FindUpload(const std::string& code) const;  // null: there is none
    Ranking GetRanking(const GameRequest& request);
    HttpAnswer Rank(const GameRequest& request);
    HttpAnswer ListRanking(const GameRequest& request);
    HttpAnswer ListFriends(const GameRequest& request);
    HttpAnswer ChangeFriends(const GameRequest& request);
    std::string DescribePlayer(int number, int kind);

    // StationRecords.cpp
    HttpAnswer StoreStations(const GameRequest& request);
    HttpAnswer FindStations(const GameRequest& request);
    HttpAnswer RankStations(const GameRequest& request);

    const std::function<int64_t()> clock;
    std::mutex mutex;  // guards the next four
    Lottery lottery;
    Store store;
    Watcher watcher;
    UploadListener uploadListener;
    GameServer server;  // last: its threads end first
};

/// Of a parameter; 0 when there is none.
int64_t GetNumber(const GameRequest& request, const vorel::Text& parameter);
