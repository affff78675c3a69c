/*
 * Shows one passenger's figures and level gifts, and offers up to two buttons below them. The
 * gifts are gathered once when the window starts, while the buttons are listed afresh on each
 * update, since they depend on whether the level gate is closed. Drawing and input share the
 * buttons and the cursor, so an index means the same button in both. Raising the limit goes
 * through a question whose answer a later update picks up; replacing a crew member closes the
 * window with an answer for its opener.
 */
#include "game/windows/characters/CharacterDetailWindow.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Sprites.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/characters/CharacterDrawing.h"
#include "game/windows/characters/LevelUpOffer.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::Text;

namespace {

constexpr Text CharacterDetailTitle = u"Passenger";
constexpr Text LikesLabel = u"Likes", ExperienceLabel = u"Pleased", WealthLabel = u"Wealth";
constexpr Text BudgetLabel = u"Spends", StaminaLabel = u"Stamina", GoalLabel = u"Pleased at";
constexpr Text GiftsHeading = u"As {0} gains levels";
constexpr Text ReachedMark = u"Done", LevelText = u"Lv {0}";
constexpr Text OpenGateLabel = u"Raise limit", ReplaceLabel = u"Replace";

// The pitch leaves a gap of 10 between two buttons.
constexpr int WideButton = 103, ButtonPitch = 113, ButtonY = 241;

void DrawFigure(Graphics2D& g, const Text& label, const Text& value, int left, int right, int y) {
    DrawTextColoured(g, label, left, y, Anchor::LeftTop, Palette::Blue);
    DrawTextColoured(g, value, right, y, Anchor::Right, Palette::Ink);
}

// Text widths are measured here, so the caller must have set the font size before the call.
void DrawFigures(Graphics2D& g, const CharacterDefinition& character) {
    constexpr Column Rows = {0, 54, 15};
    DrawLayeredFrame(g, {45, 47, 181, 54}, {Palette::White, Palette::Parchment});

    const Text interest = GetInterestName(character.interest);
    DrawFigure(g, LikesLabel, interest, 49, 128, Rows.GetY(0));
    // The value ends at 128, so the mark starts 17 to the left of the text: a name 30 wide starts
    // at 98 and its mark at 81.
    DrawIndexedMark(g, character.interest, 111 - TextWidth(g, interest), Rows.GetY(0) - 3);
    DrawFigure(g, ExperienceLabel, FormatExperience(character), 49, 128, Rows.GetY(1));
    DrawFigure(g, WealthLabel, FormatGrouped(character.GetWealth()), 49, 128, Rows.GetY(2));

    DrawFigure(g, BudgetLabel, FormatAmountDefaultUnit(character.GetBudget()), 146, 223, Rows.GetY(0));
    DrawFigure(g, StaminaLabel, FormatGrouped(character.GetStamina()), 146, 223, Rows.GetY(1));
    DrawFigure(g, GoalLabel, FormatGrouped(character.GetSatisfactionGoal()), 146, 223, Rows.GetY(2));
    DrawInterfacePicture(g, 132, Rows.GetY(0) - 1, InterfacePicture::StatMark, 0);
    DrawInterfacePicture(g, 132, Rows.GetY(1) - 1, InterfacePicture::StatMark, 1);
    DrawInterfacePicture(g, 132, Rows.GetY(2) - 1, InterfacePicture::Goodwill, 0);
}

}  // namespace

CharacterDetailWindow::CharacterDetailWindow(CharacterDefinition& character, CharacterDetailMode mode)
    : GameWindow(WindowKind::CharacterDetail), character(character), mode(mode) {}

// The gifts come first because the list takes its row count from them. The cursor starts on the
// last button, so with both present it rests on Replace; with none the -1 is raised to 0.
void CharacterDetailWindow::StartKind() {
    ListGifts();
    SetList({.visibleRows = 7,
             .count = static_cast<int>(gifts.size()),
             .cellWidth = 206,
             .cellHeight = 14,
             .highlightHeight = 0},  // the rows can't be chosen
            [this](Graphics2D& g, int index, int x, int y) { DrawGift(g, gifts[index], x, y + 2); });
    ListButtons();
    cursor = std::max<int>(std::ssize(buttons) - 1, 0);
}

// Pairs each reward level with the choice at the same index, as far as the shorter of the two
// goes. Without a table the list stays empty.
void CharacterDetailWindow::ListGifts() {
    const CommandChoiceTable* table = context.tables.levelRewards.Find(character.levelRewards);
    if (!table) return;
    const auto& levels = CommandChoiceTable::RewardLevels;
    for (size_t i = 0; i < std::min(levels.size(), table->choices.size()); ++i) {
        // An empty choice is skipped but still uses up its index, so the gifts after it keep their
        // own levels.
        if (!table->choices[i].empty()) gifts.push_back({levels[i], table->GetLabel(static_cast<int>(i))});
    }
}

// Opening the gate can take a button away while the window is up. A cursor left beyond the end
// returns to 0, so it can index the buttons whenever there are some.
void CharacterDetailWindow::ListButtons() {
    buttons.clear();
    if (character.IsLevelGateClosed()) buttons.push_back(Button::OpenGate);
    if (mode == CharacterDetailMode::CrewMember) buttons.push_back(Button::Replace);
    if (cursor >= std::ssize(buttons)) cursor = 0;
}

void CharacterDetailWindow::UpdateKind() {
    // An accepted answer ends this update, so the same frame can't press a button or close the
    // window as well.
    if (const auto answer = TakeAnswer(); answer && AcceptsLevelUp(*answer)) return OfferLevelUp(character);
    ListButtons();
    CycleSideways(cursor, std::ssize(buttons));
    list->UpdateRowScroll();
    if (ConfirmPressed() && !buttons.empty()) return Press(buttons[cursor]);
    CloseOnBack();
}

void CharacterDetailWindow::Press(Button button) {
    // The value passed on is the window's public constant, 0, and not the enumerator of Button,
    // which is scoped and wouldn't convert to an integer.
    if (button == Button::Replace) return CloseWindow(Replace);
    Ask(CreateLevelUpQuestion(character), Request::LevelUp);
}

void CharacterDetailWindow::DrawKind(Graphics2D& g) {
    DrawTitleBar(g, CharacterDetailTitle, TitleFlag::CloseButton);
    DrawTextInBoxColoured(g, character.name, {8, 30, 120, 15}, Anchor::VCenter, Palette::Ink);
    DrawGroupName(g, character.passengerGroup, 180, 38);
    if (IsTopScreen()) DrawButtons(g);

    // The title, name, group and buttons are drawn before this and keep the font size already set.
    // The guard holds size 10 until the method ends.
    const DrawingGuard font = g.PushFontSize(10);
    DrawFigures(g, character);
    DrawCharacterPortrait(g, 6, 47, character, GenderShown::Yes, frameCount);
    DrawGifts(g);
    DrawTextInBoxColoured(g, character.motto, {6, 223, 224, 14}, Anchor::Center, Palette::Ink);
}

void CharacterDetailWindow::DrawGifts(Graphics2D& g) const {
    DrawLayeredFrame(g, {6, 102, 220, 120}, Palette::ListRow);
    DrawFramedCentredText(g,
                          FormatLocalized(GiftsHeading, character.name),
                          Palette::Ink,
                          {8, 104, 216, 16},
                          {Palette::Haze, Palette::Mist});
    DrawList(g, 10, 122);
}

void CharacterDetailWindow::DrawGift(Graphics2D& g, const Gift& gift, int x, int y) const {
    // A gift counts as reached at its very level: a passenger at level 5 has the gift of level 5.
    const bool isReached = character.level >= gift.level;
    if (isReached) DrawTextColoured(g, ReachedMark, x + 2, y, Anchor::LeftTop, Palette::Red);

    // The mark is drawn before the fade and keeps its full strength; only the level and label are
    // dimmed. The guard needs its name, as a temporary would end the fade at once.
    const DrawingGuard fade = isReached ? g.PushOpacity(128) : DrawingGuard();
    DrawTextColoured(
        g, FormatLocalizedNumber(LevelText, gift.level), x + 34, y, Anchor::LeftTop, Palette::Blue);
    DrawTextColoured(g, gift.label, x + 80, y, Anchor::LeftTop, Palette::Ink);
}

void CharacterDetailWindow::DrawButtons(Graphics2D& g) const {
    // Two buttons stand at 10 and 123 and end at 226. A single one at 67 ends at 170, which puts
    // it in the middle of that same span.
    const int firstX = buttons.size() == 1 ? 67 : 10;
    for (int i = 0; i < std::ssize(buttons); ++i) {
        const Text label = buttons[i] == Button::OpenGate ? OpenGateLabel : ReplaceLabel;
        // The touch carries the index in the list, so drawing must keep the order in which the
        // buttons were listed.
        DrawHeader(g, label, firstX + ButtonPitch * i, ButtonY, WideButton, Touch::Choice(i));
    }
    if (!buttons.empty()) DrawCursorOnTop(g, firstX + ButtonPitch * cursor, ButtonY + ButtonHeight / 2);
}

vorel::Ref<CharacterDetailWindow> CreateCharacterDetail(CharacterDefinition& character,
                                                        CharacterDetailMode mode) {
    return vorel::MakeRef<CharacterDetailWindow>(character, mode);
}

}  // namespace game
