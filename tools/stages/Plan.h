#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "tools/stages/StageConverter.h"

namespace stages {

using game::ObjectFlag;
using game::ObjectKind;
using Side = game::LayoutSide;

/// A record of the table `objects` at one of its rotations.
struct Piece {
    std::string name;  // empty: nothing
    StageObject record;
    int rotation = 0;

    explicit operator bool() const { return !name.empty(); }
};

struct Place {
    int x = 0, y = 0;

    friend bool operator==(const Place&, const Place&) = default;
};

/// One cell as it is drawn.
struct PlanCell {
    Piece tile;
    Piece object;           // that covers it
    bool isAnchor = false;  // of that object
    bool isEntrance = false;
    int line = 0;  // of the source

    bool Is(std::string_view tileName) const { return tile.name == tileName; }
};

/// One layout as it is drawn: the ground floor of the main layout, or one step of a site or an expansion.
class Plan {
public:
    explicit Plan(int line = 0) : line(line) {}

    int GetLine() const { return line; }  // of its heading
    int GetWidth() const { return rows.empty() ? 0 : static_cast<int>(rows.front().cells.size()); }
    int GetHeight() const { return static_cast<int>(rows.size()); }
    bool Contains(Place at) const {
        return at.x >= 0 && at.y >= 0 && at.x < GetWidth() && at.y < GetHeight();
    }
    bool IsOuterColumn(int x) const { return x == 0 || x == GetWidth() - 1; }

    PlanCell& operator[](Place at) { return GetRow(at.y).cells.at(static_cast<size_t>(at.x)); }
    const PlanCell& operator[](Place at) const { return GetRow(at.y).cells.at(static_cast<size_t>(at.x)); }
    bool Is(Place at, std::string_view tileName) const { return Contains(at) && (*this)[at].Is(tileName); }
    int GetMarker(int y) const { return GetRow(y).marker; }
    int GetLineOfRow(int y) const { return Contains({0, y}) ? (*this)[{0, y}].line : line; }

    void AddRow(int marker, std::vector<PlanCell> cells) { rows.push_back({marker, std::move(cells)}); }

    /// Row by row.
    template <typename Test>
    std::vector<Place> FindAll(Test test) const {
        std::vector<Place> found;
        for (int y = 0; y < GetHeight(); ++y) {
            for (int x = 0; x < GetWidth(); ++x) {
                if (test((*this)[{x, y}])) found.push_back({x, y});
            }
        }
        return found;
    }
    std::vector<Place> AllPlaces() const {
        return FindAll([](const PlanCell&) { return true; });
    }

private:
    struct Row {
        int marker;
        std::vector<PlanCell> cells;
    };

    Row& GetRow(int y) { return rows.at(static_cast<size_t>(y)); }
    const Row& GetRow(int y) const { return rows.at(static_cast<size_t>(y)); }

    int line;
    std::vector<Row> rows;
};

struct SiteStep {
    Plan plan;
    Place origin;  // the cell that lands on the site
};

struct Site {
    Place at;
    Side side = Side::OnSite;
    std::vector<SiteStep> steps;

    /// Where a cell of a step lands in the main layout.
    Place Landing(const SiteStep& step, Place cell) const {
        const int shift = side == Side::OnSite ? 0 : side == Side::After ? 1 : -1;
        return {at.x + cell.x - step.origin.x, at.y + cell.y - step.origin.y + shift};
    }
};

/// All layouts of a stage. Those of one site or expansion are its steps of growth.
struct Stage {
    Plan main;
    std::vector<Site> sites;
    std::vector<Plan> before, after;
};

inline std::string ToText(Place at) {
    return std::to_string(at.x) + " " + std::to_string(at.y);
}

}  // namespace stages
