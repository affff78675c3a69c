#pragma once

#include <cstdint>
#include <limits>
#include <vector>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"

namespace vorel {

class InputStream;
class OutputStream;

/// One value of a record, or the question for one.
struct RecordEntry {
    Text key;
    Bytes value = nullptr;   // null: none
    bool isValue = false;    // else the key is asked for
    bool hasAnswer = false;  // from the server
};

/// What the server keeps for a player under a number: named values. It carries them there, and the answers to
/// what was asked back. Texts and numbers are kept as UTF-8.
class ServerRecord {
public:
    static constexpr int32_t NoOwner = -1;

    explicit ServerRecord(int32_t owner = NoOwner, int32_t kind = 0, bool replace = true)
        : owner(owner), kind(kind), replace(replace) {}
    /// Raises a `FormatError` while the server knows no player.
    static ServerRecord ForCurrentUser(int32_t kind, bool replace);

    int32_t GetId() const { return id; }  // -1: the server gave none
    int32_t GetOwner() const { return owner; }
    int32_t GetKind() const { return kind; }
    /// Whether its values take the place of those that are stored.
    bool Replaces() const { return replace; }
    /// Not before the server has answered what was sent.
    void SetAnswered(bool answered) { isAnswered = answered; }

    void SetBytes(const Text& key, const Bytes& value);
    void SetText(const Text& key, const Text& value);
    void SetLong(const Text& key, int64_t value);
    void AddKey(const Text& key);  // asks for its value
    void SetAnswer(const Text& key, const Bytes& value);

    // Answers come before values that were set.

    Bytes GetBytes(const Text& key) const;  // null: there is none
    Text GetText(const Text& key) const;
    int32_t GetInt(const Text& key, int32_t otherwise = std::numeric_limits<int32_t>::min()) const;
    const std::vector<RecordEntry>& GetEntries() const { return entries; }

    enum class EntryKind { Keys, Values };
    /// A record with only these entries. Values with a point in their key stay here.
    ServerRecord CopyEntries(EntryKind entryKind) const;

    /// As the server takes it.
    void WriteRequest(OutputStream& output) const;

    // Nothing asks for these now

    bool IsAnswered() const { return isAnswered; }
    /// Reads "a=1, b": sets the value of a, and asks for that of b.
    void ParseText(const Text& text);

    // Answers come before values that were set
    bool Has(const Text& key) const { return Find(key) != nullptr; }
    int64_t GetLong(const Text& key, int64_t otherwise = std::numeric_limits<int64_t>::min()) const;
    std::vector<Text> GetKeys() const;  // each once
    /// For developers: a line for the record, and one for each entry.
    Text ToText() const;

    // As it is kept here
    void Write(OutputStream& output) const;
    void Read(InputStream& input);

private:
    const RecordEntry* Find(const Text& key) const;

    int32_t id = -1;
    int32_t owner;
    int32_t kind;
    bool replace;
    bool isAnswered = true;
    std::vector<RecordEntry> entries;
};

}  // namespace vorel
