#include "library/services/requests/RequestPrefetch.h"

#include <algorithm>
#include <iterator>

#include "engine/program/Clock.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"
#include "library/services/client/WebClientState.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/questions/ServerQuestions.h"
#include "library/services/requests/Protocol.h"
#include "library/services/requests/RequestAddress.h"
#include "library/services/requests/ServerRequest.h"
#include "library/storage/files/TextTools.h"
#include "library/storage/records/BinarySerializer.h"

namespace vorel {
namespace {

// As `RunPrefetch` takes them: an odd number makes a rule sticky.
constinit const Text UsualRules[] = {
    u"1\t/shared/version\\b",
    u"2\t/shared/uploadhost\\b",
    u"3\t/names\\b",
    u"5\t/page\\b.*act=bylocale",
    u"6\t/records/query\\b",
    u"8\t/records\\b.*act=numbers",
    u"10\t/lookup/one\\b",
    u"12\t/lookup/three\\b",
    u"14\t/lookup/four\\b",
};

PrefetchRule ReadRule(const Text& line) {
    const int32_t tab = line.IndexOf(u'\t');
    const int32_t number = tab < 0 ? 0 : BoxedInt::Parse(line.Substring(0, tab));
    return {Pattern(line.Substring(tab + 1)), (number & 1) != 0};
}

Bytes WriteBatch(std::span<const PrefetchEntry> entries) {
    const PlainTextScope plain;
    ByteArrayOutputStream body;
    BinarySerializer::WriteInt32(body, static_cast<int32_t>(entries.size()));
    for (const PrefetchEntry& entry : entries) {
        BinarySerializer::WriteString(body, entry.address);
        BinarySerializer::WriteByteArray(body, entry.body);
    }
    return body.ToByteArray();
}

/// Neither the parameters nor the answers are told: they name the player.
void LogBatch(std::span<const PrefetchEntry> answered, int64_t milliseconds) {
    Text text = u"web client: fetched ahead in " + BoxedLong::ToText(milliseconds) + u" ms";
    int32_t number = 0;
    for (const PrefetchEntry& entry : answered) {
        text += u"\n" + BoxedInt::ToText(++number) + u" " + ServerRequest::WithoutParameters(entry.key) +
                u" " + TextTools::PadNumberLeftSpaces(entry.answer.Length(), 3) + u" bytes";
    }
    DebugLog::Write(text);
}

}  // namespace

void RequestPrefetch::RunPrefetch(std::span<const Text> extraLines) {
    if (WebResourceClient::IsOffline()) return;
    std::vector<PrefetchRule> newRules;
    std::ranges::transform(UsualRules, std::back_inserter(newRules), ReadRule);
    std::ranges::transform(extraLines, std::back_inserter(newRules), ReadRule);

    std::vector<PrefetchEntry> entries = WebClientState::LoadRequests();
    // Those to another server name the player's account there
    std::erase_if(entries, [](const PrefetchEntry& entry) {
        return !WebResourceClient::GetInstance().IsOwnAddress(entry.address);
    });
    const int64_t start = engine::Clock::SteadyMilliseconds();
    if (const Array<Bytes> answers =
            entries.empty() ? nullptr : ServerQuestions::PostToBatchPath(WriteBatch(entries));
        !answers.IsNull()) {
        const size_t count = answers.Span().size();
        if (count > entries.size()) throw IndexError("web client: more answers than questions came at once");
        for (size_t i = 0; i < count; ++i) entries[i].answer = answers.Span()[i];
        LogBatch({entries.data(), count}, engine::Clock::SteadyMilliseconds() - start);
    }
    const std::lock_guard lock(mutex);
    rules = std::move(newRules);
    prefetched = std::move(entries);
    recorded.clear();
    log.clear();
    isRunning = true;
}

Array<Bytes> RequestPrefetch::TakeReply(const Text& address, const Bytes& body, ReplyStatus status,
                                        ReplyParts parts) {
    const auto isTheSame = [&](const PrefetchEntry& entry) { return MatchesRequest(entry, address, body); };
    Bytes answer;
    {
        const std::lock_guard lock(mutex);
        if (WebResourceClient::IsOffline() || !isRunning) return nullptr;
        const auto found = std::ranges::find_if(prefetched, [&](const PrefetchEntry& entry) {
            return !entry.answer.IsNull() && isTheSame(entry);
        });
        if (found != prefetched.end()) answer = std::exchange(found->answer, nullptr);
        if (address.Contains(Protocol::QueryMark) && std::ranges::none_of(recorded, isTheSame)) {
            const Text key = RequestAddress::CanonicalRequestUrl(address);
            const bool isWanted =
                std::ranges::any_of(rules, [&](const PrefetchRule& rule) { return rule.pattern.IsIn(key); });
            if (isWanted) recorded.push_back({address, key, body, nullptr});
            log.push_back((isWanted ? Text(u"recorded: ") : Text(u"passed over: ")) +
                          ServerRequest::WithoutParameters(key));
        }
    }
    if (answer.IsNull()) return nullptr;
    try {
        return RequestObject::ParseReply(answer, status, parts).parts;  // null: a refusal
    } catch (const Error& error) {
        DebugLog::LogObject(error);
        return nullptr;
    }
}

bool RequestPrefetch::MatchesRequest(const PrefetchEntry& entry, const Text& address, const Bytes& body) {
    if (entry.address != address || entry.body.IsNull() != body.IsNull()) return false;
    return body.IsNull() || std::ranges::equal(entry.body, body);
}

void RequestPrefetch::SaveRecordedRequests() {
    std::vector<PrefetchEntry> next;
    std::vector<Text> lines;
    {
        const std::lock_guard lock(mutex);
        if (!std::exchange(isRunning, false)) return;
        next = std::exchange(recorded, {});
        lines = std::exchange(log, {});
        for (const PrefetchRule& rule : rules) {
            const auto isMeant = [&](const PrefetchEntry& entry) { return rule.pattern.IsIn(entry.key); };
            if (!rule.isSticky || std::ranges::any_of(next, isMeant)) continue;
            const auto earlier = std::ranges::find_if(prefetched, isMeant);
            if (earlier != prefetched.end()) next.push_back(*earlier);
        }
        prefetched.clear();
    }
    WebClientState::SaveRequests(next);
    DebugLog::Write(u"web client: the requests of this run\n" +
                    TextTools::Join(u"\n", Array<Text>::Of(lines)));
}

}  // namespace vorel
