#include <gtest/gtest.h>

#include "game/context/packs/DataFile.h"
#include "game/context/packs/Sheets.h"
#include "game/data/ids/DialogId.h"
#include "game/data/ids/HintId.h"
#include "game/data/ids/ObjectId.h"
#include "game/data/ids/RecordIds.h"
#include "game/data/ids/ScriptId.h"
#include "game/data/ids/TemplateId.h"
#include "library/foundation/values/Error.h"
#include "library/storage/files/ResourcePack.h"
#include "tests/game/data/BareRules.h"

namespace game {
namespace {

using vorel::Text;

struct MasterDataTablesTest : testing::Test, BareRules {
    enum { Help = 5, Scripts = 11 };

    /// Spaces stand for tabs. All other tables are empty.
    void LoadLines(int table, std::vector<Text> lines) {
        for (Text& line : lines) line = line.Replace(u" ", u"\t");
        tables.Load([&](int asked) { return asked == table ? lines : std::vector<Text>(); });
    }

    static void ExpectRecords(const RecordTable& table, std::span<const int32_t> ids) {
        for (const int32_t id : ids) EXPECT_TRUE(table.FindRecord(id)) << table.GetName() << " lacks " << id;
    }
};

TEST_F(MasterDataTablesTest, ScriptsGoByIdAndTheLaterOfTwoStays) {
    LoadLines(Scripts, {u"7 0 0 0 0 1", u"3 0 1 2 6 2 1 2 23 3 0 0", u"7 1 0 0 0 1"});
    EXPECT_EQ(tables.scripts.GetSize(), 8);
    EXPECT_EQ(std::ranges::distance(tables.scripts), 2);
    EXPECT_TRUE(tables.scripts[7].repeat);
    EXPECT_TRUE(tables.scripts[3].inProfile);
    EXPECT_EQ(tables.scripts[3].conditions, (ConditionList{{Condition::Level, {2}}}));
    EXPECT_EQ(tables.scripts[3].commands, (CommandList{{Command::Say, {3}}}));
    EXPECT_THROW(tables.scripts[4], vorel::IndexError);
    EXPECT_THROW(LoadLines(Scripts, {u"2000000000 0 0 0 0 1"}), vorel::FormatError);
}

TEST_F(MasterDataTablesTest, AFaultNamesTableAndLine) {
    try {
        LoadLines(Help, {u"0 2 a b", u"1 2 a"});
        FAIL() << "a line that is too short was read";
    } catch (const vorel::FormatError& error) {
        EXPECT_TRUE(std::string(error.what()).starts_with("table help, line 2:")) << error.what();
    }
}

TEST_F(MasterDataTablesTest, TheShippedTablesHaveAllThatCodeNames) {
    NameDataFiles();
    context.sheets.SetPackSlot(Sheet::Objects,
                               Sheets::LoadPack(Sheet::Objects, SheetContents::AnimationsOnly));
    tables.Load(OpenDataFile(DataFile::Tables));

    ExpectRecords(tables.scripts, ScriptId::All);
    ExpectRecords(tables.dialogs, DialogId::All);
    ExpectRecords(tables.templates, TemplateId::All);
    ExpectRecords(tables.hints, HintId::All);
    ExpectRecords(tables.objects, ObjectId::All);
    ExpectRecords(tables.characters, CharacterId::All);
    ExpectRecords(tables.goods, GoodsId::All);
    ExpectRecords(tables.cars, CarId::All);
    ExpectRecords(tables.notices, NoticeId::All);

    const std::vector<int32_t> found{tables.plotId,
                                     tables.grassId,
                                     tables.closedAreaId,
                                     tables.hallId,
                                     tables.floorOpeningId,
                                     tables.removeToolId};
    EXPECT_EQ(found,
              (std::vector<int32_t>{ObjectId::Plot,
                                    ObjectId::Grass,
                                    ObjectId::ClosedArea,
                                    ObjectId::Hall,
                                    ObjectId::FloorOpening,
                                    ObjectId::RemoveTool}));
    EXPECT_GT(tables.placeholderCarId, CarId::Starter);
    EXPECT_GT(tables.objects[ObjectId::TicketMachine].GetApproachCount(0), 0);
}

}  // namespace
}  // namespace game
