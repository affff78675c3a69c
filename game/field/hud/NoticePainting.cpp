#include "game/field/hud/NoticePainting.h"

#include <ranges>
#include <vector>

#include "game/context/GameContext.h"
#include "game/context/progress/MissionTracker.h"
#include "game/context/progress/Notices.h"
#include "game/context/progress/StatusMeterPanel.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/DigitText.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/DigitFont.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/Mark.h"
#include "game/data/ids/PanelPicture.h"
#include "game/data/ids/Pose.h"
#include "game/data/ids/RecordIds.h"
#include "game/data/messages/HintMessages.h"
#include "game/data/messages/MessageQueue.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/KeptText.h"
#include "game/drawing/Panels.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/SpriteNumbers.h"
#include "game/drawing/Sprites.h"
#include "game/drawing/TextDrawing.h"
#include "game/field/hud/HudLayout.h"
#include "game/screens/views/Keys.h"
#include "game/screens/views/MainView.h"
#include "library/foundation/maths/GridDirection.h"
#include "library/foundation/maths/IntCurveMath.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/textboxes/TextBox.h"

namespace game {
namespace {

namespace Anchor = vorel::Anchor;
using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::GridDirection;
using vorel::IntPair;
using vorel::Text;

constexpr Text MoreVisitors = u"Visits rise!";
constexpr Text VisitorLimit = u"Up to {0} here";
constexpr Text PlatformName = u"Platform {0}";
constexpr Text FareGain = u"Fares +{0}";
constexpr Text FareRange = u"Now {0} to {1}";
constexpr Text MissionProgress = u"{0} / {1}";

constexpr vorel::ColorArgb MissionFigures(255, 234, 0);
constexpr vorel::ColorArgb OldLimit(116, 116, 116);

constexpr int Gently = 80;  // the bend of a slide that slows down

int Ease(int from, int to, int duration, int time, int bend = Gently) {
    return vorel::IntCurveMath::EaseValue(from, to, duration, time, bend);
}

const CharacterDefinition& GetCharacter(int id) {
    return GameContext::Instance().tables.characters[id];
}

// Cards

constexpr int CardWidth = 110, CardHeight = 47, CardTop = 13;

/// A card drops in from above, and leaves to the left.
DrawingGuard PlaceCard(Graphics2D& g, CardPhase phase, int timer, int leavingSteps) {
    const int x = phase == CardPhase::SlidingOut ? Ease(0, -CardWidth, leavingSteps, timer, 100) : 0;
    const int y = phase == CardPhase::SlidingIn ? Ease(-CardHeight, CardTop, 20, timer) : CardTop;
    return g.PushOriginBy(static_cast<float>(x), static_cast<float>(y));
}

/// While the card holds, two lines slide in: how many of that kind may now be in the station.
void DrawVisitorLimit(Graphics2D& g, const CharacterDefinition& character, int timer) {
    constexpr int FirstLineAt = 41, SecondLineAt = 61, CountAt = 71, SlideSteps = 10;
    const DrawingGuard clip = ClipTo(g, {29, 16, 78, 29});
    DrawTextColoured(
        g, MoreVisitors, Ease(107, 36, SlideSteps, timer - FirstLineAt), 19, Anchor::LeftTop, Palette::Blue);

    const int before = CharacterDefinition::MaxPresentFor(character.level - 1, character.passengerGroup);
    const int limit = Ease(before, character.GetMaxPresentCount(), SlideSteps, timer - CountAt);
    static KeptText<int> limitText;
    DrawTextColoured(g,
                     limitText.Get([](int most) { return FormatLocalizedNumber(VisitorLimit, most); }, limit),
                     Ease(107, 36, SlideSteps, timer - SecondLineAt),
                     32,
                     Anchor::LeftTop,
                     limit > before ? Palette::Ink : OldLimit);
}

void DrawLevelUpCard(Graphics2D& g, const LevelUpNotice& card, int frames) {
    const CharacterDefinition& character = GetCharacter(card.character);
    const DrawingGuard place = PlaceCard(g, card.phase, card.timer, 20);
    const DrawingGuard font = g.PushFontSize(10);
    DrawPackEntry(g, 0, 0, Sheet::Marks, Mark::LevelCard);
    DrawTextColoured(g, character.name, 36, 4, Anchor::LeftTop, Palette::Ink);
    DrawPackEntryAnchored(
        g, CardWidth / 2, 2, Sheet::Marks, Mark::LevelCardTitle, Anchor::HCenter | Anchor::Bottom);
    DrawCompositeSpriteOf(g, 17, 33, Pose::Cheer + GridDirection::Right, card.frame, character);
    DrawNumberBox(g, card.shownLevel, DigitFont::Normal, 17, 35, Anchor::HCenter);

    const bool hasRisen = card.shownLevel >= character.level;
    if (character.IsLevelGateClosed() && hasRisen && Bob(frames) == 0)
        DrawInterfacePicture(g, 22, 18, InterfacePicture::Lock);
    if (card.phase != CardPhase::SlidingIn)
        DrawVisitorLimit(g, character, card.phase == CardPhase::Holding ? card.timer : INT16_MAX);
}

void DrawZoneCard(Graphics2D& g, const ZoneNotice& card) {
    constexpr int CountSteps = 40;
    const DrawingGuard place = PlaceCard(g, card.phase, card.timer, 10);
    const DrawingGuard font = g.PushFontSize(10);
    const int gain = Ease(0, card.gain, CountSteps, card.age, 0);
    static KeptText<int32_t> platform;
    static KeptText<int> fareGain;
    static KeptText<int64_t, int64_t> fares;
    const auto makePlatform = [](int32_t key) { return FormatLocalizedNumber(PlatformName, key + 1); };
    const auto makeFareGain = [](int shown) {
        return FormatLocalized(FareGain, FormatAmountDefaultUnit(shown));
    };
    const auto makeFares = [](int64_t low, int64_t top) {
        return FormatLocalized(FareRange,
                               FormatAmountDefaultUnit(low) + u"\t" + FormatAmountDefaultUnit(top));
    };
    const auto drawLine = [&](const Text& text, int y, vorel::ColorArgb color) {
        DrawTextColoured(g, text, CardWidth / 2, y, Anchor::HCenter, color);
    };
    DrawPackEntry(g, 0, 0, Sheet::Marks, Mark::PlatformCard);
    drawLine(platform.Get(makePlatform, card.zoneKey), 4, Palette::Ink);
    drawLine(fareGain.Get(makeFareGain, gain), 19, Palette::Blue);
    drawLine(fares.Get(makeFares, card.lowFare, card.topFare - card.gain + gain), 32, Palette::Ink);
}

// Messages

void DrawStrip(Graphics2D& g, const MessageEntry& entry, int x, int y) {
    const Message& message = entry.GetMessage();
    DrawPackEntry(g, x, y, Sheet::Marks, Mark::MessageStrip);
    entry.GetLineBox().Draw(g, static_cast<float>(x + 7), static_cast<float>(y + 3));
    if (message.type == MessageType::Plain)
        DrawImageTile(g, x + 228, y + 35, PanelPicture::StandLeft, 0, message.value);
    else if (message.value == CharacterId::Narrator)
        DrawImageTile(g, x + 228, y + 35, PanelPicture::StandLeft, 0, Message::NarratorIcon);
    else
        DrawCompositeSpriteOf(
            g, x + 228, y + 35, Pose::Stand + GridDirection::Down, 0, GetCharacter(message.value));
}

void DrawNotice(Graphics2D& g, const MessageEntry& entry, int x, int y) {
    DrawTitledFrame(
        g, entry.GetCurrentLine(), Palette::Ink, {x, y, 215, 22}, {203}, Anchor::Left | Anchor::VCenter, 30);
    DrawImagePartsAt(g, x + 7, y + 2, GetPackEntry(Sheet::Marks, Mark::RewardBox), 0, 50);

    DrawPerson(g, x + 211, y + 40, GetCharacter(entry.GetMessage().value), FacingLeft, 0);
    MainView::DrawWidget(
        g, RegionType::Button, {x, y, 215, 22}, int32_t{RegionGroup::Shortcut} | Shortcut::Notices);
}

/// In from the left edge, and out again.
void DrawProjectsBadge(Graphics2D& g, const MessageEntry& entry) {
    constexpr int Width = 82, SlideSteps = 8, LeavesAt = 72, Percent = 80;
    const int age = entry.GetAge();
    const int x =
        age < LeavesAt ? Ease(-Width, 0, SlideSteps, age) : Ease(0, -Width, SlideSteps, age - LeavesAt);
    const int y = GetViewSize().y * 2 / 3 + 20;
    DrawSpriteCurrentFrame(g, GetPack(Sheet::Marks), x, y, Mark::RewardStrip, Percent);
    DrawCountBadge(g, x + 55, y - 12, entry.GetMessage().count, Percent);
}

void DrawMessage(Graphics2D& g, const MessageEntry& entry, int y) {
    const DrawingGuard font = g.PushFontSize(10);
    const int x = GetHudColumnLeft() + 3;
    switch (entry.GetMessage().type) {
        case MessageType::Plain:
        case MessageType::Remark:
            return DrawStrip(g, entry, x, y);
        case MessageType::Notice:
            return DrawNotice(g, entry, x, y);
        case MessageType::NewProjects:
            return DrawProjectsBadge(g, entry);
    }
}

/// Of the oldest, for which there is no room any more: the others stand in their places.
int GetHeightOfHidden(const MessageQueue& messages, int most) {
    const std::vector<MessageEntry>& entries = messages.GetEntries();
    int hidden = CountWhere(entries, &MessageEntry::IsShown) - most, height = 0;
    for (const MessageEntry& entry : entries)
        if (entry.IsShown() && hidden-- > 0) height = entry.GetStackOffset();
    return height;
}

int GetMeterSlide(const StatusMeterPanel& meter) {
    using ShowPhase = StatusMeterPanel::ShowPhase;
    if (meter.IsMeterFull() || meter.GetShowPhase() == ShowPhase::Counting) return -RushWidth;
    if (meter.GetShowPhase() == ShowPhase::SlidingIn)
        return Ease(0, -RushWidth, StatusMeterPanel::SlideSteps, meter.GetShowCounter());
    return Ease(-RushWidth, 0, StatusMeterPanel::SlideSteps, meter.GetShowCounter(), -Gently);
}

}  // namespace

void DrawMeter(Graphics2D& g, const StatusMeterPanel& meter, IntPair place, int frames) {
    if (meter.HasActiveIndex() || (!meter.IsMeterFull() && !meter.IsShowing())) return;

    const int x = place.x + GetMeterSlide(meter);
    DrawGaugeSprite(g, GetPack(Sheet::Marks), Mark::Meter, x, place.y, meter.MeterPercent());
    if (meter.PendingAmount() > 0)
        DrawTextBox(g,
                    DigitText(u"+", meter.PendingAmount()).View(),
                    {GetPackEntry(Sheet::Interface, DigitFont::Normal), DigitFont::Normal},
                    x + 6,
                    place.y + 13,
                    Anchor::LeftTop);
    if (GameContext::Instance().hints.GetCurrentKind() == HintPointer::Meter)
        DrawInterfacePicture(g, x - 8, place.y + 18, InterfacePicture::Cursor, frames);
}

void DrawStartButton(Graphics2D& g, const StatusMeterPanel& meter, IntPair place, PadPrompt prompt) {
    if (!meter.IsMeterFull() || meter.HasActiveIndex()) return;

    const vorel::IntRect area = {place.x, place.y, 46, 15};
    {
        const DrawingGuard faded = g.PushOpacity(meter.IsEventHour() ? 255 : 128);
        DrawPackEntry(g, area.x, area.y, Sheet::Marks, Mark::RushButton);
        if (prompt == PadPrompt::Shown) DrawPadPrompt(g, area.Right(), area.y, PadButton::X);
    }
    MainView::DrawWidget(g,
                         RegionType::Button,
                         area,
                         KeyWidgetValue(vorel::VirtualKey::Num7),
                         vorel::LayoutOptionPool::Get()->SetPadding(10, 10, 10, 5));
}

void DrawEvent(Graphics2D& g, const StatusMeterPanel& meter, IntPair place) {
    if (!meter.HasActiveIndex()) return;
    const int percentLeft = 100 - meter.GetEventCounter() * 100 / StatusMeterPanel::RushSteps;
    DrawGaugeSprite(g, GetPack(Sheet::Marks), Mark::RushMeter, place.x, place.y, percentLeft);
}

// Cards that wait their turn are still above the view
void DrawLevelUpNotices(Graphics2D& g, const Notices& notices, int frames) {
    if (!notices.GetLevelUpNotices().empty()) DrawLevelUpCard(g, notices.GetLevelUpNotices().front(), frames);
}

void DrawZoneNotices(Graphics2D& g, const Notices& notices) {
    if (notices.GetZoneNotices().empty()) return;
    const DrawingGuard belowOtherCard =
        g.PushOriginBy(0, notices.GetLevelUpNotices().empty() ? 0 : CardHeight + 1);
    DrawZoneCard(g, notices.GetZoneNotices().front());
}

void DrawNewestMessages(Graphics2D& g, const MessageQueue& messages, int most, int baseY) {
    const int foot = baseY + GetHeightOfHidden(messages, most);
    int shown = 0;
    for (const MessageEntry& entry : std::views::reverse(messages.GetEntries()))
        if (entry.IsShown() && shown++ < most) DrawMessage(g, entry, foot - entry.GetStackOffset());
}

int GetHeightOfMessages(const MessageQueue& messages, int most) {
    for (const MessageEntry& newest : std::views::reverse(messages.GetEntries()))
        if (newest.IsShown()) return newest.GetStackOffset() - GetHeightOfHidden(messages, most);
    return 0;
}

void DrawHint(Graphics2D& g, const HintMessages& hints, int x, int y) {
    DrawPackEntry(g, x, y, Sheet::Marks, Mark::HintFrame);
    hints.GetTextBox().Draw(g, static_cast<float>(x), static_cast<float>(y));
}

void DrawHintBox(Graphics2D& g, const HintDefinition& hint, int x, int y) {
    DrawPackEntry(g, x, y, Sheet::Marks, Mark::HintFrame);
    const DrawingGuard font = g.PushFontSize(10);
    DrawTextInBoxColoured(g, hint.text, {x, y, 219, 19}, Anchor::Center, Palette::Ink);
}

void DrawProgressBar(Graphics2D& g, const MissionTracker& missions, int x, int y) {
    DrawSheetAnimation(g, InterfacePicture::MissionGauge, x, y, missions.ProgressPercent());
    static KeptText<int32_t, int32_t> figures;
    const auto makeFigures = [](int32_t progress, int32_t target) {
        return FormatLocalized(MissionProgress, FormatGrouped(progress) + u"\t" + FormatGrouped(target));
    };
    DrawTextColoured(g,
                     figures.Get(makeFigures, missions.GetProgress(), missions.GetTarget()),
                     x + 96,
                     y + 1,
                     Anchor::HCenter,
                     MissionFigures);
}

}  // namespace game
