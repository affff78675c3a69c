/*
 * Plays the game's online service from memory: accounts, moved games, uploaded saves, score boards
 * and friends, which live in `store`. The server hands signed requests to `RouteSigned` and the
 * others to `RoutePlain`, both by way of `Answer`, which holds the mutex for the whole request.
 * The methods below it therefore use `store` without a lock of their own. Apart from login and
 * time, a signed request needs the id of a known player, so a client logs in first and sends the
 * id it got with what follows.
 */
#include "tests/server/SmallServer.h"

#include <algorithm>
#include <cstdlib>
#include <random>

#include "game/context/saving/RecordSlots.h"
#include "game/online/notices/ServerSyncClient.h"
#include "game/online/players/ServerQueryApi.h"
#include "game/online/server/ServerProtocol.h"
#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/foundation/text/Base64Util.h"
#include "library/foundation/text/UrlEncoder.h"
#include "library/services/notices/PersistedEntryList.h"
#include "library/services/requests/Protocol.h"
#include "library/storage/records/BinarySerializer.h"

using namespace game;
using namespace vorel;
using std::to_string;

namespace {

constexpr int NoSuchThing = 404;
constexpr int64_t FirstCode = 100'000'000'000;  // with as many digits as players can enter

// Compares only the end, so whatever stands in front in the path, such as "title/25/", doesn't
// matter.
bool Asks(const GameRequest& request, const Text& path) {
    return request.path.ends_with(path.ToUtf8());
}

bool IsUnder(const GameRequest& request, const Text& folder) {
    return request.path.find(folder.ToUtf8()) != std::string::npos;
}

bool Does(const GameRequest& request, const Text& action) {
    return request.Get(RequestParameter::Action) == action.ToUtf8();
}

HttpAnswer WithoutStatus(std::string_view text) {
    return {.body = {text.begin(), text.end()}};
}

/// Of those who have this result.
std::string GetPlace(const SmallServer::Ranking& ranking, int64_t value) {
    // The first entry with the value gives the place: in 90, 70, 70, 50 both 70s are second and 50
    // is fourth. The value has to be in the ranking.
    return to_string(std::ranges::find(ranking, value, &SmallServer::Result::second) - ranking.begin() + 1);
}

HttpAnswer NothingStored() {
    return GameServer::Refusal(Protocol::NothingStored, "Nothing is stored under this code.");
}

HttpAnswer WrongCode() {
    HttpAnswer answer = NothingStored();
    // `HttpServer` waits this out after the mutex is free again, so other requests go on
    // meanwhile.
    answer.delayMs = SmallServer::WrongCodeDelayMs;
    return answer;
}

}  // namespace

// A missing or unreadable number is 0, and reading stops at the first character that doesn't fit:
// "12a" gives 12.
int64_t GetNumber(const GameRequest& request, const Text& parameter) {
    return std::strtoll(request.Get(parameter).c_str(), nullptr, 10);
}

int64_t SmallServer::DrawAtRandom(int64_t least, int64_t most) {
    std::random_device source;
    return std::uniform_int_distribution(least, most)(source);
}

SmallServer::Lottery SmallServer::DrawInOrder() {
    // The count goes on over all draws, whatever the least: draws from 100, 100 and 1000 give 100,
    // 101 and 1002. The upper limit isn't looked at.
    return [drawn = int64_t{0}](int64_t least, int64_t) mutable { return least + drawn++; };
}

SmallServer::SmallServer(uint16_t port, std::function<int64_t()> clock, Lottery lottery)
    : clock(std::move(clock)),
      lottery(std::move(lottery)),
      server([this](const GameRequest& request) { return Answer(request, &SmallServer::RouteSigned); },
             [this](const GameRequest& request) { return Answer(request, &SmallServer::RoutePlain); }, port) {
}

void SmallServer::Watch(Watcher newWatcher) {
    const std::lock_guard lock(mutex);
    watcher = std::move(newWatcher);
}

void SmallServer::ListenForUploads(UploadListener newListener) {
    const std::lock_guard lock(mutex);
    uploadListener = std::move(newListener);
}

void SmallServer::Change(const std::function<void(Store&)>& change) {
    const std::lock_guard lock(mutex);
    change(store);
}

SmallServer::Store SmallServer::GetStore() {
    const std::lock_guard lock(mutex);
    return store;
}

HttpAnswer SmallServer::Answer(const GameRequest& request,
                               HttpAnswer (SmallServer::*route)(const GameRequest&)) {
    const std::lock_guard lock(mutex);
    HttpAnswer answer = (this->*route)(request);
    // A batch comes here once as a whole, because `AnswerAll` calls `RouteSigned` directly.
    if (watcher) watcher(request, answer);
    return answer;
}

HttpAnswer SmallServer::RouteSigned(const GameRequest& request) {
    // Login and time come ahead of the check for a known user, since whoever logs in for the first
    // time has no id yet.
    if (Asks(request, ServerPath::Login)) return LogIn(request);
    if (Asks(request, ServerPath::Time)) return GameServer::Payload(to_string(clock()));
    if (GetUser(request) == Nobody)
        return GameServer::Refusal(Protocol::UnknownUser, "The server doesn't know you.");
    if (Asks(request, ServerPath::Batch)) return AnswerAll(request);
    if (Asks(request, ServerPath::Files)) return MoveGame(request);
    if (Asks(request, ServerPath::RecordQuery)) return FindStations(request);
    if (Asks(request, ServerPath::Records))
        return Does(request, ServerAction::Ranking) ? RankStations(request) : StoreStations(request);
    if (Asks(request, GamePath::Friends)) return ListFriends(request);
    if (IsUnder(request, u"friends/")) return ChangeFriends(request);
    if (IsUnder(request, u"/submit")) return Rank(request);
    if (Asks(request, GamePath::SyncRegistration)) return GameServer::Payload(to_string(GetUser(request)));
    if (Asks(request, GamePath::SyncExchange)) return GiveDailyTokens();
    if (Asks(request, GamePath::PictureList)) return GameServer::Payload(store.files["list"]);
    if (Asks(request, GamePath::Account)) return GameServer::Payload(NoAccountDetails.ToUtf8());

    const std::string name = request.Get(RequestParameter::Name);
    // Here "0" means that the file is there and "1" that it isn't.
    if (Does(request, ServerAction::GetFlag))
        return GameServer::Payload(store.files.contains(name) ? "0" : "1");
    if (Does(request, ServerAction::PostText)) store.files[name] = ToString(Bytes::Of(request.body));
    if (Does(request, ServerAction::ByValue))
        return GameServer::Parts({{store.files[request.Get(RequestParameter::Text1)]}});
    return GameServer::Payload("");
}

// The batch is a count and then an address and a body for each request. Each request has a
// signature of its own, and the answers go back in the same order, as whole bodies.
HttpAnswer SmallServer::AnswerAll(const GameRequest& batch) {
    ByteArrayInputStream input(Bytes::Of(batch.body));
    std::vector<std::string> answers;
    int delayMs = 0;
    for (int32_t left = BinarySerializer::ReadInt32(input); left > 0; --left) {
        const Text address = BinarySerializer::ReadString(input);
        const Bytes body = BinarySerializer::ReadByteArray(input);
        const HttpAnswer answer = RouteSigned(GameServer::ReadInner(address, body));
        answers.push_back(ToString(Bytes::Of(answer.body)));
        // The delays add up, so two wrong codes in a batch wait twice as long.
        delayMs += answer.delayMs;
    }
    HttpAnswer all = GameServer::Parts(answers);
    all.delayMs = delayMs;
    return all;
}

HttpAnswer SmallServer::RoutePlain(const GameRequest& request) {
    if (IsUnder(request, u"/status")) return GameServer::Payload(to_string(clock() / 1000));
    if (IsUnder(request, u"/startup")) return GameServer::Payload(to_string(DataVersion));
    if (IsUnder(request, u"/ranking")) return ListRanking(request);
    if (IsUnder(request, GamePath::Saves)) return TransferSaves(request);
    if (Asks(request, GamePath::SyncPage)) return ShowAccount(request);
    if (Asks(request, GamePath::Problem)) {
        store.reports.push_back(request.Get(RequestParameter::Text1));
        return GameServer::Payload("");
    }
    // The file is named by what follows the last slash. Without a slash `npos + 1` is 0, and the
    // whole path is the name.
    const auto file = store.files.find(request.path.substr(request.path.rfind('/') + 1));
    if (file == store.files.end()) return {.status = NoSuchThing};
    return IsUnder(request, GamePath::Picture) ? GameServer::Payload(file->second)
                                               : WithoutStatus(file->second);
}

// The range keeps the number of digits when `least` is a power of ten: 1000 gives 1000 to 9999.
// The loop ends only on a free number, so the lottery must not repeat a taken one forever.
int64_t SmallServer::Draw(int64_t least, const std::function<bool(int64_t)>& isTaken) {
    int64_t number;
    do number = lottery(least, 10 * least - 1);
    while (isTaken(number));
    return number;
}

int SmallServer::GetUser(const GameRequest& request) const {
    const std::string id = request.Get(RequestParameter::User);
    const auto found =
        std::ranges::find(store.players, id, [](const auto& player) { return player.second.id; });
    // An empty id is nobody's, even if a stored player has none.
    return id.empty() || found == store.players.end() ? Nobody : found->first;
}

/// Whoever comes with an id that it doesn't know, such as one from before it was started, gets a new account.
HttpAnswer SmallServer::LogIn(const GameRequest& request) {
    int number = GetUser(request);
    if (number == Nobody) {
        number = static_cast<int>(Draw(
            FirstPlayer, [&](int64_t drawn) { return store.players.contains(static_cast<int>(drawn)); }));
        // Name and minutes are taken only for a new account; a later login changes just the
        // region.
        store.players[number] = {.name = request.Get(RequestParameter::Name),
                                 .minutes = static_cast<int>(GetNumber(request, GameParameter::Minutes)),
                                 .id = PersistedEntryList::NewIdText().ToUtf8()};
    }
    Player& player = store.players[number];
    player.region = request.Get(RequestParameter::Region);
    return GameServer::Payload(to_string(DataVersion) + "\n" + to_string(clock()) + "\n" + player.id + "\n" +
                               to_string(number) + "\n0");
}

/// A page for the browser.
HttpAnswer SmallServer::ShowAccount(const GameRequest& request) {
    const int number = static_cast<int>(GetNumber(request, GameParameter::Code));
    return WithoutStatus("<!DOCTYPE html><title>Your account</title><p>You are stationmaster No. " +
                         to_string(number) + ".</p>");
}

// The same kind of gift for whoever asks, as often as they ask: nothing is stored about who had
// it. The fields carry no names, so their order is the format.
HttpAnswer SmallServer::GiveDailyTokens() {
    ByteArrayOutputStream gift;
    BinarySerializer::WriteInt32(gift, 0);
    BinarySerializer::WriteInt32(gift, DailyTokens);
    BinarySerializer::WriteInt64(gift, clock());
    BinarySerializer::WriteInt32(gift, 0);                                             // the phase
    BinarySerializer::WriteInt32(gift, static_cast<int32_t>(CountGiftDays(clock())));  // the key
    BinarySerializer::WriteInt32(gift, 0);                                             // no pairs
    return GameServer::Payload("0\tfine\t" + Base64Util::Encode(gift.ToByteArray()).ToUtf8());
}

// Saves

HttpAnswer SmallServer::MoveGame(const GameRequest& request) {
    // A game starts as `Waiting` and can be downloaded again and again until it is marked as used
    // or withdrawn.
    if (Does(request, ServerAction::Upload)) {
        const std::string code = to_string(
            Draw(FirstCode, [&](int64_t drawn) { return store.movedGames.contains(to_string(drawn)); }));
        store.movedGames[code] = {ToString(Bytes::Of(request.body)), CodeState::Waiting};
        return GameServer::Payload(code);
    }
    const auto found = store.movedGames.find(request.Get(RequestParameter::File));
    if (found == store.movedGames.end()) return WrongCode();
    MovedGame& moved = found->second;
    // A code that is known but no longer waiting is refused without the delay of a wrong one.
    if (Does(request, ServerAction::Download))
        return moved.state == CodeState::Waiting ? GameServer::Payload(moved.bytes) : NothingStored();
    if (Does(request, ServerAction::MarkUsed)) moved.state = CodeState::Used;
    if (Does(request, ServerAction::Withdraw)) moved.state = CodeState::None;
    return GameServer::Payload(to_string(moved.state));
}

HttpAnswer SmallServer::TakeSaves(const GameRequest& request) {
    constexpr int64_t PartBytes = 51200;
    Upload& upload = store.uploads[request.Get(GameParameter::Stamp)];
    const std::string part = ToString(Bytes::Of(request.body));
    if (request.Get(RequestParameter::File) != TransferInfoPart.ToUtf8()) {  // a part may come twice
        // Cuts the block at the part's place before adding it: part 2 keeps the first 102400
        // bytes. A part that comes twice thus stands there once, but the parts have to come in
        // order.
        upload.block = upload.block.substr(0, GetNumber(request, RequestParameter::Chunk) * PartBytes) + part;
        return GameServer::Payload("");
    }
    const int64_t code =
        Draw(FirstCode, [&](int64_t drawn) { return FindUpload(to_string(drawn)) != nullptr; });
    // Starts the block afresh, so the info part has to come before the others.
    upload = {.info = part, .block = "", .code = to_string(code)};
    // The answer doesn't name the code; the listener is told it here, before the block has come.
    if (uploadListener) uploadListener(upload.code);
    return GameServer::Payload("");
}

const SmallServer::Upload* SmallServer::FindUpload(const std::string& code) const {
    const auto found =
        std::ranges::find(store.uploads, code, [](const auto& upload) { return upload.second.code; });
    // An entry without an info part yet has an empty code, which mustn't match an empty question.
    // The pointer leads into `store`, so it is for use only while the mutex is held.
    return code.empty() || found == store.uploads.end() ? nullptr : &found->second;
}

HttpAnswer SmallServer::TransferSaves(const GameRequest& request) {
    if (Does(request, GameAction::Send)) return TakeSaves(request);
    const Upload* const upload = FindUpload(request.Get(GameParameter::Code));
    if (!upload) return WrongCode();

    const std::string& block = upload->block;
    if (Does(request, GameAction::Size)) return WithoutStatus(to_string(block.size()));
    if (!Does(request, GameAction::Range)) return GameServer::Payload("");
    // `substr` throws when it starts past the end. With 100 bytes, offset 80 and length 50 give
    // the last 20, and offset 200 gives nothing.
    const size_t offset = std::min<size_t>(GetNumber(request, RequestParameter::Offset), block.size());
    return WithoutStatus(block.substr(offset, GetNumber(request, RequestParameter::Length)));
}

// The rankings. Their four lists are the same, and who is level shares a place.

SmallServer::Ranking SmallServer::GetRanking(const GameRequest& request) {
    const auto& board = store.boards[static_cast<int>(GetNumber(request, GameParameter::Board))];
    Ranking ranking(board.begin(), board.end());
    // Highest first; players who are level keep the order they have on the board.
    std::ranges::stable_sort(ranking, std::greater(), &Result::second);
    return ranking;
}

HttpAnswer SmallServer::Rank(const GameRequest& request) {
    // A player new to the board starts with 0, so a first score below that doesn't count.
    int64_t& best =
        store.boards[static_cast<int>(GetNumber(request, GameParameter::Board))][GetUser(request)];
    best = std::max(best, GetNumber(request, GameParameter::Score));
    // Has to come after the new best is stored, because the ranking is a copy and `GetPlace` looks
    // for that value in it.
    const Ranking ranking = GetRanking(request);
    // If 90 and 50 are on the board and a new player sends 70, this is "2", a tab and "3".
    const std::string standing = GetPlace(ranking, best) + "\t" + to_string(ranking.size());
    return GameServer::Payload(standing + "," + standing + "," + standing + "," + standing + "\n" +
                               to_string(best));
}

HttpAnswer SmallServer::ListRanking(const GameRequest& request) {
    const Ranking ranking = GetRanking(request);
    const size_t page = GetNumber(request, GameParameter::Page), end = (page + 1) * RowsPerPage;
    std::string rows;
    for (size_t i = page * RowsPerPage; i < std::min(end, ranking.size()); ++i) {
        const auto& [player, value] = ranking[i];
        // Base64 has no comma or tab, so no name can break up the rows.
        rows += (rows.empty() ? "" : ",") + GetPlace(ranking, value) + "\t" + to_string(value) + "\t" +
                Base64Util::Encode(ToBytes(store.players[player].name)).ToUtf8();
    }
    // The second number is the next page, or -1 when this one reaches the end of the ranking.
    return WithoutStatus(to_string(page) + "," + (end < ranking.size() ? to_string(page + 1) : "-1") + "\n" +
                         rows);
}

// Pen friends

std::string SmallServer::DescribePlayer(int number, int kind) {
    // The number has to be a known one, as `[]` would add an empty player. The name is encoded so
    // that a tab or line break in it can't split the record.
    const Player& player = store.players[number];
    return to_string(number) + "\t" + UrlEncoder::Encode(Text::FromUtf8(player.name)).ToUtf8() + "\t" +
           to_string(kind) + "\t" + to_string(player.minutes);
}

HttpAnswer SmallServer::ListFriends(const GameRequest& request) {
    const int user = GetUser(request);
    const Player& own = store.players[user];
    std::string lines;
    for (const int number : own.friends) lines += DescribePlayer(number, ServerQueryRecord::Friend) + "\n";
    for (const int number : own.applicants)
        lines += DescribePlayer(number, ServerQueryRecord::Applicant) + "\n";
    // An invitation is kept only with the player it went to, so the user's own are found by going
    // through everyone. Whoever has also written to the user is already listed as an applicant.
    for (const auto& [number, player] : store.players)
        if (player.applicants.contains(user) && !own.applicants.contains(number))
            lines += DescribePlayer(number, ServerQueryRecord::Invited) + "\n";
    return GameServer::Payload(lines);
}

HttpAnswer SmallServer::ChangeFriends(const GameRequest& request) {
    const int user = GetUser(request), number = static_cast<int>(GetNumber(request, GameParameter::Player));
    Player& own = store.players[user];
    if (Asks(request, GamePath::OwnCard)) {
        // An empty name leaves the old one, and the minutes below only ever grow.
        if (const std::string name = request.Get(RequestParameter::Name); !name.empty()) own.name = name;
        own.minutes = std::max(own.minutes, static_cast<int>(GetNumber(request, GameParameter::Minutes)));
        return GameServer::Payload("");
    }
    if (Asks(request, GamePath::Newest))
        return GameServer::Payload(
            DescribePlayer(store.players.rbegin()->first, ServerQueryRecord::Applicant));
    // Has to stand before the lookup, which would add an empty player for an unknown number.
    if (number == user || !store.players.contains(number)) return GameServer::Payload("");
    Player& other = store.players[number];
    if (Asks(request, GamePath::FindPlayer))
        return GameServer::Payload(DescribePlayer(number,
                                                  own.friends.contains(number) ? ServerQueryRecord::Friend
                                                  : other.applicants.contains(user)
                                                      ? ServerQueryRecord::Invited
                                                      : ServerQueryRecord::Applicant));

    // The limit comes with the request and counts for both players; without it nobody has room.
    const auto isFull = [&](const Player& player) {
        return std::ssize(player.friends) >= GetNumber(request, GameParameter::Slots);
    };
    // Comes before the check for room, so that a full list can still be made shorter. An
    // invitation the user sent stays with the other player.
    if (Asks(request, GamePath::Remove)) {
        own.friends.erase(number);
        own.applicants.erase(number);
        other.friends.erase(user);
    } else if (isFull(own) || isFull(other)) {
        const Text reason = isFull(own) ? HubRefusal::NoRoomHere : HubRefusal::NoRoomThere;
        return GameServer::Refusal(NotAllowed, reason.ToUtf8());
    } else if (Asks(request, GamePath::Invite)) {
        if (!other.friends.contains(user)) other.applicants.insert(user);
    } else if (own.applicants.erase(number) > 0) {
        // Reached only if the other had applied: otherwise `erase` gives 0, nothing changes and
        // the answer is still good.
        other.applicants.erase(user);  // both have written
        own.friends.insert(number);
        other.friends.insert(user);
    }
    return GameServer::Payload("");
}
