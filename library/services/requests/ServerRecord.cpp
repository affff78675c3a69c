/*
 * Keeps the values of a record and the questions for values in one list, in the order they were
 * added, and tells them apart by `isValue`. A key may stand there both as a value and as a
 * question; setters change only the values, answers go only into questions, and the getters read
 * through `Find`, which prefers an answer. There are two binary forms: `WriteRequest` makes the
 * one that is sent, with encoded values and no flags, while `Write` and `Read` are a pair that
 * also carries the state of each entry.
 */
#include "library/services/requests/ServerRecord.h"

#include <algorithm>

#include "library/foundation/text/StringCodec.h"
#include "library/foundation/text/StringUtil.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/questions/StoredValues.h"
#include "library/services/requests/Protocol.h"
#include "library/storage/files/TextTools.h"
#include "library/storage/records/BinarySerializer.h"

namespace vorel {

ServerRecord ServerRecord::ForCurrentUser(int32_t kind, bool replace) {
    return ServerRecord(WebResourceClient::GetInstance().GetUserNumberValue(), kind, replace);
}

void ServerRecord::SetBytes(const Text& key, const Bytes& value) {
    for (RecordEntry& entry : entries) {
        // Passes over a question with the same key, so that setting a value doesn't overwrite an
        // answer.
        if (!entry.isValue || entry.key != key) continue;
        entry.value = value;
        return;
    }
    entries.push_back({.key = key, .value = value, .isValue = true});
}
void ServerRecord::SetText(const Text& key, const Text& value) {
    // Null stays null instead of becoming an empty array, so `GetText` gives null again.
    SetBytes(key, value.IsNull() ? nullptr : StringUtil::ToUtf8Bytes(value));
}
void ServerRecord::SetLong(const Text& key, int64_t value) {
    SetText(key, BoxedLong::ToText(value));
}

void ServerRecord::AddKey(const Text& key) {
    // Only questions count as duplicates here: a key that already has a value can still be asked
    // for.
    const auto asksForIt = [&](const RecordEntry& entry) { return !entry.isValue && entry.key == key; };
    if (std::ranges::none_of(entries, asksForIt)) entries.push_back({.key = key});
}

// An answer to a key that was not asked for is dropped, so `AddKey` has to come first. A second
// answer replaces the first.
void ServerRecord::SetAnswer(const Text& key, const Bytes& value) {
    for (RecordEntry& entry : entries) {
        if (entry.isValue || entry.key != key) continue;
        entry.value = value;
        // Set for a null value too: the answer "none" then still goes before a value that was set
        // here.
        entry.hasAnswer = true;
        return;
    }
}

void ServerRecord::ParseText(const Text& text) {
    for (const Text& part : TextTools::Split(text, Protocol::ListSeparator, {})) {
        const int32_t mark = part.IndexOf(Protocol::Assignment);
        // Only the key is trimmed. From "a = 1" the key is "a", but its value keeps the space
        // before the 1.
        if (mark < 0)
            AddKey(part.Trim());
        else
            SetText(part.Substring(0, mark).Trim(), part.Substring(mark + 1));
    }
}

const RecordEntry* ServerRecord::Find(const Text& key) const {
    const RecordEntry* found = nullptr;
    for (const RecordEntry& entry : entries) {
        if (entry.key != key) continue;
        // An answer ends the search wherever it stands, while a value is only remembered, as an
        // answer may still follow. A question without an answer is never returned, so `Has` is
        // false for it.
        if (entry.hasAnswer) return &entry;
        if (entry.isValue && !found) found = &entry;
    }
    return found;
}

Bytes ServerRecord::GetBytes(const Text& key) const {
    const RecordEntry* const entry = Find(key);
    return entry ? entry->value : nullptr;
}
Text ServerRecord::GetText(const Text& key) const {
    const Bytes value = GetBytes(key);
    return value.IsNull() ? nullptr : StringCodec::DecodeUtf8(value);
}
int32_t ServerRecord::GetInt(const Text& key, int32_t otherwise) const {
    const Text text = GetText(key);
    // The default stands in for a missing key and for a null value alike; any other text goes to
    // the parser as it is.
    return text.IsNull() ? otherwise : BoxedInt::Parse(text);
}
int64_t ServerRecord::GetLong(const Text& key, int64_t otherwise) const {
    const Text text = GetText(key);
    return text.IsNull() ? otherwise : BoxedLong::Parse(text);
}

std::vector<Text> ServerRecord::GetKeys() const {
    std::vector<Text> keys;
    for (const RecordEntry& entry : entries)
        if (std::ranges::find(keys, entry.key) == keys.end()) keys.push_back(entry.key);
    return keys;
}

ServerRecord ServerRecord::CopyEntries(EntryKind entryKind) const {
    const bool wantsValues = entryKind == EntryKind::Values;
    // The copy takes over owner, kind and `replace`, but not the id or the answered state: these
    // start at -1 and true again.
    ServerRecord copy(owner, kind, replace);
    std::ranges::copy_if(entries, std::back_inserter(copy.entries), [&](const RecordEntry& entry) {
        // The point matters for values only; a question with one in its key is copied like the
        // others.
        return entry.isValue == wantsValues && !(wantsValues && entry.key.Contains(u"."));
    });
    return copy;
}

Text ServerRecord::ToText() const {
    Text text = u"record " + BoxedInt::ToText(id) + u", owner " + BoxedInt::ToText(owner) + u", kind " +
                BoxedInt::ToText(kind);
    for (const RecordEntry& entry : entries) {
        text += (entry.isValue ? Text(u"\nvalue ") : Text(u"\nkey ")) + entry.key + u": " +
                (entry.value.IsNull() ? Text(u"(none)") : StringCodec::DecodeUtf8(entry.value));
    }
    return text;
}

// Nothing written here says whether an entry is a value or a question. A record that holds both
// can be parted with `CopyEntries` first.
void ServerRecord::WriteRequest(OutputStream& output) const {
    const PlainTextScope plain;
    BinarySerializer::WriteInt32(output, id);
    BinarySerializer::WriteInt32(output, owner);
    BinarySerializer::WriteInt32(output, kind);
    BinarySerializer::WriteInt32(output, static_cast<int32_t>(entries.size()));
    for (const RecordEntry& entry : entries) {
        BinarySerializer::WriteString(output, entry.key);
        BinarySerializer::WriteByteArray(
            output, StoredValues::EncodeValue(RecordKey::MainTable, entry.key, entry.value));
    }
}

// `Read` takes the fields back in just this order and these widths, so a change here needs the
// same change there. Values are written as they are, not encoded as in `WriteRequest`.
void ServerRecord::Write(OutputStream& output) const {
    const PlainTextScope plain;
    BinarySerializer::WriteInt32(output, id);
    BinarySerializer::WriteInt32(output, owner);
    BinarySerializer::WriteInt32(output, kind);
    BinarySerializer::WriteByte(output, isAnswered ? 1 : 0);
    BinarySerializer::WriteInt32(output, static_cast<int32_t>(entries.size()));
    for (const RecordEntry& entry : entries) {
        BinarySerializer::WriteString(output, entry.key);
        BinarySerializer::WriteByteArray(output, entry.value);
        BinarySerializer::WriteByte(output, entry.isValue ? 1 : 0);
        BinarySerializer::WriteByte(output, entry.hasAnswer ? 1 : 0);
    }
}

void ServerRecord::Read(InputStream& input) {
    const PlainTextScope plain;
    id = BinarySerializer::ReadInt32(input);
    owner = BinarySerializer::ReadInt32(input);
    kind = BinarySerializer::ReadInt32(input);
    isAnswered = BinarySerializer::ReadBoolean(input);
    // Reading replaces the entries instead of adding to them. `replace` is not part of this form
    // and stays as the constructor set it.
    entries.clear();
    // A count of zero or below leaves the record without entries.
    for (int32_t rest = BinarySerializer::ReadInt32(input); rest > 0; --rest) {
        RecordEntry& entry = entries.emplace_back();
        entry.key = BinarySerializer::ReadString(input);
        entry.value = BinarySerializer::ReadByteArray(input);
        entry.isValue = BinarySerializer::ReadBoolean(input);
        entry.hasAnswer = BinarySerializer::ReadBoolean(input);
    }
}

}  // namespace vorel
