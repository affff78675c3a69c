#pragma once

#include <cstdint>

#include "library/device/screens/WidgetScreen.h"

namespace vorel {

/// Explains that the pad moves a pointer now.
class PadLayoutNoticeScreen : public WidgetScreen {
public:
    static constexpr int32_t Id = 200;

    PadLayoutNoticeScreen() : WidgetScreen(Id) {}

    bool OnStep() override;
    void OnDraw(Graphics2D& g) override;
    bool OnWidgetEvent(const InputEvent& event) override;

private:
    int32_t blinkFrame = 0;
};

}  // namespace vorel
