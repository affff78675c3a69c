/*
 * Default construction of a text style; integer measuring gives 0 for every text, and both setters
 * change nothing.
 */
#include "library/graphics/TextStyle.h"

namespace vorel {

TextStyle::TextStyle() = default;
int32_t TextStyle::MeasureWidthInt(const Text&, const TextPlacementOverride*) const {
    return 0;
}
void TextStyle::SetDefaultPercent(int32_t) {}
void TextStyle::SetSizeFactor(float) {}

}  // namespace vorel
