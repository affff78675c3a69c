#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "library/foundation/maths/Anchor.h"
#include "library/foundation/program/RunningProgram.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/ColorArgb.h"
#include "library/foundation/values/Ref.h"
#include "library/graphics/letters/TextStyle.h"
#include "library/graphics/textboxes/InlineAnimation.h"
#include "library/graphics/textboxes/TextLayout.h"

namespace vorel {

class Graphics2D;
class TextPlacementOverride;

/// A text laid out for drawing: wrapped, aligned, made smaller until it fits, and revealed letter by letter.
///
/// Tags inside the text change how it looks from there on; what is no proper tag is shown as it is written.
/// Numbers are decimal, colours are "rrggbb" or "r,g,b".
///
///     <c=colour> </c>          letters           <a=lcr tmb>       alignment, from the top again
///     <o=colour> </o>          their outline     <br>              a new line
///     <s=size> </s>            their size        <k=icon,variant>  the icon of a button
///     <f=style> </f>           0 to 2: normal,   <i=name,time,draws per step,x,y>
///                              bold, italic                        a registered animation; the time may be
///     <b=steps> </b>           blinking                            "anim": it moves
///
/// Main thread only.
class TextBox {
public:
    static constexpr float Unlimited = -1;

    /// One that shrinks to fit in all languages but the base language.
    TextBox();
    TextBox(bool shrinkToFit, bool allowReducedSize);

    // Settings. They count from the next `SetText` on.

    void SetBoxSize(float width, float height);
    void SetFontSize(int32_t size) { style.SetFontSize(size); }
    void SetStyle(const TextStyle& newStyle) { style = newStyle; }
    /// The scale at which it will be drawn, in percent: it is laid out again when that turns out another.
    void SetLayoutZoom(float percent) { zoom = percent; }

    ColorArgb color{0, 0, 0};
    int32_t lineSpacing;               // at first that of `Graphics2D`
    int32_t anchor = Anchor::LeftTop;  // inside the box; where it is unlimited, around its corner
    bool wrap = true;
    bool shrinkToFit;
    bool allowReducedSize;         // the smaller letters of some languages
    bool hangPunctuation = false;  // full stops and commas of Japanese never begin a line

    // The text

    /// Translates the text and lays it out; nothing of it is revealed yet.
    void SetText(const Text& newText);
    /// Lays the text out by the present settings; what is revealed stays.
    void Layout();

    float GetMaxLineWidth() const { return layout.width; }
    int32_t GetContentHeight() const;
    int32_t GetLineHeight() const;  // of the first letters, without the spacing
    int32_t GetLinePitch() const { return GetLineHeight() + lineSpacing; }

    // Reveal

    /// One step. Call it once a frame; a second call in the same frame hurries.
    void UpdateReveal(int32_t frame = RunningProgram::GetFrameCount());
    void FinishReveal();
    void ResetReveal();
    bool IsRevealComplete() const { return visible >= length * PerLetter; }
    /// Thousandths of a letter in 50 ms; half as fast again outside the base language.
    void SetRevealSpeed(int32_t speed);
    int32_t GetRevealSpeed() const { return revealSpeed; }

    // Drawing

    void Draw(Graphics2D& g, float x, float y) { DrawLines(g, x, y, 0); }
    /// The text moved up inside its box.
    void DrawLines(Graphics2D& g, float x, float y, int32_t scrollY);
    // For developers: a frame around every box; in development mode a red one around those whose letters
    // became smaller than `warnSize` (-1: than they were meant to be)
    static inline bool debugFrames = false;
    int32_t warnSize = 0;

    // Texts that are drawn or measured at once. The boxes behind them are kept, so that a text that is drawn
    // in every frame is laid out once. `placement` may be null.

    /// Wrapped if the line spacing is above 0, else one line; always made smaller until it fits.
    static void DrawTextInBox(Graphics2D& g, const Text& text, float x, float y, float width, float height,
                              ColorArgb color, int32_t lineSpacing, int32_t anchor,
                              const TextPlacementOverride* placement = nullptr);
    static void DrawTextAtWithOverride(Graphics2D& g, const Text& text, float x, float y, ColorArgb color,
                                       int32_t anchor, const TextPlacementOverride* placement);
    /// Any thread.
    static float MeasureMarkupWidth(const TextStyle& style, const Text& text,
                                    const TextPlacementOverride* placement = nullptr);
    /// After a change of the language or its fonts.
    static void ReleaseCachedBoxes();

    // Markup

    /// Whether it takes a text box to draw a text: it has tags while markup is on, or lines to be spaced.
    static bool NeedsLayout(const Text& text);
    /// The text without its tags. Texts from other players and from the network go through here.
    static Text StripMarkup(const Text& text);
    /// Only the letters that a translation is sure to show: without tags and without numbered places.
    static Text StripResourcePattern(const Text& text);
    /// With its numbered places filled, if there are arguments, and the words of `AddSubstitution` replaced.
    static Text PrepareText(const Text& text, const Text& arguments = nullptr);

    /// Makes an animation known to <i=name>. Registering a name again changes it everywhere.
    static InlineAnimation& RegisterInlineAnimation(const Text& name,
                                                    const Ref<KeyframeSpriteAnimation>& animation,
                                                    int32_t time, int32_t drawsPerStep, int32_t xOffset,
                                                    int32_t yOffset, int32_t extraWidth, int32_t scalePercent,
                                                    bool tint);
    static InlineAnimation* FindInlineAnimation(const Text& name);  // null: unknown
    static void ClearInlineAnimations();
    /// Off: their places stay empty, at most until a drawing context begins anew.
    static void SetInlineAnimationsEnabled(bool on) { inlineAnimationsEnabled = on; }
    static bool GetInlineAnimationsEnabled() { return inlineAnimationsEnabled; }

    // Nothing asks for these now

    // The text
    const Text& GetText() const { return text; }  // before it is translated
    const std::vector<TextRun>& GetRuns() const { return layout.runs; }
    int32_t GetLength() const { return length; }  // letters and items that can be revealed
    float GetBoxWidth() const { return boxWidth; }
    float GetBoxHeight() const { return boxHeight; }
    int32_t GetMaxLineWidthInt() const;  // rounded up

    // The size of the first letters, and of those without a tag before any shrinking; -1 without a text
    int32_t GetFirstRunSize() const { return layout.runs.empty() ? -1 : GetLineHeight(); }
    int32_t GetBaseLineHeight() const { return layout.runs.empty() ? -1 : baseLineHeight; }
    /// Lowers the box to the whole lines that fit.
    void SnapBoxHeightToLines();

    // Reveal

    /// How far down the letters reach that the time has revealed, whether or not a step has shown them.
    int32_t GetRevealedHeight() const;
    int32_t GetRevealedWidth() const;

    // Texts that are drawn or measured at once

    /// Releases them too. Beyond so many, 20 at first, those that are no longer drawn make room for new ones.
    static void ResizeCache(int32_t count);

    // Markup

    /// The text in one colour: without the tags of colours and outlines.
    static Text StripSecondPattern(const Text& text);
    /// Replaces a word in the texts of all boxes. Adding the same word twice raises an error.
    static void AddSubstitution(const Text& word, const Text& replacement);
    static void RemoveInlineAnimation(const Text& name);

private:
    static constexpr int64_t PerLetter = 1000;  // in `visible`

    void LayOutIn(const TextStyle& layoutStyle, const Text& shown);
    TextStyle GetLayoutStyle() const;  // before it shrinks
    TextStyle Reduced(const TextStyle& full) const;
    int64_t RevealedAfter(int64_t elapsedMs) const;
    void DrawFrames(Graphics2D& g, float x, float y) const;
    void DrawRun(Graphics2D& g, const TextRun& run, float x, float y, int32_t count) const;
    static Ref<TextBox> FindOrLayOut(const Text& text, const TextStyle& style, float width, float height,
                                     ColorArgb color, int32_t lineSpacing, int32_t anchor, float zoom);

    static inline bool inlineAnimationsEnabled = true;

    TextStyle style;
    float boxWidth = Unlimited, boxHeight = Unlimited;

    Text text = u"";
    TextLayout layout;
    float zoom;  // percent, for which it is laid out
    int32_t baseLineHeight = 0;
    int32_t length = 0;
    bool overflows = false;

    int64_t visible = 0;       // thousandths of a letter
    int64_t revealStart = 0;   // ms since 1970; 0: not started
    int64_t revealOffset = 0;  // ms won by hurrying
    int32_t lastRevealFrame = -1;
    int32_t revealSpeed = 1000;
    int32_t drawCount = 0;  // moves the inline animations
};

/// While one lives, text boxes show only their letters, in the colour of the context: as outlines and
/// shadows.
class [[nodiscard]] TextSilhouette {
public:
    TextSilhouette() { ++depth; }
    ~TextSilhouette() { --depth; }
    TextSilhouette(const TextSilhouette&) = delete;
    TextSilhouette& operator=(const TextSilhouette&) = delete;

    static bool IsOn() { return depth > 0; }

private:
    static inline int depth = 0;
};

}  // namespace vorel
