#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "tools/tables/Record.h"

namespace tables {

/// All records of all `.table` files, by kind and number. The sources must outlive it.
class Catalogue {
public:
    /// Faults of the whole are told for `folder`.
    Catalogue(std::span<const SourceFile> sources, std::filesystem::path folder);
    Catalogue(const Catalogue&) = delete;
    Catalogue& operator=(const Catalogue&) = delete;

    /// By rising number.
    std::span<const Record> All(std::string_view kind) const;
    /// Of all kinds.
    std::vector<const Record*> ListRecords() const;
    int Count(std::string_view kind, const std::function<bool(const Record&)>& matches) const;
    const Record* Find(std::string_view kind, std::string_view key) const;
    const Record* Find(std::string_view kind, int id) const;
    /// A record that the game's code names by its number.
    const Record& Get(std::string_view kind, int id) const;

    void Require(bool holds, const std::string& fault) const;
    /// Once all tables are written: a field that none of them asked for is misspelt or out of place.
    void RefuseUnreadFields() const;

private:
    void Add(Record record);

    std::filesystem::path folder;
    std::map<std::string, std::vector<Record>, std::less<>> records;
};

}  // namespace tables
