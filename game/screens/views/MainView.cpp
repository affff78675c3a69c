#include "game/screens/views/MainView.h"

#include "game/drawing/Palette.h"
#include "game/drawing/Shapes.h"
#include "game/screens/GameScreenManager.h"
#include "game/screens/ScreenBase.h"
#include "game/screens/views/ButtonBarOverlay.h"
#include "game/screens/views/UiRootLayer.h"
#include "game/screens/views/ViewGuard.h"
#include "library/foundation/program/Display.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/ScopedValue.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"

using vorel::DrawingGuard;
using vorel::FloatRect;
using vorel::Graphics2D;
using vorel::InputEventRecord;
using vorel::IntPair;
using vorel::IntRect;

namespace game {
namespace {

constexpr float SpriteScale = 0.75f;  // at which the sprites are seen

enum : int32_t { Arrows, Focus, Marks };
const SpriteSheet::Image WidgetImages[] = {{u"arrows.png", 96}, {u"focus.png", 24}, {u"marks.png", 84}};

constexpr SpriteSheet::Sprite ArrowSprite(int32_t cell) {
    return {Arrows, {-12, -12}, {24 * cell, 0, 24, 24}};
}

/// By `WidgetSprite`.
constexpr SpriteSheet::Sprite Sprites[] = {
    ArrowSprite(0),
    ArrowSprite(1),
    ArrowSprite(2),
    ArrowSprite(3),
    ArrowSprite(1),
    ArrowSprite(0),
    ArrowSprite(3),
    ArrowSprite(2),
    {Focus, {}, {0, 0, 8, 32}},
    {Focus, {}, {8, 0, 8, 32}},
    {Focus, {}, {16, 0, 8, 32}},
    {Marks, {-8, -10}, {0, 0, 16, 20}},
    {Marks, {-8, -10}, {0, 0, 16, 20}},
    {Marks, {}, {20, 0, 64, 28}},
};

const SpriteSheet::Sprite& GetSprite(WidgetSprite sprite) {
    return Sprites[static_cast<size_t>(sprite)];
}

}  // namespace

MainView::MainView(GameScreenManager& manager, MotionOverlayPool& overlays)
    : manager(manager), overlays(overlays), sprites(WidgetImages) {
    SetScale(vorel::Display::GetLayoutScale());
}

MainView& MainView::GetInstance() {
    return UiRootLayer::GetInstance().GetMainView();
}

void MainView::ClearLastConfirmed() {
    lastConfirmed.reset();
    focusCount = 0;
}

// A frame

void MainView::DrawContent(Graphics2D& g) {
    DrawScreens(g);
    if (!manager.IsSuspended() && !ButtonBarOverlay::GetInstance().AreToolsHidden()) DrawDeveloperMarks(g);
}

void MainView::DrawScreens(Graphics2D& g) {
    const ViewGuard view(g, *this);
    const vorel::ScopedValue quality(g.quality, vorel::Quality::Quick);
    const DrawingGuard font = g.PushTextStyle(textStyle);
    manager.DrawAll(g);
}

/// The frames a second, and lines through the pointer.
void MainView::DrawDeveloperMarks(Graphics2D& g) const {
    const FloatRect view = IntRect{GetOriginX(), GetOriginY(), GetWidth(), GetHeight()}.ToFloatRect();
    if (vorel::GameConfig::DevelopmentMode) {
        g.FillRectColored(view.x, view.y, 14, 14, {0, 0, 0, 128});
        g.SetColor(Palette::White);
        g.DrawString(vorel::BoxedInt::ToText(manager.GetMeasuredFps()), view.x + 1, view.y + 1);
    }
    if (ButtonBarOverlay::GetInstance().IsRegionViewOn()) {
        const IntPair pointer = GetPointerPosition();
        const vorel::FloatVector2 place = LayoutToScreen(pointer.x, pointer.y).ToFloatVector2();
        g.SetColor({255, 0, 0});
        g.DrawLine(view.x, place.y, view.Right(), place.y, 1);
        g.DrawLine(place.x, view.y, place.x, view.Bottom(), 1);
    }
}

void MainView::EndDraw(Graphics2D& g) {
    CompleteRegions();
    DrawFocusFrames(g);
    frameCount = NextCount(frameCount);
    InputEvents::EndDraw(g);
}

void MainView::DrawFocusFrames(Graphics2D& g) {
    for (const FocusFrame& frame : focusFrames) DrawFocusFrame(g, frame);
    focusFrames.clear();
}

/// A frame, and a second one that grows out of it while both fade.
void MainView::DrawFocusFrame(Graphics2D& g, FocusFrame frame) {
    constexpr int32_t Alphas[] = {255, 224, 192, 160, 128, 96};
    IntRect& area = frame.area;
    const bool isLarge = area.width > 30 && area.height > 30;
    if (isLarge) area = {area.x + 4, area.y + 3, area.width - 8, area.height - 6};
    const int32_t phase = focusCount / (isLarge ? 3 : 2) % static_cast<int32_t>(std::size(Alphas));
    focusCount = NextCount(focusCount);

    const ViewGuard view(g, *this);
    g.SetZoom(frame.zoom);
    const DrawingGuard opacity = g.PushOpacity(Alphas[phase]);
    const auto drawGrown = [&](int32_t growth) {
        constexpr int32_t PictureHeight = 32, Edge = 8;
        const int32_t top = area.y - 3 - growth, height = area.height + 6 + 2 * growth;
        const int32_t left = area.x + 2 - growth, right = area.Right() - 2 + growth;
        const auto drawRows = [&](int32_t from, int32_t count, int32_t pictureTop, int32_t pictureHeight) {
            const DrawingGuard clip = ClipTo(g, {left - 5, from, right - left + 10, count});
            DrawWidgetSprite(g, {left - 5, pictureTop, 5, pictureHeight}, WidgetSprite::FocusLeft);
            DrawWidgetSprite(g, {left, pictureTop, right - left, pictureHeight}, WidgetSprite::FocusMiddle);
            DrawWidgetSprite(g, {right, pictureTop, 5, pictureHeight}, WidgetSprite::FocusRight);
        };
        if (height <= PictureHeight) return drawRows(top, height, top, height);
        // Only its sides are stretched
        drawRows(top, Edge, top, PictureHeight);
        drawRows(top + Edge, height - 2 * Edge, top - height / 2, 2 * height);
        drawRows(top + height - Edge, Edge, top + height - PictureHeight, PictureHeight);
    };
    drawGrown(0);
    if (phase > 0) drawGrown(phase);
}

// Sprites

FloatRect MainView::GetSpriteBox(WidgetSprite sprite) const {
    const auto& [image, offset, source] = GetSprite(sprite);
    return IntRect{offset.x, offset.y, source.width, source.height} * SpriteScale;
}

void MainView::DrawWidgetImage(Graphics2D& g, IntPair place, WidgetSprite sprite) const {
    const FloatRect box = GetSpriteBox(sprite);
    const vorel::FloatVector2 origin = place.ToFloatVector2();
    DrawSpriteAt(g, {origin.x, origin.y, box.width, box.height}, sprite);
}

void MainView::DrawWidgetSprite(Graphics2D& g, const IntRect& area, WidgetSprite sprite) const {
    DrawSpriteAt(g, area.ToFloatRect(), sprite);
}

void MainView::DrawSpriteAt(Graphics2D& g, const FloatRect& target, WidgetSprite sprite) const {
    const FloatRect box = GetSpriteBox(sprite);
    sprites.Draw(g, GetSprite(sprite), {target.x + box.x, target.y + box.y, target.width, target.height});
}

// Overlays

OverlayItem& MainView::LaunchFlyingIcon(IntPair place, WidgetSprite sprite, const InputEventRecord* region) {
    const FloatRect box = GetSpriteBox(sprite);
    const OverlayItem::Flash flash = {.image = sprites.GetImage(GetSprite(sprite)),
                                      .size = {box.width, box.height},
                                      .source = sprites.GetSource(GetSprite(sprite))};
    return overlays.Spawn(*this, place.ToFloatVector2() + vorel::FloatVector2{box.x, box.y}, flash, region);
}

OverlayItem& MainView::LaunchFlyingIcon(IntPair place, OverlayItem::Content content,
                                        const InputEventRecord* region) {
    return overlays.Spawn(*this, place.ToFloatVector2(), std::move(content), region);
}

OverlayItem& MainView::LaunchFlyingIconFromRegion(const InputEventRecord& region,
                                                  const vorel::KeyframeSpriteAnimation& animation,
                                                  int32_t time, vorel::AnimationTrack track) {
    OverlayItem::Flash flash;
    if (const auto part = animation.SampleTrack(time, track); part && part->kind >= 0) {
        flash.image = animation.GetPackImage(part->kind);
        flash.size = IntPair{part->width, part->height}.ToFloatVector2();
        flash.source = part->GetSource();
    }
    return LaunchFlyingIcon({region.widgetX, region.widgetY}, flash, &region);
}

}  // namespace game
