#pragma once

#include <cstdint>
#include <optional>

#include "library/foundation/maths/Anchor.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/ColorArgb.h"

namespace vorel {

class Graphics2D;

/// One line of text together with its look. What it isn't given its owner may fill in.
class TextEffectLabel {
public:
    enum class Effect { None, Outline, Shadow };

    explicit TextEffectLabel(const Text& text) : text(text) {}
    /// In the size and colour that the context has at present.
    TextEffectLabel(const Graphics2D& g, const Text& text);

    Text GetText() const { return text.IsNull() ? u"" : text; }
    int32_t GetSize() const { return size.value_or(12); }
    ColorArgb GetColor() const { return color.value_or(ColorArgb(0, 0, 0)); }
    Effect GetEffect() const { return effect.value_or(Effect::None); }

    std::optional<int32_t> size;
    std::optional<ColorArgb> color;
    std::optional<Effect> effect;
    ColorArgb outline{0, 0, 0};
    int32_t maxWidth = 0;  // the letters shrink until the text is no wider; 0: no limit

    /// Leaves the context in the colour of the text.
    void Draw(Graphics2D& g, float x, float y, int32_t anchor = Anchor::LeftTop) const;

private:
    Text text;
};

}  // namespace vorel
