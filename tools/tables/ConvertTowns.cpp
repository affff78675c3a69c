/*
 * Checks how many stages, levels and rivals there are, then writes them with the season bonuses
 * and the stages' comments. The counts come first because later steps take the first stage, level
 * 0 and the last rival for granted. GetPointsToNext gives the thresholds for the level table and
 * also the limit on a stage's starting points. Stages are written last; each adds its comments to
 * a table shared by all stages and keeps their line numbers. Several ranges exist to keep products
 * of two columns within an int.
 */
#include <set>

#include "game/data/station/LevelDefinition.h"
#include "game/data/station/StageDefinition.h"
#include "tools/painter/MapPacks.h"
#include "tools/stages/StageConverter.h"
#include "tools/tables/Catalogue.h"
#include "tools/tables/TableSet.h"
#include "tools/tables/Words.h"

namespace tables {

namespace {

// The messages in ConvertTowns spell these numbers out, so they have to change together.
constexpr size_t FewestStages = 3, MostStages = 10, LevelCount = 99, RivalCount = 100;
constexpr int StationNameLetters = 10, MostPoints = 19'999'999;

constexpr Word<StageFlag> StageFlags[] = {{"has-snow", StageFlag::HasSnow},
                                          {"keeps-snow", StageFlag::KeepsSnow},
                                          {"starts-unlocked", StageFlag::StartsUnlocked}};
constexpr Word<LevelFlag> LevelFlags[] = {{"grows-town", LevelFlag::GrowsTown},
                                          {"grows-sites", LevelFlag::GrowsSites}};
constexpr Word<IncomeSource> IncomeSources[] = {{"rent", IncomeSource::Rent},
                                                {"takings", IncomeSource::Takings},
                                                {"goodwill", IncomeSource::Goodwill},
                                                {"points", IncomeSource::Points}};

int GetPointsToNext(const Record& level, const Record& stage) {
    // The product is made in 64 bits, as two ints could overflow, and the division rounds down:
    // 1,250 points at 75 percent give 937. The limit is checked before the result is narrowed to
    // an int.
    const int64_t points =
        int64_t{level.GetNumber("points", Positive)} * stage.GetNumber("points-percent", Positive) / 100;
    level.Require(points <= MostPoints, "in " + stage.key + " it would need more than 19,999,999 points");
    return static_cast<int>(points);
}

/// `comment unplayed SPEAKER TEXT`, or with the last year in which it is said. Answers their lines.
Ints WriteComments(const Record& stage, const MapPictures& pictures, Table& comments) {
    Ints lines;
    int earliest = None;
    for (Values& values : stage.ReadAll("comment")) {
        const int untilYear = values.Take("unplayed") ? None : values.NextNumber(Positive);
        // Equal years may follow each other: 5, 5, 8 is accepted, while 8, 5 is refused.
        if (untilYear < earliest) values.Refuse("comments stand in the order of their years");
        earliest = untilYear;
        const Record& speaker = values.NextRecord("character");
        // The line is taken before the row is added, so it is the row's own place in the shared
        // table.
        lines.push_back(static_cast<int>(comments.size()));
        comments.emplace_back(lines.back()) << pictures.characters.at(speaker.id).image
                                            << speaker.GetText("name") << values.NextText() << untilYear;
    }
    stage.Require(!lines.empty(), "add a comment");
    return lines;
}

void WritePrices(const Record& stage, Row& row) {
    // A missing cost is written as None, which keeps it apart from a cost of 0 that was given.
    const bool restartsFree = !stage.Has("restart-cost");
    row << (restartsFree ? None : stage.GetNumber("restart-cost")) << stage.GetGrowth("area-cost")
        << stage.GetNumber("area-cost-steps", Positive) << stage.GetNumber("area-haste-cost")
        << stage.GetGrowth("extension-cost") << stage.GetNumber("extension-cost-steps", Positive)
        << stage.GetNumber("extension-haste-cost") << stage.GetPair("floor-cost");
}

Row WriteStage(const Catalogue& catalogue, const Record& stage, const StageColumns& layouts,
               const Ints& comments) {
    // The lowest floor is 0 or negative and is stored with its sign turned: floors from -1 to 2
    // become 1 and 2.
    const Growth floors = stage.GetGrowth("floors", {-2, 2});
    stage.Require(floors.first <= 0 && floors.last >= 0, "its floors must include the ground, which is 0");
    // Starting points must stay below the first threshold: with 500 needed, 499 is the most.
    const int firstThreshold = GetPointsToNext(catalogue.Get("level", 0), stage);
    // The last rival has the highest percentage because WriteRivals demands rising ones. Dividing
    // by it below keeps a stage's rival score, multiplied by any rival's percentage, within the
    // range's upper end.
    const int highestPercent = catalogue.All("rival").back().GetNumber("score-percent", Positive);

    Row row(stage.id);
    row << stage.GetText("name") << stage.GetText("station", StationNameLetters) << layouts.mainLayout
        << layouts.siteSequences << layouts.growthSequences << stage.id << -floors.first << floors.last
        << stage.GetNumber("start-points", {0, firstThreshold - 1}, 0) << Unused;
    WritePrices(stage, row);
    return row << stage.GetNumber("least-zoom", {30, 100})
               << stage.GetNumber("rival-score", {0, Range{}.most / highestPercent})
               << stage.GetRecord("prize", "car").id << stage.GetNumber("most-cars", Positive)
               << stage.GetAmounts("interests", Interests, InterestCount, Percent) << comments
               << stage.GetFlags(StageFlags);
}

Table WriteLevels(const Catalogue& catalogue) {
    Table table;
    // Starts with a zero for each stage, so the first level needs at least 1 point. It is indexed
    // by stage id but refilled in catalogue order, so the ids must count up from 0.
    Ints below(catalogue.All("stage").size());
    for (const Record& level : catalogue.All("level")) {
        Ints thresholds;
        for (const Record& stage : catalogue.All("stage")) {
            thresholds.push_back(GetPointsToNext(level, stage));
            // Compares the scaled points, as rounding can make two levels equal: 100 and 101
            // points at 50 percent both give 50, which is refused.
            level.Require(thresholds.back() > below[stage.id], "it needs more points than the level before");
        }
        table.emplace_back(level.id) << Unused << thresholds << level.GetFlags(LevelFlags) << InProfile::No;
        below = thresholds;
    }
    return table;
}

Table WriteRivals(const Catalogue& catalogue) {
    Table table;
    int percent = 0;
    for (const Record& rival : catalogue.All("rival")) {
        // Each percentage must beat the one before: after 40, the least is 41. The first starts
        // from 0 and so needs at least 1.
        percent = rival.GetNumber("score-percent", {percent + 1});
        Values goods = rival.Read("goods");
        // A braced list is evaluated from left to right, which keeps the prizes in their written
        // order. Arguments of an ordinary call would not promise that.
        const Ints prizes{
            goods.NextRecord("goods").id, goods.NextRecord("goods").id, goods.NextRecord("goods").id};
        goods.End();
        table.emplace_back(rival.id) << rival.GetText("name") << percent << rival.GetNumber("coins") << prizes
                                     << rival.GetNumber("goodwill") << rival.GetNumber("tokens")
                                     << InProfile::No;
    }
    return table;
}

Table WriteSeasonBonuses(const Catalogue& catalogue) {
    Table table;
    std::set<std::pair<Season, IncomeSource>> given;
    for (const Record& bonus : catalogue.All("season-bonus")) {
        const Season season = bonus.GetCode("season", Seasons);
        const IncomeSource source = bonus.GetCode("source", IncomeSources);
        bonus.Require(given.emplace(season, source).second, "another has this season and source");
        // Starting at 101 makes percent - 100 at least 1, so the division below can't be by zero.
        // The limit keeps `up-to` times the extra percentage in range: at 150 percent, the upper
        // end is divided by 50.
        const int percent = bonus.GetNumber("percent", {101});
        table.emplace_back(bonus.id) << season << source << percent
                                     << bonus.GetNumber("up-to", {0, Range{}.most / (percent - 100)});
    }
    return table;
}

}  // namespace

void ConvertTowns(const Catalogue& catalogue, const MapPictures& pictures,
                  const std::vector<StageColumns>& layouts, TableSet& set) {
    const std::span<const Record> stages = catalogue.All("stage");
    catalogue.Require(stages.size() >= FewestStages && stages.size() <= MostStages,
                      "there must be 3 to 10 stages");
    catalogue.Require(catalogue.All("level").size() == LevelCount, "there must be 99 levels");
    catalogue.Require(catalogue.All("rival").size() == RivalCount, "there must be 100 rivals");
    // front() needs a stage to exist, which the count above has made sure of.
    stages.front().Require(stages.front().HasFlag(StageFlags, StageFlag::StartsUnlocked),
                           "the first is starts-unlocked");

    set.levels = WriteLevels(catalogue);
    set.rivals = WriteRivals(catalogue);
    set.seasonBonuses = WriteSeasonBonuses(catalogue);
    // The stages come after the rivals, whose rising percentages WriteStage relies on. Comments
    // are written as part of the call, so each stage's lines follow one another in the shared
    // table.
    for (const Record& stage : stages)
        set.stages.push_back(
            WriteStage(catalogue, stage, layouts.at(stage.id), WriteComments(stage, pictures, set.comments)));
}

}  // namespace tables
