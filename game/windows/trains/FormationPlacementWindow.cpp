/*
 * Lets the player pick a platform for one given train. StartKind puts the cursor on a platform
 * that still needs a train. ChoosePlatform then ignores the choice, places the train at once, or
 * asks when another train is there; a yes comes back through UpdateKind. Both ways end in PlaceOn,
 * which makes the change, closes the window and shows a notice.
 */
#include "game/windows/trains/FormationPlacementWindow.h"

#include <algorithm>
#include <utility>

#include "game/context/GameContext.h"
#include "game/context/progress/Notices.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/PanelImage.h"
#include "game/data/ids/PanelPicture.h"
#include "game/drawing/Sprites.h"
#include "game/drawing/TextDrawing.h"
#include "game/map/GridMap.h"
#include "game/map/zones/Zones.h"
#include "game/simulation/trains/FormationTable.h"
#include "game/simulation/trains/TrainFormation.h"
#include "game/windows/messages/FadeNoticeWindow.h"
#include "game/windows/messages/MessageWindow.h"
#include "game/windows/trains/FormationDrawing.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

using vorel::Graphics2D;
using vorel::Ref;
using vorel::Text;

namespace {

constexpr Text FormationPlacementTitle = u"Place the train";
constexpr Text Heading = u"Platforms";
constexpr Text Advice = u"Which platform shall it serve?";
constexpr Text Placed = u"{0} now serves platform {1}.";
constexpr Text SwapQuestion = u"{0} serves platform {1}.<br>Let {2} take its place?";

/// Between two rules.
void DrawHeading(Graphics2D& g, int x, int y) {
    // On a card 200 wide, a heading of 60 would give rules of (200 - 60) / 2 - 5 = 65, leaving 5
    // pixels free on either side of the text.
    constexpr int Gap = 5;
    const int rule = (CardWidth - g.StringWidth(Heading)) / 2 - Gap;
    DrawTextColoured(g, Heading, x + CardWidth / 2, y, vorel::Anchor::HCenter, {53, 49, 247});
    g.FillRect(x, y + 5, rule, 1);
    g.FillRect(x + CardWidth - rule, y + 5, rule, 1);
}

}  // namespace

FormationPlacementWindow::FormationPlacementWindow(Ref<TrainFormation> formation)
    : GameWindow(WindowKind::FormationPlacement), formation(std::move(formation)) {}

const StationZone& FormationPlacementWindow::GetPlatform(int index) const {
    // The index is a row of the list, which StartKind sizes from this same collection.
    return *context.FirstMap().zones.GetStationZones().at(index);
}

void FormationPlacementWindow::StartKind() {
    const auto& platforms = context.FirstMap().zones.GetStationZones();
    // Platforms without a line are passed over, since ChoosePlatform wouldn't accept them.
    const auto isFree = [this](const Ref<StationZone>& platform) {
        return platform->HasLine() && !context.formations.FindByKey(platform->GetKey());
    };
    // If no platform is free, the max puts the cursor on the first row. This must be settled
    // before the list is set up, which scrolls to it.
    cursor = std::max(FindIndex(platforms, isFree), 0);
    SetList({.visibleRows = 3,
             .count = static_cast<int32_t>(platforms.size()),
             .cellWidth = CardWidth,
             .cellHeight = CardHeight,
             .highlightHeight = CardHeight,
             .rowGap = 1},
            [this](Graphics2D& g, int index, int x, int y) {
                DrawZoneCard(g, x, y, GetPlatform(index), {.frames = frameCount, .marked = formation.get()});
            })
        .SetScrollbarGap(2)
        .SetMaxViewHeight(131)
        .BringToView(cursor);
}

void FormationPlacementWindow::UpdateKind() {
    // Only a yes is acted on; after a no the list simply carries on. The platform is looked up
    // again from `cursor`, as nothing else remembers it.
    if (const auto answer = TakeAnswer(); answer && answer->button == YesButton)
        return PlaceOn(GetPlatform(cursor));
    UpdateList();
    // With no platforms `cursor` is still 0, and GetPlatform would fail on it.
    if (ConfirmPressed() && list->GetItemCount() > 0) return ChoosePlatform();
    CloseOnBack();
}

void FormationPlacementWindow::ChoosePlatform() {
    const StationZone& platform = GetPlatform(cursor);
    const Ref<TrainFormation> present = context.formations.FindByKey(platform.GetKey());
    // Nothing happens on a platform without a line, nor on the one that this train serves already.
    if (!platform.HasLine() || present == formation) return;
    if (!present) return PlaceOn(platform);
    // Three arguments in the order of the placeholders, separated by tabs. Keys count from 0 but
    // are shown from 1, so key 2 reads as platform 3.
    const Text arguments =
        present->GetName() + u"\t" + FormatNumber(platform.GetKey() + 1) + u"\t" + formation->GetName();
    Ask(CreateSimpleMessageWindow(FormatLocalized(SwapQuestion, arguments), YesNoLabels, NoButton));
}

void FormationPlacementWindow::PlaceOn(const StationZone& platform) {
    // Looks for the present train itself, so it serves both callers. The old train must go before
    // the new one is assigned, or two trains would hold the same key and FindByKey could return
    // either.
    if (const Ref<TrainFormation> present = context.formations.FindByKey(platform.GetKey()))
        present->Unassign();
    formation->AssignToZone(platform);
    // Runs once the trains have changed over, so that it works from the new state.
    context.notices.CollectZoneMarkers();

    CloseWindow();
    OpenChild(CreateTextNotice(
        FormatLocalized(Placed, formation->GetName() + u"\t" + FormatNumber(platform.GetKey() + 1))));
}

void FormationPlacementWindow::DrawKind(Graphics2D& g) {
    DrawTitleBar(g, FormationPlacementTitle);
    // The guard lasts to the end of the method, so everything below the title bar starts from this
    // size.
    const vorel::DrawingGuard font = g.PushFontSize(10);
    DrawFormationCard(
        g, 5, 29, formation.get(), {.frames = frameCount, .ground = Palette::Haze, .warns = false});
    DrawHeading(g, 5, 90);
    DrawListWithCursor(g, 5, 101);
    DrawTitledFrame(g, Advice, Palette::Quiet, {10, 242, 190, 19}, {176});
    DrawImageTile(g, 214, 268, PanelPicture::StandLeft, frameCount, PanelImage::Narrator);
}

Ref<FormationPlacementWindow> CreateFormationPlacement(Ref<TrainFormation> formation) {
    return vorel::MakeRef<FormationPlacementWindow>(std::move(formation));
}

}  // namespace game
