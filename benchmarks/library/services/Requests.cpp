#include <benchmark/benchmark.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <thread>
#include <vector>

#include "library/foundation/program/GameConfig.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/threads/ThreadWrapper.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/requests/Protocol.h"
#include "library/services/requests/RequestAddress.h"
#include "tests/server/GameServer.h"

using namespace vorel;

namespace {

class Client : public WebResourceClient {
public:
    explicit Client(const Text& address) {
        SetSession({.baseAddress = address,
                    .versionNumber = 152,
                    .userId = u"1234567",
                    .serverChoice = 1,
                    .isLoggedIn = true});
    }
};

// At most 20 microseconds.
void ComposeOneAddress(benchmark::State& state) {
    const Client client(u"https://server.example/");
    const Text path = ServerPath::Records +
                      RequestAddress::EscapeParam(RequestParameter::Table, u"stations") +
                      RequestAddress::EscapeIntParam(RequestParameter::Limit, 20);
    for (auto _ : state) benchmark::DoNotOptimize(client.ComposeUrl(path));
}
BENCHMARK(ComposeOneAddress)->Unit(benchmark::kMicrosecond);

// A thousand requests from eight threads: at most 5 seconds, and no frame more than 10 ms late.
void AskFromEightThreads(benchmark::State& state) {
    using Clock = std::chrono::steady_clock;
    constexpr int Threads = 8, RequestsEach = 125;
    constexpr std::chrono::nanoseconds FrameTime(1'000'000'000 / 60);
    GameConfig::LoggingEnabled = false;
    const GameServer server([](const GameRequest&) { return GameServer::Payload("a reply"); });
    const Client client(server.GetAddress());
    MainThreadInvoker::Open();

    Clock::duration latest{};
    for (auto _ : state) {
        std::atomic<int> answered = 0;
        std::vector<ThreadWrapper> workers;
        for (int i = 0; i < Threads; ++i) {
            workers.emplace_back([&] {
                for (int k = 0; k < RequestsEach; ++k)
                    if (WebResourceClient::Get(ServerPath::Records).Length() == 7) ++answered;
            });
            workers.back().Start();
        }
        const auto isAnyRunning = [&] {
            return std::ranges::any_of(workers, [](const ThreadWrapper& each) { return each.IsRunning(); });
        };
        for (auto due = Clock::now() + FrameTime; isAnyRunning(); due += FrameTime) {
            MainThreadInvoker::Drain();
            latest = std::max(latest, Clock::now() - due);
            std::this_thread::sleep_until(due);
        }
        if (answered != Threads * RequestsEach) state.SkipWithError("not every request was answered");
    }
    MainThreadInvoker::Restore();
    state.counters["LatestFrameMs"] =
        std::max(std::chrono::duration<double, std::milli>(latest).count(), 0.0);
}
BENCHMARK(AskFromEightThreads)->Unit(benchmark::kMillisecond)->Iterations(1)->UseRealTime();

}  // namespace
