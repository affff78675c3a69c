/*
 * Shows short notices on a strip that slides and fades in, stays for a while and fades out. The
 * base class owns the phases, the taps and the frame, and leaves the content to DrawNotice in each
 * subclass. UpdateKind counts steps within a phase, and DrawKind derives both position and opacity
 * from the same count. For a rating notice, the caller takes FacilityValues before the goods are
 * put in, and the window compares them with the facility's values when it is constructed.
 */
#include "game/windows/messages/FadeNoticeWindow.h"

#include "game/context/values/Formatting.h"
#include "game/data/goods/GoodsDefinition.h"
#include "game/drawing/BoldFace.h"
#include "game/screens/views/MainView.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/windows/WindowDrawing.h"
#include "library/foundation/maths/IntCurveMath.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/storage/files/TextTools.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::Graphics2D;
using vorel::Ref;
using vorel::Text;

namespace {

constexpr Text Obtained = u"Received: {0}", NowOwned = u"You now have {0}.";
constexpr Text Shelved = u"On the shelf: {0}";
constexpr Text InterestGain = u"{0} lovers like it more: +{1}";
constexpr Text NoChange = u"The ratings stay as they were.";

constexpr vorel::IntRect Strip = {0, 0, 225, 48};
constexpr int FadeSteps = 3, ShownSteps = 60;

void DrawLine(Graphics2D& g, const Text& line, int y, int32_t verticalAnchor) {
    const vorel::DrawingGuard font = PushBoldFace(g);
    g.SetColor(Palette::White);
    g.DrawStringOutlinedInBox(line, 4, y, Strip.width - 8, Palette::Ink, Anchor::HCenter | verticalAnchor);
}

// Value is the new rating and already includes the gain: a rise from 100 to 120 passes 120 and 20.
Text DescribeGain(Rating rating, int32_t value, int32_t gain) {
    return Localize(GetRatingName(rating)) + u" " + FormatRating(rating, value) + u" <c=ffff00>+" +
           FormatGrouped(gain) + u"</c>";
}

// Lists the ratings that have risen, with two spaces between them. A longer dwell is told only if
// no rating is listed and the facility has an interest, and NoChange is left for the rest.
Text DescribeChanges(const RatedMapObject& facility, const FacilityValues& before) {
    const ObjectDefinition& definition = facility.GetDefinition();
    const FacilityValues now = FacilityValues::Of(facility);
    Text gains;
    for (const Rating rating : AllRatings) {
        const int32_t gain = now.ratings[rating] - before.ratings[rating];
        // A price counts only where the facility earns money by it.
        if (gain <= 0 || (rating == Rating::Price && definition.incomeKind != IncomeKind::Money)) continue;
        gains += (gains.IsNull() ? Text() : u"  ") + DescribeGain(rating, now.ratings[rating], gain);
    }
    if (!gains.IsNull()) return gains;

    if (definition.interest == Interest::None || now.dwell <= before.dwell) return NoChange;
    const Text interest = GetInterestName(definition.interest);
    // The tab separates the two arguments, the interest for {0} and the gain for {1}.
    return FormatLocalized(InterestGain, interest + u"\t" + FormatNumber(now.dwell - before.dwell));
}

}  // namespace

// A phase ends in the update after its last step: entering takes 4 updates, showing 61 and leaving
// 4. Confirm cuts only the middle one short, as it isn't asked for in the others.
void FadeNoticeWindow::UpdateKind() {
    const bool isShown = phase == Phase::Shown;
    const bool goesOn = isShown && ConfirmPressed();
    if (++phaseSteps <= (isShown ? ShownSteps : FadeSteps) && !goesOn) return;
    if (phase == Phase::Leaving) return CloseWindow();

    phase = isShown ? Phase::Leaving : Phase::Shown;
    phaseSteps = 0;
    // Leaving has returned above, so this runs once, on the change from Entering to Shown.
    if (!isShown) OnShown();
}

// A click on the strip closes it at once, without fading out. One beside it hits the cover that
// DrawKind lays over the whole screen, and is repeated for what lies beneath.
bool FadeNoticeWindow::HandleWidgetEvent(const vorel::InputEvent& event) {
    const bool isDoubleClick = phase == Phase::Entering;  // the first has brought the notice
    if (event.kind != vorel::InputEvent::Kind::Click || isDoubleClick) return false;
    if (event.GetType() == RegionType::Cover) mainView.RepeatTap();
    CloseWindow();
    return false;
}

void FadeNoticeWindow::DrawKind(Graphics2D& g) {
    // Gives the value for the current phase: from before to shown while entering, shown itself in
    // the middle, and from shown to after while leaving. The strip thus moves on in one direction,
    // from -10 over 0 to 10, while its opacity rises to 255 and falls again.
    const auto fade = [this](int before, int shown, int after) {
        if (phase == Phase::Shown) return shown;
        const bool enters = phase == Phase::Entering;
        return vorel::IntCurveMath::EaseValue(
            enters ? before : shown, enters ? shown : after, FadeSteps, phaseSteps, -100);
    };
    constexpr int Margin = 4;  // at the foot, since what the player does next lies in the middle
    const int foot = (GetViewSize().y - Strip.height) / 2 - Margin;
    PlaceRegionBelowBar(g, {Strip.width, Strip.height}, foot + fade(-10, 0, 10));
    const vorel::DrawingGuard blend = g.PushOpacity(fade(0, 255, 0));
    DrawLayeredFrame(g, Strip, Palette::Notice);
    DrawNotice(g);
    MainView::DrawFullScreenWidget(
        RegionType::Cover, 0, vorel::LayoutOptionPool::GetOfKind(vorel::LayoutOptions::Beneath));
    MainView::DrawWidget(g, RegionType::Panel, Strip);
}

void FadeNoticeWindow::DrawLines(Graphics2D& g, const Text& upper, const Text& lower) {
    if (lower.IsNull()) return DrawLine(g, upper, Strip.height / 2, Anchor::VCenter);
    DrawLine(g, upper, 8, Anchor::Top);
    DrawLine(g, lower, 26, Anchor::Top);
}

// The text is localised before it is split, so a translation may have its own line breaks.
TextNoticeWindow::TextNoticeWindow(const Text& text)
    : FadeNoticeWindow(WindowKind::TextNotice),
      lines(vorel::TextTools::SplitText(Localize(text).Replace(u"<br>", u"\n"), u"\n")) {}

void TextNoticeWindow::DrawNotice(Graphics2D& g) const {
    // Keeps the lines centred on the strip, 15 apart: one lies at 24, two at 17 and 32, three at
    // 10, 25 and 40.
    for (int i = 0; i < lines.Length(); ++i)
        DrawLine(g, lines[i], 31 - 7 * lines.Length() + 15 * i, Anchor::VCenter);
}

GoodsObtainedWindow::GoodsObtainedWindow(const GoodsDefinition& goods)
    : FadeNoticeWindow(WindowKind::GoodsObtained), goods(goods) {}

// The count is read at each drawing, so it follows changes while the notice is up. The goods are
// held by reference and must outlive the window.
void GoodsObtainedWindow::DrawNotice(Graphics2D& g) const {
    DrawLines(g, FormatLocalized(Obtained, goods.name), FormatLocalizedNumber(NowOwned, goods.GetCount()));
}

// Copies the numbers, so that the result still tells the old state after the goods have changed
// the facility.
FacilityValues FacilityValues::Of(const RatedMapObject& facility) {
    FacilityValues values;
    for (const Rating rating : {Rating::Appeal, Rating::Stock, Rating::Price, Rating::Rent})
        values.ratings[rating] = facility.GetRating(rating);
    values.dwell = facility.ComputeDwellValue();
    return values;
}

// Both texts are made here and stored, so neither the goods nor the facility nor the old values
// are needed afterwards.
RatingChangeWindow::RatingChangeWindow(const GoodsDefinition& goods, const RatedMapObject& facility,
                                       const FacilityValues& before)
    : FadeNoticeWindow(WindowKind::RatingChange),
      heading(FormatLocalized(Shelved, goods.name)),
      changes(DescribeChanges(facility, before)) {}

void RatingChangeWindow::DrawNotice(Graphics2D& g) const {
    DrawLines(g, heading, changes);
}

Ref<TextNoticeWindow> CreateTextNotice(const Text& text) {
    return vorel::MakeRef<TextNoticeWindow>(text);
}

Ref<GoodsObtainedWindow> CreateGoodsObtainedNotice(const GoodsDefinition& goods) {
    return vorel::MakeRef<GoodsObtainedWindow>(goods);
}

Ref<RatingChangeWindow> CreateRatingChangeNotice(const GoodsDefinition& goods, const RatedMapObject& facility,
                                                 const FacilityValues& before) {
    return vorel::MakeRef<RatingChangeWindow>(goods, facility, before);
}

}  // namespace game
