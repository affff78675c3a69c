#pragma once

#include <cstdint>
#include <optional>

#include "library/foundation/text/Text.h"
#include "library/graphics/letters/TextStyle.h"

namespace vorel {

/// How a translated text is placed where the original has less room: another size, a shift, another anchor.
/// In the base language it has no effect.
class TextPlacementOverride {
public:
    int32_t fontSize = -1;  // -1: keep
    int32_t anchor = -1;    // -1: keep

    float ApplyX(float x) const;
    float ApplyY(float y) const;
    int32_t ApplyAnchor(int32_t flags) const;

    // Nothing asks for these now

    /// Reads its written form, such as "size,+x,-y,anchor"; what is not written stays as the caller has it.
    static TextPlacementOverride FromSpec(const Text& text);

private:
    struct Operation {
        char16_t code;  // '+', '-', '*', '/', or '=' for a new position
        int32_t tenths;

        // Nothing asks for these now

        static Operation Read(const Text& part);
        float Apply(float position) const;
    };

    std::optional<Operation> xOperation, yOperation;
};

/// Where and how one text is drawn.
struct TextPlace {
    enum class Snap { No, WholeUnits };  // what becomes of the position that a placement gives

    TextStyle style;
    float x, y;
    int32_t anchor;

    /// The place in the current language. `placement` may be null.
    TextPlace ForLanguage(const TextPlacementOverride* placement, Snap snap = Snap::No) const;
};

}  // namespace vorel
