#pragma once

#include <cstdint>

#include "library/device/pointer/InputEvents.h"

namespace game {

/// The strip beneath the screens that some platforms fill with a banner: black until that is there.
class RotatingBanner : public vorel::InputEvents {
public:
    RotatingBanner();

    bool IsShown() const;

    void DrawContent(vorel::Graphics2D& g) override;
    void HandleEvent(const vorel::InputEvent& /*event*/) override {}

    // Nothing asks for these now

    /// The platform's number for the banner; 0: there is none, as on a desktop.
    void SetBanner(int32_t handle) { banner = handle; }

private:
    const int64_t creationTime;  // ms since 1970
    int32_t banner = 0;
};

}  // namespace game
