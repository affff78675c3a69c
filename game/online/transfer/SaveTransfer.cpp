/*
 * Carries saves to and from the server in pieces, one request each. Both transfers keep their
 * position in members and move it on only after a piece has gone through, so calling Run again
 * after an error repeats just the piece that failed. An upload sends prepared parts; a download
 * asks for the size, fetches ranges up to it and then reports the arrival.
 */
#include "game/online/transfer/SaveTransfer.h"

#include <algorithm>

#include "game/context/saving/RecordSlots.h"
#include "game/context/values/Formatting.h"
#include "game/online/server/ServerProtocol.h"
#include "game/online/server/ServerQueries.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/text/StringCodec.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/requests/Protocol.h"
#include "library/services/requests/RequestAddress.h"
#include "library/services/requests/ServerRequest.h"

using vorel::Bytes;
using vorel::RequestAddress;
using vorel::RequestParameter;
using vorel::ServerRequest;
using vorel::Text;
using vorel::WebResourceClient;

namespace game {
namespace {

Text BeginAddress(const Text& action) {
    // The parameter's first character is dropped because the query mark takes its place.
    return WebResourceClient::GetServerBase() + GamePath::Saves + FormatNumber(DataVersion) +
           vorel::Protocol::QueryMark + RequestParameter::Action.Substring(1) + action;
}

Text NumberPart(const Text& key, size_t number) {
    return RequestAddress::EscapeIntParam(key, static_cast<int64_t>(number));
}

}  // namespace

void SaveUpload::Run() {
    // Prepared once, so a later run sends pieces of the same block even if the saves have changed
    // on the disk meanwhile.
    if (parts.empty()) parts = SaveTransferBlock::PrepareUpload(mode, info);
    while (sentParts < parts.size()) {
        const TransferPart& part = parts[sentParts];
        ServerRequest::ExecuteFirst(
            BeginAddress(GameAction::Send) + KeyValuePart(RequestParameter::File, part.name) +
                NumberPart(RequestParameter::Chunk, part.number) + KeyValuePart(GameParameter::Stamp, stamp),
            part.payload);
        NoteProgress(++sentParts, parts.size());
    }
}

void SaveDownload::Run() {
    if (received.empty()) size = AskForSize();
    while (received.size() < size) FetchNextRange();
    if (!vorel::GameConfig::DevelopmentMode && !code.IsEmpty())
        Acknowledge([this] { ServerRequest::ExecuteFirst(GetAddress(GameAction::Received), nullptr); });
}

Text SaveDownload::GetAddress(const Text& action) const {
    return BeginAddress(action) + KeyValuePart(GameParameter::Code, code);
}

size_t SaveDownload::AskForSize() const {
    const Text reply = vorel::StringCodec::DecodeUtf8(AskPlainly(GetAddress(GameAction::Size)));
    const int64_t announced = vorel::BoxedLong::Parse(reply);
    // Checked before the cast, which would turn a negative number into a huge size. The upper
    // limit is 67,108,864 bytes.
    if (announced < 0 || announced > int64_t{MostBytes})
        throw vorel::FormatError("transfer: no saves have " + std::to_string(announced) + " bytes");
    return static_cast<size_t>(announced);
}

void SaveDownload::FetchNextRange() {
    // A size of 12,000,000 takes three requests: two of 5,120,000 bytes and one of 1,760,000.
    const size_t length = std::min(RangeBytes, size - received.size());
    const Text address = GetAddress(GameAction::Range) +
                         NumberPart(RequestParameter::Offset, received.size()) +
                         NumberPart(RequestParameter::Length, length);
    const Bytes range = ServerRequest::ExecuteFirst(address, nullptr, vorel::ReplyStatus::None);
    // A wrong length may mean that the server sent a refusal instead, so that is looked for first.
    // Nothing has been added yet, and the next run asks for the same range.
    if (range.Span().size() != length) {
        CheckForRefusal(range);
        throw vorel::IoError("transfer: a piece has " + std::to_string(range.Length()) +
                             " bytes in place of " + std::to_string(length));
    }
    received.insert(received.end(), range.begin(), range.end());
    NoteProgress(received.size(), size);
}

}  // namespace game
