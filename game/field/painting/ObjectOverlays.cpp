#include "game/field/painting/ObjectOverlays.h"

#include <algorithm>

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
#include "game/simulation/Agent.h"
#include "game/simulation/RatedMapObject.h"
#include "library/device/pointer/LayoutOptionPool.h"
#include "library/foundation/maths/DegreeMath.h"
#include "library/foundation/maths/GridDirection.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"

namespace game {
namespace {

namespace Anchor = vorel::Anchor;
using vorel::IntPair;

constexpr int RisePerRow = 13;  // signs stand higher over deeper objects

// Goods that are at work blink as their time runs out
constexpr int SlowBlinkSeconds = 1800, FastBlinkSeconds = 600;

constexpr int OpeningHour = 6, OpeningSignMinutes = 20, ClosingHour = 0;

constexpr int FacesPerRow = 6, FacesOfSmallBoard = 4;
enum BoardTime : int { SmallBoard, LargeBoard, BehindFace };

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

bool IsPayingOut(const RatedMapObject& object) {
    return object.GetPendingIncome() > 0 ||
           object.GetTicksSincePayout() < RatedMapObject::PayoutAfterglowSteps;
}

/// The signs over one object. Their places count from the origin of its anchor cell.
class Signs {
public:
    Signs(MapPainter& painter, const MapCell& anchor)
        : painter(painter),
          context(painter.context),
          anchor(anchor),
          object(*anchor.GetOccupant()),
          definition(object.GetDefinition()),
          origin(painter.GetCellOrigin(anchor)),
          key(anchor.GetDrawKey()),
          rise(RisePerRow * definition.depth),
          frames(painter.field.GetFrameCounter()) {}

    void DrawAll() const;
    void DrawProgressPanel() const;

private:
    SpritePlace At(Sheet sheet, int32_t entry, int32_t order, int x, int y) const {
        return {sheet, entry, key + order, origin.x + x, origin.y + y};
    }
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
    const int32_t key;
    const int rise;
    const int32_t frames;
};

void Signs::DrawAll() const {
    const bool showsStatus = context.game[GameInt::StatusHidden] == 0;
    if (object.IsToLet())
        DrawCandidateBadge();
    else if (definition.id == ObjectId::StaffedShop && !object.IsTimerRunning())
        DrawAttendant();
    if (object.GetAppliedGoods()) DrawGoodsTimer();
    if (showsStatus && IsPayingOut(object)) DrawProgressPanel();
    if (object.GetFoundGoodsId() != RatedMapObject::NoGoods) DrawFoundGoodsBubble();
    if (showsStatus) DrawWarnings();
    if (definition.kind == ObjectKind::Gate) DrawGateSign();
    if (definition.HasFlag(ObjectFlag::HasRatings) && definition.HasFlag(ObjectFlag::HidesUsers)) DrawFaces();
}

void Signs::DrawCandidateBadge() const {
    const int top = -18 * definition.depth;
    if (const int percent = object.GetCandidateCountdown(); percent >= 0)
        DrawSpriteGauge(painter.sprites,
                        At(Sheet::Marks, Mark::WorkBar, CellOrder::Object, 10, top - 8),
                        percent,
                        Fills::Rightward);
    if (object.CountCandidates() == 0) return;

    const int y = top + Bob(frames) - 18;
    const IntPair count = LanguageMatchesList() ? IntPair{37, y + 5} : IntPair{51, y + 4};
    painter.sprites.AddSpriteCommand(
        Sprite(At(Sheet::Interface, InterfacePicture::CandidateBubble, CellOrder::Object, -11, y)));
    DrawSpriteNumber(painter.sprites,
                     At(Sheet::Interface, DigitFont::Normal, CellOrder::Object + 1, count.x, count.y),
                     object.CountCandidates(),
                     Anchor::HCenter);
}

void Signs::DrawAttendant() const {
    const int x = anchor.GetRotation() == vorel::GridDirection::Down ? 70 : -10;
    const int period = std::max(GetPackEntry(Sheet::Characters, Pose::Attend).GetPeriod(), 1);
    SpriteCommand attendant = Sprite(At(Sheet::Characters, Pose::Attend, CellOrder::Object + 1, x, -54),
                                     painter.field.editor.GetStepCounter() % period);
    attendant.subject = object.GetCharacterId();
    painter.PaintTracks(anchor.GetFloor(), attendant);
}

void Signs::DrawGoodsTimer() const {
    const std::optional<int> time = GetTimerTime(object.GetAppliedGoods()->use);
    const int seconds = object.GetAppliedGoodsSeconds();
    const bool isOn =
        seconds > SlowBlinkSeconds || (seconds > FastBlinkSeconds ? frames / 5 : frames) % 2 == 1;
    if (time && isOn) DrawMark(Mark::GoodsTimer, CellOrder::Sign, 30, Bob(frames) - 7 - rise, *time);
}

void Signs::DrawProgressPanel() const {
    const int y = -rise - (definition.HasFlag(ObjectFlag::HidesUsers) ? 45 : 32);
    if (!painter.CanBeSeen(anchor.GetFloor(), {origin.x + 10, origin.y + y, 46, 22})) return;

    constexpr int32_t Bar = CellOrder::Sign + 1, Icon = Bar + 2, Digits = Icon + 1;
    const IncomeKind kind = object.GetMode();
    SpriteQueue& sprites = painter.sprites;
    DrawSpriteGauge(sprites,
                    At(Sheet::Marks, Mark::ProgressBar, Bar, 10, y),
                    object.GetProgressPercent(),
                    Fills::Rightward);
    DrawMark(Mark::IncomeIcon, Icon, 13, y + 1, static_cast<int>(kind));

    if (kind == IncomeKind::Points && context.levels.GetPoints() >= context.levels.LevelThreshold())
        DrawMark(Mark::PointsFull, Digits, 28, y + 1);
    else
        DrawSpriteNumber(sprites,
                         At(Sheet::Interface, DigitFont::Dark, Digits, 54, y + 4),
                         kind == IncomeKind::Discovery ? 0 : object.GetGrade(),
                         Anchor::Right);
    if (object.GetPendingIncome() > 0)
        DrawSpriteNumber(sprites,
                         At(Sheet::Interface, DigitFont::Count, Digits, 54, y + 14),
                         DigitText(u"+", object.GetPendingIncome()).View(),
                         Anchor::Right);
}

void Signs::DrawFoundGoodsBubble() const {
    const float swing = vorel::DegreeMath::Sin(static_cast<float>(frames % 60 * 6));
    const int y = static_cast<int>(6 * swing) - 7 - rise;
    if (!context.settings.IsLightingOff()) DrawMark(Mark::FindGlow, CellOrder::Topmost - 1, 30, y);
    DrawMark(Mark::FindBubble, CellOrder::Topmost, 30, y);
    const vorel::IntRect bubble = {origin.x + 14, origin.y + y - 16, 32, 32};
    if (!painter.CanBeSeen(anchor.GetFloor(), bubble)) return;
    painter.QueueWidget(
        RegionType::Choice,
        bubble,
        RegionGroup::FoundGoods,
        vorel::LayoutOptionPool::GetForObject({anchor.GetFloor(), anchor.GetX(), anchor.GetY()}));
}

void Signs::DrawWarnings() const {
    int y = 5 + Bob(frames) - rise;
    if (object.HasFlag(ObjectFault::WrongFloor)) {
        DrawMark(Mark::WrongFloor, CellOrder::Topmost, 30, y, static_cast<int>(definition.floorNeed));
        y -= 20;
    }
    if (object.HasFlag(ObjectFault::FrontBlocked)) DrawMark(Mark::NoAccess, CellOrder::Topmost, 30, y);
}

void Signs::DrawGateSign() const {
    const int hour = context.calendar.CurrentHour();
    const bool hasJustOpened = hour == OpeningHour && context.calendar.CurrentMinute() < OpeningSignMinutes;
    if (!hasJustOpened && hour != ClosingHour) return;

    const int32_t sign = hasJustOpened ? Mark::GatesOpen : Mark::GatesClosed;
    const int period = std::max(GetPackEntry(Sheet::Marks, sign).GetPeriod(), 1);
    DrawMark(sign, CellOrder::Topmost, 5, -15, frames % period);
}

/// A user holds a place in the queue of the anchor cell, so the whole crowd need not be searched.
const Agent* Signs::FindUser(int32_t id) const {
    const std::span<Agent* const> reservers = anchor.GetReservers();
    const auto found = std::ranges::find(reservers, id, &Agent::GetId);
    return found == reservers.end() ? nullptr : *found;
}

void Signs::DrawFaces() const {
    const bool isLarge = definition.GetUserSlotCount() > FacesOfSmallBoard;
    const IntPair first = isLarge ? IntPair{-13, -73} : IntPair{4, -50};
    constexpr int32_t Board = CellOrder::Sign + 2;
    int count = 0;
    for (const int32_t id : object.GetUserSlots()) {
        const Agent* user = id == RatedMapObject::NoUser ? nullptr : FindUser(id);
        if (!user || !user->HasFlag(AgentFlag::HiddenInside)) continue;

        const IntPair place = first + IntPair{14 * (count % FacesPerRow), 19 * (count / FacesPerRow)};
        SpriteCommand face = Sprite(At(Sheet::Characters, Pose::Face, Board + 1, place.x, place.y));
        face.subject = user->GetTypeIndex();
        painter.Paint(anchor.GetFloor(), face);
        DrawMark(Mark::FaceBoard, Board, place.x, place.y, BehindFace);
        ++count;
    }
    if (count > 0) DrawMark(Mark::FaceBoard, Board, 0, 0, isLarge ? LargeBoard : SmallBoard);
}

}  // namespace

void DrawCellOverlays(MapPainter& painter) {
    for (const CellPass pass : {CellPass::EachFrame, CellPass::Kept})
        for (const MapCell* cell : painter.GetCells(pass))
            if (cell->GetOccupant() && !cell->IsFootprintPart()) Signs(painter, *cell).DrawAll();
}

void DrawSelectedProgress(MapPainter& painter) {
    const MapCell* cell = painter.field.selection.GetSelectedCell();
    if (!cell || !cell->GetOccupant() || !painter.field.camera.IsCursorShown()) return;

    const RatedMapObject& object = *cell->GetOccupant();
    if (!IsPayingOut(object) && object.GetMode() != IncomeKind::None)
        Signs(painter, cell->GetAnchorCell()).DrawProgressPanel();
}

}  // namespace game
