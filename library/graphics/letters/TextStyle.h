#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <utility>

#include "library/foundation/text/Text.h"

namespace engine {
class Font;
}

namespace vorel {

class Graphics2D;
class TextPlacementOverride;

/// While one lives, it decides for this thread whether languages make letters smaller, and not
/// `GameConfig::ShrinkTextToFit`.
class [[nodiscard]] TextStateGuard {
public:
    explicit TextStateGuard(bool reduces) : outer(std::exchange(state, reduces)) {}
    ~TextStateGuard() { state = outer; }
    TextStateGuard(const TextStateGuard&) = delete;
    TextStateGuard& operator=(const TextStateGuard&) = delete;

    static std::optional<bool> GetState() { return state; }  // of the innermost

private:
    static inline thread_local std::optional<bool> state;
    const std::optional<bool> outer;
};

/// How letters look: their size, their weight, and the font of the current language. A plain value.
///
/// Sizes below 3 stand for the three usual sizes, others count units of the device. Widths are measured as
/// the letters will be drawn, so what fits is never cut. Any thread.
class TextStyle {
public:
    enum class Weight { Normal, Bold, Italic };

    TextStyle();

    void SetFontSize(int32_t size);
    /// As `SetFontSize`, but 0, 1 and 2 are sizes like any other.
    void SetPixelSize(int32_t size);
    int32_t GetPixelSize() const { return pixelSize; }  // in units of the device
    void SetFontStyle(Weight newWeight) { weight = newWeight; }
    Weight GetFontStyle() const { return weight; }
    float GetHalfHeight() const { return static_cast<float>(pixelSize) * 0.5f; }

    /// Takes a size percentage that has changed since with the language.
    void SyncPercent();
    int32_t GetPercent() const { return percent; }

    // In units of the device. A null text is 0 wide. Texts are translated first, and markup takes the room
    // that it will take.
    float MeasureWidth(const Text& text, const TextPlacementOverride* placement = nullptr) const;
    int32_t MeasureWidthInt(const Text& text, const TextPlacementOverride* placement = nullptr) const;

    // For letters that are shown as they stand, at a scale in hundredths of a pixel for each unit
    float LetterWidth(std::u16string_view letters, float scale) const;
    /// How far each code unit moves the pen: 0 for what is drawn over the letter before it.
    void MeasureLetters(std::u16string_view letters, float scale, std::span<float> advances) const;

    /// For drawing: the face, and null when none is shipped.
    const engine::Font* GetFont() const;

    /// The style that a text takes in the current language: in the size of its placement, else perhaps a
    /// little smaller.
    TextStyle ForLanguage(const TextPlacementOverride* placement = nullptr) const;
    // Languages other than the base language draw letters a little smaller, unless a `FittedText` lives
    bool ShouldReduceFont() const;
    int32_t ReducedFontSize() const;

    friend bool operator==(const TextStyle& left, const TextStyle& right) {
        return left.requestedSize == right.requestedSize && left.weight == right.weight;
    }

    // Nothing asks for these now

    int32_t GetRequestedSize() const { return requestedSize; }
    /// With its upper left corner at the place, in the colour of the context. Main thread only.
    void DrawString(Graphics2D& g, const Text& text, float x, float y) const;

    // Languages other than the base language draw letters a little smaller, unless a `FittedText` lives
    static TextStateGuard PushTextState(bool reduces) { return TextStateGuard(reduces); }

    float GetFactorSize() const;

private:
    int32_t requestedSize = 0;
    int32_t pixelSize = 0;
    int32_t percent = 100;
    bool sizeFromTable = true;
    Weight weight = Weight::Normal;
};

/// While one lives, this thread's texts keep the size that they are given: whoever draws has fitted them.
class [[nodiscard]] FittedText {
public:
    FittedText() { ++depth; }
    ~FittedText() { --depth; }
    FittedText(const FittedText&) = delete;
    FittedText& operator=(const FittedText&) = delete;

    static bool IsOn() { return depth > 0; }

private:
    static inline thread_local int depth = 0;
};

}  // namespace vorel
