/*
 * Shows the first notice of its list in a band, uncovers the text in steps and then offers the
 * choice between opening a link and closing. The reveal is timed by updateCount, through
 * CountRevealSteps and IsFullyShown, for drawing and input alike. The cursor counts the notices
 * from 0, and the index after the last is the close button, so a single notice is 0 and the button
 * 1. The frame pack lives from Start to Release.
 */
#include "game/online/notices/ServerNoticeScreen.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/saving/Saves.h"
#include "game/drawing/Panels.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/drawing/TextDrawing.h"
#include "game/online/server/GameWebClient.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImagePack.h"

using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::Text;
namespace Anchor = vorel::Anchor;

namespace game {
namespace {

constexpr Text FramePack = u"notice-frame.pack";
constexpr Text ServerNoticeTitle = u"From the notice board", ServerNoticeCloseText = u"Close";

constexpr vorel::IntPair TextSize = {160, 58};
constexpr int32_t StepFrames = 10, RevealSteps = 3;

}  // namespace

ServerNoticeScreen::ServerNoticeScreen()
    : ServerNoticeScreen(GameWebClient::Instance().noticeTables.GetSelection()) {}

ServerNoticeScreen::ServerNoticeScreen(vorel::PromotionBoard::Items notices)
    : OnlineScreen(ScreenId::ServerNotice), notices(std::move(notices)) {}

bool ServerNoticeScreen::Start() {
    OnlineScreen::Start();
    framePack = vorel::ImagePack::Create();
    framePack->LoadFromFile(FramePack);
    // Begins on the close button, so that a Confirm without a move does not open the browser.
    cursor = GetCloseIndex();
    context.saves.StoreProfile();  // it counts as shown
    return true;
}

bool ServerNoticeScreen::Release() {
    framePack = nullptr;
    GameWebClient::Instance().noticeTables.ReleaseImages();
    return OnlineScreen::Release();
}

// Rises from 0 to 3 and stays there: 25 updates give 2.
int32_t ServerNoticeScreen::CountRevealSteps() const {
    return std::min(updateCount / StepFrames, RevealSteps);
}

// The text is whole at update 30, but this turns true only at 40, since 39 / 10 is still 3. In
// between there is neither a close button nor any input.
bool ServerNoticeScreen::IsFullyShown() const {
    return updateCount / StepFrames > RevealSteps;
}

void ServerNoticeScreen::UpdateIdle() {
    // An empty list closes the screen by itself, as DrawContent then draws nothing, not even a
    // button.
    if (notices.empty()) return CloseChildWindow();
    if (!IsFullyShown()) return;
    MoveCursor(GetCloseIndex() + 1);
    if (!device.keys.KeyPressed(vorel::VirtualKey::Confirm)) return;
    if (cursor < GetCloseIndex())
        device.webPages.OpenUrl(notices[cursor]->link);
    else
        CloseChildWindow();
}

bool ServerNoticeScreen::OnBackKey() {
    cursor = GetCloseIndex();
    return ConfirmOnBackKey();
}

void ServerNoticeScreen::DrawContent(Graphics2D& g) {
    if (notices.empty() || !framePack) return;
    const vorel::KeyframeSpriteAnimation& frame = GetEntry(*framePack, FrameEntry);
    const int height = frame.GetFrameBounds(0).height, top = Middle - (height + 30) / 2;
    // Subtracting the origin makes the band begin at the left edge of the view: with an origin of
    // 40 it starts at -40.
    const vorel::IntRect band = {-g.GetOriginX(), top, GetViewSize().x, height};

    FillView(g, Palette::Black, 64);
    DrawTextOutlined(g, ServerNoticeTitle, Middle, top - 21, Anchor::HCenter);
    DrawImageParts(g, band.x, band.y, frame, 0, band.width, band.height);
    DrawWholeImage(g, notices.front()->image, {5, top + 9, 64, 60});
    DrawText(g, top);
    if (!IsFullyShown()) return;
    OfferChoice(g, band, 0);
    DrawCloseButton(g, top + 109);
}

void ServerNoticeScreen::DrawText(Graphics2D& g, int top) const {
    const bool isChosen = IsFullyShown() && cursor < GetCloseIndex();
    if (isChosen) DrawLayeredFrame(g, {73, top + 8, TextSize.x, 61}, Palette::ChosenRow);
    // Multiplying before dividing gives heights of 0, 19, 38 and 58, where 1 / 3 taken first would
    // be 0. The guard needs its name, or the clip would end before the text is drawn.
    const DrawingGuard reveal =
        ClipTo(g, {73, top + 10, TextSize.x, TextSize.y * CountRevealSteps() / RevealSteps});
    DrawTextInBoxColoured(g,
                          WithoutMarkup(notices.front()->title),
                          {73, top + 10, TextSize.x, TextSize.y},
                          Anchor::Center,
                          isChosen ? Palette::Ink : Palette::White,
                          8);
}

void ServerNoticeScreen::DrawCloseButton(Graphics2D& g, int top) const {
    DrawBevelPanel(g, {46, top, 148, 37});
    DrawChoice(g, ServerNoticeCloseText, {Middle, top + 13}, GetCloseIndex());
}

}  // namespace game
