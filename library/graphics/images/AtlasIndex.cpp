// The index of an atlas page, and the pages that were made beforehand.

#include <algorithm>
#include <string>
#include <unordered_set>

#include "engine/pictures/ImageFile.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"
#include "library/graphics/images/EncodedImage.h"
#include "library/graphics/images/TextureAtlasPage.h"
#include "library/graphics/images/TexturePixels.h"
#include "library/storage/files/StoragePaths.h"
#include "library/storage/files/TextTools.h"

namespace vorel {
namespace {

const Text PictureEnding = u".png";

// Gives {3, 17} as 3,17, which IndexReader::NextFields takes apart again.
Text JoinNumbers(std::initializer_list<int32_t> numbers) {
    Text line = u"";
    for (const int32_t number : numbers)
        line += line.IsEmpty() ? BoxedInt::ToText(number) : u"," + BoxedInt::ToText(number);
    return line;
}

// A comma or a line break in a name would shift the fields or lines that IndexReader splits at.
bool CanBeIndexed(const Text& name) {
    return !name.IsNullOrEmpty() && !name.Contains(u",") && !name.Contains(u"\n");
}

/// The lines of an index, one after the other.
class IndexReader {
public:
    explicit IndexReader(const Text& text) : lines(TextTools::SplitText(text, u"\n")) {}

    Array<Text> NextFields(int32_t count) {
        // `count` is the least that a line must have; longer ones pass, which lets a line carry an
        // optional field at its end. NextLine has already moved on, so `next` in the message
        // counts lines from 1.
        const Array<Text> fields = TextTools::SplitText(NextLine(), u",");
        if (fields.Length() < count)
            throw FormatError("atlas index: line " + std::to_string(next) + " is too short");
        return fields;
    }
    int32_t NextCount() {
        const int32_t count = BoxedInt::Parse(NextLine());
        // Measured against the lines that are left, so a caller can size a list or run a loop by
        // the count without leaving the text.
        if (count < 0 || count > lines.Length() - next)
            throw FormatError("atlas index: announces more lines than it has");
        return count;
    }

private:
    const Text& NextLine() {
        if (next >= lines.Length()) throw FormatError("atlas index: ends too early");
        return lines[next++];
    }

    Array<Text> lines;
    int32_t next = 0;
};

}  // namespace

Text TextureAtlasPage::HintKey(const Text& name, int32_t width, int32_t height) {
    // The size is part of the key, so one name can have a hint for each size: tree.png at 32 by 48
    // gives tree.png,32,48.
    return name + u"," + JoinNumbers({width, height});
}

Text TextureAtlasPage::BuildIndexLines() const {
    // The order is the width, a line with the skyline height for each column, the number of
    // images, and a line for each image. ReadIndex relies on it, so the two must change together.
    std::vector<Text> lines = {BoxedInt::ToText(Width())};
    for (int32_t x = 0; x < Width(); ++x) lines.push_back(JoinNumbers({x, skyline[static_cast<size_t>(x)]}));

    const size_t countLine = lines.size();
    // Keeps a line free for the number of images, which is known only at the end because some are
    // skipped.
    lines.emplace_back();
    for (const Ref<AtlasEntry>& entry : entries) {
        const Ref<ImageTexture> image = entry->image.lock();
        // An entry doesn't keep its image alive, and one that is gone has no name to write.
        if (!image) continue;
        const Text name = image->GetFullName();
        if (image->GetName().IsNullOrEmpty() || !CanBeIndexed(name)) {
            DebugLog::Log(u"an image that can't be told by its name: " + name, *this);
            continue;
        }
        lines.push_back(name + u"," +
                        JoinNumbers({entry->x,
                                     entry->y,
                                     entry->width,
                                     entry->height,
                                     static_cast<int32_t>(image->GetAlphaClass())}));
    }
    // With a width of 2 the free line has index 3; one image then makes 5 lines, and 5 - 3 - 1 =
    // 1.
    lines[countLine] = BoxedInt::ToText(static_cast<int32_t>(lines.size() - countLine - 1));
    return TextTools::Join(u"\n", Array<Text>::Of(lines));
}

// Puts the result together apart from the page and throws when the text is too short or doesn't
// match the page, so a failure leaves the page as it was.
TextureAtlasPage::Index TextureAtlasPage::ReadIndex(const Text& text, std::span<const Text> excluded) const {
    std::unordered_set<Text> forgotten;
    for (const Text& name : excluded) {
        forgotten.insert(name);
        // The name tree shuts out tree.png as well, but tree.png doesn't shut out tree.
        if (!name.EndsWith(PictureEnding)) forgotten.insert(name + PictureEnding);
    }

    IndexReader reader(text);
    Index result;
    if (reader.NextCount() != Width()) throw FormatError("atlas index: belongs to a page of another size");
    result.skyline.resize(static_cast<size_t>(Width()));
    for (int32_t i = 0; i < Width(); ++i) {
        const Array<Text> point = reader.NextFields(2);
        const int32_t x = BoxedInt::Parse(point[0]);
        if (x < 0 || x >= Width()) throw FormatError("atlas index: a column outside the page");
        // Columns may come in any order, and one that is named twice keeps its last height.
        // Heights beyond the page are pulled back to its edge.
        result.skyline[static_cast<size_t>(x)] = std::clamp(BoxedInt::Parse(point[1]), 0, Height());
    }

    const int32_t count = reader.NextCount();
    for (int32_t i = 0; i < count; ++i) {
        const Array<Text> fields = reader.NextFields(5);
        const auto number = [&](int32_t field) { return BoxedInt::Parse(fields[field]); };
        // A line with only five fields gets the alpha class 0; the clamp keeps the cast within 0
        // to 3.
        const Hint hint = {{number(1), number(2)},
                           number(3),
                           number(4),
                           static_cast<AlphaClass>(fields.Length() > 5 ? std::clamp(number(5), 0, 3) : 0)};
        // Comes before Cover, so an excluded image gets no hint and doesn't raise the skyline by
        // its own line.
        if (forgotten.contains(fields[0])) continue;
        // An x of -1 means a hint without a place. It skips the test and Cover but is kept, and
        // FindPrebuiltImage treats it as not found.
        if (hint.position.x != -1) {
            const auto fits = [](int32_t start, int32_t length, int32_t side) {
                // The length is checked first and then subtracted from the side, since start +
                // length could overflow with numbers from a text. On a side of 1024, a length of
                // 64 may start at 960 at the latest.
                return start >= 0 && length > 0 && length <= side && start <= side - length;
            };
            if (!fits(hint.position.x, hint.width, Width()) || !fits(hint.position.y, hint.height, Height()))
                continue;
            Cover(result.skyline, hint.position, hint.width, hint.height);
        }
        // When a name comes twice with the same size, the last line wins.
        result.hints.insert_or_assign(HintKey(fields[0], hint.width, hint.height), hint);
    }
    return result;
}

void TextureAtlasPage::LoadIndex(const Text& text, std::span<const Text> excluded) {
    // Reading comes first because it may throw; the images are still attached then, and the old
    // index is still in place.
    Index read = ReadIndex(text, excluded);
    DetachAll();
    loadedIndex = std::move(read);
    Reset();
}

// Prebuilt pages

void TextureAtlasPage::SetPrebuilt(const Ref<ImageTexture>& image, const Text& indexText,
                                   std::span<const Text> excluded) {
    if (!image->texture) throw Error("atlas page: the prebuilt picture isn't loaded");
    DetachAll();
    // The former picture is kept in case the index can't be read. The new name, the pin and
    // `prebuilt` are set only after that has worked.
    const Ref<ImageTexture> former = std::exchange(pageImage, image);
    try {
        LoadIndex(indexText, excluded);
    } catch (...) {
        pageImage = former;
        throw;
    }
    image->SetName(u"atlas page " + BoxedInt::ToText(index));
    image->ForgetSource();  // the images on it need its pixels at all times
    image->pinned = true;
    prebuilt = true;
}

Ref<ImageTexture> TextureAtlasPage::FindPrebuiltImage(const Text& name, const Bytes& encoded) {
    if (!prebuilt) return nullptr;
    // Only the size is asked of the encoded bytes. A picture that has another size than the
    // indexed one of its name isn't found, so the pixels on the page aren't taken for it.
    const engine::Size size = ReadEncodedSize(encoded);
    const auto found = loadedIndex.hints.find(HintKey(name, size.width, size.height));
    if (found == loadedIndex.hints.end() || found->second.position.x == -1) return nullptr;

    const Hint& hint = found->second;
    const auto image = ImageTexture::CreateEmpty();
    image->name = name;
    image->size = size;
    image->SetAlphaClass(hint.alphaClass);
    image->atlasPage = index;
    image->ofMainThread = true;
    // The image holds the entry, while the entry refers back weakly and has to `lock` it, so the
    // two don't keep each other alive. `entries` shares the same entry.
    image->atlasEntry = MakeRef<AtlasEntry>(AtlasEntry{.page = this,
                                                       .image = image,
                                                       .x = hint.position.x,
                                                       .y = hint.position.y,
                                                       .width = size.width,
                                                       .height = size.height,
                                                       .placed = true,
                                                       .hinted = true});
    entries.push_back(image->atlasEntry);
    return image;
}

// Export

std::vector<uint8_t> TextureAtlasPage::EncodePng(Crop crop) const {
    engine::Size size = {Width(), Height()};
    if (crop == Crop::ToImages) {
        // Starts at one pixel, so that a page with nothing placed still gives a picture. An entry
        // at x = 100 with a width of 32 makes it at least 132 wide.
        size = {1, 1};
        for (const Ref<AtlasEntry>& entry : entries) {
            if (!entry->placed) continue;
            size.width = std::max(size.width, entry->x + entry->width);
            size.height = std::max(size.height, entry->y + entry->height);
        }
    }
    engine::Texture cropped(size);
    // Copies from the upper left corner, so the places in the index hold for the cropped picture
    // too.
    CopyPixels(*pageImage->texture, {0, 0, size.width, size.height}, cropped, 0, 0);
    return engine::EncodePng({size, {cropped.Pixels().begin(), cropped.Pixels().end()}});
}

void TextureAtlasPage::WritePageFiles(const Text& folder) const {
    // The two are joined as they are, so the folder has to bring its own separator at the end.
    const Text base = folder + pageImage->GetName();
    const auto write = [&](const Text& ending, std::span<const uint8_t> bytes) {
        StoragePaths::WriteAllBytes(DataKind::UserFiles, base + ending, Bytes::Of(bytes));
    };
    const auto writeText = [&](const Text& ending, const Text& text) {
        // `write` gets a view of these bytes, so the string has to live until it returns.
        const std::string utf8 = text.ToUtf8();
        write(ending, {reinterpret_cast<const uint8_t*>(utf8.data()), utf8.size()});
    };

    // Both stay null until a line is added, which decides below whether their files are written.
    Text leftOut, repeated;
    std::unordered_map<Text, int32_t> counts;
    for (const Ref<AtlasEntry>& entry : entries) {
        const Ref<ImageTexture> image = entry->image.lock();
        if (!image) continue;
        const Text name = image->GetFullName();
        if (!entry->placed) leftOut += name + u"\n";
        const Text key = HintKey(name, entry->width, entry->height);
        // Compares with exactly 2, so a key that comes three times is still listed once. Such keys
        // matter because ReadIndex keeps a single hint for each.
        if (!name.IsNullOrEmpty() && ++counts[key] == 2) repeated += key + u"\n";
    }

    write(PictureEnding, EncodePng(Crop::ToImages));
    write(u"-whole.png", EncodePng(Crop::No));
    writeText(u"-index.txt", BuildIndexLines());
    if (!leftOut.IsNull()) writeText(u"-left-out.txt", leftOut);
    if (!repeated.IsNull()) writeText(u"-repeated.txt", repeated);
}

}  // namespace vorel
