/*
 * Fetches at the start, in one batch, the answers that the run before showed to be needed.
 * `RunPrefetch` loads the saved requests and their answers, `TakePrefetchedReply` hands these out
 * and notes which requests to save, and `SaveRecordedRequests` ends the phase and stores the list
 * for the next run. The lists and the flag for the phase are shared between threads under the
 * mutex, which is released before anything is saved or parsed.
 */
#include <algorithm>
#include <string>

#include "library/foundation/ByteArrayOutputStream.h"
#include "library/foundation/DebugLog.h"
#include "library/foundation/Error.h"
#include "library/services/Protocol.h"
#include "library/services/WebResourceClient.h"
#include "library/storage/BinarySerializer.h"
#include "library/storage/WebClientState.h"
#include "library/text/Pattern.h"

namespace vorel {
namespace {

/// Requests whose answer may be a little old, by their key.
struct PrefetchRule {
    // Looked for within the key. The "\\b" ends a word, so "/names" is found in "/names?a=1" but
    // not in "/namesake".
    Pattern pattern;
    bool isSticky;  // asked for in the next run too, when this one didn't need it
};

const std::vector<PrefetchRule>& Rules() {
    static const std::vector<PrefetchRule> All = {
        {Pattern(u"/shared/version\\b"), true},
        {Pattern(u"/shared/uploadhost\\b"), false},
        {Pattern(u"/names\\b"), true},
        {Pattern(u"/page\\b.*act=bylocale"), true},
        {Pattern(u"/records/query\\b"), false},
        {Pattern(u"/records\\b.*act=numbers"), false},
        {Pattern(u"/lookup/one\\b"), false},
        {Pattern(u"/lookup/three\\b"), false},
        {Pattern(u"/lookup/four\\b"), false},
    };
    return All;
}

bool IsWorthFetching(const Text& key) {
    return std::ranges::any_of(Rules(), [&](const PrefetchRule& rule) { return rule.pattern.IsIn(key); });
}

}  // namespace

void WebResourceClient::RunPrefetch() {
    if (offline) return;
    std::vector<PrefetchEntry> entries = WebClientState::LoadRequests();
    // With nothing saved, as in a first run, no batch is sent, but the phase still begins so that
    // requests get recorded.
    if (!entries.empty()) {
        ByteArrayOutputStream body;
        BinarySerializer::WriteInt32(body, static_cast<int32_t>(entries.size()));
        for (const PrefetchEntry& entry : entries) {
            BinarySerializer::WriteString(body, entry.address);
            BinarySerializer::WriteByteArray(body, entry.body);
        }
        const Bytes bytes = body.ToByteArray();
        const Array<Bytes> answers = ExecuteOnContext(
            ComposeUrl(ServerPath::Batch, bytes), bytes, ReplyStatus::Leading, ReplyParts::Several);
        // Answers belong to requests by position. Fewer are allowed: the entries left over keep a
        // null answer and are asked for in the usual way.
        if (answers.Span().size() > entries.size())
            throw IndexError("web client: more answers than questions came at once");
        for (int32_t i = 0; i < answers.Length(); ++i) entries[static_cast<size_t>(i)].answer = answers[i];
        DebugLog::Write(Text::FromUtf8("web client: " + std::to_string(answers.Length()) +
                                       " answers were fetched ahead"));
    }
    // Reached only when the batch raised no error, so a failed one leaves the shared lists as they
    // were.
    const std::lock_guard lock(mutex);
    prefetched = std::move(entries);
    recorded.clear();
    isPrefetching = true;
}

Array<Bytes> WebResourceClient::TakePrefetchedReply(const Text& address, const Bytes& body,
                                                    ReplyStatus status, ReplyParts parts) {
    const auto isTheSame = [&](const PrefetchEntry& entry) { return MatchesRequest(entry, address, body); };
    Bytes answer;
    {
        const std::lock_guard lock(mutex);
        if (offline || !isPrefetching) return nullptr;
        const auto found = std::ranges::find_if(prefetched, [&](const PrefetchEntry& entry) {
            return !entry.answer.IsNull() && isTheSame(entry);
        });
        // Each answer serves once, and asking again goes to the server. The entry itself stays in
        // the list, where `SaveRecordedRequests` may still need it.
        if (found != prefetched.end()) answer = std::exchange(found->answer, nullptr);
        // Recorded whether or not an answer was found; otherwise a request that was served from
        // the batch would drop out of the next one.
        if (address.Contains(Protocol::QueryMark) && std::ranges::none_of(recorded, isTheSame)) {
            const Text key = CanonicalRequestUrl(address);
            if (IsWorthFetching(key)) recorded.push_back({address, key, body, nullptr});
        }
    }
    if (answer.IsNull()) return nullptr;
    try {
        return RequestObject::ParseReply(answer, status, parts).parts;  // null: a refusal
    } catch (const Error& error) {
        // An answer that can't be read counts as none, so the error doesn't reach the caller.
        DebugLog::LogObject(error);
        return nullptr;
    }
}

void WebResourceClient::SaveRecordedRequests() {
    std::vector<PrefetchEntry> next;
    {
        const std::lock_guard lock(mutex);
        // Ends the phase, so a second call returns here and can't overwrite the saved list with an
        // empty one.
        if (!std::exchange(isPrefetching, false)) return;
        next = std::exchange(recorded, {});
        for (const PrefetchRule& rule : Rules()) {
            const auto isMeant = [&](const PrefetchEntry& entry) { return rule.pattern.IsIn(entry.key); };
            // If the version was fetched ahead but not asked for in this run, its old entry is
            // carried over. If this run recorded a match, that one is enough.
            if (!rule.isSticky || std::ranges::any_of(next, isMeant)) continue;
            const auto earlier = std::ranges::find_if(prefetched, isMeant);
            if (earlier != prefetched.end()) next.push_back(*earlier);
        }
        prefetched.clear();
    }
    WebClientState::SaveRequests(next);
}

}  // namespace vorel
