#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/drawing/Geometry.h"

namespace engine {

enum class FontStyle { Normal, Bold, Italic };

class Font;

/// A text set out in letters. All measures are parts of the font's size.
struct TextLayout {
    struct Glyph {
        const Font* font;  // the one that was asked, or another that it has found; lives as long as the first
        uint32_t index;    // in that font; 0: a box, since nobody has the letter
        int line;
        float x;
    };

    std::vector<Glyph> glyphs;
    /// How far each code unit of the text moves the pen: 0 for what belongs to the letter before it.
    std::vector<float> advances;
    float width = 0;  // of the widest line
};

/// One letter in grey levels.
struct GlyphImage {
    Size size;
    int left = 0, top = 0;  // from the pen to the first pixel
    std::vector<uint8_t> coverage;
};

/// A face from the shipped fonts. What it lacks it borrows from the fonts of the system. Measuring and
/// drawing use the same widths, so what was measured to fit does. Any thread.
class Font {
public:
    static constexpr float Baseline = 0.87f;  // below the top of a line, as a part of the size

    Font() = default;
    virtual ~Font() = default;
    Font(const Font&) = delete;
    Font& operator=(const Font&) = delete;

    /// Null when no font of that name is shipped.
    static std::shared_ptr<Font> Load(const std::string& name, FontStyle style);

    /// The widest line at this size: the sum of the letters' widths and the kerning of pairs, without
    /// ligatures.
    float Width(std::u16string_view text, int size) const { return Layout(text)->width * size; }
    /// Whether the face has it itself.
    virtual bool HasGlyph(char32_t character) const = 0;
    /// False: some letters are only boxes, since no font of the system has them either.
    bool CanShow(std::u16string_view text) const;

    /// Remembered, so that asking again for a text costs no more than finding it.
    virtual std::shared_ptr<const TextLayout> Layout(std::u16string_view text) const = 0;
    /// `quarter`: how many quarters of a pixel the letter is moved to the right.
    virtual GlyphImage DrawGlyph(uint32_t index, int size, int quarter) const = 0;
    /// Never used twice, so that nobody takes the letters of a dead font for those of a new one.
    uint64_t Number() const { return number; }

private:
    static inline std::atomic<uint64_t> lastNumber = 0;
    const uint64_t number = ++lastNumber;
};

}  // namespace engine
