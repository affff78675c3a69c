#pragma once

#include "tools/painter/MapOrders.h"
#include "tools/tables/Row.h"

struct MapPictures;
struct StageColumns;

namespace tables {

class Dialogs;

/// The game's tables in their stored form.
struct TableSet {
    Table objects, stages, templates, dialogs, letters, help, goods, characters, levelRewards, notices, cars,
        scripts, lines, projects, neighbours, layoutSequences, tenants, staffBonuses, rivals, levels,
        missions, seasonBonuses, charters, comments, hints;
};

/// A record's model is its key, unless it names another.
MapOrders OrderModels(const Catalogue& catalogue);

/// All but the layout sequences, which come from the stages. Refuses what the game would trip over.
TableSet ConvertRecords(const Catalogue& catalogue, const MapPictures& pictures,
                        const std::vector<StageColumns>& layouts);

// Its steps: each writes the tables of one theme, in a file of its own.

/// Objects, their neighbours and tenants.
void ConvertObjects(const Catalogue& catalogue, const MapPictures& pictures, TableSet& set);
/// Characters, their gifts and their bonuses.
void ConvertPeople(const Catalogue& catalogue, const MapPictures& pictures, Dialogs& dialogs, TableSet& set);
/// Cars, lines and charters.
void ConvertTrains(const Catalogue& catalogue, const MapPictures& pictures, TableSet& set);
void ConvertGoods(const Catalogue& catalogue, const MapPictures& pictures, TableSet& set);
/// Projects and missions.
void ConvertTasks(const Catalogue& catalogue, TableSet& set);
/// Scripts, templates, hints, help, notices and letters.
void ConvertStory(const Catalogue& catalogue, Dialogs& dialogs, TableSet& set);
/// Stages with their comments, levels, rivals and the seasons' bonuses. `layouts` go by the stage's number.
void ConvertTowns(const Catalogue& catalogue, const MapPictures& pictures,
                  const std::vector<StageColumns>& layouts, TableSet& set);

/// Holds the records that the game's code names by number against what it expects of them.
void CheckNamedRecords(const Catalogue& catalogue);

}  // namespace tables
