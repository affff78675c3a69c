#pragma once

#include "library/foundation/text/Text.h"

namespace vorel {
class Graphics2D;
}

namespace game {

/// The foot of the windows that sell land, 71 high: a price, over a dark strip with a description.
void DrawLandFooter(vorel::Graphics2D& g, int y, const vorel::Text& price, bool isTooDear,
                    const vorel::Text& description);

}  // namespace game
