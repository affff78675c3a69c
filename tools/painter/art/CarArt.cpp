/*
 * Paints a train car as two sheets, one of bodies and doors and one of lights, and makes the
 * animations that cut pieces from them. `PaintCar` paints three bodies and two states of open
 * doors, then lifts the doors out of the middle car so that they can be laid over each body. The
 * animations are made without a painting, so both sides depend on `CellOf` and `CellOfDoors` for
 * where things lie.
 */
#include "tools/painter/art/CarArt.h"

#include <array>

#include "game/data/ids/CarPicture.h"
#include "tools/Parallel.h"

namespace painter {

using vorel::AnimationPart;

namespace {

// Used for painting and for the door markers alike, so that these meet the painted doors.
constexpr Vector Origin{-30, -15};
// Left, top, width and height. `Room` stays 6 pixels inside `CarCell` on each side: across, it
// reaches from -88 to 28, and the cell from -94 to 34.
constexpr Box Room{-88, -93, 116, 108}, DoorsCell{-76, -64, 68, 60};
constexpr int DoorsLeft = CarFrames * CarCell.width;  // in the image
constexpr int DoorOverlap = 2;                        // pixels: the outline of the shut doors goes too
constexpr Part DoorsPart = MainPart + 1;

// The body without a cab, which the stances with open doors share.
constexpr int MiddleFrame = 1;

// The values serve as rows of the lights and in index sums, so their order matters.
enum Doors { Shut, HalfOpen, Open, DoorStates };

/// The bodies in the order of their frames, then the middle one with its doors half and wholly open.
const std::vector<Stance>& Stances() {
    static const std::vector<Stance> stances = {
        {Frame::Turned(180), {{"cab", "1"}}},
        {},
        {{}, {{"cab", "1"}}},
        {{}, {{"open", "0.5"}}},
        {{}, {{"open", "1"}}},
    };
    return stances;
}

Sprite PaintInCell(Easel& easel, const Stance& stance) {
    // Gives the doors a part number of their own, by which `DoorwaysOf` selects them.
    const auto partAt = [](const Shape& shape, Vector) {
        return shape.layer == Layer::Doors ? DoorsPart : MainPart;
    };
    Sprite sprite = easel.Paint(stance, {.origin = Origin, .partAt = partAt});
    easel.CheckRoom(
        sprite.Body(), Room.Grown(1), stance.values.contains("cab") ? "with its cab" : "without a cab");
    return sprite;
}

/// Where the doors are, and where they were; for the pixels of a car's cell.
Mask DoorwaysOf(const Sprite& open, const Sprite& shut) {
    const auto doorsOf = [](const Sprite& sprite) {
        return Masked(sprite.day, sprite.Select(DoorsPart, DoorsPart, DoorOverlap))
            .Within(CarCell)
            .picture.pixels;
    };
    const std::vector<Pixel> now = doorsOf(open), before = doorsOf(shut);
    // Both pictures are cut to `CarCell`, so one index means the same pixel in each. Pixels that
    // the doors have left count too, or the shut doors on the body would show beside the open
    // ones.
    Mask mask(now.size());
    for (size_t index = 0; index < mask.size(); ++index)
        mask[index] = now[index].opacity + before[index].opacity > 0;
    return mask;
}

/// The lights of a body, with those of the open car in its doorways.
Cutout LightsOf(const Sprite& body, const Sprite& open, const Mask& doorways) {
    // Light that falls through the doorway was painted for the middle car alone; this carries it
    // over to the other bodies.
    Cutout lights = body.night.Within(CarCell);
    const Cutout inside = open.night.Within(CarCell);
    for (size_t index = 0; index < doorways.size(); ++index)
        if (doorways[index]) lights.picture.pixels[index] = inside.picture.pixels[index];
    return lights;
}

/// Bodies lie side by side; the image of the lights has such a row for each state of the doors.
Box CellOf(int frame, int doors = Shut) {
    return {frame * CarCell.width, doors * CarCell.height, CarCell.width, CarCell.height};
}

// Takes no `Shut`, which would lie above the sheet. Half open is at the top and open 60 below,
// which together fill the 120 of a car's height.
Box CellOfDoors(int doors) {
    return {DoorsLeft, (doors - HalfOpen) * DoorsCell.height, DoorsCell.width, DoorsCell.height};
}

void Put(Cutout& sheet, const Cutout& picture, const Box& cell) {
    sheet.Draw(picture, cell.left - picture.box.left, cell.top - picture.box.top);
}

std::vector<AnimationPart> NearDoorsOf(const Model& model) {
    std::vector<AnimationPart> doors;
    // y points to the lower left, so a positive one is on the side that faces the viewer.
    for (const Point& door : model.FindPoints(Point::Kind::Door))
        if (door.frame.origin.y > 0)
            doors.push_back(Marker(MarkerPoint, Origin + Project(door.frame.origin)));
    // From left to right on the screen, whatever their order in the model.
    std::ranges::sort(doors, {}, &AnimationPart::x);
    return doors;
}

Artwork PaintCar(Easel& easel) {
    std::vector<Sprite> sprites(Stances().size());
    ForEachInParallel(sprites.size(),
                      [&](size_t index) { sprites[index] = PaintInCell(easel, Stances()[index]); });

    Artwork artwork;
    Cutout bodies({0, 0, DoorsLeft + DoorsCell.width, CarCell.height});
    Cutout lights({0, 0, DoorsLeft, DoorStates * CarCell.height});
    for (int frame = 0; frame < CarFrames; ++frame) {
        Put(bodies, sprites[frame].day.Within(CarCell), CellOf(frame));
        Put(lights, sprites[frame].night.Within(CarCell), CellOf(frame));
        artwork.picture.push_back(NearDoorsOf(easel.Build(Stances()[frame])));
    }
    for (const int doors : {HalfOpen, Open}) {
        // The stances with doors follow the bodies: `HalfOpen` is sprite 3 and `Open` sprite 4.
        const Sprite& open = sprites[CarFrames + doors - HalfOpen];
        const Mask doorways = DoorwaysOf(open, sprites[MiddleFrame]);
        // Masked before the cut to `DoorsCell`, because the mask counts the pixels of the whole
        // car cell.
        Put(bodies, Masked(open.day.Within(CarCell), doorways).Within(DoorsCell), CellOfDoors(doors));
        for (int frame = 0; frame < CarFrames; ++frame)
            Put(lights, LightsOf(sprites[frame], open, doorways), CellOf(frame, doors));
    }

    artwork.images.push_back(Image::Of(bodies));
    if (!lights.Seen().IsEmpty()) artwork.images.push_back(Image::OfLight(lights));
    return artwork;
}

// The lights lie in the same cells as the bodies, so these parts fit both sheets.
AnimationPart BodyOf(int frame, Doors doors = Shut) {
    return Shown(0, CellOf(frame, doors), CarCell.left, CarCell.top);
}

// Shut doors are on the body already and need nothing on top.
AnimationPart DoorsOf(Doors doors) {
    return doors == Shut ? Marker(AnimationPart::Nothing)
                         : Shown(0, CellOfDoors(doors), DoorsCell.left, DoorsCell.top);
}

/// Each state with the number of its frames.
using Movement = std::array<std::pair<Doors, size_t>, DoorStates>;
// Both movements last 20 frames: 4 + 8 + 8 and 6 + 8 + 6.
constexpr Movement Opening{{{Shut, 4}, {HalfOpen, 8}, {Open, 8}}},
    Closing{{{Open, 6}, {HalfOpen, 8}, {Shut, 6}}};

// Holds each state for its number of frames, in a single track.
template <class PartOf>
Flipbook Play(const Movement& movement, const PartOf& partOf) {
    std::vector<AnimationPart> track;
    for (const auto& [doors, frames] : movement) track.insert(track.end(), frames, partOf(doors));
    return {track};
}

}  // namespace

Commission CommissionCar(const ModelOrder& order) {
    return {order, "car", PaintCar};
}

std::vector<Flipbook> MakeCarAnimations() {
    using namespace game::CarPicture;
    // Makes room up to the last frame of `LitClosing`, so that group must have the highest
    // numbers.
    std::vector<Flipbook> animations(LitClosing + CarFrames);
    // The time picks the body here: each of the three frames is another car, not a step of a
    // movement.
    animations[Body] = animations[Lit] = {{BodyOf(0), BodyOf(1), BodyOf(2)}};
    // Roof gear is painted on the bodies.
    animations[RoofGear].assign(2, std::vector(CarFrames, Marker(AnimationPart::Nothing)));
    for (int frame = 0; frame < CarFrames; ++frame) {
        const auto lightsOf = [frame](Doors doors) { return BodyOf(frame, doors); };
        // The doors are the same for each body, but the lights change with it, so `lightsOf` needs
        // the frame.
        animations[DoorsOpening + frame] = Play(Opening, DoorsOf);
        animations[DoorsClosing + frame] = Play(Closing, DoorsOf);
        animations[LitOpening + frame] = Play(Opening, lightsOf);
        animations[LitClosing + frame] = Play(Closing, lightsOf);
    }
    return animations;
}

}  // namespace painter
