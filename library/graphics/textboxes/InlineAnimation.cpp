/*
 * Keeps the registered animations by name and measures and draws the items that stand between the
 * letters of a text: button icons and animations. An item carries only a name and optional
 * numbers, so `Width` and `Draw` each look the animation up anew, and a change in the registry
 * reaches both. Where the item has a number of its own, it goes before the registered value. An
 * unknown name takes no room and draws nothing.
 */
#include "library/graphics/textboxes/InlineAnimation.h"

#include <algorithm>
#include <map>

#include "library/device/canvas/AnchoredImageDrawing.h"
#include "library/foundation/values/Numbers.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/textboxes/TextBox.h"
#include "library/text/languages/TextResources.h"

namespace vorel {
namespace {

constexpr float DesignSize = 12;  // of the letters beside which items are drawn as they were made

// Made on first use, so that it is ready even for callers that run during static initialisation. A
// map leaves its other entries in place when it changes: pointers and references to one hold until
// that one is erased.
std::map<Text, InlineAnimation>& Animations() {
    static std::map<Text, InlineAnimation> animations;
    return animations;
}

/// Null: unknown, or it has nothing to show.
const InlineAnimation* FindLoaded(const Text& name) {
    // The period must be above 0, as `Width` clamps a time to the period less 1 and `Draw` divides
    // by the period.
    const InlineAnimation* const found = TextBox::FindInlineAnimation(name);
    return found && found->animation && found->animation->GetPeriod() > 0 ? found : nullptr;
}

}  // namespace

InlineAnimation& TextBox::RegisterInlineAnimation(const Text& name,
                                                  const Ref<KeyframeSpriteAnimation>& animation, int32_t time,
                                                  int32_t drawsPerStep, int32_t xOffset, int32_t yOffset,
                                                  int32_t extraWidth, int32_t scalePercent, bool tint) {
    // Overwrites an entry of the same name in place, its matrix included, so references given out
    // earlier now show the new values. A caller that wants a matrix sets it through the returned
    // reference.
    return Animations()[name] = {.animation = animation,
                                 .time = time,
                                 .drawsPerStep = std::max(drawsPerStep, 1),
                                 .xOffset = xOffset,
                                 .yOffset = yOffset,
                                 .extraWidth = extraWidth,
                                 .scalePercent = scalePercent,
                                 .tint = tint,
                                 .matrix = {}};
}

InlineAnimation* TextBox::FindInlineAnimation(const Text& name) {
    const auto found = Animations().find(name);
    return found == Animations().end() ? nullptr : &found->second;
}

void TextBox::RemoveInlineAnimation(const Text& name) {
    Animations().erase(name);
}
void TextBox::ClearInlineAnimations() {
    Animations().clear();
}

float TextItem::Width(int32_t fontSize) const {
    constexpr float IconMargin = 2;
    // At size 12 an icon takes 14: `Draw` puts its centre at 7, half the letters plus half the
    // margin.
    if (kind == Kind::Icon) return static_cast<float>(fontSize) + IconMargin;

    const InlineAnimation* const found = FindLoaded(name);
    if (!found) return 0;
    const int32_t time = numbers[1].value_or(found->time);
    const KeyframeSpriteAnimation& animation = *found->animation;
    // A moving animation is measured by bounds that don't depend on the time, so the letters
    // behind it stay where they are from step to step.
    const IntRect box = time == -1 ? animation.GetBounds()
                                   : animation.GetFrameBounds(std::clamp(time, 0, animation.GetPeriod() - 1));
    const FloatVector2 corner =
        found->matrix.TransformPoint(static_cast<float>(box.Right()), static_cast<float>(box.Bottom()));
    const float width =
        corner.x + static_cast<float>(found->extraWidth + numbers[3].value_or(found->xOffset));
    // With a corner at 20, an extra width of 2 and an offset of 2, 50 percent makes 12 of the 24,
    // and letters of size 18 make 18 of that. A negative sum counts as 0, so that an item never
    // pulls the next letters back.
    return std::max(width * static_cast<float>(found->scalePercent) / 100, 0.0f) *
           static_cast<float>(fontSize) / DesignSize;
}

void TextItem::Draw(Graphics2D& g, float x, float y, int32_t fontSize, int32_t drawCount) const {
    const float size = static_cast<float>(fontSize) / DesignSize;
    if (kind == Kind::Icon) {
        constexpr float IconScale = 0.25f;  // icons are drawn four times as large
        const float half = static_cast<float>(fontSize) * 0.5f;
        x += half + 1;
        y += half;
        const DrawingGuard scaled =
            g.PushTransform(Matrix3x3::ScalingAbout(IconScale * size, IconScale * size));
        const DrawingGuard place = g.PushLocalTransform(x, y);
        // The first number must be there. `MarkupTag::ReadAtStart` refuses an icon tag without
        // one.
        AnchoredImageDrawing::DrawIconForced(g, x, y, *numbers[0], numbers[1].value_or(0), true, true);
        return;
    }

    const InlineAnimation* const found = FindLoaded(name);
    if (!found || !TextBox::GetInlineAnimationsEnabled()) return;
    // The item's own number hasn't been through the registry's lower limit, so it is raised to 1
    // here again before it divides.
    const int32_t drawsPerStep = std::max(numbers[2].value_or(found->drawsPerStep), 1);
    int32_t time = numbers[1].value_or(found->time);
    // With 3 draws per step and a period of 4, draw 7 shows time 2, and draw 12 begins again at 0.
    if (time == -1) time = drawCount / drawsPerStep % found->animation->GetPeriod();

    const int32_t lower = TextResources::IsLanguageFamily() ? 0 : 1;  // letters of other scripts stand lower
    x += static_cast<float>(numbers[3].value_or(found->xOffset)) * size;
    y += static_cast<float>(numbers[4].value_or(found->yOffset) + lower) * size;
    const float scale = size * static_cast<float>(found->scalePercent) / 100;
    const DrawingGuard scaled = g.PushTransform(found->matrix * Matrix3x3::ScalingAbout(scale, scale));
    const DrawingGuard place = g.PushLocalTransform(x, y);
    // The guards need names: a temporary would end with its own line, before the animation is
    // drawn.
    const DrawingGuard tint =
        found->tint ? g.PushColorFilter(ColorFilter::Multiply, g.GetColor()) : DrawingGuard();
    found->animation->DrawAtTime(g, x, y, time);
}

}  // namespace vorel
