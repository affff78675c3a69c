#pragma once

namespace vorel {
class Graphics2D;
}

namespace game {

/// A row of `total` stars, the first ones lit; 11 apart but for the spacing.
void DrawDotGauge(vorel::Graphics2D& g, int x, int y, int filled, int total, int spacing = 0);

constexpr int TenantStars = 3, LineStars = 5;  // at most

}  // namespace game
