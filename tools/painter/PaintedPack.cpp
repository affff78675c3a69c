/*
 * Collects images and animations under numbers, then writes them to a `PackWriter` with two text
 * lists that tie each number to a file name. Animations come as flipbooks whose parts carry image
 * numbers, so an image gets its number before or while an animation is set. Writing thins each
 * track out to keyframes. It leaves the numbers as they are, so one pack can be written for
 * several seasons.
 */
#include "tools/painter/PaintedPack.h"

#include <tuple>

#include "tools/pictures/AnimationWriter.h"

namespace painter {

using vorel::AnimationPart;

namespace {

constexpr size_t BlankFrames = 10;

// The time is left out: frames are alike if they show the same piece at the same place.
bool LooksAlike(const AnimationPart& a, const AnimationPart& b) {
    const auto look = [](const AnimationPart& part) {
        return std::tuple(
            part.kind, part.sourceX, part.sourceY, part.width, part.height, part.x, part.y, part.flipX);
    };
    return look(a) == look(b);
}

/// Parts glide from one keyframe to the next, so what stands still gets one at its last frame too.
std::vector<AnimationPart> KeyframesOf(const std::vector<AnimationPart>& frames) {
    std::vector<AnimationPart> keyframes;
    for (size_t time = 0; time < frames.size(); ++time) {
        // Of the frames A A A B, those at 0, 2 and 3 stay. Without the one at 2, A would glide
        // towards B from the start.
        const bool isAmidItsLike = time > 0 && time + 1 < frames.size() &&
                                   LooksAlike(frames[time - 1], frames[time]) &&
                                   LooksAlike(frames[time], frames[time + 1]);
        if (isAmidItsLike) continue;
        keyframes.push_back(frames[time]);
        keyframes.back().time = int32_t(time);
    }
    return keyframes;
}

// The first track gives the period, so the flipbook must have one; `Write` passes over empty
// flipbooks.
vorel::Bytes ToBytes(const Flipbook& flipbook) {
    AnimationWriter writer;
    writer.period = int32_t(flipbook[0].size());
    for (const std::vector<AnimationPart>& track : flipbook) writer.tracks.push_back(KeyframesOf(track));
    return writer.ToBytes();
}

void Add(PackWriter& pack, const std::string& name, std::span<const uint8_t> bytes) {
    pack.Add({name, name, {}}, name, bytes);
}

void AddList(PackWriter& pack, const std::string& name, const std::vector<std::string>& items) {
    std::string text;
    for (size_t number = 0; number < items.size(); ++number)
        if (!items[number].empty())
            text += (text.empty() ? "" : "\n") + std::to_string(number) + "\t" + items[number];
    Add(pack, name, std::vector<uint8_t>(text.begin(), text.end()));
}

}  // namespace

int32_t PaintedPack::AddImage(const Image& image) {
    // The width counts besides the bytes because light is stored with fewer pixels than its box,
    // so the same bytes can stand for different sizes.
    const auto found = std::ranges::find_if(images, [&](const Image* other) {
        return other->box.width == image.box.width && other->seasons == image.seasons;
    });
    const auto number = int32_t(found - images.begin());
    if (found == images.end()) images.push_back(&image);
    return number;
}

void PaintedPack::SetAnimation(int32_t entry, Flipbook flipbook, const std::vector<Image>& ownImages) {
    std::map<int32_t, int32_t> numbers;
    for (std::vector<AnimationPart>& track : flipbook) {
        for (AnimationPart& part : track) {
            // Negative kinds, such as `MarkerPoint`, are no index into `ownImages` and stay as
            // they are.
            if (part.kind < 0) continue;
            // Images that no part names are not added; `numbers` spares the search for those met
            // before.
            if (!numbers.contains(part.kind)) numbers[part.kind] = AddImage(ownImages[size_t(part.kind)]);
            part.kind = numbers[part.kind];
        }
    }
    SetAnimation(entry, std::move(flipbook));
}

void PaintedPack::Write(PackWriter& pack, int season) const {
    std::vector<std::string> imageList(images.size());
    for (size_t number = 0; number < images.size(); ++number) {
        const Image& image = *images[number];
        // The item stays empty, so the list skips this number and the others keep theirs. An image
        // with one picture for the whole year always ends here in later seasons.
        if (season != 0 && image.In(season) == image.In(0)) continue;
        const std::string name = std::to_string(number) + ".png";
        Add(pack, name, image.In(season));
        imageList[number] =
            name + "," + std::to_string(image.box.width) + "x" + std::to_string(image.box.height) + ",bytes";
    }
    AddList(pack, "images.txt", imageList);

    const std::string blank = "blank.animation";
    Add(pack, blank, ToBytes({std::vector(BlankFrames, Marker(AnimationPart::Nothing))}).Span());
    // The map is sorted, so its last key sets the length: entries 0 and 3 give four items, of
    // which 1 and 2 stay blank.
    std::vector<std::string> animationList(animations.empty() ? 1 : size_t(animations.rbegin()->first) + 1,
                                           blank);
    for (const auto& [entry, flipbook] : animations) {
        if (flipbook.empty()) continue;
        animationList[size_t(entry)] = std::to_string(entry) + ".animation";
        Add(pack, animationList[size_t(entry)], ToBytes(flipbook).Span());
    }
    AddList(pack, "animations.txt", animationList);
}

}  // namespace painter
