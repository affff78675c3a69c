/*
 * Keeps one table of named animations for use within texts, which the static functions of TextBox
 * fill, search and empty. The table has no lock, so its callers must not use it from several
 * threads at once. Apart from that, the width that a text item takes up is worked out here.
 */
#include "library/presentation/InlineAnimation.h"

#include <algorithm>
#include <map>

#include "library/graphics/Graphics2D.h"
#include "library/presentation/TextBox.h"

namespace vorel {
namespace {

std::map<Text, InlineAnimation>& Animations() {
    // Made at the first call, so it exists even for a caller that registers while other statics
    // are still being set up.
    static std::map<Text, InlineAnimation> animations;
    return animations;
}

}  // namespace

InlineAnimation& TextBox::RegisterInlineAnimation(const Text& name,
                                                  const Ref<KeyframeSpriteAnimation>& animation, int32_t time,
                                                  int32_t drawsPerStep, int32_t xOffset, int32_t yOffset,
                                                  int32_t extraWidth, int32_t scalePercent, bool tint) {
    // A known name is overwritten in place. The reference stays good until that name is removed or
    // the table cleared, as a map doesn't move its entries when others come or go.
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
    // At font size 12 an icon takes 14; every other kind takes 0.
    constexpr float IconMargin = 2;
    return kind == Kind::Icon ? static_cast<float>(fontSize) + IconMargin : 0;
}

// Icons and animations can't be drawn yet: they keep their place.
void TextItem::Draw(Graphics2D&, float, float, int32_t, int32_t) const {}

}  // namespace vorel
