/*
 * Draws a column of tabs at the left edge with a handle below them, and slides the tabs out of
 * sight and back. SlideIn and SlideOut set the direction and restart the frame count, Update moves
 * the count on, and GetOffset turns both into the x that drawing and GetWidth share. Touch areas
 * are laid while drawing, so they follow the picture.
 */
#include "game/field/hud/SidePanel.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/packs/Sheet.h"
#include "game/context/progress/Unlocks.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/messages/HintMessages.h"
#include "game/drawing/Panels.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/field/FieldScreen.h"
#include "game/screens/views/MainView.h"
#include "game/windows/GameWindow.h"
#include "library/foundation/maths/IntCurveMath.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {
namespace {

using vorel::Graphics2D;
using vorel::LayoutOptionPool;

constexpr int SidePanelHeight = 204;
// A tab is 25 wide, so at -50 its right edge lies at -25, well out of sight.
constexpr int HiddenOffset = -50;
constexpr int TabCount = 4, TabPitch = 38, TabWidth = 25;
constexpr int HandleTime = 4, HandleY = 153;
constexpr int IconPercent = 40, MarkPercent = 80, BadgePercent = 60;

}  // namespace

void SidePanel::SlideIn() {
    closing = false;
    frame = 0;
}

void SidePanel::SlideOut() {
    closing = true;
    frame = 0;
}

void SidePanel::Update() {
    TickPicture(InterfacePicture::NewMark);
    // The count rests at SlideFrames, which holds the column at its goal and lets DrawSidePanel
    // test for the end with ==.
    frame = std::min(frame + 1, SlideFrames);
}

int SidePanel::GetOffset() const {
    return vorel::IntCurveMath::EaseValue(
        closing ? 0 : HiddenOffset, closing ? HiddenOffset : 0, SlideFrames, frame, 80);
}

int SidePanel::GetWidth() const {
    // Fully in, this is 0 + 25 = 25; fully out, -50 + 25 = -25 is raised to 0.
    return std::max(GetOffset() + TabWidth, 0);
}

void SidePanel::DrawSidePanel(Graphics2D& g) const {
    const vorel::DrawingGuard origin =
        g.PushOrigin(0, static_cast<float>((GetViewSize().y - SidePanelHeight) / 2));
    const bool isTouchable = !MainView::GetInstance().WasRegionHit(RegionType::DragArea);

    DrawSpriteFrame(
        g, GetPack(Sheet::Interface), 0, HandleY, InterfacePicture::MenuIcon, HandleTime, IconPercent);
    // The lowest bit of the value tells whoever handles the press which way the column was going.
    if (isTouchable)
        MainView::DrawWidget(g,
                             RegionType::Button,
                             {0, HandleY, 6, 22},
                             RegionGroup::SidePanelTab | (closing ? 1 : 0),
                             LayoutOptionPool::Get()->SetPadding(0, 10, 10, 10));
    // The handle is already drawn by now, so it stays to bring the column back.
    if (closing && frame == SlideFrames) return;
    for (int tab = 0; tab < TabCount; ++tab) DrawTab(g, tab, isTouchable && !closing);
}

void SidePanel::DrawTab(Graphics2D& g, int tab, bool isTouchable) const {
    const vorel::ImagePack& pack = GetPack(Sheet::Interface);
    const int x = GetOffset(), y = tab * TabPitch;
    DrawSpriteFrame(g, pack, x, y, InterfacePicture::MenuIcon, tab, IconPercent);
    if (const int news = context.unlocks.CountNewInGroup(tab); news > 0) {
        DrawCountBadge(g, x + 17, y - 7, news, BadgePercent);
        DrawSpriteCurrentFrame(g, pack, x, y + 24, InterfacePicture::NewMark, MarkPercent);
    }
    const std::optional<MenuEntry> hinted = context.hints.GetCurrentTarget();
    if (hinted && FindCategoryGroup(*hinted) == tab)
        DrawSpriteFrame(g,
                        pack,
                        x + 18 + Bob(field.GetFrameCounter()),
                        y + 6,
                        InterfacePicture::HintArrow,
                        0,
                        MarkPercent);
    // An area is one pitch high and starts 10 above its picture, so neighbours meet without a gap:
    // tab 1 takes 28 to 66, tab 2 starts at 66.
    if (isTouchable)
        MainView::DrawWidget(g,
                             RegionType::Button,
                             {x, y - 10, TabWidth, TabPitch},
                             RegionGroup::Shortcut | tab,
                             LayoutOptionPool::Get()->SetPadding(0, 10, 0, 0));
}

}  // namespace game
