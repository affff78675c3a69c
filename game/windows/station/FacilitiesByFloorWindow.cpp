#include "game/windows/station/FacilitiesByFloorWindow.h"

#include "game/context/GameContext.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/DigitFont.h"
#include "game/data/ids/Mark.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/map/GridMap.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/station/ObjectDetailWindow.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::Text;

namespace {

constexpr Text FacilitiesByFloorTitle = u"Facilities", RentTitle = u"Rents";
constexpr Text NoFacilities = u"No facility has been built.";
constexpr Text CountText = u"{0} in all", RentText = u"{0} a night in all";
constexpr Text SerialText = u"#{0}", VisitsText = u"Visits {0}";

}  // namespace

FacilitiesByFloorWindow::FacilitiesByFloorWindow() : GameWindow(WindowKind::FacilitiesByFloor) {}

void FacilitiesByFloorWindow::StartKind() {
    FillPages();
    pageCount = static_cast<int>(pages.size());
    SetList({.visibleRows = 5,
             .count = CountRows(),
             .cellWidth = 216,
             .cellHeight = 36,
             .highlightHeight = 36,
             .rowGap = 1},
            [this](Graphics2D& g, int row, int x, int y) {
                if (const auto facility = FindFacility(row)) DrawFacilityRow(g, *facility, x, y);
            });
}

void FacilitiesByFloorWindow::FillPages() {
    std::vector<RatedMapObject*> facilities = context.FirstMap().GetFacilities();
    SortByKey(SortOrder::Ascending, facilities, [](const RatedMapObject* facility) {
        return std::pair(facility->GetAnchorCell()->GetFloor(), facility->GetDefinition().id);
    });
    for (RatedMapObject* facility : facilities) {
        const int floor = facility->GetAnchorCell()->GetFloor();
        if (pages.empty() || pages.back().floor != floor) pages.push_back({floor, {}});
        pages.back().facilities.push_back(facility->weak_from_this());
    }
}

int FacilitiesByFloorWindow::CountRows() const {
    return pages.empty() ? 0 : static_cast<int>(pages[pageIndex].facilities.size());
}

vorel::Ref<RatedMapObject> FacilitiesByFloorWindow::FindFacility(int row) const {
    auto facility = row < CountRows() ? pages[pageIndex].facilities[row].lock() : nullptr;
    return facility && facility->GetAnchorCell() ? facility : nullptr;
}

void FacilitiesByFloorWindow::UpdateKind() {
    if (UpdatePagedList()) SetListCount(CountRows());
    if (const auto facility = FindFacility(cursor); ConfirmPressed() && facility)
        return OpenChild(CreateObjectDetailFromHolder(*facility));
    if (InputPressed(CommandLabel::View)) showsRent = !showsRent;
    CloseOnBack();
}

void FacilitiesByFloorWindow::DrawKind(Graphics2D& g) {
    const Text& title = showsRent ? RentTitle : FacilitiesByFloorTitle;
    DrawTitleBar(g, pages.empty() ? title : WithPageNumber(title));
    if (pages.empty()) return DrawTitledPanel(g, NoFacilities, {40, 113, 164, 24}, frameCount);
    if (pageCount > 1) DrawPageArrows(g, {.spacing = 184});

    const std::vector<RatedMapObject*>& all = context.FirstMap().GetFacilities();
    const Text total = showsRent
                           ? FormatLocalized(RentText, FormatMoney(Sum(all, &RatedMapObject::ComputeRent)))
                           : FormatLocalizedNumber(CountText, std::ssize(all));
    DrawTextColoured(g, FloorCaption(pages[pageIndex].floor), 11, 34, Anchor::LeftTop, Palette::Ink);
    g.DrawString(total, 223, 34, Anchor::Right);
    DrawListWithCursor(g, 9, 51);
}

void FacilitiesByFloorWindow::DrawFacilityRow(Graphics2D& g, const RatedMapObject& facility, int x,
                                              int y) const {
    const ObjectDefinition& definition = facility.GetDefinition();
    const vorel::IntRect niche = {x + 2, y + 2, 50, 32};
    DrawLayeredFrame(g, {x, y, 216, 36}, Palette::ListRow);
    FillRectColor(g, niche, Palette::Sand);
    {
        const DrawingGuard clip = ClipTo(g, niche);
        DrawObjectImage(g, &definition, x + 12, y + 20, 50);
    }
    const int floorNumber = facility.GetMap().FloorIndexPlusMargin(facility.GetAnchorCell()->GetFloor());
    DrawPackEntryAtTime(g, x + 1, y + 24, Sheet::Marks, Mark::FloorTag, floorNumber);
    if (const int number = facility.GetSerialNumber(); number > 0)
        DrawTextColoured(
            g, FormatLocalizedNumber(SerialText, number), x + 78, y + 6, Anchor::Right, Palette::Ink);
    g.DrawString(definition.name, x + 85, y + 6);

    if (showsRent) {
        DrawAmountWithIcon(g, Currency::Money, facility.ComputeRent(), DigitFont::Dark, x + 212, y + 23);
        return;
    }
    const DrawingGuard font = g.PushFontSize(10);
    const Text visits = FormatLocalized(VisitsText, FormatGrouped(facility.GetUseCount()));
    if (facility.CountsUses())
        DrawTextInBoxColoured(g, visits, {x + 56, y + 22, 57, 12}, Anchor::VCenter, Palette::Quiet);
    DrawRatingPips(g, &facility, definition, x + 115, y + 24);
}

}  // namespace game
