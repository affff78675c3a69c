/*
 * Keeps the state of a daily token gift: it writes what the server is told, reads the reply,
 * credits the tokens and stores the receipts in the profile. IsDue tells whether a gift can be
 * asked for. Receive and Apply credit a reply without testing its key, so ShouldApply has to be
 * asked first. An applied reply leaves its time, tally and pairs behind, and these go out with the
 * next state.
 */
#include "game/online/notices/ServerSyncClient.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/accounts/Wallet.h"
#include "game/context/progress/Calendar.h"
#include "game/context/saving/StoredArrays.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Formatting.h"
#include "game/data/messages/MessageTemplate.h"
#include "game/online/server/ServiceRecords.h"
#include "game/screens/GameScreenManager.h"
#include "game/windows/messages/TemplateWindow.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/PlatformFacade.h"
#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/foundation/time/CalendarTimeZone.h"
#include "library/services/client/SyncedClock.h"
#include "library/services/client/WebResourceClient.h"
#include "library/storage/records/BinarySerializer.h"

using vorel::BinarySerializer;
using vorel::ByteArrayInputStream;
using vorel::ByteArrayOutputStream;
using vorel::Bytes;
using vorel::IntPair;
using vorel::Text;

namespace game {
namespace {

constexpr Text GiftTitle = u"Today's gift", GiftText = u"The post has brought you {0} tokens!";

// What the server is told of every game
constexpr Text NoAccount = u"guest", ServiceName = u"daily-tokens";
constexpr int32_t Mode = 0, StateVersion = 1;

enum { ReceiptBlock, PairBlock, SyncBlockCount = 4 };
// The count is written as an int16, so 32767 tallies are the most it can tell.
constexpr size_t MostTallies = INT16_MAX;

void WritePairs(vorel::OutputStream& output, const std::vector<IntPair>& pairs) {
    WriteCount(output, pairs.size());
    for (const IntPair& pair : pairs) {
        BinarySerializer::WriteInt32(output, pair.x);
        BinarySerializer::WriteInt32(output, pair.y);
    }
}

std::vector<IntPair> ReadPairs(vorel::InputStream& input) {
    std::vector<IntPair> pairs;
    for (int32_t left = ReadCount(input, 2 * sizeof(int32_t)); left > 0; --left)
        pairs.push_back({BinarySerializer::ReadInt32(input), BinarySerializer::ReadInt32(input)});
    return pairs;
}

bool IsFilled(const Bytes& block) {
    return !block.IsNull() && block.Length() > 0;
}

}  // namespace

// Takes the whole days and adds the zone's offset to the remainder only. With an offset of two
// hours, 23:00 UTC on day 10 becomes 25 hours, which gives 10 + 1 = 11.
int64_t CountGiftDays(int64_t time) {
    const int64_t offset = vorel::CalendarTimeZone::GetDefault().GetRawOffset();
    return time / MillisecondsPerDay + (time % MillisecondsPerDay + offset) / MillisecondsPerDay;
}

ServerSyncReply ServerSyncReply::Read(const Bytes& bytes) {
    ByteArrayInputStream input(bytes);
    // This number is not used, but must be read to reach the amount. The fields below are filled
    // in the order of the stream, since braces evaluate from left to right; moving one would
    // misread those after it.
    BinarySerializer::ReadInt32(input);
    return {.amount = ReadInRange(input, 0, MostTokens, "the tokens of a gift"),
            .time = BinarySerializer::ReadInt64(input),
            .phase = BinarySerializer::ReadInt32(input),
            .key = BinarySerializer::ReadInt32(input),
            .pairs = ReadPairs(input)};
}

// The order and widths of these writes are the format itself. WriteTallies serves the profile as
// well, so a change there alters both.
Bytes ServerSyncClient::BuildState(const Text& accountId) const {
    ByteArrayOutputStream output;
    BinarySerializer::WriteString(output, accountId.IsNull() ? NoAccount : accountId);
    BinarySerializer::WriteInt32(output, vorel::GameConfig::TitleNumber);
    BinarySerializer::WriteString(output, vorel::PlatformFacade::GetCachedHostValue());
    BinarySerializer::WriteIntGrid(output, {{0, 400}, {100, 200}});
    BinarySerializer::WriteString(output, ServiceName);
    BinarySerializer::WriteSByte(output, flag);
    BinarySerializer::WriteInt64(output, lastReceivedTime);
    BinarySerializer::WriteInt32(output, Mode);
    BinarySerializer::WriteByte(output, StateVersion);
    BinarySerializer::WriteInt32(output, phase);
    BinarySerializer::WriteInt32(output, ServerSyncReply::MostTokens);
    WriteTallies(output);
    WritePairs(output, pairs);
    vorel::DebugLog::Write(u"sync: the state has " + FormatNumber(output.Size()) + u" bytes");
    return output.ToByteArray();
}

// Zero is due at once, a negative time never. Otherwise a later gift day must have begun: after a
// receipt on day 103, the rest of 103 gives false and 104 true.
bool ServerSyncClient::IsDue() const {
    if (lastReceivedTime <= 0) return lastReceivedTime == 0;
    return WasClockAhead() ||
           CountGiftDays(vorel::SyncedClock::GetTimeMillis()) > CountGiftDays(lastReceivedTime);
}

/// By more than the midnight that two clocks may well differ by.
bool ServerSyncClient::WasClockAhead() const {
    // With a receipt on day 105 and today 103, 105 > 104 is true. On day 104 the difference of one
    // is still accepted.
    return CountGiftDays(lastReceivedTime) > CountGiftDays(vorel::SyncedClock::GetTimeMillis()) + 1;
}

bool ServerSyncClient::ShouldApply(const ServerSyncReply& reply) const {
    return !Contains(tallies, reply.key, &Tally::key);
}

void ServerSyncClient::Receive(const ServerSyncReply& reply) {
    GameScreenManager::GetInstance().PostOpen(
        CreateTemplateWindowFrom({TemplateLayout::Cheer, GiftTitle, GiftText}, FormatNumber(reply.amount)));
    Apply(reply);
}

void ServerSyncClient::Apply(const ServerSyncReply& reply) {
    GameContext::Instance().wallet.AddTokens(reply.amount);
    // Normally the time only moves forward. A stored one that lies too far ahead is given up for
    // the reply's, because max would keep it and IsDue would go on returning true after the gift.
    lastReceivedTime = WasClockAhead() ? reply.time : std::max(lastReceivedTime, reply.time);
    // Any other phase in the reply leaves the old one standing.
    if (reply.phase == 0 || reply.phase == -1) phase = reply.phase;
    // Done before the size test, so that a repeated key makes room for itself and the first entry,
    // the one applied longest ago, is dropped only for a new key.
    std::erase_if(tallies, [&](const Tally& tally) { return tally.key == reply.key; });
    if (tallies.size() == MostTallies) tallies.erase(tallies.begin());
    tallies.push_back({reply.key, reply.time});
    pairs = reply.pairs;
    vorel::WebResourceClient::GetInstance().OnCommit();
}

// In the profile

void ServerSyncClient::WriteTallies(vorel::OutputStream& output) const {
    BinarySerializer::WriteInt16(output, static_cast<int16_t>(tallies.size()));
    for (const Tally& tally : tallies) {
        BinarySerializer::WriteInt32(output, tally.key);
        BinarySerializer::WriteInt64(output, tally.time);
    }
}

Bytes ServerSyncClient::SaveProfileBlock() {
    ByteArrayOutputStream receipts, echoes;
    BinarySerializer::WriteSByte(receipts, flag);
    BinarySerializer::WriteInt64(receipts, lastReceivedTime);
    BinarySerializer::WriteInt32(receipts, phase);
    WriteTallies(receipts);
    WritePairs(echoes, pairs);

    const vorel::TypedRecord record = MakeServiceRecord(1, SyncBlockCount);
    record.ByteArrays()[ReceiptBlock] = receipts.ToByteArray();
    record.ByteArrays()[PairBlock] = echoes.ToByteArray();
    return record.ToBytes();
}

void ServerSyncClient::LoadProfileBlock(const Bytes& block) {
    vorel::TypedRecord record = MakeServiceRecord(1, SyncBlockCount);
    record.ReadFromBytes(block);
    // A missing or empty block leaves its fields as they are, which is why LoadEarnings reads into
    // a fresh object.
    if (const Bytes& receipts = record.ByteArrays()[ReceiptBlock]; IsFilled(receipts)) ReadReceipts(receipts);
    if (const Bytes& echoes = record.ByteArrays()[PairBlock]; IsFilled(echoes)) {
        ByteArrayInputStream input(echoes);
        pairs = ReadPairs(input);
    }
}

void ServerSyncClient::LoadEarnings(const Bytes& block) {
    // Whatever the block lacks returns to its initial value, and an empty block resets all but
    // lastResult. That is not in the profile, so it is moved across before the assignment
    // overwrites it.
    ServerSyncClient stored;
    if (block.Length() > 0) stored.LoadProfileBlock(block);
    stored.lastResult = std::move(lastResult);
    *this = std::move(stored);
}

void ServerSyncClient::ReadReceipts(const Bytes& block) {
    ByteArrayInputStream input(block);
    flag = BinarySerializer::ReadByte(input);
    lastReceivedTime = BinarySerializer::ReadInt64(input);
    phase = BinarySerializer::ReadInt32(input);
    // The loop appends, so without this a second load would add to the tallies of the first. A
    // count of zero or less reads none.
    tallies.clear();
    for (int left = BinarySerializer::ReadInt16(input); left > 0; --left)
        tallies.push_back({BinarySerializer::ReadInt32(input), BinarySerializer::ReadInt64(input)});
}

}  // namespace game
