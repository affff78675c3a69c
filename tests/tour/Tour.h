#pragma once

#include <memory>
#include <span>

#include "library/device/InputLayer.h"
#include "library/host/AppHost.h"
#include "library/host/ScreenStack.h"

namespace tour {

class Sounds;

/// Shows the library's own screens until there is a game.
class Tour : public vorel::AppHost {
public:
    Tour();
    ~Tour() override;

private:
    std::span<const vorel::Setting> GetConfigSource() const override;
    void OnAppStart() override;
    void OnTitleShortcut() override;

    /// Every key that a screen takes is heard.
    class Screens : public vorel::ScreenStack {
    public:
        Sounds* sounds = nullptr;

    private:
        void OnPreUpdate() override;
    };
    class Views : public vorel::InputLayer {
        void PlaceViews() override;
    };

    Views views;
    Screens screens;
    std::unique_ptr<Sounds> sounds;
};

}  // namespace tour
