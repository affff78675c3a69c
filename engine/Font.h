#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace engine {

enum class FontStyle { Normal, Bold, Italic };

/// A face from the shipped fonts. Measuring and drawing use the same widths, so what was measured to fit
/// does. Any thread.
class Font {
public:
    /// Null when no font of that name is shipped.
    static std::shared_ptr<Font> Load(const std::string& name, FontStyle style);
    virtual ~Font() = default;

    /// The widest line at this size: the sum of the letters' widths and the kerning of pairs, without
    /// ligatures.
    virtual float Width(std::u16string_view text, int size) const = 0;
    virtual bool HasGlyph(char32_t character) const = 0;
};

}  // namespace engine
