#include "library/graphics/images/ImageCells.h"

#include <algorithm>
#include <string>

#include "library/foundation/values/Error.h"
#include "library/storage/records/BinarySerializer.h"

namespace vorel {
namespace {

constexpr uint8_t FrameList = 255;  // in place of a cell's width

int32_t ReadCellCount(InputStream& input) {
    const int32_t count = BinarySerializer::ReadByte(input);
    if (count < 0) throw FormatError("image cells: a count of " + std::to_string(count));
    return count;
}

std::vector<ImagePart> ReadParts(InputStream& input, int32_t count) {
    std::vector<ImagePart> parts;
    for (int32_t i = 0; i < count; ++i) {
        ImagePart part;
        part.image = BinarySerializer::ReadInt16(input);
        part.dx = BinarySerializer::ReadInt16(input);
        part.dy = BinarySerializer::ReadInt16(input);
        part.source.x = BinarySerializer::ReadUInt16(input);
        part.source.y = BinarySerializer::ReadUInt16(input);
        part.source.width = BinarySerializer::ReadUInt16(input);
        part.source.height = BinarySerializer::ReadUInt16(input);
        parts.push_back(part);
    }
    return parts;
}

}  // namespace

ImageCells::ImageCells(InputStream& input) {
    cellWidth = BinarySerializer::ReadUnsignedByte(input);
    isGrid = cellWidth != FrameList;
    if (isGrid) {
        cellHeight = BinarySerializer::ReadUnsignedByte(input);
        if (cellWidth == 0 || cellHeight == 0) throw FormatError("image cells: a cell without an area");
        columns = ReadCellCount(input);
        rows = ReadCellCount(input);
        for (int32_t i = 0; i < columns * rows; ++i)
            slots.push_back({{}, ReadParts(input, ReadCellCount(input))});
        return;
    }

    cellWidth = 0;
    const int32_t frames = ReadCellCount(input);
    for (int32_t i = 0; i < frames; ++i) {
        const int32_t count = ReadCellCount(input);
        IntRect frame;
        for (int32_t* side : {&frame.x, &frame.y, &frame.width, &frame.height})
            *side = BinarySerializer::ReadUnsignedByte(input);
        slots.push_back({frame, ReadParts(input, count)});
    }
}

const IntRect& ImageCells::GetFrameRect(int32_t frame) const {
    if (frame < 0 || frame >= GetFrameCount())
        throw IndexError("image cells: there is no frame " + std::to_string(frame));
    return slots[static_cast<size_t>(frame)].frame;
}

std::span<const ImagePart> ImageCells::GetCellParts(int32_t column, int32_t row) const {
    if (column < 0 || column >= columns || row < 0 || row >= rows) return {};
    return slots[static_cast<size_t>(row * columns + column)].parts;
}

std::span<const ImagePart> ImageCells::GetFrameParts(const IntRect& frame) const {
    if (isGrid) return {};
    const auto isFrame = [&](const Slot& slot) {
        return IntRect::Components(slot.frame) == IntRect::Components(frame);
    };
    const auto found = std::ranges::find_if(slots, isFrame);
    if (found == slots.end()) return {};
    return found->parts;
}

}  // namespace vorel
