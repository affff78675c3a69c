/*
 * Keeps what the player gains from their pen friends. Collect compares fetched lists with the
 * tallies in the profile, which yields points and arrivals; ExchangePoints and WelcomeArrival turn
 * these into tokens in the wallet. Update counts the player's own minutes beside that, and opens
 * the hub while something waits there. What Saved holds goes into the profile, whereas the lists
 * and the letters seen don't outlast Start.
 */
#include "game/online/players/ServerQueryClient.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/accounts/Wallet.h"
#include "game/context/progress/Calendar.h"
#include "game/context/saving/StoredArrays.h"
#include "game/online/players/PagedMainScreen.h"
#include "game/online/server/ServiceRecords.h"
#include "game/screens/GameScreenManager.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/HostBridge.h"
#include "library/foundation/program/SystemUtil.h"
#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/services/client/WebResourceClient.h"
#include "library/storage/records/BinarySerializer.h"

using vorel::Array;
using vorel::BinarySerializer;
using vorel::Bytes;
using vorel::MakeRef;
using vorel::Text;
using vorel::TypedRecord;

namespace game {
namespace {

constexpr int32_t IntroSeen = 2;

// The places in the stored record
enum { FlagsSlot, MinutesSlot, PointsAtLoadSlot, PointsSlot, EarnedSlot, IntSlots = 6 };
// Profiles are stored by these positions, so a new order would make existing ones read wrongly.
enum { TallyBlock, ArrivalBlock, BlockCount };

Bytes WriteList(const auto& list, auto write) {
    vorel::ByteArrayOutputStream output;
    WriteCount(output, list.size());
    for (const auto& element : list) write(element, output);
    return output.ToByteArray();
}

// A missing or empty block gives an empty list, without a count being looked for in it.
template <typename Element>
std::vector<Element> ReadList(const Bytes& block, Element (*read)(vorel::InputStream&)) {
    std::vector<Element> list;
    if (block.IsNull() || block.Length() == 0) return list;
    vorel::ByteArrayInputStream input(block);
    for (int32_t left = ReadCount(input); left > 0; --left) list.push_back(read(input));
    return list;
}

// The sum is taken in 64 bits and then clamped, so 2147483647 plus 5 stays 2147483647 instead of
// overflowing.
void AddWithinBounds(int32_t& sum, int64_t amount) {
    sum = static_cast<int32_t>(std::clamp<int64_t>(sum + amount, 0, INT32_MAX));
}

}  // namespace

// Blanks are ignored for emptiness but count for the length: four letters with a blank at each end
// fail a limit of 5.
bool ServerQueryClient::IsValidText(const Text& text, std::optional<int32_t> longest) {
    return !text.IsNull() && !text.Trim().IsEmpty() && text.Length() <= longest.value_or(INT32_MAX);
}

Text ServerQueryClient::GetClientAccountText() {
    return vorel::WebResourceClient::GetInstance().GetUserNumberText();
}

bool ServerQueryClient::IsHostFlagSet() {
    return vorel::MainThreadInvoker::RunWithResult(
        [] { return vorel::HostBridge::Get().IsListServiceAvailable(); });
}

// Friends and points

ServerQueryClient::Tally* ServerQueryClient::FindTally(const Text& id) {
    // The pointer leads into the vector, so don't keep it while a tally is added.
    const auto found = std::ranges::find(saved.tallies, id, &Tally::id);
    return found == saved.tallies.end() ? nullptr : &*found;
}

/// Answers the points that the friend has brought since the last time.
int64_t ServerQueryClient::CountFriend(const ServerQueryRecord& record) {
    Tally* tally = FindTally(record.id);
    // A new friend starts at 0 minutes, so what they have played before counts too: 120 minutes
    // bring 120 points, and 150 at the next fetch bring 30 more. One who left and returns still
    // has a tally, and is no arrival again.
    if (!tally) {
        tally = &saved.tallies.emplace_back(Tally{record.id, 0, record.kind});
        saved.arrivals.push_back(record);
        hasNews = true;
    }
    tally->kind = record.kind;
    return std::max<int64_t>(int64_t{record.minutes} - std::exchange(tally->minutes, record.minutes), 0);
}

void ServerQueryClient::Collect(FriendLists fetched) {
    if (!IsReady()) return;
    lists = std::move(fetched);
    hasNews = false;
    // Both are noted before anything is counted, to tell below whether this fetch has added to
    // them.
    const size_t arrivals = saved.arrivals.size();
    const int32_t units = GetExchangeUnits();
    // Friends are marked as gone first, and CountFriend gives those still on the list their kind
    // back. The tallies of the others stay, with their minutes.
    for (Tally& tally : saved.tallies)
        if (tally.kind == ServerQueryRecord::Friend) tally.kind = Tally::Gone;

    int64_t points = 0;
    for (const ServerQueryRecord& record : lists.friends) points += CountFriend(record);
    for (const ServerQueryRecord& record : lists.applicants) {
        if (Tally* const tally = FindTally(record.id)) tally->kind = record.kind;
        hasNews = hasNews || std::ranges::find(lettersSeen, record.id) == lettersSeen.end();
    }
    AddWithinBounds(saved.points, points);
    AddWithinBounds(saved.pointsEarned, points);
    // "Later" is said of what there was
    if (saved.arrivals.size() > arrivals) suppressArrivalsPrompt = false;
    // Going from 39 points to 41 makes a first token and lifts the suppression; from 41 to 50 it
    // stays, as there is still just one.
    if (GetExchangeUnits() > units) suppressPointsPrompt = false;
    vorel::WebResourceClient::GetInstance().OnStateChanged();
}

// The ids seen aren't stored in the profile, so after Start an unanswered letter counts as news
// again.
void ServerQueryClient::MarkAsSeen() {
    hasNews = false;
    lettersSeen.clear();
    for (const ServerQueryRecord& record : lists.applicants) lettersSeen.push_back(record.id);
}

void ServerQueryClient::WelcomeArrival(const Text& id) {
    // Tokens are paid only if an arrival was removed, so a second call for the same id brings
    // nothing.
    if (std::erase_if(saved.arrivals, [&](const ServerQueryRecord& record) { return record.id == id; }) > 0)
        CreditTokens(TokensPerArrival);
}

int32_t ServerQueryClient::GetExchangeUnits() const {
    return std::min(MostTokens, saved.points / PointsPerToken);
}

int32_t ServerQueryClient::ExchangePoints() {
    // The tokens must be worked out before the remainder replaces the points: 95 points give 2
    // tokens and leave 15.
    const int32_t tokens = GetExchangeUnits();
    saved.points %= PointsPerToken;
    CreditTokens(tokens);
    return tokens;
}

void ServerQueryClient::CreditTokens(int32_t tokens) {
    GameContext::Instance().wallet.AddTokens(tokens);
}

bool ServerQueryClient::FetchLatest() {
    std::optional<ServerQueryRecord> record;
    try {
        record = ServerQueryApi::FetchNewest();
    } catch (const vorel::Error&) {
        vorel::DebugLog::Write(u"hub: the newest player could not be fetched");
    }
    // The worker leaves the change to the main thread. After a failed fetch this sets nothing, so
    // an older player isn't kept.
    vorel::MainThreadInvoker::Run([&] { latest = record; });
    return record.has_value();
}

// The hub

vorel::Ref<PagedMainScreen> ServerQueryClient::CreateHubScreen(std::optional<ServerQueryRecord> item) const {
    // A missing name goes before all else, even if a player was passed in.
    const HubPage page = !IsReady() ? HubPage::Register : item ? HubPage::SearchResult : HubPage::List;
    return MakeRef<PagedMainScreen>(page, item.value_or(ServerQueryRecord()));
}

bool ServerQueryClient::TakeIntro() {
    // The old flags are tested while the new ones are stored: 1 becomes 3 and answers true, then 3
    // stays 3 and answers false.
    return !(std::exchange(saved.flags, saved.flags | IntroSeen) & IntroSeen);
}

void ServerQueryClient::Update() {
    CountTime();
    GameScreenManager& screens = GameScreenManager::GetInstance();
    if (!suppressArrivalsPrompt && !saved.arrivals.empty())
        screens.PostOpen(MakeRef<PagedMainScreen>(HubPage::Arrivals));
    else if (!suppressPointsPrompt && saved.points >= PointsPerToken)
        screens.PostOpen(MakeRef<PagedMainScreen>(HubPage::Points));
}

/// However long it wasn't called, that counts as one second.
void ServerQueryClient::CountTime() {
    const int64_t now = vorel::SystemUtil::CurrentTimeMillis();
    if (!lastTick) lastTick = now;
    // Calls at 0, 600 and 1100 ms count one second, at the last of them, and the next is measured
    // from 1100.
    if (now - *lastTick <= 1000) return;
    lastTick = now;
    if (++seconds < SecondsPerMinute) return;
    seconds = 0;
    AddWithinBounds(saved.minutes, 1);
}

// In the profile

Bytes ServerQueryClient::SaveProfileBlock() {
    const TypedRecord record = MakeServiceRecord(IntSlots, BlockCount);
    const Array<int32_t>& ints = record.Ints();
    ints[FlagsSlot] = saved.flags;
    ints[MinutesSlot] = saved.minutes;
    ints[PointsAtLoadSlot] = pointsAtLoad;
    ints[PointsSlot] = saved.points;
    ints[EarnedSlot] = saved.pointsEarned;
    record.Texts()[0] = saved.userKey + u"";
    record.ByteArrays()[TallyBlock] = WriteList(saved.tallies, [](const Tally& tally, auto& output) {
        BinarySerializer::WriteString(output, tally.id);
        BinarySerializer::WriteInt32(output, tally.minutes);
        BinarySerializer::WriteInt32(output, tally.kind);
    });
    record.ByteArrays()[ArrivalBlock] = WriteList(saved.arrivals, std::mem_fn(&ServerQueryRecord::Write));
    return record.ToBytes();
}

ServerQueryClient::Saved ServerQueryClient::ReadSaved(const Bytes& block) {
    TypedRecord record = MakeServiceRecord(IntSlots, BlockCount);
    record.ReadFromBytes(block);
    // The braces matter: they read id, minutes and kind from left to right, as SaveProfileBlock
    // wrote them, while arguments in parentheses could be read in any order.
    const auto readTally = [](vorel::InputStream& input) {
        return Tally{BinarySerializer::ReadString(input),
                     BinarySerializer::ReadInt32(input),
                     BinarySerializer::ReadInt32(input)};
    };
    const Array<int32_t>& ints = record.Ints();
    return {.userKey = record.Texts()[0],
            .flags = ints[FlagsSlot],
            .minutes = ints[MinutesSlot],
            .points = ints[PointsSlot],
            .pointsEarned = ints[EarnedSlot],
            .tallies = ReadList(record.ByteArrays()[TallyBlock], +readTally),
            .arrivals = ReadList(record.ByteArrays()[ArrivalBlock], ServerQueryRecord::Read)};
}

void ServerQueryClient::LoadProfileBlock(const Bytes& block) {
    saved = ReadSaved(block);
    // This takes the total earned, as the points at hand shrink with exchanges.
    pointsAtLoad = saved.pointsEarned;
}

/// The server knows of the player's name and minutes.
void ServerQueryClient::LoadEarnings(const Bytes& block) {
    // Points, tallies and arrivals are replaced, with none at all if the block is empty; name,
    // flags and minutes stay as they are.
    Saved stored = block.Length() > 0 ? ReadSaved(block) : Saved();
    stored.userKey = saved.userKey;
    stored.flags = saved.flags;
    stored.minutes = saved.minutes;
    saved = std::move(stored);
}

}  // namespace game
