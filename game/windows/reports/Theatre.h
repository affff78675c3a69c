#pragma once

#include "library/foundation/text/Text.h"

namespace vorel {
class Graphics2D;
class ImagePack;
}  // namespace vorel

namespace game {

// The look of the year's reports, which fill the whole view.

constexpr int ReportWidth = 240;

/// A theatre's stage with the town behind it, from the pack `scenes`.
void DrawTheatre(vorel::Graphics2D& g, const vorel::ImagePack& scenes);
/// Moves the origin to the top of the report's column, in the middle of the view, and draws its title.
void DrawReportTitle(vorel::Graphics2D& g, const vorel::Text& title);

}  // namespace game
