/*
 * Refuses a stage whose layouts have the wrong shape, before the checks of areas and sites look
 * into them. CheckLayouts first makes sure that the main layout, a site and both expansions exist,
 * because the code after that takes their first elements without asking. A refusal doesn't return,
 * so each step may build on what the earlier ones have established. The size limits come last,
 * once every layout is known to have rows.
 */
#include "tools/stages/StageChecks.h"

namespace stages {

namespace {

constexpr int MaxWidth = 46;    // 100 with the margins that the game adds
constexpr int MaxHeight = 100;  // with the expansions

void RequireRows(const SourceFile& source, const Plan& plan) {
    if (plan.GetHeight() == 0) source.Refuse(plan.GetLine(), "no rows follow this heading");
}

void RefuseEntrances(const SourceFile& source, const Plan& plan) {
    for (const Place at : plan.AllPlaces()) {
        if (plan[at].isEntrance) source.Refuse(plan[at].line, "only the main layout has entrances");
    }
}

/// Of the main layout and the expansions, whose outer columns the game repeats.
void CheckFullWidthLayout(const SourceFile& source, const Plan& plan) {
    RequireRows(source, plan);
    for (const Place at : plan.AllPlaces()) {
        const PlanCell& cell = plan[at];
        if (cell.Is("Empty")) source.Refuse(cell.line, "only sites may leave a cell empty: " + ToText(at));
        // An object is noted in each cell that it covers, so a wide one is caught even if just its
        // edge reaches an outer column.
        if (cell.object && plan.IsOuterColumn(at.x))
            source.Refuse(cell.line, "`" + cell.object.name + "` stands in an outer column: move it inwards");
    }
}

void CheckStreet(const SourceFile& source, const Plan& main) {
    const std::vector<Place> entrances = main.FindAll([](const PlanCell& cell) { return cell.isEntrance; });
    // Without entrances y is -1; the comparison below then fails, and GetLineOfRow falls back to
    // the line of the heading.
    const int y = entrances.empty() ? -1 : entrances.front().y;
    // FindAll goes row by row from the left, so the order is fixed: a width of 46 calls for
    // exactly {0, y} and {45, y}.
    if (entrances != std::vector<Place>{{0, y}, {main.GetWidth() - 1, y}})
        source.Refuse(main.GetLineOfRow(y), "there must be two entrances, at the two ends of one row");

    for (int x = 0; x < main.GetWidth(); ++x) {
        if (main[{x, y}].tile.record.kind != ObjectKind::Pavement)
            source.Refuse(main.GetLineOfRow(y),
                          "the street between the entrances is broken at " + ToText({x, y}));
    }
}

void CheckExpansion(const SourceFile& source, const std::vector<Plan>& steps, int width) {
    for (const Plan& step : steps) {
        CheckFullWidthLayout(source, step);
        RefuseEntrances(source, step);
        if (step.GetWidth() != width)
            source.Refuse(step.GetLine(), "make it as wide as the main layout: " + std::to_string(width));
        // CheckLayouts counts the rows of the first step alone against MaxHeight, which holds for
        // the later steps because of this.
        if (step.GetHeight() != steps.front().GetHeight())
            source.Refuse(step.GetLine(),
                          "give it the rows of its first step: " + std::to_string(steps.front().GetHeight()));
    }
}

}  // namespace

void CheckLayouts(const SourceFile& source, const Stage& stage) {
    const Plan& main = stage.main;
    // Lines are counted from 1, so 0 is left to a plan that no heading has begun.
    if (main.GetLine() == 0) source.Refuse(0, "the block `main` is missing");
    if (stage.sites.empty()) source.Refuse(0, "the block `site 0` is missing: it brings the first gates");
    if (stage.before.empty() || stage.before.size() != stage.after.size())
        source.Refuse(0, "write as many blocks `before` as `after`, at least one of each");

    CheckFullWidthLayout(source, main);
    CheckStreet(source, main);
    CheckExpansion(source, stage.before, main.GetWidth());
    CheckExpansion(source, stage.after, main.GetWidth());
    for (const Site& site : stage.sites) {
        for (const SiteStep& step : site.steps) {
            RequireRows(source, step.plan);
            RefuseEntrances(source, step.plan);
        }
    }

    if (main.GetWidth() > MaxWidth)
        source.Refuse(main.GetLine(), "a stage has at most " + std::to_string(MaxWidth) + " columns");
    // 10 + 80 + 10 rows just pass, 10 + 81 + 10 don't.
    if (stage.before.front().GetHeight() + main.GetHeight() + stage.after.front().GetHeight() > MaxHeight)
        source.Refuse(main.GetLine(),
                      "with its expansions a stage has at most " + std::to_string(MaxHeight) + " rows");
}

}  // namespace stages
