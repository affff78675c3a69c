/*
 * Gives the online screens their common course: one job, one cursor and a layout of 240 x 240.
 * Update shows the labels, then either lets the derived screen act through UpdateIdle or, while
 * the job runs, polls it and heeds Back alone. Touches arrive by way of the settings: OfferChoice
 * marks an area with the cursor's group and an index, and SetSettingById puts the value into the
 * cursor.
 */
#include "game/online/OnlineScreen.h"

#include "game/drawing/Panels.h"
#include "game/drawing/Shapes.h"
#include "game/screens/GameScreenManager.h"
#include "game/screens/views/MainView.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImageTexture.h"

using vorel::Graphics2D;
using vorel::IntPair;
namespace VirtualKey = vorel::VirtualKey;

namespace game {

int32_t OnlineScreen::GetSettingById(int32_t id) {
    return RegionGroup::Of(id) == RegionGroup::Cursor ? cursor : ScreenBase::GetSettingById(id);
}

// While the job runs a new cursor is dropped, so that a tap can't move the choice under a request
// already sent.
void OnlineScreen::SetSettingById(int32_t id, int32_t value) {
    if (RegionGroup::Of(id) != RegionGroup::Cursor)
        ScreenBase::SetSettingById(id, value);
    else if (!IsBusy())
        cursor = value;
}

bool OnlineScreen::Update() {
    ScreenBase::Update();
    ShowLabels();
    if (!IsBusy())
        UpdateIdle();
    else if (BackPressed())
        CloseChildWindow();
    else
        job.Poll();
    return true;
}

bool OnlineScreen::Release() {
    job.Cancel();
    return true;
}

// Labels are compared first and set only when they differ. As this runs before UpdateIdle, a job
// started there changes them on the next update.
void OnlineScreen::ShowLabels() {
    const Labels labels = IsBusy() ? Labels{.right = CommandLabel::Back} : GetIdleLabels();
    const auto& shown = GetCommandLabels();
    if (shown[0] != GetLabelText(labels.left) || shown[1] != GetLabelText(labels.right))
        SetCommandLabels(labels.left, labels.right);
}

void OnlineScreen::MoveCursor(int32_t count) {
    // Adding count before the remainder keeps it from going negative: of 6 places, 0 goes up to (0
    // + 6 - 1) % 6 = 5. The count must not be zero.
    if (device.keys.KeyRepeated(VirtualKey::Up))
        cursor = (cursor + count - 1) % count;
    else if (device.keys.KeyRepeated(VirtualKey::Down))
        cursor = (cursor + 1) % count;
}

void OnlineScreen::CloseOnBack() {
    if (BackPressed()) CloseChildWindow();
}

/// A message leaves it in sight; another of these screens takes its place.
bool OnlineScreen::IsReplaced() const {
    for (int32_t i = manager.IndexOf(this) + 1; i < manager.GetCount(); ++i)
        if (dynamic_cast<const OnlineScreen*>(manager.GetAt(i).get())) return true;
    return false;
}

void OnlineScreen::Draw(Graphics2D& g) {
    ScreenBase::Draw(g);
    if (!HasStepped() || IsReplaced()) return;
    const IntPair corner = CentreInPlayArea({2 * Middle, 2 * Middle});
    const vorel::DrawingGuard origin = g.PushOrigin(corner.x, corner.y);
    DrawContent(g);
}

void OnlineScreen::OfferChoice(Graphics2D& g, const vorel::IntRect& area, int32_t index,
                               const vorel::LayoutOptions::Margins& margins) {
    const auto [left, right, top, bottom] = margins;
    MainView::DrawWidget(g,
                         RegionType::Choice,
                         area,
                         RegionGroup::Cursor | index,
                         vorel::LayoutOptionPool::Get()->SetPadding(left, right, top, bottom));
}

void OnlineScreen::DrawChoice(Graphics2D& g, const vorel::Text& text, IntPair place, int32_t index) const {
    constexpr int Margin = 12;
    // A text 40 wide gives 64 with both margins, and the frame reaches one unit further on each
    // side: 66 wide from place.x - 33.
    const int width = g.StringWidth(text) + 2 * Margin;
    DrawLayeredFrame(g,
                     {place.x - width / 2 - 1, place.y - 2, width + 2, 16},
                     Palette::ListRow);  // seen until it is chosen
    g.SetColor(Palette::Ink);
    const vorel::IntRect bar =
        DrawSelectableText(g, text, place.x, place.y, vorel::Anchor::HCenter, cursor == index, Margin, *this);
    OfferChoice(g, bar, index, {15, 15, 5, 10});
}

void DrawWholeImage(Graphics2D& g, const vorel::Ref<vorel::ImageTexture>& image, const vorel::IntRect& box) {
    // The whole picture is stretched to the box, without regard to its proportions; a missing one
    // draws nothing.
    if (image) g.DrawRegionScaled(image, box.ToFloatRect(), {0, 0, image->GetWidth(), image->GetHeight()});
}

}  // namespace game
