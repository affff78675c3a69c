#pragma once

#include <algorithm>
#include <utility>
#include <vector>

#include "game/data/tables/DataRecord.h"

namespace game {

/// A table as saving sees it, whatever its records are.
class RecordTable {
public:
    RecordTable(const RecordTable&) = delete;
    RecordTable& operator=(const RecordTable&) = delete;

    const char* GetName() const { return name; }
    /// One more than the last position; gaps count.
    int GetSize() const { return static_cast<int>(positions.size()); }
    bool IsValidIndex(int position) const { return static_cast<size_t>(position) < positions.size(); }
    /// Null outside the table and in a gap.
    DataRecord* FindRecord(int position) const {
        return IsValidIndex(position) ? positions[static_cast<size_t>(position)] : nullptr;
    }

protected:
    RecordTable(GameContext& context, const char* name) : context(context), name(name) {}
    ~RecordTable() = default;

    [[noreturn]] void ThrowMissing(int position) const;
    void CheckId(int id) const;

    GameContext& context;
    const char* const name;
    std::vector<DataRecord*> positions;
};

/// The records of one table. A loop over it meets them by rising position and no gaps. They stay where they
/// are until the tables are loaded anew.
template <typename Record>
class Table : public RecordTable {
public:
    Table(GameContext& context, const char* name) : RecordTable(context, name) {}

    Record* Find(int position) const { return static_cast<Record*>(FindRecord(position)); }
    /// Raises an `IndexError` where there is no record.
    Record& operator[](int position) const {
        Record* record = Find(position);
        if (!record) ThrowMissing(position);
        return *record;
    }

    auto begin() { return records.begin(); }
    auto end() { return records.end(); }
    auto begin() const { return records.begin(); }
    auto end() const { return records.end(); }

    /// Each record gets the position of its line.
    void IndexByLine(std::vector<Record> lines) {
        Take(std::move(lines));
        positions.clear();
        for (Record& record : records) positions.push_back(&record);
    }

    /// Each record gets the position of its id. Of two with one id the later stays.
    void IndexById(std::vector<Record> lines) {
        for (const Record& record : lines) CheckId(record.id);
        std::ranges::reverse(lines);
        std::ranges::stable_sort(lines, {}, &Record::id);
        const auto repeated = std::ranges::unique(lines, {}, &Record::id);
        lines.erase(repeated.begin(), repeated.end());

        Take(std::move(lines));
        positions.assign(records.empty() ? 1 : static_cast<size_t>(records.back().id) + 1, nullptr);
        for (Record& record : records) positions[static_cast<size_t>(record.id)] = &record;
    }

private:
    void Take(std::vector<Record> lines) {
        records = std::move(lines);
        for (Record& record : records) record.context = &context;
    }

    std::vector<Record> records;
};

}  // namespace game
