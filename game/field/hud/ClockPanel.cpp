#include "game/field/hud/ClockPanel.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/accounts/Wallet.h"
#include "game/context/packs/Sheet.h"
#include "game/context/progress/Calendar.h"
#include "game/context/values/DigitText.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/DigitFont.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/drawing/SpriteNumbers.h"
#include "game/drawing/Sprites.h"
#include "game/field/hud/HudLayout.h"
#include "game/screens/GameScreenManager.h"
#include "game/screens/views/MainView.h"
#include "game/simulation/Simulation.h"
#include "game/windows/GameWindow.h"
#include "library/device/pointer/LayoutOptionPool.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {
namespace {

using vorel::Graphics2D;

constexpr int Half = 50;  // percent: its pictures are made twice as large

const vorel::KeyframeSpriteAnimation& GetPicture(int32_t entry) {
    return GetPackEntry(Sheet::Interface, entry);
}

/// Answers the width.
int DrawDigits(Graphics2D& g, const DigitText& text, int32_t font, int right, int y) {
    return DrawTextBox(g, text.View(), {GetPicture(font), font, Half}, right, y, vorel::Anchor::Right);
}

void DrawHand(Graphics2D& g, int track, int degrees) {
    const vorel::DrawingGuard turned =
        g.PushTransform(vorel::Matrix3x3::Rotation(static_cast<float>(degrees), 1.5f, 9));
    DrawImagePartsScaled(
        g, 14, 10, GetPicture(InterfacePicture::ClockHands), 0, vorel::AnimationTrack(track), Half);
}

void DrawTime(Graphics2D& g, const Calendar& calendar) {
    constexpr int MinuteHand = 0, HourHand = 1;
    const int hour = calendar.CurrentHour(), minute = calendar.CurrentMinute();
    DrawHand(g, MinuteHand, minute * 6);
    DrawHand(g, HourHand, (hour * 360 + minute * 6) / 12);
    DrawDigits(g, DigitText::TimeOfDay(hour, minute), DigitFont::StatusTime, 52, 1);
}

void DrawDate(Graphics2D& g, const Calendar& calendar) {
    DrawNumberBox(g, calendar.GetYearIndex() + 1, DigitFont::StatusDate, 78, 4, vorel::Anchor::Right, Half);
    DrawNumberBox(g, calendar.GetMonthIndex() + 1, DigitFont::StatusDate, 105, 4, vorel::Anchor::Right, Half);
    DrawImagePartsAt(
        g, 112, 2, GetPicture(InterfacePicture::StatusSeason), static_cast<int>(calendar.GetSeason()), Half);
}

void DrawBalances(Graphics2D& g, const Wallet& wallet) {
    const int64_t money = wallet.GetMoney();
    const int32_t font = money < 0 ? DigitFont::StatusDebt : DigitFont::StatusAmount;
    const int width = DrawDigits(g, DigitText::Grouped(money), font, ClockWidth - 2, 22);
    DrawImageParts(g, ClockWidth - width - 14, 22, GetPicture(InterfacePicture::StatusCoin), 0, 11, 11);
    DrawDigits(g, DigitText::Grouped(wallet.GetGoodwill()), DigitFont::StatusAmount, 77, 37);
    DrawDigits(g, DigitText::Grouped(wallet.GetTokens()), DigitFont::StatusAmount, ClockWidth - 1, 37);
}

/// In percent: as large as there is room beside or above the open windows. 0: too little to read it there.
int GetClockSize(const MainView& view) {
    constexpr float SmallestUnit = 1.3f;  // pixels
    const float unit = view.GetScale() / 100;
    float share = 1;
    for (const vorel::Ref<GameWindow>& window : GameScreenManager::GetInstance().GetWindows()) {
        const vorel::FloatRect& panel = window->GetPanel();
        if (panel.width <= 0) continue;
        const float beside = static_cast<float>(view.GetWidth()) - panel.Right(), above = panel.y;
        share = std::min(share, std::max(beside / (ClockWidth * unit), above / (ClockHeight * unit)));
    }
    if (share == 1) return 100;
    return share * unit < SmallestUnit ? 0 : static_cast<int>(share * 100);
}

}  // namespace

void DrawClockPanel(Graphics2D& g) {
    MainView& view = MainView::GetInstance();
    const int size = GetClockSize(view);
    if (size == 0) return;
    const vorel::IntPair room = GetViewSize();
    const vorel::FitScaleGuard fit(view, g, (room.x * 100 + size - 1) / size, room.y);

    const GameContext& context = GameContext::Instance();
    const vorel::DrawingGuard origin = g.PushOrigin(GetRightEdge(g) - ClockWidth, 0);
    DrawImageParts(g, ClockWidth, 0, GetPicture(InterfacePicture::StatusPanel), 0, ClockWidth, ClockHeight);
    DrawTime(g, context.calendar);
    DrawDigits(g, {PeopleUnit.View(), context.simulation.CountCrowd()}, DigitFont::StatusPassengers, 54, 11);
    DrawDate(g, context.calendar);
    DrawBalances(g, context.wallet);
    // So that a click on it isn't one on the map behind
    MainView::DrawWidget(g,
                         RegionType::Panel,
                         {0, 0, ClockWidth, ClockHeight},
                         0,
                         vorel::LayoutOptionPool::GetOfKind(vorel::LayoutOptions::Above));
}

}  // namespace game
