/*
 * Shows what a train gains or loses by a car exchange and closes with Taken or NotTaken. StartKind
 * works out the values of the old car, the new car and the resulting train once, and the drawing
 * methods read them from then on. Confirming runs Take, which closes at once if the new type is in
 * stock and otherwise goes through a payment window to CarPurchaseDone. The train itself is not
 * changed here: SumNewTrain works on a copy, and the opener learns the outcome from the result and
 * GetPayment.
 */
#include "game/windows/trains/CarExchangeWindow.h"

#include <utility>

#include "game/context/GameContext.h"
#include "game/context/progress/Unlocks.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/PanelImage.h"
#include "game/data/tables/DefinitionQueries.h"
#include "game/data/trains/CarTypeDefinition.h"
#include "game/data/trains/MapSpotDefinition.h"
#include "game/drawing/SpriteNumbers.h"
#include "game/drawing/Sprites.h"
#include "game/field/hud/PriceDrawing.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/messages/PaymentWindow.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::Graphics2D;
using vorel::IntRect;
using vorel::Text;

namespace {

constexpr Text LevelText = u"Level {0}";
constexpr Text TakeLabel = u"Couple it", BuyLabel = u"Buy";

// Zero counts as a gain, so an unchanged value reads "+0" in blue.
void DrawChange(Graphics2D& g, int32_t change, int x, int y) {
    const Text text = change < 0 ? FormatGrouped(change) : u"+" + FormatGrouped(change);
    DrawTextColoured(g, text, x, y, Anchor::HCenter, change < 0 ? Palette::Red : Palette::Blue);
}

// Without a change the right-hand column stays empty, and DrawSeatsLine puts its own note there.
void DrawValueLine(Graphics2D& g, const Text& label, int32_t value, std::optional<int32_t> change, int y) {
    DrawTextColoured(g, label, 80, y, Anchor::HCenter, Palette::Blue);
    DrawTextColoured(g, FormatGrouped(value), 146, y, Anchor::Right, Palette::Ink);
    if (change) DrawChange(g, *change, 177, y);
}

void DrawValueChangeCell(Graphics2D& g, int x, int y, PassengerGroup group, Gender gender, int32_t value,
                         int32_t change) {
    DrawNumberTag(g, x, y, group, gender, value);
    DrawInterfacePicture(g, x + 23, y + 12, InterfacePicture::GenderMark, ToIndex(gender));
    DrawChange(g, change, x + 52, y + 12);
    g.DrawStringInBox(GetGroupName(group), x + 22, y + 1, 60, Anchor::HCenter);
}

void DrawCar(Graphics2D& g, const CarTypeDefinition& car, int x, int y) {
    DrawObjectImageTile(g, x, y, car, ShownCarFrame, 50);
    if (!car.HasFlag(CarFlag::Placeholder))
        DrawTextColoured(
            g, FormatLocalizedNumber(LevelText, car.level), x - 14, y + 3, Anchor::HCenter, Palette::Ink);
}

}  // namespace

// The exchange holds references and plain pointers to car types, so those must outlive the window.
CarExchangeWindow::CarExchangeWindow(CarExchange exchange)
    : GameWindow(WindowKind::CarExchange), exchange(std::move(exchange)) {}

void CarExchangeWindow::StartKind() {
    const auto valuesOf = [this](const CarTypeDefinition& car) {
        return TrainValues::Of(car, CarTypeFitsZone(context, car.id, exchange.zoneKey));
    };
    // For the placeholder the old values stay zero, so every difference is the new car's full
    // value: a car with 30 seats shows "+30".
    if (!exchange.oldCar.HasFlag(CarFlag::Placeholder)) ofOldCar = valuesOf(exchange.oldCar);
    ofNewCar = valuesOf(exchange.newCar);
    ofNewTrain = SumNewTrain();
}

// In a train of three cars, place 1 replaces the second car, while place 3 is just behind the last
// and adds a fourth. Either way the list holds at least the new car, so front() is valid.
TrainValues CarExchangeWindow::SumNewTrain() const {
    std::vector<CarTypeDefinition*> cars = exchange.cars;
    if (exchange.place < std::ssize(cars))
        cars[exchange.place] = &exchange.newCar;
    else
        cars.push_back(&exchange.newCar);

    TrainValues sum = TrainValues::Of(cars, exchange.zoneKey);
    // Seats of 10, 40 and 40 behind a locomotive in front add up to 90, and taking off its 10
    // leaves 80. The same zone key is used for both sums, so the amount removed is exactly what
    // was added. This test comes after the exchange because the new car may itself be the one in
    // front.
    if (cars.front()->HasFlag(CarFlag::Locomotive))  // nobody rides in it
        sum.capacity -= TrainValues::Of({cars.data(), 1}, exchange.zoneKey).capacity;
    return sum;
}

// If confirm and back are pressed in the same frame, confirm wins.
void CarExchangeWindow::UpdateKind() {
    TickPicture(InterfacePicture::SaleMark);
    ChooseView(view);
    if (ConfirmPressed())
        Take();
    else if (BackPressed())
        CloseWindow(NotTaken);
}

// A type in stock leaves payment empty, which tells the opener that nothing was bought.
void CarExchangeWindow::Take() {
    if (exchange.newCar.GetOwned() > 0) return CloseWindow(Taken);
    OpenPaymentWindow(
        exchange.newCar.GetCost(), Currency::Money, [self = WeakSelf(this)](bool paidWithMoney) {
            if (const auto window = self.lock()) window->CarPurchaseDone(paidWithMoney);
        });
}

void CarExchangeWindow::CarPurchaseDone(bool paidWithMoney) {
    // The payment is stored before closing, so that whoever reads the result Taken finds it in
    // GetPayment.
    payment = ReceiveBoughtCar(exchange.newCar, paidWithMoney ? Currency::Money : Currency::Tokens);
    CloseWindow(Taken);
}

void CarExchangeWindow::DrawKind(Graphics2D& g) {
    // Read once per frame, so that the mark in the title and the banner below agree.
    const bool isOnSale = context.unlocks.IsPriceInSeason(Sale::Cars);
    DrawTitleBar(g, exchange.newCar.name, TitleFlag::CloseButton);
    if (isOnSale) DrawInterfacePicture(g, 5, 6, InterfacePicture::SaleMark);
    DrawCars(g);
    DrawViewTabs(g, 75, 84, view);
    DrawComparison(g);
    DrawButton(g);
    DrawTilePair(g, 118, 235, 190, PairPose::Standing, frameCount, PanelImage::Porter);
    if (isOnSale) DrawSeasonBanner(g, 7, 241);
}

void CarExchangeWindow::DrawCars(Graphics2D& g) const {
    const vorel::DrawingGuard font = g.PushFontSize(10);
    DrawCar(g, exchange.oldCar, 58, 80);
    DrawCar(g, exchange.newCar, 201, 80);
    DrawStockCount(g, exchange.newCar, 207, 34, Anchor::Left);
    for (const int x : {100, 112, 124}) DrawInterfacePicture(g, x, 49, InterfacePicture::ExchangeArrow);
}

// The tabs switch the values but not the changes, which are those of the car in both views:
// swapping one car moves the sums of speed and mix by just that difference.
void CarExchangeWindow::DrawComparison(Graphics2D& g) const {
    const TrainValues& shown = view == ValueView::Car ? ofNewCar : ofNewTrain;
    const vorel::DrawingGuard font = g.PushFontSize(10);
    DrawLayeredFrame(g, {13, 97, 210, 110}, Palette::ListRow);
    DrawValueLine(g, PowerLabel, shown.speed, ofNewCar.speed - ofOldCar.speed, 103);
    DrawSeatsLine(g, shown.capacity, 119);

    DrawTextColoured(g, MixLabel, 19, 136, Anchor::LeftTop, Palette::Blue);
    for (const PassengerGroup group : MixGroups) {
        // Rows are 23 apart, so index 0 starts at 135 and index 1 at 158. The genders stand side
        // by side, 84 apart.
        const int y = 135 + 23 * ToIndex(group);
        for (const Gender gender : AllGenders) {
            const int32_t change = ofNewCar.mix[group][gender] - ofOldCar.mix[group][gender];
            DrawValueChangeCell(
                g, 42 + 84 * ToIndex(gender), y, group, gender, shown.mix[group][gender], change);
        }
        if (group != MixGroups[0]) FillRectColor(g, {41, y - 1, 170, 1}, Palette::Parchment);
    }
}

/// More seats are no gain where the line has nobody left to send.
void CarExchangeWindow::DrawSeatsLine(Graphics2D& g, int32_t seats, int y) const {
    const int32_t gain = ofNewCar.capacity - ofOldCar.capacity;
    const MapSpotDefinition* line = FindLineOf(exchange.zoneKey);
    // For a car whose seats count, the new train less the gain is the train as it is now. With a
    // cap of 48, a new train of 60 and a gain of 10, it already had 50, so the cap is shown
    // instead of "+10". With a gain of 20 it had 40, so "+20" is shown although the train ends up
    // above the cap. A loss, or a platform without a line, shows the plain change.
    const bool isInVain = gain > 0 && line && ofNewTrain.capacity - gain >= line->trainCapacityCap;
    DrawValueLine(g, CapacityLabel, seats, isInVain ? std::nullopt : std::optional(gain), y);
    if (isInVain) DrawTextColoured(g, DescribeMostPerTrain(*line), 177, y, Anchor::HCenter, Palette::Quiet);
}

void CarExchangeWindow::DrawButton(Graphics2D& g) const {
    constexpr int Top = 210;
    // This is the same test as in Take, so the label matches what confirming will do. Change both
    // together.
    if (exchange.newCar.GetOwned() > 0) {
        DrawHeader(g, TakeLabel, 71, Top, ButtonWidth, Touch::Choice(0));
        return DrawCursorOnTop(g, 71, Top + 12);
    }
    constexpr IntRect Button = {41, Top, 156, ButtonHeight};
    const int32_t cost = exchange.newCar.GetCost();
    DrawHeaderBar(g, Button.x, Top, Button.width);
    DrawInterfacePicture(g, 50, Top + 6, InterfacePicture::Coin);
    DrawGroupedNumber(g, cost, GetPriceFont(cost, PriceGround::Light), 66, Top + 7);
    DrawTextOutlined(g, BuyLabel, 163, Top + 12, Anchor::Center, Palette::ButtonInk, Palette::ButtonOutline);
    Touch::Choice(0).AddTo(g, Button);
    DrawCursorOnTop(g, Button.x, Top + 12);
}

vorel::Ref<CarExchangeWindow> CreateCarExchange(CarExchange exchange) {
    return vorel::MakeRef<CarExchangeWindow>(std::move(exchange));
}

}  // namespace game
