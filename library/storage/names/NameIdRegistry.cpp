/*
 * Keeps two tables from numbers to names: shipped ones read from a text in a pack, and runtime
 * ones that `GetId` fills as names come up. Both live, with the current context, in one static
 * `NameTable` that every method works on. `GetId` uses the context set last, so `SetContext` comes
 * before it. Stored runtime entries have to be read before `GetId` gives out numbers, since
 * reading replaces the runtime table.
 */
#include "library/storage/names/NameIdRegistry.h"

#include <map>
#include <string>

#include "library/foundation/streams/InputStream.h"
#include "library/foundation/streams/OutputStream.h"
#include "library/foundation/text/StringCodec.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"
#include "library/storage/files/ResourcePack.h"
#include "library/storage/files/TextTools.h"
#include "library/storage/records/BinarySerializer.h"

namespace vorel {
namespace {

constexpr Text TableName = u"names.txt";
constexpr Text FieldSeparator = u"\t";
// Two characters, a backslash and an `n`: a real line feed would end the table's line.
constexpr Text EscapedLineFeed = u"\\n";

struct Entry {
    Text context;
    Text name;

    friend bool operator==(const Entry&, const Entry&) = default;
};

/// By id, or what is above `FirstRuntimeId` of it.
using Entries = std::map<int32_t, Entry>;

struct NameTable {
    Entries shipped;
    Entries runtime;
    Text context;
};

NameTable& GetNameTable() {
    static NameTable registry;
    return registry;
}

// Applies to both tables: shipped ids stay below 1,000,000, and indices read back lead to ids of
// at most 1,999,999.
bool CanBeIndex(int32_t index) {
    return index >= 0 && index < NameIdRegistry::FirstRuntimeId;
}

/// Reads "index, context, name" with tabs between them. A line of another form is skipped.
void ReadLine(const Text& line, Entries& entries) {
    // In `5`, tab, `menu`, tab, `Start` the tabs are at 1 and 6. Further tabs belong to the name.
    const int32_t first = line.IndexOf(FieldSeparator);
    const int32_t second = first < 0 ? -1 : line.IndexOf(FieldSeparator, first + 1);
    if (second < 0) return;
    const auto unescaped = [](const Text& text) { return text.Replace(EscapedLineFeed, u"\n"); };
    try {
        const int32_t index = BoxedInt::Parse(line.Substring(0, first));
        if (CanBeIndex(index))
            entries[index] = {unescaped(line.Substring(first + 1, second)),
                              unescaped(line.Substring(second + 1))};
    } catch (const FormatError&) {
    }
}

}  // namespace

int32_t NameIdRegistry::GetId(const Text& name) {
    NameTable& registry = GetNameTable();
    const Entry wanted{registry.context, name};
    int32_t free = 0;
    // The map runs in ascending order, so `free` stops at the first gap: indices 0, 1 and 3 give
    // 2, and the id 1,000,002. The loop still goes on, as the name may come after the gap.
    for (const auto& [index, entry] : registry.runtime) {
        if (entry == wanted) return FirstRuntimeId + index;
        if (index == free) ++free;
    }
    registry.runtime[free] = wanted;
    return FirstRuntimeId + free;
}

Text NameIdRegistry::GetName(int32_t id) {
    const bool isShipped = id < FirstRuntimeId;
    const Entries& entries = isShipped ? GetNameTable().shipped : GetNameTable().runtime;
    const auto found = entries.find(isShipped ? id : id - FirstRuntimeId);
    return found == entries.end() ? nullptr : found->second.name;
}

void NameIdRegistry::SetContext(const Text& context) {
    GetNameTable().context = context;
}
void NameIdRegistry::RemoveContextEntries() {
    // `GetId` gives the freed numbers to other names, so data that still holds them would then get
    // the wrong name.
    std::erase_if(GetNameTable().runtime,
                  [](const auto& each) { return each.second.context == GetNameTable().context; });
}

void NameIdRegistry::LoadTable(const ResourcePack* pack) {
    Entries entries;
    if (const Bytes bytes = pack ? pack->ReadBytes(TableName) : nullptr; !bytes.IsNull())
        for (const Text& line : TextTools::Split(StringCodec::DecodeUtf8(bytes), u"\n", {}))
            ReadLine(line, entries);
    GetNameTable().shipped = std::move(entries);
}

void NameIdRegistry::WriteRuntimeEntries(OutputStream& output) {
    const Entries& entries = GetNameTable().runtime;
    BinarySerializer::WriteInt32(output, static_cast<int32_t>(entries.size()));
    for (const auto& [index, entry] : entries) {
        // The index is stored without `FirstRuntimeId`. `ReadRuntimeEntries` reads the fields back
        // in this order.
        BinarySerializer::WriteInt32(output, index);
        BinarySerializer::WriteString(output, entry.context);
        BinarySerializer::WriteString(output, entry.name);
    }
}

void NameIdRegistry::ReadRuntimeEntries(InputStream& input) {
    Entries entries;
    int32_t rest = input.Available() > 0 ? BinarySerializer::ReadInt32(input) : 0;
    for (; rest > 0; --rest) {
        const int32_t index = BinarySerializer::ReadInt32(input);
        if (!CanBeIndex(index)) throw FormatError("names: none can have the index " + std::to_string(index));
        Entry& entry = entries[index];
        entry.context = BinarySerializer::ReadString(input);
        entry.name = BinarySerializer::ReadString(input);
    }
    // Replaced only when everything was read, so an error on the way leaves the old table as it
    // was.
    GetNameTable().runtime = std::move(entries);
}

}  // namespace vorel
