/*
 * Writes the layout of the texture atlas into a block of bytes and reads it back, so that a later
 * start can set up the same pages. SaveAtlasIndex takes the pages from the shared TextureAtlas,
 * and LoadAtlasIndex makes StoredAtlasPage objects of them again, or nothing when the groups
 * differ. A page keeps its text whole for RestoreStoredPages to hand to the atlas; the rects
 * parsed from it serve to compare and find images.
 */
#include "game/screens/start/StoredAtlas.h"

#include <algorithm>

#include "game/context/saving/StoredArrays.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/tables/TokenReader.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/graphics/images/TextureAtlas.h"
#include "library/storage/records/BinarySerializer.h"

using vorel::BinarySerializer;
using vorel::Bytes;
using vorel::ImageTexture;
using vorel::Text;
using vorel::TextureAtlas;

namespace game {
namespace {

constexpr int32_t MostPages = 64, MostGroups = 64;

// Each rect needs an image of the same name and size, so one image renamed or resized spoils the
// page. Images without a rect don't count against it, and a page with no rects fits any images.
bool StoredPageMatches(const StoredAtlasPage& page, StoredAtlas::Images images) {
    return std::ranges::all_of(page.rects, [&](const StoredAtlasRect& rect) {
        return std::ranges::any_of(images, [&](const auto& image) { return rect.MatchesImage(*image); });
    });
}

std::vector<AtlasGroup> ReadGroups(vorel::InputStream& input) {
    std::vector<AtlasGroup> groups;
    for (int32_t rest = ReadInRange(input, 0, MostGroups, "atlas groups"); rest > 0; --rest) {
        const auto sheet = static_cast<Sheet>(BinarySerializer::ReadInt32(input));
        groups.push_back({sheet, BinarySerializer::ReadInt32(input)});
    }
    return groups;
}

}  // namespace

StoredAtlasRect::StoredAtlasRect(const Text& line) {
    // The fields follow their order in the line: "coin,4,8,16,12" is a name at 4, 8 with a width
    // of 16 and a height of 12.
    TokenReader fields(line, u",");
    name = fields.NextString();
    x = fields.NextInt();
    y = fields.NextInt();
    width = fields.NextInt();
    height = fields.NextInt();
}

bool StoredAtlasRect::MatchesImage(const ImageTexture& image) const {
    return image.GetWidth() == width && image.GetHeight() == height && image.GetFullName() == name;
}

StoredAtlasPage::StoredAtlasPage(int32_t number, const Text& indexText)
    : number(number), indexText(indexText) {
    TokenReader lines(indexText, u"\n");
    side = lines.NextInt();
    if (side != vorel::TextureAtlasPage::Side)
        throw vorel::FormatError("atlas index: a page of another size");
    // One line for each column lies between the side and the number of rects: with a side of 4,
    // the count would be the sixth line.
    for (int32_t column = 0; column < side; ++column) lines.Skip();  // the page reads these itself
    for (int32_t rest = lines.NextInt(); rest > 0; --rest) rects.emplace_back(lines.NextString());
}

Bytes StoredAtlas::SaveAtlasIndex(std::span<const AtlasGroup> groups) {
    const TextureAtlas& atlas = TextureAtlas::Instance();
    std::vector<int32_t> numbers;
    // Numbers can have gaps, and the count is written ahead of the pages, so they are gathered
    // first. With pages 0 and 2 the block starts with 2, then 0 and its text, then 2 and its text.
    for (int32_t number = 0; number < atlas.PageCount(); ++number)
        if (atlas.GetPage(number)) numbers.push_back(number);

    vorel::ByteArrayOutputStream output;
    BinarySerializer::WriteInt32(output, static_cast<int32_t>(numbers.size()));
    for (const int32_t number : numbers) {
        BinarySerializer::WriteInt32(output, number);
        BinarySerializer::WriteString(output, atlas.GetPage(number)->BuildIndexLines());
    }
    BinarySerializer::WriteInt32(output, static_cast<int32_t>(groups.size()));
    for (const AtlasGroup& group : groups) {
        BinarySerializer::WriteInt32(output, static_cast<int32_t>(group.sheet));
        BinarySerializer::WriteInt32(output, group.side);
    }
    return output.ToByteArray();
}

std::optional<StoredAtlas> StoredAtlas::LoadAtlasIndex(const Bytes& block,
                                                       std::span<const AtlasGroup> groups) {
    if (block.IsNull() || block.Length() == 0) return std::nullopt;
    StoredAtlas stored;
    // Turns true in the last step of the reading alone, so an error on the way leaves it false and
    // the pages read so far are dropped.
    bool isOfTheseGroups = false;
    vorel::RunAndLogErrors([&] {
        vorel::ByteArrayInputStream input(block);
        for (int32_t rest = ReadInRange(input, 0, MostPages, "atlas pages"); rest > 0; --rest) {
            const int32_t number = ReadInRange(input, 0, MostPages - 1, "atlas page");
            stored.pages.emplace_back(number, BinarySerializer::ReadString(input));
        }
        isOfTheseGroups = std::ranges::equal(ReadGroups(input), groups);
    });
    if (!isOfTheseGroups) return std::nullopt;
    return stored;
}

bool StoredAtlas::HasStoredPageFor(Images images) const {
    return std::ranges::any_of(pages,
                               [&](const StoredAtlasPage& page) { return StoredPageMatches(page, images); });
}

int32_t StoredAtlas::FindStoredPageOf(const Text& name) const {
    for (const StoredAtlasPage& page : pages)
        if (Contains(page.rects, name, &StoredAtlasRect::name)) return page.number;
    // No page has this number, as they start at 0. A name on two pages gives the first.
    return -1;
}

void StoredAtlas::RestoreStoredPages(const std::set<int32_t>& numbers) const {
    TextureAtlas& atlas = TextureAtlas::Instance();
    if (!atlas.enabled) return;
    for (const StoredAtlasPage& page : pages) {
        if (!numbers.contains(page.number)) continue;
        // The page gets its old number, so what FindStoredPageOf returned also names it in the
        // atlas. It has to be created first, as LoadIndex is called on it. Numbers without a
        // stored page are passed over.
        atlas.CreatePage(page.number, page.side, page.side);
        atlas.GetPage(page.number)->LoadIndex(page.indexText);
    }
}

}  // namespace game
