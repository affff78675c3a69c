#include "game/windows/goods/GoodsListWindow.h"

#include "game/context/GameContext.h"
#include "game/context/progress/Unlocks.h"
#include "game/context/values/Formatting.h"
#include "game/data/goods/GoodsDeeds.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/tables/DefinitionQueries.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Shapes.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/goods/GoodsDrawing.h"

namespace game {

using vorel::Graphics2D;
using vorel::Text;

namespace {

constexpr Text GoodsListTitle = u"Goods ({0})";
constexpr Text UseLabel = u"Use", PickLabel = u"Choose";
constexpr Text NoGainHere = u"No use here";
constexpr Text ForShelves = u"This goes on a facility's shelves.", ForTraining = u"This trains our staff.";
constexpr Text ForKeeps = u"This is only a keepsake.";

constexpr int Columns = 6;

/// Of goods that have no use of their own.
Text DescribePurpose(const GoodsDefinition& goods) {
    if (goods.use == GoodsUse::Shelf) return ForShelves;
    return goods.trainingPoints > 0 ? ForTraining : ForKeeps;
}

}  // namespace

void GoodsListWindow::StartKind() {
    listed = ListAvailableItems(
        context, mode == GoodsListMode::PickForShelf ? GoodsFilter::ForShelves : GoodsFilter::All);
    const vorel::Ref<RatedMapObject> shop = facility.lock();
    for (const GoodsDefinition* goods : listed)
        gains.push_back(shop ? BuildGainLines(*goods, *shop) : BuildStatLines(*goods));
    SetList({.columns = Columns,
             .visibleRows = 4,
             .count = static_cast<int>(listed.size()),
             .cellWidth = GoodsCellSize,
             .cellHeight = 40,
             .highlightHeight = GoodsCellSize,
             .rowGap = 1,
             .columnGap = 3},
            [this](Graphics2D& g, int index, int x, int y) { DrawCell(g, index, x, y); })
        .SetRowStyle(vorel::LayoutOptions::PassThrough | int32_t{RegionOption::SelectFirst})
        .SetScrollbarGap(8)
        .SetOffsetX(-5)
        .SetOffsetY(-4)
        .SetMaxViewWidth(217)
        .SetMaxViewHeight(163);
    context.scripts.RunEventScript(ScriptId::GoodsList);
}

void GoodsListWindow::UpdateKind() {
    TakeChoiceOfChild();
    TickPicture(InterfacePicture::NewMark);
    if (!listed.empty()) {
        UpdateList();
        if (PrimaryPressed() || ConfirmPressed())
            return mode == GoodsListMode::Use ? UseChosen() : PickChosen();
    }
    CloseOnBack();
}

void GoodsListWindow::PickChosen() {
    if (GetChosen().GetCount() > 0) return CloseWindow(GetChosen().id);
    context.scripts.RunEventScript(ScriptId::GoodsOutOfStock);
}

void GoodsListWindow::OnClosed() {
    ClearMarkedFlags(context.tables.goods);
}

void GoodsListWindow::DrawKind(Graphics2D& g) {
    DrawTitleBar(g, FormatLocalizedNumber(GoodsListTitle, std::ssize(listed)));
    if (listed.empty()) return DrawNoticePanel(g, 8, 106, frameCount);

    DrawListWithCursor(g, 12, 35);
    FillRectColor(g, {7, 195, 217, 40}, Palette::White);
    const bool isOfNoUse = mode == GoodsListMode::PickForShelf && gains[cursor].empty();
    DrawGoodsHeader(g, 9, 198, GetChosen(), isOfNoUse ? std::vector{Localize(NoGainHere)} : gains[cursor]);
    if (IsTopScreen()) DrawActionButton(g);
}

void GoodsListWindow::DrawCell(Graphics2D& g, int index, int x, int y) const {
    if (index % Columns == 0) DrawGoodsShelf(g, x - 5, y - 4);
    DrawGoodsCell(g, *listed[index], x, y);
    if (mode == GoodsListMode::PickForShelf && gains[index].empty() && listed[index]->GetCount() > 0)
        ShadeRect(g, {x, y, GoodsCellSize, GoodsCellSize});
}

void GoodsListWindow::DrawActionButton(Graphics2D& g) const {
    const bool isUsing = mode == GoodsListMode::Use;
    if (!isUsing || AreUsable(GetChosen()))
        return DrawHeader(
            g, isUsing ? UseLabel : PickLabel, 71, 242, ButtonWidth, Touch::Key(ButtonKey::Primary));
    DrawFootnote(g, DescribePurpose(GetChosen()));
}

vorel::Ref<GoodsListWindow> CreateGoodsList(GoodsListMode mode) {
    return vorel::MakeRef<GoodsListWindow>(mode);
}

vorel::Ref<GoodsListWindow> CreateGoodsListForShelf(const vorel::Ref<RatedMapObject>& facility) {
    return vorel::MakeRef<GoodsListWindow>(GoodsListMode::PickForShelf, facility);
}

}  // namespace game
