/*
 * Lists the projects of one category on two pages, those that can be started and those that are
 * locked, and for campaigns draws a summary of the town above the first. ShowPage fetches the rows
 * from the project board, and both drawing and choosing read what it stored, so a change of page
 * or of the board has to go through it again. Confirm leads to Choose, which offers to unlock on
 * the locked page and otherwise goes on towards the start of the project. The answer about
 * unlocking comes back in a later update, and Unlock then acts on the row still under the cursor.
 */
#include "game/windows/projects/ProjectListWindow.h"

#include "game/context/GameContext.h"
#include "game/context/progress/Levels.h"
#include "game/context/progress/Unlocks.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/DigitFont.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/PanelPicture.h"
#include "game/data/projects/ProjectWork.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/SpriteNumbers.h"
#include "game/drawing/Sprites.h"
#include "game/map/GridMap.h"
#include "game/map/MapStatistics.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/messages/FadeNoticeWindow.h"
#include "game/windows/messages/MessageWindow.h"
#include "game/windows/projects/ProjectConfirmWindow.h"
#include "game/windows/projects/ProjectDrawing.h"
#include "game/windows/projects/ProjectStartWindow.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::Text;

namespace {

constexpr Text AvailableLabel = u"Available", LockedLabel = u"Locked";
constexpr Text LockedHint = u"Meet the condition, or unlock with tokens.";
constexpr Text UnlockQuestion = u"Unlock this project now,<br>without its condition?";
constexpr Text UnlockLabel = u"Unlock";
constexpr Text UnlockedText = u"Project unlocked:<br>{0} {1}";
constexpr Text TownLabels[] = {u"Appeal", u"Next level", u"Points", u"Town"};

// The values are also what pageIndex holds, and PageCount tells the paged list how many pages
// there are, so it has to stay last.
enum Page { AvailablePage, LockedPage, PageCount };

struct CategoryTraits {
    WindowKind kind;
    Text title;
    Text use;  // of what comes of them
};
// Looked up by category, so the rows must keep the order of ProjectCategory. The null text of the
// campaigns is never drawn, because DrawProjects returns before that line for them.
constexpr EnumArray<ProjectCategory, CategoryTraits, ProjectCategoryCount> Categories = {
    {WindowKind::CarProjects, u"Car projects", u"New cars for our trains, for goodwill."},
    {WindowKind::ObjectProjects, u"Facility projects", u"New facilities, and more of those we know."},
    {WindowKind::Campaigns, u"Campaigns", nullptr},  // each tells its own
};

/// What campaigns work on, over the view of the town.
void DrawTownSummary(Graphics2D& g, const GameContext& context) {
    constexpr Column Labels = {54, 54, 16};
    constexpr int ValueX = 112;
    const GridMap& map = context.FirstMap();
    DrawPanelPicture(g, 8, 48, PanelPicture::StageView, map.GetStageDefinition().picture);
    // Whitens the picture so that dark text can be read on it, which is why it comes after the
    // picture and before the labels.
    FillRectAlpha(g, Palette::White, {50, 50, 175, 76}, 192);
    DrawTextLines(g, TownLabels, Labels, Palette::Ink, 10);

    // The values take their y from the same column as the labels, which keeps each level with its
    // own.
    DrawGroupedNumber(g, AverageAppeal(map), DigitFont::Dark, ValueX, Labels.GetY(0));
    DrawSheetAnimation(
        g, InterfacePicture::Gauge, ValueX, Labels.GetY(1), context.levels.LevelProgressPercent());
    DrawNumberBox(g,
                  context.levels.PointsToNextLevel(),
                  DigitFont::Small,
                  ValueX + 103,
                  Labels.GetY(1) + 2,
                  Anchor::Right);
    DrawGroupedNumber(g, context.levels.GetPoints(), DigitFont::Dark, ValueX, Labels.GetY(2));
    for (int interest = ToIndex(Interest::Food); interest < InterestCount; ++interest) {
        // Counts from interest 1, so that one stands at ValueX, 112, the next at 130, and so on in
        // steps of 18.
        const int x = ValueX + 18 * (interest - 1);
        DrawIndexedMark(g, static_cast<Interest>(interest), x, Labels.GetY(3) - 2);
        DrawNumberBox(g,
                      GetAttributeTotal(map, interest),
                      DigitFont::Small,
                      x + 8,
                      Labels.GetY(3) + 15,
                      Anchor::HCenter);
    }
}

}  // namespace

// Here `category` means the parameter in both places, so the base can be given its window kind
// before the member is set.
ProjectListWindow::ProjectListWindow(ProjectCategory category, int position)
    : ProjectStartingWindow(Categories[category].kind, position), category(category) {}

bool ProjectListWindow::ShowsLocked() const {
    return pageIndex == LockedPage;
}

void ProjectListWindow::StartKind() {
    pageCount = PageCount;
    SetList({.cellWidth = ProjectRowWidth,
             .cellHeight = ProjectRowHeight,
             .highlightHeight = ProjectRowHeight,
             .rowGap = 1},
            [this](Graphics2D& g, int index, int x, int y) { DrawRow(g, index, x, y); });
    // Has to follow SetList, because ShowPage adjusts the list and gives it its count.
    ShowPage(AvailablePage);
}

void ProjectListWindow::ShowPage(int page) {
    const ProjectBoard& board = context.projects;
    // Must be set first: ShowsLocked and ShowsTown, used in the lines below, both read it.
    pageIndex = page;
    cursor = 0;
    projects = ShowsLocked() ? board.GetLockedProjects(category) : board.GetAvailableProjects(category);
    // Matched to the projects by index alone, so both calls must give the same order. On the other
    // page old conditions may remain, but DrawRow doesn't read them there.
    if (ShowsLocked()) conditions = board.DescribeLockedConditions(category);
    // The town takes the upper part of the window, so beside it there is room for 3 rows instead
    // of 5.
    list->SetVisibleRows(ShowsTown() ? 3 : 5).SetMaxViewHeight(ShowsTown() ? 101 : 184);
    SetListCount(std::ssize(projects));
}

// Does at most one thing per update: whatever reloads the page or opens a window returns at once,
// so a key press can't also act on rows that have just changed.
void ProjectListWindow::UpdateKind() {
    TickPicture(InterfacePicture::NewMark);
    // The question was asked about the row under the cursor, and a row was there, since Choose is
    // called only when the page isn't empty.
    if (const auto answer = TakeAnswer(); answer && answer->Is(Request::UnlockProject, YesButton))
        return Unlock(*projects[cursor]);

    if (UpdatePagedList()) return ShowPage(pageIndex);
    // An empty page has no project under the cursor, so the check must come before the lookup.
    if (ConfirmPressed() && !projects.empty()) return Choose(*projects[cursor]);
    if (Pressed(ButtonKey::Primary)) return ShowPage(AvailablePage);
    if (Pressed(ButtonKey::Secondary)) return ShowPage(LockedPage);
    CloseOnBack();
}

// The locked page is dealt with first, whatever the category. After that a car project gets its
// own confirmation, a facility project goes straight to the question of the base class, and a
// campaign shows its details before that question.
void ProjectListWindow::Choose(ProjectDefinition& project) {
    if (ShowsLocked()) {
        const Text labels = PayOrNoLabels(project.unlockCost, UnlockLabel);
        return Ask(CreateSimpleMessageWindow(UnlockQuestion, labels, NoButton, Categories[category].title),
                   Request::UnlockProject);
    }
    switch (category) {
        case ProjectCategory::Car:
            return OpenChild(CreateCarProjectConfirm(position, project));
        case ProjectCategory::Object:
            return AskToStart(project);
        case ProjectCategory::Campaign:
            return OpenChild(CreateProjectStart(position, project));
    }
}

// Ends without a change to the page if the purchase doesn't go through. Otherwise the page is
// fetched again before the notice opens, so the list beneath it is already up to date.
void ProjectListWindow::Unlock(ProjectDefinition& project) {
    if (!BuyProjectUnlock(context, project)) return;
    ShowPage(pageIndex);
    // The tab separates the two arguments, the number for {0} and the name for {1}. The project is
    // a reference to the definition, not to an entry of the list that ShowPage has just replaced.
    OpenChild(
        CreateTextNotice(FormatLocalized(UnlockedText, FormatOrderNumber(project) + u"\t" + project.name)));
}

void ProjectListWindow::OnClosed() {
    ClearMarkedFlags(context.tables.projects);
}

void ProjectListWindow::DrawKind(Graphics2D& g) {
    DrawTitleBar(g, Categories[category].title);
    DrawPageArrows(g, {.spacing = 184});
    if (category == ProjectCategory::Campaign) DrawStageHeading(g, 10, 31);
    if (ShowsTown()) DrawTownSummary(g, context);
    DrawProjects(g);
    // The tabs carry touch regions, so beneath another window they are left out altogether.
    if (IsTopScreen()) DrawTabs(g);
}

// Each layout has its own top for the list. With the town it starts at 135 and may be 101 high, so
// it ends by 236, above the tabs at 241. Locked campaigns start at 49, below the stage heading.
void ProjectListWindow::DrawProjects(Graphics2D& g) const {
    if (projects.empty()) return DrawNoticePanel(g, 8, ShowsTown() ? 155 : 106, frameCount);
    if (ShowsTown()) return DrawListWithCursor(g, 8, 135);
    if (category == ProjectCategory::Campaign) return DrawListWithCursor(g, 8, 49);

    // At most 184 high, the list ends by 218 and leaves room for the line of text at 221.
    DrawListWithCursor(g, 8, 34);
    const DrawingGuard font = g.PushFontSize(10);
    DrawTextInBoxColoured(g,
                          ShowsLocked() ? LockedHint : Categories[category].use,
                          {8, 221, ProjectRowWidth, 14},
                          Anchor::Center,
                          Palette::Quiet);
}

void ProjectListWindow::DrawRow(Graphics2D& g, int index, int x, int y) const {
    if (ShowsLocked()) return DrawLockedProjectRow(g, x, y, *projects[index], conditions[index]);
    DrawProjectRow(g, x, y, *projects[index], frameCount);
}

void ProjectListWindow::DrawTabs(Graphics2D& g) const {
    // A touch on a tab stands for that tab's key, so UpdateKind handles touches and buttons by the
    // same two checks.
    const auto drawTab = [&](Page page, const Text& label, int x, uint32_t key) {
        const Chosen chosen = page == pageIndex ? Chosen::Yes : Chosen::No;
        DrawLabelButton(g, label, x, 241, chosen, Touch{RegionType::KeyOnPress, KeyWidgetValue(key)});
    };
    drawTab(AvailablePage, AvailableLabel, 15, ButtonKey::Primary);
    drawTab(LockedPage, LockedLabel, 124, ButtonKey::Secondary);
    // Counts what can be started on either page, so the player sees it from the locked page too.
    DrawCountBadge(g, 7, 237, context.projects.GetAvailableCount(category));
}

vorel::Ref<ProjectListWindow> CreateProjectList(ProjectCategory category, int position) {
    return vorel::MakeRef<ProjectListWindow>(category, position);
}

}  // namespace game
