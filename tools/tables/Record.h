#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "tools/tables/Values.h"

namespace tables {

/// A value at the lowest and at the highest level.
struct Growth {
    int first = 0, last = 0;
};

/// One thing of the game as its source describes it, with all that it has taken from its patterns. A field
/// that is asked for without a fallback must be there.
class Record {
public:
    Record(const Catalogue& catalogue, Place place) : place(place), catalogue(&catalogue) {}

    bool Has(std::string_view name) const;
    /// The words of a field that stands once.
    Values Read(std::string_view name) const;
    /// The words of each field of that name, which may stand any number of times.
    std::vector<Values> ReadAll(std::string_view name) const;
    /// Of all fields that nothing has asked for yet, in their order.
    std::vector<Values> ReadRemaining() const;

    std::string GetText(std::string_view name, int mostLetters = Range{}.most) const;
    int GetNumber(std::string_view name, Range range = {}, std::optional<int> fallback = {}) const;
    /// Zeros where the field is missing.
    std::vector<int> GetNumbers(std::string_view name, size_t count, Range range = {}) const;
    /// Two numbers, or one for both.
    Growth GetPair(std::string_view name, Range range = {}, std::optional<int> fallback = {}) const;
    /// Two numbers that don't fall, or one for both.
    Growth GetGrowth(std::string_view name, Range range = {}, std::optional<int> fallback = {}) const;
    auto GetCode(std::string_view name, const auto& words) const {
        Values values = Read(name);
        const auto code = values.NextCode(words);
        values.End();
        return code;
    }
    auto GetCode(std::string_view name, const auto& words, auto fallback) const {
        return Has(name) ? GetCode(name, words) : fallback;
    }
    /// Pairs of a word and a number, as a list by the words' codes: `aura appeal 4 price 2`.
    std::vector<int> GetAmounts(std::string_view name, const auto& words, size_t count,
                                Range range = {}) const {
        std::vector<int> amounts(count);
        for (Values& values : ReadAll(name)) {
            while (!values.AtEnd()) {
                const auto code = static_cast<size_t>(values.NextCode(words));
                amounts.at(code) = values.NextNumber(range);
            }
        }
        return amounts;
    }
    int GetFlags(const auto& words) const {
        int flags = 0;
        for (Values& values : ReadAll("flags"))
            while (!values.AtEnd()) flags |= static_cast<int>(values.NextCode(words));
        return flags;
    }
    bool HasFlag(const auto& words, auto flag) const {
        return (GetFlags(words) & static_cast<int>(flag)) != 0;
    }
    const Record& GetRecord(std::string_view name, std::string_view kind) const;
    /// Null where the field is missing.
    const Record* FindRecord(std::string_view name, std::string_view kind) const;

    [[noreturn]] void Refuse(const std::string& fault) const;
    void Require(bool holds, const std::string& fault) const;

    Place place;
    std::string kind;
    std::string key;  // by which other records name it; may be empty
    int id = 0;
    std::vector<Field> fields;

private:
    const Catalogue* catalogue;
};

/// -1 for none.
inline int IdOf(const Record* record) {
    return record ? record->id : -1;
}

}  // namespace tables
