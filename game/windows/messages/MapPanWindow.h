#pragma once

#include <functional>

#include "game/context/Presenter.h"
#include "game/windows/GameWindow.h"

namespace game {

/// Takes the camera to a point of the map. The player can't cut it short.
class MapPanWindow : public GameWindow {
public:
    MapPanWindow(vorel::IntPair target, std::function<void()> then, PanNotice notice);

private:
    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    const vorel::IntPair target;
    std::function<void()> then;  // may be empty
    const PanNotice notice;
};

vorel::Ref<MapPanWindow> CreateMapPan(vorel::IntPair target, std::function<void()> then = nullptr,
                                      PanNotice notice = PanNotice::No);

}  // namespace game
