#pragma once

#include "library/foundation/text/Text.h"

namespace vorel {
class Graphics2D;
}

namespace game {

// The look of the year's reports, which fill the whole view.

constexpr int ReportWidth = 240;

/// The wallpaper, which drifts to the lower left.
void DrawPatternBackground(vorel::Graphics2D& g, int frames);
/// Moves the origin to the top of the report's column, in the middle of the view, and draws its title.
void DrawReportTitle(vorel::Graphics2D& g, const vorel::Text& title);

}  // namespace game
