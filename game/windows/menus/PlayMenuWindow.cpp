/*
 * Runs a menu of two levels: a set of tabs, and the list of entries under the chosen tab. `cursor`
 * holds the tab and `entryCursor` the entry, or OnTabs while the keys move among the tabs. An
 * update first takes up the answer to an earlier question, then the list, and then passes the keys
 * through Confirm, the mission keys, the arrows and the commands in that order. A chosen entry
 * ends in Choose, which opens a window, sets the field's editor to inspecting, or runs a script.
 * Quitting and pausing a mission ask first, and act in a later update.
 */
#include "game/windows/menus/PlayMenuWindow.h"

#include "game/context/GameContext.h"
#include "game/context/Settings.h"
#include "game/context/progress/MissionTracker.h"
#include "game/context/progress/Unlocks.h"
#include "game/context/saving/Records.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/ScriptId.h"
#include "game/data/messages/MessageQueue.h"
#include "game/data/scripts/Scripts.h"
#include "game/drawing/Sprites.h"
#include "game/field/FieldScreen.h"
#include "game/field/editing/Editor.h"
#include "game/map/GridMap.h"
#include "game/map/MapStatistics.h"
#include "game/map/cells/ShownFloors.h"
#include "game/map/zones/Zones.h"
#include "game/online/OnlineMenuScreen.h"
#include "game/screens/GameApp.h"
#include "game/screens/GameScreenManager.h"
#include "game/screens/views/Setting.h"
#include "game/windows/characters/CharacterListWindow.h"
#include "game/windows/characters/CrewWindow.h"
#include "game/windows/goods/GoodsListWindow.h"
#include "game/windows/goods/GoodsShopWindow.h"
#include "game/windows/menus/HelpPagesWindow.h"
#include "game/windows/menus/SaveNoticeWindow.h"
#include "game/windows/menus/SettingsWindow.h"
#include "game/windows/messages/MapPanWindow.h"
#include "game/windows/messages/MessageWindow.h"
#include "game/windows/projects/NoticeListWindow.h"
#include "game/windows/projects/ProjectSlotsWindow.h"
#include "game/windows/reports/BestScoreWindow.h"
#include "game/windows/reports/PeriodStatisticsWindow.h"
#include "game/windows/station/BuildMenuWindow.h"
#include "game/windows/station/FacilitiesByFloorWindow.h"
#include "game/windows/station/ZoneKindWindow.h"
#include "game/windows/trains/CarTypeCollectionWindow.h"
#include "game/windows/trains/FormationListWindow.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/foundation/program/GameConfig.h"

namespace game {

namespace VirtualKey = vorel::VirtualKey;
using vorel::MakeRef;
using vorel::Text;

namespace {

constexpr Text PauseQuestion = u"Pause the mission? Its progress is kept.";
constexpr Text QuitQuestion = u"Save the game and quit?";
constexpr Text ExtensionPrompt = u"Choose where to extend.";
constexpr Text AreaPrompt = u"Choose an area to open.";

/// Null for one that does more than to open a window.
vorel::Ref<GameWindow> CreateWindowOf(MenuEntry entry) {
    // Spelled out without a default, so that a compiler which warns of unhandled values points
    // here when MenuEntry grows. An entry that only opens a window needs no case in Choose, which
    // hands on to this function whatever it does not treat itself.
    switch (entry) {
        case MenuEntry::Projects:
            return MakeRef<ProjectSlotsWindow>();
        case MenuEntry::Trains:
            return MakeRef<FormationListWindow>();
        case MenuEntry::Lines:
            return CreateZoneKindWindow(nullptr);
        case MenuEntry::Crew:
            return MakeRef<CrewWindow>();
        case MenuEntry::Goods:
            return CreateGoodsList(GoodsListMode::Use);
        case MenuEntry::Accounts:
            return MakeRef<PeriodStatisticsWindow>();
        case MenuEntry::People:
            return CreateCharacterList(CharacterListMode::Browse);
        case MenuEntry::Cars:
            return MakeRef<CarTypeCollectionWindow>();
        case MenuEntry::Facilities:
            return MakeRef<FacilitiesByFloorWindow>();
        case MenuEntry::Save:
            return MakeRef<SaveNoticeWindow>();
        case MenuEntry::Settings:
            return MakeRef<SettingsWindow>();
        case MenuEntry::Help:
            return MakeRef<HelpPagesWindow>();
        case MenuEntry::Station:
        case MenuEntry::Manage:
        case MenuEntry::Office:
        case MenuEntry::More:
        case MenuEntry::Build:
        case MenuEntry::Extend:
        case MenuEntry::NewArea:
        case MenuEntry::Shop:
        case MenuEntry::Records:
        case MenuEntry::Online:
        case MenuEntry::Quit:
        case MenuEntry::Missions:
            break;
    }
    return nullptr;
}

// Called through the callback that ChooseNewArea gives to the pan window, not by ChooseNewArea
// itself.
void PromptForArea(GameContext& context) {
    context.scripts.RunEventScript(ScriptId::ChooseArea);
    context.messages.PushMessage({.text = AreaPrompt, .held = true});
}

}  // namespace

PlayMenuWindow::PlayMenuWindow() : TabbedWindow(WindowKind::PlayMenu) {}

// The tab alone decides the entries, so whoever changes `cursor` while the menu is open must call
// OnTabChanged to bring the list's count in step.
std::span<const MenuEntry> PlayMenuWindow::GetEntries() const {
    return GetCategoryGroup(cursor);
}

// `cursor` is left alone here, so the tab set by ChooseTab or used last remains, while
// `entryCursor` goes back to the tabs.
void PlayMenuWindow::StartKind() {
    figures = StationFigures::Of(context);
    const vorel::IntPair cell = GetEntrySize(Sheet::Interface, InterfacePicture::MenuCell);
    // The row drawer asks for GetEntries() on each call, so after a change of tab it draws the new
    // entries without another SetList. The count does have to follow, through SetListCount: with
    // one left over from a longer tab, `row` would run past the end of the span.
    SetList({.visibleRows = 5,
             .count = static_cast<int>(GetEntries().size()),
             .cellWidth = cell.x,
             .cellHeight = cell.y,
             .highlightHeight = cell.y,
             .rowGap = 2,
             .rowGroup = RegionGroup::TabCursor},
            [this](vorel::Graphics2D& g, int row, int x, int y) { DrawEntry(g, GetEntries()[row], x, y); })
        .SetScrollbarGap(2);
    entryCursor = OnTabs;
    isPadCursorAway = true;
}

// Keeps the entry's place if the new tab has one: from `entryCursor` 4, a tab of three entries
// sends it to 0, and a tab of five leaves it at 4. OnTabs is -1, below any count, so it stays too.
void PlayMenuWindow::OnTabChanged() {
    SetListCount(static_cast<int>(GetEntries().size()));
    if (entryCursor >= list->GetItemCount()) entryCursor = 0;
}

int32_t PlayMenuWindow::GetSettingById(int32_t id) {
    return RegionGroup::Of(id) == RegionGroup::Shortcut ? Shortcut::Notices
                                                        : TabbedWindow::GetSettingById(id);
}

void PlayMenuWindow::SetSettingById(int32_t id, int32_t value) {
    // For a Shortcut id the value names a command to carry out, not something to store. Speed is a
    // toggle: fast gives 0 and normal gives 1, the places of the two in the settings window's
    // choices.
    if (RegionGroup::Of(id) != RegionGroup::Shortcut)
        TabbedWindow::SetSettingById(id, value);
    else if (value == Shortcut::Notices)
        OpenChild(MakeRef<NoticeListWindow>());
    else if (value == Shortcut::Speed)
        TabbedWindow::SetSettingById(Setting::Speed, context.settings.IsFastSpeed() ? 0 : 1);
}

// Keys

void PlayMenuWindow::UpdateKind() {
    TickPicture(InterfacePicture::NewMark);
    TickPicture(InterfacePicture::SaleMark);
    // Only a confirmed quit ends the update here. After a pause, a No or no answer, the keys are
    // still read.
    if (ActOnAnswer()) return;
    // While the keys are on the tabs the list must not take them, because UpdateArrows then uses
    // Up and Down to change the tab.
    if (entryCursor != OnTabs)
        UpdateList(entryCursor);
    else
        list->Update(ScrollGridMenu::Keys::Ignored);  // it can still be dragged

    // The pad's Y also presses Confirm, and its X also Back
    if (PadClicked(PadButton::Y)) return SetSettingById(RegionGroup::Shortcut, Shortcut::Speed);
    if (ConfirmPressed()) return Confirm();
    // Has to come before UpdateCommands: UpdateMissionKeys takes up the pad's X even when there is
    // no mission to act on, so that X does not close the menu as Back.
    if (UpdateMissionKeys()) return;
    UpdateArrows();
    UpdateCommands();
}

/// True: the update ends here.
bool PlayMenuWindow::ActOnAnswer() {
    // The Request tells the two questions apart. A No matches neither test and changes nothing.
    const std::optional<Answer> answer = TakeAnswer();
    if (!answer) return false;
    if (answer->Is(Request::PauseMission, YesButton)) context.missions.Pause();
    const bool quits = answer->Is(Request::Quit, YesButton);
    if (quits) GameApp::Instance().SaveAndEnd();
    return quits;
}

void PlayMenuWindow::Confirm() {
    // From the tabs, the first press only steps into the list; it takes a second one to choose the
    // entry.
    if (entryCursor == OnTabs) {
        entryCursor = 0;
        return;
    }
    const MenuEntry entry = GetEntries()[entryCursor];
    // A locked entry keeps its new mark, which goes only when the entry is chosen after it was
    // unlocked.
    if (context.unlocks.IsCategoryUnlocked(entry)) {
        context.unlocks.ClearCategoryNewMark(entry);
        Choose(entry);
    } else {
        context.scripts.RunEventScript(ScriptId::NotYetAvailable);
    }
}

/// True: one of them was pressed.
bool PlayMenuWindow::UpdateMissionKeys() {
    const MissionTracker& missions = context.missions;
    if (Pressed(ButtonKey::Primary)) {
        StartMission();
    } else if (Pressed(ButtonKey::Secondary)) {
        AskPauseMission();
    } else if (PadClicked(PadButton::X)) {
        // The pad's button works only on the Office tab. A mission may be there without running:
        // IsActive then tells whether to ask about a pause or to let StartMission begin or resume
        // it.
        const bool showsMission = cursor == ToIndex(MenuEntry::Office) &&
                                  context.unlocks.IsCategoryUnlocked(MenuEntry::Missions) &&
                                  !missions.IsFinished() && missions.GetActiveMission();
        if (showsMission) missions.IsActive() ? AskPauseMission() : StartMission();
    } else {
        return false;
    }
    return true;
}

// On an entry only Left matters here, since Up and Down belong to the list. On the tabs,
// CycleUpDown has already changed `cursor` when it returns true, so OnTabChanged must follow at
// once.
void PlayMenuWindow::UpdateArrows() {
    if (entryCursor != OnTabs) {
        if (Pressed(VirtualKey::Left)) ReturnToTabs();
    } else if (CycleUpDown(cursor, MenuTabCount)) {
        OnTabChanged();
    } else if (Pressed(VirtualKey::Right)) {
        entryCursor = 0;
    }
}

void PlayMenuWindow::UpdateCommands() {
    // The pad's cancel button goes back one level at a time, from an entry to the tabs and from
    // there out of the menu. Back from another input closes the menu straight away, even from an
    // entry.
    const bool stepsBack = PadClicked(device.pad.GetCancelPadButton()) && entryCursor != OnTabs;
    if (BackPressed())
        stepsBack ? ReturnToTabs() : CloseWindow();
    else if (InputPressed(CommandLabel::Save))
        Choose(MenuEntry::Save);
    else if (InputPressed(CommandLabel::Website))
        device.webPages.OpenUrl(vorel::GameConfig::WebPageAddress);
    else if (Pressed(VirtualKey::Soft3))
        SetSettingById(RegionGroup::Shortcut, Shortcut::Notices);
}

// The list goes back to its top as well, because Right and Confirm enter it again at entry 0.
void PlayMenuWindow::ReturnToTabs() {
    list->ResetScroll();
    entryCursor = OnTabs;
}

// Deeds

void PlayMenuWindow::Choose(MenuEntry entry) {
    switch (entry) {
        case MenuEntry::Build:
            CloseWindow();
            return OpenChild(MakeRef<BuildMenuWindow>());
        case MenuEntry::Extend:
            return ChooseExtension();
        case MenuEntry::NewArea:
            return ChooseNewArea();
        case MenuEntry::Shop:
            // A second lock besides that of the category: even when the entry is unlocked, the
            // shop stays shut until its opening script has run.
            if (context.scripts.HasScriptRun(ScriptId::ShopOpen))
                return OpenChild(MakeRef<GoodsShopWindow>());
            context.scripts.RunEventScript(ScriptId::NotYetAvailable);
            return;
        case MenuEntry::Records:
            context.profile[ProfileInt::BestScoreSeen] = 1;
            return OpenChild(MakeRef<BestScoreWindow>());
        case MenuEntry::Online:
            return OpenChild(MakeRef<OnlineMenuScreen>());
        case MenuEntry::Quit:
            // Only puts the question. ActOnAnswer saves and ends the game once Yes comes back
            // under Request::Quit.
            return Ask(CreateSimpleMessageWindow(QuitQuestion, YesNoLabels, NoButton), Request::Quit);
        default:
            return OpenChild(CreateWindowOf(entry));
    }
}

void PlayMenuWindow::ChooseExtension() {
    // Tested before anything else is done, so that with nothing free the menu stays open and the
    // editor is not switched.
    if (context.FirstMap().zones.CountAllFreeSubRanges() == 0) {
        context.scripts.RunEventScript(ScriptId::NothingToExtend);
        return;
    }
    context.scripts.RunEventScript(ScriptId::ChooseExtension);
    manager.GetFieldScreen().editor.BeginInspect(InspectTarget::Extension);
    context.messages.PushMessage({.text = ExtensionPrompt, .held = true});
    CloseWindow();
}

void PlayMenuWindow::ChooseNewArea() {
    const GridMap& map = context.FirstMap();
    // Looked for while the menu is still open: if there is none, the script runs and the player is
    // left in the menu.
    const ZoneRecord* area = FindFirstAreaOutward(map);
    if (!area) {
        context.scripts.RunEventScript(ScriptId::NoAreaLeft);
        return;
    }
    CloseWindow();
    manager.GetFieldScreen().editor.BeginInspect(InspectTarget::NewArea);
    context.shownFloors.RevealFloor(area->floor);
    // The callback holds a reference to the context instead of `this`, so it does not depend on
    // the menu, which has been closed by now.
    manager.OpenWindowOnTop(CreateMapPan(map.GetMiddleOnScreen(area->floor, area->anchored),
                                         [&context = context] { PromptForArea(context); }));
}

// The lock is tested here because the Primary button comes straight to this method, without the
// checks made for the pad. A paused mission has to be resumed, not started, as the pause question
// promises that its progress is kept.
void PlayMenuWindow::StartMission() {
    if (!context.unlocks.IsCategoryUnlocked(MenuEntry::Missions)) {
        context.scripts.RunEventScript(ScriptId::NotYetAvailable);
    } else if (context.missions.IsPaused()) {
        context.missions.Resume();
    } else {
        context.missions.Start();
    }
}

// Leaves the mission as it is until ActOnAnswer finds a Yes under Request::PauseMission.
void PlayMenuWindow::AskPauseMission() {
    Ask(CreateSimpleMessageWindow(PauseQuestion, YesNoLabels, NoButton), Request::PauseMission);
}

}  // namespace game
