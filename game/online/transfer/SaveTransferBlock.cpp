/*
 * Packs saves into one block for the server and unpacks what comes from there. A block is a head
 * of six bytes, the mode as one byte, and then arrays whose number depends on the mode. Write and
 * Read must agree on that number. PrepareUpload cuts the block into parts and puts a describing
 * text before them. Saved games are checked before Read hands them out, and files that don't fit
 * their number are emptied.
 */
#include "game/online/transfer/SaveTransferBlock.h"

#include <algorithm>
#include <array>

#include "game/context/packs/DataFile.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/SaveFiles.h"
#include "game/context/values/Formatting.h"
#include "game/online/server/ServerProtocol.h"
#include "game/online/transfer/ForeignSaves.h"
#include "game/online/transfer/OwnSaves.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/foundation/text/StringUtil.h"
#include "library/storage/files/SaveDataFile.h"
#include "library/storage/records/BinarySerializer.h"

using vorel::BinarySerializer;
using vorel::Bytes;
using vorel::Text;

namespace game {
namespace {

constexpr std::array<uint8_t, 4> Mark = {'s', 'a', 'v', 'e'};
constexpr uint8_t FormatDigit = '0';
constexpr int32_t HeadBytes = 6;  // the mark, the digit and the kind of build; then comes the mode

/// Builds of this kind leave their files to the platform.
bool KeepsNoFiles() {
    return vorel::GameConfig::BuildKind == 0;
}

void WriteBody(vorel::OutputStream& output, int32_t mode) {
    const vorel::SaveDataFile files(SaveFileKind);
    const auto write = [&](const Bytes& bytes) { BinarySerializer::WriteByteArray(output, bytes); };
    output.WriteByte(mode);
    if (mode >= 0) {
        write(files.Load(SaveFiles::OfStage(TransferMode::GetStage(mode)).GetMainFile()));
    } else if (mode == TransferMode::PlatformData) {
        // Read skips as many arrays as are written here: two for this mode, and one where the
        // build keeps no files.
        write(nullptr);
        write(nullptr);
    } else if (KeepsNoFiles()) {
        write(nullptr);
    } else {
        for (int32_t file = 0, count = files.GetCount(); file < count; ++file) write(ReadAnyCopy(file));
    }
}

Text DescribeMode(int32_t mode) {
    if (mode == TransferMode::AllFiles) return u"all files";
    if (mode == TransferMode::PlatformData) return u"platform data";
    // Modes 10 to 19 are backups, counted from 1: mode 10 gives "backup1" and mode 12 "backup3".
    if (mode / 10 == 1) return u"backup" + FormatNumber(mode - 9);
    return TransferDataPart + FormatNumber(TransferMode::GetStage(mode) + 1);
}

SaveTransferBlock OfStation(int32_t mode, const Bytes& station) {
    if (!IsSavedGame(station)) throw vorel::FormatError("transfer: what has come is no saved game");
    return {mode, {station}};
}

std::vector<Bytes> ReadAllFiles(vorel::InputStream& input, int32_t count) {
    std::vector<Bytes> files;
    for (int32_t file = 0; file < count; ++file) {
        const Bytes bytes = BinarySerializer::ReadByteArray(input);
        // An unfit file is replaced by an empty one and not left out, since a file's number is its
        // position in the list.
        files.push_back(FitsSaveFile(file, bytes) ? bytes : Bytes(0));
    }
    if (files.empty() || files.front().Length() == 0)
        throw vorel::FormatError("transfer: what has come has no profile");
    return files;
}

}  // namespace

Bytes SaveTransferBlock::Write(int32_t mode) {
    vorel::ByteArrayOutputStream output;
    output.Write(Mark);
    output.WriteByte(FormatDigit);
    output.WriteByte(vorel::GameConfig::BuildKind);
    if (mode >= TransferMode::PlatformData) WriteBody(output, mode);
    return output.ToByteArray();
}

std::vector<TransferPart> SaveTransferBlock::PrepareUpload(int32_t mode, Text info) {
    info += DescribeMode(mode);
    Bytes block;
    try {
        block = Write(mode);
    } catch (const vorel::Error& error) {
        // A station that can't be written is answered by sending the files as a whole, with the
        // reason added to the text. The negative modes have no such way out, so their error goes
        // on to the caller.
        if (mode < 0) throw;
        info += u" (failed: " + Text::FromUtf8(error.what()) + u")";
        block = Write(TransferMode::AllFiles);
    }

    std::vector<TransferPart> parts = {{vorel::StringUtil::ToUtf8Bytes(info), TransferInfoPart, 0}};
    // Parts are numbered from 0 and the last may be shorter: a block two and a half times
    // PartBytes long gives parts 0, 1 and 2, the last half full.
    for (int32_t start = 0; start < block.Length(); start += PartBytes) {
        const Bytes slice = Bytes::Of(block.Range(start, std::min(PartBytes, block.Length() - start)));
        parts.push_back({slice, TransferDataPart, start / PartBytes});
    }
    return parts;
}

SaveTransferBlock SaveTransferBlock::Read(const Bytes& bytes, int32_t fileCount) {
    // The length is tested first, as taking four bytes from a shorter array would not be valid.
    // Bytes without the mark are taken as a bare saved game for mode 0.
    const bool isBlock =
        bytes.Length() > HeadBytes && std::ranges::equal(bytes.Span().first(Mark.size()), Mark);
    if (!isBlock) return OfStation(0, bytes);

    vorel::ByteArrayInputStream input(bytes);
    input.Skip(HeadBytes);
    const int32_t mode = BinarySerializer::ReadByte(input);
    if (mode >= 0) return OfStation(mode, BinarySerializer::ReadByteArray(input));
    if (mode == TransferMode::AllFiles && !KeepsNoFiles()) return {mode, ReadAllFiles(input, fileCount)};

    // These arrays carry nothing to keep, but are read past as WriteBody wrote them. The result
    // then has a mode and no files.
    const int unusedArrays = mode == TransferMode::PlatformData ? 2 : mode == TransferMode::AllFiles ? 1 : 0;
    for (int i = 0; i < unusedArrays; ++i) BinarySerializer::ReadByteArray(input);
    return {mode};
}

}  // namespace game
