#include "tools/PackWriter.h"

#include <limits>

#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/foundation/text/StringUtil.h"
#include "library/storage/records/BinarySerializer.h"

using vorel::BinarySerializer;
using vorel::Text;

void PackWriter::Add(const SourceFile& source, const std::string& name, std::span<const uint8_t> content) {
    CheckName(source, name);
    const Text text = Text::FromUtf8(name);
    const auto [other, isNew] = sources.emplace(vorel::StringUtil::ToLowerCase(text), source.path);
    if (!isNew)
        source.Refuse(0,
                      "the game can't tell \"" + name + "\" from what " + other->second.string() + " gives");

    constexpr size_t Limit = std::numeric_limits<int32_t>::max() - sizeof(int32_t);
    if (dataSize + content.size() > Limit) source.Refuse(0, "its pack grows beyond 2 GB");
    entries.push_back({text, static_cast<int32_t>(dataSize), {content.begin(), content.end()}});
    dataSize += sizeof(int32_t) + content.size();
}

vorel::Bytes PackWriter::ToBytes() const {
    const auto sizeOf = [](const Entry& entry) { return static_cast<int32_t>(entry.content.size()); };
    vorel::ByteArrayOutputStream pack;
    BinarySerializer::WriteInt32(pack, 0);
    BinarySerializer::WriteInt32(pack, static_cast<int32_t>(dataSize));
    BinarySerializer::WriteInt32(pack, static_cast<int32_t>(entries.size()));
    for (const Entry& entry : entries) BinarySerializer::WriteString(pack, entry.name);
    for (const Entry& entry : entries) BinarySerializer::WriteInt32(pack, entry.offset);
    for (const Entry& entry : entries) BinarySerializer::WriteInt32(pack, sizeOf(entry));
    for (size_t i = 0; i < entries.size(); ++i) BinarySerializer::WriteByte(pack, 0);  // flags
    for (const Entry& entry : entries) {
        BinarySerializer::WriteInt32(pack, sizeOf(entry));
        pack.Write(entry.content);
    }
    return pack.ToByteArray();
}
