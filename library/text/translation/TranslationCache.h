#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>
#include <optional>
#include <unordered_map>
#include <utility>

#include "library/foundation/text/Text.h"
#include "library/foundation/values/Ref.h"
#include "library/text/translation/TextTables.h"

namespace vorel {

/// The tables in force, and what was lately translated with them. What another thread still translates with
/// replaced tables doesn't get in.
class TranslationCache {
public:
    enum class Results { Forget, Keep };

    explicit TranslationCache(Ref<const TextTables> tables)
        : languageIndex(tables->LanguageIndex()), tables(std::move(tables)) {}

    Ref<const TextTables> GetTables() const;
    void SetTables(Ref<const TextTables> next, Results results);

    int32_t GetLanguageIndex() const { return languageIndex; }  // asked all the time, so it needs no lock

    // Null arguments: the text was translated as it stands

    std::optional<Text> Get(const Text& source, const Text& arguments);
    void Put(const Ref<const TextTables>& usedTables, const Text& source, const Text& arguments,
             const Text& result);

    /// Once a frame: forgets what nobody asked for in the last 20 frames.
    void Purge();

private:
    struct Key {
        Text source, arguments;
        friend bool operator==(const Key&, const Key&) = default;
    };
    struct KeyHash {
        size_t operator()(const Key& key) const {
            return std::hash<Text>()(key.source) * 31 + std::hash<Text>()(key.arguments);
        }
    };
    struct Entry {
        Text result;
        int32_t frame;  // of the last use
    };

    std::atomic<int32_t> languageIndex;

    mutable std::mutex lock;  // guards all below
    Ref<const TextTables> tables;
    std::unordered_map<Text, Entry> plain;
    std::unordered_map<Key, Entry, KeyHash> withArguments;
    int32_t frame = 0;
};

}  // namespace vorel
