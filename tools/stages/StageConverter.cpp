/*
 * Turns a drawn stage into numbers in text form. AddStage reads and checks the source, then writes
 * the steps of the sites, the expansions and at last the main layout, and hands back the positions
 * at which they are stored. Those positions serve as ids across all stages, so the stored lists
 * may only grow at their ends. GetEntries names the texts of one pack by the same positions;
 * called before the last AddStage, it would miss the later layouts.
 */
#include "tools/stages/StageConverter.h"

#include <initializer_list>

#include "game/data/ids/ObjectId.h"
#include "game/map/cells/MapCell.h"
#include "tools/stages/StageChecks.h"
#include "tools/stages/StageReader.h"

using game::CellFlag;
using game::MapCell;
using game::ToIndex;
namespace ObjectId = game::ObjectId;
using stages::Place;
using stages::Plan;
using stages::PlanCell;
using stages::Side;

namespace {

/// Which floors a layout has; only the ground floor is drawn.
struct Floors {
    int count = 1, ground = 0;
};

/// Writes the stored form of a layout: one line of numbers between tabs.
class LayoutWriter {
public:
    // The text is complete when the constructor ends, and the order of these calls is the order of
    // its numbers.
    LayoutWriter(const Plan& plan, Floors floors, const std::vector<Place>& sites)
        : plan(plan), floors(floors) {
        Write({0, floors.count});
        for (int floor = 0; floor < floors.count; ++floor) WriteFloor(floor);
        WriteObjects();
        Write({static_cast<int>(sites.size())});
        for (int number = 0; const Place site : sites) Write({floors.ground, site.x, site.y, number++});
    }

    const std::string& GetText() const { return text; }

private:
    void Write(std::initializer_list<int> numbers) {
        for (const int number : numbers) text.append(text.empty() ? "" : "\t").append(std::to_string(number));
    }

    void WriteFloor(int floor) {
        // One byte for eight cells, rounded up: 5 by 3 cells give (15 + 7) / 8 = 2.
        const int presenceBytes = (plan.GetWidth() * plan.GetHeight() + 7) / 8;
        Write({plan.GetWidth(), plan.GetHeight(), presenceBytes});
        for (int i = 0; i < presenceBytes; ++i) Write({0xFF});

        for (const Place at : plan.AllPlaces()) {
            if (floor == floors.ground)
                WriteCell(plan[at], plan.GetMarker(at.y));
            else
                Write({ObjectId::Empty, 0, 0, 0, MapCell::NoMarker});
        }
    }

    void WriteCell(const PlanCell& cell, int marker) {
        const bool isStrip = cell.Is("Footpath") || cell.Is("Crossing");
        const int flags =
            (cell.isEntrance ? ToIndex(CellFlag::Entrance) : 0) | (isStrip ? ToIndex(CellFlag::Strip) : 0);
        // Under an object the tile moves behind the 1, which makes seven numbers instead of five;
        // the object itself follows in WriteObjects.
        if (cell.object)
            Write({ObjectId::Empty, 0, flags, 1, cell.tile.record.id, cell.tile.rotation, marker});
        else
            Write({cell.tile.record.id, cell.tile.rotation, flags, 0, marker});
    }

    void WriteObjects() {
        const std::vector<Place> anchors = plan.FindAll([](const PlanCell& cell) { return cell.isAnchor; });
        Write({static_cast<int>(anchors.size())});
        for (const Place anchor : anchors) {
            const stages::Piece& object = plan[anchor].object;
            // The anchor has the object's greatest x and y, but its least are written: 3 wide and
            // 2 deep at 7 9 gives 5 8.
            Write({object.record.id,
                   object.rotation,
                   floors.ground,
                   anchor.x - object.record.width + 1,
                   anchor.y - object.record.depth + 1});
        }
    }

    const Plan& plan;
    Floors floors;
    std::string text;
};

}  // namespace

StageConverter::StageConverter(const SourceFile& legend, StageObjects objects)
    : legend(legend), objects(std::move(objects)) {}

StageColumns StageConverter::AddStage(const SourceFile& source, const StageDemands& demands) {
    const stages::Stage stage = ReadStage(source, stages::ReadLegend(legend, objects), objects);
    // Nothing is stored before all checks are through, so a refused stage leaves no layouts
    // behind.
    CheckLayouts(source, stage);
    CheckAreas(source, stage.main, demands.maxCars);
    CheckSites(source, stage);

    StageColumns columns;
    std::vector<Place> sitePlaces;
    for (const stages::Site& site : stage.sites) {
        LayoutSequence sequence{site.side, {}};
        // A step's own layout lists a single place, its origin; the main layout lists where all
        // the sites stand.
        for (const stages::SiteStep& step : site.steps)
            sequence.layouts.push_back(
                AddLayout(StagePack::Sites, LayoutWriter(step.plan, {}, {step.origin}).GetText()));
        columns.siteSequences.push_back(AddSequence(std::move(sequence)));
        sitePlaces.push_back(site.at);
    }
    for (const Side side : {Side::Before, Side::After}) {
        LayoutSequence sequence{side, {}};
        for (const Plan& step : side == Side::Before ? stage.before : stage.after)
            sequence.layouts.push_back(
                AddLayout(StagePack::Expansions, LayoutWriter(step, {}, {}).GetText()));
        columns.growthSequences.push_back(AddSequence(std::move(sequence)));
    }

    // 2 basements and a highest floor 3 make 2 + 1 + 3 = 6 floors, with the ground floor at index
    // 2.
    const Floors floors{demands.basementCount + 1 + demands.highestFloorNumber, demands.basementCount};
    columns.mainLayout = AddLayout(StagePack::Main, LayoutWriter(stage.main, floors, sitePlaces).GetText());
    return columns;
}

int StageConverter::AddLayout(StagePack pack, std::string content) {
    // Each pack counts from 0 on its own, and its list comes into being with its first layout.
    layouts[pack].push_back(std::move(content));
    return static_cast<int>(layouts[pack].size()) - 1;
}

int StageConverter::AddSequence(LayoutSequence sequence) {
    sequences.push_back(std::move(sequence));
    return static_cast<int>(sequences.size()) - 1;
}

std::vector<StageEntry> StageConverter::GetEntries(StagePack pack) const {
    std::vector<StageEntry> entries;
    std::string index;
    if (const auto found = layouts.find(pack); found != layouts.end()) {
        for (const std::string& content : found->second) {
            // The size is taken before the entry goes in, so the first name is "0.layout", in step
            // with what AddLayout returned.
            entries.push_back({std::to_string(entries.size()) + ".layout", content});
            index += entries.back().name + "\n";
        }
    }
    // Added even if the pack holds no layouts; it doesn't list itself.
    entries.push_back({"index.txt", index});
    return entries;
}
