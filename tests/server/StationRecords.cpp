/*
 * Answers the station requests from the records in memory: reading or writing a batch of stations,
 * finding those that meet conditions, and ranking them by one value. Bodies and answers are
 * binary, so the order of the reads and writes here is the format itself. SetValue turns a value
 * that arrives into the stored one, on which searches and rankings then work. The three methods
 * use the store without taking its mutex, so their caller has to hold it.
 */
#include <algorithm>
#include <cstdlib>

#include "game/online/server/ServerProtocol.h"
#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/services/questions/StoredValues.h"
#include "library/services/requests/Protocol.h"
#include "library/storage/files/TextTools.h"
#include "library/storage/records/BinarySerializer.h"
#include "tests/server/SmallServer.h"

// The stations that players have put up for each other. Each player has one.

using namespace vorel;
using game::StationKey;
using Record = SmallServer::Record;

namespace {

Array<Text> GetList(const GameRequest& request, const Text& parameter) {
    return TextTools::SplitText(Text::FromUtf8(request.Get(parameter)), Protocol::ListSeparator);
}

// A missing key and an empty value both give an empty string; where the difference matters,
// FindBytes keeps it.
std::string GetValue(const Record& record, const Text& key) {
    const auto found = record.find(key.ToUtf8());
    return found == record.end() ? "" : found->second;
}

// A missing value, or one that is no number, counts as 0, since strtoll stops at the first
// character that doesn't fit.
int64_t GetNumber(const Record& record, const Text& key) {
    return std::strtoll(GetValue(record, key).c_str(), nullptr, 10);
}

/// Null: it has none.
Bytes FindBytes(const Record& record, const Text& key) {
    return record.contains(key.ToUtf8()) ? ToBytes(GetValue(record, key)) : nullptr;
}

void SetValue(Record& record, const Text& key, std::string value) {
    // Counts up from what is stored: "7" becomes "8", and a missing value becomes "1".
    if (value == StationKey::OneMore.ToUtf8()) value = std::to_string(GetNumber(record, key) + 1);
    // A text arrives in quotes, with those inside it doubled: 'it''s' is stored as it's. The size
    // is tested because substr(1) throws on an empty string.
    if (StoredValues::ClassifyValue(RecordKey::MainTable, key) == StoredValues::ValueKind::TextValue &&
        value.size() >= 2)
        value = Text::FromUtf8(value.substr(1, value.size() - 2)).Replace(u"''", u"'").ToUtf8();
    record[key.ToUtf8()] = value;
}

/// Of the clauses, it knows "key=value" for the keys that the record has.
bool Matches(const Record& record, const GameRequest& request) {
    return std::ranges::all_of(GetList(request, RequestParameter::Condition), [&](const Text& clause) {
        const Array<Text> sides = TextTools::SplitText(clause, Protocol::Assignment);
        // A key that the record lacks lets the clause pass. sides[1] is read only for a key it
        // has, so such a clause needs its value.
        return !record.contains(sides[0].ToUtf8()) || GetValue(record, sides[0]) == sides[1].ToUtf8();
    });
}

void WriteNumbers(OutputStream& output, std::initializer_list<int64_t> numbers) {
    for (const int64_t number : numbers) BinarySerializer::WriteInt32(output, static_cast<int32_t>(number));
}

void WriteValues(OutputStream& output, const Record& record, const GameRequest& request) {
    // Keys aren't written, so a value is known only by its place in the request's list; a missing
    // one is written as null to keep that place.
    for (const Text& key : GetList(request, RequestParameter::Keys))
        BinarySerializer::WriteByteArray(output, FindBytes(record, key));
}

/// What is asked of one station, or written to it.
struct StationRequest {
    int32_t owner, kind;
    std::vector<std::pair<Text, std::string>> values;
};

StationRequest ReadStationRequest(InputStream& input) {
    BinarySerializer::ReadInt32(input);  // its id, which here is its owner
    // The braces guarantee evaluation from left to right, so the owner is read before the kind;
    // arguments in parentheses would have no such order.
    StationRequest request = {BinarySerializer::ReadInt32(input), BinarySerializer::ReadInt32(input), {}};
    for (int32_t left = BinarySerializer::ReadInt32(input); left > 0; --left) {
        const Text key = BinarySerializer::ReadString(input);
        const Bytes value = BinarySerializer::ReadByteArray(input);
        request.values.emplace_back(key, value.IsNull() ? "" : ToString(value));
    }
    return request;
}

/// To another's station, players may only add their visit.
bool MayWrite(int user, const StationRequest& request, const std::map<int, Record>& stations) {
    const auto isVisit = [](const auto& value) {
        return value.first == StationKey::Visits && value.second == StationKey::OneMore.ToUtf8();
    };
    return request.owner == user ||
           (stations.contains(request.owner) && std::ranges::all_of(request.values, isVisit));
}

std::string Describe(const StationRequest& request, const Record& station) {
    ByteArrayOutputStream answer;
    WriteNumbers(answer, {request.owner, request.owner, request.kind, std::ssize(request.values)});
    for (const auto& [key, value] : request.values) {
        BinarySerializer::WriteString(answer, key);
        BinarySerializer::WriteByteArray(answer, FindBytes(station, key));
    }
    return ToString(answer.ToByteArray());
}

}  // namespace

HttpAnswer SmallServer::StoreStations(const GameRequest& request) {
    const int user = GetUser(request);
    ByteArrayInputStream input(Bytes::Of(request.body));
    std::vector<std::string> parts;
    for (const Text& action : GetList(request, RequestParameter::Action)) {
        // Each action has its own count in the body, followed by that many stations; all actions
        // read on from the same stream.
        for (int32_t left = BinarySerializer::ReadInt32(input); left > 0; --left) {
            const StationRequest station = ReadStationRequest(input);
            const auto found = store.stations.find(station.owner);
            if (action == ServerAction::Read) {
                parts.push_back(Describe(station, found == store.stations.end() ? Record() : found->second));
                continue;
            }
            // The refusal ends the whole request, but stations written earlier in it stay written.
            if (!MayWrite(user, station, store.stations))
                return GameServer::Refusal(NotAllowed, "This station is another player's.");
            for (const auto& [key, value] : station.values)
                SetValue(store.stations[station.owner], key, value);
            // An empty part stands for a written station, so that the parts match the stations
            // asked for in order and number.
            parts.emplace_back();
        }
    }
    // Comes after the writes, so the region of the player's account replaces whatever they sent
    // for it.
    const auto own = store.stations.find(user);
    if (own != store.stations.end())
        own->second[StationKey::Region.ToUtf8()] = store.players[own->first].region;
    return GameServer::Parts(parts);
}

HttpAnswer SmallServer::FindStations(const GameRequest& request) {
    std::vector<std::string> parts;
    for (const auto& [owner, record] : store.stations) {
        const int64_t year = GetNumber(record, StationKey::Year);
        // Both bounds belong to the range; a bound that isn't sent counts as 0.
        if (!Matches(record, request) || year < GetNumber(request, RequestParameter::Minimum) ||
            year > GetNumber(request, RequestParameter::Maximum))
            continue;
        ByteArrayOutputStream part;
        WriteNumbers(part, {owner, 0});
        WriteValues(part, record, request);
        parts.push_back(ToString(part.ToByteArray()));
    }
    return GameServer::Parts(parts);
}

HttpAnswer SmallServer::RankStations(const GameRequest& request) {
    const Text order = Text::FromUtf8(request.Get(RequestParameter::Order));
    const auto valueOf = [&](int owner) { return GetNumber(store.stations[owner], order); };
    std::vector<int> ranked;
    for (const auto& [owner, record] : store.stations)
        if (Matches(record, request)) ranked.push_back(owner);
    // The map yields owners in ascending order and the sort is stable, so of equal stations the
    // lower number comes first.
    std::ranges::stable_sort(ranked, std::greater(), valueOf);

    const auto describe = [&](std::span<const int> owners) {
        ByteArrayOutputStream list;
        WriteNumbers(list, {std::ssize(owners)});
        for (const int owner : owners) {
            // The place is that of the first station with the same value: 90, 70, 70, 50 get the
            // places 1, 2, 2, 4.
            WriteNumbers(list,
                         {owner, 0, std::ranges::find(ranked, valueOf(owner), valueOf) - ranked.begin() + 1});
            WriteValues(list, store.stations[owner], request);
        }
        return ToString(list.ToByteArray());
    };
    const size_t shown = std::min<size_t>(ranked.size(), GetNumber(request, RequestParameter::Limit));
    // Sought among all that match, so a station beyond the limit is still found, with its true
    // place; if it isn't there, its list is empty.
    const auto own = std::ranges::find(ranked, GetNumber(request, RequestParameter::Owner));
    return GameServer::Parts(
        {{describe({ranked.data(), shown}), describe({own, own == ranked.end() ? 0u : 1u})}});
}
