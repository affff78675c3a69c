/*
 * Builds the entries of the developers' debug menu, each a label with optional callbacks for
 * confirming, stepping, describing and previewing. BuildItems creates an ItemList, whose
 * constructor runs the Add methods in the order the menu shows, and then takes the finished list
 * from it. Counter, Switch and Choose make the common kinds of items, while the free functions
 * above the class hold the longer actions. The callbacks work on the live game, its tables and its
 * records, so what they change stays changed after the menu closes. They keep references to the
 * menu and to the game, which must outlive the items.
 */
#include "game/screens/debug/DebugItems.h"

#include <algorithm>
#include <memory>

#include "game/context/GameContext.h"
#include "game/context/Presenter.h"
#include "game/context/accounts/Income.h"
#include "game/context/accounts/Wallet.h"
#include "game/context/packs/Sounds.h"
#include "game/context/progress/Calendar.h"
#include "game/context/progress/Levels.h"
#include "game/context/progress/MissionTracker.h"
#include "game/context/progress/StatusMeterPanel.h"
#include "game/context/progress/Unlocks.h"
#include "game/context/progress/Visitors.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/Saves.h"
#include "game/context/saving/StageRecords.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/ObjectId.h"
#include "game/data/ids/RecordIds.h"
#include "game/data/ids/ScriptId.h"
#include "game/data/messages/MessageQueue.h"
#include "game/data/messages/Reward.h"
#include "game/data/messages/RewardLists.h"
#include "game/data/projects/ProjectBoard.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/field/FieldScreen.h"
#include "game/field/MapPointer.h"
#include "game/field/painting/MapPainter.h"
#include "game/map/GridMap.h"
#include "game/map/storage/StageLoading.h"
#include "game/screens/GameScreenManager.h"
#include "game/screens/debug/DebugMenuScreen.h"
#include "game/simulation/passengers/Agent.h"
#include "game/windows/menus/HelpPagesWindow.h"
#include "game/windows/messages/DialogTextWindow.h"
#include "game/windows/messages/MessageWindow.h"
#include "game/windows/messages/RewardEntryWindow.h"
#include "game/windows/messages/TemplateWindow.h"
#include "game/windows/projects/TrainingWindow.h"
#include "game/windows/reports/LevelUpWindow.h"
#include "game/windows/reports/RankRewardWindow.h"
#include "game/windows/reports/RankTableWindow.h"
#include "game/windows/reports/YearEndWindow.h"
#include "game/windows/stages/StageActionMenuWindow.h"
#include "game/windows/stages/StageTransitionWindow.h"
#include "game/windows/trains/FormationEditorWindow.h"
#include "game/windows/trains/FormationListWindow.h"
#include "game/windows/trains/ServicePlanWindow.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/GameConfig.h"
#include "library/graphics/drawing/ProfileSampler.h"

namespace game {

using vorel::GameConfig;
using vorel::MakeRef;
using vorel::Ref;
using vorel::Text;

namespace {

constexpr int Plenty = 99;
// The rank given to the first rival in the table; later rivals count down from it.
constexpr int LastRank = 100;
constexpr YearFigures SampleYear = {52'000, 31'000, 21'000, 8'400, 2'300, 61'000, 90'000};
constexpr Text SampleText = u"The quick brown fox catches the 7:42.";

// Indexed by the number of the sound, with the tunes first and the effects from TuneCount on, so
// the order has to match the Sound enum. Numbers past the end are shown as "free".
constexpr Text SoundNames[] = {
    u"Year's end",   u"Rush",       u"Station, cold", u"Station, warm", u"Title intro", u"Title",
    u"Announcement", u"Reward",     u"Good news",     u"Fanfare",       u"Setback",     u"Coin",
    u"Build",        u"Unwrap",     u"Bell",          u"Doors",         u"Arriving",    u"Leaving",
    u"Back",         u"Move",       u"Doors 2",       u"Doors 3",       u"Coin 2",      u"Coin 3",
    u"Arriving 2",   u"Arriving 3", u"Leaving 2",     u"Leaving 3"};

// The kinds of items. The menu's texts are for developers, and are not translated.

DebugItem Counter(const Text& label, std::function<int64_t()> get, std::function<void(int step)> change) {
    // The value is read anew whenever the item is described, so the text also follows changes made
    // elsewhere. The item has no onConfirm; change receives the signed step.
    return {
        .label = label, .onStep = change, .describe = [get] { return u"[" + FormatGrouped(get()) + u"]"; }};
}

DebugItem Switch(const Text& label, std::function<bool()> get, std::function<void(bool)> set) {
    // Confirming and stepping both flip the value, and the direction of the step is ignored. The
    // callbacks hold copies of get and set, so they don't depend on the parameters of this call.
    return {.label = label,
            .onConfirm = [=] { set(!get()); },
            .onStep = [=](int) { set(!get()); },
            .describe = [=] { return Text(get() ? u"[on]" : u"[off]"); }};
}

// Keeps a reference to value, which must therefore outlive the item; a local variable won't do.
DebugItem Switch(const Text& label, bool& value) {
    return Switch(
        label, [&value] { return value; }, [&value](bool on) { value = on; });
}

/// A number that left and right step through, and what Confirm does with it.
struct Choice {
    int count;
    // May be left empty, in which case the item gets no onConfirm.
    std::function<void(int index)> use = {};
    std::function<Text(int index)> name = {};
    std::function<bool(int index)> exists = {};  // the others are skipped
    std::function<void(vorel::Graphics2D& g, int index)> preview = {};
    // Shared because Choose copies the Choice into several callbacks: with a plain int, each copy
    // would count for itself, and stepping would not change what is described or used. It also
    // lets code outside the item set the starting index or read the current one.
    std::shared_ptr<int> index = std::make_shared<int>(0);
};

DebugItem Choose(const Text& label, const Choice& choice) {
    DebugItem item = {label};
    item.onStep = [choice](int step) {
        // Tries at most count positions, so the loop ends even if none of them exists. With a
        // count of 4 where only 1 and 3 exist, a step of 1 from index 1 passes over 2 and stops at
        // 3. With a count of 0 the body never runs, so Wrap isn't asked to wrap into an empty
        // range.
        for (int left = choice.count; left > 0; --left) {
            *choice.index = Wrap(*choice.index + step, choice.count);
            if (!choice.exists || choice.exists(*choice.index)) return;
        }
    };
    item.describe = [choice] {
        // At index 2 of 5 this gives "[2/4]", or "[Coin: 2/4]" if the name is "Coin": the second
        // number is the last index, not the count.
        const Text name = choice.name ? choice.name(*choice.index) + u": " : u"";
        return u"[" + name + FormatNumber(*choice.index) + u"/" + FormatNumber(choice.count - 1) + u"]";
    };
    if (choice.use) item.onConfirm = [choice] { choice.use(*choice.index); };
    if (choice.preview)
        item.drawPreview = [choice](vorel::Graphics2D& g) { choice.preview(g, *choice.index); };
    return item;
}

/// What the layout of an announcement can't do without.
std::vector<int32_t> GetSampleData(TemplateLayout layout) {
    using enum TemplateLayout;
    // Several layouts share one set of values. A layout that isn't listed gets an empty list, so a
    // new one that needs data must be given a case here.
    switch (layout) {
        case Portrait:
        case Gift:
        case StaffPortrait:
            return {CharacterId::SampleRecruit};
        case WalkOn:
            return {CharacterId::DefaultTraveller};
        case Introduction:
            return {0, 1};
        case ObjectOffer:
        case ObjectLevel:
        case Object:
            return {ObjectId::LevelUpSample, 0};
        case Car:
            return {CarId::Starter, 0};
        case Reward:
            return {ToIndex(RewardType::Money), -1, Plenty};
        case GoodsReveal:
            return {ToIndex(RewardType::Money), GoodsId::ShopSign};
        default:
            return {};
    }
}

// What the items do, as far as that takes more than a line

void RaiseStation(GameContext& context) {
    // The points come from the last row of the level table, in the column of the current stage.
    // Points and level are written straight into the record, so nothing that LevelUp does happens
    // here.
    const LevelDefinition& last = context.tables.levels[context.tables.levels.GetSize() - 1];
    context.game[GameInt::Points] = last.pointsToNext.at(context.stages.GetCurrentStageId());
    context.game[GameInt::Level] = Levels::MaxLevel;
}

void RaisePassengers(GameContext& context) {
    // Staff are left out because their highest level isn't this common maximum but comes from
    // their own bonus definition, which RaiseStaff reads.
    for (CharacterDefinition& character : context.tables.characters)
        if (character.role != Role::Staff) character.level = CharacterDefinition::MaxLevel;
}

void RaiseStaff(GameContext& context) {
    // A negative bonusIndex means there is no bonus definition to take a top level from, so such
    // staff keep their level.
    for (CharacterDefinition& character : context.tables.characters)
        if (character.role == Role::Staff && character.bonusIndex >= 0)
            character.level = character.GetBonusDefinition().topLevel;
}

void RecommendAllStaff(GameContext& context) {
    for (CharacterDefinition& character : context.tables.characters)
        if (character.recommendedStaff >= 0) character.Recommend();
}

void StockAllObjects(GameContext& context) {
    for (ObjectDefinition& object : context.tables.objects) {
        // Adds to what is there, so using the item twice gives 198 more of each object.
        object.AddStock(Plenty);
        object.SetUnlocked(true);
    }
}

void StockAllCars(GameContext& context) {
    for (CarTypeDefinition& car : context.tables.cars) {
        car.SetUnlocked(true);
        car.AddOwned(Plenty);
    }
}

void StepMonth(GameContext& context, int step) {
    // The record counts months from 0, while SeasonOfMonth expects them from 1. A step of 1 from
    // the last month wraps to month 0 and asks for the season of month 1; the year stays the same.
    const int month = Wrap(context.calendar.GetMonthIndex() + step, MonthsPerYear);
    const Season season = SeasonOfMonth(month + 1);
    context.game[GameInt::Month] = month;
    context.game[GameInt::Season] = ToIndex(season);
    // The season is a record of its own and its pictures are loaded separately, so month, season
    // and background have to be changed together or they would disagree.
    context.presenter.LoadBackground(season);
}

void UnlockMenu(GameContext& context) {
    for (int entry = 0; entry < MenuEntryCount; ++entry)
        context.unlocks.UnlockCategory(static_cast<MenuEntry>(entry), NewMark::Yes);
}

void ForgetCelebrities(GameContext& context) {
    for (CharacterDefinition& character : context.tables.characters)
        if (character.passengerGroup == PassengerGroup::Celebrities)
            character.state = CharacterState::Unknown;
}

void RemovePassengers(GameContext& context) {
    std::vector<Ref<Agent>>& agents = context.FirstMap().GetAgents();
    // Must come before the list is cleared, while the agents can still be reached; otherwise
    // whatever they reserved would not be released here. The list is the map's own, not a copy, so
    // clearing it empties the map, and the visitors are then counted again to match.
    for (const Ref<Agent>& agent : agents) agent->ReleaseReservation();
    agents.clear();
    context.visitors.RecountCharactersOnMap();
}

void GiveLevelRewards(GameContext& context) {
    for (const int32_t level : CommandChoiceTable::RewardLevels)
        CommandChoiceTable::RunChoice(context, level, 0, CharacterId::DefaultTraveller);
}

int GetSender(const RewardDefinition& notice) {
    // A negative sender means that the notice names none, so a sample character stands in.
    return notice.sender < 0 ? CharacterId::SampleSender : notice.sender;
}

void PostAllNotices(GameContext& context) {
    // Notices about projects need a project to refer to and get number 0; the others get -1 for
    // none.
    for (const RewardDefinition& notice : context.tables.notices)
        context.rewards.CreateEntry(
            notice.id, GetSender(notice), notice.group == NoticeGroup::Projects ? 0 : -1, SampleText);
}

void PostCampaignResults(GameContext& context) {
    // Each campaign project gets an entry for both outcomes, so three campaigns make six entries.
    for (const int notice : {NoticeId::CampaignDone, NoticeId::CampaignDoneWell})
        for (const ProjectDefinition& project : context.tables.projects)
            if (project.category == ProjectCategory::Campaign)
                context.rewards.CreateEntry(
                    notice, CharacterId::SampleSender, project.id, project.GetLinkedName());
}

void GoToYearEnd(GameContext& context) {
    // Months count from 0, so this is the last one. The time is set to ten seconds before the
    // day's end, which leaves the turn of the day to the running game.
    context.game[GameInt::Month] = MonthsPerYear - 1;
    context.game[GameInt::SecondOfDay] = SecondsPerDay - 10;
}

void RankAllFirst(GameContext& context) {
    // Stages whose record isn't in use are passed over, so no rank is written for them.
    for (const StageDefinition& stage : context.tables.stages)
        if (context.stages.IsStageRecordUsed(stage.id))
            context.profile.GetStage(stage.id)[StageInt::Rank] = 1;
}

Ref<GameWindow> MakeSampleAnnouncement(GameContext& context, int entry) {
    const TemplateLayout layout = context.tables.templates[entry].layout;
    // Changes the sample object in the live table, and the new level remains after the window is
    // gone.
    if (layout == TemplateLayout::ObjectLevel) context.tables.objects[ObjectId::LevelUpSample].level = 2;
    const Text arguments = context.tables.characters[CharacterId::SampleRecruit].name + u"\t1";
    return CreateFromMessageTemplate(entry, arguments, GetSampleData(layout));
}

Ref<GameWindow> MakeSampleTraining(GameContext& context) {
    // A project already in the first slot is kept and shown. Only an empty slot is filled with the
    // sample, and it stays filled afterwards.
    if (!context.projects.GetSlot(0)) context.projects.OpenSlot(0, CharacterId::SampleStaff);
    return CreateTrainingWindow(0);
}

Ref<GameWindow> MakeSampleActionMenu(int stage) {
    using enum StageAction;
    // Picked by the stage number, so stage must be 0, 1 or 2. AddMessageWindows passes the
    // matching count of 3, which has to grow along with this list.
    const std::vector<StageAction> samples[] = {
        {NewGame}, {StartOver, Continue}, {StartOverForTokens, Continue}};
    return CreateStageActionMenu(stage, samples[stage], SaveFirst::Yes);
}

/// Lines the items up. What they keep of it are references to the menu and the game, never to itself.
class ItemList {
public:
    explicit ItemList(DebugMenuScreen& menu);
    // Moves the items out, so call it once, when the list is complete.
    std::vector<DebugItem> Take() { return std::move(items); }

private:
    using Deed = std::function<void(GameContext& context)>;
    using WindowMaker = std::function<Ref<GameWindow>(int index)>;

    void Add(DebugItem item) { items.push_back(std::move(item)); }
    void AddDeed(const Text& label, const Deed& deed);
    /// The menu closes, so that it can be seen.
    void AddClosingDeed(const Text& label, const Deed& deed);
    void AddViewer(const Text& label, DebugViewer (*make)());
    void AddWindow(const Text& label, const std::function<Ref<GameWindow>()>& make);
    void AddWindows(const Text& label, int count, const WindowMaker& make);
    template <typename Record>
    void AddCommand(const Text& label, Command command, const Table<Record>& table);

    void AddBuildKind();
    void AddUnlocks();
    void AddCounters();
    void AddProgress();
    void AddSwitches();
    void AddEvents();
    void AddSounds();
    void AddMessageWindows();
    void AddOtherWindows();
    void AddGifts();
    void AddViewSettings();
    void AddMeasurements();
    void AddNotices();

    DebugMenuScreen& menu;
    // Must stay above tables, which is initialised from it: members are set up in the order of
    // their declaration.
    GameContext& context = GameContext::Instance();
    MasterDataTables& tables = context.tables;
    FieldScreen& field = GameScreenManager::GetInstance().GetFieldScreen();
    std::vector<DebugItem> items;
};

ItemList::ItemList(DebugMenuScreen& menu) : menu(menu) {
    // The order of these calls is the order of the items in the menu.
    AddViewer(u"Remarks", MakeRemarkViewer);
    AddViewer(u"Balloons", MakeBalloonViewer);
    AddBuildKind();
    AddUnlocks();
    AddCounters();
    AddProgress();
    AddSwitches();
    AddEvents();
    AddSounds();
    AddViewer(u"Poses", MakePoseViewer);
    AddMessageWindows();
    AddOtherWindows();
    AddGifts();
    AddViewSettings();
    AddMeasurements();
    AddNotices();
}

void ItemList::AddDeed(const Text& label, const Deed& deed) {
    // The capture binds to the game context itself and not to this object, which is gone by the
    // time an item is used. The other Add methods capture the menu in the same way.
    Add({label, [&context = context, deed] { deed(context); }});
}

void ItemList::AddClosingDeed(const Text& label, const Deed& deed) {
    AddDeed(label, [&menu = menu, deed](GameContext& context) {
        deed(context);
        menu.CloseChildWindow();
    });
}

void ItemList::AddViewer(const Text& label, DebugViewer (*make)()) {
    // Only the function pointer is kept; the viewer is made when the item is confirmed, not while
    // the menu is being built.
    Add({label, [&menu = menu, make] { menu.ShowViewer(make()); }});
}

void ItemList::AddWindow(const Text& label, const std::function<Ref<GameWindow>()>& make) {
    Add({label, [&menu = menu, make] { menu.OpenChild(make()); }});
}

void ItemList::AddWindows(const Text& label, int count, const WindowMaker& make) {
    // No name is passed, so these items show just the index and the last index.
    Add(Choose(label, {count, [&menu = menu, make](int index) { menu.OpenChild(make(index)); }}));
}

template <typename Record>
void ItemList::AddCommand(const Text& label, Command command, const Table<Record>& table) {
    // Ids can have gaps, so both callbacks look the id up first: on a gap the item reads "none"
    // and confirming does nothing. The table is kept by reference and must live as long as the
    // item.
    const auto run = [&context = context, &table, command](int id) {
        if (table.Find(id)) context.scripts.EventCommandDispatch({command, {id}});
    };
    const auto name = [&table](int id) { return table.Find(id) ? table[id].name : Text(u"none"); };
    Add(Choose(label, {table.GetSize(), run, name}));
}

void ItemList::AddBuildKind() {
    constexpr int32_t FirstKind = 2;
    // Index 0 stands for kind 2 and index 1 for kind 3. The index is set from the current
    // configuration before the item is made, so the menu opens on the kind in force.
    const Choice kind = {.count = 2,
                         .name = [](int index) { return u"kind " + FormatNumber(FirstKind + index); }};
    *kind.index = GameConfig::BuildKind == FirstKind ? 0 : 1;
    Add(Choose(u"Build kind", kind));
    // The choice has no use callback, so confirming does nothing; the kind is written when onRest
    // runs. It reads the same shared index that stepping changes.
    items.back().onRest = [index = kind.index] { GameConfig::BuildKind = FirstKind + *index; };
}

void ItemList::AddUnlocks() {
    AddDeed(u"Objects to top level", [](GameContext& context) {
        for (ObjectDefinition& object : context.tables.objects) object.level = object.maxLevel;
    });
    AddDeed(u"Passengers to top level", RaisePassengers);
    AddDeed(u"Station to top level", RaiseStation);
    AddDeed(u"Staff to top level", RaiseStaff);
    AddDeed(u"Know all characters", [](GameContext& context) {
        for (CharacterDefinition& character : context.tables.characters)
            character.state = CharacterState::Known;
    });
    AddDeed(u"Recommend all staff", RecommendAllStaff);
    AddDeed(u"Stock all objects", StockAllObjects);
    AddDeed(u"Stock all cars", StockAllCars);
    AddDeed(u"Stock all goods", [](GameContext& context) {
        for (GoodsDefinition& goods : context.tables.goods) goods.AddCount(Plenty);
    });
    AddDeed(u"Open all projects", [](GameContext& context) {
        for (ProjectDefinition& project : context.tables.projects) project.SetState(ProjectState::Available);
    });
    AddDeed(u"Open all stages", [](GameContext& context) {
        for (StageDefinition& stage : context.tables.stages) stage.Unlock();
    });
}

void ItemList::AddCounters() {
    Wallet& wallet = context.wallet;
    Calendar& calendar = context.calendar;
    // Makes a counter for a number in the game record, with a lower limit but no upper one. Points
    // at 500 stepped down by 1000 would be -500 and are held at 0; the level can't go below 1. The
    // record is bound to a local reference so that the inner callbacks capture it and not this
    // object.
    const auto addSlot = [this](const Text& label, GameInt slot, int32_t stride, int32_t least) {
        GameRecord& game = context.game;
        Add(Counter(
            label,
            [&game, slot] { return game[slot]; },
            [=, &game](int step) { game[slot] = std::max(game[slot] + step * stride, least); }));
    };
    Add(Counter(
        u"Money",
        [&wallet] { return wallet.GetMoney(); },
        [&wallet](int step) { step > 0 ? wallet.AddMoney(10'000) : wallet.SubtractMoney(10'000); }));
    Add(Counter(
        u"Tokens",
        [&wallet] { return wallet.GetTokens(); },
        [&profile = context.profile](int step) {
            // Written straight to the profile, and wrapped where the wallet's balance ends:
            // stepping down from 0 tokens leads to 10 below MaxBalance.
            profile[ProfileInt::Tokens] = Wrap(profile[ProfileInt::Tokens] + 10 * step, Wallet::MaxBalance);
        }));
    Add(Counter(
        u"Goodwill",
        [&wallet] { return wallet.GetGoodwill(); },
        [&wallet](int step) { step > 0 ? wallet.AddGoodwill(10) : wallet.SubtractGoodwill(10); }));
    addSlot(u"Points", GameInt::Points, 1000, 0);
    addSlot(u"Level", GameInt::Level, 1, 1);
    Add(Counter(
        u"Year",
        [&calendar] { return calendar.GetYearIndex() + 1; },
        [&calendar](int step) { step > 0 ? calendar.AddYears(1) : calendar.SubtractYears(1); }));
    Add(Counter(
        u"Month",
        [&calendar] { return calendar.GetMonthIndex() + 1; },
        [&context = context](int step) { StepMonth(context, step); }));
}

void ItemList::AddProgress() {
    AddDeed(u"Open the whole menu", UnlockMenu);
    AddClosingDeed(u"Choose a stage", [](GameContext& context) { context.presenter.ShowStageSelect(); });
    AddDeed(u"Forget the celebrities", ForgetCelebrities);
    AddClosingDeed(u"Level up, if due", [](GameContext& context) { context.levels.LevelUp(); });
    AddDeed(u"Let all scripts run again", [](GameContext& context) {
        for (EventScript& script : context.tables.scripts) script.runCount = 0;
    });
    Add(Switch(u"Cell info", field.showsCellInfo));
    // Script ids can have gaps, which stepping passes over. The two references differ: the one for
    // use runs scripts, the one for exists is the table that defines them.
    Add(Choose(u"Run a script",
               {.count = tables.scripts.GetSize(),
                .use = [&scripts = context.scripts](int id) { scripts.RunEventScript(id); },
                .exists = [&scripts = tables.scripts](int id) { return scripts.Find(id) != nullptr; }}));
}

void ItemList::AddSwitches() {
    MissionTracker& missions = context.missions;
    // A reference to the meter's own switches, so the items below change them directly.
    StatusMeterPanel::DeveloperSwitches& switches = context.meter.GetDeveloperSwitches();
    Add(Switch(
        u"Quick missions",
        [&missions] { return missions.AreMissionsQuick(); },
        [&missions](bool on) { missions.SetMissionsQuick(on); }));
    AddDeed(u"Open all charters", [](GameContext& context) {
        for (TrainServiceDefinition& charter : context.tables.charters) charter.SetUnlocked(true);
    });
    Add(Switch(u"Guests always come", switches.guestsAlwaysCome));
    Add(Switch(u"Full charters", switches.fullCharters));
    AddWindow(u"Order charters", [] { return MakeRef<ServicePlanWindow>(); });
    AddDeed(u"Remove all passengers", RemovePassengers);
    AddDeed(u"Post a message",
            [](GameContext& context) { context.messages.PushMessage({.text = SampleText}); });
    Add(Switch(
        u"Load after saving",
        [&saves = context.saves] { return saves.AreSavesChecked(); },
        [&saves = context.saves](bool on) { saves.SetSavesChecked(on); }));
    // The first rival is shown with rank 100, the second with 99 and so on, which expects the
    // table to begin with the last rank.
    AddWindows(u"Prizes of a rank", tables.rivals.GetSize(), [&rivals = tables.rivals](int index) {
        return CreateRankRewardWindow(LastRank - index, rivals[index]);
    });
    Add(Switch(u"Unlimited visitors", switches.unlimitedVisitors));
}

void ItemList::AddEvents() {
    AddClosingDeed(u"All gifts of a passenger", GiveLevelRewards);
    Add(Switch(u"Passenger numbers", field.painter.showsAgentNumbers));
    AddClosingDeed(u"Run the test script",
                   [](GameContext& context) { context.scripts.RunEventScript(ScriptId::DeveloperTest); });
    AddClosingDeed(u"Collect rent", [](GameContext& context) { context.income.CollectMoneyFromObjects(); });
    AddClosingDeed(u"Collect takings",
                   [](GameContext& context) { context.income.CollectIncomeByType(IncomeKind::Money); });
    AddClosingDeed(u"Collect goodwill",
                   [](GameContext& context) { context.income.CollectIncomeByType(IncomeKind::Goodwill); });
    AddClosingDeed(u"Grow the sites",
                   [](GameContext& context) { RefreshAfterStagePart(context.FirstMap()); });
    AddClosingDeed(u"Grow the town", [](GameContext& context) { LoadNextStagePart(context.FirstMap()); });
}

void ItemList::AddSounds() {
    Sounds& sounds = context.sounds;
    // Also serves the effects, whose numbers lie beyond the tunes, so the limit is the length of
    // the whole list.
    const auto name = [](int sound) {
        return sound < std::ssize(SoundNames) ? SoundNames[sound] : Text(u"free");
    };
    const auto playTune = [&sounds](int index) {
        sounds.StopListedSounds();
        sounds.PlayExclusiveSound(static_cast<Sound>(index));
    };
    const Choice tunes = {TuneCount, playTune, name};
    // Shares the index of the tune item, so it stops the tune selected there at that moment, not
    // the one selected when the menu was built. Effects are numbered after the tunes: index 0 is
    // sound TuneCount.
    const auto playEffect = [&sounds, tune = tunes.index](int index) {
        sounds.StopSound(static_cast<Sound>(*tune));
        sounds.StopListedSounds();
        sounds.RequestSound(static_cast<Sound>(TuneCount + index));
    };
    Add(Choose(u"Tune", tunes));
    Add(Choose(u"Sound",
               {SoundCount - TuneCount, playEffect, [name](int index) { return name(TuneCount + index); }}));
}

void ItemList::AddMessageWindows() {
    // The transition is made with SaveFirst::No and a fresh start, so choosing a stage here
    // doesn't ask for the running game to be saved first.
    const auto beginAt = [&menu = menu](int stage) {
        menu.OpenChild(CreateStageTransition(stage, SaveFirst::No, Saves::Start::Afresh));
        menu.CloseChildWindow();
    };
    const auto stageName = [&stages = tables.stages](int stage) { return stages[stage].name; };
    Add(Choose(u"New game at", {tables.stages.GetSize(), beginAt, stageName}));
    // Counts on Thanks being the last mode; one placed after it in the enum would not be reachable
    // here.
    AddWindows(u"Message", ToIndex(MessageMode::Thanks) + 1, [](int mode) {
        return CreateMessageWindow(static_cast<MessageMode>(mode), SampleText, OkLabel);
    });
    AddWindows(u"Announcement", tables.templates.GetSize(), [&context = context](int entry) {
        return MakeSampleAnnouncement(context, entry);
    });
    AddWindows(
        u"Dialog", tables.dialogs.GetSize(), [](int entry) { return CreateTextWindowFromEntry(entry); });
    // The window gets an entry made for it alone, already marked as granted, and not one of the
    // posted entries.
    AddWindows(u"Letter", tables.letters.GetSize(), [](int letter) {
        return CreateRewardEntryWindow(letter, u"", MakeRef<RewardEntry>(RewardEntry{.granted = true}));
    });
    AddWindow(u"Help", [] { return MakeRef<HelpPagesWindow>(); });
    AddWindows(u"Stage actions", 3, MakeSampleActionMenu);
}

void ItemList::AddOtherWindows() {
    // Sends the notice through the message queue, whereas PostAllNotices creates reward entries
    // directly. The project follows the same rule there: 0 for project notices, -1 for the rest.
    const auto postNotice = [&context = context, &menu = menu](int id) {
        const RewardDefinition& notice = context.tables.notices[id];
        context.messages.PushMessage({.type = MessageType::Notice,
                                      .value = GetSender(notice),
                                      .text = notice.messageText,
                                      .notice = id,
                                      .project = notice.group == NoticeGroup::Projects ? 0 : -1});
        menu.CloseChildWindow();
    };
    AddWindow(u"Trains", [] { return MakeRef<FormationListWindow>(); });
    AddWindow(u"Edit the first train", [] { return CreateFormationEditor(0); });
    Add(Choose(u"Post a notice", {tables.notices.GetSize(), postNotice}));
    AddWindow(u"Training", [&context = context] { return MakeSampleTraining(context); });
    AddClosingDeed(u"Month's report", [](GameContext& context) { context.presenter.ShowMonthReport(0); });
    AddWindow(u"Level-up notice", [] { return CreateLevelUpWindow(0, 0, 0); });
    Add(Switch(u"Sky by the hour", field.painter.hasSkyBackground));
    AddWindow(u"Year's report", [] { return CreateYearEndWindow(SampleYear); });
    AddWindow(u"Ranking",
              [] { return MakeRef<RankTableWindow>(GameContext::Instance().stages.GetCurrentStageRank()); });
    // Each text holds a label and a value, parted by a bar. The three windows are opened in one
    // go, without waiting for the one before to close.
    Add({u"Three values", [&menu = menu] {
             for (const Text& text :
                  {Text(u"Weather|Fine"), Text(u"Mood|Sunny"), u"Coins|" + FormatGrouped(100'000)})
                 menu.OpenChild(CreateMessageWindow(MessageMode::LabelledValue, text, OkLabel));
         }});
}

void ItemList::AddGifts() {
    AddCommand(u"Meet", Command::MeetCharacter, tables.characters);
    AddCommand(u"Give an object", Command::GiveObject, tables.objects);
    AddCommand(u"Give a car", Command::GiveCar, tables.cars);
    AddCommand(u"Open a line", Command::UnlockLine, tables.lines);
    // Runs from 0 to 998, since the count itself is never reached. It starts at 1, because
    // confirming at 0 would advance the slots by nothing.
    const Choice seconds = {999,
                            [&projects = context.projects](int amount) { projects.AdvanceSlots(amount); }};
    *seconds.index = 1;
    Add(Choose(u"Work seconds", seconds));
}

void ItemList::AddViewSettings() {
    // Refers to the painter's own setting, so a step takes effect without being passed on. Steps
    // are 10 percent and wrap at 10,000: going down from 0 leads to 9990.
    int& depth = field.painter.sprites.depthPercent;
    Add(Switch(u"Button bar", GameConfig::ButtonBarShown));
    Add(Switch(
        u"Free scrolling",
        [&context = context] { return context.FirstMap().IsFreeScroll(); },
        [&context = context](bool on) { context.FirstMap().SetFreeScroll(on); }));
    Add(Switch(u"Pick passengers", field.pointer.debugPickEnabled));
    AddViewer(u"Atlas", MakeAtlasViewer);
    Add(Counter(
        u"Depth, percent",
        [&depth] { return depth; },
        [&depth](int step) { depth = Wrap(depth + 10 * step, 10'000); }));
}

void ItemList::AddMeasurements() {
    using vorel::DebugLog;
    using vorel::ProfileSampler;
    // The text is asked of the sampler each time, with "shown" tested before "recording", since
    // running and frozen are told apart only while the overlay is visible.
    Add({.label = u"Timing overlay", .onConfirm = ProfileSampler::CycleMode, .describe = [] {
             if (!ProfileSampler::IsShown()) return Text(u"[off]");
             return Text(ProfileSampler::IsRecording() ? u"[running]" : u"[frozen]");
         }});
    const auto addReport = [this](const Text& label, void (*begin)()) {
        AddClosingDeed(label, [begin](GameContext&) {
            // Logging is switched on before the report begins, so that its output isn't lost to a
            // disabled log. It stays on afterwards.
            GameConfig::LoggingEnabled = true;
            begin();
        });
    };
    addReport(u"Log what is drawn", DebugLog::BeginEventCount);
    addReport(u"Log where it is drawn", DebugLog::BeginDrawRecords);
}

void ItemList::AddNotices() {
    AddClosingDeed(u"Post all notices", PostAllNotices);
    // This item and the next have a preview but no use, so stepping changes what is drawn and
    // confirming does nothing.
    Add(Choose(u"Look at a notice", {.count = tables.notices.GetSize(), .preview = DrawNoticePreview}));
    Add(Choose(u"Look at a hint", {.count = tables.hints.GetSize(), .preview = DrawHintPreview}));
    AddClosingDeed(u"Post all campaign results", PostCampaignResults);
    AddClosingDeed(u"Post new projects", [](GameContext& context) {
        context.messages.PushMessage({.type = MessageType::NewProjects, .count = Plenty});
    });
    AddClosingDeed(u"Turn the daily stamp back", [](GameContext& context) {
        // A full day below zero, so the stamp lies a day back even when measured from time 0.
        context.profile[ProfileLong::DailyStamp] = -MillisecondsPerDay;
    });
    AddClosingDeed(u"To the year's last minute", GoToYearEnd);
    AddDeed(u"Rank all stations first", RankAllFirst);
}

}  // namespace

std::vector<DebugItem> BuildItems(DebugMenuScreen& menu) {
    // The ItemList lives only for this statement. The items can outlast it because they refer to
    // the menu and the game, never to the list.
    return ItemList(menu).Take();
}

}  // namespace game
