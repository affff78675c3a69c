/*
 * Paints the sheets of people and what they hold, and builds the animations that show them.
 * PaintSheet paints a list of figures into a grid; characters and hosts differ in their lists and
 * cells. MakePoses paints nothing: its flipbooks refer to cells of the character sheet and of the
 * image from ComposeProps by position. The order of the columns, the order of the props and the
 * cell sizes must therefore agree between painting and posing.
 */
#include "tools/painter/art/PeopleArt.h"

#include "game/data/ids/Pose.h"
#include "tools/Parallel.h"
#include "tools/painter/art/Icons.h"

namespace painter {

namespace Pose = game::Pose;
using vorel::AnimationPart;

namespace {

// The row of a cell on which the model's origin stands. FigureAt takes the same amount off again,
// so that a figure is placed by its feet.
constexpr int FeetY = 33;
constexpr int PropsImage = 0, FigureImage = 1;  // the game puts others in their place
constexpr Box PropsBox{0, 0, 64, 12}, ShadowCell{0, 0, 20, 10}, FaceCell{8, 7, 14, 16};
// The props start at 24, 40 and 56, right of the shadow's cell, and the last one ends at 64, the
// width of the image.
constexpr int PropSize = 8, FirstPropX = 24, PropStep = 16;
// The order is that of the models in CommissionProps, since the value selects the cell. None has
// no cell and must stay last.
enum class Prop { Cup, Parcel, Camera, None };

constexpr Box HostCell{0, 0, 26, 41};
constexpr int HostColumns = 4;

/// One cell of a sheet.
struct Figure {
    float turn;
    Values values;
};

std::string Describe(const Figure& figure) {
    std::string text = "turn " + Spell(figure.turn);
    for (const auto& [name, value] : figure.values) text += " " + name + "=" + value;
    return text;
}

/// The feet are in the middle of each cell.
Artwork PaintSheet(Easel& easel, const std::vector<Figure>& figures, const Box& cell, int columns) {
    std::vector<Cutout> cells(figures.size());
    ForEachInParallel(figures.size(), [&](size_t index) {
        const Figure& figure = figures[index];
        const Sprite sprite = easel.PaintAfloat({Frame::Turned(figure.turn), figure.values},
                                                {.origin = {cell.Middle().x, FeetY}});
        // The check comes before the crop, so a figure too large for its cell is a complaint and
        // doesn't lose an arm unnoticed.
        easel.CheckRoom(sprite.Body(), cell, Describe(figure));
        cells[index] = sprite.day.Within(cell);
    });

    const int count = int(cells.size());
    Cutout sheet({0, 0, columns * cell.width, count / columns * cell.height});
    for (int index = 0; index < count; ++index)
        sheet.Draw(cells[index], index % columns * cell.width, index / columns * cell.height);
    return {{Image::Of(sheet)}};
}

Artwork PaintCharacter(Easel& easel) {
    // The order is that of Column, by which the poses find their cells. The turn of 90 fills the
    // upper row and that of 180 the lower.
    const Values columns[] = {
        {}, {{"stride", "1"}}, {{"stride", "-1"}}, {{"reach", "1"}}, {{"sit", "1"}}, {{"cheer", "1"}}};
    std::vector<Figure> figures;
    for (const float turn : {90.f, 180.f})
        for (const Values& values : columns) figures.push_back({turn, values});
    return PaintSheet(easel, figures, PersonCell, int(Column::Count));
}

/// Each pose is two cells, which differ in their `beat`.
Artwork PaintHost(Easel& easel) {
    constexpr float Right = 78, Left = 12, Ahead = 45;
    const Figure poses[] = {
        {Right, {}},
        {Left, {}},
        {Right, {{"cheer", "1"}}},
        {Left, {{"cheer", "1"}}},
        {Ahead, {{"clap", "1"}}},
        {Ahead, {{"sad", "1"}}},
        {Right, {{"watch", "1"}}},
        {Right, {{"startle", "1"}}},
    };
    std::vector<Figure> figures;
    // The figure is a copy that is pushed twice, first without the beat and then with it. Eight
    // poses thus make 16 cells, two poses to a row.
    for (Figure figure : poses) {
        figure.values["unladen"] = "1";
        figures.push_back(figure);
        figure.values["beat"] = "1";
        figures.push_back(figure);
    }
    return PaintSheet(easel, figures, HostCell, HostColumns);
}

Cutout PaintShadow() {
    constexpr Color Shade{0.2f, 0.11f, 0.24f};
    Cutout shadow(ShadowCell);
    Picture& picture = shadow.picture;
    for (int y = 0; y < picture.height; ++y) {
        for (int x = 0; x < picture.width; ++x) {
            // The centre of each pixel is mapped to the range from -1 to 1 on both axes, x = 0 to
            // -0.95 for example. Equal distances from the middle thereby form an ellipse as wide
            // and as high as the cell.
            const Vector off{(float(x) + 0.5f) * 2 / float(picture.width) - 1,
                             (float(y) + 0.5f) * 2 / float(picture.height) - 1};
            picture.At(x, y) = Pixel{Shade, 1} * (0.36f * Ramp(0.95f, 0.3f, Length(off)));
        }
    }
    return shadow;
}

/// A stretch of a pose in which nothing moves.
struct Beat {
    int frames;
    Column column;
    int lift = 0;  // of the figure
    Prop prop = Prop::None;
    int propX = 0, propY = 0;  // of its corner from the feet, at facing 1
};

// Two painted views serve four facings: 1 is the upper row, 0 the lower, and 2 and 3 are the
// mirror images of 1 and 0.
bool IsMirrored(int facing) {
    return facing >= 2;
}

bool LooksAway(int facing) {
    return facing == 0 || facing == 3;
}

// The right stride at facing 3 is the cell at (60, 41), mirrored. The lift raises the figure
// alone, while its shadow stays on the ground.
AnimationPart FigureAt(const Beat& beat, int facing) {
    const Box cell =
        PersonCell.Moved(int(beat.column) * PersonCell.width, LooksAway(facing) ? PersonCell.height : 0);
    AnimationPart part = Shown(FigureImage, cell, -PersonCell.width / 2, -FeetY - beat.lift);
    part.flipX = IsMirrored(facing);
    return part;
}

AnimationPart PropAt(const Beat& beat, int facing) {
    // An empty part still fills its frames, which keeps this track as long as the others.
    if (beat.prop == Prop::None) return Marker(AnimationPart::Nothing);
    // From behind it shows beside the head, which would else seem to wear it.
    const int x = LooksAway(facing) ? beat.propX + 2 : beat.propX,
              y = LooksAway(facing) ? beat.propY - 4 : beat.propY;
    // The corner stays the left one when mirrored, so the width is taken off too: a prop from 3 to
    // 11 moves to -11 to -3.
    AnimationPart part = Shown(PropsImage,
                               {FirstPropX + int(beat.prop) * PropStep, 0, PropSize, PropSize},
                               IsMirrored(facing) ? -PropSize - x : x,
                               y);
    part.flipX = IsMirrored(facing);
    return part;
}

// Makes three tracks, for shadow, figure and prop. Each beat adds the same number of frames to all
// of them, so they stay in step.
Flipbook MakePose(const std::vector<Beat>& beats, int facing) {
    Flipbook pose(3);
    for (const Beat& beat : beats) {
        const AnimationPart shadow =
            Shown(PropsImage, ShadowCell, -ShadowCell.width / 2, -ShadowCell.height / 2);
        const AnimationPart parts[] = {shadow, FigureAt(beat, facing), PropAt(beat, facing)};
        for (size_t track = 0; track < pose.size(); ++track)
            pose[track].insert(pose[track].end(), size_t(beat.frames), parts[track]);
    }
    return pose;
}

}  // namespace

Commission CommissionCharacter(const ModelOrder& order) {
    return {order, "character", PaintCharacter};
}

Commission CommissionHost(const ModelOrder& order) {
    return {order, "host", PaintHost};
}

std::vector<Commission> CommissionProps() {
    std::vector<Commission> props;
    for (const char* model : {"held-cup", "held-parcel", "held-camera"})
        props.push_back({{0, model, "the pack props"}, "prop", [](Easel& easel) {
                             return Artwork{{Image::Of(PaintToFit(easel, {}, {0, 0, PropSize, PropSize}))}};
                         }});
    return props;
}

Image ComposeProps(const std::vector<Artwork>& props) {
    Cutout sheet(PropsBox);
    sheet.Draw(PaintShadow());
    // An artwork's place in the list decides its cell, so the list must come in the order of
    // CommissionProps: the second, the parcel, goes to x = 40.
    for (size_t index = 0; index < props.size(); ++index)
        sheet.Draw(props[index].images[0].ToCutout(), FirstPropX + int(index) * PropStep, 0);
    return Image::Of(sheet);
}

std::vector<Flipbook> MakePoses() {
    using enum Column;
    constexpr int Facings = 4;
    // A beat begins with its length in frames. The walk lasts 8 frames, reaching 10, cheering and
    // admiring 20, sitting and consuming 40.
    const std::pair<int, std::vector<Beat>> groups[] = {
        {Pose::Walk, {{2, LeftStride}, {2, Stand, 1}, {2, RightStride}, {2, Stand, 1}}},
        {Pose::Reach, {{1, Stand}, {5, Reach}, {3, Reach, 0, Prop::Parcel, 3, -12}, {1, Stand}}},
        {Pose::Cheer,
         {{2, Stand},
          {2, Cheer, 2},
          {3, Cheer, 4},
          {2, Cheer, 2},
          {2, Stand},
          {2, Cheer, 2},
          {3, Cheer, 4},
          {2, Cheer, 2},
          {2, Cheer}}},
        {Pose::Sit, {{40, Sit}}},
        {Pose::Consume,
         {{8, Reach, 0, Prop::Cup, 3, -13},
          {12, Reach, 0, Prop::Cup, 1, -16},
          {6, Reach, 0, Prop::Cup, 3, -13},
          {10, Reach, 0, Prop::Cup, 1, -16},
          {4, Reach, 0, Prop::Cup, 3, -13}}},
        {Pose::Admire,
         {{4, Reach, 0, Prop::Camera, 3, -13},
          {12, Reach, 0, Prop::Camera, 1, -19},
          {4, Reach, 0, Prop::Camera, 3, -13}}},
    };
    std::vector<Flipbook> poses;
    // Every entry up to Attend first gets a standing figure, so that those without beats of their
    // own show something. This also gives the list its full size, which the assignments by index
    // below depend on.
    for (int entry = 0; entry <= Pose::Attend; ++entry)
        poses.push_back(MakePose({{1, Stand}}, entry % Facings));
    // A group fills four entries in a row, one for each facing, starting at its first.
    for (const auto& [first, beats] : groups)
        for (int facing = 0; facing < Facings; ++facing) poses[first + facing] = MakePose(beats, facing);
    // One still part, cut from the standing figure in the upper row, without shadow or prop.
    poses[Pose::Face] = {{Shown(FigureImage, FaceCell, 0, 0)}};
    poses[Pose::Attend] = MakePose(
        {{3, LeftStride}, {3, Reach}, {3, RightStride}, {2, Cheer, 1}, {3, Cheer, 3}, {2, Stand}}, 2);
    return poses;
}

}  // namespace painter
