/*
 * Keeps finished translations next to the tables in force, with one lock over both. `Get` marks
 * what it finds as used in the current frame, `Put` files a result under the same key, and `Purge`
 * moves the frame count on and drops what has gone unused. `SetTables` changes the tables and,
 * unless told to keep them, empties both maps in the same step.
 */
#include "library/text/translation/TranslationCache.h"

#include <utility>

namespace vorel {

namespace {

constexpr int32_t FramesCached = 20;

}  // namespace

Ref<const TextTables> TranslationCache::GetTables() const {
    const std::lock_guard guard(lock);
    return tables;
}

void TranslationCache::SetTables(Ref<const TextTables> next, Results results) {
    decltype(plain) oldPlain;  // destroyed after the lock is free
    decltype(withArguments) oldWithArguments;
    const std::lock_guard guard(lock);
    // From here on `next` holds the old tables. As a parameter it outlives the guard, so they too
    // are let go without the lock.
    tables.swap(next);
    languageIndex = tables->LanguageIndex();
    if (results == Results::Keep) return;
    plain.swap(oldPlain);
    withArguments.swap(oldWithArguments);
}

std::optional<Text> TranslationCache::Get(const Text& source, const Text& arguments) {
    const auto use = [&](auto& entries, const auto& key) -> std::optional<Text> {
        const auto found = entries.find(key);
        if (found == entries.end()) return std::nullopt;
        found->second.frame = frame;
        return found->second.result;
    };
    const std::lock_guard guard(lock);
    return arguments.IsNull() ? use(plain, source) : use(withArguments, Key{source, arguments});
}

void TranslationCache::Put(const Ref<const TextTables>& usedTables, const Text& source, const Text& arguments,
                           const Text& result) {
    const std::lock_guard guard(lock);
    if (usedTables != tables) return;
    if (arguments.IsNull())
        plain.insert_or_assign(source, Entry{result, frame});
    else
        withArguments.insert_or_assign(Key{source, arguments}, Entry{result, frame});
}

void TranslationCache::Purge() {
    const std::lock_guard guard(lock);
    ++frame;
    // An entry last used in frame 5 stays while the count is 24 and goes when it reaches 25.
    const auto isOld = [&](const auto& entry) { return frame - entry.second.frame >= FramesCached; };
    std::erase_if(plain, isOld);
    std::erase_if(withArguments, isOld);
}

}  // namespace vorel
