/*
 * Paints the interface's icons and packs them into sheets, one cell to a record. CommissionAll
 * wraps a sheet's own paint function into one commission per order, and Compose later draws the
 * finished icons into cells by their index, so they must come back in the order of the records.
 * Goods and cars are scaled by measuring a trial painting, portraits by the size of the face.
 */
#include "tools/painter/art/Icons.h"

#include "library/foundation/values/Error.h"

namespace painter {

namespace {

/// Nearly from the front and level with the eyes; all heads come out equally large.
Cutout PaintPortrait(Easel& easel) {
    constexpr float HeadScale = 0.8f;
    constexpr Vector Middle{15, 15.5f};
    const Box& cell = IconSheet::Portraits.cell;
    Stance stance{Frame::Turned(34) * Frame::Turned({1, 0, 0}, 12), {{"unladen", "1"}}};
    const std::vector<Point> faces = easel.Build(stance).FindPoints(Point::Kind::Face);
    if (faces.empty()) easel.Refuse("needs a \"point face\" for its portrait, as every person has");

    // The length of the face's x axis tells how large the face is: an axis of 1.6 gives a scale of
    // 0.5.
    const float scale = HeadScale / Length(faces[0].frame.x);
    stance.frame = Frame::Scaled(White * scale) * stance.frame;
    // The face was found before the scaling, so its origin is scaled here to land on Middle.
    return easel.PaintAfloat(stance, {Middle - Project(faces[0].frame.origin * scale), cell})
        .day.Within(cell);
}

Cutout PaintGoods(Easel& easel) {
    return PaintToFit(easel, {Frame::Turned(25)}, IconSheet::Goods.cell.Grown(-3));
}

Cutout PaintCarIcon(Easel& easel) {
    const Frame nearlyFromTheSide = Frame::Turned(Unit({1, -1, 0}), 14) * Frame::Turned(20);
    return PaintToFit(easel, {nearlyFromTheSide, {{"cab", "1"}}}, IconSheet::Cars.cell);
}

}  // namespace

const IconSheet IconSheet::Portraits{"portraits", {0, 0, 30, 30}, 7, 17, PaintPortrait};
const IconSheet IconSheet::Goods{"goods", {0, 0, 32, 32}, 10, 7, PaintGoods};
const IconSheet IconSheet::Cars{"cars", {0, 0, 40, 24}, 8, 6, PaintCarIcon};

std::vector<Commission> IconSheet::CommissionAll(const std::vector<ModelOrder>& orders) const {
    // The complaint names the first order without a cell: portraits have 7 * 17 = 119 cells, so
    // that is orders[119].
    if (const size_t cells = size_t(columns * rows); orders.size() > cells)
        throw vorel::FormatError(orders[cells].place + ": the sheet of " + std::string(name) +
                                 " is full: give it a row more, in Icons.cpp and in the pack panels");
    std::vector<Commission> commissions;
    // Each commission keeps a pointer to this sheet, which has to outlive it.
    for (const ModelOrder& order : orders)
        commissions.push_back({order, "icon of " + std::string(name), [this](Easel& easel) {
                                   return Artwork{{Image::Of(paint(easel))}};
                               }});
    return commissions;
}

Cutout IconSheet::Compose(const std::vector<Artwork>& icons) const {
    Cutout sheet(GetBox());
    for (int index = 0; index < int(icons.size()); ++index)
        sheet.Draw(
            icons[index].images[0].ToCutout(), index % columns * cell.width, index / columns * cell.height);
    return sheet;
}

Cutout PaintToFit(Easel& easel, Stance stance, const Box& room) {
    constexpr float Outline = 0.7f;
    constexpr int Tries = 2;  // a body is measured in whole units, so the first try is rough
    Vector middle;            // of what is seen, from the model's origin
    for (int attempt = 0; attempt < Tries; ++attempt) {
        const Box body = easel.PaintAfloat(stance, {}).Body();
        if (body.IsEmpty()) easel.Refuse("has no shape to make an icon of");
        // The outline is taken to be equally thick at any scale, so it stays out of the ratio: a
        // body 13 wide in a room of 26 gets 24.6 / 11.6, about 2.1. The floor of 1 keeps a tiny
        // body from causing a division by zero or a negative scale.
        const float scale =
            std::min((float(room.width) - 2 * Outline) / std::max(float(body.width) - 2 * Outline, 1.f),
                     (float(room.height) - 2 * Outline) / std::max(float(body.height) - 2 * Outline, 1.f));
        // The body was measured before this scaling, so its middle is scaled along with it.
        middle = body.Middle() * scale;
        stance.frame = Frame::Scaled(White * scale) * stance.frame;
    }
    return easel.PaintAfloat(stance, {room.Middle() - middle, room}).day.Within(room);
}

}  // namespace painter
