#include <algorithm>
#include <optional>

#include "tools/stages/StageChecks.h"

namespace stages {

namespace {

constexpr int AreaRows = 4, PlatformRows = 3;
constexpr int ExtensionColumns = 4;
constexpr int ColumnsPerCar = 3;
constexpr int AlongTrack = 1;  // the rotation of edges, tracks, crossings and steps

/// The platform or a closed area, with the plots over which it can grow.
struct Area {
    int top = 0, rows = 0;
    int left = 0, right = 0;  // its first and last column
    int plotsLeft = 0, plotsRight = 0;

    int PathRow() const { return top + 1; }
    bool HasRow(int y) const { return y >= top && y < top + rows; }
    bool Contains(Place at) const { return HasRow(at.y) && at.x >= left && at.x <= right; }
    bool HasPlotAt(Place at) const {
        if (!HasRow(at.y) || at.x < left - plotsLeft || at.x > right + plotsRight) return false;
        return at.x < left || (at.x > right && at.y != PathRow());
    }
};

class AreaChecker {
public:
    AreaChecker(const SourceFile& source, const Plan& main) : source(source), main(main) {}

    void Check(int maxCars) {
        FindAreas();
        CheckMarkers();
        CheckPlatform(maxCars);
        for (const Area& area : areas) CheckSurroundings(area);
        CheckNothingStrays();
        CheckFootpath();
    }

private:
    [[noreturn]] void Refuse(Place at, const std::string& fault) const {
        source.Refuse(main.GetLineOfRow(at.y), fault);
    }

    void Require(Place at, const std::string& tile, const std::string& why,
                 std::optional<int> rotation = {}) const {
        if (main.Is(at, tile) && (!rotation || main[at].tile.rotation == *rotation)) return;
        const std::string wanted = tile + (rotation ? " " + std::to_string(*rotation) : "");
        Refuse(at, why + ": put `" + wanted + "` at " + ToText(at));
    }

    int CountRun(Place from, int step, const std::string& tile) const {
        int length = 0;
        while (main.Is({from.x + length * step, from.y}, tile)) ++length;
        return length;
    }

    void AddArea(int top, int rows, int left, int right) {
        areas.push_back({top,
                         rows,
                         left,
                         right,
                         CountRun({left - 1, top}, -1, "Plot"),
                         CountRun({right + 1, top}, 1, "Plot")});
    }

    void FindAreas() {
        const std::vector<Place> platform =
            main.FindAll([](const PlanCell& cell) { return cell.Is("Platform"); });
        if (platform.empty()) source.Refuse(main.GetLine(), "the main layout has no platform");
        const Place first = platform.front();
        const int right = first.x + CountRun(first, 1, "Platform") - 1;
        AddArea(first.y, PlatformRows, first.x, right);

        for (int y = 1; y < main.GetHeight(); ++y) {
            if (main.GetMarker(y) != main.GetMarker(y - 1)) AddArea(y, AreaRows, first.x, right);
        }
    }

    void CheckMarkers() const {
        if (main.GetMarker(0) != 0) Refuse({0, 0}, "the rows before the platform have the key 0");
        for (int key = 0; const Area& area : areas) {
            for (int y = area.top; y <= area.top + AreaRows; ++y) {
                if (y < main.GetHeight() && main.GetMarker(y) == key) continue;
                Refuse(
                    {0, y},
                    "area " + std::to_string(key) + " needs its key on its four rows and the row after them");
            }
            ++key;
        }
    }

    void CheckPlatform(int maxCars) const {
        const Area& platform = areas.front();
        const int track = platform.top + PlatformRows;
        for (int x = platform.left; x <= platform.right; ++x) {
            for (int y = platform.top; y < track; ++y)
                Require({x, y},
                        "Platform",
                        "the platform has two rows and an edge",
                        y == track - 1 ? AlongTrack : 0);
        }
        for (int x = 0; x < main.GetWidth(); ++x) {
            if (main.Is({x, track}, "Crossing")) continue;
            Require({x, track}, "Track", "the track runs across the whole width", AlongTrack);
            Require({x, track + 1}, "Verge", "a verge lies behind the track");
        }

        const int columns = platform.right - platform.left + 1;
        if (columns < ColumnsPerCar) Refuse({0, platform.top}, "the platform is too short for one car");
        if (columns + platform.plotsLeft + platform.plotsRight < maxCars * ColumnsPerCar) {
            Refuse({0, platform.top},
                   "for " + std::to_string(maxCars) + " cars the platform and its plots need " +
                       std::to_string(maxCars * ColumnsPerCar) + " columns");
        }
    }

    void CheckSurroundings(const Area& area) const {
        if (area.plotsLeft % ExtensionColumns != 0 || area.plotsRight % ExtensionColumns != 0 ||
            area.plotsRight == 0)
            Refuse({0, area.top}, "plots lie beside an area in fours, at least four of them on its right");
        for (const Place at : main.AllPlaces()) {
            if (area.HasPlotAt(at)) Require(at, "Plot", "plots fill the rows of their area");
        }
        if (&area == &areas.front()) return;

        for (int x = area.left; x <= area.right; ++x) {
            for (int y = area.top; area.HasRow(y); ++y)
                Require({x, y}, "ClosedArea", "an area has four rows in the platform's columns");
            for (const int y : {area.top - 1, area.top + AreaRows}) {
                if (!main.Is({x, y}, "Verge"))
                    Require({x, y}, "Grass", "a free row lies before and after an area");
            }
        }
    }

    void CheckNothingStrays() const {
        for (const Place at : main.AllPlaces()) {
            const PlanCell& cell = main[at];
            const auto anyArea = [&](auto test) {
                return std::ranges::any_of(areas, [&](const Area& area) { return (area.*test)(at); });
            };
            const ObjectKind kind = cell.tile.record.kind;
            const bool strays = (cell.Is("Plot") && !anyArea(&Area::HasPlotAt)) ||
                                (cell.Is("ClosedArea") && !anyArea(&Area::Contains)) ||
                                (kind == ObjectKind::Platform && !areas.front().Contains(at)) ||
                                (kind == ObjectKind::Track && at.y != areas.front().top + PlatformRows);
            if (strays) Refuse(at, "`" + cell.tile.name + "` at " + ToText(at) + " belongs to no area");
        }
    }

    /// Answers the column in which the path ends.
    int CheckPathFrom(const Area& area) const {
        const Place steps{area.right + 1, area.PathRow()};
        const Piece& object = main[steps].object;
        if (object.name != "Steps" || object.rotation != AlongTrack)
            Refuse(steps, "steps lead down from an area's second row: put `Steps 1` at " + ToText(steps));

        const int end = steps.x + std::max(CountRun(steps, 1, "Footpath") - 1, area.plotsRight + 1);
        for (int x = steps.x; x <= end; ++x)
            Require({x, steps.y}, "Footpath", "the footpath runs past the plots and one more column");
        return end;
    }

    void CheckFootpath() const {
        const int column = CheckPathFrom(areas.front());
        for (const Area& area : areas) {
            if (CheckPathFrom(area) != column)
                Refuse({0, area.PathRow()}, "all footpaths end in one column: " + std::to_string(column));
        }

        const int track = areas.front().top + PlatformRows;
        for (int y = areas.front().PathRow(); y <= std::max(areas.back().PathRow(), track + 1); ++y) {
            if (y == track) {
                Require({column, y}, "Crossing", "the footpath crosses the track", AlongTrack);
                continue;
            }
            Require({column, y}, "Footpath", "one column of footpath joins all areas");
            const Place barrier{column + 1, y};
            if (!main.Contains(barrier) || !main[barrier].tile.record.Has(ObjectFlag::StaysBeneath))
                Require(barrier, "Grass", "barriers will stand right of the footpath");
        }
        for (const Place at : main.FindAll([](const PlanCell& cell) { return cell.Is("Crossing"); })) {
            if (at != Place{column, track})
                Refuse(at, "the crossing at " + ToText(at) + " is off the footpath");
        }
    }

    const SourceFile& source;
    const Plan& main;
    std::vector<Area> areas;  // by key
};

}  // namespace

void CheckAreas(const SourceFile& source, const Plan& main, int maxCars) {
    AreaChecker(source, main).Check(maxCars);
}

}  // namespace stages
