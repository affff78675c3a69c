/*
 * Turns painted stills into images and the tracks of an animation. BindStills first measures a box
 * for each picture that shows anything, then evens out the sizes of some, and only then packs the
 * pixels in parallel and lays out the frames. The number of a cut is also the number of its image,
 * so the list of cuts may not be reordered on the way.
 */
#include "tools/painter/art/Stills.h"

#include "tools/Parallel.h"

namespace painter {

using vorel::AnimationPart;

namespace {

constexpr size_t WindowTime = 2;  // the one that windows show

/// An image before it is cut and packed.
struct Cut {
    const Still::Seasons* seasons;
    bool isLight;
    Box box{};
};

/// The cuts of one still; -1 where nothing is seen.
struct Cuts {
    std::vector<int> tracks;
    int glow = -1;
};

int AddCut(std::vector<Cut>& cuts, Cut cut) {
    // One box holds all seasons, so the picture keeps its place when the season changes.
    for (const Cutout& cutout : *cut.seasons) cut.box = cut.box.With(cutout.Seen());
    if (cut.box.IsEmpty()) return -1;
    cuts.push_back(cut);
    return int(cuts.size()) - 1;
}

/// Windows stretch all that they show to the size of the first picture, and then halve it.
void PadToOneSize(std::vector<Cut>& cuts, std::vector<int> padded) {
    std::erase(padded, -1);
    int width = 0, height = 0;
    for (const int index : padded) {
        width = std::max(width, cuts[index].box.width);
        height = std::max(height, cuts[index].box.height);
    }
    // The left and top stay, so the boxes grow at the other two sides only. Odd sizes go up by one
    // for the halving: 31 becomes 32.
    for (const int index : padded) {
        cuts[index].box.width = width + width % 2;
        cuts[index].box.height = height + height % 2;
    }
}

Image Pack(const Cut& cut) {
    Image image{cut.box, {}};
    for (const Cutout& season : *cut.seasons) {
        const Cutout tight = season.Within(cut.box);
        image.seasons.push_back((cut.isLight ? Image::OfLight(tight) : Image::Of(tight)).In(0));
    }
    return image;
}

AnimationPart PartOf(const std::vector<Cut>& cuts, int index) {
    if (index < 0) return Marker(AnimationPart::Nothing);
    const Box& box = cuts[index].box;
    return Shown(index, {0, 0, box.width, box.height}, box.left, box.top);
}

void AddFrame(Flipbook& flipbook, size_t time, const std::vector<AnimationPart>& parts) {
    flipbook.resize(std::max(flipbook.size(), parts.size()));
    // Times must come in rising order, as a smaller one would drop later frames. A track that
    // first appears at time 3 gets Nothing for 0 to 2.
    for (auto& track : flipbook) track.resize(time + 1, Marker(AnimationPart::Nothing));
    for (size_t track = 0; track < parts.size(); ++track) flipbook[track][time] = parts[track];
}

}  // namespace

Artwork BindStills(const std::vector<Still>& stills, const std::vector<int>& times) {
    std::vector<Cut> cuts;
    std::vector<Cuts> cutsOf;
    for (const Still& still : stills) {
        Cuts& own = cutsOf.emplace_back();
        for (const Still::Seasons& track : still.tracks) own.tracks.push_back(AddCut(cuts, {&track, false}));
        own.glow = AddCut(cuts, {&still.glow, true});
    }
    // Needs at least one time, and at least one track in the still of the first.
    std::vector<int> inWindows = cutsOf[times[times.size() > WindowTime ? WindowTime : 0]].tracks;
    inWindows.push_back(cutsOf[times[0]].tracks[0]);
    PadToOneSize(cuts, inWindows);

    Artwork artwork{std::vector<Image>(cuts.size())};
    ForEachInParallel(cuts.size(), [&](size_t index) { artwork.images[index] = Pack(cuts[index]); });

    const bool shines = std::ranges::any_of(cuts, &Cut::isLight);
    for (size_t time = 0; time < times.size(); ++time) {
        const Cuts& own = cutsOf[times[time]];
        std::vector<AnimationPart> parts;
        for (const int index : own.tracks) parts.push_back(PartOf(cuts, index));
        for (const AnimationPart& marker : stills[times[time]].markers) parts.push_back(marker);
        AddFrame(artwork.picture, time, parts);
        // Once any still glows, the others get a frame here too, so that glow and picture stay
        // equally long.
        if (shines) AddFrame(artwork.glow, time, {PartOf(cuts, own.glow)});
    }
    return artwork;
}

}  // namespace painter
