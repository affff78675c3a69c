/*
 * Fills the detail panel of the play menu and the strip of project slots. DrawPlayMenuPanel moves
 * the origin to the panel's corner, sets the font and picks one of four contents by tab: level
 * progress, the crew, the day's mission or a table of figures. These contents rely on that origin
 * and font and read the game's state in each frame, except for the StationFigures, which are
 * gathered by Of and passed in. DrawProjectSlotStrip stands apart: it works from its caller's
 * origin and fetches the board itself.
 */
#include "game/windows/menus/PlayMenuPanel.h"

#include <algorithm>
#include <initializer_list>

#include "game/context/GameContext.h"
#include "game/context/accounts/HistoryStore.h"
#include "game/context/progress/Calendar.h"
#include "game/context/progress/Crew.h"
#include "game/context/progress/Levels.h"
#include "game/context/progress/MissionTracker.h"
#include "game/context/progress/Unlocks.h"
#include "game/context/saving/StageRecords.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/DigitFont.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/Pose.h"
#include "game/data/messages/HintMessages.h"
#include "game/data/projects/ProjectBoard.h"
#include "game/data/tables/DefinitionQueries.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Panels.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/SpriteNumbers.h"
#include "game/drawing/Sprites.h"
#include "game/field/hud/NoticePainting.h"
#include "game/map/GridMap.h"
#include "game/map/MapStatistics.h"
#include "game/screens/views/Keys.h"
#include "game/screens/views/MainView.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/stages/StageRank.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::IntRect;
using vorel::Text;

// The panel's parts are drawn with the origin at its corner.
namespace {

constexpr Text NextLevel = u"Next level", HighestLevel = u"The highest level";
constexpr Text LevelReached = u"We have the points!", LevelComing = u"The level rises at the month's end.";
// Translators: "<town> needs <number> points"; labels of the points.
constexpr Text Needs = u"needs", PointsWord = u"points", NowWord = u"Now", ToGoWord = u"To go";
constexpr Text CrewCaption = u"The regulars";
constexpr Text MissionsLocked = u"Missions open later", MissionsDone = u"All of today's missions are done.";
constexpr Text MissionTitle = u"Today's mission", RewardLabel = u"Reward";
constexpr Text StartLabel = u"Start", ResumeLabel = u"Resume";
constexpr Text LevelText = u"Lv {0}";
constexpr Text PointsLabel = u"Points", WealthLabel = u"Town's wealth", AppealLabel = u"Appeal";
constexpr Text CrowdLabel = u"Here now", ServedLabel = u"Today", IncomeLabel = u"Income";

constexpr int Middle = 118;

// The level

struct Word {
    Text text;
    bool isFigure = false;
};

// Sets words side by side as one centred line. They are measured in the current font, so it must
// not change before they are drawn.
void DrawWordsCentred(Graphics2D& g, std::initializer_list<Word> words, int y) {
    constexpr int Gap = 5;
    // Starts below zero to cancel the gap counted after the last word: widths of 30, 20 and 40
    // give -5 + 35 + 25 + 45 = 100, and the line starts at 118 - 50 = 68.
    int width = -Gap;
    for (const Word& word : words) width += TextWidth(g, word.text) + Gap;
    int x = Middle - width / 2;
    for (const Word& word : words) {
        DrawTextColoured(g, word.text, x, y, Anchor::LeftTop, word.isFigure ? Palette::Ink : Palette::Blue);
        x += TextWidth(g, word.text) + Gap;
    }
}

// Has three states: at the highest level there is no next one to show; with enough points a notice
// says that the rise is still to come; otherwise the goal and the missing points appear. Points
// equal to the threshold count as enough.
void DrawLevel(Graphics2D& g, const GameContext& context) {
    const Levels& levels = context.levels;
    if (levels.GetLevel() >= Levels::MaxLevel)
        return DrawTextColoured(g, HighestLevel, Middle, 26, Anchor::Center, Palette::Ink);
    DrawTextColoured(g, NextLevel, Middle, 12, Anchor::Center, Palette::Ink);
    if (levels.GetPoints() >= levels.LevelThreshold()) {
        DrawTextColoured(g, LevelReached, Middle, 23, Anchor::HCenter, Palette::Quiet);
        DrawTextColoured(g, LevelComing, Middle, 38, Anchor::HCenter, Palette::Quiet);
        return;
    }
    const auto figure = [](int32_t points) { return Word{FormatGrouped(points), true}; };
    const Text& town = context.FirstMap().GetStageDefinition().name;
    DrawWordsCentred(g, {{town}, {Needs}, figure(levels.LevelThreshold()), {PointsWord}}, 23);
    DrawWordsCentred(
        g, {{NowWord}, figure(levels.GetPoints()), {ToGoWord}, figure(levels.PointsToNextLevel())}, 38);
}

// The crew

void DrawCrewMember(Graphics2D& g, const CharacterDefinition& member, int x, int frames) {
    DrawCompositeSpriteOf(g, x, 44, Pose::Stand + FacingRight, frames, member);
    FillRectColor(g, {x - 13, 40, 26, 12}, Palette::Quiet);
    // Word and number are centred together, with 11 allowed for the word. A number 12 wide gives
    // 23, so the picture starts at x - 11 and the number ends at x + 12.
    const int width = MeasureNumberWidth(member.level, DigitFont::Small) + 11;
    DrawInterfacePicture(g, x - width / 2, 41, InterfacePicture::LevelWord);
    DrawNumberBox(g, member.level, DigitFont::Small, x + width / 2 + 1, 41, Anchor::Right);
    DrawPercentBar(g, {x - 12, 48, 24, 3}, member.GetExperiencePercent(), {27, 209, 42});

    if (member.isResident) DrawInterfacePicture(g, x - 14, 18, InterfacePicture::Resident);
    // Blinks: shown in frames 0 to 19, hidden in 20 to 39, and so on.
    if (GameContext::Instance().calendar.IsSeason(member.season) && frames / 20 % 2 == 0)
        DrawInterfacePicture(g, x + 1, 15, InterfacePicture::SeasonMark, ToIndex(member.season));
    // Appears only in frames where the bobbing stands at 0, so it comes and goes too.
    if (member.IsLevelGateClosed() && Bob(frames) == 0)
        DrawPackEntryAnchored(g, x, 38, Sheet::Interface, InterfacePicture::Lock, Anchor::HCenter);
}

void DrawCrew(Graphics2D& g, const GameContext& context, int frames) {
    DrawTextColoured(g, CrewCaption, Middle, 3, Anchor::HCenter, Palette::Ink);
    for (int slot = 0; slot < Crew::SlotCount; ++slot) {
        const int x = 38 + 32 * slot;
        // A filled slot holds an index into the character table; Nobody must be caught before it
        // is used as one.
        if (const int32_t member = context.crew.GetSlotRowEntry(slot); member != Crew::Nobody)
            DrawCrewMember(g, context.tables.characters[member], x, frames);
        else
            DrawInterfacePicture(g, x, 46, InterfacePicture::EmptyStaff);
    }
}

// The mission

void DrawRunningMission(Graphics2D& g, const MissionTracker& missions) {
    DrawProgressBar(g, missions, 22, 22);
    DrawTextInBoxColoured(g, missions.DescribeMission(), {4, 36, 228, 14}, Anchor::Center, Palette::Ink);
    DrawInterfacePicture(g, 233, -3, InterfacePicture::MissionPause);
    // The mark and its touch area start at y -3, above the panel's corner, and answer to
    // Secondary, while the button of DrawMissionButton answers to Primary.
    Touch::Key(ButtonKey::Secondary, 10).AddTo(g, {228, -3, 10, 10});
    DrawPadPrompt(g, 247, -4, PadButton::X);
}

void DrawMissionButton(Graphics2D& g, const GameContext& context, int frames) {
    constexpr IntRect Button = {75, 29, 86, 23};
    DrawTextInBoxColoured(
        g, context.missions.DescribeMission(), {4, 15, 228, 13}, Anchor::Center, Palette::Ink);
    // Larger type for the button; the description has already been drawn in the panel's own size.
    const DrawingGuard font = g.PushFontSize(12);
    DrawInterfacePicture(g, Button.x, Button.y, InterfacePicture::MissionButton);
    DrawTextInBoxColoured(
        g, context.missions.IsPaused() ? ResumeLabel : StartLabel, Button, Anchor::Center, Palette::White);
    DrawCountBadge(g, Button.Right() - 5, Button.y, context.missions.CountOpenMissions());
    MainView::DrawBoxWidget(
        g,
        0,
        Button,
        {.sheet = Sheet::Interface, .animation = InterfacePicture::MissionButton, .key = ButtonKey::Primary});
    DrawPadPrompt(g, Button.x, Button.y + Button.height / 2, PadButton::X);
    if (context.hints.GetCurrentTarget() == MenuEntry::Missions)
        DrawInterfacePicture(g, Button.Right() + 20 + Bob(frames), Button.y + 2, InterfacePicture::HintArrow);
}

void DrawMission(Graphics2D& g, const GameContext& context, int frames) {
    if (!context.unlocks.IsCategoryUnlocked(MenuEntry::Missions)) {
        constexpr IntRect Cover = {1, 1, 234, 53};
        DrawFramedCentredText(g, MissionsLocked, Palette::White, Cover, {Palette::Taupe});
        // The cover takes taps as well, so pressing the locked part still counts as the Primary
        // key.
        return Touch::Key(ButtonKey::Primary).AddTo(g, Cover);
    }
    DrawTextColoured(g, MissionTitle, 9, 5, Anchor::LeftTop, Palette::Ink);

    const MissionTracker& missions = context.missions;
    if (missions.IsFinished())
        return DrawTextColoured(g, MissionsDone, Middle, 28, Anchor::HCenter, Palette::Quiet);
    const MissionDefinition* mission = missions.GetActiveMission();
    // Unlocked, unfinished and yet without a mission: only the title shows.
    if (!mission) return;

    // The amount is drawn first because its width decides where the label ends: a width of 40 puts
    // the label's right end at 204 - 40 = 164.
    const int width =
        DrawAmountWithIcon(g, mission->rewardCurrency, missions.GetRewardValue(), DigitFont::Dark, 222, 6);
    DrawTextColoured(g, RewardLabel, 204 - width, 5, Anchor::Right, Palette::Ink);
    missions.IsActive() ? DrawRunningMission(g, missions) : DrawMissionButton(g, context, frames);
}

// The figures

void DrawFigure(Graphics2D& g, const Text& label, const Text& value, int x, int y) {
    DrawTextColoured(g, label, x, y, Anchor::LeftTop, Palette::Quiet);
    DrawTextColoured(g, value, x + 100, y, Anchor::Right, Palette::Ink);
}

void DrawFigures(Graphics2D& g, const GameContext& context, const StationFigures& figures) {
    const DrawingGuard font = g.PushFontSize(IsBaseLanguage() ? 10 : 9);
    const StageDefinition& stage = context.FirstMap().GetStageDefinition();
    // Meant for the plain calls that follow, which take no colour of their own.
    g.SetColor(Palette::Blue);
    g.DrawString(FormatLocalizedNumber(LevelText, context.levels.GetLevel()), 9, 5);
    DrawTextInBox(g, stage.name, {36, 4, 70, 11}, Anchor::Center);
    DrawTextInBox(g, context.stages.GetStageRecordName(stage.id), {108, 4, 76, 11}, Anchor::Center);
    g.DrawString(DescribeRank(context, stage.id), 227, 5, Anchor::Right);

    // Two columns of 100: x 9 to 109 and 127 to 227. Points and today's passengers are read live;
    // the other values come from the snapshot.
    DrawFigure(g, PointsLabel, FormatGrouped(context.levels.GetPoints()), 9, 17);
    DrawFigure(g, WealthLabel, FormatGrouped(figures.wealth), 9, 29);
    DrawFigure(g, AppealLabel, FormatGrouped(figures.appeal), 9, 41);
    DrawFigure(g, CrowdLabel, FormatGrouped(figures.crowd), 127, 17);
    DrawFigure(g, ServedLabel, FormatGrouped(context.game[GameInt::PassengersToday]), 127, 29);
    DrawFigure(g, IncomeLabel, FormatMoney(figures.income), 127, 41);
}

// The staff

void DrawSlotCell(Graphics2D& g, const ProjectSlot* slot, const IntRect& cell) {
    DrawLayeredFrame(g, cell, {Palette::Sand, Palette::Mint});
    if (!slot) return;
    {
        // The sprite is placed at y + 26 in a cell 15 high, so the clip cuts off what reaches past
        // the cell and spares the frame. The block ends the clip before the rest is drawn.
        const DrawingGuard clip = ClipTo(g, Inset(cell, 1));
        DrawCompositeSpriteOf(g, cell.x + 8, cell.y + 26, Pose::Stand + FacingRight, 0, slot->GetCharacter());
    }
    if (!slot->IsWorking()) return;
    ShadeRect(g, Inset(cell, 1));
    // Never less than 1, so a slot that is still working doesn't show 0 hours.
    const int hours = std::max(SecondsToHours(slot->GetRemainingSeconds()), 1);
    DrawNumberBox(g, hours, DigitFont::Small, cell.Right() - 1, cell.y + 7, Anchor::Right);
}

}  // namespace

// Takes a snapshot of the map, the definitions' values and the month's history; the result stays
// as it is until it is taken again.
StationFigures StationFigures::Of(GameContext& context) {
    GridMap& map = context.FirstMap();
    return {.crowd = CountAgentsOnWalkCells(map),
            .wealth = SumActiveDefinitionValues(context),
            .appeal = AverageAppeal(map),
            .income = context.history.SumFirstSeries(Period::Month)};
}

void DrawPlayMenuPanel(Graphics2D& g, MenuEntry tab, const StationFigures& figures, int x, int y,
                       int frames) {
    const GameContext& context = GameContext::Instance();
    // Both guards must be named locals; unnamed ones would end at once and undo the origin and
    // font before anything is drawn.
    const DrawingGuard origin = g.PushOriginBy(x, y);
    const DrawingGuard font = g.PushFontSize(10);
    DrawInterfacePicture(g, 0, 0, InterfacePicture::MenuPanel);
    switch (tab) {
        case MenuEntry::Station:
            return DrawLevel(g, context);
        case MenuEntry::Manage:
            return DrawCrew(g, context, frames);
        case MenuEntry::Office:
            return DrawMission(g, context, frames);
        default:
            return DrawFigures(g, context, figures);
    }
}

void DrawProjectSlotStrip(Graphics2D& g, int x, int y) {
    constexpr int PerRow = 5;
    ProjectBoard& projects = GameContext::Instance().projects;
    for (int position = 0; position < ProjectBoard::MaxSlots; ++position) {
        // Cells are 24 x 15 but only 23 x 14 apart, so neighbours share a border line. Position 7
        // lands in column 2 of row 1, at x + 46 and y + 14.
        const IntRect cell = {x + 23 * (position % PerRow), y + 14 * (position / PerRow), 24, 15};
        // GetSlot is asked only for open positions; from the open count onwards the cells are
        // drawn locked.
        if (position < projects.GetOpenSlotCount()) {
            DrawSlotCell(g, projects.GetSlot(position), cell);
        } else {
            DrawLayeredFrame(g, cell, Palette::LockedRow);
            DrawPackEntryAnchored(
                g, cell.x + 12, cell.y + 7, Sheet::Interface, InterfacePicture::LockedSlot, Anchor::Center);
        }
    }
}

}  // namespace game
