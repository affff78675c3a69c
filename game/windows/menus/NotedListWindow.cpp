/*
 * Runs two lists that are read and scrolled but not chosen from: the player's other stages with
 * their earnings, and the neighbours that affect one object. StartKind hands SetList the number of
 * rows, their sizes and a function that draws a single row; DrawKind then places the list and the
 * texts around it. The shared UpdateKind scrolls that same list, so StartKind has to run before
 * it.
 */
#include "game/windows/menus/NotedListWindow.h"

#include "game/context/GameContext.h"
#include "game/context/saving/StageRecords.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/DigitFont.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/PanelImage.h"
#include "game/data/ids/PanelPicture.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/windows/WindowDrawing.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImagePack.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::IntRect;
using vorel::Text;

namespace {

constexpr Text OtherStagesTitle = u"Other stations";
constexpr Text ShareNote = u"You get {0}% of what they earn each day.";
constexpr Text NotBegun = u"Not begun";

constexpr Text EffectsTitle = u"Near: {0}";
constexpr Text NoEffects = u"No neighbour changes it.";
constexpr Text Unknown = u"???";

// Draws one object with a caption plate over its lower edge. A locked object gets the other ground
// colour and question marks in place of its picture; hiding its name is left to the caller, who
// chooses the caption.
void DrawEffectCell(Graphics2D& g, const ObjectDefinition& object, const Text& caption, int x, int y) {
    constexpr vorel::ColorArgb Light = Palette::Parchment, Dark = Palette::Quiet;
    const IntRect cell = {x, y, 100, 64};
    DrawLayeredFrame(g, cell, {Palette::Sand, object.IsUnlocked() ? Light : Dark});
    if (object.IsUnlocked())
        DrawObjectPictureWhole(g, {x + 2, y + 3, 96, 48}, object);
    else
        DrawTextColoured(g, Unknown, x + 50, y + 26, Anchor::Center, Light);

    const IntRect plate = {x + 5, y + 49, 90, 14};
    const DrawingGuard font = g.PushFontSize(10);
    {
        // The braces end this opacity before the caption is drawn, so only the plate is
        // see-through and the text keeps its full strength.
        const DrawingGuard blend = g.PushOpacity(192);
        DrawLayeredFrame(g, plate, Palette::ListRow);
    }
    DrawTextInBoxColoured(g, caption, plate, Anchor::Center, Palette::Ink);
}

}  // namespace

void NotedListWindow::UpdateKind() {
    list->UpdateRowScroll();
    CloseOnBack();
}

// The other stations

OtherStagesWindow::OtherStagesWindow() : NotedListWindow(WindowKind::OtherStages) {}

void OtherStagesWindow::StartKind() {
    for (const StageDefinition& stage : context.tables.stages)
        if (stage.id != context.stages.GetCurrentStageId()) stages.push_back(stage.id);
    // Begun stages come first because true sorts above false, and earnings decide only among
    // equals: (true, 50), (true, 0), (false, 0).
    SortByKey(SortOrder::Descending, stages, [this](int stage) {
        return std::pair(context.stages.IsStageRecordUsed(stage), context.stages.StageEarnings(stage));
    });
    // The count is fixed here, so stages must be filled first. Four rows of 44 with three gaps of
    // 1 take 179, so a list drawn from y 34 ends at 213, clear of the note at 220.
    SetList({.visibleRows = 4,
             .count = static_cast<int>(stages.size()),
             .cellWidth = 200,
             .cellHeight = 44,
             .highlightHeight = 44,
             .rowGap = 1},
            [this](Graphics2D& g, int row, int x, int y) { DrawStageRow(g, stages[row], x, y); })
        .SetScrollbarGap(7);
}

void OtherStagesWindow::DrawKind(Graphics2D& g) {
    DrawTitleBar(g, OtherStagesTitle, TitleFlag::CloseButton);
    DrawList(g, 18, 34);

    const DrawingGuard font = g.PushFontSize(10);
    const Text note = FormatLocalizedNumber(ShareNote, StageRecords::SharePercent);
    DrawTextInBoxColoured(g, note, {6, 220, 198, 16}, Anchor::Center, Palette::Ink);
    // Cuts the narrator's picture to this corner. The note is drawn before, as nearly all of it
    // lies outside.
    const DrawingGuard clip = ClipTo(g, {203, 216, 25, 22});
    DrawImageTile(g, 215, 246, PanelPicture::StandLeft, frameCount, PanelImage::Narrator);
}

void OtherStagesWindow::DrawStageRow(Graphics2D& g, int stage, int x, int y) const {
    const IntRect row = {x, y, 200, 44};
    const StageDefinition& definition = context.tables.stages[stage];
    DrawLayeredFrame(g, row, {Palette::Taupe, Palette::Paper});
    g.DrawRegion(GetPack(Sheet::Panels).GetImage(definition.picture), x + 1, y + 1, {1, 25, 45, 42});

    const DrawingGuard font = g.PushFontSize(10);
    DrawTextInBoxColoured(g, definition.name, {x + 51, y + 7, 70, 14}, Anchor::VCenter, Palette::Ink);
    DrawTextInBox(g,
                  context.stages.GetStageRecordName(stage),
                  {x + 123, y + 7, 72, 14},
                  Anchor::Right | Anchor::VCenter);
    if (context.stages.IsStageRecordUsed(stage)) {
        DrawAmountWithIcon(
            g, Currency::Money, context.stages.StageEarnings(stage), DigitFont::Dark, x + 193, y + 28);
    } else {
        g.DrawString(NotBegun, x + 121, y + 27, Anchor::HCenter);
        // Comes last, so that it pales everything already drawn in the row.
        PaleRect(g, row);
    }
}

// The effects of neighbours

EffectListWindow::EffectListWindow(const ObjectDefinition& definition)
    : NotedListWindow(WindowKind::EffectList),
      definition(definition),
      effects(context.tables.GetEffectsOn(definition.id)) {}

void EffectListWindow::StartKind() {
    SetList({.visibleRows = 3,
             .count = static_cast<int>(effects.size()),
             .cellWidth = 208,
             .cellHeight = 64,
             .highlightHeight = 64,
             .rowGap = 2},
            [this](Graphics2D& g, int row, int x, int y) { DrawEffectRow(g, *effects[row], x, y); })
        .SetScrollbarGap(4);
}

void EffectListWindow::DrawKind(Graphics2D& g) {
    DrawTitleBar(g, FormatLocalized(EffectsTitle, definition.name));
    if (effects.empty()) return DrawTitledPanel(g, NoEffects, {40, 113, 164, 24}, frameCount);
    DrawList(g, 11, 34);
}

void EffectListWindow::DrawEffectRow(Graphics2D& g, const ObjectEffectDefinition& effect, int x,
                                     int y) const {
    constexpr int NextDoor = 1;  // the ring
    // If the table has no such neighbour, the left cell stays empty while the right one is still
    // drawn. The two cells and the space between them fill the row: 100 + 8 + 100 = 208.
    if (const ObjectDefinition* neighbour = context.tables.objects.Find(effect.neighbour))
        DrawEffectCell(g, *neighbour, neighbour->IsUnlocked() ? neighbour->name : Unknown, x, y);
    DrawEffectCell(g, definition, effect.GetKindLabel() + u" " + effect.FormatEffect(NextDoor), x + 108, y);

    const bool isHarmful = effect.GetAmount(NextDoor) < 0;
    // The guard has to live until the arrow is drawn, so the harmless case gets an empty guard; an
    // if block would restore the opacity too early.
    const DrawingGuard blend = isHarmful ? g.PushOpacity(128) : DrawingGuard();
    // A harmful effect's arrow also bobs the opposite way.
    const int bob = isHarmful ? -Bob(frameCount) : Bob(frameCount);
    DrawPackEntryAnchored(
        g, x + 104, y + 31 + bob, Sheet::Interface, InterfacePicture::EffectArrow, Anchor::Center);
}

// The window keeps a reference to the definition, which must therefore outlive it.
vorel::Ref<EffectListWindow> CreateEffectList(const ObjectDefinition& definition) {
    return std::make_shared<EffectListWindow>(definition);
}

}  // namespace game
