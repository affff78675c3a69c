/*
 * Lets a text appear letter by letter by the clock. UpdateReveal turns the time since revealStart
 * into visible, which counts fractions of a letter; FinishReveal moves the start back so far that
 * later updates still show all, and ResetReveal begins anew.
 */
#include <algorithm>

#include "library/foundation/program/SystemUtil.h"
#include "library/foundation/values/Numbers.h"
#include "library/graphics/textboxes/TextBox.h"
#include "library/text/languages/TextResources.h"

namespace vorel {

static constexpr int64_t StepMs = 50;  // in which `revealSpeed` thousandths of a letter appear

void TextBox::UpdateReveal(int32_t frame) {
    const int64_t now = SystemUtil::CurrentTimeMillis();
    if (revealStart == 0) revealStart = now - StepMs;  // the first letter shows at once
    // A second update in the same frame moves the text on by a full step, even if no time has
    // passed.
    if (frame == lastRevealFrame) revealOffset += StepMs;
    lastRevealFrame = frame;

    visible = RevealedAfter(revealOffset + now - revealStart);
    // Blinking counts updates, not milliseconds. The wider type keeps twice a large period from
    // overflowing.
    for (TextRun& run : layout.runs)
        if (run.look.blinkPeriod > 0)
            run.blinkCounter =
                static_cast<int32_t>((run.blinkCounter + 1) % (int64_t{2} * run.look.blinkPeriod));
}

int64_t TextBox::RevealedAfter(int64_t elapsedMs) const {
    // At speed 300, 100 ms give 600 units. A negative time gives 0.
    return std::clamp<int64_t>(elapsedMs * revealSpeed / StepMs, 0, length * PerLetter);
}

void TextBox::FinishReveal() {
    visible = length * PerLetter;
    revealStart = SystemUtil::CurrentTimeMillis();
    // Rounded up: a step in this same millisecond must still show everything.
    if (revealSpeed > 0) revealStart -= (length * PerLetter * StepMs + revealSpeed - 1) / revealSpeed;
}

void TextBox::ResetReveal() {
    // A start of 0 means not begun, and UpdateReveal then sets it.
    visible = revealStart = revealOffset = 0;
    lastRevealFrame = -1;
}

void TextBox::SetRevealSpeed(int32_t speed) {
    revealSpeed = TextResources::IsBaseLanguage() ? speed : speed * 3 / 2;
}

int32_t TextBox::GetRevealedHeight() const {
    // Goes by the clock rather than by visible, so it needs no update first. A run that has begun
    // to appear counts with its full height.
    const int64_t elapsed = revealStart == 0 ? StepMs : SystemUtil::CurrentTimeMillis() - revealStart;
    int64_t left = RevealedAfter(elapsed) / PerLetter;
    float height = 0;
    for (const TextRun& run : layout.runs) {
        if (left <= 0) break;
        left -= run.Length();
        if (!run.item) height = std::max(height, run.y + static_cast<float>(run.look.style.GetPixelSize()));
    }
    return TruncateToInt(height);
}

int32_t TextBox::GetRevealedWidth() const {
    if (layout.runs.empty()) return 0;
    auto left = static_cast<int32_t>(visible / PerLetter);
    float right = layout.runs.front().x;
    for (const TextRun& run : layout.runs) {
        if (left <= 0) break;
        const bool isWhole = run.item || left >= run.Length();
        // A run shown in part is measured anew, as its width is known only as a whole.
        right = run.x + (isWhole ? run.width : run.look.style.LetterWidth(run.FirstLetters(left), zoom));
        left -= run.Length();
    }
    return TruncateToInt(right - layout.runs.front().x);
}

}  // namespace vorel
