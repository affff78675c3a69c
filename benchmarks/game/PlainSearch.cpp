#include <benchmark/benchmark.h>

#include <cstdlib>
#include <functional>
#include <limits>
#include <queue>
#include <random>
#include <vector>

// The yardstick of the game's benchmarks, so that their limits hold on any machine: one plain A* search with
// a heap, between any two cells of a square of which a quarter are walls.

namespace {

constexpr int Side = 64, Cells = Side * Side;

int SearchSteps(const std::vector<char>& walls, int start, int target) {
    const auto estimate = [&](int cell) {
        return std::abs(cell % Side - target % Side) + std::abs(cell / Side - target / Side);
    };
    std::vector<int> steps(Cells, std::numeric_limits<int>::max());
    std::priority_queue<std::pair<int, int>, std::vector<std::pair<int, int>>, std::greater<>> open;
    steps[start] = 0;
    open.emplace(estimate(start), start);
    while (!open.empty()) {
        const auto [total, cell] = open.top();
        open.pop();
        if (cell == target) return total;
        if (total > steps[cell] + estimate(cell)) continue;

        for (const auto& [dx, dy] : {std::pair{0, -1}, {-1, 0}, {1, 0}, {0, 1}}) {
            const int x = cell % Side + dx, y = cell / Side + dy, next = y * Side + x;
            if (x < 0 || y < 0 || x >= Side || y >= Side || walls[next] || steps[next] <= steps[cell] + 1)
                continue;
            steps[next] = steps[cell] + 1;
            open.emplace(steps[next] + estimate(next), next);
        }
    }
    return -1;
}

void PlainSearch(benchmark::State& state) {
    std::minstd_rand dice;
    std::vector<char> walls(Cells);
    std::vector<int> floor;
    for (int cell = 0; cell < Cells; ++cell) {
        walls[cell] = dice() % 4 == 0;
        if (!walls[cell]) floor.push_back(cell);
    }
    for (auto _ : state) {
        const int start = floor[dice() % floor.size()];
        benchmark::DoNotOptimize(SearchSteps(walls, start, floor[dice() % floor.size()]));
    }
}
BENCHMARK(PlainSearch);

}  // namespace
