/*
 * Checks that a station works at each step of its growth. The steps of a site are first looked at
 * alone: where they land, what they cover and whether they have their fittings. Then they are
 * stamped one after another on a copy of the main layout, and after each stamp the station is
 * flooded twice from the street, with the gates open and with them closed. The first flood must
 * reach the platform, the second must not. CheckLayouts has to come before, since the flood starts
 * from an entrance and site 0 must exist.
 */
#include <algorithm>
#include <array>
#include <functional>

#include "tools/stages/StageChecks.h"

namespace stages {

namespace {

using CellTest = std::function<bool(const PlanCell&)>;

std::array<Place, 4> NeighboursOf(Place at) {
    return {{{at.x, at.y - 1}, {at.x + 1, at.y}, {at.x, at.y + 1}, {at.x - 1, at.y}}};
}

bool IsDrawn(const PlanCell& cell) {
    return !cell.Is("Empty");
}
bool IsGate(const PlanCell& cell) {
    return cell.object.record.kind == ObjectKind::Gate;
}
bool IsEntryGate(const PlanCell& cell) {
    return cell.object.name == "EntryGate" || cell.object.name == "WideEntryGate";
}
bool IsExitGate(const PlanCell& cell) {
    return IsGate(cell) && !IsEntryGate(cell);
}
bool IsMachine(const PlanCell& cell) {
    return cell.object.record.kind == ObjectKind::TicketMachine;
}
bool IsPlatform(const PlanCell& cell) {
    return cell.tile.record.kind == ObjectKind::Platform;
}
bool IsForSale(const PlanCell& cell) {
    return cell.Is("Plot") || cell.Is("ClosedArea");
}
// Looks at the tile alone, so a cell under a gate, a machine or another object counts as walkable
// too.
bool IsWalkable(const PlanCell& cell) {
    return IsPlatform(cell) || cell.tile.record.kind == ObjectKind::Pavement ||
           cell.tile.record.kind == ObjectKind::Hall;
}

void CheckLanding(const SourceFile& source, const Plan& main, const Site& site, const SiteStep& step) {
    if (!step.plan.Contains(step.origin))
        source.Refuse(step.plan.GetLine(), "the origin lies outside the rows below");
    for (const Place at : step.plan.AllPlaces()) {
        const PlanCell& cell = step.plan[at];
        // With the site at 10 20 and the origin at 2 3, cell 0 0 lands at 8 17, or for the side
        // Before one row higher, at 8 16.
        const Place landing = site.Landing(step, at);
        // Asked of empty cells as well, so the whole rectangle of the step must fit. It has to
        // precede main[landing], which throws outside the rows.
        if (!main.Contains(landing)) source.Refuse(cell.line, "this row lands outside the main layout");
        if (!IsDrawn(cell)) continue;

        const PlanCell& under = main[landing];
        if (main.IsOuterColumn(landing.x))
            source.Refuse(cell.line, "this row reaches an outer column of the main layout");
        if (IsForSale(under) || IsPlatform(under) || under.tile.record.kind == ObjectKind::Track ||
            under.Is("Footpath") || under.Is("Crossing"))
            source.Refuse(cell.line, "this row covers `" + under.tile.name + "` at " + ToText(landing));
    }
}

void CheckFittings(const SourceFile& source, const Plan& plan) {
    if (plan.FindAll(IsMachine).empty() || plan.FindAll(IsEntryGate).empty() ||
        plan.FindAll(IsExitGate).empty())
        source.Refuse(plan.GetLine(), "a site needs a ticket machine, an entry gate and an exit gate");
    for (const Place gate : plan.FindAll(IsGate)) {
        // Plan::Is answers false outside the plan, so a gate in the top or bottom row needs its
        // threshold on the inner side. A gate that covers several cells needs one at each of them.
        if (!plan.Is({gate.x, gate.y + 1}, "Threshold") && !plan.Is({gate.x, gate.y - 1}, "Threshold"))
            source.Refuse(plan[gate].line, "put `Threshold` behind the gate at " + ToText(gate));
    }
}

// Replaces whole cells, with their source lines, so that a later refusal can name the site's own
// row. Empty cells leave what stood there. The entrances outlast it, as CheckLanding keeps sites
// off the outer columns.
void Stamp(Plan& station, const Site& site, const SiteStep& step) {
    for (const Place at : step.plan.FindAll(IsDrawn)) station[site.Landing(step, at)] = step.plan[at];
}

/// The cells that one reaches from the street, never stepping up or down.
class Reach {
public:
    Reach(const Plan& plan, const CellTest& isPassable)
        : width(plan.GetWidth()), reached(static_cast<size_t>(width * plan.GetHeight())) {
        std::vector<Place> frontier{
            plan.FindAll([](const PlanCell& cell) { return cell.isEntrance; }).front()};
        const int height = plan[frontier.front()].tile.record.height;
        while (!frontier.empty()) {
            const Place at = frontier.back();
            frontier.pop_back();
            // The bounds come first: with a width of 46, {-1, 2} would share slot 91 with {45, 1}.
            // Several neighbours may push the same cell; the test for a known one drops the
            // repeats and lets the loop end.
            if (!plan.Contains(at) || Contains(at) || !isPassable(plan[at])) continue;
            // The height is that of the entrance where the flood starts; cells for sale are let
            // through at any height.
            if (!IsForSale(plan[at]) && plan[at].tile.record.height != height) continue;
            reached[SlotOf(at)] = true;
            for (const Place next : NeighboursOf(at)) frontier.push_back(next);
        }
    }

    bool Contains(Place at) const { return reached[SlotOf(at)]; }

private:
    size_t SlotOf(Place at) const { return static_cast<size_t>(at.y * width + at.x); }

    // Stands before `reached`, whose size is worked out from it in the constructor.
    int width;
    std::vector<bool> reached;
};

void CheckHeights(const SourceFile& source, const Plan& station) {
    for (const Place at : station.FindAll(IsWalkable)) {
        for (const Place next : NeighboursOf(at)) {
            if (!station.Contains(next) || !IsWalkable(station[next])) continue;
            const PlanCell &lower = station[at], &upper = station[next];
            // Each pair comes up from both sides, so looking from the lower cell is enough. A door
            // excuses the difference if it stands on that lower cell.
            if (lower.tile.record.height < upper.tile.record.height &&
                lower.object.record.kind != ObjectKind::Door)
                source.Refuse(
                    upper.line,
                    "floors of two heights touch at " + ToText(next) + " of the main layout: part them");
        }
    }
}

/// `line` is the heading of the step that was stamped last.
void CheckWays(const SourceFile& source, const Plan& station, int line) {
    CheckHeights(source, station);

    const Reach open(station, IsWalkable);
    for (const Place at : station.FindAll([](const PlanCell& cell) {
             return cell.isEntrance || IsMachine(cell) || IsGate(cell) || IsPlatform(cell);
         })) {
        if (!open.Contains(at))
            source.Refuse(line, "nobody can walk from the street to " + ToText(at) + " of the main layout");
    }

    // Cells for sale are passable here so that the flood can mark them at all; one that it reaches
    // without a gate is refused below.
    const Reach unpaid(
        station, [](const PlanCell& cell) { return (IsWalkable(cell) || IsForSale(cell)) && !IsGate(cell); });
    for (const Place at :
         station.FindAll([](const PlanCell& cell) { return IsPlatform(cell) || IsForSale(cell); })) {
        if (unpaid.Contains(at))
            source.Refuse(line, "there is a way round the gates to " + ToText(at) + " of the main layout");
    }
}

void CheckFirstThreshold(const SourceFile& source, const Plan& main, const Site& site, const SiteStep& step) {
    for (const Place at : step.plan.FindAll([](const PlanCell& cell) { return cell.Is("Threshold"); })) {
        const Place landing = site.Landing(step, at);
        if (main.Is({landing.x, landing.y + 1}, "Platform")) return;
    }
    source.Refuse(step.plan.GetLine(), "the threshold of site 0 must touch the platform's first row");
}

void CheckPlace(const SourceFile& source, const Plan& main, const Site& site, bool isBuiltAtOnce) {
    const int line = site.steps.front().plan.GetLine();
    if (!main.Contains(site.at)) source.Refuse(line, "the site lies outside the main layout");
    // CheckLanding refuses a drawn cell on a plot, so an origin that is drawn can't land on the
    // site itself; the side Before moves the step up one row.
    if (!isBuiltAtOnce && !IsForSale(main[site.at]))
        source.Refuse(line, "it would never be built: put it on a plot or a closed area, with `side Before`");
}

}  // namespace

void CheckSites(const SourceFile& source, const Stage& stage) {
    const Site& first = stage.sites.front();
    for (const Site& site : stage.sites) {
        CheckPlace(source, stage.main, site, &site == &first);
        for (const SiteStep& step : site.steps) {
            CheckLanding(source, stage.main, site, step);
            CheckFittings(source, step.plan);
        }
    }

    // A step is stamped over those before it; but any site after the first may also be built at a late step
    Plan station = stage.main;
    for (const Site& site : stage.sites) {
        // Holds the earlier sites with all their steps. Of a site with steps 0 and 1, step 1 is
        // tried on this alone and then on top of step 0.
        const Plan withoutSite = station;
        for (const SiteStep& step : site.steps) {
            if (&site == &first) {
                CheckFirstThreshold(source, stage.main, site, step);
            } else {
                Plan builtLate = withoutSite;
                Stamp(builtLate, site, step);
                CheckWays(source, builtLate, step.plan.GetLine());
            }
            Stamp(station, site, step);
            CheckWays(source, station, step.plan.GetLine());
        }
    }
}

}  // namespace stages
