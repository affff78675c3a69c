/*
 * Adjusts size, position and anchor of a text for the language. FromSpec reads the adjustments
 * from a line with commas, and TextPlace::ForLanguage applies them to a copy of the place. In the
 * base language, or without a placement, position and anchor skip these adjustments, but the style
 * is still asked for its form in the language and the height corrected to match.
 */
#include "library/graphics/letters/TextPlacementOverride.h"

#include <cmath>
#include <string_view>

#include "library/foundation/maths/Anchor.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Numbers.h"
#include "library/storage/files/TextTools.h"
#include "library/text/languages/TextResources.h"

namespace vorel {

// The part must not be empty, as its first character is read; FromSpec skips empty ones. "+2.5"
// becomes + with 25 tenths and "7" becomes = with 70. A leading minus subtracts, so "-3" is not
// the position -3.
TextPlacementOverride::Operation TextPlacementOverride::Operation::Read(const Text& part) {
    const bool hasCode = std::u16string_view(u"+-*/").find(part[0]) != std::u16string_view::npos;
    const double number = BoxedDouble::Parse(hasCode ? part.Substring(1) : part);
    // Further decimals are cut off: 1.25 is kept as 12 tenths.
    return {hasCode ? part[0] : u'=', TruncateToInt(number * 10)};
}

float TextPlacementOverride::Operation::Apply(float position) const {
    const float number = static_cast<float>(tenths) / 10;
    switch (code) {
        case u'+':
            return position + number;
        case u'-':
            return position - number;
        case u'*':
            return position * number;
        case u'/':
            // A divisor below a tenth has been cut to 0 as well, and leaves the position as it is.
            return tenths == 0 ? position : position / number;
        default:
            return number;
    }
}

// The order is size, x, y, anchor. "14,+2" sets the size to 14 and moves x by 2; parts that are
// empty or absent keep their defaults, and those after the fourth are ignored.
TextPlacementOverride TextPlacementOverride::FromSpec(const Text& text) {
    TextPlacementOverride placement;
    const Array<Text> parts = TextTools::Split(text, u",", {.trim = true});
    for (int32_t i = 0; i < parts.Length(); ++i) {
        const Text& part = parts[i];
        if (part.IsEmpty()) continue;
        if (i == 0) placement.fontSize = BoxedInt::Parse(part);
        if (i == 1) placement.xOperation = Operation::Read(part);
        if (i == 2) placement.yOperation = Operation::Read(part);
        if (i == 3) placement.anchor = BoxedInt::Parse(part);
    }
    return placement;
}

float TextPlacementOverride::ApplyX(float x) const {
    return xOperation ? xOperation->Apply(x) : x;
}
float TextPlacementOverride::ApplyY(float y) const {
    return yOperation ? yOperation->Apply(y) : y;
}

// Each axis is replaced on its own: HCenter over Right and Bottom gives HCenter and Bottom. The
// old flags are cleared first, or both would be set for one axis.
int32_t TextPlacementOverride::ApplyAnchor(int32_t flags) const {
    if (anchor == -1) return flags;
    if (anchor & Anchor::HorizontalMask) flags &= ~Anchor::HorizontalMask;
    if (anchor & Anchor::VerticalMask) flags &= ~Anchor::VerticalMask;
    return flags | anchor;
}

TextPlace TextPlace::ForLanguage(const TextPlacementOverride* placement, Snap snap) const {
    TextPlace place = *this;
    place.style = style.ForLanguage(placement);
    if (placement && !TextResources::IsBaseLanguage()) {
        // The addition lets a 9.995 from inexact arithmetic become 10 rather than 9.
        const auto snapped = [snap](float value) {
            return snap == Snap::No ? value : std::trunc(value + 0.01f);
        };
        place.x = snapped(placement->ApplyX(x));
        place.y = snapped(placement->ApplyY(y));
        place.anchor = placement->ApplyAnchor(anchor);
    }
    // Letters that the language makes smaller keep their middle
    const int32_t meant =
        FittedText::IsOn() ? style.GetPixelSize() : style.GetPixelSize() * 100 / style.GetPercent();
    // Letters of 12 pixels at 80 percent were meant to be 15, so if the language keeps them at 12,
    // y moves down by 1.5. A size set by the placement is deliberate and gets no correction, and
    // centred or bottom texts are aligned by their real size later.
    const bool keepsSize = placement && placement->fontSize != -1;
    if (!keepsSize && !(place.anchor & (Anchor::VCenter | Anchor::Bottom)))
        place.y += static_cast<float>(meant - place.style.GetPixelSize()) * 0.5f;
    return place;
}

}  // namespace vorel
