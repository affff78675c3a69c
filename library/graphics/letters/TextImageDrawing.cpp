/*
 * Draws texts as pictures that TextRasterizer paints and TextImageCache keeps. DrawTextImage
 * paints at the size that the zoom asks for and scales the picture back to drawing units. For
 * outlined text, the picture of the outline comes first and the letters go over it through
 * DrawLetters.
 */
#include <algorithm>

#include "library/foundation/program/RunningProgram.h"
#include "library/foundation/values/Numbers.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImageTexture.h"
#include "library/graphics/letters/TextImageCache.h"
#include "library/graphics/letters/TextRasterizer.h"

namespace vorel {

void Graphics2D::DrawTextImage(const Text& letters, float x, float y, int32_t anchor, TextImagePart part) {
    constexpr int32_t PointsPerHundredPixels = 75;
    const TextStyle& style = textStyle.value;
    const float unit = zoom / 100;
    const auto height = static_cast<float>(style.GetPixelSize());
    // At a zoom of 200, letters 12 high take 24 pixels, which are 24 * 75 / 100 = 18 points. The
    // alpha is left out of the key and applied when drawing.
    const TextImageCache::Key key = {
        .text = letters,
        .color = ColorArgb(color.R(), color.G(), color.B()),
        .size = TruncateToInt(height * unit + 0.001f) * PointsPerHundredPixels / 100,
        .isOutline = part == TextImagePart::Outline};
    // Runs inside Get, and just when no picture is kept, so the captured references are still
    // valid.
    const Ref<ImageTexture> image = TextImageCache::Shared().Get(key, RunningProgram::GetFrameCount(), [&] {
        if (!key.isOutline) return TextRasterizer::Render(letters, key.color, key.size);
        const int32_t thickness = TruncateToInt(unit * outlineWidth);
        return TextRasterizer::RenderOutlined(letters, key.color, key.size, thickness, outlineRings);
    });
    if (!image) return;

    const FloatVector2 corner = AnchorOffset(x, y, style.LetterWidth(letters.View(), zoom), height, anchor);
    // The truncated thickness is turned back into units: with a width of 1 at a zoom of 150 it is
    // 1 pixel, so the margin is 1 / 1.5 = 0.67. An untruncated width would shift the outline
    // against the letters.
    const float margin = key.isOutline ? static_cast<float>(TruncateToInt(unit * outlineWidth)) / unit : 0;
    const int32_t opacity = blend.value.mode == 1 ? std::clamp(blend.value.alpha, 0, 255) : 255;
    // A colour alpha of 128 with a blend alpha of 128 gives an opacity of 64. An opaque colour
    // pushes nothing and leaves the blending of the context as it is.
    const DrawingGuard fade = color.A() < 255 ? PushOpacity(color.A() * opacity / 255) : DrawingGuard();
    DrawRegionScaled(image,
                     {corner.x - margin,
                      corner.y - margin,
                      static_cast<float>(image->GetWidth()) / unit,
                      static_cast<float>(image->GetHeight()) / unit},
                     {0, 0, image->GetWidth(), image->GetHeight()});
}

void Graphics2D::DrawOutlinedTextImage(const Text& letters, float x, float y, int32_t anchor,
                                       ColorArgb outline) {
    {
        const ColorGuard oldColor(*this);
        SetColor(outline);
        DrawTextImage(letters, x, y, anchor, TextImagePart::Outline);
    }
    // Drawn after the guard has ended, thus in the text's own colour. DrawLetters also tells the
    // listener, which so hears of the text once and not of its outline.
    DrawLetters(letters.View(), x, y, anchor);
}

}  // namespace vorel
