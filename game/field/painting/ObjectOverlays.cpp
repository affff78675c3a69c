/*
 * Queues the signs that stand over placed objects: bubbles, warnings, progress panels, timers,
 * faces and gate signs. Two of the entry points walk the painter's cells and build a short-lived
 * `Signs` for each anchor cell with an occupant, while the third does so for the selected object
 * alone. A sign either asks the painter for room and may be lifted to a free place, or keeps its
 * own place and is left out when that cannot be seen. All of them share the painter's queue and
 * its record of taken places, so the order of the calls matters.
 */
#include "game/field/painting/ObjectOverlays.h"

#include <algorithm>
#include <array>
#include <ranges>

#include "game/context/GameContext.h"
#include "game/context/Settings.h"
#include "game/context/progress/Calendar.h"
#include "game/context/progress/Levels.h"
#include "game/context/saving/Records.h"
#include "game/context/values/DigitText.h"
#include "game/data/goods/GoodsDefinition.h"
#include "game/data/ids/DigitFont.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/Mark.h"
#include "game/data/ids/ObjectId.h"
#include "game/data/ids/Pose.h"
#include "game/drawing/Panels.h"
#include "game/drawing/SpriteNumbers.h"
#include "game/drawing/Sprites.h"
#include "game/field/Camera.h"
#include "game/field/FieldScreen.h"
#include "game/field/editing/Editor.h"
#include "game/field/hud/SelectionPanel.h"
#include "game/field/painting/MapPainter.h"
#include "game/map/GridMap.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/simulation/passengers/Agent.h"
#include "library/device/pointer/LayoutOptionPool.h"
#include "library/foundation/maths/DegreeMath.h"
#include "library/foundation/maths/GridDirection.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"

namespace game {
namespace {

namespace Anchor = vorel::Anchor;
using vorel::IntPair;

// Taken off a sign's y, since y grows downwards: an object 2 deep has its signs 26 pixels higher.
constexpr int RisePerRow = 13;  // signs stand higher over deeper objects

// Goods that are at work blink as their time runs out
constexpr int SlowBlinkSeconds = 1800, FastBlinkSeconds = 600;

// The opening sign shows from 6:00 to 6:19, the closing sign as long as the hour is 0.
constexpr int OpeningHour = 6, OpeningSignMinutes = 20, ClosingHour = 0;

// The board holds 12 faces at most; further users are left out.
constexpr int FacesPerRow = 6, FaceRows = 2;
constexpr IntPair FaceSize = {14, 19};
// The margin goes around the faces, but below them the tail takes its place: one row is 4 + 19 + 7
// = 30 high.
constexpr int BoardMargin = 4, BoardTail = 7;
// Lower edge of the board, counted from the cell's origin, before it is lifted.
constexpr int BoardFoot = -25;
constexpr int TwoRowsTime = FacesPerRow;  // one time for each width before

// The time that selects the timer's picture. Goods of any other use get no timer sign.
std::optional<int> GetTimerTime(GoodsUse use) {
    switch (use) {
        case GoodsUse::Banner:
            return 0;
        case GoodsUse::AppealBoost:
            return 1;
        case GoodsUse::EndlessStock:
            return 2;
        default:
            return std::nullopt;
    }
}

// Stays true for some steps after a payout even with nothing pending, so the panel does not vanish
// at once.
bool IsPayingOut(const RatedMapObject& object) {
    return object.GetPendingIncome() > 0 ||
           object.GetTicksSincePayout() < RatedMapObject::PayoutAfterglowSteps;
}

/// The signs over one object. Their places count from the origin of its anchor cell.
class Signs {
public:
    // The cell must have an occupant, as it is dereferenced here. The fields are set in the order
    // of their declaration: `definition` needs `object`, and `rise` needs `definition`, so keep
    // that order.
    Signs(MapPainter& painter, const MapCell& anchor)
        : painter(painter),
          context(painter.context),
          anchor(anchor),
          object(*anchor.GetOccupant()),
          definition(object.GetDefinition()),
          origin(painter.GetCellOrigin(anchor)),
          key(anchor.GetDrawKey() + SignLayer),
          rise(RisePerRow * definition.depth),
          frames(painter.field.GetFrameCounter()) {}

    void DrawFinds() const;
    void DrawStatus() const;
    // Public because the selected object's panel is drawn without the rest of the status.
    void DrawProgressPanel() const;

private:
    // Turns a place counted from the cell into one in the picture, and an order within the cell
    // into a full draw key.
    SpritePlace At(Sheet sheet, int32_t entry, int32_t order, int x, int y) const {
        return {sheet, entry, key + order, origin.x + x, origin.y + y};
    }
    // Leaves `subject` unset; whoever draws a character fills it in afterwards.
    static SpriteCommand Sprite(const SpritePlace& place, int time = 0) {
        return {.sheet = place.sheet,
                .entry = place.entry,
                .order = place.order,
                .x = place.x,
                .y = place.y,
                .time = time};
    }
    void DrawMark(int32_t mark, int32_t order, int x, int y, int time = 0) const {
        painter.Paint(anchor.GetFloor(), Sprite(At(Sheet::Marks, mark, order, x, y), time));
    }
    /// Where the sign's upper edge comes to lie. Nothing: it is out of sight, or has no room.
    std::optional<int> PlaceSign(const vorel::IntRect& wanted) const;
    /// One of the round marks over the object's middle.
    void DrawRoundMark(int32_t mark, int32_t order, int y, int time = 0) const;

    void DrawCandidateBadge() const;
    void DrawAttendant() const;
    void DrawGoodsTimer() const;
    void DrawFoundGoodsBubble() const;
    void DrawWarnings() const;
    void DrawGateSign() const;
    void DrawFaces() const;
    const Agent* FindUser(int32_t id) const;

    MapPainter& painter;
    GameContext& context;
    const MapCell& anchor;
    const RatedMapObject& object;
    const ObjectDefinition& definition;
    const IntPair origin;
    // Includes `SignLayer`, so the orders added to it count among the signs and not among the
    // cell's objects.
    const int32_t key;
    const int rise;
    // Drives the bobbing, swinging and blinking. The attendant follows the editor's step counter
    // instead.
    const int32_t frames;
};

// Takes and returns places counted from the cell, so the result can go straight to `At`. The local
// `rise` is the painter's answer, not the field: wanted at -58 and lifted by 10, the sign's top is
// -68.
std::optional<int> Signs::PlaceSign(const vorel::IntRect& wanted) const {
    const vorel::IntRect box = {origin.x + wanted.x, origin.y + wanted.y, wanted.width, wanted.height};
    const std::optional<int> rise = painter.PlaceSign(anchor.GetFloor(), box, SignReach);
    return rise ? std::optional(wanted.y - *rise) : std::nullopt;
}

// `y` is the middle of the mark, while room is asked for by the upper edge. For y = -20 the box
// starts at -30; lifted by 4 it starts at -34, and the mark is drawn at -24.
void Signs::DrawRoundMark(int32_t mark, int32_t order, int y, int time) const {
    constexpr int Radius = 10;
    if (const std::optional<int> top = PlaceSign({30 - Radius, y - Radius, 2 * Radius, 2 * Radius}))
        DrawMark(mark, order, 30, *top + Radius, time);
}

void Signs::DrawFinds() const {
    if (object.IsToLet()) DrawCandidateBadge();
    if (object.GetFoundGoodsId() != RatedMapObject::NoGoods) DrawFoundGoodsBubble();
}

// The signs ask for room in this order. `StatusHidden` suppresses only the warnings and the
// progress panel.
void Signs::DrawStatus() const {
    const bool showsStatus = context.game[GameInt::StatusHidden] == 0;
    if (definition.id == ObjectId::StaffedShop && !object.IsTimerRunning() && !object.IsToLet())
        DrawAttendant();
    if (showsStatus) DrawWarnings();
    if (definition.HasFlag(ObjectFlag::HasRatings) && definition.HasFlag(ObjectFlag::HidesUsers)) DrawFaces();
    if (showsStatus && IsPayingOut(object)) DrawProgressPanel();
    if (object.GetAppliedGoods()) DrawGoodsTimer();
    if (definition.kind == ObjectKind::Gate) DrawGateSign();
}

// For depth 2 the top is -36, so the bubble bobs around -54 while the gauge stays still at -44.
// The badge is never lifted: if its bubble cannot be seen, the gauge is left out too.
void Signs::DrawCandidateBadge() const {
    const int top = -18 * definition.depth, y = top + Bob(frames) - 18;
    const vorel::IntRect bubble = {origin.x - 11, origin.y + y, 82, 21};
    if (!painter.CanBeSeen(anchor.GetFloor(), bubble)) return;
    // A negative countdown means there is no gauge to show.
    if (const int percent = object.GetCandidateCountdown(); percent >= 0)
        DrawSpriteGauge(painter.sprites,
                        At(Sheet::Marks, Mark::WorkBar, CellOrder::Object, 10, top - 8),
                        percent,
                        Fills::Rightward);
    // The gauge may stand alone; without a bubble no place is taken.
    if (object.CountCandidates() == 0) return;

    // Keeps signs that look for room later from covering the bubble.
    painter.signs.Take(bubble);
    const IntPair count = LanguageMatchesList() ? IntPair{37, y + 5} : IntPair{51, y + 4};
    painter.sprites.AddSpriteCommand(
        Sprite(At(Sheet::Interface, InterfacePicture::CandidateBubble, CellOrder::Object, -11, y)));
    DrawSpriteNumber(painter.sprites,
                     At(Sheet::Interface, DigitFont::Normal, CellOrder::Object + 1, count.x, count.y),
                     object.CountCandidates(),
                     Anchor::HCenter);
}

// Uses the cell's plain draw key without `SignLayer`, so the figure is sorted among the objects
// and not above them.
void Signs::DrawAttendant() const {
    const int x = anchor.GetRotation() == vorel::GridDirection::Down ? 70 : -10;
    // At least 1, because the step counter is divided by it.
    const int period = std::max(GetPackEntry(Sheet::Characters, Pose::Attend).GetPeriod(), 1);
    painter.PaintTracks(anchor.GetFloor(),
                        {.sheet = Sheet::Characters,
                         .entry = Pose::Attend,
                         .order = anchor.GetDrawKey() + CellOrder::Object + 1,
                         .x = origin.x + x,
                         .y = origin.y - 54,
                         .time = painter.field.editor.GetStepCounter() % period,
                         .subject = object.GetCharacterId()});
}

// Needs applied goods, which `DrawStatus` checks before the call.
void Signs::DrawGoodsTimer() const {
    const std::optional<int> time = GetTimerTime(object.GetAppliedGoods()->use);
    const int seconds = object.GetAppliedGoodsSeconds();
    // Steady above 1800 seconds, then changing every 5 frames, and every frame from 600 down. At
    // 1200 seconds, frames 5 to 9 show the sign and 10 to 14 hide it. While hidden it asks for no
    // room.
    const bool isOn =
        seconds > SlowBlinkSeconds || (seconds > FastBlinkSeconds ? frames / 5 : frames) % 2 == 1;
    if (time && isOn) DrawRoundMark(Mark::GoodsTimer, CellOrder::Sign, Bob(frames) - 7 - rise, *time);
}

void Signs::DrawProgressPanel() const {
    // The taller panel has room for the pending income below the bar.
    const int height = object.GetPendingIncome() > 0 ? 23 : 15;
    // An object 2 deep that hides its users wants its panel at -26 - 45 = -71.
    const int wanted = -rise - (definition.HasFlag(ObjectFlag::HidesUsers) ? 45 : 32);
    const std::optional<int> top = PlaceSign({10, wanted, 46, height});
    if (!top) return;
    const int y = *top;

    // Gives 994, 996 and 997: one order stays free between the bar and the icon, and the digits
    // lie in front of both.
    constexpr int32_t Bar = CellOrder::Sign + 1, Icon = Bar + 2, Digits = Icon + 1;
    const IncomeKind kind = object.GetMode();
    SpriteQueue& sprites = painter.sprites;
    DrawSpriteGauge(sprites,
                    At(Sheet::Marks, Mark::ProgressBar, Bar, 10, y),
                    object.GetProgressPercent(),
                    Fills::Rightward);
    DrawMark(Mark::IncomeIcon, Icon, 13, y + 1, static_cast<int>(kind));

    // Once the points reach the level's threshold, a mark takes the place of the grade.
    if (kind == IncomeKind::Points && context.levels.GetPoints() >= context.levels.LevelThreshold())
        DrawMark(Mark::PointsFull, Digits, 28, y + 1);
    else
        DrawSpriteNumber(sprites,
                         At(Sheet::Interface, DigitFont::Dark, Digits, 54, y + 4),
                         kind == IncomeKind::Discovery ? 0 : object.GetGrade(),
                         Anchor::Right);
    if (object.GetPendingIncome() > 0)
        DrawSpriteNumber(sprites,
                         At(Sheet::Interface, DigitFont::Count, Digits, 54, y + 15),
                         DigitText(u"+", object.GetPendingIncome()).View(),
                         Anchor::Right);
}

void Signs::DrawFoundGoodsBubble() const {
    // 6 degrees a frame make one full swing in 60 frames, up to 6 pixels either way.
    const float swing = vorel::DegreeMath::Sin(static_cast<float>(frames % 60 * 6));
    const int y = static_cast<int>(6 * swing) - 7 - rise;
    // This one box is tested, taken and made touchable, so the touch area follows the swinging
    // bubble.
    const vorel::IntRect bubble = {origin.x + 14, origin.y + y - 16, 32, 32};
    if (!painter.CanBeSeen(anchor.GetFloor(), bubble)) return;
    if (!context.settings.IsLightingOff()) DrawMark(Mark::FindGlow, CellOrder::Topmost - 1, 30, y);
    DrawMark(Mark::FindBubble, CellOrder::Topmost, 30, y);
    painter.signs.Take(bubble);
    // The cell's floor and position travel in the options, which tells the bubbles of different
    // objects apart.
    painter.QueueWidget(
        RegionType::Choice,
        bubble,
        RegionGroup::FoundGoods,
        vorel::LayoutOptionPool::GetForObject({anchor.GetFloor(), anchor.GetX(), anchor.GetY()}));
}

void Signs::DrawWarnings() const {
    int y = 5 + Bob(frames) - rise;
    if (object.HasFlag(ObjectFault::WrongFloor)) {
        DrawRoundMark(Mark::WrongFloor, CellOrder::Topmost, y, static_cast<int>(definition.floorNeed));
        // One mark's height, so that the second warning wants its place directly above the first:
        // with depth 1 and no bobbing, -8 and then -28.
        y -= 20;
    }
    if (object.HasFlag(ObjectFault::FrontBlocked)) DrawRoundMark(Mark::NoAccess, CellOrder::Topmost, y);
}

void Signs::DrawGateSign() const {
    const int hour = context.calendar.CurrentHour();
    const bool hasJustOpened = hour == OpeningHour && context.calendar.CurrentMinute() < OpeningSignMinutes;
    if (!hasJustOpened && hour != ClosingHour) return;

    const int32_t sign = hasJustOpened ? Mark::GatesOpen : Mark::GatesClosed;
    const int period = std::max(GetPackEntry(Sheet::Marks, sign).GetPeriod(), 1);
    // The sign has a fixed place: it is shown there or not at all, and takes no room from others.
    if (painter.CanBeSeen(anchor.GetFloor(), {origin.x + 5, origin.y - 15, 50, 24}))
        DrawMark(sign, CellOrder::Topmost, 5, -15, frames % period);
}

/// A user holds a place in the queue of the anchor cell, so the whole crowd need not be searched.
const Agent* Signs::FindUser(int32_t id) const {
    // An id that is not in this queue gives null, and `DrawFaces` passes over that user.
    const std::span<Agent* const> reservers = anchor.GetReservers();
    const auto found = std::ranges::find(reservers, id, &Agent::GetId);
    return found == reservers.end() ? nullptr : *found;
}

void Signs::DrawFaces() const {
    // Not initialised; only the first `count` entries are filled and read.
    std::array<int32_t, FacesPerRow * FaceRows> faces;  // types of characters
    int count = 0;
    for (const int32_t id : object.GetUserSlots()) {
        const Agent* user = id == RatedMapObject::NoUser ? nullptr : FindUser(id);
        if (!user || !user->HasFlag(AgentFlag::HiddenInside)) continue;
        faces[static_cast<size_t>(count++)] = user->GetTypeIndex();
        // Stops before a further user would be written past the end.
        if (count == std::ssize(faces)) break;
    }
    if (count == 0) return;

    // Eight users give 6 columns and 2 rows, so a board of 92 by 49 that wants its top at -25 - 49
    // = -74.
    const int columns = std::min(count, FacesPerRow), rows = count > FacesPerRow ? 2 : 1;
    const IntPair size = {columns * FaceSize.x + 2 * BoardMargin,
                          rows * FaceSize.y + BoardMargin + BoardTail};
    const int left = HalfCellWidth - size.x / 2;
    const std::optional<int> top = PlaceSign({left, BoardFoot - size.y, size.x, size.y});
    if (!top) return;

    constexpr int32_t Board = CellOrder::Sign + 2;
    // The board is placed by its lower edge. Three faces in one row use time 2, and two rows use
    // time 6.
    DrawMark(Mark::FaceBoard, Board, HalfCellWidth, *top + size.y, rows == 1 ? columns - 1 : TwoRowsTime);
    for (int i = 0; i < count; ++i) {
        // Fills row by row: the face with index 7 goes to column 1 of row 1, 14 pixels right of
        // and 19 below the first.
        SpriteCommand face = Sprite(At(Sheet::Characters,
                                       Pose::Face,
                                       Board + 1,
                                       left + BoardMargin + i % FacesPerRow * FaceSize.x,
                                       *top + BoardMargin + i / FacesPerRow * FaceSize.y));
        face.subject = faces[static_cast<size_t>(i)];
        painter.Paint(anchor.GetFloor(), face);
    }
}

/// From the front to the back: there a sign has room to rise.
void DrawSigns(MapPainter& painter, void (Signs::*draw)() const) {
    // Parts of a footprint other than the anchor are skipped, so an object over several cells gets
    // its signs once.
    for (const CellPass pass : {CellPass::EachFrame, CellPass::Kept})
        for (const MapCell* cell : std::views::reverse(painter.GetCells(pass)))
            if (cell->GetOccupant() && !cell->IsFootprintPart()) (Signs(painter, *cell).*draw)();
}

}  // namespace

void DrawFinds(MapPainter& painter) {
    DrawSigns(painter, &Signs::DrawFinds);
}

void DrawCellOverlays(MapPainter& painter) {
    DrawSigns(painter, &Signs::DrawStatus);
}

// Shows the panel while nothing is being paid out, as long as the cursor is shown and the object
// has an income mode.
void DrawSelectedProgress(MapPainter& painter) {
    const MapCell* cell = painter.field.selection.GetSelectedCell();
    if (!cell || !cell->GetOccupant() || !painter.field.camera.IsCursorShown()) return;

    const RatedMapObject& object = *cell->GetOccupant();
    // `DrawStatus` handles objects that are paying out, so their panel is not drawn twice. The
    // selected cell may be any part of the object, hence the step to its anchor.
    if (!IsPayingOut(object) && object.GetMode() != IncomeKind::None)
        Signs(painter, cell->GetAnchorCell()).DrawProgressPanel();
}

}  // namespace game
