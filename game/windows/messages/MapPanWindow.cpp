/*
 * Moves the field camera from where it stands to a target point, then runs a callback and closes.
 * The start detaches the camera from what it follows; each update then sets a new centre until the
 * frame count passes the length of the pan. Drawing adds only an optional notice over the darkened
 * field.
 */
#include "game/windows/messages/MapPanWindow.h"

#include <utility>

#include "game/drawing/Shapes.h"
#include "game/field/Camera.h"
#include "game/field/FieldScreen.h"
#include "game/screens/GameScreenManager.h"
#include "game/windows/WindowDrawing.h"
#include "library/foundation/maths/IntCurveMath.h"

namespace game {

using vorel::IntPair;

namespace {

constexpr vorel::Text FirstLine = u"The builders are finishing.";
constexpr vorel::Text SecondLine = u"One moment, please.";

constexpr int PanUpdates = 15;

}  // namespace

MapPanWindow::MapPanWindow(IntPair target, std::function<void()> then, PanNotice notice)
    : GameWindow(WindowKind::MapPan), target(target), then(std::move(then)), notice(notice) {}

void MapPanWindow::StartKind() {
    manager.GetFieldScreen().camera.StopFollowing();  // else the view would not stay there
}

void MapPanWindow::UpdateKind() {
    FieldScreen& field = manager.GetFieldScreen();
    // With 15 updates, frame 15 still moves the camera and frame 16 ends the pan.
    const bool hasArrived = frameCount > PanUpdates;
    field.SetCameraEffect(false);
    field.SetDrawsWhileCovered(!hasArrived);
    if (hasArrived) {
        // The callback leaves the member before it runs, so it can't run twice; an empty one is
        // skipped.
        if (const auto callback = std::exchange(then, nullptr)) callback();
        return CloseWindow();
    }

    // Each update covers a growing share of what is left
    const auto approach = [this](int from, int to) {
        return vorel::IntCurveMath::EaseValue(from, to, PanUpdates, frameCount, 80);
    };
    const IntPair centre = field.camera.GetCursor();
    field.camera.CenterOn({approach(centre.x, target.x), approach(centre.y, target.y)});
}

void MapPanWindow::DrawKind(vorel::Graphics2D& g) {
    if (notice == PanNotice::No) return;
    FillView(g, Palette::Black, 125);
    DrawWorksScene(g, FirstLine, SecondLine);
}

vorel::Ref<MapPanWindow> CreateMapPan(IntPair target, std::function<void()> then, PanNotice notice) {
    return vorel::MakeRef<MapPanWindow>(target, std::move(then), notice);
}

}  // namespace game
