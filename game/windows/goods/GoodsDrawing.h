#pragma once

#include <vector>

#include "library/foundation/text/Text.h"

namespace vorel {
class Graphics2D;
}

namespace game {

struct GoodsDefinition;
class RatedMapObject;

// What the windows show of goods. `frames` is the window's `frameCount`.

constexpr int GoodsCellSize = 32;

/// What they do on a shelf, translated: "Appeal +4%".
std::vector<vorel::Text> BuildStatLines(const GoodsDefinition& goods);
/// What is left of that on a shelf of this facility: "Appeal +1". Empty: nothing.
std::vector<vorel::Text> BuildGainLines(const GoodsDefinition& goods, RatedMapObject& facility);

/// The icon with its count, shaded when none is in stock.
void DrawGoodsCell(vorel::Graphics2D& g, GoodsDefinition& goods, int x, int y);
/// Around the chosen cell.
void DrawGoodsCellFrame(vorel::Graphics2D& g, int x, int y, int frames);
/// 217 x 40, behind a row of six cells.
void DrawGoodsShelf(vorel::Graphics2D& g, int x, int y);

}  // namespace game
