#include <algorithm>
#include <array>
#include <iterator>

#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/foundation/text/StringCodec.h"
#include "library/foundation/text/StringUtil.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/requests/Protocol.h"
#include "library/storage/packing/HuffmanCodec.h"

namespace vorel {
namespace {

constexpr std::array<uint8_t, 3> PackTag = {'Z', 'I', 'P'};

// In front of a packed value
constexpr int32_t Unpacked = 0;
constexpr int32_t Packed = 1;

bool IsOneOf(const Text& name, const auto& names) {
    return std::ranges::find(names, name) != std::end(names);
}

/// Such as "t40" for the letter "t".
bool IsLetterWithNumber(const Text& type, const Text& letter) {
    if (!type.StartsWith(letter)) return false;
    try {
        BoxedInt::Parse(type.Substring(letter.Length()));
        return true;
    } catch (const FormatError&) {
        return false;
    }
}

Bytes Join(std::span<const uint8_t> head, const Bytes& bytes) {
    ByteArrayOutputStream output(static_cast<int32_t>(head.size()) + bytes.Length());
    output.Write(head);
    output.WriteBytes(bytes);
    return output.ToByteArray();
}

Bytes From(const Bytes& bytes, int32_t start) {
    return Bytes::Of(bytes.Range(start, bytes.Length() - start));
}

Text QuoteText(const Bytes& value) {
    const Text text = StringCodec::DecodeUtf8(value);
    const Text trimmed = text.Trim();
    if (trimmed == RecordKey::NoValue) return text;
    return RecordKey::Quote + trimmed.Replace(RecordKey::Quote, RecordKey::Quote + RecordKey::Quote) +
           RecordKey::Quote;
}

Bytes PackValue(const Bytes& value) {
    const Bytes packed = HuffmanCodec::Compress(value);
    const bool isShorter = packed.Length() < value.Length();
    const auto flag = static_cast<uint8_t>(isShorter ? Packed : Unpacked);
    return Join({&flag, 1}, isShorter ? packed : value);
}

Text FilePath(const Text& action, const Text& code) {
    return ServerPath::Files + WebResourceClient::EscapeParam(RequestParameter::Action, action) +
           WebResourceClient::EscapeParam(RequestParameter::File, code);
}

int32_t AskForNumber(const Text& action, const Text& code) {
    const Bytes reply = WebResourceClient::Get(FilePath(action, code));
    return reply.IsNull() ? -1 : BoxedInt::Parse(StringCodec::DecodeUtf8(reply));
}

}  // namespace

WebResourceClient::ValueKind WebResourceClient::ClassifyValue(const Text& table, const Text& key) {
    if (table.IsNull() || key.IsNull()) return ValueKind::Unknown;
    const Text name = key.Trim();
    if (table != RecordKey::MainTable) {
        const bool isText = table == RecordKey::TextTable && name == RecordKey::TextTableKey;
        return isText ? ValueKind::TextValue : ValueKind::Unknown;
    }
    if (IsOneOf(name, RecordTexts)) return ValueKind::TextValue;
    const int32_t end = name.IndexOf(RecordKey::TypeSeparator);
    const Text type = end < 0 ? name : name.Substring(0, end);
    if (IsOneOf(type, RecordTextTypes) || IsLetterWithNumber(type, RecordKey::TextLetter))
        return ValueKind::TextValue;
    if (IsOneOf(type, RecordPackedTypes) || IsLetterWithNumber(type, RecordKey::PackedLetter))
        return ValueKind::Packed;
    return ValueKind::Plain;
}

Bytes WebResourceClient::EncodeValue(const Text& table, const Text& key, const Bytes& value) {
    if (value.IsNull()) return value;
    switch (ClassifyValue(table, key)) {
        case ValueKind::TextValue:
            return StringUtil::ToUtf8Bytes(QuoteText(value));
        case ValueKind::Packed:
            return PackValue(value);
        default:
            return value;
    }
}

Bytes WebResourceClient::DecodeValue(const Text& table, const Text& key, const Bytes& stored) {
    if (stored.IsNull() || stored.Length() == 0 || ClassifyValue(table, key) != ValueKind::Packed)
        return stored;
    const Bytes value = From(stored, 1);
    return stored[0] == Packed ? HuffmanCodec::Decompress(value) : value;
}

Bytes WebResourceClient::PackIfSmaller(const Bytes& data) {
    if (data.IsNull() || data.Length() == 0) return data;
    const Bytes packed = HuffmanCodec::Compress(data);
    if (packed.Length() >= data.Length()) return data;
    // What is handed over can't be repaired later.
    const bool isSound = std::ranges::equal(HuffmanCodec::Decompress(packed), data);
    return isSound ? Join(PackTag, packed) : data;
}

Bytes WebResourceClient::UnpackTagged(const Bytes& data) {
    constexpr auto TagLength = static_cast<int32_t>(PackTag.size());
    if (data.IsNull() || data.Length() <= TagLength || !std::ranges::equal(data.Range(0, TagLength), PackTag))
        return data;
    return HuffmanCodec::Decompress(From(data, TagLength));
}

Text WebResourceClient::UploadStoredFile(const Bytes& bytes) {
    const Bytes reply = Post(FilePath(ServerAction::Upload, nullptr), bytes);
    return reply.IsNull() ? nullptr : StringCodec::DecodeUtf8(reply);
}
Bytes WebResourceClient::DownloadStoredFile(const Text& code) {
    return UnpackTagged(Get(FilePath(ServerAction::Download, code)));
}
int32_t WebResourceClient::MarkStoredFileUsed(const Text& code) {
    return AskForNumber(ServerAction::MarkUsed, code);
}
int32_t WebResourceClient::WithdrawStoredFile(const Text& code) {
    return AskForNumber(ServerAction::Withdraw, code);
}
int32_t WebResourceClient::GetStoredFileState(const Text& code) {
    return AskForNumber(ServerAction::State, code);
}

int64_t WebResourceClient::GetStoredFileLong(const Text& code, int32_t number) {
    const Bytes reply =
        Get(FilePath(ServerAction::Long, code) + EscapeIntParam(RequestParameter::Value1, number));
    try {
        const int64_t value = reply.IsNull() ? 0 : BoxedLong::Parse(StringCodec::DecodeUtf8(reply));
        return value > 0 ? value : -1;
    } catch (const FormatError&) {
        return -1;
    }
}

}  // namespace vorel
