/*
 * Finds a record's fields by name and turns their words into values, refusing what doesn't fit.
 * The single-value getters go through Read, which wants the field exactly once, and so share its
 * refusals. A fallback stands in for a missing field alone: one that is there is read and checked
 * like any other.
 */
#include "tools/tables/Record.h"

#include <algorithm>

namespace tables {

bool Record::Has(std::string_view name) const {
    return std::ranges::find(fields, name, &Field::name) != fields.end();
}

Values Record::Read(std::string_view name) const {
    const std::vector<Values> all = ReadAll(name);
    if (all.empty()) Refuse("add the field " + std::string(name));
    // Refuses at the last of the fields, so the message points to a repetition and not to the
    // first one.
    if (all.size() > 1) all.back().Refuse("stands twice");
    return all.front();
}

std::vector<Values> Record::ReadAll(std::string_view name) const {
    std::vector<Values> all;
    for (const Field& field : fields)
        if (field.name == name) all.emplace_back(field, *catalogue);
    return all;
}

std::vector<Values> Record::ReadRemaining() const {
    std::vector<Values> all;
    for (const Field& field : fields)
        if (!field.wasRead) all.emplace_back(field, *catalogue);
    return all;
}

std::string Record::GetText(std::string_view name, int mostLetters) const {
    Values values = Read(name);
    std::string text = values.NextText();
    if (CountLetters(text) > mostLetters)
        values.Refuse("there is room for " + std::to_string(mostLetters) + " letters");
    // The room is noted only where the caller set a limit.
    if (mostLetters != Range{}.most) values.GetField().room = mostLetters;
    return text;
}

int Record::GetNumber(std::string_view name, Range range, std::optional<int> fallback) const {
    if (fallback && !Has(name)) return *fallback;
    Values values = Read(name);
    const int number = values.NextNumber(range);
    values.End();
    return number;
}

std::vector<int> Record::GetNumbers(std::string_view name, size_t count, Range range) const {
    std::vector<int> numbers(count);
    if (!Has(name)) return numbers;
    Values values = Read(name);
    // A field that is there must bring all `count` numbers; only a missing one leaves the zeros.
    for (int& number : numbers) number = values.NextNumber(range);
    values.End();
    return numbers;
}

Growth Record::GetPair(std::string_view name, Range range, std::optional<int> fallback) const {
    if (fallback && !Has(name)) return {*fallback, *fallback};
    Values values = Read(name);
    const int first = values.NextNumber(range);
    // `size 2` gives 2 and 2, `size 2 3` gives 2 and 3.
    const int last = values.AtEnd() ? first : values.NextNumber(range);
    values.End();
    return {first, last};
}

Growth Record::GetGrowth(std::string_view name, Range range, std::optional<int> fallback) const {
    const Growth growth = GetPair(name, range, fallback);
    // Reads the field once more only to have its words to refuse. A fallback can't get here, as
    // both its numbers are equal.
    if (growth.first > growth.last) Read(name).Refuse("the smaller number comes first");
    return growth;
}

const Record& Record::GetRecord(std::string_view name, std::string_view kind) const {
    Values values = Read(name);
    const Record& record = values.NextRecord(kind);
    values.End();
    return record;
}

const Record* Record::FindRecord(std::string_view name, std::string_view kind) const {
    return Has(name) ? &GetRecord(name, kind) : nullptr;
}

void Record::Refuse(const std::string& fault) const {
    // A record without a key is named by its id, as in "car 7: ...".
    place.Refuse(kind + " " + (key.empty() ? std::to_string(id) : key) + ": " + fault);
}

void Record::Require(bool holds, const std::string& fault) const {
    if (!holds) Refuse(fault);
}

}  // namespace tables
