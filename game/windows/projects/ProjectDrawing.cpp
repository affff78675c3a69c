#include "game/windows/projects/ProjectDrawing.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/progress/Calendar.h"
#include "game/context/progress/Levels.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/DigitFont.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/Pose.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Panels.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/SpriteNumbers.h"
#include "game/drawing/Sprites.h"
#include "game/field/hud/PriceDrawing.h"
#include "game/map/GridMap.h"
#include "game/windows/WindowDrawing.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::IntRect;
using vorel::Text;

namespace {

constexpr Text BuySlotText = u"Open this slot", EmptySlotText = u"Hire someone";
constexpr Text WelcomeText = u"Welcome, {0}!";
constexpr Text WorkingText = u"Working on: {0}", IdleText = u"What's next?", IdleTag = u"Free";
constexpr Text BonusCountsText = u"My bonus counts all the same.",
               NothingToHurryText = u"Nothing left to hurry.";
constexpr Text DelayedText = u"Delayed";
constexpr Text ProjectWageText = u"Wage <i=coin>{0}";
constexpr Text ProjectLevelText = u"Lv {0}", TopLevelText = u"Lv MAX";
constexpr Text OrderNumber = u"#{0}", WorkHours = u"Takes {0}h";
constexpr Text KnownTag = u"Extra";
constexpr Text OpensSoon = u"Opens at 15:00";  // with the afternoon's takings

constexpr int HourGlyph = 27;  // of the digit fonts
constexpr int FramesPerBlink = 20, FramesPerTurn = 40;

// Staff

void DrawSlotGround(Graphics2D& g, int x, int y, FrameColors panel, vorel::ColorArgb pictureBox) {
    DrawLayeredFrame(g, {x, y, SlotRowWidth, SlotRowHeight}, panel);
    FillRectColor(g, {x + 2, y + 2, 46, 46}, pictureBox);
}

void DrawUnusedSlot(Graphics2D& g, int x, int y, int position) {
    const ProjectBoard& board = GameContext::Instance().projects;
    const bool isOpen = position < board.GetOpenSlotCount();
    DrawSlotGround(
        g, x, y, {Palette::Sand, isOpen ? Palette::Linen : Palette::Parchment}, Palette::Parchment);
    if (isOpen) {
        DrawInterfacePicture(g, x + 25, y + 40, InterfacePicture::EmptyStaff);
        return DrawTextColoured(g, EmptySlotText, x + 135, y + 25, Anchor::Center, Palette::Blue);
    }

    if (position == board.GetOpenSlotCount()) {
        DrawInterfacePicture(g, x + 65, y + 19, InterfacePicture::Token);
        DrawNumberBox(g, board.GetNextSlotPrice(), DigitFont::Dark, x + 80, y + 20);
        DrawTextColoured(g, BuySlotText, x + 110, y + 25, Anchor::VCenter, Palette::Ink);
    }
    DrawPackEntryAnchored(g, x + 25, y + 25, Sheet::Interface, InterfacePicture::Lock, Anchor::Center);
}

void DrawWork(Graphics2D& g, int x, int y, const ProjectSlot& slot, int frames) {
    DrawInterfacePicture(g, x + 3, y + 3, InterfacePicture::Working);
    DrawInterfacePicture(g, x + 3, y + 38, InterfacePicture::TimeLeft);
    const int hours = std::max(SecondsToHours(slot.GetRemainingSeconds()), 1);
    DrawNumberBox(g, hours, DigitFont::Small, x + 42, y + 40, Anchor::Right);
    DrawInterfacePicture(g, x + 42, y + 40, DigitFont::Small, HourGlyph);

    const bool showsDelay = slot.IsDelayed() && frames / FramesPerBlink % 2 == 0;
    const Text words = showsDelay ? DelayedText : FormatLocalized(WorkingText, slot.GetProject()->name);
    DrawTitledFrame(
        g, words, showsDelay ? Palette::Red : Palette::Ink, {x + 41, y + 3, 177, 23}, {4, Tail::Left});
}

/// While there is nothing to make, it tells what the wage still pays for.
void DrawIdleness(Graphics2D& g, int x, int y, const ProjectSlot& slot) {
    if (GameContext::Instance().projects.HasStaffWithoutWork()) {
        const bool isOfUse = !slot.GetBonusDefinition().HelpsOnlyProjects();
        return DrawTitledFrame(g,
                               isOfUse ? BonusCountsText : NothingToHurryText,
                               Palette::Ink,
                               {x + 41, y + 3, 177, 23},
                               {4, Tail::Left});
    }
    DrawTitledFrame(g, IdleText, Palette::Ink, {x + 41, y + 3, 110, 23}, {4, Tail::Left});
    DrawFramedCentredText(
        g, IdleTag, Palette::Ink, {x + 157, y + 6, 61, 16}, {Palette::Linen, Palette::Mint});
}

/// Name and wage take turns with bonus and level.
void DrawStaffLine(Graphics2D& g, int x, int y, const ProjectSlot& slot, int frames) {
    const bool showsName = frames / FramesPerTurn % 2 == 1;
    const Text subject = showsName ? slot.GetCharacter().name : slot.GetBonusDefinition().name;
    DrawTextInBoxColoured(
        g, subject, {x + 52, y - 1, showsName ? 95 : 125, 12}, Anchor::VCenter, Palette::Quiet);
    if (!showsName) return DrawStaffLevel(g, slot, x + 216, y, Palette::Quiet);
    const Text wage = FormatLocalized(ProjectWageText, FormatGrouped(slot.GetDailyCost()));
    DrawTextColoured(g, wage, x + 216, y, Anchor::Right, Palette::Quiet);
}

// Projects

/// True: the player has such a thing already.
bool DrawProduct(Graphics2D& g, const IntRect& box, const ProjectDefinition& project) {
    const MasterDataTables& tables = GameContext::Instance().tables;
    FillRectColor(g, box, Palette::Sand);
    const DrawingGuard clip = ClipTo(g, box);
    if (project.category == ProjectCategory::Car) {
        DrawCarTypeImageTile(g, box.x + 32, box.y + 27, project.subject, ShownCarFrame, 25);
        return tables.cars[project.subject].IsUnlocked();
    }
    const ObjectDefinition& object = tables.objects[project.subject];
    const int percent = object.width > 1 || object.depth > 1 ? 28 : 45;
    DrawObjectImage(g, &object, box.x + 25 - 30 * percent / 100, box.y + 29 - 29 * percent / 100, percent);
    return object.IsUnlocked();
}

/// Answers the x from which the row is free for its texts.
int DrawProjectPicture(Graphics2D& g, int x, int y, const ProjectDefinition& project, int frames) {
    if (project.category == ProjectCategory::Campaign) {
        DrawCharacterSprite(g, x + 17, y + 33, Pose::Stand + FacingRight, frames, project.subject);
        return x + 34;
    }
    if (DrawProduct(g, {x + 2, y + 2, 50, 32}, project)) {
        const DrawingGuard font = g.PushFontSize(8);
        DrawFramedCentredText(g, KnownTag, Palette::White, {x + 28, y + 24, 24, 10}, {Palette::Quiet});
    }
    return x + 56;
}

}  // namespace

void DrawProjectWorkSlotRow(Graphics2D& g, int x, int y, int position, int frames) {
    const DrawingGuard font = g.PushFontSize(10);
    const ProjectSlot* slot = GameContext::Instance().projects.GetSlot(position);
    if (!slot) return DrawUnusedSlot(g, x, y, position);

    const CharacterDefinition& staff = slot->GetCharacter();
    if (staff.showsWelcome) {
        const IntRect row = {x, y, SlotRowWidth, SlotRowHeight};
        DrawLayeredFrame(g, row, Palette::Notice);
        return DrawTextInBoxColoured(
            g, FormatLocalized(WelcomeText, staff.name), row, Anchor::Center, Palette::White);
    }

    DrawSlotGround(g, x, y, {Palette::Sand, Palette::Paper}, Palette::Mint);
    DrawCompositeSpriteOf(g, x + 24, y + 44, Pose::Stand + FacingRight, frames, staff);
    if (slot->IsWorking())
        DrawWork(g, x, y, *slot, frames);
    else
        DrawIdleness(g, x, y, *slot);
    DrawStaffLine(g, x, y + 35, *slot, frames);
}

void DrawStaffLevel(Graphics2D& g, const ProjectSlot& slot, int x, int y, vorel::ColorArgb color) {
    if (slot.IsAtMaxLevel()) return DrawTextColoured(g, TopLevelText, x, y, Anchor::Right, Palette::Red);
    DrawTextColoured(
        g, FormatLocalizedNumber(ProjectLevelText, slot.GetCharacterLevel()), x, y, Anchor::Right, color);
}

Text FormatOrderNumber(const ProjectDefinition& project) {
    return FormatLocalizedNumber(OrderNumber, project.orderNumber);
}

Text FormatWorkHours(const ProjectDefinition& project) {
    return FormatLocalizedNumber(WorkHours, project.workHours);
}

void DrawStartCost(Graphics2D& g, const ProjectDefinition& project, int x, int y) {
    const int32_t font = GetPriceFont(project.startCost, PriceGround::Light, project.startCostCurrency);
    DrawAmountWithIcon(g, project.startCostCurrency, project.startCost, font, x, y);
}

void DrawStageHeading(Graphics2D& g, int x, int y) {
    const GameContext& context = GameContext::Instance();
    const Text level = FormatLocalizedNumber(ProjectLevelText, context.levels.GetLevel());
    const Text heading = Localize(context.FirstMap().GetStageDefinition().name) + u"  " + level;
    DrawTextInBoxColoured(g, heading, {x, y - 1, 112, 14}, Anchor::VCenter, Palette::Ink);
}

void DrawProjectRow(Graphics2D& g, int x, int y, ProjectDefinition& project, int frames) {
    DrawLayeredFrame(g, {x, y, ProjectRowWidth, ProjectRowHeight}, Palette::ListRow);
    const int textX = DrawProjectPicture(g, x, y, project, frames);
    if (project.isNew) DrawInterfacePicture(g, x + 2, y + 24, InterfacePicture::NewMark);

    const Text heading = FormatOrderNumber(project) + u" " + Localize(project.name);
    DrawTextInBoxColoured(g, heading, {textX, y + 4, x + 212 - textX, 15}, Anchor::VCenter, Palette::Ink);
    DrawStartCost(g, project, x + 209, y + 23);
    const DrawingGuard font = g.PushFontSize(10);
    DrawTextColoured(g, FormatWorkHours(project), textX, y + 22, Anchor::LeftTop, Palette::Quiet);
    project.wasShown = true;
}

void DrawLockedProjectRow(Graphics2D& g, int x, int y, const ProjectDefinition& project,
                          std::span<const ConditionText> conditions) {
    DrawLayeredFrame(g, {x, y, ProjectRowWidth, ProjectRowHeight}, Palette::LockedRow);
    DrawInterfacePicture(g, x + 10, y + 6, InterfacePicture::Lock);
    const DrawingGuard font = g.PushFontSize(10);
    DrawTextColoured(g, FormatOrderNumber(project), x + 16, y + 22, Anchor::HCenter, Palette::Ink);

    // A single condition has a line for its progress too; several share the height
    const int count = std::ssize(conditions);
    const int lineHeight = (ProjectRowHeight - 4) / std::max(count, 2);
    const bool opensSoon = GameContext::Instance().projects.AreConditionsMet(project);
    for (int i = 0; i < count; ++i) {
        const Text& description = conditions[i].description;
        const Text progress = opensSoon ? Localize(i + 1 == count ? OpensSoon : u"") : conditions[i].progress;
        IntRect line = {x + 32, y + 2 + lineHeight * i, 180, lineHeight};
        const int progressY = line.y + lineHeight / 2 + (count == 1 ? lineHeight : 0);
        DrawTextColoured(
            g, progress, line.Right(), progressY, Anchor::Right | Anchor::VCenter, Palette::Blue);
        if (count > 1) line.width -= TextWidth(g, progress) + 4;
        DrawTextInBoxColoured(g, description, line, Anchor::VCenter, Palette::Ink);
    }
}

std::vector<ConditionText> DescribeProjectRequirements(const ProjectDefinition& project) {
    return Map(project.conditions, [](const ConditionRow& condition) {
        const bool isTold = condition.code == Condition::Level || condition.code == Condition::GoodsKnown ||
                            condition.code == Condition::GoodsOwned;
        return isTold ? GameContext::Instance().projects.DescribeCondition(condition) : ConditionText();
    });
}

}  // namespace game
