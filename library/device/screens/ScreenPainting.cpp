/*
 * Paints one frame of the stack and closes it properly even when a hook throws. `Paint` wraps
 * `PaintFrame`, which draws the backdrop, the input layer with its views, the focused screen and
 * then the overlays. `DrawAll` chooses the screens that can be seen, `DrawScreens` calls their
 * hooks from the bottom up, and shared nodes come last, over all of them. While the worker changes
 * the screens, an indicator takes their place. The choice rests on `repaintAll`, the frozen screen
 * and what each screen says about covering others.
 */
#include <algorithm>
#include <exception>
#include <limits>
#include <utility>

#include "engine/program/Clock.h"
#include "library/device/canvas/AnchoredImageDrawing.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/dialogs/HostRequestWait.h"
#include "library/device/pointer/InputLayer.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/drawing/MaterialCache.h"
#include "library/graphics/drawing/ProfileSampler.h"
#include "library/graphics/images/ImagePack.h"
#include "library/graphics/images/ImageTexture.h"

namespace vorel {

using State = LibraryScreen::State;

namespace {

constexpr int32_t FramesPerMaterialStep = 24;  // what the player scrolls back to keeps its material

void CountFrame() {
    if (GameConfig::CountDrawStatistics) {
        GameConfig::ShapesDrawn = GameConfig::PicturesDrawn = GameConfig::PicturePixelsDrawn = 0;
        GameConfig::PicturePixelsInUse = GameConfig::LabelsDrawn = 0;
    }
    // The counter goes from 2147483646 back to 0, so adding one never overflows.
    GameConfig::FrameCounter = (GameConfig::FrameCounter + 1) % std::numeric_limits<int32_t>::max();
}

void DrawBackdrop(Graphics2D& g) {
    if (GameConfig::BuildKind != GameConfig::DesktopBuildKind || !AnchoredImageDrawing::GetPack()) return;
    const IntPair size = g.GetTargetSize();
    AnchoredImageDrawing::GetPattern(CommonPattern::Backdrop)
        ->DrawPartInRect(g, 0, 0, size.x, size.y, 0, AnimationTrack{0}, Fit::Tile, Fit::Tile);
}

void DrawProfile(Graphics2D& g, const InputEvents& view) {
    g.ResetState();
    const IntRect area(view.GetOriginX(), view.GetOriginY(), view.GetWidth(), view.GetHeight());
    ProfileSampler::BuildReport(g, area.ToFloatRect());
}

/// Darkens the view, and lets a wheel turn in its lower right corner, beside the message.
void DrawIndicator(Graphics2D& g, int32_t alpha, ColorArgb color, int64_t elapsedMs, const Text& message) {
    const InputEvents* const view = InputLayer::GetScreenView();
    if (!view) return;
    const auto width = static_cast<float>(view->GetLogicalWidth());
    const auto height = static_cast<float>(view->GetLogicalHeight());
    if (alpha > 0) {
        // The guard ends with this block, so the opacity dims the fill but not the wheel or the
        // text. Full alpha needs none, and an alpha of 0 leaves out the fill altogether.
        const DrawingGuard blend = alpha < 255 ? g.PushOpacity(alpha) : DrawingGuard();
        g.FillRectColored(0, 0, width, height, color);
    }

    // Set before the text is measured, or the width wouldn't fit what is drawn.
    const DrawingGuard font = g.PushFontSize(8);
    const int32_t textWidth = g.StringWidth(message);
    if (AnchoredImageDrawing::GetPack()) {
        constexpr float Scale = 0.13f;
        // The wheel moves on every 100 ms by 30 and is round after 1.2 seconds: at 1730 ms this is
        // 17 % 12 = 5, a turn of 150.
        const int64_t twelfth = elapsedMs / 100 % 12;
        const DrawingGuard scaling = g.PushTransform(Matrix3x3::ScalingAbout(Scale, Scale));
        const DrawingGuard turn = g.PushTransform(Matrix3x3::Rotation(static_cast<float>(twelfth * 30)));
        AnchoredImageDrawing::GetPattern(CommonPattern::Wheel)
            ->DrawAtTime(g, width - static_cast<float>(textWidth / 2) - 4, height - 20, 0);
    }
    g.SetColor(ColorArgb(255, 255, 255));
    g.DrawString(message, width - static_cast<float>(textWidth) - 4, height - 4, Anchor::Bottom);
}

/// The highest screen that hides all below it, else the lowest one.
auto FindLowestVisible(const std::vector<Ref<LibraryScreen>>& screens) {
    const auto hidesOthers = [](const Ref<LibraryScreen>& screen) {
        return screen->IsOpaque() && screen->IsLive() && !screen->IsSeeThrough();
    };
    const auto highest = std::find_if(screens.rbegin(), screens.rend(), hidesOthers);
    // `base()` points one past the screen that was found, hence the step back. An empty list gives
    // its end.
    return highest == screens.rend() ? screens.begin() : highest.base() - 1;
}

}  // namespace

bool ScreenStack::Paint() {
    if (screens.empty()) return false;
    bool isDrawn = false;
    try {
        // The labels belong to screens that are just changing, so they are blanked until
        // `ProcessChanges` has joined the worker and shows those of the top screen.
        if (IsWorking()) ShowLabels(nullptr);
        OnPaintBegin();
        isDrawn = PaintFrame();
    } catch (...) {
        EndPaint();  // or no screen would ever step again
        throw;
    }
    EndPaint();
    return isDrawn;
}

void ScreenStack::EndPaint() {
    const Ref<LibraryScreen> top = GetTop();
    // Marks the top screen as ready for its next step.
    if (top && top->IsLive()) top->state = State::Ready;
    skipPaint = false;
    OnPaintEnd();
    ImagePack::CloseDataFilePacks();
    DropScreensAtExit();
}

bool ScreenStack::PaintFrame() {
    CountFrame();
    DeviceCanvas* device = DeviceCanvas::GetInstance();
    // The frame has been counted by now, even if nothing is drawn.
    if (skipPaint || !device) return false;
    {
        const DeviceDrawing g = device->BeginScreenDraw();
        if (!g) return false;

        device->prompts.HideButtonPrompts();
        // Taken before any hook runs, so a request made during this frame's drawing stays for the
        // next one.
        if (std::exchange(repaintRequested, false)) repaintAll = true;
        DrawBackdrop(*g);
        InputLayer* const layer = device->GetInputLayer();
        if (layer) {
            // The regions go before the views draw, so none of the last frame is left among the
            // new ones.
            layer->ClearAllRegions();
            layer->Layout();
            layer->BeginDraw();
            layer->Draw(*g);
        }
        if (focused) DrawFocused(*g);
        if (layer) {
            layer->EndDraw(*g);
            layer->OnDrawn(*g);
        }
        HostRequestWait::DrawOverlay(*g);
        g->ResetState();  // what follows counts pixels, whatever the views have set
        device->DrawOverlay(*g);
        device->touches.DrawTouchMarkers(*g);
        if (const InputEvents* view = InputLayer::GetScreenView(); view && ProfileSampler::IsShown())
            DrawProfile(*g, *view);
    }
    ImageTexture::SweepExpired();
    if (GameConfig::FrameCounter % FramesPerMaterialStep == 0) MaterialCache::GetInstance().Tick();
    return true;
}

void ScreenStack::DrawFocused(Graphics2D& g) {
    // Holds the screen through its own hook, which may move the focus elsewhere.
    const Ref<LibraryScreen> screen = focused;
    RunAndLogErrors([&] {
        g.SetOrigin(0, 0);
        g.ResetClip();
        CallScreen(*screen, Phase::Draw, &g);
    });
}

void ScreenStack::DrawAll(Graphics2D& g) {
    if (IsWorking()) {
        DrawWorkerIndicator(g);
        return;
    }
    const bool onlyVisible = GameConfig::DrawOnlyVisibleScreens;
    if (onlyVisible) repaintAll = false;

    // Borrows the member's storage to spare an allocation per frame. The member is empty
    // meanwhile, so a nested call would work on a list of its own.
    Screens drawn = std::exchange(drawnScreens, {});
    drawn = screens;  // the hooks may change the list
    if (onlyVisible) {
        // What lies above the frozen screen goes first, then what is hidden below. Of A to E, with
        // C frozen and B the highest of A to C that hides others, B and C remain.
        const auto frozen = IsFrozen() ? std::ranges::find(drawn, frozenScreen) : drawn.end();
        if (frozen != drawn.end()) drawn.erase(frozen + 1, drawn.end());
        drawn.erase(drawn.begin(), FindLowestVisible(drawn));
    }
    DrawScreens(g, drawn);
    // Read again, since the hooks may have opened or removed screens. The shared nodes of covered
    // screens are drawn too.
    drawn = screens;
    const RegionStop stop(InputLayer::GetScreenView(), IsFrozen());
    for (const Ref<LibraryScreen>& screen : drawn) screen->DrawNodes(g, NodeMode::Shared);
    repaintAll = false;
    // Emptied before it goes back, so that the spare list keeps no screen alive.
    drawn.clear();
    drawnScreens = std::move(drawn);
}

void ScreenStack::DrawScreens(Graphics2D& g, const Screens& drawn) {
    // With A, B and a see-through C, the search passes C and stops at B, giving 1. A then draws
    // only if it asks for it or everything is repainted. If all can be seen through, it ends at 0
    // and none counts as covered.
    size_t lowestUncovered = drawn.size();  // nothing above it but what can be seen through
    while (lowestUncovered > 0) {
        --lowestUncovered;
        if (!drawn[lowestUncovered]->IsSeeThrough()) break;
    }

    const TextStyle style = g.GetTextStyle();
    InputEvents* const view = InputLayer::GetScreenView();
    for (size_t i = 0; i < drawn.size(); ++i) {
        LibraryScreen& screen = *drawn[i];
        const bool asksForIt =
            GameConfig::DrawOnlyVisibleScreens ? screen.IsOpaque() : screen.DrawWhenCovered();
        if (!repaintAll && i < lowestUncovered && !asksForIt) continue;
        if (!screen.IsLive()) continue;

        const bool isTop = i + 1 == drawn.size();
        const RegionStop stop(view, IsFrozen() || (!isTop && view && !view->AcceptsRegionsFrom(screen)));
        const Call call(*this, drawn[i]);
        const bool batches = InputLayer::IsBatching() && g.BeginBatch();
        // Each screen starts with the same text style, whatever the one before it has set.
        g.SetTextStyle(style);
        CallScreen(screen, Phase::Draw, &g);
        if (batches) g.EndBatch();
    }
}

void ScreenStack::DrawWorkerIndicator(Graphics2D& g) {
    const int64_t now = engine::Clock::SteadyMilliseconds();
    // `ProcessChanges` sets this to 0 before it starts the worker, so the time counts from the
    // first frame that shows the indicator.
    if (!loadingStart) loadingStart = now;
    if (loadingDrawer)
        loadingDrawer(g, now - loadingStart);
    else
        DrawIndicator(g, 255, ColorArgb(0, 0, 0), now - loadingStart, u"Loading");
}

void ScreenStack::DrawLoadingIndicator(Graphics2D& g, int32_t alpha, ColorArgb color, const Text& message) {
    const int64_t elapsed = engine::Clock::SteadyMilliseconds() - loadingStart;
    // A drawer of the program's own replaces the whole picture and gets only the time, not the
    // alpha, the colour or the message.
    if (loadingDrawer) {
        loadingDrawer(g, elapsed);
        return;
    }
    const DrawingGuard origin = g.PushOrigin(0, 0);
    DrawIndicator(g, alpha, color, elapsed, message);
}

}  // namespace vorel
