/*
 * Shows the known car types, one kind to a page, and counts those known and in service. StartKind
 * sets up the list and fills the first page; after that FillPage runs whenever TurnPage reports a
 * change. The row callback reads cars by index, so cars and the list's count must change together,
 * as they do in FillPage.
 */
#include "game/windows/trains/CarTypeCollectionWindow.h"

#include "game/context/GameContext.h"
#include "game/context/progress/Unlocks.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/Achievement.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/ScriptId.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/simulation/trains/FormationDraft.h"
#include "game/simulation/trains/FormationTable.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/trains/FormationDrawing.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/services/notices/AchievementManager.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::Graphics2D;
using vorel::Text;

namespace {

constexpr Text CarTypeCollectionTitle = u"Car collection";
constexpr Text NoneKnown = u"None of this kind yet.";
constexpr Text Counts = u"Types known: {0}   In service: {1}";

// This relies on Novelty being the last CarKind; a kind added behind it would get no page.
constexpr int KindCount = ToIndex(CarKind::Novelty) + 1;

}  // namespace

void CarTypeCollectionWindow::StartKind() {
    pageCount = KindCount;
    // Both counts cover all kinds and are taken once, so turning the page leaves them alone.
    knownCount = std::ssize(ListKnownCars(context));
    runningCount = context.formations.SumDistinctCarTypes();
    SetList({.visibleRows = 3,
             .cellWidth = CardWidth,
             .cellHeight = CardHeight - 1,  // neighbours share a rim
             .highlightHeight = CardHeight - 1},
            [this](Graphics2D& g, int index, int x, int y) { DrawCarTypeRow(g, x, y, *cars[index]); })
        .SetScrollbarGap(2);
    // The list has to exist by now, because FillPage sets its count.
    FillPage();

    // The achievement is set at every opening from that count on, not just the first time.
    if (knownCount >= Achievement::ManyCarsCount)
        vorel::AchievementManager::SetAchievement(Achievement::ManyCars);
    context.scripts.RunEventScript(ScriptId::CarCollection);
}

// Starts again from all known types, as the previous page's list has lost the other kinds. A kind
// without known types leaves cars empty, and DrawKind then shows a note in place of the list.
void CarTypeCollectionWindow::FillPage() {
    cars = ListKnownCars(context);
    std::erase_if(cars, [this](const CarTypeDefinition* car) { return ToIndex(car->carKind) != pageIndex; });
    SetListCount(std::ssize(cars));
}

void CarTypeCollectionWindow::UpdateKind() {
    TickPicture(InterfacePicture::NewMark);
    // The rows scroll without a cursor, since nothing here can be chosen.
    list->UpdateRowScroll();
    if (TurnPage()) FillPage();
    CloseOnBack();
}

void CarTypeCollectionWindow::DrawKind(Graphics2D& g) {
    DrawTitleBar(g, WithPageNumber(CarTypeCollectionTitle));
    DrawPageArrows(g);
    DrawTextColoured(
        g, GetCarKindName(static_cast<CarKind>(pageIndex)), 118, 31, Anchor::HCenter, Palette::Ink);
    if (cars.empty())
        DrawTitledPanel(g, NoneKnown, {40, 113, 164, 24}, frameCount);
    else
        DrawList(g, 5, 46);

    const vorel::DrawingGuard font = g.PushFontSize(10);
    const Text counts =
        FormatLocalized(Counts, FormatNumber(knownCount) + u"\t" + FormatNumber(runningCount));
    DrawTextColoured(g, counts, 118, 226, Anchor::HCenter, Palette::Ink);
}

void CarTypeCollectionWindow::OnClosed() {
    // DrawCarTypeRow sets wasShown on the cars it draws; the flags are dealt with here, once the
    // window is done with them.
    ClearMarkedFlags(context.tables.cars);
}

}  // namespace game
