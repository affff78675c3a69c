/*
 * Adds up counts by name in two lists, for the server and for the client's saved state. Adding
 * finds or makes an entry; sending takes a whole list out, and adds it back if the request fails.
 * The mutex guards the lists alone and is released before any call into the client. Reading a
 * block and putting it to use are separate steps, so a block that breaks off with an error
 * replaces nothing.
 */
#include "library/services/client/UsageCounters.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "library/foundation/program/PlatformFacade.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/requests/Protocol.h"
#include "library/services/requests/RequestAddress.h"
#include "library/storage/files/TextTools.h"
#include "library/storage/records/BinarySerializer.h"

namespace vorel {
namespace {

constexpr size_t MostCounters = std::numeric_limits<int8_t>::max();  // their number takes a signed byte

// At most 127 counters are written: of 130, the last 3 are left out. The number in front is that
// of the entries that follow, which `ReadList` depends on.
void WriteList(OutputStream& output, const std::vector<UsageCounter>& counters) {
    const size_t count = std::min(counters.size(), MostCounters);
    BinarySerializer::WriteByte(output, static_cast<int32_t>(count));
    for (size_t i = 0; i < count; ++i) {
        BinarySerializer::WriteString(output, counters[i].name);
        BinarySerializer::WriteInt64(output, counters[i].count);
    }
}

std::vector<UsageCounter> ReadList(InputStream& input) {
    std::vector<UsageCounter> counters;
    for (int32_t rest = BinarySerializer::ReadByte(input); rest > 0; --rest) {
        UsageCounter& counter = counters.emplace_back();
        counter.name = BinarySerializer::ReadString(input);
        counter.count = BinarySerializer::ReadInt64(input);
    }
    return counters;
}

}  // namespace

void UsageCounters::Write(OutputStream& output) const {
    // One lock spans both lists, so that they show the same moment. `Read` expects them in this
    // order.
    const std::lock_guard lock(mutex);
    for (const std::vector<UsageCounter>& list : lists) WriteList(output, list);
}

UsageCounters::Lists UsageCounters::Read(InputStream& input) {
    Lists stored;
    for (std::vector<UsageCounter>& list : stored) list = ReadList(input);
    return stored;
}

void UsageCounters::SetLists(Lists newLists) {
    const std::lock_guard lock(mutex);
    lists = std::move(newLists);
}

Text UsageCounter::ToText() const {
    // The minus sign of a negative count takes the place of the separator: -3 for "jump" gives
    // "jump-3".
    return name + (count < 0 ? Text(u"") : Protocol::Assignment) + BoxedLong::ToText(count);
}

void UsageCounters::AddToCounter(CounterList list, const Text& name, int64_t amount, Notify notify) {
    {
        const std::lock_guard lock(mutex);
        std::vector<UsageCounter>& chosen = lists[static_cast<size_t>(list)];
        auto counter = std::ranges::find(chosen, name, &UsageCounter::name);
        if (counter == chosen.end()) counter = chosen.insert(counter, {name, 0});
        counter->count += amount;
    }
    // Only after the lock has ended: an `OnStateChanged` that writes the counters takes the same
    // mutex, which one thread can't lock twice.
    if (notify == Notify::Yes) client.NotifyStateChanged();
}

void UsageCounters::SendCounters() {
    if (WebResourceClient::IsOffline() || !client.IsLoggedIn()) return;
    // An error here leaves the second list as it is, for the next call.
    Upload(CounterList::First, ServerPath::Counters);
    Upload(CounterList::Second, ServerPath::SecondCounters);
}

/// What is counted meanwhile waits for the next time; what can't be sent comes back to it.
void UsageCounters::Upload(CounterList list, const Text& path) {
    std::vector<UsageCounter> sent;
    {
        const std::lock_guard lock(mutex);
        sent.swap(lists[static_cast<size_t>(list)]);
    }
    if (sent.empty()) return;
    const Array<Text> texts(static_cast<int32_t>(sent.size()));
    std::ranges::transform(sent, texts.begin(), &UsageCounter::ToText);
    try {
        const Text counts = TextTools::Join(Protocol::ListSeparator, texts);
        const Text host = list == CounterList::First ? PlatformFacade::GetCachedHostValue() : Text(u"");
        client.ExecuteFirstOnContext(
            client.ComposeUrl(path + RequestAddress::EscapeParam(RequestParameter::Counters, counts) +
                              RequestAddress::EscapeParam(RequestParameter::Host, host)));
    } catch (...) {
        // Adds rather than swaps back, to keep what was counted during the request: 3 taken out
        // and 2 new ones make 5.
        for (const UsageCounter& each : sent) AddToCounter(list, each.name, each.count, Notify::No);
        throw;
    }
    // Outside the `try`, so that an error of the client's own handler doesn't bring back counts
    // that were sent.
    client.OnStateChanged();
}

}  // namespace vorel
