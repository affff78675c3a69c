/*
 * Composes pictures of models for people to look at, from the same artwork that Studio paints.
 * Each exhibit function commissions the artwork, cuts pieces out of its images where the animation
 * parts point, and draws them over each other on a Cutout. ObjectScene does this for objects,
 * whose users and night light depend on the order's flags. The order of drawing decides what
 * covers what, and the tint tells day from night.
 */
#include "tools/showroom/Exhibits.h"

#include <set>

#include "game/data/ids/CarPicture.h"
#include "game/data/ids/Pose.h"
#include "tools/painter/art/CarArt.h"
#include "tools/painter/art/Icons.h"
#include "tools/painter/art/ObjectArt.h"
#include "tools/painter/art/PeopleArt.h"

using namespace painter;
using game::ObjectFlag;
using game::ObjectKind;
using vorel::AnimationPart;

namespace {

// Figures at night get a lighter tint than the objects around them: 0.63, 0.66, 0.80.
constexpr Color NightSky{0.43f, 0.46f, 0.68f}, Travelling = NightSky + Color{0.2f, 0.2f, 0.12f};
constexpr Color NightFloor{0.35f, 0.36f, 0.52f};
// Left, top, width and height: it spans -200 to 260 across and -260 to 140 down, around the origin
// that parts are placed from.
constexpr Box Stage{-200, -260, 460, 400};  // holds any object
constexpr size_t EscalatorPhases = 4;
constexpr int WindowTime = 2, FigureTrack = 1;

Artwork PaintOne(const Studio& studio, const Commission& commission) {
    // Exactly one commission goes in, so the only artwork is moved out of the list that Paint
    // returns.
    return std::move(studio.Paint({commission})[0]);
}

Cutout PaintIcon(const Studio& studio, const IconSheet& sheet, const ModelOrder& order) {
    return PaintOne(studio, sheet.CommissionAll({order})[0]).images[0].ToCutout().Within(sheet.cell);
}

/// What a part of an animation shows of an image, at its place.
Cutout PieceOf(const Image& image, const AnimationPart& part, int season = 0) {
    // A part's source position counts from the corner of the image's box, which need not be at
    // zero.
    Cutout piece = image.ToCutout(season).Within(
        {image.box.left + part.sourceX, image.box.top + part.sourceY, part.width, part.height});
    // Mirrors the pixels row by row; for a part that is not flipped the loop ends at once.
    for (int y = 0; part.flipX && y < piece.picture.height; ++y)
        std::reverse(&piece.picture.At(0, y), &piece.picture.At(0, y) + piece.picture.width);
    // From here on the box tells where the piece goes in the scene, no longer where it was cut
    // from.
    piece.box.left = part.x;
    piece.box.top = part.y;
    return piece;
}

Cutout Filled(const Box& box, Color color) {
    Cutout cutout(box);
    std::ranges::fill(cutout.picture.pixels, Pixel{color, 1});
    return cutout;
}

Cutout AtNight(const Cutout& scene) {
    // The floor is laid first, so it shows wherever the scene leaves pixels open.
    Cutout night = Filled(scene.box, NightFloor);
    night.Draw(scene);
    return night;
}

/// An object as the map shows it.
class ObjectScene {
public:
    ObjectScene(const Studio& studio, const ObjectOrder& order)
        : order(order),
          artwork(PaintOne(studio, CommissionObject(order))),
          user(PaintOne(studio, CommissionCharacter({0, "person", order.place}))) {}

    /// The first of each that looks different.
    std::vector<int> Times() const {
        // Compares the image that the first track shows. Kinds 5, 5, 7 give the times 0 and 2.
        // With TwoFacings time 0 is passed over and its kind is not remembered, so a later time
        // with the same kind still counts.
        std::set<int32_t> seen;
        std::vector<int> times;
        for (int time = 0; time < int(artwork.picture[0].size()); ++time) {
            const bool isRepeat = order.Has(ObjectFlag::TwoFacings) && time == 0;
            if (!isRepeat && seen.insert(artwork.picture[0][time].kind).second) times.push_back(time);
        }
        return times;
    }
    int UsualTime() const { return int(artwork.picture[0].size()) > WindowTime ? WindowTime : 0; }
    bool Shines() const { return !artwork.glow.empty(); }
    bool HasSeasons(int time) const {
        const int32_t image = artwork.picture[0][time].kind;
        // A kind from 0 up is an index into the images; negative ones must be sorted out before
        // indexing.
        return image >= 0 && artwork.images[image].seasons.size() > 1;
    }

    Cutout Bare(int time, int season = 0) const {
        Cutout scene(Stage);
        DrawTracks(scene, artwork.picture, time, season, White);
        // The stage is only working space: the result is cropped to what was drawn.
        return scene.Within(scene.Seen());
    }

    Cutout InUse(int time, bool isNight) const {
        Cutout scene(Stage);
        const bool turns = !order.Has(ObjectFlag::FixedFacing) && !order.Has(ObjectFlag::Animated) &&
                           !order.Has(ObjectFlag::TwoFacings);
        // Users go behind a gate at any time. Behind an object that turns, stairs excepted, they
        // go at times 0 and 3; at the other times they are drawn last, in front.
        const bool coversUsers = order.kind == ObjectKind::Gate ||
                                 (turns && order.kind != ObjectKind::Stairs && (time == 0 || time == 3));
        if (coversUsers) DrawUsers(scene, time, isNight);
        DrawTracks(scene, artwork.picture, time, 0, isNight ? NightSky : White);
        // Drawn after the tinted picture and without a tint, so that the light is not darkened by
        // the night.
        if (isNight) DrawTracks(scene, artwork.glow, time, 0, White);
        if (!coversUsers) DrawUsers(scene, time, isNight);
        const Cutout seen = scene.Within(scene.Seen());
        return isNight ? AtNight(seen) : seen;
    }

private:
    void DrawTracks(Cutout& scene, const Flipbook& flipbook, int time, int season, Color tint) const {
        for (size_t track = 0; track < flipbook.size(); ++track) {
            const AnimationPart& part = flipbook[track][time];
            // The first four tracks of an escalator are phases of one movement. Only track 0 is
            // drawn, along with those from track 4 on; otherwise all phases would lie on top of
            // each other.
            const bool isLaterPhase =
                order.Has(ObjectFlag::Escalator) && track > 0 && track < EscalatorPhases;
            if (part.kind >= 0 && !isLaterPhase)
                scene.Draw(PieceOf(artwork.images[part.kind], part, season), 0, 0, tint);
        }
    }

    void DrawUsers(Cutout& scene, int time, bool isNight) const {
        // Made once and shared by all scenes. The language guards this initialisation when several
        // threads get here at once.
        static const std::vector<Flipbook> poses = MakePoses();
        std::vector<AnimationPart> markers;
        for (const std::vector<AnimationPart>& track : artwork.picture) markers.push_back(track[time]);
        // Markers further down are drawn later and cover those above them; at the same height the
        // order of the tracks stays.
        std::ranges::stable_sort(markers, {}, &AnimationPart::y);
        for (const AnimationPart& marker : markers) {
            // A square of 2 by 2 units, centred on the marker.
            if (marker.kind == AnimationPart::Box)
                scene.Draw(Filled({-1, -1, 2, 2}, {1, 0, 1}), marker.x, marker.y);
            if (marker.kind != MarkerPoint) continue;
            // The marker's sourceX is no place in an image here: it is added to the first pose of
            // its kind to choose the figure's pose.
            const AnimationPart& figure =
                poses[(isNight ? game::Pose::Sit : game::Pose::Stand) + marker.sourceX][FigureTrack][0];
            scene.Draw(PieceOf(user.images[0], figure), marker.x, marker.y, isNight ? Travelling : White);
        }
    }

    // Not copied, so the order must outlive the scene.
    const ObjectOrder& order;
    const Artwork artwork, user;
};

}  // namespace

Pictures ExhibitObject(const Studio& studio, const ObjectOrder& order, Detail detail) {
    const ObjectScene scene(studio, order);
    if (detail == Detail::Glance) return {scene.Bare(scene.UsualTime())};

    Pictures pictures;
    for (const int time : scene.Times()) {
        pictures.push_back(scene.InUse(time, false));
        // Starts at 1, because the picture in use has just shown season 0.
        for (int season = 1; scene.HasSeasons(time) && season < SeasonCount; ++season)
            pictures.push_back(scene.Bare(time, season));
    }
    // A night picture is worth adding only if something glows or someone uses the object.
    if (scene.Shines() || order.userSlots > 0) pictures.push_back(scene.InUse(scene.UsualTime(), true));
    return pictures;
}

Pictures ExhibitCharacter(const Studio& studio, const ModelOrder& order, Detail detail) {
    const Cutout sheet = PaintOne(studio, CommissionCharacter(order)).images[0].ToCutout();
    const Cutout portrait = PaintIcon(studio, IconSheet::Portraits, order);
    if (detail == Detail::Whole) return {sheet, portrait};
    // At a glance two cells of the sheet do: the first, and the one a column and a row further.
    return {portrait,
            sheet.Within(PersonCell),
            sheet.Within(PersonCell.Moved(PersonCell.width, PersonCell.height))};
}

Pictures ExhibitCar(const Studio& studio, const ModelOrder& order, Detail detail) {
    const Artwork artwork = PaintOne(studio, CommissionCar(order));
    const std::vector<Flipbook> animations = MakeCarAnimations();
    // The frames of the body's first track: the first two and the last, which shows the nose, are
    // used below.
    const std::vector<AnimationPart>& bodies = animations[game::CarPicture::Body][0];
    const Cutout nose = PieceOf(artwork.images[0], bodies.back());
    if (detail == Detail::Glance) return {nose, PaintIcon(studio, IconSheet::Cars, order)};

    // The night picture takes the nose's box, and its floor must be filled in before the car is
    // drawn on it.
    Cutout boarding = PieceOf(artwork.images[0], bodies[1]), night = Filled(nose.box, NightFloor);
    const Cutout doors = PieceOf(artwork.images[0], animations[game::CarPicture::DoorsOpening][0].back());
    boarding.Draw(doors);
    night.Draw(nose, 0, 0, Travelling);
    night.Draw(doors, 0, 0, Travelling);
    // Only a car with a second image has lit parts. They come last and untinted, over the darkened
    // body and doors.
    if (artwork.images.size() > 1)
        night.Draw(
            PieceOf(artwork.images[1], animations[game::CarPicture::LitOpening + CarFrames - 1][0].back()));
    return {PieceOf(artwork.images[0], bodies[0]),
            boarding,
            nose,
            night,
            PaintIcon(studio, IconSheet::Cars, order)};
}

// The detail makes no difference here; it is taken so that all exhibit functions have the same
// shape for SubjectOf.
Pictures ExhibitGoods(const Studio& studio, const ModelOrder& order, Detail) {
    return {PaintIcon(studio, IconSheet::Goods, order)};
}

Pictures ExhibitUnchecked(const Studio& studio, const ModelOrder& order) {
    // Paints with an Easel directly instead of commissioning artwork from the Studio, as it is
    // here and turned by 90 degrees.
    Easel easel(studio.GetCatalogue(), order);
    return {easel.Paint({}, {}).day, easel.Paint({Frame::Turned(90)}, {}).day};
}
