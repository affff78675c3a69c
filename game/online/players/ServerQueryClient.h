#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "game/online/players/ServerQueryApi.h"
#include "library/foundation/values/Ref.h"
#include "library/services/client/ClientService.h"

namespace game {

class PagedMainScreen;

/// What the game knows of the player's pen friends. Each minute that they play is a point, and points are
/// exchanged for tokens. Main thread only, where nothing else is said.
class ServerQueryClient : public vorel::ClientService {
public:
    static constexpr int32_t PointsPerToken = 40, MostTokens = 20;  // of one exchange
    static constexpr int32_t TokensPerArrival = 7;

    /// The name under which others see the player; without one, nothing can be asked.
    const vorel::Text& GetUserKey() const { return saved.userKey; }
    void SetUserKey(const vorel::Text& key) { saved.userKey = key; }
    bool IsReady() const { return !saved.userKey.IsNullOrEmpty(); }
    static bool IsValidText(const vorel::Text& text, std::optional<int32_t> longest = {});
    static vorel::Text GetClientAccountText();  // the player's own number
    /// Whether the platform has a way of its own to pass that on. Any thread.
    static bool IsHostFlagSet();

    // Friends and points

    /// Takes in what `ServerQueryApi::FetchRecordLists` has brought, and has the profile stored.
    void Collect(FriendLists fetched);
    const FriendLists& GetLists() const { return lists; }
    /// Of friends and letters that the player hasn't seen on the list.
    bool HasNews() const { return hasNews; }
    void MarkAsSeen();
    /// New friends whose tokens the player hasn't had yet.
    const std::vector<ServerQueryRecord>& GetArrivals() const { return saved.arrivals; }
    void WelcomeArrival(const vorel::Text& id);

    int32_t GetMinutes() const { return saved.minutes; }  // of the player's own play
    int32_t GetPoints() const { return saved.points; }
    int32_t GetPointsAtLoad() const { return pointsAtLoad; }  // all that were ever earned, by then
    int32_t GetExchangeUnits() const;
    /// Turns points into tokens, and answers how many. What is short of another one is kept.
    int32_t ExchangePoints();

    /// On a worker. False: there is none, or it could not be had.
    bool FetchLatest();
    const std::optional<ServerQueryRecord>& GetLatest() const { return latest; }

    // The hub

    /// At the list, or at a player; first of all it asks for a name.
    vorel::Ref<PagedMainScreen> CreateHubScreen(std::optional<ServerQueryRecord> item = {}) const;
    /// True once in a profile.
    bool TakeIntro();
    /// In each step of a screen: counts the minutes, and opens the hub when tokens wait there.
    void Update();

    int32_t slotCount = 5;                   // for friends
    std::optional<int32_t> reportedMinutes;  // what the server was told last
    bool suppressPointsPrompt = false, suppressArrivalsPrompt = false;

    void Start() override { *this = ServerQueryClient(); }
    vorel::Bytes SaveProfileBlock() override;
    void LoadProfileBlock(const vorel::Bytes& block) override;
    void LoadEarnings(const vorel::Bytes& block) override;
    void ResetGame() override { suppressPointsPrompt = suppressArrivalsPrompt = false; }

private:
    /// How a player stood when the list was last fetched.
    struct Tally {
        static constexpr int32_t Gone = -1;

        vorel::Text id;
        int32_t minutes, kind;
    };
    struct Saved {
        vorel::Text userKey = u"";
        int32_t flags = 0;
        int32_t minutes = 0;
        int32_t points = 0, pointsEarned = 0;
        std::vector<Tally> tallies;
        std::vector<ServerQueryRecord> arrivals;
    };

    static Saved ReadSaved(const vorel::Bytes& block);
    static void CreditTokens(int32_t tokens);
    Tally* FindTally(const vorel::Text& id);
    int64_t CountFriend(const ServerQueryRecord& record);
    void CountTime();

    Saved saved;
    FriendLists lists;
    std::optional<ServerQueryRecord> latest;
    int32_t pointsAtLoad = 0;
    bool hasNews = false;
    std::vector<vorel::Text> lettersSeen;  // by the ids of those who have written
    std::optional<int64_t> lastTick;       // ms since 1970
    int32_t seconds = 0;                   // of the minute that has begun
};

}  // namespace game
