#pragma once

#include <cstdint>

#include "library/foundation/lists/Array.h"
#include "library/foundation/maths/Vectors.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/ColorArgb.h"
#include "library/foundation/values/Ref.h"

namespace vorel {

class ImageTexture;

/// Paints texts as pictures, in the font of the language. Sizes are in points, of which three make four
/// pixels. Only a desktop paints them; elsewhere, and for a text that takes no room, they are null. Any
/// thread.
class TextRasterizer {
public:
    static Ref<ImageTexture> Render(const Text& text, ColorArgb color, int32_t size);
    /// Only the outline, which adds its thickness in pixels on every side. `innerRings` fill it.
    static Ref<ImageTexture> RenderOutlined(const Text& text, ColorArgb color, int32_t size,
                                            int32_t thickness, int32_t innerRings);
    /// In pixels. A `NullError` where nothing paints texts.
    static FloatVector2 Measure(const Text& text, int32_t size);

    // Nothing asks for these now

    /// A text that the platform has painted: width, height, and the rows of colours from the top, all in 32
    /// bits. Null for no bytes. Main thread only.
    static Ref<ImageTexture> Decode(const Bytes& bytes);
};

}  // namespace vorel
