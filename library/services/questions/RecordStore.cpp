/*
 * Stores records on the server and reads them back, in the binary form of BinarySerializer.
 * Storing sorts the records into sections by action, sends them in one request and matches the
 * answers to copies of what the caller gave. The two queries send a list of keys and get back
 * values without names, so the list that was sent also serves to read the reply. No state is kept
 * between calls. A null reply leaves the queries' results empty and the copies from storing
 * unchanged.
 */
#include "library/services/questions/RecordStore.h"

#include <algorithm>
#include <string>

#include "library/foundation/program/GameConfig.h"
#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/foundation/text/StringCodec.h"
#include "library/foundation/text/StringUtil.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/questions/StoredValues.h"
#include "library/services/requests/Protocol.h"
#include "library/services/requests/RequestAddress.h"
#include "library/storage/files/TextTools.h"
#include "library/storage/records/BinarySerializer.h"

namespace vorel {
namespace {

Text Parameter(const Text& name, const Text& value) {
    return RequestAddress::EscapeParam(name, value);
}

// The queries send this list and also split it to name the values of the reply, so both uses need
// the same order.
Text KeysOrUsual(const Text& keys) {
    return RecordStore::NormalizeKeyList(keys.IsNull() ? RecordKey::UsualKeys : keys);
}

/// Null stands for all records of this game that nobody complained of.
Text ConditionOrUsual(const Text& condition) {
    // The usual condition is encoded like a given one. With a TitleNumber of 7 it starts out as
    // app=7,flag=0.
    return RecordStore::EncodeCondition(
        condition.IsNull() ? u"app=" + BoxedInt::ToText(GameConfig::TitleNumber) + u",flag=0" : condition);
}

/// The records with values that replace others, those with values beside others, and the questions.
struct RecordSection {
    Text action;
    std::vector<ServerRecord> records;
};

// One record can end up in two sections: its values in Replace or Add, its keys in Read. One
// without entries goes nowhere, so an empty result means that there is nothing to send.
std::vector<RecordSection> SortIntoSections(std::span<const ServerRecord> records) {
    std::vector<const ServerRecord*> ordered;
    for (const ServerRecord& record : records) ordered.push_back(&record);
    // Sorts by owner, then by kind, as long as kinds lie between 0 and 999: owner 12 with kind 3
    // gives 12003. The 64 bits keep large owners from overflowing. Equal records stay in the
    // caller's order.
    std::ranges::stable_sort(ordered, {}, [](const ServerRecord* record) {
        return int64_t{record->GetOwner()} * 1000 + record->GetKind();
    });

    std::vector<RecordSection> sections{
        {ServerAction::Replace, {}}, {ServerAction::Add, {}}, {ServerAction::Read, {}}};
    for (const ServerRecord* const record : ordered) {
        const auto add = [](RecordSection& section, const ServerRecord& part) {
            if (!part.GetEntries().empty()) section.records.push_back(part);
        };
        // The numbers are places in the list above, which is why empty sections are removed only
        // after this loop.
        add(sections[record->Replaces() ? 0 : 1], record->CopyEntries(ServerRecord::EntryKind::Values));
        add(sections[2], record->CopyEntries(ServerRecord::EntryKind::Keys));
    }
    std::erase_if(sections, [](const RecordSection& section) { return section.records.empty(); });
    return sections;
}

// An answer holds an id, an owner, a kind and a count, then that many pairs of key and value.
void TakeAnswer(const Bytes& part, std::vector<ServerRecord>& records) {
    ByteArrayInputStream input(part);
    const int32_t id = BinarySerializer::ReadInt32(input);
    const int32_t owner = BinarySerializer::ReadInt32(input);
    const int32_t kind = BinarySerializer::ReadInt32(input);
    // The id or the owner is enough, together with the kind. The first match in the caller's order
    // takes the answer.
    const auto record = std::ranges::find_if(records, [&](const ServerRecord& each) {
        return (each.GetId() == id || each.GetOwner() == owner) && each.GetKind() == kind;
    });
    // The error leaves StoreRecords as well, so answers taken before it don't reach the caller.
    if (record == records.end())
        throw FormatError("records: an answer of the kind " + std::to_string(kind) +
                          " is for none that was sent");
    // Set before the pairs are read, so a record also counts as answered when the count is 0.
    record->SetAnswered(true);
    for (int32_t rest = BinarySerializer::ReadInt32(input); rest > 0; --rest) {
        const Text key = BinarySerializer::ReadString(input);
        const Bytes value = BinarySerializer::ReadByteArray(input);
        record->SetAnswer(key, StoredValues::DecodeValue(RecordKey::MainTable, key, value));
    }
}

// The first byte array belongs to the first key, and so on; a list other than the one sent would
// put values under the wrong keys. The bytes are handed on undecoded, unlike in TakeAnswer.
void ReadValues(InputStream& input, const Array<Text>& keys, ServerRecord& record) {
    for (const Text& key : keys) record.SetBytes(key, BinarySerializer::ReadByteArray(input));
}

}  // namespace

std::vector<ServerRecord> RecordStore::StoreRecords(std::span<const ServerRecord> records,
                                                    const Text& table) {
    // The copies keep the caller's order and number whatever the sorting does, and StoreRecord
    // relies on that.
    std::vector<ServerRecord> result(records.begin(), records.end());
    const std::vector<RecordSection> sections = SortIntoSections(records);
    if (WebResourceClient::IsOffline() || sections.empty()) return result;

    ByteArrayOutputStream body;
    std::vector<Text> actions;
    // Only a count goes before the records of a section; its action travels in the address, so
    // both have to be filled in the same order. One replacing record with values and keys gives
    // the actions Replace and Read, and the body 1, its values, 1, its keys.
    for (const RecordSection& section : sections) {
        actions.push_back(section.action);
        BinarySerializer::WriteInt32(body, static_cast<int32_t>(section.records.size()));
        for (const ServerRecord& record : section.records) record.WriteRequest(body);
    }
    const Text action = TextTools::Join(Protocol::ListSeparator, Array<Text>::Of(actions));
    const Array<Bytes> reply =
        WebResourceClient::Dispatch(ServerPath::Records + Parameter(RequestParameter::Action, action) +
                                        Parameter(RequestParameter::Table, table),
                                    body.ToByteArray(),
                                    ReplyParts::Several,
                                    WebResourceClient::Hooks::Run);
    // Without a reply the answered marks stay as the caller had them. Otherwise they are cleared
    // first, so that only this reply counts.
    if (reply.IsNull()) return result;
    for (ServerRecord& record : result) record.SetAnswered(false);
    for (const Bytes& part : reply)
        if (part.Length() > 0) TakeAnswer(part, result);
    return result;
}

ServerRecord RecordStore::StoreRecord(const ServerRecord& record, const Text& table) {
    return StoreRecords({&record, 1}, table)[0];
}

std::vector<ServerRecord> RecordStore::QueryRecords(const RecordQuery& query) {
    if (WebResourceClient::IsOffline()) return {};
    const Text keyList = KeysOrUsual(query.keys);
    const Array<Text> keys = TextTools::SplitText(keyList, Protocol::ListSeparator);
    // These stay null without a range key, even if the query has a minimum or a maximum.
    Text range, minimum, maximum;
    if (!query.rangeKey.IsNullOrEmpty()) {
        std::optional<int64_t> centre = query.centre;
        // Without a given centre, modes 1 and 2 take the middle: 10 and 15 give 10 + 5 / 2 = 12.
        // Halving the distance avoids adding the bounds, which could overflow for two large ones.
        // An empty or reversed range gets no centre.
        if (!centre && (query.mode == 1 || query.mode == 2) && query.maximum > query.minimum)
            centre = query.minimum + (query.maximum - query.minimum) / 2;
        range = query.rangeKey;
        if (centre) range += Protocol::ListSeparator + BoxedLong::ToText(*centre);
        minimum = BoxedLong::ToText(query.minimum);
        maximum = BoxedLong::ToText(query.maximum);
    }
    const Array<Bytes> reply = WebResourceClient::DispatchAll(
        ServerPath::RecordQuery + Parameter(RequestParameter::Table, query.table) +
            Parameter(RequestParameter::Form, u"values") + Parameter(RequestParameter::Keys, keyList) +
            Parameter(RequestParameter::Condition, ConditionOrUsual(query.condition)) +
            Parameter(RequestParameter::Text1, query.text1) + Parameter(RequestParameter::Range, range) +
            Parameter(RequestParameter::Minimum, minimum) + Parameter(RequestParameter::Maximum, maximum) +
            Parameter(RequestParameter::Text2, query.text2) +
            Parameter(RequestParameter::Mode, query.mode < 0 ? Text(u"any") : BoxedInt::ToText(query.mode)),
        ReplyParts::Several);

    std::vector<ServerRecord> records;
    if (reply.IsNull()) return records;
    for (const Bytes& part : reply) {
        ByteArrayInputStream input(part);
        const int32_t owner = BinarySerializer::ReadInt32(input);
        // The owner has a statement of its own because C++ doesn't fix the order in which the
        // arguments of one call are evaluated. The kind can be read here, as all arguments are
        // finished before ReadValues takes its first value.
        ReadValues(input, keys, records.emplace_back(owner, BinarySerializer::ReadInt32(input)));
    }
    return records;
}

std::array<std::vector<ServerRecord>, 2> RecordStore::QueryRanked(const RankingQuery& query) {
    std::array<std::vector<ServerRecord>, 2> result;
    if (WebResourceClient::IsOffline()) return result;
    const Text keyList = KeysOrUsual(query.keys);
    const Array<Text> keys = TextTools::SplitText(keyList, Protocol::ListSeparator);
    const Array<Bytes> reply = WebResourceClient::DispatchAll(
        ServerPath::Records + Parameter(RequestParameter::Table, query.table) +
            Parameter(RequestParameter::Action, ServerAction::Ranking) +
            Parameter(RequestParameter::Owner, query.owner) + Parameter(RequestParameter::Keys, keyList) +
            Parameter(RequestParameter::Condition, ConditionOrUsual(query.condition)) +
            Parameter(RequestParameter::Order, query.text1) +
            Parameter(RequestParameter::Limit, query.text2.IsNull() ? Text(u"10") : query.text2) +
            Parameter(RequestParameter::Flag, query.flag ? Text(u"1") : Text(u"0")) +
            Parameter(RequestParameter::Text1, query.text3),
        ReplyParts::Several);
    if (reply.IsNull()) return result;
    // Checked before any list is read, because its index goes straight into the array of two. If
    // fewer come, the others stay empty.
    if (reply.Length() > static_cast<int32_t>(result.size()))
        throw IndexError("ranking: the server sent " + std::to_string(reply.Length()) + " lists");
    for (int32_t i = 0; i < reply.Length(); ++i) {
        ByteArrayInputStream input(reply[i]);
        for (int32_t rest = BinarySerializer::ReadInt32(input); rest > 0; --rest) {
            const int32_t owner = BinarySerializer::ReadInt32(input);
            const int32_t kind = BinarySerializer::ReadInt32(input);
            ServerRecord& record = result[static_cast<size_t>(i)].emplace_back(owner, kind);
            // The rank stands between the kind and the values, so leaving it unread would shift
            // everything after it.
            record.SetLong(RecordKey::Rank, BinarySerializer::ReadInt32(input));
            ReadValues(input, keys, record);
        }
    }
    return result;
}

Array<int32_t> RecordStore::GetIntList(const Text& table) {
    const Bytes reply = WebResourceClient::Get(ServerPath::Records +
                                               Parameter(RequestParameter::Action, ServerAction::Numbers) +
                                               Parameter(RequestParameter::Table, table));
    return TextTools::SplitInts(reply.IsNull() ? nullptr : StringCodec::DecodeUtf8(reply),
                                Protocol::ListSeparator);
}

// Splitting and joining again drops the white space: "name , flag" becomes "name,flag". Null stays
// null.
Text RecordStore::NormalizeKeyList(const Text& keys) {
    if (keys.IsNull()) return keys;
    return TextTools::Join(Protocol::ListSeparator, TextTools::SplitText(keys, Protocol::ListSeparator));
}

// Only values of fields that are classified as texts are encoded; other clauses stay as they are.
// The split comes first, so a separator inside a value would begin a new clause.
Text RecordStore::EncodeCondition(const Text& condition) {
    if (condition.IsNull()) return condition;
    const Array<Text> clauses = TextTools::Split(condition, Protocol::ListSeparator, {});
    for (Text& clause : clauses) {
        for (const Text& sign : RecordOperators) {
            const int32_t at = clause.IndexOf(sign);
            // Passes over a sign that is absent, has no field before it or no value after it. In
            // name=Kyoto the sign is at 4, and the value is taken from 5, which needs signs of one
            // character.
            if (at <= 0 || at + 1 >= clause.Length()) continue;
            const Text field = clause.Substring(0, at);
            if (StoredValues::ClassifyValue(RecordKey::MainTable, field) !=
                StoredValues::ValueKind::TextValue)
                continue;
            const Bytes value = StringUtil::ToUtf8Bytes(clause.Substring(at + 1));
            clause = field + sign +
                     StringCodec::DecodeUtf8(StoredValues::EncodeValue(RecordKey::MainTable, field, value));
            // The clause has changed by now: going on could find a sign inside the encoded value
            // and encode it again.
            break;
        }
    }
    return TextTools::Join(Protocol::ListSeparator, clauses);
}

}  // namespace vorel
