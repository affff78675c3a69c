#include <algorithm>

#include "game/context/packs/Sheets.h"
#include "game/context/progress/Calendar.h"
#include "game/context/progress/MissionTracker.h"
#include "game/context/progress/Notices.h"
#include "game/context/progress/StatusMeterPanel.h"
#include "game/context/saving/Records.h"
#include "game/data/ids/ObjectId.h"
#include "game/data/messages/HintMessages.h"
#include "game/data/messages/MessageQueue.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/field/Camera.h"
#include "game/field/FieldScreen.h"
#include "game/field/editing/Editor.h"
#include "game/field/hud/MonthReport.h"
#include "game/field/hud/SelectionPanel.h"
#include "game/field/hud/SidePanel.h"
#include "game/map/GridMap.h"
#include "game/map/cells/ShownFloors.h"
#include "game/map/zones/Zones.h"
#include "game/simulation/Simulation.h"
#include "game/simulation/building/Building.h"
#include "game/simulation/effects/FloatingSpritePool.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/simulation/passengers/Agent.h"
#include "game/simulation/trains/TrainFleet.h"
#include "tests/bot/BusyStation.h"
#include "tests/bot/Land.h"
#include "tests/gallery/Gallery.h"
#include "tests/game/BusyView.h"

namespace game {
namespace {

using vorel::IntPair;
using Showing = std::function<void(PlayedGame&)>;

constexpr int Dawn = 7, Noon = 12, Dusk = 18, Night = 21;
constexpr int January = 0, April = 3, May = 4, July = 6, October = 9;
constexpr int Overview = 30, Landscape = 40, Middling = 60, Usual = 100, Close = 200;  // zooms
constexpr int Passengers = 500;
constexpr int SlideFrames = 12;

GameContext& Context() {
    return PlayedGame::GetContext();
}

/// The ground floor at noon, with nothing going on.
void Tidy(PlayedGame& game) {
    GameContext& context = Context();
    FieldScreen& field = GetField();
    field.editor.SetEditMode(EditMode::Play);
    field.camera.StopFollowing();
    field.camera.HideCursor();
    field.camera.SetZoom(Usual);
    field.selection.ClearSelection();
    field.monthReport.Close();
    context.messages.Reset();
    context.notices.Reset();
    context.meter.Reset();
    context.shownFloors.ShowFloor(context.FirstMap().GroundFloorIndex());
    SetHour(context, Noon);
    LookAtStation(game);
}

Exhibit OnField(const std::string& name, Backdrop backdrop, const Showing& show) {
    const auto tidyAndShow = [show](PlayedGame& game) {
        Tidy(game);
        show(game);
        game.Frame();
        CloseAnyWindows(game);
    };
    return {"field-" + name, tidyAndShow, backdrop};
}

Exhibit Busy(const std::string& name, const Showing& show) {
    return OnField(name, Backdrop::BusyStation, show);
}

Exhibit Rich(const std::string& name, const Showing& show) {
    return OnField(name, Backdrop::RichStation, show);
}

// Views

Showing View(int zoom, int hour) {
    return [=](PlayedGame& game) {
        SetHour(Context(), hour);
        GetField().camera.SetZoom(zoom);
        LookAtStation(game);
    };
}

Showing FloorAlone(int aboveGround) {
    return [=](PlayedGame&) {
        Context().shownFloors.ShowFloor(Context().FirstMap().GroundFloorIndex() + aboveGround);
        Camera& camera = GetField().camera;
        camera.SetZoom(Middling);
        camera.CenterOn(camera.GetCursor() - IntPair{0, aboveGround * GridMap::StandardFloorHeight});
    };
}

void ShowAllFloors(PlayedGame& game) {
    ShowFloorsAboveGround(Context());
    View(Overview, Noon)(game);
}

/// Runs the rules until there is one.
template <typename Find>
auto Await(PlayedGame& game, const Find& find) {
    for (int step = 0; step < StepsPerMonth; ++step) {
        if (const auto found = find()) return found;
        SetHour(Context(), Noon);
        KeepBusy(Context(), Passengers);
        Context().simulation.PlayStep();
        CloseAnyWindows(game);
    }
    throw vorel::Error("what is to be shown doesn't happen");
}

void LookCloselyAt(int floor, IntPair point) {
    Context().shownFloors.ShowFloor(floor);
    GetField().camera.SetZoom(Close);
    GetField().camera.CenterOn(point);
}

Showing PassengerWho(const std::function<bool(const Agent&)>& isWanted) {
    return [=](PlayedGame& game) {
        const Agent* agent = Await(game, [&]() -> const Agent* {
            for (const vorel::Ref<Agent>& candidate : Context().FirstMap().GetAgents())
                if (isWanted(*candidate)) return candidate.get();
            return nullptr;
        });
        LookCloselyAt(agent->GetFloor(), agent->GetPoint() - IntPair{0, agent->GroundHeight()});
    };
}

template <bool OnEscalator>
bool IsHalfwayUp(const Agent& agent) {
    const int aboveFloor = agent.GroundHeight() - Context().FirstMap().FloorOffsetPixels(agent.GetFloor());
    return agent.HasFlag(AgentFlag::OnFloorLink) && agent.HasFlag(AgentFlag::OnEscalator) == OnEscalator &&
           aboveFloor > 45;
}

bool IsAtLift(const Agent& agent) {
    return agent.FindCellUnder() && agent.FindCellUnder()->GetKind() == ObjectKind::Lift;
}

Showing Boarding(int hour) {
    return [=](PlayedGame& game) {
        const Train* train = Await(game, []() -> const Train* {
            for (const std::unique_ptr<Train>& candidate : Context().fleet.GetTrains())
                if (candidate->GetState() == Train::State::Exchanging) return candidate.get();
            return nullptr;
        });
        const TrainCar& middle = train->GetCars()[train->GetCars().size() / 2];
        LookCloselyAt(train->GetFloor(), middle.GetPoint() - IntPair{0, train->FloorOffset() + 30});
        SetHour(Context(), hour);
        game.Frame(SlideFrames);
    };
}

void ShowRush(PlayedGame& game) {
    StatusMeterPanel& meter = Context().meter;
    meter.AddMeterPercent(100);
    Await(game, [&] { return meter.IsMeterFull(); });
    meter.TryStartEvent();
    game.Frame(2 * SlideFrames);
}

// Editing

MapCell& AimAtShop() {
    MapCell& cell = GetShop(Context(), Shop::Let)->GetFootprint().front()->GetAnchorCell();
    GetField().camera.CenterOn({cell.GetScreenX() + HalfCellWidth, cell.GetScreenY()});
    return cell;
}

Showing Placing(const std::function<bool(const ObjectDefinition&)>& isWanted) {
    return [=](PlayedGame& game) {
        const auto object =
            std::ranges::find_if(Context().tables.objects, [&](const ObjectDefinition& candidate) {
                return candidate.HasFlag(ObjectFlag::InBuildMenu) && isWanted(candidate);
            });
        if (const MapCell* cell = FindFreeCell(Context(), object->id))
            GetField().camera.CenterOn({cell->GetScreenX() + HalfCellWidth, cell->GetScreenY()});
        GetField().selection.ResetSelection();
        GetField().editor.BeginPlacement(object->id);
        game.Frame(2 * SlideFrames);
    };
}

void ShowLine(PlayedGame& game) {
    Placing([](const ObjectDefinition& object) { return object.kind == ObjectKind::Walkway; })(game);
    game.Tap(SDLK_RETURN);
    GetField().camera.CenterOn(GetField().camera.GetCursor() +
                               IntPair{3 * HalfCellWidth, 3 * HalfCellHeight});
    game.Frame(SlideFrames);
}

Showing AtShop(const std::function<void(Editor&, MapCell&)>& begin) {
    return [=](PlayedGame& game) {
        begin(GetField().editor, AimAtShop());
        game.Frame(2 * SlideFrames);
    };
}

void Select(Editor&, MapCell& cell) {
    GetField().camera.ShowCursor();
    GetField().selection.SelectCell(cell);
}

Showing Land(InspectTarget target) {
    return [=](PlayedGame&) {
        GetField().camera.SetZoom(Middling);
        GetField().editor.BeginInspect(target);
    };
}

void ShowTrackSides(PlayedGame& game) {
    const ZoneRecord area = ListAreasForSale(Context().FirstMap()).at(0);
    GetField().editor.BeginCellEdit(area.key, area.floor, Opens::Area);
    game.Frame(SlideFrames);
}

void ShowWorks(PlayedGame& game) {
    BeginExtension(Context(), ListExtensionsForSale(Context().FirstMap()).at(0));
    PlaceObject(Context(),
                FindFreeCell(Context(), BunTrolley),
                {BunTrolley, vorel::GridDirection::Down},
                Pay::Nothing);
    GetField().camera.SetZoom(Middling);
    game.Frame(SlideFrames);
}

// Panels

void ShowMessages(PlayedGame& game) {
    GameContext& context = Context();
    context.messages.PushMessage({.text = u"The takings are in."});
    context.messages.PushMessage({.type = MessageType::Remark, .value = 1, .text = u"Nice day."});
    context.missions.Start();
    context.hints.SetCurrent(&context.tables.hints[0]);
    game.Frame(2 * SlideFrames);
}

void ShowCards(PlayedGame& game) {
    GameContext& context = Context();
    context.notices.AddLevelUpNotice(context.FirstMap().GetAgents().front()->GetTypeIndex());
    context.notices.AddZoneNotice(0, 20);
    context.meter.AddMeterPercent(60);
    game.Frame(2 * SlideFrames);
}

Showing MonthsEnd(int frames) {
    return [=](PlayedGame& game) {
        GetField().monthReport.OpenMonthReport(Context().calendar.GetMonthIndex());
        game.Frame(frames);
    };
}

void SetMonth(int month) {
    GameContext& context = Context();
    context.game[GameInt::Month] = month;
    context.game[GameInt::Season] = static_cast<int32_t>(context.calendar.CurrentSeason());
    context.sheets.LoadBackground(context.calendar.CurrentSeason());
}

void HidePanels() {
    GetField().sidePanel.SlideOut();
    for (const GameInt hidden : {GameInt::EarningsHidden, GameInt::StatusHidden}) Context().game[hidden] = 1;
}

/// A grown station that is shown only when it is named: it has no text to judge.
Exhibit ForTheEye(const std::string& name, int stage, const Showing& show) {
    Exhibit exhibit = OnField(name, Backdrop{stage, true}, show);
    exhibit.isForTheEye = true;
    return exhibit;
}

/// The middle of the booking halls, between the platforms and the town.
IntPair FindStreet(const GridMap& map) {
    IntPair sum;
    int count = 0;
    for (const MapCell* cell : map.GetFloorCells(map.GroundFloorIndex())) {
        if (cell->GetBaseDefinition().id != ObjectId::BookingHall) continue;
        sum = sum + IntPair{cell->GetScreenX(), cell->GetScreenY()};
        ++count;
    }
    return {sum.x / count, sum.y / count};
}

/// With a train at the platform, its street, and nobody talking.
void ShowPostcard(PlayedGame& game) {
    GameContext& context = Context();
    HidePanels();
    SetMonth(May);
    Await(game, [&] {
        return std::ranges::count_if(context.fleet.GetTrains(), [&](const std::unique_ptr<Train>& train) {
                   return train->GetFloor() == context.FirstMap().GroundFloorIndex() &&
                          train->GetState() >= Train::State::Stopped &&
                          train->GetState() < Train::State::Departing;
               }) > 0;
    });
    View(45, Noon)(game);
    GetField().camera.CenterOn(FindStreet(context.FirstMap()) + IntPair{HalfCellWidth, 7 * HalfCellHeight});
    game.Frame(2 * SlideFrames);
    context.floatingSprites.Reset();
}

/// Where the station meets its town: in each season, then in a winter's dawn and evening, and by night.
Exhibit Town(const std::string& name, int stage) {
    const auto turn = [](PlayedGame& game, int page) {
        constexpr struct {
            int month, hour;
        } Moments[] = {{April, Noon},
                       {July, Noon},
                       {October, Noon},
                       {January, Noon},
                       {January, Dawn},
                       {January, Dusk},
                       {January, Night}};
        if (page >= std::ssize(Moments)) return false;

        HidePanels();
        SetMonth(Moments[page].month);
        View(Landscape, Moments[page].hour)(game);
        GetField().camera.CenterOn(FindStreet(Context().FirstMap()));
        game.Frame(2 * SlideFrames);
        return true;
    };
    Exhibit town = ForTheEye("town-" + name, stage, [=](PlayedGame& game) { turn(game, 0); });
    town.turnTo = turn;
    return town;
}

const Exhibits fieldExhibits = {
    Rich("small-station", [](PlayedGame&) {}),
    Rich("selection", AtShop(Select)),
    Rich("place", Placing([](const auto& object) { return object.id == BunTrolley; })),
    Rich("place-shop", Placing([](const auto& object) { return object.width == 2 && object.HasAura(); })),
    Rich("place-line", ShowLine),
    Rich("move", AtShop([](Editor& editor, MapCell& cell) { editor.BeginMove(cell); })),
    Rich("remove", AtShop([](Editor& editor, MapCell&) { editor.BeginRemove(); })),
    Rich("use-goods",
         AtShop([](Editor& editor, MapCell&) { editor.BeginItemUse(Context().tables.goods[0]); })),
    Rich("land-extensions", Land(InspectTarget::Extension)),
    Rich("land-areas", Land(InspectTarget::NewArea)),
    Rich("track-sides", ShowTrackSides),
    Rich("works", ShowWorks),
    Rich("cards", ShowCards),
    Rich("month-report", MonthsEnd(60)),
    Rich("messages", ShowMessages),

    Busy("zoom-30", View(Overview, Noon)),
    Busy("zoom-60", View(Middling, Noon)),
    Busy("zoom-100", View(Usual, Noon)),
    Busy("zoom-200", View(Close, Noon)),
    Busy("dusk", View(Middling, Dusk)),
    Busy("night", View(Middling, Night)),
    Busy("floor-b2", FloorAlone(-2)),
    Busy("floor-b1", FloorAlone(-1)),
    Busy("floor-2", FloorAlone(1)),
    Busy("floor-3", FloorAlone(2)),
    Busy("floors-together", ShowAllFloors),
    Busy("floor-choice", [](PlayedGame&) { GetField().editor.SetEditMode(EditMode::FloorChoice); }),
    Busy("place-stairs", Placing([](const auto& object) { return object.kind == ObjectKind::Stairs; })),
    Busy("stairs", PassengerWho(IsHalfwayUp<false>)),
    Busy("escalator", PassengerWho(IsHalfwayUp<true>)),
    Busy("lift", PassengerWho(IsAtLift)),
    Busy("boarding", Boarding(Noon)),
    Busy("boarding-at-night", Boarding(Night)),
    Busy("rush", ShowRush),
    Busy("following",
         [](PlayedGame& game) {
             GetField().FocusOnAgent(Context().FirstMap().GetAgents().front());
             game.Frame(SlideFrames);
         }),
    ForTheEye("postcard", FirstStage, ShowPostcard),

    Town("little-dawdle", 0),
    Town("crumbhaven", 1),
    Town("long-hemming", 2),
    Town("upper-footnote", 3),
    Town("tumble-sands", 4),
    Town("fernwhistle", 5),
    Town("widgeton", 6),
    Town("mitten-pass", 7),
    Town("nodding-cross", 8),
    Town("finally", 9),
};

}  // namespace
}  // namespace game
