/*
 * Turns trains into sprite commands for the map's queue. For each train on a shown floor,
 * `DrawTrains` first updates the depths of its cars, then queues each car as a stack of layers,
 * and at last a label with the number of passengers and the load. The label starts near the middle
 * of the train and is pushed clear of the lower edge, the side panel and the clock, in that order,
 * before it asks for room among the other signs. The list for developers is drawn directly, past
 * the queue.
 */
#include "game/field/painting/TrainPainting.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/Settings.h"
#include "game/context/progress/Calendar.h"
#include "game/context/saving/Records.h"
#include "game/context/values/DigitText.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/CarPicture.h"
#include "game/data/ids/DigitFont.h"
#include "game/data/ids/Mark.h"
#include "game/data/trains/CarTypeDefinition.h"
#include "game/drawing/SpriteNumbers.h"
#include "game/drawing/TextDrawing.h"
#include "game/field/Camera.h"
#include "game/field/FieldScreen.h"
#include "game/field/editing/Editor.h"
#include "game/field/hud/HudLayout.h"
#include "game/field/hud/HudPanels.h"
#include "game/field/hud/SidePanel.h"
#include "game/field/painting/MapPainter.h"
#include "game/field/painting/Sky.h"
#include "game/map/GridMap.h"
#include "game/map/cells/ShownFloors.h"
#include "game/simulation/trains/Train.h"
#include "game/simulation/trains/TrainFleet.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/values/ScopedValue.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {
namespace {

using vorel::IntPair;

// The track of the `RoofGear` animation that is drawn; commands use track 0 unless told otherwise.
constexpr int RoofGearTrack = 1;
constexpr int CarsPerRoofGear = 3;
constexpr float LargestLabelZoom = 100;  // larger, it would hide the doors
// A train in front of its platform has its doors behind it: then the label hangs low on its near side
constexpr int HeightOverRoof = 102, HeightOnSide = 34;
// Leaves out the lowest 6 of the 31 rows the label reserves, for a label that hangs on the train's
// side.
constexpr vorel::IntRect PlateWithoutTip = {0, 0, 80, 25};
constexpr int MostRise = 80;  // from the train's side to its roof, and a little more

struct Lighting {
    std::optional<vorel::ColorArgb> tint;
    int windows = 0;  // how bright, up to 255
};

// With lighting off there is neither tint nor lit windows. A basement has no sky, so its windows
// are fully lit and nothing is tinted. Elsewhere the sky gives the tint, and the windows brighten
// with the night, but only at lamp time.
Lighting GetLighting(const MapPainter& painter, const Train& train) {
    const GameContext& context = painter.context;
    if (context.settings.IsLightingOff()) return {};
    if (context.FirstMap().IsBasementIndex(train.GetFloor())) return {std::nullopt, 255};
    const Sky& sky = painter.field.sky;
    return {sky.GetLightOnFigures(), context.calendar.IsLampTime() ? sky.GetNightAlpha() : 0};
}

/// The animations of the doors, and of the windows meanwhile.
struct Doors {
    // First entries of a run: the car's frame is added to them.
    int32_t doors, windows;
};

/// Only a train behind its platform shows the side on which they open.
std::optional<Doors> GetMovingDoors(const Train& train) {
    if (train.GetDirection() != TrainDirection::UpLeft) return std::nullopt;
    switch (train.GetState()) {
        // All three keep to the opening animation; the train's door step tells how far it has
        // come.
        case Train::State::DoorsOpening:
        case Train::State::Exchanging:
        case Train::State::DoorsOpen:
            return Doors{CarPicture::DoorsOpening, CarPicture::LitOpening};
        case Train::State::DoorsClosing:
            return Doors{CarPicture::DoorsClosing, CarPicture::LitClosing};
        default:
            return std::nullopt;
    }
}

// A single car has the gear itself. In a longer train it is the second of every three cars, but
// not the last car: of 8 cars, 1 and 4 have it, while 7 is the last.
bool HasRoofGear(int index, int count) {
    return count == 1 || (index < count - 1 && index % CarsPerRoofGear == 1);
}

void DrawCar(MapPainter& painter, const Train& train, const TrainCar& car, const Lighting& lighting) {
    const IntPair place = painter.GetOrigin() + car.GetPoint() - IntPair{0, train.FloorOffset()};
    const int frame = car.GetFrame();
    // All layers of a car share its place, opacity and tint. `order` counts from the car's depth:
    // 0 body, 1 doors, 2 roof gear, 3 lit windows.
    const auto layer = [&](int32_t entry, int32_t order, int time) {
        return SpriteCommand{.sheet = Sheet::Trains,
                             .entry = entry,
                             .order = car.GetDepth() + order,
                             .x = place.x,
                             .y = place.y,
                             .time = time,
                             .blend = SpriteBlend::Translucent(car.GetAlpha()),
                             .tint = lighting.tint,
                             .subject = car.GetDefinition().id};
    };
    const int floor = train.GetFloor();
    const std::optional<Doors> doors = GetMovingDoors(train);

    painter.Paint(floor, layer(car.GetDefinition().bodyAnimation, 0, frame));
    // The time is taken up by the door step here, so the car's frame selects the entry instead.
    if (doors) painter.Paint(floor, layer(doors->doors + frame, 1, train.GetDoorStep()));
    if (HasRoofGear(car.GetIndex(), train.GetCarCount())) {
        // The time varies the gear along the train: cars 1, 4, 7 and 10 get 0, 1, 2 and 0.
        SpriteCommand gear = layer(CarPicture::RoofGear, 2, car.GetIndex() / CarsPerRoofGear % 3);
        gear.track = RoofGearTrack;
        painter.Paint(floor, gear);
    }
    if (lighting.windows == 0 || car.GetDefinition().litImage < 0) return;

    SpriteCommand windows =
        doors ? layer(doors->windows + frame, 3, train.GetDoorStep()) : layer(CarPicture::Lit, 3, frame);
    windows.isLit = true;
    // The tint is for surfaces under the sky's light; lit windows must not be darkened by it.
    windows.tint.reset();
    // The lower value wins, so that the lights fade with the car: windows at 200 on a car at 120
    // are drawn at 120.
    windows.blend = SpriteBlend::Translucent(std::min(lighting.windows, car.GetAlpha()));
    painter.Paint(floor, windows);
}

/// Before all that stands on the train's floor.
int32_t GetFrontOrder(const GridMap& map, int floor) {
    // The cell at the far end of both axes stands for the whole floor, which must therefore have
    // at least one cell.
    const MapCell& last = *map.GetCell(floor, map.GetFloorWidth(floor) - 1, map.GetFloorHeight(floor) - 1);
    return last.GetDrawKey() + CellOrder::Topmost;
}

/// How far the plate reaches beneath what the lower edge leaves free.
int GetDepthInLowerEdge(const MapPainter& painter, const vorel::IntRect& plate) {
    // Measured in view pixels, since the edge belongs to the screen, then turned back into map
    // pixels. The zoom is in percent, and the 1 makes up for the division: 30 view pixels at zoom
    // 200 give 16. A plate that is clear gives 0.
    const Camera& camera = painter.field.camera;
    const vorel::IntRect seen = camera.PictureToView(plate);
    const int depth = seen.Bottom() - GetTopOfLowerEdge(painter.field, seen.x, seen.Right());
    return depth > 0 ? depth * 100 / camera.GetZoom() + 1 : 0;
}

/// Takes the plate up along the train, for so many map pixels at most, and then above it. False: the train is
/// too far beneath the edge.
bool LiftFromLowerEdge(const MapPainter& painter, vorel::IntRect& plate, int mostAlongTrain) {
    // Two pixels across for one up follows the slope of the track. Half of `plate.x` as a limit
    // keeps the plate from passing the picture's left border: at x 50 it moves by 25 steps at
    // most, to 0. The outer `max` keeps the clamp's range valid for short trains.
    const int along = std::clamp(
        GetDepthInLowerEdge(painter, plate), 0, std::max(std::min(mostAlongTrain, plate.x / 2), 0));
    plate.x -= 2 * along;
    plate.y -= along;
    // Measured again, because the edge's top depends on where the plate now lies. With a level
    // edge, a depth of 40 and at most 10 steps along, about 30 remain as the rise.
    const int rise = GetDepthInLowerEdge(painter, plate);
    plate.y -= rise;
    return rise <= MostRise;
}

/// Keeps the plate in sight, for so many map pixels at most.
void MoveFromSidePanel(const MapPainter& painter, vorel::IntRect& plate, int most) {
    const Camera& camera = painter.field.camera;
    // How far the panel reaches over the plate's left side, in view pixels. The limit keeps the
    // label near its train even if part of it stays covered.
    const int covered = painter.field.sidePanel.GetWidth() - camera.PictureToView(plate).x;
    if (covered > 0) plate.x += std::min(covered * 100 / camera.GetZoom() + 1, most);
}

/// Lets the plate slide down as it comes under the clock.
void MoveFromClock(const MapPainter& painter, vorel::IntRect& plate) {
    const Camera& camera = painter.field.camera;
    const vorel::IntRect seen = camera.PictureToView(plate);
    const int fromRight = camera.GetViewSize().x - seen.Right();
    // The area to avoid has two depths: nearer the right border than `RushWidth` it ends at
    // `RushFoot`, else at `ClockHeight`.
    const int inClock = ClockWidth - fromRight, foot = fromRight < RushWidth ? RushFoot : ClockHeight;
    if (inClock <= 0 || seen.y >= foot || seen.Bottom() <= 0) return;
    // Three pixels down for each pixel in, so the plate glides instead of jumping. With 40 to go,
    // 5 pixels in move it 15, and from 14 on it goes the full 40.
    plate.y += std::min(foot - seen.y, 3 * inClock) * 100 / camera.GetZoom() + 1;
}

void DrawTrainLabel(MapPainter& painter, const Train& train) {
    const int count = train.GetCarCount();
    const int towardsTail = train.GetDirection() == TrainDirection::UpLeft ? 1 : -1;
    const int halfLength = 45 * count;
    // Steps from the train's point to its middle, again two across for one down. For 4 cars that
    // is 133 and 69, towards the lower right if the train heads up left, otherwise towards the
    // upper left.
    const IntPair middle = painter.GetOrigin() + train.GetPoint() +
                           IntPair{towardsTail * (halfLength - 47), towardsTail * (halfLength / 2 - 21)};
    const bool hidesDoors = train.GetDirection() != TrainDirection::UpLeft;
    const int height = hidesDoors ? HeightOnSide : HeightOverRoof;
    vorel::IntRect plate = {middle.x - 70, middle.y - train.FloorOffset() - height, 80, 31};
    if (!LiftFromLowerEdge(painter, plate, (halfLength - plate.width / 2) / 2)) return;
    MoveFromSidePanel(painter, plate, halfLength);
    MoveFromClock(painter, plate);
    if (!painter.CanBeSeen(train.GetFloor(), plate)) return;

    // Relies on the order of the states: whatever is declared from `Stopped` on counts as
    // standing.
    const bool isStanding = train.OccupiesPlatform() && train.GetState() >= Train::State::Stopped;
    // A moving train takes 0 without asking. The next line tests whether there is a value, not
    // whether it is zero; without one the label is dropped.
    const std::optional<int> rise = isStanding ? painter.signs.Take(plate, SignReach) : 0;
    if (!rise) return;
    plate.y -= *rise;

    // The clamp matters for short trains: a single car heading up left gives 0 + 1, which becomes
    // 0.
    const TrainCar& car = train.GetCars()[std::clamp(count / 2 + towardsTail, 0, count - 1)];
    // `SignLayer` already lifts both kinds over the map; the rest ranks the label among the signs.
    const int32_t order =
        SignLayer +
        (isStanding ? GetFrontOrder(painter.context.FirstMap(), train.GetFloor()) : car.GetDepth() + 10);
    const SpriteBlend blend = SpriteBlend::Translucent(train.GetLabelAlpha());
    // Keeps the label's size on screen from growing past zoom 100: at 200 the scale is 0.5, at 50
    // it stays 1.
    const float scale = std::min(LargestLabelZoom / static_cast<float>(painter.field.camera.GetZoom()), 1.F);
    // The queue stamps its current shrinking on each command as it is added, so this must be set
    // before the plate and the numbers. All shrink towards the middle of the plate's lower edge
    // and stay together.
    const vorel::ScopedValue shrinking(painter.sprites.shrinking,
                                       {{plate.x + plate.width / 2, plate.Bottom()}, scale});
    painter.sprites.AddSpriteCommand({.sheet = Sheet::Marks,
                                      .entry = Mark::TrainPlate,
                                      .order = order,
                                      .x = plate.x,
                                      .y = plate.y,
                                      .blend = blend,
                                      .piece = hidesDoors ? PlateWithoutTip : vorel::IntRect::Null});
    // The numbers take the blend as a code: an opacity of 200 is passed as 1200.
    DrawSpriteNumber(painter.sprites,
                     {Sheet::Interface, DigitFont::Normal, order + 1, plate.x + 40, plate.y + 13},
                     DigitText({}, train.CountPassengers(), PeopleUnit.View()).View(),
                     vorel::Anchor::HCenter,
                     blend.ToCode());
    DrawSpriteNumber(painter.sprites,
                     {Sheet::Interface, DigitFont::Small, order + 10, plate.x + 75, plate.y + 2},
                     DigitText({}, train.LoadPercent(), u"%").View(),
                     vorel::Anchor::Right,
                     blend.ToCode());
}

}  // namespace

void DrawTrains(const TrainFleet& fleet, MapPainter& painter) {
    const GameContext& context = painter.context;
    const bool hasLabels =
        painter.field.editor.GetMode() == EditMode::Play && context.game[GameInt::StatusHidden] == 0;
    for (const std::unique_ptr<Train>& train : fleet.GetTrains()) {
        // A train without cars must not get further, as the label picks one of them by index.
        if (train->GetZoneKey() < 0 || train->GetCars().empty() ||
            !context.shownFloors.IsFloorShown(train->GetFloor()))
            continue;

        // Must come before the cars and the label, whose orders are built on these depths.
        train->UpdateCarDepths();
        const Lighting lighting = GetLighting(painter, *train);
        for (const TrainCar& car : train->GetCars()) DrawCar(painter, *train, car, lighting);
        if (hasLabels) DrawTrainLabel(painter, *train);
    }
}

void DrawDebugList(vorel::Graphics2D& g, const TrainFleet& fleet) {
    if (!vorel::GameConfig::DevelopmentMode) return;
    // Must be held in a variable: the font size lasts as long as the guard does.
    const vorel::DrawingGuard font = g.PushFontSize(8);
    int y = 40;
    for (const std::unique_ptr<Train>& train : fleet.GetTrains()) {
        const vorel::Text line = u"platform " + FormatNumber(train->GetZoneKey()) + u", state " +
                                 FormatNumber(static_cast<int>(train->GetState())) + u", direction " +
                                 FormatNumber(static_cast<int>(train->GetDirection())) + u", at " +
                                 train->GetPoint().ToString();
        DrawTextColoured(g, line, 0, y, vorel::Anchor::LeftTop, {255, 0, 0});
        y += 10;
    }
}

}  // namespace game
