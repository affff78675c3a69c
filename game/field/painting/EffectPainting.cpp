/*
 * Draws what appears over the map for a moment, in two ways. Remarks, floating sprites, timed
 * sprites and income labels become commands in the painter's queue, sorted with the rest of the
 * map. Goods bubbles and flying sprites are drawn straight to the graphics, so they lie over what
 * is there already. Remarks and income labels also claim a place among the signs, and the sequence
 * of those calls settles which of them are shown.
 */
#include "game/field/painting/EffectPainting.h"

#include "game/context/GameContext.h"
#include "game/context/accounts/Income.h"
#include "game/context/progress/Notices.h"
#include "game/context/saving/Records.h"
#include "game/context/values/DigitText.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/DigitFont.h"
#include "game/data/ids/Mark.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Panels.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/SpriteNumbers.h"
#include "game/drawing/Sprites.h"
#include "game/drawing/TextDrawing.h"
#include "game/field/FieldScreen.h"
#include "game/field/painting/MapPainter.h"
#include "game/map/GridMap.h"
#include "game/map/cells/ShownFloors.h"
#include "game/simulation/effects/DrawList.h"
#include "game/simulation/effects/FloatingSpritePool.h"
#include "game/simulation/effects/TimedSpriteAnimations.h"
#include "library/foundation/maths/IntCurveMath.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {
namespace {

namespace Anchor = vorel::Anchor;
using vorel::IntCurveMath;
using vorel::IntPair;

constexpr vorel::ColorArgb GoodsNameColor(42, 97, 28);

constexpr int RemarkWidth = 60, RemarkHeight = 19;  // of most
// Sets a remark above the other signs at the same depth, such as the rosette at + 10.
constexpr int AboveHead = 12;                       // in the order of drawing

void DrawIncomeLabel(MapPainter& painter, const IncomeLabel& label, const MapCell& cell) {
    // The foot rises with the depth of the object: for a depth of 2 it lies 13 * 2 + 20 = 46 above
    // the cell's origin, before the bobbing.
    IntPair foot = painter.GetCellOrigin(cell) +
                   IntPair{30, Bob(painter.field.GetFrameCounter()) - 13 * cell.CellDefinition().depth - 20};
    if (!painter.CanBeSeen(label.floor, {foot.x - 40, foot.y - 24, 80, 24})) return;
    // The answer is how far the label must rise to find room, up to SignReach. With no room in
    // reach, the label is left out for this frame. Sight is tested first, so that a label nobody
    // sees takes no room from others.
    const std::optional<int> rise = painter.signs.Take({foot.x - 28, foot.y - 24, 56, 24}, SignReach);
    if (!rise) return;
    foot.y -= *rise;

    // A label of no kind is rent: it borrows the icon and the grouped digits of money, and is told
    // apart by the plate alone.
    const bool isRent = label.kind == IncomeKind::None;
    const IncomeKind shownKind = isRent ? IncomeKind::Money : label.kind;
    const DigitText amount =
        shownKind == IncomeKind::Money ? DigitText::Grouped(label.amount) : DigitText({}, label.amount);
    // Half the width of icon and figures together. Figures 30 wide give (30 + 16) / 2 = 23: they
    // end at foot.x + 23 and begin at foot.x - 7, and the icon stands at foot.x - 24, so the pair
    // is centred.
    const int half = (SpriteDigitsWidth(amount.View(), DigitFont::Normal) + 16) / 2;
    // Icon and figures share this order and the plate goes one below. Topmost keeps them above the
    // other parts of their own cell.
    const int32_t order = SignLayer + cell.GetDrawKey() + CellOrder::Topmost;

    SpriteQueue& sprites = painter.sprites;
    sprites.AddSpriteCommand({.sheet = Sheet::Marks,
                              .entry = Mark::IncomePlate,
                              .order = order - 1,
                              .x = foot.x,
                              .y = foot.y,
                              .time = isRent ? 0 : 1});
    sprites.AddSpriteCommand({.sheet = Sheet::Marks,
                              .entry = Mark::IncomeIcon,
                              .order = order,
                              .x = foot.x - half - 1,
                              .y = foot.y - 21,
                              .time = static_cast<int>(shownKind)});
    DrawSpriteNumber(sprites,
                     {Sheet::Interface, DigitFont::Normal, order, foot.x + half, foot.y - 19},
                     amount.View(),
                     Anchor::Right);
}

/// A plate and the figures on it have one answer.
bool CanBeSeen(const MapPainter& painter, const FloatingSprite& sprite) {
    // A child is judged by its parent's place, not by its own. Otherwise a floor above could hide
    // the plate and leave the figures hanging, or the other way round.
    const FloatingPlace& foot = sprite.parent ? sprite.parent->place : sprite.place;
    const IntPair point = painter.GetOrigin() + IntPair{foot.x, foot.y};
    return painter.CanBeSeen(foot.floor, {point.x - 30, point.y - 40, 60, 40});
}

void DrawGoodsBubble(vorel::Graphics2D& g, const GoodsBubble& bubble, IntPair origin) {
    constexpr int RiseSteps = 6, FadeStart = 45;
    const GameContext& context = GameContext::Instance();
    // The bubble starts 15 below its goal and eases up to it within 6 steps.
    const int sink = IntCurveMath::EaseValue(15, 0, RiseSteps, bubble.age, 80);
    // Fades in together with the rise, then stays full until age 45. From there the count begins
    // again at 0, and by age 50 the bubble is clear.
    const int opacity = bubble.age < FadeStart
                            ? IntCurveMath::EaseValue(0, 255, RiseSteps, bubble.age, 80)
                            : IntCurveMath::EaseValue(255, 0, 5, bubble.age - FadeStart, -100);
    const int x = origin.x + IsoScreenX(bubble.x, bubble.y) + HalfCellWidth;
    // Higher floors are drawn further up the screen, so their offset is taken away.
    const int y = origin.y + IsoScreenY(bubble.x, bubble.y) + bubble.offsetY + sink -
                  context.FirstMap().FloorOffsetPixels(bubble.floor);

    // The guards hold opacity and font size until the function ends, so they must stay named
    // variables: an unnamed one would end at once and leave plate and text unfaded.
    const vorel::DrawingGuard faded = g.PushOpacity(opacity);
    const vorel::DrawingGuard font = g.PushFontSize(10);
    DrawPackEntryAnchored(g, x, y, Sheet::Marks, Mark::GoodsPlate, Anchor::Center);
    DrawPackEntryAnchored(g, x, y - 12, Sheet::Marks, Mark::GoodsFlash, Anchor::Center);
    DrawTextColoured(g, context.tables.goods[bubble.goods].name, x, y, Anchor::Center, GoodsNameColor);
}

}  // namespace

void DrawRemarks(FloatingSpritePool& pool, MapPainter& painter) {
    const IntPair origin = painter.GetOrigin();
    // In other languages the labels sit one pixel lower.
    const int drop = IsBaseLanguage() ? 0 : 1;
    for (const FloatingSprite* sprite : pool.BuildVisible(origin, painter.GetSize())) {
        // This and DrawFloatingSprites go through the same pool and share it out: labels are
        // handled here, the rest there.
        if (!sprite->IsLabel()) continue;
        const FloatingPlace& place = sprite->place;
        const IntPair tip = {origin.x + place.x, origin.y + place.y + drop};
        // The box is centred on the tip and ends there, so the remark hangs over its speaker.
        // Earlier remarks in the pool get their places first; one that finds none is skipped.
        if (painter.PlaceSign(place.floor,
                              {tip.x - RemarkWidth / 2, tip.y - RemarkHeight, RemarkWidth, RemarkHeight}))
            painter.sprites.AddSpriteCommand({.sheet = Sheet::Labels,
                                              .entry = sprite->label,
                                              .order = SignLayer + place.depth + AboveHead,
                                              .x = tip.x,
                                              .y = tip.y});
    }
}

void DrawFloatingSprites(FloatingSpritePool& pool, MapPainter& painter) {
    const IntPair origin = painter.GetOrigin();
    for (const FloatingSprite* sprite : pool.BuildVisible(origin, painter.GetSize())) {
        if (sprite->IsLabel()) continue;
        const FloatingPlace& place = sprite->place;
        if (!CanBeSeen(painter, *sprite)) continue;
        // From SignLayer upward the painter no longer asks about covering floors for single
        // tracks, which is why CanBeSeen has to be asked above.
        painter.PaintTracks(place.floor,
                            {.sheet = sprite->sheet,
                             .entry = sprite->clip,
                             .order = SignLayer + place.depth,
                             .x = origin.x + place.x + sprite->offsetX,
                             .y = origin.y + place.y + sprite->offsetY,
                             .time = sprite->GetTime()});
    }
}

void DrawTimedSprites(TimedSpriteAnimations& animations, MapPainter& painter) {
    const IntPair origin = painter.GetOrigin();
    for (const TimedSprite* sprite : animations.BuildVisible(origin, painter.GetSize()))
        painter.PaintTracks(sprite->floor,
                            {.sheet = sprite->sheet,
                             .entry = sprite->clip,
                             .order = sprite->layer,
                             .x = origin.x + sprite->x,
                             .y = origin.y + sprite->y,
                             .time = sprite->time});
}

void DrawIncomeLabels(const Income& income, MapPainter& painter) {
    const GameContext& context = painter.context;
    if (context.game[GameInt::EarningsHidden] == 1) return;
    for (const IncomeLabel& label : income.GetLabels()) {
        // A label stores coordinates, not a cell, so the cell is looked up anew and may be gone.
        // Labels of floors that aren't shown are passed over as well.
        const MapCell* cell = context.FirstMap().GetCell(label.floor, label.x, label.y);
        if (cell && context.shownFloors.IsFloorShown(label.floor)) DrawIncomeLabel(painter, label, *cell);
    }
}

void DrawGoodsBubbles(vorel::Graphics2D& g, const Notices& notices, IntPair origin) {
    for (const GoodsBubble& bubble : notices.GetGoodsBubbles()) DrawGoodsBubble(g, bubble, origin);
}

void DrawFlyingSprites(vorel::Graphics2D& g, const DrawList& list) {
    const IntPair viewSize = GetViewSize();
    for (const FlyingSprite& sprite : list.GetSprites()) {
        if (!sprite.IsInView(viewSize)) continue;
        // The guard lives for one turn of the loop, so the rotation of one sprite doesn't add to
        // that of the next.
        const vorel::DrawingGuard turned =
            g.PushTransform(vorel::Matrix3x3::Rotation(static_cast<float>(sprite.angle)));
        DrawPackEntryAtTime(g, sprite.x, sprite.y, sprite.sheet, sprite.sprite, sprite.age);
    }
}

}  // namespace game
