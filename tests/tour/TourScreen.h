#pragma once

#include <cstdint>

#include "library/host/WidgetScreen.h"

namespace tour {

/// What the tour's own screens share with each other, and with the library's.
class TourScreen : public vorel::WidgetScreen {
public:
    using WidgetScreen::BackLabel;
    using WidgetScreen::WidgetScreen;
    static constexpr vorel::Text QuitLabel = u"Quit", ChooseLabel = u"Choose";
    static constexpr int32_t CommandHeight = 20;

    /// The labels of the command keys of the top screen, along the lower edge. Touching one presses its key.
    static void DrawCommands(vorel::Graphics2D& g);

protected:
    /// Whether the player confirms, by one key or the other. Takes the press away.
    static bool IsConfirmed();
};

}  // namespace tour
