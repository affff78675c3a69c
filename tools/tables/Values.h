#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

struct SourceFile;

namespace tables {

class Catalogue;
class Record;

/// A line of a source.
struct Place {
    const SourceFile* file = nullptr;
    int line = 0;

    [[noreturn]] void Refuse(const std::string& fault) const;
};

/// What a source says about a record in one line: `appeal 10 16`.
struct Field {
    Place place;
    std::string name;
    std::string value;                   // the rest of the line
    std::vector<std::string> moreLines;  // those indented below it
    mutable bool wasRead = false;        // what no table asks for is a mistake
    mutable std::string text = {};       // as a table has taken it, if it is one for players to read
    mutable int room = 0;                // the letters that this text, or a page of it, may have; 0: any
};

/// Both ends included.
struct Range {
    int64_t least = 0;
    int64_t most = std::numeric_limits<int32_t>::max();
};
constexpr Range Positive{1}, AnyNumber{std::numeric_limits<int32_t>::min()}, Percent{0, 100};

/// A name that sources use for one of the game's enumerators.
template <typename Enum>
struct Word {
    std::string_view name;
    Enum code;
};

template <typename Enum>
std::string NameOf(Enum code, std::span<const Word<std::type_identity_t<Enum>>> words) {
    return std::string(std::ranges::find(words, code, &Word<Enum>::code)->name);
}

/// For a complaint: `food, fashion, culture`.
std::string ListNames(const auto& entries) {
    std::string names;
    for (const auto& entry : entries) names += (names.empty() ? "" : ", ") + std::string(entry.name);
    return names;
}

/// Hands out the words of a field from left to right, and refuses those that aren't what was asked for.
class Values {
public:
    Values(const Field& field, const Catalogue& catalogue);

    bool AtEnd() const { return rest.empty(); }
    /// Takes the next word only if it is this one.
    bool Take(std::string_view word);

    std::string_view NextWord(std::string_view wanted);
    int NextNumber(Range range = {});
    /// Takes the 612 of `#612` only if that comes next.
    std::optional<int> TakeMarkedNumber();
    /// One of a list of entries with names, such as `Word`.
    const auto& NextOf(const auto& entries) {
        for (const auto& entry : entries)
            if (Take(entry.name)) return entry;
        RefuseNext(ListNames(entries));
    }
    auto NextCode(const auto& words) { return NextOf(words).code; }
    const Record& NextRecord(std::string_view kind);
    /// All that is left, as one text.
    std::string NextText();
    /// All that is left, and each further line as a text of its own.
    std::vector<std::string> NextLines();
    void End() const;

    const Field& GetField() const { return *field; }
    [[noreturn]] void Refuse(const std::string& fault) const;

private:
    [[noreturn]] void RefuseNext(const std::string& choice);

    const Field* field;
    const Catalogue* catalogue;
    std::string_view rest;
};

/// Cuts the first word off a trimmed text.
std::string_view TakeWord(std::string_view& text);
std::string_view Trim(std::string_view text);
/// Nothing but digits after an optional sign.
bool ReadNumber(std::string_view word, int64_t& number);
int CountLetters(std::string_view text);

}  // namespace tables
