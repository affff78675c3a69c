/*
 * Lets the player switch planned charter trains on and off and then book the chosen ones together.
 * StartKind fills the list of offers, which the cursor, the rows and the switches address by
 * position. An update moves the cursor and then handles at most one command, to decline, confirm
 * or order; without one, the countdown goes on. A switch only changes isOrdered inside the window,
 * and nothing is booked until Order hands the chosen ids to Book. CanBeSwitched decides whether a
 * train can still join, for the input and for the greyed rows alike.
 */
#include "game/windows/trains/ServicePlanWindow.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/accounts/Wallet.h"
#include "game/context/progress/Calendar.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/DigitFont.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/PanelImage.h"
#include "game/data/ids/PanelPicture.h"
#include "game/data/ids/ScriptId.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/data/trains/TrainServiceList.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/screens/GameScreenManager.h"
#include "game/windows/WindowDrawing.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/foundation/maths/IntCurveMath.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::ColorArgb;
using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::IntRect;
using vorel::Text;

namespace {

constexpr Text ServicePlanTitle = u"Charter trains";
constexpr Text Introduction = u"Switch on the trains you want, then order them.";
constexpr Text LockedDescription = u"Nobody offers this one yet.", LockedName = u"Not yet on offer";
constexpr Text Cargo = u"They bring about {1} to spend. A star joins them if we offer enough {0}.";
// Indexed by the number of months until the train comes, so 0 to 2.
constexpr Text Months[] = {u"This month", u"Next month", u"In 2 months"};  // a season has three
constexpr Text RidersText = u"Passengers: {0}";
constexpr Text ChosenCount = u"Chosen: {0}";
constexpr Text DeclineLabel = u"No thanks", CountdownLabel = u"No thanks: {0} s", OrderLabel = u"Order";

// Counted on from the last offer: with three offers, cursor 3 is Decline and 4 is Order. The
// values also set the buttons' places from left to right.
enum Button { DeclineButton, OrderButton, ButtonCount };

constexpr int Left = 11, Width = 214, RowHeight = 37, RowPitch = 38;
constexpr int ButtonsLeft = 14, ButtonPitch = 112, ButtonsTop = 242;

}  // namespace

// Offers point into the table of charters, so its entries must stay where they are while the
// window is open.
void ServicePlanWindow::StartKind() {
    for (const TrainServiceDefinition& service : context.tables.charters)
        if (context.services.IsPlanned(service)) offers.push_back({&service});
}

void ServicePlanWindow::UpdateKind() {
    // The steps rise before input is read, so a switch thrown in this update is first drawn at
    // step 0.
    for (Offer& offer : offers) offer.switchSteps = std::min(offer.switchSteps + 1, SwitchSteps);
    CycleUpDown(cursor, CountOffers() + ButtonCount);
    // Y also presses Confirm
    const bool declines = PadClicked(PadButton::Y) || PadClicked(device.pad.GetCancelPadButton());
    // Declining has to return before ConfirmPressed is asked; otherwise Y would throw the switch
    // under the cursor.
    if (declines || Pressed(ButtonKey::Primary) || BackPressed()) return Decline();
    if (ConfirmPressed()) return Confirm();
    if (PadClicked(PadButton::X) || Pressed(ButtonKey::Secondary)) return Order();
    CountDown();
}

// Stops the countdown for good, even when the train under the cursor turns out not to be
// switchable.
void ServicePlanWindow::Confirm() {
    secondsLeft.reset();
    if (cursor == CountOffers() + DeclineButton) return Decline();
    if (cursor == CountOffers() + OrderButton) return Order();

    Offer& offer = offers.at(cursor);
    if (!context.services.CanBook(*offer.service)) return;
    // CanBook has passed by now, so a refusal here means that the chosen trains cannot be paid for
    // together with this one.
    if (!CanBeSwitched(offer)) {
        context.wallet.TellOfShortage(offer.service->currency);
        return;
    }
    offer.isOrdered = !offer.isOrdered;
    offer.switchSteps = 0;
}

/// Those that are on must be paid together.
bool ServicePlanWindow::CanBeSwitched(const Offer& offer) const {
    // Switching off is always possible. An offer that gets past this line is not in ListOrdered
    // yet, so adding its id below counts it once.
    if (offer.isOrdered) return true;
    if (!context.services.CanBook(*offer.service)) return false;
    std::vector<int> services = ListOrdered();
    services.push_back(offer.service->id);
    return !context.services.FindShortage(services);
}

void ServicePlanWindow::Decline() {
    context.scripts.RunEventScript(ScriptId::ServicesDeclined);
    CloseWindow();
}

// If Book refuses, the window stays open and the switches keep their state.
void ServicePlanWindow::Order() {
    if (context.services.Book(ListOrdered())) CloseWindow();
}

std::vector<int> ServicePlanWindow::ListOrdered() const {
    std::vector<int> services;
    for (const Offer& offer : offers)
        if (offer.isOrdered) services.push_back(offer.service->id);
    return services;
}

// Ticks when frameCount is a multiple of the frame rate. From 20 it takes twenty ticks to reach 0,
// and the next one closes the window, so 0 is shown as well. This way out does not run the script
// that Decline runs.
void ServicePlanWindow::CountDown() {
    if (!secondsLeft || frameCount % GameScreenManager::FrameRate != 0) return;
    if (*secondsLeft == 0) return CloseWindow();
    --*secondsLeft;
}

void ServicePlanWindow::DrawKind(Graphics2D& g) {
    DrawTitleBar(g, ServicePlanTitle);

    DrawDescription(g);

    // Three rows start at 100, 138 and 176 and end at 213, above the count at 221. A fourth would
    // run into it.
    for (int i = 0; i < CountOffers(); ++i) DrawServiceRow(g, i, Left + 1, 100 + RowPitch * i);
    const Text chosen = FormatLocalizedNumber(ChosenCount, std::ssize(ListOrdered()));
    DrawTextColoured(g, chosen, 15, 221, Anchor::LeftTop, Palette::Ink);
    DrawButtons(g);
}

void ServicePlanWindow::DrawDescription(Graphics2D& g) const {
    Text text = Introduction;
    if (cursor < CountOffers()) {
        const TrainServiceDefinition& service = *offers[cursor].service;
        // Both values travel in one text with a tab between them: the interest fills {0} in Cargo,
        // the budget {1}.
        const Text details = Localize(GetInterestName(service.interest)) + u"\t" +
                             FormatMoney(context.services.EstimateBudget(service));
        text = service.IsUnlocked()
                   ? Localize(service.description) + u"<br>" + FormatLocalized(Cargo, details)
                   : LockedDescription;
    }
    constexpr IntRect Box = {Left, 31, Width, 63};
    // The season picture starts at 10, above the box's top at 31, and has to be cut off. The guard
    // lasts to the end of the method, so the text and the narrator are clipped as well.
    const DrawingGuard clip = ClipTo(g, Box);
    DrawSpriteFrame(g,
                    GetPack(Sheet::Panels),
                    Left,
                    10,
                    PanelPicture::SeasonView,
                    ToIndex(context.calendar.GetSeason()),
                    120);
    DrawLayeredFrame(g, Box, {Palette::Taupe, {255, 255, 255, 216}});
    const DrawingGuard font = g.PushFontSize(10);
    DrawTextInBoxColoured(g, text, {Left + 8, 34, Width - 36, 57}, Anchor::Center, Palette::Ink, 4);
    DrawImageTile(g, Left + 200, 92, PanelPicture::StandLeft, frameCount, PanelImage::Narrator);
}

void ServicePlanWindow::DrawServiceRow(Graphics2D& g, int index, int x, int y) const {
    const Offer& offer = offers[index];
    const IntRect row = {x, y, Width - 2, RowHeight};
    DrawLayeredFrame(g, row, Palette::ListRow);
    const bool canBeSwitched = CanBeSwitched(offer);
    {
        // The block ends the lowered opacity after the switch; the texts below show the same state
        // by their colour instead.
        const DrawingGuard blend = canBeSwitched ? DrawingGuard() : g.PushOpacity(96);
        DrawSwitch(g, offer, x + 7, y + 12);
    }

    const DrawingGuard font = g.PushFontSize(10);
    if (const TrainServiceDefinition& service = *offer.service; service.IsUnlocked()) {
        g.SetColor(canBeSwitched ? Palette::Ink : Palette::Faint);
        g.DrawStringInBox(service.name, x + 54, y + 6, 98, Anchor::LeftTop);
        // Adding a year keeps the remainder from going negative at the turn of the year: month 1
        // seen from month 11 gives (1 - 11 + 12) % 12 = 2. The result indexes Months, so it must
        // not exceed 2.
        const int wait = (service.month - context.calendar.GetMonthIndex() + MonthsPerYear) % MonthsPerYear;
        g.DrawString(Months[wait], x + 206, y + 6, Anchor::Right);
        g.DrawString(
            FormatLocalizedNumber(RidersText, context.services.GetServiceCount(service)), x + 54, y + 22);
        // The width of the amount moves the warning sign to the left, so that a long price does
        // not run into it.
        const int priceWidth = DrawAmountWithIcon(
            g, service.currency, context.services.GetServicePrice(service), DigitFont::Dark, x + 206, y + 23);
        if (!canBeSwitched)
            DrawInterfacePicture(
                g, x + 178 - priceWidth, y + 19 + Bob(frameCount), InterfacePicture::CannotPay);
    } else {
        DrawTextColoured(g, LockedName, x + 122, y + 19, Anchor::Center, Palette::Faint);
    }
    Touch{RegionType::GridCell, RegionGroup::Cursor | index}.AddTo(g, row);
    // Drawn last so that the row's own frame and texts do not cover the cursor.
    if (index == cursor) DrawCursorOnTop(g, x, y + RowHeight / 2);
}

void ServicePlanWindow::DrawSwitch(Graphics2D& g, const Offer& offer, int x, int y) {
    constexpr int Off = -1, On = 16;
    // Runs from the old side to the new one: after switching on, from -1 at step 0 to 16 at step
    // 5. Offers start at step 5, so the knobs rest when the window opens. The slot's colour
    // changes at once.
    const int knob = vorel::IntCurveMath::EaseValue(
        offer.isOrdered ? Off : On, offer.isOrdered ? On : Off, SwitchSteps, offer.switchSteps, 80);
    const ColorArgb slot = offer.isOrdered ? Palette::Green : Palette::Bottle;
    DrawLayeredFrame(g, {x, y, 38, 14}, {Palette::Haze, slot});
    DrawInterfacePicture(g, x + knob, y - 5, InterfacePicture::SwitchKnob);
}

void ServicePlanWindow::DrawButtons(Graphics2D& g) const {
    const auto drawButton = [&](Button button, const Text& label, ColorArgb color, uint32_t key) {
        const int x = ButtonsLeft + ButtonPitch * button;
        DrawTextPanel(g, label, x, ButtonsTop, InterfacePicture::WideButton, color, Touch::Key(key, 10));
        if (cursor == CountOffers() + button) DrawCursorOnTop(g, x, ButtonsTop + 15);
    };
    // The seconds disappear from the label as soon as secondsLeft is reset.
    const Text decline = secondsLeft ? FormatLocalizedNumber(CountdownLabel, *secondsLeft) : DeclineLabel;
    drawButton(DeclineButton, decline, Palette::Ink, ButtonKey::Primary);
    drawButton(OrderButton, OrderLabel, Palette::Ink, ButtonKey::Secondary);
    DrawSecondPrompt(g, 14, ButtonsTop);
    DrawPadPrompt(g, 222, ButtonsTop, PadButton::X);
}

}  // namespace game
