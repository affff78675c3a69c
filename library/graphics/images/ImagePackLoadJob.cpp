/*
 * Loads a pack's images, animations and sounds on the calling thread and moves them into the pack
 * on the main thread. Run gives the lines their numbers, looks up prebuilt images, then loads item
 * by item into the job's own vectors, which HandOver empties into the pack from time to time.
 * Cells and atlas groups follow once all images are handed over, and the pack is marked as loaded
 * last. That mark also selects the work: a run on a loaded pack takes only the lines that the
 * first one put off.
 */
#include "library/graphics/images/ImagePackLoadJob.h"

#include <algorithm>
#include <exception>
#include <set>
#include <string>

#include "engine/program/Clock.h"
#include "engine/program/Thread.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/RunningProgram.h"
#include "library/foundation/text/StringUtil.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/images/EncodedImage.h"
#include "library/graphics/images/ImageTexture.h"
#include "library/graphics/images/TextureAtlas.h"
#include "library/sound/SoundPlayer.h"
#include "library/storage/files/ResourceLoader.h"
#include "library/storage/files/TextTools.h"
#include "library/text/languages/TextResources.h"

namespace vorel {
namespace {

constexpr Text OptionSeparator = u",";
constexpr Text PaletteEnding = u".pal";
constexpr Text SoundFolder = u"sounds/", SoundEnding = u".ogg";

/// What comes before the names of items that the first loading leaves out.
bool IsPutOff(const Text& line) {
    return line.StartsWith(u"later/") || line.StartsWith(u"later2/");
}

/// The line without what puts it off.
Text CleanItemName(const Text& line) {
    if (!IsPutOff(line)) return line;
    // Cuts behind the last slash of either kind, so "later/ui/ok.png,point" becomes
    // "ok.png,point". Lines that are not put off keep their folders.
    return line.Substring(std::max(line.LastIndexOf(u'/'), line.LastIndexOf(u'\\')) + 1).Trim();
}

// Both bounds are allowed: with 65535 as the highest, "65535" passes and "65536" throws.
int32_t ParseNumber(const Text& text, int32_t highest) {
    const int32_t number = BoxedInt::Parse(text);
    if (number < 0 || number > highest)
        throw FormatError(text.ToUtf8() + " is not between 0 and " + std::to_string(highest));
    return number;
}

/// Puts each line at the number before its tab, the others at the smallest numbers that are left.
std::vector<Text> PlaceLines(const std::vector<Text>& lines, const Text& listName) {
    constexpr int32_t HighestNumber = 65535;
    // There is one place for each line at first, and more if a number lies beyond. From "a",
    // "5<tab>b" and "c" come six places: a at 0, c at 1, b at 5, and nothing at 2 to 4.
    std::vector<Text> placed(lines.size());
    std::vector<bool> taken(lines.size());
    std::vector<Text> unnumbered;
    for (size_t i = 0; i < lines.size(); ++i) {
        const Text& line = lines[i];
        // A null line counts as unnumbered and so still uses up a number.
        const int32_t tab = line.IsNull() ? -1 : line.IndexOf(u'\t');
        if (tab < 0) {
            unnumbered.push_back(line);
            continue;
        }
        const std::string where = listName.ToUtf8() + ":" + std::to_string(i + 1) + ": ";
        size_t number;
        try {
            number = static_cast<size_t>(ParseNumber(line.Substring(0, tab), HighestNumber));
        } catch (const FormatError& error) {
            // The message gains the list and the line. Run places lines outside Try, so a bad
            // number ends the whole loading, not just one item.
            throw FormatError(where + error.what());
        }
        if (number >= placed.size()) {
            // Both vectors grow together, since the same index is used on each right after.
            placed.resize(number + 1);
            taken.resize(number + 1);
        }
        // Of two lines with the same number the later one wins. The message names the earlier one,
        // so it must come before the overwriting.
        if (taken[number])
            DebugLog::Log(Text::FromUtf8(where + "takes the number of " + placed[number].ToUtf8()));
        placed[number] = TextTools::SplitText(line, u"\t")[1];
        taken[number] = true;
    }
    // The gaps are filled only after all numbered lines have their places; otherwise an early line
    // without a number could sit where a later one belongs.
    size_t next = 0;
    for (const Text& line : unnumbered) {
        while (next < taken.size() && taken[next]) ++next;
        if (next == taken.size()) placed.emplace_back();
        placed[next++] = line;
    }
    return placed;
}

/// An image's options, as its line has them behind the name.
struct ImageLine {
    // The first word is the file, the others are options, read from left to right, so a later one
    // overrides an earlier one of its kind. "logo.png,rgb24,g,64x32" is opaque, in atlas group 0
    // and 64 by 32 units. An unknown option is logged and the image still loads.
    ImageLine(const Array<Text>& words, const Text& listName) : file(words[0]) {
        for (const Text& word : words.Span().subspan(1))
            if (!Read(word)) DebugLog::Log(listName + u": " + file + u" has the unknown option " + word);
    }

    Text file, paletteName;
    ImageOptions options;
    bool keepsBytes = false, isLooseFile = false;
    int32_t width = 0, height = 0;  // units; 0: as many as there are pixels
    int32_t atlasGroup = -1;        // -1: none
    int32_t tagNumber = 0;

private:
    bool Read(const Text& word) {
        const Text option = StringUtil::ToLowerCase(word);
        if (option == u"bytes") {
            keepsBytes = true;
        } else if (option == u"file") {
            isLooseFile = true;
        } else if (option == u"point") {
            options.filter = Filter::Point;
        } else if (option == u"bilinear" || option == u"trilinear") {
            options.filter = Filter::Linear;
        } else if (option == u"rgb24" || option == u"rgb565") {
            options.format = ImageFormat::Opaque;
        } else if (option == u"argb32" || option == u"argb4444") {
            options.format = ImageFormat::Translucent;
        } else if (option.EndsWith(PaletteEnding)) {
            // Keeps the word in its own case, as it names an entry to read. This test has to come
            // before those for "g" and "x", or "green.pal" would be taken for an atlas group and
            // "box.pal" for a size.
            paletteName = word;
        } else if (option.StartsWith(u"#") || option.StartsWith(u"@")) {
            tagNumber = BoxedInt::Parse(option.Substring(1));
        } else if (option.StartsWith(u"g")) {
            atlasGroup = option == u"g" ? 0 : ParseNumber(option.Substring(1), TextureAtlas::MaxPages - 1);
        } else if (option.Contains(u"x")) {
            // A size behind "e" counts only in the second language; otherwise it is accepted and
            // ignored. With "64x32,e80x32" the second language gets 80 by 32. In the reverse order
            // the plain size would override it.
            const bool isOfSecondLanguage = option.StartsWith(u"e");
            if (!isOfSecondLanguage || TextResources::IsSecondLanguage())
                ReadSize(isOfSecondLanguage ? option.Substring(1) : option);
        } else {
            return false;
        }
        return true;
    }

    void ReadSize(const Text& size) {
        constexpr int32_t HighestSide = 32767;
        // Splits at the first "x": "64x0" sets the width to 64 and leaves the height to the
        // pixels.
        const int32_t cross = size.IndexOf(u'x');
        width = ParseNumber(size.Substring(0, cross), HighestSide);
        height = ParseNumber(size.Substring(cross + 1), HighestSide);
    }
};

}  // namespace

void ImagePackLoadJob::Run() {
    // Works on a copy, so that the pack's own lists change only on the main thread.
    std::array<std::vector<Text>, ImagePack::ListCount> placed = pack.lists;
    if (!pack.loaded)
        for (size_t i = 0; i < placed.size(); ++i) placed[i] = PlaceLines(placed[i], pack.listNames[i]);
    bool hasPrebuiltPages = false;
    // The step must be finished when this call returns, for it fills hasPrebuiltPages, which is
    // read right after, and uses locals by reference.
    MainThreadInvoker::Run([&] {
        hasPrebuiltPages = TextureAtlas::Instance().HasPrebuiltPages();
        pack.lists = std::move(placed);
        pack.loadedCount = 0;
        std::vector<Ref<ImageTexture>>& all = pack.pictures->images;
        const size_t own = pack.lists[ImagePack::Images].size();
        if (all.size() < own) all.resize(own);  // behind them may be another pack's images
        // Covers only the pack's own numbers, even where the image list goes on behind them. It is
        // made anew only if their count has changed, and HandOver keeps it up to date.
        if (pack.partImages.IsNull() || pack.partImages.Span().size() != own)
            pack.partImages = Array<Weak<ImageTexture>>::Of(
                std::vector<Weak<ImageTexture>>(all.begin(), all.begin() + static_cast<ptrdiff_t>(own)));
        pack.animations.resize(pack.lists[ImagePack::Animations].size());
        pack.sounds.resize(pack.lists[ImagePack::Sounds].size());
    });
    if (hasPrebuiltPages) FindPrebuiltImages();

    int64_t sliceBegin = engine::Clock::SteadyNanoseconds();
    for (size_t list = 0; list < ImagePack::ListCount; ++list) {
        for (size_t number = 0; number < pack.lists[list].size(); ++number) {
            if (pack.lists[list][number].IsNull()) continue;
            if (RunningProgram::IsExiting()) engine::Thread::Sleep(0);  // ends a worker
            LoadItem(static_cast<ImagePack::List>(list), number);
            // Counts every line that is not null, including those that failed or are not due in
            // this run.
            ++finishedLines;
            const int64_t now = engine::Clock::SteadyNanoseconds();
            // The budget is in milliseconds and the clock in nanoseconds; 64-bit arithmetic keeps
            // 3000 ms, which is 3,000,000,000 ns, from overflowing. The check comes after a whole
            // item, so a long one can exceed the slice.
            if (now - sliceBegin < ImagePack::sliceBudget * int64_t{1'000'000}) continue;
            HandOver();
            sliceBegin = now;
        }
    }
    // Takes over what the last, unfilled slice left. AttachCells looks for images in the pack, so
    // it cannot come earlier.
    HandOver();
    AttachCells();
    PlaceOnAtlas();
    MainThreadInvoker::Run([&] {
        // Set only at the end, because GetItem reads it for each line: set earlier, the rest of
        // the loop would switch to the lines put off.
        pack.loaded = true;
        pack.Register();
    });
}

Text ImagePackLoadJob::GetItem(const Text& line) const {
    // The first loading takes lines without the prefix, a later one only those with it.
    // "later/map.png" gives null at first and "map.png" once the pack is loaded.
    if (line.IsNullOrEmpty() || IsPutOff(line) != pack.loaded) return nullptr;
    const Text item = CleanItemName(line);
    return item.IsEmpty() ? nullptr : item;
}

void ImagePackLoadJob::ReloadVariants() {
    std::set<Text> varied;
    // Collects the bare names of entries that lie in a folder: "de/title.png" adds "title.png".
    // The names from the lines are put in lower case before they are compared with these.
    for (const Text& entry : source.ListEntryNames())
        if (const int32_t slash = entry.LastIndexOf(u'/'); slash >= 0)
            varied.insert(entry.Substring(slash + 1));

    const std::vector<Text>& lines = pack.lists[ImagePack::Images];
    for (size_t number = 0; number < lines.size(); ++number) {
        // Numbers without an image in the pack, such as those still put off, are left alone.
        if (lines[number].IsNull() || !pack.pictures->images[number]) continue;
        const Array<Text> words = TextTools::SplitText(CleanItemName(lines[number]), OptionSeparator);
        if (varied.contains(StringUtil::ToLowerCase(words[0])))
            Try(words[0], [&] { LoadImage(number, words); });
    }
    // HandOver writes this count into the pack. This job has counted no lines itself, so without
    // the copy the pack's count would drop to 0.
    finishedLines = pack.loadedCount;
    HandOver();
}

/// All in one question: for each, a worker would have to wait for the main thread.
void ImagePackLoadJob::FindPrebuiltImages() {
    struct Question {
        size_t number;
        Text file;
        Bytes bytes;
    };
    std::vector<Question> questions;
    const std::vector<Text>& lines = pack.lists[ImagePack::Images];
    for (size_t number = 0; number < lines.size(); ++number) {
        const Text item = GetItem(lines[number]);
        const Text file = item.IsNull() ? nullptr : TextTools::SplitText(item, OptionSeparator)[0];
        // Files that the source lacks are passed over here without a message.
        if (item.IsNull() || !Has(file)) continue;
        try {
            questions.push_back({number, file, Read(file)});
        } catch (const Error&) {  // is told when the picture itself is loaded
        }
    }
    MainThreadInvoker::Run([&] {
        TextureAtlas& atlas = TextureAtlas::Instance();
        for (const auto& [number, file, bytes] : questions) {
            // Creates an entry even if nothing is found, which is why LoadImage also checks the
            // image behind it for null.
            Ref<ImageTexture>& image = prebuilt[number];
            // The name within the pack goes first: with the prefix "menu", "menu/ok.png" is tried
            // before "ok.png".
            if (!pack.atlasPrefix.IsNullOrEmpty())
                image = atlas.FindPrebuiltImage(pack.atlasPrefix + u"/" + file, bytes);
            if (!image) image = atlas.FindPrebuiltImage(file, bytes);
        }
    });
}

void ImagePackLoadJob::LoadItem(ImagePack::List list, size_t number) {
    const Text item = GetItem(pack.lists[list][number]);
    if (item.IsNull()) return;
    Try(pack.listNames[list] + u": " + item, [&] {
        const Array<Text> words = TextTools::SplitText(item, OptionSeparator);
        if (list == ImagePack::Images) LoadImage(number, words);
        if (list == ImagePack::Animations) LoadAnimation(number, words);
        // Sounds take no options, so the whole item is passed on, commas included.
        if (list == ImagePack::Sounds) LoadSound(number, item);
    });
}

void ImagePackLoadJob::LoadImage(size_t number, const Array<Text>& words) {
    const ImageLine line(words, pack.listNames[ImagePack::Images]);
    // A loose file is not looked for in the source, so its absence there says nothing.
    if (!line.isLooseFile && IsStillToCome(line.file)) return;
    const auto readWithPalette = [&](const Bytes& bytes) {
        if (!line.paletteName.IsNull()) ReplacePalette(bytes, Read(line.paletteName));
        return bytes;
    };

    Ref<ImageTexture> image;
    // The order of these cases decides: a data file comes before all options, a loose file before
    // kept bytes, and a prebuilt image is used only if none of them applies.
    if (dataFile) {
        image = ImageTexture::FromPackEntry(
            dataFile->kind, dataFile->index, line.file, line.paletteName, line.options);
    } else if (line.isLooseFile) {
        image = ImageTexture::FromFileWithPalette(
            source.GetResourcePrefix() + line.file, line.paletteName, line.options);
    } else if (line.keepsBytes) {
        const Bytes bytes = readWithPalette(Read(line.file));
        // With another palette the bytes differ from those on disk, so the image may refer to its
        // part of the file only without one.
        const auto part = line.paletteName.IsNull() ? source.FindOnDisk(line.file) : std::nullopt;
        image = part ? ImageTexture::FromFilePart(*part, bytes, line.options)
                     : ImageTexture::FromEncodedBytes(bytes, line.options);
    } else if (const auto found = prebuilt.find(number); found != prebuilt.end() && found->second) {
        image = found->second;
    } else {
        image = ImageTexture::LoadFromBytes(readWithPalette(Read(line.file)), line.options);
    }
    image->SetDisplaySize(line.width, line.height);
    image->tagNumber = line.tagNumber;
    image->SetPackName(pack.atlasPrefix);
    if (pack.keepNames & ImagePack::OfImages) image->SetName(line.file);
    // Reached only when nothing above has thrown, so a failed image leaves no half-made entry for
    // HandOver.
    images.emplace_back(number, image);
    // An image that already has an atlas page is not put into a group again.
    if (line.atlasGroup >= 0 && image->GetAtlasPage() == -1) atlasGroups[line.atlasGroup].push_back(image);
}

void ImagePackLoadJob::LoadAnimation(size_t number, const Array<Text>& words) {
    const Text& file = words[0];
    if (IsStillToCome(file)) return;
    // Each file is read once, and further lines with it get copies. If reading throws, the entry
    // stays null and the next line with this file tries again.
    Ref<KeyframeSpriteAnimation>& first = animationsByFile[file];
    const auto animation = first ? KeyframeSpriteAnimation::CreateCopy(*first)
                                 : KeyframeSpriteAnimation::CreateFromBytes(Read(file));
    if (!first) first = animation;

    // The option "c" with a number asks for a cache of poses. Animations need none, so it is passed over.
    const auto hasOption = [&](const Text& option) {
        return std::ranges::any_of(words.Span().subspan(1),
                                   [&](const Text& word) { return word.StartsWith(option); });
    };
    // Set even if neither option is there, so a copy follows its own line and not the one it was
    // copied from.
    animation->SetMirror(hasOption(u"u"), hasOption(u"v"));
    animation->SetPackImages(pack.pictures);
    if (pack.keepNames & ImagePack::OfAnimations) animation->SetName(file);
    animations.emplace_back(number, animation);
}

void ImagePackLoadJob::LoadSound(size_t number, const Text& line) {
    const Text name = GameConfig::SubstituteForBuildKind(StringUtil::ToLowerCase(line));
    // Names with another ending are skipped without a message.
    if (!name.EndsWith(SoundEnding)) return;
    // The pack's own folder has to bring its slash: with "forest/", "sounds/forest/step.ogg" is
    // preferred, and "sounds/step.ogg" is used if that does not exist.
    const Text own = SoundFolder + pack.ownSoundFolder + name;
    const Ref<SoundPlayer> sound =
        SoundPlayer::LoadFromResources(ResourceLoader::Exists(own) ? own : SoundFolder + name);
    if (pack.keepNames & ImagePack::OfSounds) sound->SetName(name);
    sounds.emplace_back(number, sound);
}

void ImagePackLoadJob::HandOver() {
    const auto move = [](auto& finished, auto& items) {
        for (auto& [number, item] : finished) items[number] = std::move(item);
        finished.clear();
    };
    MainThreadInvoker::Run([&] {
        // Must come before the move below, which leaves the references in this vector empty.
        for (const auto& [number, image] : images) pack.partImages[static_cast<int32_t>(number)] = image;
        move(images, pack.pictures->images);
        move(animations, pack.animations);
        move(sounds, pack.sounds);
        pack.loadedCount = finishedLines;
    });
}

void ImagePackLoadJob::AttachCells() {
    std::vector<std::pair<Ref<ImageTexture>, Bytes>> cells;
    const std::vector<Text>& lines = pack.lists[ImagePack::Images];
    // The image list can be longer than the lines, so the shorter of the two sets the end.
    for (size_t number = 0; number < std::min(lines.size(), pack.pictures->images.size()); ++number) {
        const Ref<ImageTexture>& image = pack.pictures->images[number];
        if (!image || lines[number].IsNull()) continue;
        const Text companion = ImageTexture::CompanionName(CleanItemName(lines[number]));
        // Reading happens on this thread and only the dividing on the main thread. Each companion
        // has its own Try, so one that fails does not cost the others their cells.
        if (Has(companion)) Try(companion, [&] { cells.emplace_back(image, Read(companion)); });
    }
    if (cells.empty()) return;
    MainThreadInvoker::Run([&] {
        for (const auto& [image, bytes] : cells)
            Try(image->GetFullName(), [&] { image->LoadCells(bytes, pack.partImages); });
    });
}

void ImagePackLoadJob::PlaceOnAtlas() {
    constexpr int32_t AnySize = -1;
    // The map is sorted, so the groups are added from the lowest page upwards.
    for (auto& [page, group] : atlasGroups)
        TextureAtlas::Instance().AddImages(page, 1, AnySize, std::move(group));
}

Bytes ImagePackLoadJob::Read(const Text& entry) const {
    const Bytes bytes = source.ReadBytes(entry);
    // Turns a missing entry into an error, so callers need no null check and Try can log the name.
    if (bytes.IsNull()) throw IoError("there is no " + entry.ToUtf8());
    return bytes;
}

// Only errors derived from std::exception are held back here; anything else thrown ends the
// loading.
template <typename Work>
void ImagePackLoadJob::Try(const Text& what, Work work) const {
    try {
        work();
    } catch (const std::exception& error) {
        DebugLog::LogAndNotify(u"image pack, " + what + u": " + Text::FromUtf8(error.what()));
    }
}

}  // namespace vorel
