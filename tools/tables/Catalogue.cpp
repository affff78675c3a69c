#include "tools/tables/Catalogue.h"

#include <algorithm>
#include <cmath>

#include "game/data/ids/ScriptId.h"
#include "tools/SourceFile.h"
#include "tools/tables/TableSource.h"

namespace tables {

namespace {

enum class Gaps { Refused, Allowed };

struct Kind {
    std::string_view name;
    Gaps gaps = Gaps::Refused;
    std::span<const int32_t> reserved = {};
};

constexpr Kind Kinds[] = {
    {"car"},
    {"character"},
    {"charter"},
    {"dialog", Gaps::Allowed},
    {"goods"},
    {"help"},
    {"hint", Gaps::Allowed},
    {"letter"},
    {"level"},
    {"line"},
    {"mission"},
    {"notice"},
    {"object", Gaps::Allowed},
    {"project"},
    {"rival"},
    {"script", Gaps::Allowed, game::ScriptId::Reserved},
    {"season-bonus"},
    {"stage"},
    {"template", Gaps::Allowed},
    {"tenant"},
};

constexpr int DeepestPattern = 16;

using Patterns = std::map<std::string, const Entry*>;

/// The 20 of `appeal +20%`.
std::optional<int64_t> FindChange(const Field& field) {
    const std::string_view value = field.value;
    int64_t percent = 0;
    if (value.find_first_of("+-") != 0 || !value.ends_with('%')) return std::nullopt;
    if (!ReadNumber(value.substr(0, value.size() - 1), percent)) return std::nullopt;
    return percent;
}

void ChangeNumbers(std::vector<Field>& fields, const Field& change, int64_t percent) {
    const auto field = std::ranges::find(fields, change.name, &Field::name);
    if (field == fields.end()) change.place.Refuse(change.name + ": no pattern gives a value to change");
    std::string changed;
    for (std::string_view rest = field->value; !rest.empty();) {
        const std::string_view word = TakeWord(rest);
        int64_t number = 0;
        if (!changed.empty()) changed += ' ';
        if (ReadNumber(word, number))
            changed += std::to_string(std::llround(number * (100.0 + percent) / 100));
        else
            changed += word;
    }
    *field = {change.place, change.name, changed, {}};
}

/// `without two-facings` takes back what a pattern gave.
void RemoveFlag(std::vector<Field>& fields, const Field& removal) {
    bool found = false;
    for (Field& field : fields) {
        if (field.name != "flags") continue;
        std::string kept;
        for (std::string_view rest = field.value; !rest.empty();) {
            const std::string_view flag = TakeWord(rest);
            found |= flag == removal.value;
            if (flag != removal.value) kept += (kept.empty() ? "" : " ") + std::string(flag);
        }
        field.value = kept;
    }
    if (!found) removal.place.Refuse("without: no pattern gives the flag \"" + removal.value + "\"");
}

/// An entry's fields replace those of its patterns, and a later pattern's those of an earlier; flags add up.
void LayOver(std::vector<Field>& fields, const Entry& entry, const Patterns& patterns, int depth) {
    if (depth > DeepestPattern) entry.place.Refuse("this pattern is like itself");
    for (const std::string& name : entry.patterns) {
        const auto pattern = patterns.find(name);
        if (pattern == patterns.end()) entry.place.Refuse("there is no pattern \"" + name + "\"");
        LayOver(fields, *pattern->second, patterns, depth + 1);
    }
    for (const Field& field : entry.fields)
        if (field.name != "flags" && !FindChange(field))
            std::erase_if(fields, [&](const Field& earlier) { return earlier.name == field.name; });
    for (const Field& field : entry.fields) {
        if (const auto percent = FindChange(field))
            ChangeNumbers(fields, field, *percent);
        else if (field.name == "without")
            RemoveFlag(fields, field);
        else
            fields.push_back(field);
    }
}

int FindFreeNumber(const std::vector<Record>& records, const Kind& kind, int from) {
    while (std::ranges::find(records, from, &Record::id) != records.end() ||
           std::ranges::find(kind.reserved, from) != kind.reserved.end())
        ++from;
    return from;
}

void SortByNumber(std::vector<Record>& records, const Kind& kind) {
    std::ranges::stable_sort(records, {}, &Record::id);
    int next = 0;
    for (const Record& record : records) {
        if (record.id < next)
            record.Refuse("another has the number " + std::to_string(record.id) + ": take " +
                          std::to_string(FindFreeNumber(records, kind, next)));
        record.Require(record.id == next || kind.gaps == Gaps::Allowed,
                       "numbers have no gaps here, and " + std::to_string(next) + " is still free");
        next = record.id + 1;
    }
}

}  // namespace

Catalogue::Catalogue(std::span<const SourceFile> sources, std::filesystem::path folder)
    : folder(std::move(folder)) {
    std::vector<Entry> entries;
    for (const SourceFile& source : sources)
        std::ranges::move(ReadEntries(source), std::back_inserter(entries));

    Patterns patterns;
    for (const Entry& entry : entries)
        if (entry.kind == "pattern" && !patterns.emplace(entry.key, &entry).second)
            entry.place.Refuse("there is another pattern \"" + entry.key + "\"");

    for (const Kind& kind : Kinds) records.try_emplace(std::string(kind.name));
    for (const Entry& entry : entries) {
        if (entry.kind == "pattern") continue;
        if (!records.contains(entry.kind)) entry.place.Refuse("\"" + entry.kind + "\" is no kind of record");
        const std::span<const Record> earlier = All(entry.kind);
        Record record(*this, entry.place);
        record.kind = entry.kind;
        record.key = entry.key;
        record.id = entry.id.value_or(earlier.empty() ? 0 : earlier.back().id + 1);
        LayOver(record.fields, entry, patterns, 0);
        Add(std::move(record));
    }
    for (const Kind& kind : Kinds) SortByNumber(records.find(kind.name)->second, kind);
}

void Catalogue::Add(Record record) {
    record.Require(record.key.empty() || !Find(record.kind, record.key), "another has this key");
    records[record.kind].push_back(std::move(record));
}

std::span<const Record> Catalogue::All(std::string_view kind) const {
    return records.at(std::string(kind));
}

std::vector<const Record*> Catalogue::ListRecords() const {
    std::vector<const Record*> all;
    for (const auto& [kind, ofKind] : records)
        for (const Record& record : ofKind) all.push_back(&record);
    return all;
}

int Catalogue::Count(std::string_view kind, const std::function<bool(const Record&)>& matches) const {
    return static_cast<int>(std::ranges::count_if(All(kind), matches));
}

const Record* Catalogue::Find(std::string_view kind, std::string_view key) const {
    const std::span<const Record> all = All(kind);
    const auto found = std::ranges::find(all, key, &Record::key);
    return found == all.end() ? nullptr : &*found;
}

const Record* Catalogue::Find(std::string_view kind, int id) const {
    const std::span<const Record> all = All(kind);
    const auto found = std::ranges::find(all, id, &Record::id);
    return found == all.end() ? nullptr : &*found;
}

const Record& Catalogue::Get(std::string_view kind, int id) const {
    const Record* record = Find(kind, id);
    Require(record, "the game needs " + std::string(kind) + " " + std::to_string(id) + ": add it");
    return *record;
}

void Catalogue::Require(bool holds, const std::string& fault) const {
    if (!holds) SourceFile{folder, {}, {}}.Refuse(0, fault);
}

void Catalogue::RefuseUnreadFields() const {
    for (const auto& [kind, all] : records)
        for (const Record& record : all)
            for (const Values& values : record.ReadRemaining())
                values.Refuse("this " + kind + " has no such field");
}

}  // namespace tables
