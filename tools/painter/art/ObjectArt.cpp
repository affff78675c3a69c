/*
 * Paints the animations of map objects and of fixed entries such as walls and lift doors.
 * PaintObject chooses a manner of painting by the kind and flags of an order. Each manner for
 * anything but stairs lists its shots, the distinct paintings, and its times, which say by index
 * what painting each frame shows; PaintShots then paints the shots in parallel and binds them. A
 * shot becomes one still, split into tracks by layer and repeated for each season if the model
 * reads it.
 */
#include "tools/painter/art/ObjectArt.h"

#include "game/data/ids/ObjectPicture.h"
#include "tools/Parallel.h"
#include "tools/painter/art/StairsArt.h"
#include "tools/painter/art/Stills.h"

namespace painter {

using game::ObjectFlag;
using game::ObjectKind;
using vorel::AnimationPart;

namespace {

constexpr int Rotations = 4, Unturned = 2;
constexpr int OutlineMargin = 1, ShadowMargin = 6;  // by which they may pass a box

constexpr Box LiftRoom{-13, -109, 86, 122};
constexpr int LiftShadowMargin = 24;  // it is high, and stands close to the sides of its room

/// How the stills of one entry are painted.
struct Layout {
    // Where the model's origin falls in the picture; markers are offset by it too.
    Vector origin;
    Box room;
    std::vector<std::vector<Layer>> tracks = {{}};  // the layers of each; none: all
    std::vector<Layer> glowing{};                   // the layers of its glow, where it has several tracks
    int shadowMargin = ShadowMargin;
};

/// One painting that an entry needs.
struct Shot {
    Stance stance;
    std::string name;  // for a complaint
};

/// Windows clip what passes the box of something to build. Nothing clips scenery, and piers reach a floor
/// down.
Box RoomOf(const ObjectOrder& order) {
    // Something of two cells by one gets a box from -30 to 60 across and from -65 to 30 down.
    // Outside the build menu that grows to -42 to 72 and -135 to 120.
    const int headroom = std::max(order.width, order.depth) > 1 ? 50 : 34;
    const Box box = Box::Between(-30 * (order.width - 1),
                                 -15 * (order.width + order.depth - 2) - headroom,
                                 30 * (order.depth + 1),
                                 30);
    if (order.Has(ObjectFlag::InBuildMenu)) return box;
    return Box::Between(box.left - 12, box.top - 70, box.Right() + 12, box.Bottom() + 90);
}

// The y axis of a point is the way it looks: 0 is towards -y, 1 towards +x, 2 towards +y and 3
// towards -x. On a tie between the axes y decides.
int FacingOf(const Point& point) {
    const Vector look = point.frame.y;
    if (std::abs(look.x) > std::abs(look.y)) return look.x > 0 ? 1 : 3;
    return look.y > 0 ? 2 : 0;
}

// Places come first, then approaches, each in the order in which the model gives them.
std::vector<AnimationPart> MarkersOf(const Model& model, Vector origin) {
    std::vector<AnimationPart> markers;
    for (const Point& place : model.FindPoints(Point::Kind::Place)) {
        markers.push_back(Marker(MarkerPoint, origin + Project(place.frame.origin)));
        // The facing travels in the sourceX of the marker.
        markers.back().sourceX = FacingOf(place);
    }
    for (const Point& approach : model.FindPoints(Point::Kind::Approach))
        markers.push_back(Marker(AnimationPart::Box, origin + Project(approach.frame.origin)));
    return markers;
}

// Adds one picture to each track and one to the glow, so all of them stay equally long. A body
// that leaves the room is a complaint, whereas a shadow that goes beyond its margin is just cut
// off.
void AddSeason(Still& still, Easel& easel, const Model& model, const Layout& layout, const Shot& shot) {
    const auto clipped = [&](const Cutout& cutout) {
        return cutout.Within(cutout.box.Within(layout.room.Grown(layout.shadowMargin)));
    };
    Cutout night;
    for (size_t track = 0; track < layout.tracks.size(); ++track) {
        Sprite sprite =
            PaintSprite(model, {.origin = layout.origin, .layers = layout.tracks[track], .haze = model.haze});
        easel.CheckRoom(sprite.Body(), layout.room.Grown(OutlineMargin), shot.name);
        still.tracks[track].push_back(clipped(sprite.day));
        // The night of the first track serves as the glow unless the layout names glowing layers,
        // which are then painted once more by themselves.
        if (track == 0) night = std::move(sprite.night);
    }
    if (!layout.glowing.empty())
        night = PaintSprite(model, {.origin = layout.origin, .layers = layout.glowing}).night;
    still.glow.push_back(clipped(night));
}

// The shot is a copy, as its season is changed here. The markers come from the first season alone.
Still PaintStill(Easel& easel, const Layout& layout, Shot shot) {
    const Model spring = easel.Build(shot.stance);
    Still still{std::vector<Still::Seasons>(layout.tracks.size()), {}, MarkersOf(spring, layout.origin)};
    AddSeason(still, easel, spring, layout, shot);
    // The first season is painted without the value, and building that model shows whether it
    // reads the season at all. If not, each track keeps a single picture.
    for (int season = 1; spring.readsSeason && season < SeasonCount; ++season) {
        shot.stance.values["season"] = std::to_string(season);
        AddSeason(still, easel, easel.Build(shot.stance), layout, shot);
    }
    return still;
}

// The times hold indexes into the shots. The stills have their full size before the work starts,
// so each task writes to a slot of its own.
Artwork PaintShots(Easel& easel, const Layout& layout, const std::vector<Shot>& shots,
                   const std::vector<int>& times) {
    std::vector<Still> stills(shots.size());
    ForEachInParallel(shots.size(),
                      [&](size_t index) { stills[index] = PaintStill(easel, layout, shots[index]); });
    return BindStills(stills, times);
}

/// For what doesn't turn. Its frames are repeated until there are enough.
Artwork PaintFrames(Easel& easel, const Layout& layout, size_t shortest) {
    const Frames frames = easel.Build().frames.value_or(Frames());
    std::vector<Shot> shots;
    for (int frame = 0; frame < frames.count; ++frame) {
        const Stance stance{.values = {{"frame", std::to_string(frame)}}};
        shots.push_back({stance, "frame " + std::to_string(frame)});
    }
    std::vector<int> times;
    // Whole rounds are added, so the result can be longer than asked: three frames held for one
    // each, with a shortest of 4, give 0 1 2 0 1 2. Count and hold must be above zero for this to
    // end.
    while (times.size() < shortest)
        for (int frame = 0; frame < frames.count; ++frame)
            times.insert(times.end(), size_t(frames.hold), frame);
    return PaintShots(easel, layout, shots, times);
}

Shot TurnedShot(int rotation) {
    const Stance turned{TurnOf(rotation)};
    return {turned, "rotation " + std::to_string(rotation)};
}

/// A lift is mirrored instead: so its shaft stays in the back corner, and its front layer in front.
Shot LiftShot(int rotation) {
    Shot shot = TurnedShot(rotation);
    // Swapping the x and y axes mirrors the model across the diagonal, where a turn would carry
    // the shaft to another corner.
    if (rotation != Unturned) shot.stance.frame = {.x = {0, 1, 0}, .y = {1, 0, 0}};
    return shot;
}

Artwork PaintTwoFacings(Easel& easel, const Layout& layout, Shot (*shotAt)(int rotation)) {
    // The first shot is rotation 2 and the second rotation 1, so frames 0 and 2 show the former,
    // frames 1 and 3 the latter.
    return PaintShots(easel, layout, {shotAt(2), shotAt(1)}, {0, 1, 0, 1});
}

Artwork PaintLift(Easel& easel) {
    // The four tracks let other things be drawn between the parts of a lift. The glow comes from
    // the front and the cap only.
    const Layout layout{MiddleOf(2, 2),
                        LiftRoom,
                        {{Layer::Base}, {Layer::Car}, {Layer::Front}, {Layer::Cap}},
                        {Layer::Front, Layer::Cap},
                        LiftShadowMargin};
    return PaintTwoFacings(easel, layout, LiftShot);
}

// The number of frames is also the number of shots: three frames give doors open by 0, 1/3 and
// 2/3. Each entry therefore has to be below that number.
Artwork PaintLiftDoors(Easel& easel, int rotation, const std::vector<int>& thirdsOpen) {
    std::vector<Shot> shots(thirdsOpen.size(), LiftShot(rotation));
    for (size_t thirds = 0; thirds < shots.size(); ++thirds)
        shots[thirds].stance.values["open"] = Spell(float(thirds) / 3);
    return PaintShots(easel, {MiddleOf(2, 2), LiftRoom}, shots, thirdsOpen);
}

// An object with a place for each gender needs two places, and a gate needs two approaches; one of
// each is enough otherwise.
void CheckPoints(Easel& easel, const ObjectOrder& order) {
    if (!order.IsUsable() || order.userSlots == 0) return;
    const Model model = easel.Build();
    const size_t places = order.hasPlaceForEachGender ? 2 : 1,
                 approaches = order.kind == ObjectKind::Gate ? 2 : 1;
    if (model.FindPoints(Point::Kind::Place).size() < places)
        easel.Refuse("is used by passengers: give it " + std::to_string(places) + " \"point place\"");
    if (model.FindPoints(Point::Kind::Approach).size() < approaches)
        easel.Refuse("is used by passengers: give it " + std::to_string(approaches) + " \"point approach\"");
}

// The order of the tests matters, as an order can meet several: a fixed facing or an animation
// wins over two facings, and the four rotations are what remains.
Artwork PaintObject(Easel& easel, const ObjectOrder& order) {
    using enum ObjectFlag;
    if (order.kind == ObjectKind::Stairs)
        return order.Has(Escalator) ? PaintEscalator(easel) : PaintStairs(easel);
    if (order.kind == ObjectKind::Lift) return PaintLift(easel);

    CheckPoints(easel, order);
    const Layout layout{MiddleOf(order.width, order.depth), RoomOf(order)};
    // At least four frames are made although nothing turns, so that there is one for each
    // rotation.
    if (order.Has(FixedFacing) || order.Has(Animated)) return PaintFrames(easel, layout, Rotations);
    if (!order.Has(IsObject)) return PaintFrames(easel, layout, order.Has(InBuildMenu) ? Rotations : 1);
    // Outside the build menu a model with frames is animated and not turned.
    if (!order.Has(InBuildMenu) && easel.Build().frames) return PaintFrames(easel, layout, 1);
    if (order.Has(TwoFacings)) return PaintTwoFacings(easel, layout, TurnedShot);
    return PaintShots(
        easel, layout, {TurnedShot(0), TurnedShot(1), TurnedShot(2), TurnedShot(3)}, {0, 1, 2, 3});
}

ModelOrder FixedOrder(int32_t entry, const char* model) {
    return {entry, model, "entry " + std::to_string(entry) + " of the pack objects"};
}

}  // namespace

// A larger footprint extends towards lower coordinates from its anchor: the middle is at half a
// tile for one cell, and at zero for two by two, which gives (30, 0) on the screen.
Vector MiddleOf(int width, int depth) {
    return Project(Vector{1 - float(width) / 2, 1 - float(depth) / 2} * TileSize) + Vector{30, 0};
}

// Rotation 2 is the model as it was made; 0 turns it by 180 degrees, 1 by 90 and 3 by -90.
Frame TurnOf(int rotation) {
    return Frame::Turned(90 * float(Unturned - rotation));
}

// The manner spells out the kind, flags and size that steer PaintObject, so orders that differ in
// these don't share one. Of the user slots only none or some matters, hence the cap at 1: one slot
// and four give the same manner.
Commission CommissionObject(const ObjectOrder& order) {
    std::string manner = order.hasPlaceForEachGender ? "washroom" : "object";
    for (const int32_t value :
         {int32_t(order.kind), order.flags, order.width, order.depth, std::min(order.userSlots, 1)})
        manner += " " + std::to_string(value);
    return {order, manner, [order](Easel& easel) { return PaintObject(easel, order); }};
}

std::map<int32_t, Commission> CommissionFixedEntries() {
    using namespace game::ObjectPicture;
    constexpr std::pair<int32_t, const char*> Walls[] = {
        {BookingHallWall, "booking-hall-wall"},
        {Wall, "wall"},
        {BasementWall, "basement-wall"},
        {PlatformEnd, "platform-end"},
        {BasementPlatformEnd, "basement-platform-end"},
        {GateRailing, "gate-railing"},
    };
    std::map<int32_t, Commission> entries;
    const auto add = [&](int32_t entry, const char* model, std::function<Artwork(Easel&)> paint) {
        entries[entry] = {FixedOrder(entry, model), "entry " + std::to_string(entry), std::move(paint)};
    };
    for (const auto& [entry, model] : Walls)
        add(entry, model, [](Easel& easel) { return PaintFrames(easel, {MiddleOf(1, 1), RoomOf({})}, 1); });
    // Each rotation takes two entries further on: rotation 1 is at +2, rotation 2 at +4. The
    // lambdas copy the rotation because they run after this loop is over.
    for (const int rotation : {1, 2}) {
        add(LiftDoorsOpening + 2 * rotation, "lift-doors", [=](Easel& easel) {
            return PaintLiftDoors(easel, rotation, {0, 1, 2});
        });
        // Closing plays the same paintings as opening, from the last to the first.
        add(LiftDoorsClosing + 2 * rotation, "lift-doors", [=](Easel& easel) {
            return PaintLiftDoors(easel, rotation, {2, 1, 0});
        });
    }
    // Three tracks keep the crates apart from what is behind and before them. No glowing layers
    // are named, so the glow is that of the base.
    add(Scaffold, "scaffold", [](Easel& easel) {
        return PaintFrames(
            easel, {MiddleOf(1, 1), RoomOf({}), {{Layer::Base}, {Layer::Crates}, {Layer::Front}}}, 1);
    });
    return entries;
}

}  // namespace painter
