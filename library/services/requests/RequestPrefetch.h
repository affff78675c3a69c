#pragma once

#include <mutex>
#include <span>
#include <vector>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Pattern.h"
#include "library/foundation/text/Text.h"
#include "library/services/requests/RequestObject.h"

namespace vorel {

/// A request whose reply was fetched before anybody asked.
struct PrefetchEntry {
    Text address;
    Text key;      // the same for the same request, whatever the program's version and the time
    Bytes body;    // null: none was sent
    Bytes answer;  // null: none came, or it was taken
};

/// Names requests whose answer may be a little old, by their key.
struct PrefetchRule {
    Pattern pattern;
    bool isSticky;  // asked for in the next run too, when this one didn't need it
};

/// Requests that every start makes: recorded in one run, they are all sent at once in the next, and answered
/// from there. Any thread.
class RequestPrefetch {
public:
    /// Each line names more of them than the usual ones: a number, a tab, and a pattern for their key. An odd
    /// number makes the rule sticky; a line without a tab is a pattern alone.
    void RunPrefetch(std::span<const Text> extraLines = {});
    void SaveRecordedRequests();

    /// The reply that was fetched before; null when there is none.
    Array<Bytes> TakeReply(const Text& address, const Bytes& body, ReplyStatus status, ReplyParts parts);
    static bool MatchesRequest(const PrefetchEntry& entry, const Text& address, const Bytes& body);

private:
    std::mutex mutex;        // guards all that follows
    bool isRunning = false;  // between `RunPrefetch` and `SaveRecordedRequests`
    std::vector<PrefetchRule> rules;
    std::vector<PrefetchEntry> prefetched, recorded;
    std::vector<Text> log;  // a line for each request that was looked at
};

}  // namespace vorel
