#pragma once

#include <map>
#include <string>
#include <vector>

#include "game/data/tables/SmallRecords.h"
#include "tools/SourceFile.h"
#include "tools/painter/MapOrders.h"

/// What stages must know of a record of the table `objects`.
struct StageObject : ObjectTraits {
    int id = 0;
    int rotations = 0;  // frames of its animation; 0: not known, any will do
};

/// By the name that stages call them, as "BookingHall".
using StageObjects = std::map<std::string, StageObject>;

/// What a record of the table `stages` asks of its layouts.
struct StageDemands {
    int basementCount = 0;
    int highestFloorNumber = 0;
    int maxCars = 1;
};

/// The columns of that record which name layouts.
struct StageColumns {
    int mainLayout = 0;
    std::vector<int> siteSequences;
    std::vector<int> growthSequences;
};

/// A record of the table `layout-sequences`; its id is its position.
struct LayoutSequence {
    game::LayoutSide side = game::LayoutSide::OnSite;
    std::vector<int> layouts;
};

/// A text that goes into a pack under a name.
struct StageEntry {
    std::string name;
    std::string content;
};

/// The three data files of layouts, numbers 10 to 12.
enum class StagePack { Main, Sites, Expansions };

/// Turns stages drawn in letters into the layouts that the game reads, and refuses those on which a station
/// couldn't work.
class StageConverter {
public:
    /// `legend` says what each letter stands for.
    StageConverter(const SourceFile& legend, StageObjects objects);

    /// Once for each record of the table `stages`; several may name the same source.
    StageColumns AddStage(const SourceFile& source, const StageDemands& demands);

    const std::vector<LayoutSequence>& GetSequences() const { return sequences; }
    std::vector<StageEntry> GetEntries(StagePack pack) const;  // with their "index.txt"

private:
    int AddLayout(StagePack pack, std::string content);
    int AddSequence(LayoutSequence sequence);

    SourceFile legend;
    StageObjects objects;
    std::map<StagePack, std::vector<std::string>> layouts;
    std::vector<LayoutSequence> sequences;
};
