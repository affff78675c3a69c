#include <algorithm>
#include <limits>

#include "library/foundation/program/PlatformFacade.h"
#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/requests/Protocol.h"
#include "library/storage/files/TextTools.h"
#include "library/storage/records/BinarySerializer.h"

// The blocks sit in every profile and every saved game: their form is final.

namespace vorel {
namespace {

constexpr int8_t StateVersion = 1;
constexpr int32_t ProfileFlags = 0xFFFF;
constexpr size_t MostCounters = std::numeric_limits<int8_t>::max();  // their number takes a signed byte

// Which services have a block. Readers go by these flags, so they are written before any service can be
// asked.
constexpr int32_t SyncBlock = 1;
constexpr int32_t NoticePanelBlock = 2;
constexpr int32_t GameSyncBlock = 0x200000;

void WriteCounters(OutputStream& output, const std::vector<UsageCounter>& counters) {
    const size_t count = std::min(counters.size(), MostCounters);
    BinarySerializer::WriteByte(output, static_cast<int32_t>(count));
    for (size_t i = 0; i < count; ++i) {
        BinarySerializer::WriteString(output, counters[i].name);
        BinarySerializer::WriteInt64(output, counters[i].count);
    }
}

std::vector<UsageCounter> ReadCounters(InputStream& input) {
    std::vector<UsageCounter> counters;
    for (int32_t rest = BinarySerializer::ReadByte(input); rest > 0; --rest) {
        UsageCounter& counter = counters.emplace_back();
        counter.name = BinarySerializer::ReadString(input);
        counter.count = BinarySerializer::ReadInt64(input);
    }
    return counters;
}

void WriteBlock(OutputStream& output, ClientService* service) {
    BinarySerializer::WriteByteArray(output, service ? service->SaveProfileBlock() : Bytes(0));
}

void ReadBlock(InputStream& input, ClientService* service) {
    const Bytes block = BinarySerializer::ReadByteArray(input);
    if (service && !block.IsNull() && block.Length() > 0) service->LoadProfileBlock(block);
}

}  // namespace

Bytes WebResourceClient::SaveState() {
    if (!IsStarted()) return Bytes(0);
    const PlainTextScope plain;
    SetFlags(SyncBlock | NoticePanelBlock);
    ByteArrayOutputStream output;
    WriteBase(output);
    WriteExtraState(output);
    return output.ToByteArray();
}

void WebResourceClient::WriteExtraState(OutputStream& output) {
    WriteBlock(output, services.noticePanel);
    WriteBlock(output, services.queries);
    WriteBlock(output, services.noticeTables);
    WriteBlock(output, services.sync);
}

void WebResourceClient::WriteBase(OutputStream& output) {
    const std::lock_guard lock(mutex);
    BinarySerializer::WriteByte(output, StateVersion);
    BinarySerializer::WriteString(output, session.userId);
    BinarySerializer::WriteString(output, session.userNumber);
    BinarySerializer::WriteByte(output, session.serverChoice);
    BinarySerializer::WriteInt32(output, launchCount);
    BinarySerializer::WriteInt64(output, 0);
    BinarySerializer::WriteInt32(output, flags & ProfileFlags);
    BinarySerializer::WriteInt64(output, carriedValue);
    for (const std::vector<UsageCounter>& list : counters) WriteCounters(output, list);
    BinarySerializer::WriteInt32(output, static_cast<int32_t>(deferred.size()));
    for (const Ref<DeferredRequest>& request : deferred) request->Write(output);
}

void WebResourceClient::LoadState(const Bytes& block) {
    if (block.IsNull() || block.Length() == 0) return;
    const PlainTextScope plain;
    ByteArrayInputStream input(block);

    const int8_t version = BinarySerializer::ReadByte(input);
    const Text userId = BinarySerializer::ReadString(input);
    const Text userNumber = BinarySerializer::ReadString(input);
    const int8_t serverChoice = BinarySerializer::ReadByte(input);
    const int32_t launches = BinarySerializer::ReadInt32(input);
    BinarySerializer::ReadInt64(input);
    const int32_t storedFlags = BinarySerializer::ReadInt32(input);
    const int64_t carried = version > 0 ? BinarySerializer::ReadInt64(input) : 0;
    std::array<std::vector<UsageCounter>, 2> storedCounters;
    for (std::vector<UsageCounter>& list : storedCounters) list = ReadCounters(input);
    std::deque<Ref<DeferredRequest>> requests;
    for (int32_t rest = BinarySerializer::ReadInt32(input); rest > 0; --rest) {
        requests.push_back(MakeRef<DeferredRequest>());
        requests.back()->Read(input);
    }
    {
        const std::lock_guard lock(mutex);
        session.userId = userId.IsNull() ? Text(u"") : userId;
        session.userNumber = userNumber.IsNull() ? Text(u"") : userNumber;
        session.serverChoice = serverChoice;
        launchCount = launches;
        carriedValue = carried;
        counters = std::move(storedCounters);
        deferred = std::move(requests);
    }
    flags = storedFlags;
    ReadExtraState(input);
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

Text UsageCounter::ToText() const {
    return name + (count < 0 ? Text(u"") : Protocol::Assignment) + BoxedLong::ToText(count);
}

void WebResourceClient::AddToCounter(CounterList list, const Text& name, int64_t amount, Notify notify) {
    {
        const std::lock_guard lock(mutex);
        std::vector<UsageCounter>& chosen = counters[static_cast<size_t>(list)];
        auto counter = std::ranges::find(chosen, name, &UsageCounter::name);
        if (counter == chosen.end()) counter = chosen.insert(counter, {name, 0});
        counter->count += amount;
    }
    if (notify == Notify::Yes) NotifyStateChanged();
}

void WebResourceClient::SendCounters() {
    if (offline || !IsLoggedIn()) return;
    UploadCounters(CounterList::First, ServerPath::Counters);
    UploadCounters(CounterList::Second, ServerPath::SecondCounters);
}

/// What is counted meanwhile waits for the next time; what can't be sent comes back to it.
void WebResourceClient::UploadCounters(CounterList list, const Text& path) {
    std::vector<UsageCounter> sent;
    {
        const std::lock_guard lock(mutex);
        sent.swap(counters[static_cast<size_t>(list)]);
    }
    if (sent.empty()) return;
    const Array<Text> texts(static_cast<int32_t>(sent.size()));
    std::ranges::transform(sent, texts.begin(), &UsageCounter::ToText);
    try {
        const Text counts = TextTools::Join(Protocol::ListSeparator, texts);
        const Text host = list == CounterList::First ? PlatformFacade::GetCachedHostValue() : Text(u"");
        ExecuteFirstOnContext(ComposeUrl(path + EscapeParam(RequestParameter::Counters, counts) +
                                         EscapeParam(RequestParameter::Host, host)));
    } catch (...) {
        for (const UsageCounter& each : sent) AddToCounter(list, each.name, each.count, Notify::No);
        throw;
    }
    OnStateChanged();
}

}  // namespace vorel
