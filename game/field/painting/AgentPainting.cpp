/*
 * Queues the pictures of waiting lift cars and of passengers, with the signs over their heads, in
 * the painter's sprite queue. Nothing is drawn at once: the order given to a command settles later
 * what lies in front. DrawPassengers filters by flags, view and covering floors before it hands a
 * figure to DrawPassenger, which picks the signs. IsOnPadlock repeats the same conditions for a
 * touch, so that a padlock can be pressed only where one would be shown.
 */
#include "game/field/painting/AgentPainting.h"

#include "game/context/GameContext.h"
#include "game/context/Settings.h"
#include "game/context/progress/Crew.h"
#include "game/context/values/DigitText.h"
#include "game/data/characters/CharacterDefinition.h"
#include "game/data/ids/DigitFont.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/Mark.h"
#include "game/data/station/ObjectDefinition.h"
#include "game/drawing/Panels.h"
#include "game/drawing/SpriteNumbers.h"
#include "game/field/FieldScreen.h"
#include "game/field/painting/MapPainter.h"
#include "game/field/painting/Sky.h"
#include "game/map/GridMap.h"
#include "game/map/cells/ShownFloors.h"
#include "game/map/routes/FloorLinks.h"
#include "game/simulation/facilities/Elevator.h"
#include "game/simulation/passengers/Agent.h"
#include "library/foundation/program/GameConfig.h"

namespace game {
namespace {

using vorel::IntPair;

constexpr int LiftCarTrack = 1;

/// From the feet: a figure with the signs over it.
constexpr vorel::IntRect FigureBox = {-16, -50, 32, 58};
// Also from the feet. DrawPadlock and IsOnPadlock share it, so moving the picture moves its touch
// area too.
constexpr vorel::IntRect PadlockBox = {-6, -44, 12, 14};

// ServiceGuest overrules NotDrawn, but not HiddenInside, which is therefore asked first.
bool IsDrawn(const Agent& agent) {
    if (agent.HasFlag(AgentFlag::HiddenInside)) return false;
    if (agent.HasFlag(AgentFlag::NotDrawn) && !agent.HasFlag(AgentFlag::ServiceGuest)) return false;
    return agent.IsInSight();
}

// No tint for a figure under a roof or on no cell at all: the light of the sky reaches only cells
// that lie open to it.
std::optional<vorel::ColorArgb> GetTint(const MapPainter& painter, const Agent& agent) {
    const MapCell* cell = agent.FindCellUnder();
    if (!cell || !cell->IsUnderSky()) return std::nullopt;
    return painter.field.sky.GetLightOnFigures();
}

/// The rosette that fills as the passenger grows content.
void DrawEarnings(MapPainter& painter, const Agent& agent, IntPair feet) {
    // Centred over the feet: 12 wide from x - 6. Signs add the agent's depth to SignLayer, so
    // those of nearer passengers lie over those of farther ones.
    const SpritePlace rosette = {Sheet::Interface,
                                 InterfacePicture::Goodwill,
                                 SignLayer + agent.GetDepth() + 10,
                                 feet.x - 6,
                                 feet.y - 39};
    // Without a free place the sign is left out for this frame, and the figure stands without it.
    if (!painter.PlaceSign(agent.GetFloor(), {rosette.x, rosette.y, 12, 12})) return;
    // At the full mark the picture at time 1 takes the place of both the gauge and the percentage.
    if (agent.IsEarnedFull())
        return painter.PaintTracks(agent.GetFloor(),
                                   {.sheet = rosette.sheet,
                                    .entry = rosette.entry,
                                    .order = rosette.order,
                                    .x = rosette.x,
                                    .y = rosette.y,
                                    .time = 1});

    // The figures go two orders above the rosette, which leaves the order between them to the
    // gauge.
    DrawSpriteGauge(painter.sprites, rosette, agent.EarnedPercent(), Fills::Upward);
    DrawSpriteNumber(painter.sprites,
                     {Sheet::Interface, DigitFont::Count, rosette.order + 2, rosette.x, rosette.y - 3},
                     DigitText({}, agent.EarnedPercent(), u"%").View(),
                     vorel::Anchor::HCenter);
}

// A passenger with pending gains shows the rosette instead, so the padlock waits until those are
// gone. It is for the regulars in the crew's slots whose type is still held back by its level
// gate.
bool WearsPadlock(const GameContext& context, const Agent& agent) {
    return !agent.HasPendingGains() && context.crew.SlotsContain(agent.GetTypeIndex()) &&
           agent.GetTypeDefinition().IsLevelGateClosed();
}

void DrawPadlock(MapPainter& painter, const Agent& agent, IntPair feet) {
    const IntPair place = feet + IntPair{PadlockBox.x, PadlockBox.y};
    if (!painter.PlaceSign(agent.GetFloor(), {place.x, place.y, PadlockBox.width, PadlockBox.height})) return;
    // The place was claimed for the resting picture; the bobbing is added afterwards, so the
    // claimed box doesn't shift from frame to frame.
    const int bob = Bob(painter.field.GetFrameCounter());
    painter.sprites.AddSpriteCommand({.sheet = Sheet::Interface,
                                      .entry = InterfacePicture::Lock,
                                      .order = SignLayer + agent.GetDepth() + 10,
                                      .x = place.x,
                                      .y = place.y + bob});
}

void DrawPassenger(MapPainter& painter, const Agent& agent, IntPair feet, bool isLit) {
    const int32_t depth = agent.GetDepth();
    const auto drawMark = [&](int32_t mark, int32_t order, int height, int time) {
        painter.sprites.AddSpriteCommand({.sheet = Sheet::Marks,
                                          .entry = mark,
                                          .order = order,
                                          .x = feet.x,
                                          .y = feet.y - height,
                                          .time = time});
    };

    // The figure starts at depth + 1 because the ring of a regular lies at depth, beneath its
    // feet. Further tracks of the pose follow at rising orders.
    painter.PaintTracks(agent.GetFloor(),
                        {.sheet = Sheet::Characters,
                         .entry = agent.GetPose(),
                         .order = depth + 1,
                         .x = feet.x,
                         .y = feet.y,
                         .time = agent.GetFrame(),
                         .blend = SpriteBlend::Translucent(agent.GetAlpha()),
                         .tint = isLit ? GetTint(painter, agent) : std::nullopt,
                         .subject = agent.GetTypeIndex()});
    const bool isRegular = painter.context.crew.SlotsContain(agent.GetTypeIndex());
    // The ring's time is the display category, so each category has its own frame. With lighting
    // off there is no ring.
    if (isLit && isRegular)
        drawMark(Mark::WantedRing, depth, 0, static_cast<int>(agent.GetDisplayCategory()));
    // One sign at most: rosette and padlock hang at nearly the same height and would cover each
    // other.
    if (agent.HasPendingGains())
        DrawEarnings(painter, agent, feet);
    else if (WearsPadlock(painter.context, agent))
        DrawPadlock(painter, agent, feet);
    if (agent.IsGuestToWin()) drawMark(Mark::GuestStar, SignLayer + depth + 1, 37, 0);
    if (vorel::GameConfig::DevelopmentMode && painter.showsAgentNumbers)
        DrawSpriteNumber(painter.sprites,
                         {Sheet::Interface, DigitFont::Count, SignLayer + depth, feet.x, feet.y},
                         agent.GetSpent(),
                         vorel::Anchor::HCenter);
}

}  // namespace

// Handles the cars that stand at a floor. A lift that is travelling is passed over here, as is one
// whose current floor isn't shown.
void DrawLiftCars(MapPainter& painter) {
    const GridMap& map = painter.context.FirstMap();
    for (const vorel::Ref<Elevator>& lift : map.links.GetElevators()) {
        const int floor = lift->GetCurrentFloor();
        if (lift->GetState() == Elevator::State::Travelling ||
            !painter.context.shownFloors.IsFloorShown(floor))
            continue;
        const MapCell* shaft = map.GetCell(floor, lift->GetShaftX(), lift->GetShaftY());
        // The shaft may be missing on that floor, and while its occupant's timer runs no car is
        // queued.
        if (!shaft || shaft->IsOccupantTimerRunning()) continue;

        const IntPair place = painter.GetOrigin() + IsoScreenPoint(shaft->GetX(), shaft->GetY());
        // The car is a track of the shaft's own animation, one order above the object, so it
        // appears inside the shaft. CarHeight lifts the picture without changing the order.
        painter.Paint(floor,
                      {.sheet = Sheet::Objects,
                       .entry = shaft->CellDefinition().animationIndex,
                       .order = shaft->GetDrawKey() + CellOrder::Object + 1,
                       .x = place.x,
                       .y = place.y - lift->CarHeight(),
                       .time = shaft->GetRotation(),
                       .track = LiftCarTrack});
    }
}

void DrawPassengers(MapPainter& painter) {
    const bool isLit = !painter.context.settings.IsLightingOff();
    for (const vorel::Ref<Agent>& agent : painter.context.FirstMap().GetAgents()) {
        // These tests run from flags to view to covering floors. An agent out of view leaves the
        // loop before its depth is updated and keeps the old one until it returns.
        if (!IsDrawn(*agent)) continue;
        const IntPair feet = painter.GetOrigin() + agent->GetFeet();
        const vorel::IntRect box = {
            feet.x + FigureBox.x, feet.y + FigureBox.y, FigureBox.width, FigureBox.height};
        if (!painter.IsInView(box)) continue;

        agent->UpdateDepth();  // also of one who is hidden: their remarks go by it
        if (painter.CanBeSeen(agent->GetFloor(), box)) DrawPassenger(painter, *agent, feet, isLit);
    }
}

// The point is in map pixels, without the painter's origin, as GetFeet is. Taking off the feet and
// the corner of the box gives a place within the padlock: a point 37 above the feet becomes (6,
// 7). With the slack, the area that counts is 20 by 22, from (-4, -4).
bool IsOnPadlock(const GameContext& context, const Agent& agent, IntPair mapPoint) {
    constexpr int Slack = 4;  // it is small, and bobs
    const IntPair place = mapPoint - agent.GetFeet() - IntPair{PadlockBox.x, PadlockBox.y};
    return IsDrawn(agent) && WearsPadlock(context, agent) &&
           vorel::IntRect{-Slack, -Slack, PadlockBox.width + 2 * Slack, PadlockBox.height + 2 * Slack}
               .Contains(place.x, place.y);
}

}  // namespace game
