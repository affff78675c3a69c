// An animation as its maker describes it:
//
//     length 40
//     track shadow
//         box 30 4  center 0 20  color 000000  opacity 25
//     track lamp
//     0   picture lamp  center -8 0
//     20  center 8 0
//     40  center -8 0
//
// Each line is a keyframe: a time, then words with their numbers, in any order. What it doesn't say stays as
// it was in the line before; without a time it comes one frame later. `content/README.md` explains every
// word.

#include <algorithm>
#include <charconv>
#include <cstdint>
#include <limits>
#include <string>
#include <string_view>
#include <system_error>
#include <utility>
#include <vector>

#include "library/foundation/text/Lines.h"
#include "library/graphics/animation/AnimationPart.h"
#include "library/graphics/animation/KeyframeData.h"
#include "tools/Converters.h"
#include "tools/pictures/AnimationWriter.h"
#include "tools/pictures/PictureList.h"

using vorel::AnimationPart;
using vorel::KeyframeData;

namespace {

/// What the lines have said so far about a track. Where the corner of the part lies follows only when its
/// size is known.
struct Keyframe {
    enum class Anchor { Corner, Center, Foot };

    void Show(int32_t kind, int32_t width, int32_t height) {
        isSet = true;
        part.kind = kind;
        part.width = width;
        part.height = height;
        part.sourceX = part.sourceY = 0;
    }
    AnimationPart ToPart(int32_t time) const {
        AnimationPart result = part;
        result.time = time;
        if (anchor != Anchor::Corner) result.x -= part.width / 2;
        if (anchor == Anchor::Center) result.y -= part.height / 2;
        if (anchor == Anchor::Foot) result.y -= part.height;
        const int32_t alpha = (opacity * 255 + 50) / 100;
        result.color.SetA(alpha);
        result.blend = blend == 1 && alpha == 255 ? 0 : blend;
        return result;
    }

    AnimationPart part;
    bool isSet = false;  // what it shows
    Anchor anchor = Anchor::Corner;
    int32_t opacity = 100;  // percent
    int32_t blend = 1;      // as in a part
    PictureList::Picture picture;
};

constexpr std::pair<std::string_view, int32_t> Shapes[] = {
    {"box", AnimationPart::Box},
    {"frame", AnimationPart::Frame},
    {"line", AnimationPart::Line},
};
constexpr std::pair<std::string_view, Keyframe::Anchor> Anchors[] = {
    {"at", Keyframe::Anchor::Corner},
    {"center", Keyframe::Anchor::Center},
    {"foot", Keyframe::Anchor::Foot},
};

class AnimationText {
public:
    explicit AnimationText(const SourceFile& source) : source(source), pictures(source) {}

    vorel::Bytes Convert() {
        std::string_view text = source.AsText();
        while (!text.empty()) {
            rest = vorel::TakeLine(text);
            rest = rest.substr(0, rest.find('#'));
            ++line;
            if (HasWord()) ReadLine();
        }
        return Finish();
    }

private:
    void ReadLine() {
        const std::string_view whole = rest;
        const std::string_view word = TakeWord();
        if (word == "length") {
            if (!animation.tracks.empty()) Refuse("the length stands before the first track");
            length = TakeNumber(1, KeyframeData::MaxFrames);
        } else if (word == "bounds") {
            bounds = {TakeNumber(), TakeNumber(), TakeNumber(), TakeNumber()};
        } else if (word == "track") {
            if (HasWord()) TakeWord();  // a name for the reader
            BeginTrack();
        } else {
            rest = whole;
            if (animation.tracks.empty()) BeginTrack();
            ReadKeyframe();
        }
        if (HasWord()) Refuse("too much: \"" + std::string(TakeWord()) + "\"");
    }

    void BeginTrack() {
        animation.tracks.emplace_back();
        key = {};
        nextTime = 0;
    }

    void ReadKeyframe() {
        std::vector<AnimationPart>& track = animation.tracks.back();
        int32_t time = nextTime;
        if (rest.front() >= '0' && rest.front() <= '9') time = TakeNumber(0, KeyframeData::MaxFrames - 1);
        if (!track.empty() && time <= track.back().time)
            Refuse("comes at " + std::to_string(time) + ", but the line before at " +
                   std::to_string(track.back().time));

        const Keyframe previous = key;
        bool jumps = false;
        int32_t cells = 1, framesPerCell = 1;
        while (HasWord()) {
            const std::string_view word = TakeWord();
            if (word == "jump") {
                jumps = true;
            } else if (word == "strip") {
                cells = TakeNumber(1, KeyframeData::MaxFrames);
                framesPerCell = TakeNumber(1, KeyframeData::MaxFrames);
            } else if (!ReadThing(word) && !ReadManner(word)) {
                Refuse("unknown word \"" + std::string(word) + "\"");
            }
        }

        if (!key.isSet) Refuse("say first what it shows: a picture, a box, ...");
        if (!track.empty() && track.back().time < time - 1) LeadTo(time, previous, jumps);
        for (int32_t cell = 0; cell < cells; ++cell, time += framesPerCell) {
            if (cell > 0) key.part.sourceX += key.part.width;
            if (time > (length > 0 ? length : KeyframeData::MaxFrames - 1))
                Refuse("comes at " + std::to_string(time) + ", after the end");
            CheckPicture();
            track.push_back(key.ToPart(time));
        }
        nextTime = time;
        end = std::max(end, time);
    }

    /// What was shown until now moves by its own size, which the game doesn't know of: where the next size is
    /// another, its last frame gets a keyframe too.
    void LeadTo(int32_t time, const Keyframe& previous, bool jumps) {
        std::vector<AnimationPart>& track = animation.tracks.back();
        AnimationPart last = track.back();
        Keyframe moved = previous;
        moved.anchor = key.anchor;
        moved.part.x = key.part.x;
        moved.part.y = key.part.y;
        const AnimationPart target = moved.ToPart(time), next = key.ToPart(time);
        if (!jumps && target.x == next.x && target.y == next.y) return;

        const int32_t frames = time - last.time;
        if (!jumps) {
            last.x += (target.x - last.x) * (frames - 1) / frames;
            last.y += (target.y - last.y) * (frames - 1) / frames;
        }
        last.time = time - 1;
        track.push_back(last);
    }

    bool ReadThing(std::string_view word) {
        for (const auto& [name, kind] : Shapes) {
            if (word != name) continue;
            const int32_t width = TakeNumber(), height = TakeNumber();
            key.Show(kind, width, height);
            return true;
        }
        if (word == "picture") {
            key.picture = pictures.Get(TakeWord(), source, line);
            key.Show(key.picture.number, key.picture.width, key.picture.height);
        } else if (word == "nothing") {
            key.Show(AnimationPart::Nothing, 0, 0);
        } else if (word == "point") {
            key.Show(TakeNumber(), 0, 0);
            if (!key.part.IsPoint()) Refuse("the game looks for points by another number, such as -99");
        } else if (word == "depth") {
            key.Show(AnimationPart::Depth, 1, 1);
        } else if (word == "edge") {
            const int32_t x = TakeNumber(), y = TakeNumber(), width = TakeNumber(), height = TakeNumber();
            key.Show(AnimationPart::Edge, width, height);
            key.part.sourceX = x;
            key.part.sourceY = y;
        } else {
            return false;
        }
        return true;
    }

    bool ReadManner(std::string_view word) {
        for (const auto& [name, anchor] : Anchors) {
            if (word != name) continue;
            key.anchor = anchor;
            key.part.x = TakeNumber();
            key.part.y = TakeNumber();
            return true;
        }
        if (word == "cell") {
            key.part.sourceX = TakeNumber(0);
            key.part.sourceY = TakeNumber(0);
            key.part.width = TakeNumber(1);
            key.part.height = TakeNumber(1);
        } else if (word == "size") {
            key.part.width = TakeNumber();
            key.part.height = TakeNumber();
        } else if (word == "value") {
            key.part.sourceX = TakeNumber();
        } else if (word == "mirror") {
            const size_t choice = TakeChoice({"none", "across", "down", "both"});
            key.part.flipX = choice & 1;
            key.part.flipY = choice & 2;
        } else if (word == "color") {
            key.part.color = vorel::ColorArgb(TakeColor());
        } else if (word == "opacity") {
            key.opacity = TakeNumber(0, 100);
        } else if (word == "blend") {
            key.blend = 1 + static_cast<int32_t>(TakeChoice({"normal", "add", "subtract"}));
        } else {
            return false;
        }
        return true;
    }

    void CheckPicture() const {
        const AnimationPart& part = key.part;
        if (part.kind < 0) return;
        const PictureList::Picture& picture = key.picture;
        if (part.width == 0) Refuse("say which cell: images.txt tells no size for " + picture.name);
        if (picture.width > 0 &&
            (part.sourceX + part.width > picture.width || part.sourceY + part.height > picture.height))
            Refuse("the cell lies outside of " + picture.name);
    }

    vorel::Bytes Finish() {
        if (end == 0) source.Refuse(0, "shows nothing");
        animation.period = length > 0 ? length : end;
        // A track shows nothing after its last keyframe.
        for (std::vector<AnimationPart>& track : animation.tracks) {
            if (track.empty() || track.back().time >= animation.period - 1) continue;
            track.push_back(track.back());
            track.back().time = animation.period - 1;
        }
        if (bounds) animation.frameBounds.assign(static_cast<size_t>(animation.period), bounds);
        return animation.ToBytes();
    }

    bool HasWord() {
        rest = vorel::TrimBlanks(rest);
        return !rest.empty();
    }
    std::string_view TakeWord() {
        if (!HasWord()) Refuse("something is missing at the end");
        return vorel::TakeWord(rest);
    }
    int32_t TakeNumber(int32_t least = std::numeric_limits<int16_t>::min(),
                       int32_t most = std::numeric_limits<int16_t>::max()) {
        const std::string_view word = TakeWord();
        int32_t number = 0;
        const auto [rest, error] = std::from_chars(word.data(), word.data() + word.size(), number);
        if (error != std::errc() || rest != word.data() + word.size() || number < least || number > most)
            Refuse("\"" + std::string(word) + "\" should be a whole number from " + std::to_string(least) +
                   " to " + std::to_string(most));
        return number;
    }
    int32_t TakeColor() {
        const std::string_view word = TakeWord();
        int32_t color = 0;
        const auto [rest, error] = std::from_chars(word.data(), word.data() + word.size(), color, 16);
        if (word.size() != 6 || error != std::errc() || rest != word.data() + word.size() || color < 0)
            Refuse("\"" + std::string(word) + "\" should be a colour such as FF8000");
        return color;
    }
    size_t TakeChoice(const std::vector<std::string_view>& choices) {
        const std::string_view word = TakeWord();
        const auto found = std::ranges::find(choices, word);
        if (found == choices.end()) Refuse("unknown word \"" + std::string(word) + "\"");
        return static_cast<size_t>(found - choices.begin());
    }
    [[noreturn]] void Refuse(const std::string& fault) const { source.Refuse(line, fault); }

    const SourceFile& source;
    const PictureList pictures;
    int line = 0;
    std::string_view rest;  // of the line

    AnimationWriter animation;
    int32_t length = 0;  // frames; 0: up to the last keyframe
    vorel::IntRect bounds = vorel::IntRect::Null;
    Keyframe key;  // the last one of the track
    int32_t nextTime = 0;
    int32_t end = 0;  // of the longest track
};

}  // namespace

void ConvertAnimation(const SourceFile& source, PackWriter& pack) {
    pack.Add(source, source.name, AnimationText(source).Convert().Span());
}
