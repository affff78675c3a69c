/*
 * Keeps the state of the detail window and turns input into changes of the facility. StartKind
 * sets up the list of rating sources; after that UpdateKind first deals with the answer of a child
 * window and otherwise reads the keys for the current page. Goods chosen in a child list come back
 * as such an answer and go onto the shelf at `cursor`. The drawing half reads cached rows, so each
 * shelf change is followed by DescribeRatings.
 */
#include "game/windows/station/ObjectDetailWindow.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/ScriptId.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/cells/MapCell.h"
#include "game/simulation/building/Building.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/windows/goods/GoodsListWindow.h"
#include "game/windows/messages/FadeNoticeWindow.h"
#include "game/windows/messages/MessageWindow.h"
#include "game/windows/messages/PaymentWindow.h"

namespace game {

namespace VirtualKey = vorel::VirtualKey;
using vorel::Ref;

namespace {

constexpr vorel::Text ChangeTenantQuestion =
    u"{0} will move out, and the unit stands empty until you choose again. Pay {1} goodwill for that?";

}  // namespace

// Only a weak reference to the occupant is kept, so the window does not keep a removed object
// alive. The definition is held by reference and has to outlive the window.
ObjectDetailWindow::ObjectDetailWindow(const ObjectDefinition& definition, const MapCell* cell)
    : GameWindow(WindowKind::ObjectDetail),
      definition(definition),
      object(cell ? cell->ShareOccupant() : nullptr),
      floorLabel(cell ? FloorLabel(cell->GetMap(), cell->GetFloor()) : vorel::Text(u"")) {}

// An object may still be owned elsewhere after it has left the map, so one without an anchor cell
// counts as gone too. Callers keep the returned reference while they use the object and ask again
// in a later step.
Ref<RatedMapObject> ObjectDetailWindow::FindObject() const {
    Ref<RatedMapObject> placed = object.lock();
    return placed && placed->GetAnchorCell() ? placed : nullptr;
}

bool ObjectDetailWindow::HasRatings() const {
    return definition.HasFlag(ObjectFlag::HasRatings);
}

int ObjectDetailWindow::CountShelves() const {
    const auto facility = FindObject();
    // The base value is capped at the number of goods slots, which is as far as the drawing loop
    // goes.
    return facility ? facility->ComputeShelves()
                    : std::min(definition.GetBaseRating(Rating::Shelves), RatedMapObject::GoodsSlotCount);
}

// Null stands for an empty slot as well as for a missing facility. `shelf` indexes the slots
// directly and must be below GoodsSlotCount.
GoodsDefinition* ObjectDetailWindow::FindGoodsOn(int shelf) const {
    const auto facility = FindObject();
    return facility ? context.tables.goods.Find(facility->GetGoodsSlots()[shelf]) : nullptr;
}

bool ObjectDetailWindow::ShowsTenant() const {
    const auto shop = FindObject();
    return shop && HasTenant(*shop);
}

void ObjectDetailWindow::StartKind() {
    pageCount = 2;
    // Has to come before DescribeRatings, which sets the row count of this list.
    SetList({.visibleRows = 9,
             .cellWidth = 206,
             .cellHeight = 12,
             .highlightHeight = 0,
             .rowGap = 6,
             .rowGroup = 0},
            [this](vorel::Graphics2D& g, int row, int x, int y) { DrawSourceRow(g, row, x, y); })
        .SetScrollbarGap(2);
    DescribeRatings();
}

// Has to run again after each change to the shelves, or the pages go on showing the old rows.
void ObjectDetailWindow::DescribeRatings() {
    const auto facility = FindObject();
    if (!facility) return;
    sources = BuildRatingSourceRows(*facility);
    shelfGains = BuildRatingBonusRows(*facility);
    SetListCount(static_cast<int>(sources.size()));
}

// Keeps the previewed goods and the Remove label in step; null clears both. The old `previewGains`
// may then stay, as they are drawn only while `previewed` is set.
void ObjectDetailWindow::Preview(GoodsDefinition* goods) {
    previewed = goods;
    if (goods) previewGains = BuildGoodsBoostRows(*goods);
    SetCommandLabels(goods ? CommandLabel::Remove : CommandLabel::None, CommandLabel::Back);
}

void ObjectDetailWindow::UpdateKind() {
    if (const auto answer = TakeAnswer()) {
        if (answer->Is(Request::ChangeTenant, YesButton)) return PayForChange();
        GoodsDefinition* const goods = context.tables.goods.Find(answer->button);
        // The goods list answers with the goods' id as its button. The request is checked as well,
        // because a "no" to the tenant question also carries a button number, which must not be
        // taken for goods.
        if (answer->request == Request::None && goods) return FillShelf(*goods);
    }
    if (HasRatings())
        UpdateRatedObject();
    else
        CloseOnBack();
}

void ObjectDetailWindow::UpdateRatedObject() {
    const bool leavesPage = pageIndex == Shelves ? MoveOnShelves() : ScrollSources();
    // Moving off the edge of a page does the same as the page keys. The keys below then act on the
    // page just turned to.
    if (leavesPage || Repeated(ButtonKey::Secondary | ButtonKey::Third)) ShowOtherPage();

    // At most one of these branches runs per update. Confirm does nothing on the sources page, yet
    // it still keeps the later keys from being read.
    if (ConfirmPressed()) {
        if (pageIndex == Shelves) ChooseShelf();
    } else if (PrimaryPressed()) {
        if (ShowsTenant()) ChangeTenant();
    } else if (InputPressed(CommandLabel::Remove)) {
        EmptyShelf();
    } else {
        CloseOnBack();
    }
}

/// True: the cursor has run off the page.
bool ObjectDetailWindow::MoveOnShelves() {
    const int before = cursor, count = CountShelves();
    const bool isOnUpperRow = cursor < ShelvesPerRow;
    if (Repeated(VirtualKey::Up)) {
        if (isOnUpperRow) return true;
        cursor -= ShelvesPerRow;
    } else if (Repeated(VirtualKey::Down)) {
        if (!isOnUpperRow || count <= ShelvesPerRow) return true;
        // The lower row may be shorter. With 7 shelves, down from shelf 3 would give 8 and is held
        // at 6, the last one.
        cursor = std::min(cursor + ShelvesPerRow, count - 1);
    } else {
        CycleSideways(cursor, count);
    }
    // A preview belongs to one shelf, so it ends once the cursor has moved.
    if (cursor != before) Preview(nullptr);
    return false;
}

/// True: it has run off the page.
bool ObjectDetailWindow::ScrollSources() {
    return list->UpdateRowScroll(ScrollGridMenu::ReportWrap::Yes) != 0 && list->HasWrapped();
}

/// The shelves lie above the list.
bool ObjectDetailWindow::WheelLeavesList(bool down) const {
    // Down leaves the shelves at once; up leaves the sources only when the list is at its top.
    return pageIndex == Shelves ? down : !down && list->GetTopRow() <= 0;
}

void ObjectDetailWindow::ShowOtherPage() {
    pageIndex = pageIndex == Shelves ? Sources : Shelves;
    list->ResetScroll();
    Preview(nullptr);
}

// Goods

void ObjectDetailWindow::ChooseShelf() {
    // A shelf with goods shows them; only a free, usable one goes on to the goods list.
    Preview(FindGoodsOn(cursor));
    const auto facility = FindObject();
    if (!previewed && facility && cursor < CountShelves()) OpenChildKept(CreateGoodsListForShelf(facility));
}

void ObjectDetailWindow::FillShelf(GoodsDefinition& goods) {
    // The facility may have gone while the goods list was open.
    const auto facility = FindObject();
    if (!facility) return;
    // Must be taken before the goods go on the shelf, as the notice compares the values before and
    // after.
    const FacilityValues before = FacilityValues::Of(*facility);
    if (!PutOnShelf(context, *facility, cursor, goods)) return;
    DescribeRatings();
    OpenChild(CreateRatingChangeNotice(goods, *facility, before));
}

void ObjectDetailWindow::EmptyShelf() {
    if (const auto facility = FindObject()) {
        TakeOffShelf(context, *facility, cursor);
        DescribeRatings();
    }
    Preview(nullptr);
}

// The tenant

void ObjectDetailWindow::ChangeTenant() {
    // Called only after ShowsTenant has found the shop in the same update, hence no null test
    // here.
    const Ref<RatedMapObject> shop = FindObject();
    if (!CanChangeTenant(context, *shop)) {
        context.scripts.RunEventScript(ScriptId::NoOtherTenant);
        return;
    }
    const vorel::Text arguments = shop->GetAttachment()->name + u"\t" + FormatNumber(TenantChangePrice);
    Ask(CreateSimpleMessageWindow(FormatLocalized(ChangeTenantQuestion, arguments), YesNoLabels, NoButton),
        Request::ChangeTenant);
}

void ObjectDetailWindow::PayForChange() {
    // The payment may finish after this window has closed, so the callback holds a weak reference
    // and does nothing if the window is gone.
    OpenPaymentWindow(TenantChangePrice, Currency::Goodwill, [self = WeakSelf(this)](bool) {
        if (const auto window = self.lock()) window->OnChangePaid();
    });
}

void ObjectDetailWindow::OnChangePaid() {
    // The shop is looked up again, since time has passed during the payment. The window closes
    // whether or not it was found.
    if (const auto shop = FindObject()) DismissTenant(context, *shop);
    CloseWindow();
}

Ref<ObjectDetailWindow> CreateObjectDetailForCell(const MapCell& cell) {
    return std::make_shared<ObjectDetailWindow>(cell.CellDefinition(), &cell);
}

Ref<ObjectDetailWindow> CreateObjectDetailForDefinition(const ObjectDefinition& definition) {
    return std::make_shared<ObjectDetailWindow>(definition, nullptr);
}

Ref<ObjectDetailWindow> CreateObjectDetailFromHolder(const RatedMapObject& holder) {
    return std::make_shared<ObjectDetailWindow>(holder.GetDefinition(), holder.GetAnchorCell());
}

}  // namespace game
