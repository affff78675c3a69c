/*
 * Builds each request to the server's files address from an action and a code, and turns the reply
 * into text, a number or bytes. A download passes through UnpackTagged, which undoes
 * PackIfSmaller, while an upload sends its bytes as they are: a caller who wants them packed does
 * that first. Nothing is kept between calls.
 */
#include "library/services/questions/StoredFiles.h"

#include <algorithm>
#include <array>

#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/foundation/text/StringCodec.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/requests/Protocol.h"
#include "library/services/requests/RequestAddress.h"
#include "library/storage/packing/HuffmanCodec.h"

namespace vorel {
namespace {

constexpr std::array<uint8_t, 3> PackTag = {'Z', 'I', 'P'};
constexpr auto TagLength = static_cast<int32_t>(PackTag.size());

Text FilePath(const Text& action, const Text& code) {
    return ServerPath::Files + RequestAddress::EscapeParam(RequestParameter::Action, action) +
           RequestAddress::EscapeParam(RequestParameter::File, code);
}

// Unlike GetStoredFileLong, this lets the FormatError of a reply that is no number reach the
// caller.
int32_t AskForNumber(const Text& action, const Text& code) {
    const Bytes reply = WebResourceClient::Get(FilePath(action, code));
    return reply.IsNull() ? -1 : BoxedInt::Parse(StringCodec::DecodeUtf8(reply));
}

}  // namespace

Bytes StoredFiles::PackIfSmaller(const Bytes& data) {
    if (data.IsNull() || data.Length() == 0) return data;
    const Bytes packed = HuffmanCodec::Compress(data);
    if (packed.Length() >= data.Length()) return data;
    // What is handed over can't be repaired later.
    const bool isSound = std::ranges::equal(HuffmanCodec::Decompress(packed), data);
    // Bytes that don't survive the round trip go out unpacked and without the tag.
    if (!isSound) return data;
    ByteArrayOutputStream output(TagLength + packed.Length());
    output.Write(PackTag);
    output.WriteBytes(packed);
    return output.ToByteArray();
}

Bytes StoredFiles::UnpackTagged(const Bytes& data) {
    // The length is tested before the range is taken, so short data isn't read past its end.
    // Exactly three bytes come back as they are, as nothing would follow the tag.
    if (data.IsNull() || data.Length() <= TagLength || !std::ranges::equal(data.Range(0, TagLength), PackTag))
        return data;
    // Of 43 tagged bytes, the 40 from index 3 on go to the codec.
    return HuffmanCodec::Decompress(Bytes::Of(data.Range(TagLength, data.Length() - TagLength)));
}

Text StoredFiles::UploadStoredFile(const Bytes& bytes) {
    const Bytes reply = WebResourceClient::Post(FilePath(ServerAction::Upload, nullptr), bytes);
    return reply.IsNull() ? nullptr : StringCodec::DecodeUtf8(reply);
}
Bytes StoredFiles::DownloadStoredFile(const Text& code) {
    return UnpackTagged(WebResourceClient::Get(FilePath(ServerAction::Download, code)));
}
int32_t StoredFiles::MarkStoredFileUsed(const Text& code) {
    return AskForNumber(ServerAction::MarkUsed, code);
}
Text StoredFiles::GetUsedAddress(const Text& code) {
    // Sends nothing itself: the file is marked once somebody requests this address.
    return WebResourceClient::GetInstance().ComposeUrl(FilePath(ServerAction::MarkUsed, code));
}
int32_t StoredFiles::WithdrawStoredFile(const Text& code) {
    return AskForNumber(ServerAction::Withdraw, code);
}
int32_t StoredFiles::GetStoredFileState(const Text& code) {
    return AskForNumber(ServerAction::State, code);
}

int64_t StoredFiles::GetStoredFileLong(const Text& code, int32_t number) {
    const Bytes reply =
        WebResourceClient::Get(FilePath(ServerAction::Long, code) +
                               RequestAddress::EscapeIntParam(RequestParameter::Value1, number));
    try {
        const int64_t value = reply.IsNull() ? 0 : BoxedLong::Parse(StringCodec::DecodeUtf8(reply));
        // Zero and negative numbers count as none, so a null reply, taken as 0 above, gives -1
        // too.
        return value > 0 ? value : -1;
    } catch (const FormatError&) {
        return -1;
    }
}

}  // namespace vorel
