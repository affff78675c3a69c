// Frames of the real program on a busy station. `PlainSprites` is the yardstick S of docs/speed.md.

#include <SDL.h>
#include <benchmark/benchmark.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <ctime>
#include <fstream>
#include <stdexcept>
#include <string>
#include <thread>
#include <vector>

#include "benchmarks/AllocationReport.h"
#include "engine/drawing/Renderer.h"
#include "game/context/progress/Calendar.h"
#include "game/context/progress/MissionTracker.h"
#include "game/context/progress/Notices.h"
#include "game/context/progress/StatusMeterPanel.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/Saves.h"
#include "game/data/messages/MessageQueue.h"
#include "game/field/Camera.h"
#include "game/field/FieldScreen.h"
#include "game/field/hud/SelectionPanel.h"
#include "game/map/GridMap.h"
#include "game/map/cells/ShownFloors.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/simulation/passengers/Agent.h"
#include "game/windows/menus/PlayMenuWindow.h"
#include "tests/bot/BusyStation.h"
#include "tests/game/BusyView.h"

namespace game {
namespace {

constexpr engine::Size FullHd = {1920, 1080}, Usual = {1280, 720};
constexpr int Crowd = 500, GreatCrowd = 2000;
// Also the length of one sweep of `ScrollingView`. A benchmark of so many iterations thus sees
// each position of the camera once.
constexpr int MeasuredFrames = 60;

double Milliseconds(clockid_t clock) {
    timespec time;
    clock_gettime(clock, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) * 1e-6;
}

// The file's first two numbers are the total and the resident size in pages. With pages of 4096
// bytes, 50,000 resident ones give 204.8. If it can't be read, the result is 0.
double ResidentMegabytes() {
    size_t all = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> all >> resident;
    return static_cast<double>(resident * static_cast<size_t>(getpagesize())) / 1e6;
}

/// Sums up what some stretches of work take. On a busy machine only the processor times can be compared.
class Stopwatch {
public:
    // The monotonic clock is read last before the work and first after it, so its figure holds the
    // least of the measuring itself. The process clock adds up the time of all threads, the
    // driver's included, and can therefore grow faster than real time.
    void Time(const auto& work) {
        const double allBefore = Milliseconds(CLOCK_PROCESS_CPUTIME_ID);
        const double mainBefore = Milliseconds(CLOCK_THREAD_CPUTIME_ID);
        const double clockBefore = Milliseconds(CLOCK_MONOTONIC);
        work();
        lastSeconds = (Milliseconds(CLOCK_MONOTONIC) - clockBefore) / 1e3;
        const double onMain = Milliseconds(CLOCK_THREAD_CPUTIME_ID) - mainBefore;
        allThreads += Milliseconds(CLOCK_PROCESS_CPUTIME_ID) - allBefore;
        mainThread += onMain;
        worst = std::max(worst, onMain);
    }

    // For benchmarks with `UseManualTime`: they report real time, while the processor times go to
    // the counters. To be called once in each iteration.
    void TimeIteration(benchmark::State& state, const auto& work) {
        Time(work);
        state.SetIterationTime(lastSeconds);
    }

    // To be called after the loop. The two sums are divided by the number of iterations, so 600 ms
    // over 60 frames show as 10; the worst is a plain number and stays as it is.
    void Report(benchmark::State& state) const {
        state.counters["all ms"] = {allThreads, benchmark::Counter::kAvgIterations};
        state.counters["main ms"] = {mainThread, benchmark::Counter::kAvgIterations};
        state.counters["worst main ms"] = worst;
    }

private:
    // The first two are sums and `worst` is a maximum, all in milliseconds. `lastSeconds` holds
    // just the latest stretch, in seconds as the benchmark library wants it.
    double allThreads = 0, mainThread = 0, worst = 0, lastSeconds = 0;
};

/// Until the driver's threads are done with it too.
void RunWholeFrame(PlayedGame& game) {
    game.Frame();
    uint8_t pixel[4];
    // A pixel can be read only once the frame is drawn, so this waits for the driver.
    engine::Application::Get()->GetWindow().GetRenderer().ReadPixels(nullptr, {0, 0, 1, 1}, pixel);
}

void PlainSprites(benchmark::State& state) {
    // 3000 * 60 * 90 = 16.2 million pixels, or nearly eight times the area of a Full HD window.
    constexpr int Count = 3000, Width = 60, Height = 90;
    SDL_SetHint(SDL_HINT_RENDER_BATCHING, "1");
    SDL_SetHint(SDL_HINT_RENDER_SCALE_QUALITY, "1");
    SDL_SetHint(SDL_HINT_RENDER_DRIVER, "opengl");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) throw std::runtime_error(SDL_GetError());
    SDL_GL_ResetAttributes();
    SDL_Window* window =
        SDL_CreateWindow("", 0, 0, FullHd.width, FullHd.height, SDL_WINDOW_OPENGL | SDL_WINDOW_HIDDEN);
    SDL_Renderer* renderer = SDL_CreateRenderer(window, -1, SDL_RENDERER_ACCELERATED);
    if (!renderer) throw std::runtime_error(SDL_GetError());

    SDL_Texture* sprite =
        SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, Width, Height);
    // The temporary vector lives until the end of this statement, which is enough, as SDL copies
    // the pixels.
    SDL_UpdateTexture(sprite, nullptr, std::vector<uint8_t>(Width * Height * 4, 200).data(), Width * 4);
    SDL_SetTextureBlendMode(sprite, SDL_BLENDMODE_BLEND);
    const auto drawFrame = [&] {
        SDL_RenderClear(renderer);
        for (int i = 0; i < Count; ++i) {
            // The remainders keep each sprite wholly inside the window: x is at most 1859, and
            // 1859 + 60 = 1919.
            const SDL_Rect place = {
                i * 37 % (FullHd.width - Width), i * 53 % (FullHd.height - Height), Width, Height};
            SDL_RenderCopy(renderer, sprite, nullptr, &place);
        }
        uint8_t pixel[4];
        const SDL_Rect corner = {0, 0, 1, 1};
        // Inside the timed work, so the yardstick covers the driver's threads just as
        // `RunWholeFrame` does.
        SDL_RenderReadPixels(renderer, &corner, SDL_PIXELFORMAT_RGBA32, pixel, 4);
    };
    drawFrame();

    Stopwatch watch;
    for (auto _ : state) watch.TimeIteration(state, drawFrame);
    watch.Report(state);
    SDL_DestroyRenderer(renderer);
    SDL_DestroyWindow(window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}
BENCHMARK(PlainSprites)->UseManualTime()->Iterations(MeasuredFrames)->Unit(benchmark::kMillisecond);

/// To and fro over the middle of the station.
class ScrollingView {
public:
    ScrollingView(PlayedGame& game, int passengers) : game(game), passengers(passengers) {
        LookAtStation(game);
        // Read after `LookAtStation`, so that the sweep goes around the place that was chosen
        // there.
        middle = GetField().camera.GetCursor();
    }

    /// All but the frame itself.
    void Prepare() {
        // Before each frame, so that a window opened during the last one doesn't stay over the
        // map.
        CloseAnyWindows(game);
        KeepBusy(game.GetContext(), passengers);
        // A zigzag with a period of 60 frames: 15 at frame 0, 0 at frame 15, -15 at frame 30, and
        // back to 15 at frame 60. The camera thus moves by (8, 4) a frame and strays at most (120,
        // 60) from the middle.
        const int way = std::abs(frame++ % MeasuredFrames - MeasuredFrames / 2) - MeasuredFrames / 4;
        GetField().camera.CenterOn(middle + vorel::IntPair{8 * way, 4 * way});
    }

    // Takes no times itself. Most callers use it to let the game settle before they measure.
    void Run(int frames) {
        while (frames-- > 0) {
            Prepare();
            RunWholeFrame(game);
        }
    }

private:
    PlayedGame& game;
    const int passengers;
    vorel::IntPair middle;
    int frame = 0;
};

/// With all floors shown that can be seen together, at the zoom of the argument.
void BusyFrame(benchmark::State& state, engine::Size size, int passengers) {
    PlayedGame game({.size = size, .frames = PlayedGame::Frames::Painted});
    EnterBusyStation(game, passengers);
    // Fast speed is on for the great crowd alone.
    game.GetContext().profile[ProfileInt::FastSpeed] = passengers == GreatCrowd;
    ShowFloorsAboveGround(game.GetContext());
    GetField().camera.SetZoom(static_cast<int>(state.range(0)));
    ScrollingView view(game, passengers);
    // One whole sweep, so that the measured frames pass over places that have been drawn before.
    view.Run(MeasuredFrames);

    Stopwatch watch;
    for (auto _ : state) {
        // Outside the watch: filling up the crowd and moving the camera are not part of the
        // frame's figures.
        view.Prepare();
        watch.TimeIteration(state, [&] { RunWholeFrame(game); });
    }
    watch.Report(state);
    // Taken after the loop and not averaged, unlike the sums of the watch.
    const auto drawn = engine::Application::Get()->GetWindow().GetRenderer().GetStatistics();
    state.counters["draw calls"] = drawn.drawCalls;
    state.counters["triangles"] = drawn.triangles;
    // Of the whole process, so what earlier benchmarks in the same run have left resident counts
    // too.
    state.counters["MB"] = ResidentMegabytes();
}

void AtEachZoom(benchmark::internal::Benchmark* benchmark) {
    // Each capture below becomes four benchmarks, one for each zoom. The fixed number of
    // iterations keeps the sweep whole.
    for (const int zoom : {30, 60, 100, 200}) benchmark->Arg(zoom);
    benchmark->UseManualTime()->Iterations(MeasuredFrames)->Unit(benchmark::kMillisecond);
}
// The second argument is only the name in the report; the size and the crowd follow it.
BENCHMARK_CAPTURE(BusyFrame, FullHd, FullHd, Crowd)->Apply(AtEachZoom);
BENCHMARK_CAPTURE(BusyFrame, Usual, Usual, Crowd)->Apply(AtEachZoom);
BENCHMARK_CAPTURE(BusyFrame, GreatCrowdFast, FullHd, GreatCrowd)->Apply(AtEachZoom);

/// Of everything that can lie over the map.
void FillHud(GameContext& context) {
    context.missions.Start();
    context.meter.AddMeterPercent(60);
    context.messages.PushMessage({.text = u"The takings are in."});
    context.messages.PushMessage({.type = MessageType::Remark, .value = 1, .text = u"Nice day."});
    context.notices.AddLevelUpNotice(context.FirstMap().GetAgents().front()->GetTypeIndex());
    context.notices.AddZoneNotice(0, 20);
    // Needs a station that already has passengers and facilities, as the first of each is taken
    // without a check.
    GetField().selection.SelectCell(*context.FirstMap().GetFacilities().front()->GetAnchorCell());
}

/// Recorded, since the software driver allocates for itself; and with the rules standing still.
void AllocationsOfBusyFrame(benchmark::State& state) {
    PlayedGame game;
    EnterBusyStation(game, Crowd);
    ShowFloorsAboveGround(game.GetContext());
    GetField().camera.SetZoom(GetField().camera.GetMinZoom());
    ScrollingView view(game, Crowd);
    // Four sweeps, so that what is set up once or grows to a lasting size has done so before the
    // counting.
    view.Run(4 * MeasuredFrames);
    FillHud(game.GetContext());
    view.Run(MeasuredFrames / 2);
    // 120 frames: the 60 of the next line and the 60 measured ones. With more iterations this
    // number must grow as well, or the last of them would fall outside it.
    GetField().SkipFrames(2 * MeasuredFrames);
    view.Run(MeasuredFrames);

    // Made last, so it is destroyed first: its destructor writes the counter before the view and
    // the game are taken down. What `Prepare` asks for is counted along with the frame.
    const AllocationReport report(state);
    for (auto _ : state) view.Run(1);
}
BENCHMARK(AllocationsOfBusyFrame)->Iterations(MeasuredFrames)->Unit(benchmark::kMillisecond);

/// What 72,000 frames leave behind: how much memory there is in use after so many minutes.
void MemoryOfAnHour(benchmark::State& state) {
    constexpr int FramesPerMinute = 1200, Minutes = 60, MinutesBetweenFigures = 10;
    PlayedGame game({.size = {640, 480}, .frames = PlayedGame::Frames::Painted});
    EnterBusyStation(game, Crowd);
    ShowFloorsAboveGround(game.GetContext());
    ScrollingView view(game, Crowd);
    for (auto _ : state) {
        for (int minute = 1; minute <= Minutes; ++minute) {
            view.Run(FramesPerMinute);
            // Gives figures after minutes 1, 10, 20 and so on up to 60. The first is the base
            // against which growth shows.
            if (minute == 1 || minute % MinutesBetweenFigures == 0)
                state.counters["MB after " + std::to_string(minute)] = ResidentMegabytes();
        }
    }
}
BENCHMARK(MemoryOfAnHour)->Iterations(1)->Unit(benchmark::kSecond);

void TitleFrame(benchmark::State& state) {
    PlayedGame game({.size = Usual, .frames = PlayedGame::Frames::Painted});
    game.GoToTitle();
    game.Frame(MeasuredFrames);
    Stopwatch watch;
    for (auto _ : state) watch.TimeIteration(state, [&] { RunWholeFrame(game); });
    watch.Report(state);
}
BENCHMARK(TitleFrame)->UseManualTime()->Iterations(MeasuredFrames)->Unit(benchmark::kMillisecond);

void Boot(benchmark::State& state) {
    Stopwatch watch;
    for (auto _ : state) {
        // Declared outside the timed work, so that the start is measured but the end of the game,
        // which comes with the end of the iteration, is not.
        std::optional<PlayedGame> game;
        watch.TimeIteration(state, [&] {
            game.emplace(PlayedGame::Options{.size = Usual, .frames = PlayedGame::Frames::Painted});
            game->AwaitBoot();
        });
    }
    watch.Report(state);
}
BENCHMARK(Boot)->UseManualTime()->Iterations(3)->Unit(benchmark::kMillisecond);

void ContinueBusyStation(benchmark::State& state) {
    // Shared by the first game and those measured, so that they find what it saved. Declared
    // first, it outlives them all.
    const TemporaryFolder home;
    {
        // The block ends this game before another one opens the same folder.
        PlayedGame first({.home = home.Path()});
        EnterBusyStation(first, Crowd);
        first.GetContext().saves.SaveGameWithRetry();
    }
    Stopwatch watch;
    for (auto _ : state) {
        PlayedGame game({.size = Usual, .frames = PlayedGame::Frames::Painted, .home = home.Path()});
        // The way to the title isn't timed, only the step from there into the station.
        game.GoToTitle();
        watch.TimeIteration(state, [&] { game.EnterStage(BusyStage); });
    }
    watch.Report(state);
}
BENCHMARK(ContinueBusyStation)->UseManualTime()->Iterations(3)->Unit(benchmark::kMillisecond);

/// From the last evening of a season into the next morning: trains come, the season turns, the game is saved.
void WorstFrameOfSeasonsTurn(benchmark::State& state) {
    PlayedGame game({.size = Usual, .frames = PlayedGame::Frames::Painted});
    EnterBusyStation(game, Crowd);
    GameContext& context = game.GetContext();
    // Moves the month on for as long as the season two past the month's index is still the current
    // one, so that the turn lies just ahead.
    while (SeasonOfMonth(context.calendar.GetMonthIndex() + 2) == context.calendar.CurrentSeason())
        ++context.game[GameInt::Month];
    // The 60 frames of settling already run from this hour; the night has to pass in them and the
    // 900 measured ones.
    SetHour(context, 21);
    ScrollingView view(game, Crowd);
    view.Run(MeasuredFrames);

    Stopwatch watch;
    for (auto _ : state) {
        view.Prepare();
        watch.TimeIteration(state, [&] { RunWholeFrame(game); });
    }
    watch.Report(state);
    state.counters["MB"] = ResidentMegabytes();
}
BENCHMARK(WorstFrameOfSeasonsTurn)->UseManualTime()->Iterations(900)->Unit(benchmark::kMillisecond);

void WorstFrameOfOpeningMenu(benchmark::State& state) {
    PlayedGame game({.size = Usual, .frames = PlayedGame::Frames::Painted});
    EnterBusyStation(game, Crowd);
    // The view lasts for this statement only. The loop below can't call `Prepare`, which closes
    // windows and so would take the menu away; the camera therefore stands still.
    ScrollingView(game, Crowd).Run(MeasuredFrames);

    // Posted right before the loop with no frame in between, so that the opening itself falls into
    // the measured frames.
    game.GetManager().PostOpen(vorel::MakeRef<PlayMenuWindow>());
    Stopwatch watch;
    for (auto _ : state) watch.TimeIteration(state, [&] { RunWholeFrame(game); });
    watch.Report(state);
}
BENCHMARK(WorstFrameOfOpeningMenu)->UseManualTime()->Iterations(20)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace game
