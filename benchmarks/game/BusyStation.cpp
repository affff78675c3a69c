#include "tests/bot/BusyStation.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <ctime>
#include <vector>

#include "game/context/progress/Calendar.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/Saves.h"
#include "game/data/station/ObjectDefinition.h"
#include "game/map/GridMap.h"
#include "game/simulation/building/Building.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/simulation/passengers/Agent.h"
#include "tests/bot/Siting.h"

// The rules in a station with five full floors. Their limits, in units of `PlainSearch`, are in
// docs/speed.md.

namespace game {
namespace {

constexpr int RushCrowd = 2000;
constexpr int SettlingSteps = 300;  // until trains are in and queues have formed
constexpr int FirstHour = 10, LastHour = 18;

/// Of this thread: what other programs take of the machine doesn't count.
double ProcessorSeconds() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}

double Time(const auto& action) {
    const double start = ProcessorSeconds();
    action();
    return ProcessorSeconds() - start;
}

/// In which it never gets dark, and the crowd stays the same however many the trains bring.
struct Station {
    explicit Station(int passengers) : passengers(passengers) {
        MakeBusyStation(context, passengers);
        for (int step = 0; step < SettlingSteps; ++step) TimeStep();
    }

    double TimeStep() {
        KeepUp();
        return Time([this] { game.Step(); });
    }

    void KeepUp() {
        if (context.calendar.CurrentHour() >= LastHour) {
            context.game[GameInt::SecondOfDay] = HoursToSeconds(FirstHour);
            for (RatedMapObject* facility : context.FirstMap().GetFacilities()) facility->Restock();
        }
        KeepBusy(context, passengers);
        for (auto& crowd = context.FirstMap().GetAgents(); std::ssize(crowd) > passengers; crowd.pop_back())
            crowd.back()->ReleaseReservation();
    }

    const int passengers;
    TestGame game;
    GameContext& context = game.StartOn(BusyStage);
};

std::vector<double> Rehearse(int passengers, int64_t steps) {
    Station station(passengers);
    std::vector<double> times;
    while (std::ssize(times) < steps) times.push_back(station.TimeStep());
    return times;
}

/// The same game is played twice: a step that is slow only once was held up by the machine.
void Step(benchmark::State& state) {
    const auto passengers = static_cast<int>(state.range(0));
    const std::vector<double> rehearsal = Rehearse(passengers, state.max_iterations);
    Station station(passengers);
    double worst = 0;
    auto before = rehearsal.begin();
    for (auto _ : state) {
        const double seconds = station.TimeStep();
        state.SetIterationTime(seconds);
        worst = std::max(worst, std::min(seconds, *before++));
    }
    state.counters["worst_us"] = worst * 1e6;
}
BENCHMARK(Step)->Arg(500)->Arg(RushCrowd)->Iterations(10'000)->UseManualTime()->Unit(benchmark::kMicrosecond);

/// With the routes and the drawing order, which are otherwise rebuilt when they are next needed.
void PlaceInBusyStation(benchmark::State& state) {
    Station station(RushCrowd);
    GameContext& context = station.context;
    GridMap& map = context.FirstMap();
    ObjectDefinition& trolley = context.tables.objects[BunTrolley];
    const Site site = FindSite(context, trolley).value();

    for (auto _ : state) {
        state.SetIterationTime(Time([&] {
            if (PlaceObject(context, site.anchor, {trolley.id, site.rotation}, Pay::Nothing) != Placed::Yes)
                state.SkipWithError("there is no room");
            map.RebuildFloorAfterEdit(site.anchor->GetFloor());
        }));
        RemoveAt(context, site.anchor);
        station.TimeStep();
    }
}
BENCHMARK(PlaceInBusyStation)->Iterations(500)->UseManualTime()->Unit(benchmark::kMicrosecond);

/// The main thread's part. A worker writes the files.
void Autosave(benchmark::State& state) {
    Station station(RushCrowd);
    Saves& saves = station.context.saves;
    saves.SaveGameWithRetry();
    for (auto _ : state) {
        saves.RequestAutosave();
        state.SetIterationTime(Time([&] { saves.RunRequestedAutosave(); }));
        saves.FinishWriting();
    }
    if (saves.TakeWriteFailure()) state.SkipWithError("the game wasn't saved");
}
BENCHMARK(Autosave)->Iterations(50)->UseManualTime()->Unit(benchmark::kMillisecond);

/// At the player's wish: the main thread writes too, and waits for the disk.
void SaveAndWait(benchmark::State& state) {
    Station station(RushCrowd);
    for (auto _ : state)
        if (!station.context.saves.SaveGameWithRetry()) state.SkipWithError("the game wasn't saved");
}
BENCHMARK(SaveAndWait)->Iterations(50)->Unit(benchmark::kMillisecond);

void Load(benchmark::State& state) {
    Station station(RushCrowd);
    Saves& saves = station.context.saves;
    saves.SaveGameWithRetry();
    for (auto _ : state)
        if (saves.Continue() != LoadResult::Loaded) state.SkipWithError("the game wasn't loaded");
}
BENCHMARK(Load)->Iterations(50)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace game
