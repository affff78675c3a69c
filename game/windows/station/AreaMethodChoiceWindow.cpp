#include "game/windows/station/AreaMethodChoiceWindow.h"

#include "game/context/GameContext.h"
#include "game/context/accounts/Wallet.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/PanelPicture.h"
#include "game/data/ids/ScriptId.h"
#include "game/data/scripts/Scripts.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/field/FieldScreen.h"
#include "game/field/editing/Editor.h"
#include "game/map/GridMap.h"
#include "game/map/MapStatistics.h"
#include "game/map/zones/Zones.h"
#include "game/screens/GameScreenManager.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/messages/MessageWindow.h"
#include "game/windows/messages/PaymentWindow.h"
#include "game/windows/station/LandDrawing.h"

namespace game {

using vorel::Graphics2D;
using vorel::Text;

namespace {

constexpr Text AreaMethodChoiceTitle = u"New area";
constexpr Text Heading = u"What shall we build here?";
constexpr Text PriceLine = u"Price: {0}";
constexpr Text HallQuestion = u"Build a hall here?<br>Price: {0}";

struct Option {
    Text caption, description;
};
constexpr Option Options[] = {
    {u"Platform", u"With a track of its own.<br>Lines without a platform: {0}"},
    {u"Hall", u"For shops, away from the trains.<br>Plots left: {0}"},
};
constexpr int Platform = 0;

int CountLeft(const GridMap& map, int option) {
    return option == Platform ? CountFreeZoneSlots(map) : static_cast<int>(map.zones.GetZoneRecords().size());
}

}  // namespace

AreaMethodChoiceWindow::AreaMethodChoiceWindow(int floor, int areaKey, Opens opens)
    : GameWindow(WindowKind::AreaMethodChoice), floor(floor), areaKey(areaKey), opens(opens) {}

int64_t AreaMethodChoiceWindow::GetPrice() const {
    return PriceOfArea(context, opens);
}

void AreaMethodChoiceWindow::UpdateKind() {
    if (const auto answer = TakeAnswer(); answer && answer->button == YesButton) return PayForHall();
    ChooseButton(std::ssize(Options));
    if (ConfirmPressed()) {
        if (cursor == Platform) return LayOutPlatform();
        Ask(CreateSimpleMessageWindow(FormatLocalized(HallQuestion, FormatMoney(GetPrice())),
                                      YesNoLabels,
                                      NoButton,
                                      AreaMethodChoiceTitle));
    } else if (CloseOnBack()) {
        manager.GetFieldScreen().editor.GiveUp();
    }
}

void AreaMethodChoiceWindow::LayOutPlatform() {
    if (CountLeft(context.FirstMap(), Platform) < 1) {
        context.scripts.RunEventScript(ScriptId::NoPlatformAllowance);
        return;
    }
    manager.CloseAllWindows();
    manager.GetFieldScreen().editor.BeginCellEdit(areaKey, floor, opens);
}

void AreaMethodChoiceWindow::PayForHall() {
    OpenPaymentWindow(GetPrice(), Currency::Money, [self = WeakSelf(this)](bool) {
        if (const auto window = self.lock()) window->BuildHall();
    });
}

void AreaMethodChoiceWindow::BuildHall() {
    manager.GetFieldScreen().editor.SetEditMode(EditMode::Play);
    manager.CloseAllWindows();
    BeginHall(context, floor, areaKey, opens);
}

void AreaMethodChoiceWindow::DrawKind(Graphics2D& g) {
    DrawTitleBar(g, AreaMethodChoiceTitle);
    DrawLayeredFrame(g, {6, 33, 224, 52}, {Palette::Sand, Palette::Linen});
    DrawTitledPanel(g, Heading, {10, 36, 190, 26}, frameCount);
    for (int option = 0; option < std::ssize(Options); ++option) DrawOption(g, option);
    DrawLandFooter(g,
                   163,
                   FormatLocalized(PriceLine, FormatMoney(GetPrice())),
                   !context.wallet.CanAffordMoney(GetPrice()),
                   FormatLocalizedNumber(Options[cursor].description, CountLeft(context.FirstMap(), cursor)));
}

void AreaMethodChoiceWindow::DrawOption(Graphics2D& g, int option) const {
    const vorel::IntRect box = {14 + 108 * option, 89, 100, 70};
    const vorel::IntRect bar = {box.x + 1, 142, 98, 16};
    DrawLayeredFrame(g, box, {Palette::Linen, Palette::Taupe});
    DrawPanelPicture(g, box.x + 2, 91, PanelPicture::AreaMethod, option);
    FillRectColor(g, bar, Palette::Blackboard);
    DrawTextInBoxColoured(g, Options[option].caption, bar, vorel::Anchor::Center, Palette::White);
    const int left = CountLeft(context.FirstMap(), option);
    if (left < 1) ShadeRect(g, box);
    if (option == cursor) DrawPulsingFrame(g, box, frameCount);
    DrawCountBadge(g, box.x - 7, 82, left);
    Touch::Choice(option).AddTo(g, box);
}

vorel::Ref<AreaMethodChoiceWindow> CreateAreaMethodChoice(int floor, int areaKey, Opens opens) {
    return std::make_shared<AreaMethodChoiceWindow>(floor, areaKey, opens);
}

vorel::Ref<AreaMethodChoiceWindow> CreateAreaMethodChoiceForCell(const MapCell& cell) {
    return CreateAreaMethodChoice(cell.GetFloor(), cell.GetMarker(), Opens::Area);
}

}  // namespace game
