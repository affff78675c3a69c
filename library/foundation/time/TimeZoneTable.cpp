/*
 * Gives calendars their fixed offsets, and separately reads the system's time zone database into a
 * table for lookups. `GetRawOffset` never consults that table, so filling it changes no calendar.
 * `FillZoneTable` replaces the table only once the file has been read, so a missing file leaves
 * the old one in place.
 */
#include "library/foundation/time/TimeZoneTable.h"

#include <charconv>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/files/Files.h"
#include "library/foundation/program/Locale.h"
#include "library/foundation/text/Lines.h"

namespace vorel {
namespace {

constexpr const char* Database = "/usr/share/zoneinfo/tzdata.zi";
constexpr int32_t Minute = 60 * 1000;

/// "9", "-3:30" or "5:39:51", to the nearest minute.
std::optional<int32_t> ReadOffset(std::string_view word) {
    const int32_t sign = word.starts_with('-') ? -1 : 1;
    if (sign < 0) word.remove_prefix(1);

    int32_t seconds = 0;
    for (const int32_t unit : {3600, 60, 1}) {
        uint8_t count = 0;
        const auto [stop, error] = std::from_chars(word.begin(), word.end(), count);
        if (error != std::errc()) break;
        seconds += count * unit;
        // Rounds the size before the sign is applied: "5:39:51" is 20391 seconds, which gives 340
        // minutes or 20,400,000 ms.
        if (stop == word.end()) return sign * ((seconds + 30) / 60) * Minute;
        if (*stop != ':') break;
        word = {stop + 1, word.end()};
    }
    return std::nullopt;
}

}  // namespace

int32_t TimeZoneTable::GetRawOffset(const Text& id) {
    return id == GetDefaultId() ? 9 * 60 * Minute : 0;
}

void TimeZoneTable::FillZoneTable() {
    const auto bytes = engine::Files::Read(Database);
    if (!bytes) throw IoError(std::string("time zones: the system has no ") + Database);
    zones = ReadZones({reinterpret_cast<const char*>(bytes->data()), bytes->size()});
}

// "Z id offset …" begins a zone, and each line "offset …" after it tells a later time of its history. "L id
// name" gives a zone another name.
TimeZoneTable::Zones TimeZoneTable::ReadZones(std::string_view source) {
    Zones found;
    std::vector<std::pair<Text, Text>> links;
    Text zone;
    while (!source.empty()) {
        std::string_view line = TakeLine(source);
        std::string_view word = TakeWord(line);
        // The braces guarantee that the words are taken from left to right, the id before the
        // name.
        if (word == "L") links.push_back({Text::FromUtf8(TakeWord(line)), Text::FromUtf8(TakeWord(line))});
        if (word == "Z") {
            zone = Text::FromUtf8(TakeWord(line));
            word = TakeWord(line);
        }
        // A later line of the same zone overwrites the earlier offset, so the last one in its
        // history remains. Words that are no offset, such as "L", change nothing.
        if (const auto offset = ReadOffset(word); offset && !zone.IsNull()) found[zone] = *offset;
    }

    // Links wait until all zones are read, so a link may stand before its zone in the source.
    for (const auto& [id, name] : links) {
        if (const auto known = found.find(id); known != found.end()) found[name] = known->second;
    }
    return found;
}

Array<Text> TimeZoneTable::GetSystemLocaleParts() {
    const Locale locale = Locale::GetSystemLocales().front();
    return {locale.GetLanguage(), locale.GetRegion()};
}

}  // namespace vorel
