#include "game/windows/station/FacilityWindow.h"

#include "game/context/GameContext.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/Pose.h"
#include "game/data/ids/ScriptId.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/simulation/building/Building.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/station/RatingLines.h"
#include "game/windows/station/Stars.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::ColorArgb;
using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::IntRect;
using vorel::Text;

namespace {

constexpr Text FacilityTitle = u"Choose a tenant";
constexpr Text Applicants = u"Applicants: {0}";
constexpr Text NotApplied = u"Has not applied";
constexpr Text LetLabel = u"Let";

constexpr int RowWidth = 219, RowHeight = 39;

struct RowLook {
    ColorArgb fill, nicheRim, niche, ink;
};
constexpr RowLook Applying = {Palette::Mint, Palette::Green, Palette::Sage, Palette::Ink};
constexpr RowLook Absent = {Palette::Parchment, Palette::Sand, Palette::Linen, Palette::Quiet};

Text DescribeBonuses(const ObjectOptionDefinition& tenant) {
    Text line = u"";
    for (const RatingGain& gain : ListGains(tenant.ratingBonuses))
        line = line + (line.IsEmpty() ? Text(u"") : Text(u"  ")) + gain.rating + u" " + gain.amount;
    return line;
}

}  // namespace

FacilityWindow::FacilityWindow(const vorel::Ref<RatedMapObject>& facility)
    : GameWindow(WindowKind::Facility), facility(facility), definition(facility->GetDefinition()) {}

void FacilityWindow::StartKind() {
    for (const ObjectOptionDefinition& tenant : context.tables.tenants)
        if (tenant.trade == definition.trade) tenants.push_back(&tenant);
    SetList({.visibleRows = 3,
             .count = static_cast<int>(tenants.size()),
             .cellWidth = RowWidth,
             .cellHeight = RowHeight,
             .highlightHeight = RowHeight,
             .rowGap = 1},
            [this](Graphics2D& g, int row, int x, int y) { DrawTenantRow(g, *tenants[row], x, y); })
        .SetScrollbarGap(1);
    context.scripts.RunEventScript(ScriptId::ChooseTenant);
}

bool FacilityWindow::HasApplied(const ObjectOptionDefinition& tenant) const {
    const auto shop = facility.lock();
    return shop && Contains(shop->GetAttachmentCandidates(), tenant.id);
}

void FacilityWindow::UpdateKind() {
    const auto shop = facility.lock();
    if (!shop || !shop->GetAnchorCell()) return CloseWindow();
    UpdateList();
    if (ConfirmPressed() && !tenants.empty() && AttachOption(context, *shop, *tenants[cursor]))
        return CloseWindow();
    CloseOnBack();
}

void FacilityWindow::DrawKind(Graphics2D& g) {
    const auto shop = facility.lock();
    DrawTitleBar(g, FacilityTitle, TitleFlag::CloseButton);
    DrawLayeredFrame(g, {3, 29, 230, 85}, {Palette::Sand, Palette::Linen});
    DrawObjectPictureClipped(g, 118, 34, {228, 83}, 30, definition);
    DrawTextColoured(g, definition.name, 9, 34, Anchor::LeftTop, Palette::Ink);
    g.DrawString(
        FormatLocalizedNumber(Applicants, shop ? shop->CountCandidates() : 0), 227, 98, Anchor::Right);
    DrawListWithCursor(g, 7, 116);
}

void FacilityWindow::DrawTenantRow(Graphics2D& g, const ObjectOptionDefinition& tenant, int x, int y) const {
    const bool hasApplied = HasApplied(tenant);
    const RowLook& look = hasApplied ? Applying : Absent;
    const DrawingGuard font = g.PushFontSize(10);
    DrawLayeredFrame(g, {x, y, RowWidth, RowHeight}, {Palette::Sand, look.fill});
    DrawLayeredFrame(g, {x + 1, y + 1, 34, 37}, {look.nicheRim, look.niche});
    const CharacterDefinition& owner = context.tables.characters[tenant.owner];
    DrawPerson(g, x + 18, y + 33, owner, FacingRight, frameCount, hasApplied ? Pose::Walk : Pose::Stand);
    DrawDotGauge(g, x + 2, y + 27, tenant.stars, TenantStars);

    DrawTextColoured(g, GetTradeName(tenant.trade), x + 39, y + 3, Anchor::LeftTop, look.ink);
    DrawTextColoured(g, tenant.name, x + 39, y + 14, Anchor::LeftTop, look.ink);
    const IntRect lastLine = {x + 39, y + 25, 145, 12};
    if (!hasApplied) return DrawTextInBoxColoured(g, NotApplied, lastLine, Anchor::VCenter, look.ink);
    DrawTextInBoxColoured(g, DescribeBonuses(tenant), lastLine, Anchor::VCenter, Palette::Blue);
    DrawFramedCentredText(g,
                          LetLabel,
                          Palette::White,
                          {x + 186, y + 4, 30, 30},
                          {Palette::Bottle, Palette::Haze, Palette::Bottle});
}

vorel::Ref<FacilityWindow> CreateFacilityWindow(const vorel::Ref<RatedMapObject>& facility) {
    return std::make_shared<FacilityWindow>(facility);
}

}  // namespace game
