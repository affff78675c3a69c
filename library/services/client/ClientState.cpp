#include <utility>

#include "library/foundation/program/RunAndLogErrors.h"
#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/services/client/WebResourceClient.h"
#include "library/storage/records/BinarySerializer.h"

// The blocks sit in every profile and every saved game: their form is final.

namespace vorel {
namespace {

constexpr int8_t StateVersion = 1;
constexpr int32_t ProfileFlags = 0xFFFF;

// Which services have a block. Readers go by these flags, so they are written before any service can be
// asked.
constexpr int32_t SyncBlock = 1;
constexpr int32_t NoticePanelBlock = 2;
constexpr int32_t GameSyncBlock = 0x200000;

void WriteBlock(OutputStream& output, ClientService* service) {
    BinarySerializer::WriteByteArray(output, service ? service->SaveProfileBlock() : Bytes(0));
}

void ReadBlock(InputStream& input, ClientService* service) {
    const Bytes block = BinarySerializer::ReadByteArray(input);
    if (service && !block.IsNull() && block.Length() > 0) service->LoadProfileBlock(block);
}

/// What stands before the services' blocks.
struct StoredClient {
    static StoredClient Read(InputStream& input) {
        StoredClient stored;
        const int8_t version = BinarySerializer::ReadByte(input);
        stored.userId = BinarySerializer::ReadString(input) + u"";
        stored.userNumber = BinarySerializer::ReadString(input) + u"";
        stored.serverChoice = BinarySerializer::ReadByte(input);
        stored.launches = BinarySerializer::ReadInt32(input);
        BinarySerializer::ReadInt64(input);
        stored.flags = BinarySerializer::ReadInt32(input);
        if (version > 0) stored.lastTotals = BinarySerializer::ReadInt64(input);
        stored.counters = UsageCounters::Read(input);
        stored.requests = DeferredRequests::Read(input);
        return stored;
    }

    Text userId, userNumber;
    int8_t serverChoice;
    int32_t launches, flags;
    int64_t lastTotals = 0;
    UsageCounters::Lists counters;
    DeferredRequests::Queue requests;
};

}  // namespace

Bytes WebResourceClient::SaveState() {
    if (!IsStarted()) return Bytes(0);
    const PlainTextScope plain;
    SetFlags(SyncBlock | NoticePanelBlock);
    ByteArrayOutputStream output;
    WriteBase(output);
    WriteExtraState(output);
    WriteAccounts(output);
    return output.ToByteArray();
}

void WebResourceClient::WriteExtraState(OutputStream& output) {
    WriteBlock(output, services.noticePanel);
    WriteBlock(output, services.queries);
    WriteBlock(output, services.noticeTables);
    WriteBlock(output, services.sync);
}

void WebResourceClient::WriteBase(OutputStream& output) {
    const Session now = GetSession();
    BinarySerializer::WriteByte(output, StateVersion);
    BinarySerializer::WriteString(output, now.userId);
    BinarySerializer::WriteString(output, now.userNumber);
    BinarySerializer::WriteByte(output, now.serverChoice);
    BinarySerializer::WriteInt32(output, GetLaunchCount());
    BinarySerializer::WriteInt64(output, 0);
    BinarySerializer::WriteInt32(output, flags & ProfileFlags);
    BinarySerializer::WriteInt64(output, dailyTotals.GetLastTime());
    counters.Write(output);
    deferredRequests.Write(output);
}

void WebResourceClient::LoadState(const Bytes& block) {
    if (block.IsNull() || block.Length() == 0) return;
    const PlainTextScope plain;
    ByteArrayInputStream input(block);
    StoredClient stored = StoredClient::Read(input);
    {
        const std::lock_guard lock(mutex);
        session.userId = stored.userId;
        session.userNumber = stored.userNumber;
        session.serverChoice = stored.serverChoice;
        launchCount = stored.launches;
    }
    dailyTotals.SetLastTime(stored.lastTotals);
    counters.SetLists(std::move(stored.counters));
    deferredRequests.SetQueue(std::move(stored.requests));
    flags = stored.flags;
    ReadExtraState(input);
    ReadAccounts(input);
}

void WebResourceClient::LoadEarnings(const Bytes& block) {
    Bytes ofQueries = Bytes(0), ofSync = Bytes(0);
    if (!block.IsNull() && block.Length() > 0) {
        const PlainTextScope plain;
        ByteArrayInputStream input(block);
        const int32_t storedFlags = StoredClient::Read(input).flags;
        if (storedFlags & NoticePanelBlock) BinarySerializer::ReadByteArray(input);
        ofQueries = BinarySerializer::ReadByteArray(input);
        BinarySerializer::ReadByteArray(input);  // of the notice tables
        if (storedFlags & SyncBlock) ofSync = BinarySerializer::ReadByteArray(input);
    }
    if (services.queries) services.queries->LoadEarnings(ofQueries);
    if (services.sync) services.sync->LoadEarnings(ofSync);
}

Bytes WebResourceClient::SaveStateWithEarningsOf(const Bytes& other) {
    const Bytes present = SaveState();
    Bytes mixed = present;
    RunAndLogErrors<Error>([&] {
        LoadEarnings(other);
        mixed = SaveState();
    });
    LoadEarnings(present);
    return mixed;
}

void WebResourceClient::ReadExtraState(InputStream& input) {
    if (HasFlags(NoticePanelBlock)) ReadBlock(input, services.noticePanel);
    ReadBlock(input, services.queries);
    ReadBlock(input, services.noticeTables);
    if (HasFlags(SyncBlock)) ReadBlock(input, services.sync);
}

Bytes WebResourceClient::SaveGameState() {
    SetFlags(GameSyncBlock);
    ByteArrayOutputStream output;
    BinarySerializer::WriteInt32(output, flags & ~ProfileFlags);
    WriteGameExtra(output);
    return output.ToByteArray();
}

/// No service keeps anything with a game, but each has its place there.
void WebResourceClient::WriteGameExtra(OutputStream& output) {
    BinarySerializer::WriteByteArray(output, Bytes(0));  // of the queries
    BinarySerializer::WriteByteArray(output, Bytes(0));  // of the sync service
}

void WebResourceClient::LoadGameState(const Bytes& block) {
    if (!block.IsNull() && block.Length() > 0) {
        ByteArrayInputStream input(block);
        const int32_t gameFlags = BinarySerializer::ReadInt32(input);
        ClearFlags(~ProfileFlags);
        SetFlags(gameFlags);
        ReadGameExtra(input);
    } else {
        ResetServices();
    }
    SetEnabled(true);
}

void WebResourceClient::ReadGameExtra(InputStream& input) {
    BinarySerializer::ReadByteArray(input);
    ResetServices();
    if (HasFlags(GameSyncBlock)) BinarySerializer::ReadByteArray(input);
}

void WebResourceClient::OnNewGame() {
    ClearFlags(~ProfileFlags);
    OnGameCreated();
    SetEnabled(true);
}

void WebResourceClient::OnGameCreated() {
    ResetServices();
}

void WebResourceClient::ResetServices() {
    for (ClientService* const service : services.All())
        if (service) service->ResetGame();
}

}  // namespace vorel
