/*
 * Lists the passengers the player has met, one page for each group, and lets one be viewed, picked
 * for the crew or picked for a level up, as the mode says. The roster is gathered once at the
 * start; the page is the part of it in the current group and must be refilled whenever the page
 * index changes. List rows, cursor and actions all index that page. Level gates can be raised one
 * at a time or all together, and each way asks first.
 */
#include "game/windows/characters/CharacterListWindow.h"

#include "game/context/GameContext.h"
#include "game/context/progress/Crew.h"
#include "game/context/progress/Unlocks.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/Achievement.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/RecordIds.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/tables/DefinitionQueries.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/map/MapStatistics.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/characters/CharacterDetailWindow.h"
#include "game/windows/characters/CharacterDrawing.h"
#include "game/windows/characters/LevelUpOffer.h"
#include "game/windows/messages/FadeNoticeWindow.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/services/notices/AchievementManager.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::AchievementManager;
using vorel::Graphics2D;
using vorel::Text;

namespace {

constexpr Text CharacterListTitle = u"People";
constexpr Text NobodyMet = u"None of these met yet.";
constexpr Text Counts = u"Met: {0}    In the station: {1}";
constexpr Text AllLabel = u"All";
constexpr Text NoGateToOpen = u"No level limit to raise now,<br>or too little goodwill.";
constexpr Text AtLastLevel = u"{0} has reached the last level.";

// This relies on Celebrities being the last group: one added after it would get no page.
constexpr int GroupCount = ToIndex(PassengerGroup::Celebrities) + 1;
constexpr uint32_t PreviousPageKey = ButtonKey::Third, NextPageKey = ButtonKey::Fourth;

}  // namespace

void CharacterListWindow::StartKind() {
    // The roster keeps pointers into the table, so the table's entries must stay in place while
    // the window is open.
    for (CharacterDefinition& character : context.tables.characters) {
        if (character.IsKnownPassenger()) roster.push_back(&character);
    }
    crowd = CountAgentsOnWalkCells(context.FirstMap());
    pageCount = GroupCount;

    const RowOf owner = mode == CharacterListMode::PickForCrew ? RowOf::CrewChoice : RowOf::Roster;
    // The list must be set up before FillPage, which sets its row count. The row drawer looks the
    // character up in the page at each call, so it follows page turns by itself.
    SetList({.columns = 2,
             .visibleRows = 3,
             .cellWidth = CharacterCellWidth,
             .cellHeight = CharacterCellHeight,
             .highlightHeight = CharacterCellHeight},
            [this, owner](Graphics2D& g, int index, int x, int y) {
                DrawCharacterRow(g, index, x, y, page[index], owner, frameCount);
            })
        .SetScrollbarGap(2);
    FillPage();
    if (mode == CharacterListMode::PickForCrew) PointAtFirstChoice();

    ReportAchievements();
    if (mode == CharacterListMode::Browse) context.scripts.RunEventScript(ScriptId::People);
    if (mode == CharacterListMode::PickForCrew) context.scripts.RunEventScript(ScriptId::ChooseCrew);
}

/// Else a new player would only see the two who are in the crew already.
void CharacterListWindow::PointAtFirstChoice() {
    const auto first = std::ranges::find_if(roster, [this](const CharacterDefinition* character) {
        return !context.crew.SlotsContain(character->id);
    });
    // With everybody in the crew already, the first page stays as it was filled.
    if (first == roster.end()) return;
    pageIndex = ToIndex((*first)->passengerGroup);
    // Filling resets the cursor, so the cursor is set afterwards. The search can't miss, because
    // the page was just filled with this character's group.
    FillPage();
    cursor = static_cast<int>(std::ranges::find(page, *first) - page.begin());
}

// Runs at each opening of the window, so an achievement already earned is reported again.
void CharacterListWindow::ReportAchievements() const {
    if (std::ssize(roster) >= Achievement::ManyPassengersCount)
        AchievementManager::SetAchievement(Achievement::ManyPassengers);
    if (Contains(roster, CharacterId::RarestCelebrity, &CharacterDefinition::id))
        AchievementManager::SetAchievement(Achievement::RarestCelebrity);
}

// Must follow each change of the page index. The cursor returns to the top because its old row may
// not exist on the new page.
void CharacterListWindow::FillPage() {
    page = Filter(roster, [this](const CharacterDefinition* character) {
        return ToIndex(character->passengerGroup) == pageIndex;
    });
    cursor = 0;
    SetListCount(std::ssize(page));
}

void CharacterListWindow::UpdateKind() {
    // The answer is handled before anything can turn the page, while the cursor still points at
    // the passenger the question was about.
    if (const auto answer = TakeAnswer(); answer && AcceptsLevelUp(*answer))
        return OfferLevelUp(*page[cursor]);
    // Refreshed at each update, so the button's shading and the question below go by the same
    // list.
    affordableGates = AffordableLevelGates(context, roster);
    TickPicture(InterfacePicture::NewMark);
    // The arrows are tried only if the list itself didn't turn the page, so one frame can't turn
    // it twice.
    if (UpdatePagedList() || TurnPageByArrows()) FillPage();

    // A group with nobody met has an empty page, where the cursor points at nothing. Raising all
    // gates and going back still work there.
    if (!page.empty()) {
        if (ConfirmPressed()) return Choose(*page[cursor]);
        if (Pressed(ButtonKey::Primary)) return AskToOpenGate(*page[cursor]);
    }
    if (PadClicked(PadButton::X) || Pressed(ButtonKey::Secondary)) return AskToOpenAllGates();
    CloseOnBack();
}

bool CharacterListWindow::TurnPageByArrows() {
    const int step = int{Repeated(NextPageKey)} - int{Repeated(PreviousPageKey)};
    // Adding the count keeps the sum from going below zero: from page 0 of 5 a step of -1 gives 4.
    // With both keys at once the step is 0 and the page stays.
    pageIndex = (pageIndex + step + pageCount) % pageCount;
    return step != 0;
}

void CharacterListWindow::Choose(CharacterDefinition& character) {
    switch (mode) {
        case CharacterListMode::Browse:
            character.isNew = false;
            return OpenChild(CreateCharacterDetail(character, CharacterDetailMode::Browse));
        case CharacterListMode::PickForCrew:
            // Picking somebody who is in the crew already does nothing, and the window stays open.
            if (!context.crew.SlotsContain(character.id)) CloseWindow(character.id);
            return;
        case CharacterListMode::PickForLevelUp:
            // The last level is checked first, then the gate. Only a passenger held back by
            // neither is given as the answer.
            if (character.IsMaxLevel())
                return OpenMessageWindow(FormatLocalized(AtLastLevel, character.name));
            if (character.IsLevelGateClosed()) return AskToOpenGate(character);
            return CloseWindow(character.id);
    }
}

void CharacterListWindow::AskToOpenGate(const CharacterDefinition& character) {
    // The primary key may be pressed on any passenger; without a closed gate it has no effect.
    if (character.IsLevelGateClosed()) Ask(CreateLevelUpQuestion(character), Request::LevelUp);
}

void CharacterListWindow::AskToOpenAllGates() {
    if (affordableGates.empty()) return OpenChild(CreateTextNotice(NoGateToOpen));
    OpenChildWithCallback(CreateLevelUpAllQuestion(affordableGates),
                          [characters = affordableGates](int32_t button) {
                              // The callback receives only the button, so the request is put back
                              // beside it for the check that single answers go through too.
                              if (AcceptsLevelUp({Request::LevelUp, button}))
                                  OpenChosenLevelGates(characters);
                          });
}

void CharacterListWindow::OnClosed() {
    // Goes over the whole table of characters, not only the roster or the page last shown.
    ClearMarkedFlags(context.tables.characters);
}

void CharacterListWindow::DrawKind(Graphics2D& g) {
    DrawTitleBar(g, WithPageNumber(CharacterListTitle));
    DrawGroupName(g, static_cast<PassengerGroup>(pageIndex), 118, 38);
    DrawPageArrows(g, {.y = 38, .spacing = 148, .leftKey = PreviousPageKey, .rightKey = NextPageKey});
    if (page.empty())
        DrawTitledPanel(g, NobodyMet, {40, 113, 164, 24}, frameCount);
    else
        DrawListWithCursor(g, 6, 49);
    DrawFooter(g);
    if (IsTopScreen()) DrawLevelUpAllButton(g, 71, 241);
}

void CharacterListWindow::DrawFooter(Graphics2D& g) const {
    const Text counts =
        FormatLocalized(Counts, FormatNumber(std::ssize(roster)) + u"\t" + FormatGrouped(crowd));
    DrawTextInBoxColoured(g, counts, {6, 220, 224, 16}, Anchor::Center, Palette::Ink);
}

void CharacterListWindow::DrawLevelUpAllButton(Graphics2D& g, int x, int y) const {
    DrawValueHeader(g, AllLabel, x, y, ButtonKey::Secondary);
    DrawInterfacePicture(g, x + 8, y + 6, InterfacePicture::Goodwill, 0);
    DrawLevelGateMark(g, x + 68, y + 5, frameCount);

    // With nothing affordable the button is shaded and has no pad prompt, but pressing it still
    // opens the notice that says why.
    if (affordableGates.empty()) return ShadeRect(g, {x, y, ButtonWidth, ButtonHeight});
    DrawPadPrompt(g, x, y, PadButton::X);
}

vorel::Ref<CharacterListWindow> CreateCharacterList(CharacterListMode mode) {
    return vorel::MakeRef<CharacterListWindow>(mode);
}

}  // namespace game
