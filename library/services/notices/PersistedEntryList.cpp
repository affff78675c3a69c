#include "library/services/notices/PersistedEntryList.h"

#include <array>
#include <deque>
#include <mutex>
#include <optional>
#include <random>
#include <string>
#include <string_view>

#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/PlatformFacade.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/threads/ThreadWrapper.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/services/requests/RequestObject.h"
#include "library/storage/files/PrefsStore.h"
#include "library/storage/files/TextTools.h"

namespace vorel {
namespace {

constexpr Text EntriesKey = u"requests.waiting";
constexpr Text ListVersion = u"1";  // before the entries, which are lines of fields with tabs between them
constexpr Text LineSeparator = u"\n";
constexpr Text EntryFieldSeparator = u"\t";

struct PersistedEntry {
    Text address;
    int32_t failures = 0;
    int64_t created = 0;  // milliseconds since the start of 1970
};

struct Shared {
    std::mutex mutex;                    // guards all of it
    std::deque<PersistedEntry> entries;  // the oldest first; only the worker takes entries out
    bool isLoaded = false;
    bool isWorking = false;
};

Shared& GetShared() {
    static Shared& shared = *new Shared;  // never destroyed: the worker may outlive the statics
    return shared;
}

std::optional<Text> FirstAddress() {
    const std::lock_guard lock(GetShared().mutex);
    if (GetShared().entries.empty()) return std::nullopt;
    return GetShared().entries.front().address;
}

PersistedEntry ReadEntry(const Text& line) {
    const Array<Text> fields = TextTools::SplitText(line, EntryFieldSeparator);
    return {fields[0], BoxedInt::Parse(fields[1]), BoxedLong::Parse(fields[2])};
}

Text HexDigits(uint32_t value, int32_t count) {
    return TextTools::PadLeft(BoxedInt::ToHexText(static_cast<int32_t>(value)), count, u'0');
}

}  // namespace

void PersistedEntryList::Load() {
    Shared& shared = GetShared();
    {
        const std::lock_guard lock(shared.mutex);
        if (shared.isLoaded) return;
        shared.isLoaded = true;
    }
    try {
        const Text stored = PrefsStore::GetString(EntriesKey, nullptr);
        if (stored.IsNullOrEmpty()) {
            SaveOnMainThread();
        } else {
            const std::lock_guard lock(shared.mutex);
            for (const Text& line : TextTools::SplitText(stored.Substring(1), LineSeparator))
                shared.entries.push_back(ReadEntry(line));
        }
    } catch (const Error&) {
        return;  // what was read until then is sent later
    }
    StartWorker();
}

void PersistedEntryList::Unload() {
    const std::lock_guard lock(GetShared().mutex);
    GetShared().entries.clear();
    GetShared().isLoaded = false;
}

void PersistedEntryList::StartWorker() {
    Shared& shared = GetShared();
    const std::lock_guard lock(shared.mutex);
    if (!shared.isLoaded || shared.isWorking || shared.entries.empty() || GameConfig::DesktopMode) return;
    ThreadWrapper(WorkerLoop).Start();
    shared.isWorking = true;
}

void PersistedEntryList::WorkerLoop() {
    struct Mark {
        ~Mark() {
            const std::lock_guard lock(GetShared().mutex);
            GetShared().isWorking = false;
        }
    } const mark;

    try {
        while (const std::optional<Text> address = FirstAddress()) {
            try {
                RequestObject().SendFirst(*address, nullptr, ReplyStatus::None);
            } catch (const std::exception&) {
                {
                    const std::lock_guard lock(GetShared().mutex);
                    ++GetShared().entries.front().failures;
                }
                SaveOnMainThread();
                throw;
            }
            {
                const std::lock_guard lock(GetShared().mutex);
                GetShared().entries.pop_front();
            }
            SaveOnMainThread();
        }
    } catch (const std::exception& error) {
        DebugLog::LogObject(error);
    }
}

void PersistedEntryList::SaveOnMainThread() {
    MainThreadInvoker::Run(Save);
}

void PersistedEntryList::Save() {
    Text stored = ListVersion;
    {
        Shared& shared = GetShared();
        const std::lock_guard lock(shared.mutex);
        if (!shared.isLoaded) return;
        for (const PersistedEntry& entry : shared.entries) {
            if (&entry != &shared.entries.front()) stored += LineSeparator;
            stored += entry.address + EntryFieldSeparator + BoxedInt::ToText(entry.failures) +
                      EntryFieldSeparator + BoxedLong::ToText(entry.created);
        }
    }
    PrefsStore::SetString(EntriesKey, stored);
    PrefsStore::Save();
}

Text PersistedEntryList::EscapeText(const Text& text) {
    constexpr std::string_view Unreserved =
        "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-._~";
    std::string escaped;
    for (const char letter : text.ToUtf8()) {
        if (Unreserved.find(letter) != Unreserved.npos) {
            escaped += letter;
            continue;
        }
        constexpr std::string_view Digits = "0123456789ABCDEF";
        const auto byte = static_cast<uint8_t>(letter);
        escaped += {'%', Digits[byte >> 4], Digits[byte & 0xF]};
    }
    return Text::FromUtf8(escaped);
}

Text PersistedEntryList::NewIdText() {
    std::random_device random;
    const std::array<uint32_t, 4> bits = {random(), random(), random(), random()};
    constexpr uint32_t RandomKind = 0x4000, Variant = 0x8000;  // as random identifiers are marked
    return HexDigits(bits[0], 8) + u"-" + HexDigits(bits[1] >> 16, 4) + u"-" +
           HexDigits(RandomKind | (bits[1] & 0x0FFF), 4) + u"-" +
           HexDigits(Variant | (bits[2] >> 16 & 0x3FFF), 4) + u"-" + HexDigits(bits[2] & 0xFFFF, 4) +
           HexDigits(bits[3], 8);
}

Text PersistedEntryList::HostValueTail() {
    const Text value = PlatformFacade::GetCachedHostValue();
    return value.Substring(value.LastIndexOf(u'/') + 1);
}

}  // namespace vorel
