#pragma once

#include <array>
#include <cstdint>
#include <mutex>
#include <vector>

#include "library/foundation/text/Text.h"

namespace vorel {

class InputStream;
class OutputStream;
class WebResourceClient;

/// How often something happened.
struct UsageCounter {
    Text name;
    int64_t count = 0;

    Text ToText() const;
};

/// Counts of what the player does, for the server. Any thread.
class UsageCounters {
public:
    explicit UsageCounters(WebResourceClient& client) : client(client) {}

    enum class CounterList { First, Second };

    // Kept with the client's state
    using Lists = std::array<std::vector<UsageCounter>, 2>;  // by `CounterList`
    void Write(OutputStream& output) const;
    static Lists Read(InputStream& input);
    void SetLists(Lists newLists);

    // Nothing asks for these now

    enum class Notify { No, Yes };  // the client that its state has changed
    void CountEvent(CounterList list, const Text& name, int64_t amount = 1) {
        AddToCounter(list, name, amount, Notify::Yes);
    }
    void AddToCounter(CounterList list, const Text& name, int64_t amount, Notify notify);
    void SendCounters();

private:
    void Upload(CounterList list, const Text& path);

    WebResourceClient& client;
    mutable std::mutex mutex;
    Lists lists;
};

}  // namespace vorel
