/*
 * Carries a report to the server in numbered pieces, and fetches a stored file range by range. For
 * a report, SplitForTransfer puts a head of text in front and cuts up the data, and TransferUpload
 * sends the pieces in that order, one request each. A download first asks for the size, then for
 * ranges until that many bytes have come. Both rely on the last error that ServerRequest keeps:
 * the report tells it in its head, and the download uses it to tell a missing file from a failure.
 */
#include "library/services/questions/Transfers.h"

#include <algorithm>
#include <filesystem>
#include <string>

#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/LibraryException.h"
#include "library/foundation/program/PlatformFacade.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/foundation/text/StringCodec.h"
#include "library/foundation/text/StringUtil.h"
#include "library/foundation/time/DateCalendar.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/requests/Protocol.h"
#include "library/services/requests/RequestAddress.h"
#include "library/services/requests/ServerRequest.h"

namespace vorel {
namespace {

// Bounds the data pieces of a report as well as the ranges of a download.
constexpr int32_t ChunkSize = 1 << 20;  // bytes
constexpr int32_t LargestDownload = 64 * ChunkSize;

void SetProgress(std::atomic<int32_t>* progress, int64_t done, int64_t total) {
    // Multiplies first, so that 3 of 8 gives 37 and not 0, and in 64 bits, as 40 MiB times 100
    // doesn't fit into 32. The total must not be 0; the callers pass 1, the number of pieces, or a
    // size that is above 0 inside the loop.
    if (progress) *progress = static_cast<int32_t>(done * 100 / total);
}

/// It becomes part of a file's name on the server.
Text CleanSubject(const Text& subject) {
    if (subject.IsNull()) return u"";
    return subject.Replace(u"/", u"").Replace(u"\\", u"").Replace(u"\r", u"").Replace(u"\n", u"").Trim();
}

/// Such as "login 105 web: the server refused the request"; null when the thread's last request went well.
Text DescribeFailedRequest() {
    const Text message = ServerRequest::GetLastErrorMessage();
    if (message.IsNullOrEmpty()) return nullptr;
    // Takes the name without folders and ending, as "web/login.php" gives "login".
    const std::string name = std::filesystem::path(ServerRequest::GetLastPlace().ToUtf8()).stem();
    return Text::FromUtf8(name) + u" " + BoxedInt::ToText(ServerRequest::GetLastErrorCode()) + u" " + message;
}

Text DescribeError(const std::exception& error) {
    const Text text = DebugLog::GetShortTypeName(typeid(error)) + u": " + Text::FromUtf8(error.what());
    return dynamic_cast<const IoError*>(&error) ? text + u" (-1)" : text;  // their code, which none has
}

/// Null: nothing is stored there.
Bytes AskForStored(const Text& address) {
    try {
        return ServerRequest::ExecuteFirst(address, nullptr);
    } catch (const LibraryException&) {
        // Read before any other request is made, since the code is that of the last one.
        const int32_t code = ServerRequest::GetLastErrorCode();
        if (code == Protocol::NothingStored) return nullptr;
        throw IoError("download: the server refused it with the code " + std::to_string(code));
    }
}

Bytes DownloadRange(const Text& address, int32_t offset, int32_t length) {
    const Bytes part =
        AskForStored(address + RequestAddress::EscapeIntParam(RequestParameter::Offset, offset) +
                     RequestAddress::EscapeIntParam(RequestParameter::Length, length));
    if (part.IsNull()) throw IoError("download: it is no longer stored");
    // The next offset is counted from the bytes received, so a part of the wrong length would
    // shift all that follows.
    if (part.Length() != length)
        throw IoError("download: " + std::to_string(part.Length()) + " bytes came in place of " +
                      std::to_string(length));
    return part;
}

}  // namespace

std::vector<TransferChunk> Transfers::TransferUpload(const Bytes& data, const Text& subject,
                                                     const std::exception* error,
                                                     std::atomic<int32_t>* progress) {
    // Shows 0 percent while the number of pieces isn't known yet.
    SetProgress(progress, 0, 1);
    // Taken once, so that all pieces of the report carry the same name.
    const Text time = DateCalendar().ToText(u"{yyyy}-{MM}-{dd}-{HH}-{mm}-{ss}");
    const Text about = CleanSubject(subject);
    const Text host = PlatformFacade::GetCachedHostValue();
    const Text name = about.IsEmpty() ? time : time + u" " + about;
    // The first parameter follows the question mark directly, so Substring(1) drops the character
    // that would join it to one before.
    const Text address =
        WebResourceClient::GetServerBase() + ServerPath::Report + Protocol::QueryMark +
        RequestAddress::EscapeParam(RequestParameter::Name, name).Substring(1) +
        RequestAddress::EscapeParam(RequestParameter::Flag, error ? Text(u"error") : nullptr) +
        RequestAddress::EscapeParam(RequestParameter::Host, host);

    // Has to come before the loop: the head describes the thread's last failed request, and the
    // requests below would take its place.
    const std::vector<TransferChunk> chunks =
        SplitForTransfer(data, host + Protocol::FieldSeparator + about, error);
    for (size_t i = 0; i < chunks.size(); ++i) {
        const Text kind = chunks[i].isHeader ? Text(u"head") : Text(u"data");
        // An error raised here ends the upload: the later pieces aren't sent, and the caller gets
        // no list.
        ServerRequest::ExecuteFirst(
            address + RequestAddress::EscapeParam(RequestParameter::File, kind) +
                RequestAddress::EscapeIntParam(RequestParameter::Chunk, static_cast<int64_t>(i)),
            chunks[i].bytes);
        SetProgress(progress, static_cast<int64_t>(i) + 1, static_cast<int64_t>(chunks.size()));
    }
    return chunks;
}

std::vector<TransferChunk> Transfers::SplitForTransfer(const Bytes& data, const Text& header,
                                                       const std::exception* error) {
    // The first line names the program and its build, the second is the header; the lines about
    // the server and the error follow only when there is something to tell.
    Text lines = GameConfig::TitleCode + u" " + GameConfig::BuildDateText +
                 (GameConfig::DesktopMode ? Text(u" desktop ") : Text(u" device ")) +
                 BoxedInt::ToText(GameConfig::WebClientNumber) + u"\n" + header;
    if (const Text request = DescribeFailedRequest(); !request.IsNull()) lines += u"\nserver: " + request;
    if (error) lines += u"\n" + DescribeError(*error);

    // The head is there even when the data is empty, so the list has at least one piece and the
    // progress never divides by 0.
    std::vector<TransferChunk> chunks{{true, StringUtil::ToUtf8Bytes(lines)}};
    // Data of 2.5 MiB gives pieces of 1, 1 and 0.5 MiB, four with the head.
    for (int32_t start = 0; start < data.Length(); start += ChunkSize)
        chunks.push_back({false, Bytes::Of(data.Range(start, std::min(data.Length() - start, ChunkSize)))});
    return chunks;
}

Bytes Transfers::TransferDownload(const Text& name, std::atomic<int32_t>* progress) {
    SetProgress(progress, 0, 1);
    // The same parameters serve the question for the size, the ranges and the final notice, so all
    // of them mean the same file.
    const Text parameters =
        Protocol::QueryMark + RequestParameter::Application.Substring(1) +
        BoxedInt::ToText(GameConfig::WebClientNumber) +
        RequestAddress::EscapeParam(RequestParameter::File, name.IsNullOrEmpty() ? Text(u"latest") : name);
    const Text address = WebResourceClient::GetServerBase() + ServerPath::Download + parameters;

    // Without an offset and a length, the server answers with the size, written as text.
    const Bytes size = AskForStored(address);
    if (size.IsNull()) return Bytes(0);
    const int32_t total = BoxedInt::Parse(StringCodec::DecodeUtf8(size));
    // Checked before any range is asked for, so a senseless size starts no download.
    if (total < 0 || total > LargestDownload)
        throw FormatError("download: it can't have " + std::to_string(total) + " bytes");

    ByteArrayOutputStream data;  // grows with what comes
    while (data.Size() < total) {
        // What has come so far is the next offset. For 2.5 MiB the ranges start at 0, 1 and 2 MiB,
        // and the last is half as long. Each brings its full length or raises, so the loop moves
        // on.
        data.WriteBytes(DownloadRange(address, data.Size(), std::min(total - data.Size(), ChunkSize)));
        SetProgress(progress, data.Size(), total);
    }
    // If the server doesn't hear of it, what has come is no worse for that.
    if (!GameConfig::DevelopmentMode && !name.IsNullOrEmpty())
        RunAndLogErrors([&] {
            // Sent after the last range, and only for a file that was asked for by name.
            ServerRequest::ExecuteFirst(
                WebResourceClient::GetServerBase() + ServerPath::Downloaded + parameters, nullptr);
        });
    return data.ToByteArray();
}

}  // namespace vorel
