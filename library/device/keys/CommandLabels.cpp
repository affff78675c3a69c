/*
 * Keeps two sets of four labels, those asked for and those shown, and works out which command's
 * key means going back or opening the menu. A new set counts once it is applied. Each change of
 * the shown labels or of the known texts recomputes the two remembered keys, so `FindLabelKey`
 * only has to read them.
 */
#include "library/device/keys/CommandLabels.h"

#include <algorithm>
#include <string>

#include "library/foundation/text/StringUtil.h"
#include "library/foundation/values/Error.h"
#include "library/text/languages/TextResources.h"

namespace vorel {
namespace {

size_t CheckLabel(int32_t index) {
    if (index < 0 || index >= CommandLabels::CommandLabelCount)
        throw IndexError("command labels: no label " + std::to_string(index));
    return static_cast<size_t>(index);
}

}  // namespace

CommandLabels::CommandLabels() {
    for (const Text& text : {Text(u"Back"), Text(u"Cancel"), Text(u"Close"), Text(u"Return")})
        AddLabelText(LabelRole::Back, text);
    for (const Text& text : {Text(u"Menu"), Text(u"Options"), Text(u"Settings")})
        AddLabelText(LabelRole::Menu, text);
}

void CommandLabels::SetCommandLabels(const Text& first, const Text& second, const Text& third,
                                     const Text& fourth) {
    pendingLabels = {first, second, third, fourth};
}

void CommandLabels::SetCommandLabel(int32_t index, const Text& label) {
    // Labels left waiting by `SetCommandLabels` are shown along with this one.
    pendingLabels[CheckLabel(index)] = label;
    ApplyCommandLabels();
}

void CommandLabels::ApplyCommandLabels() {
    if (shownLabels == pendingLabels) return;
    shownLabels = pendingLabels;
    UpdateLabelKeys();
}

const Text& CommandLabels::GetCommandLabel(int32_t index) const {
    return shownLabels[CheckLabel(index)];
}

void CommandLabels::AddLabelText(LabelRole role, const Text& text) {
    std::vector<Text>& texts = labelTexts[static_cast<size_t>(role)];
    if (text.IsEmpty()) throw FormatError("command labels: an empty label means nothing");
    // A text that differs from a known one only in case is not added. The known one keeps its
    // place, which decides in `MatchLabels`.
    const bool known = std::any_of(texts.begin(), texts.end(), [&](const Text& other) {
        return StringUtil::EqualsIgnoreCase(other, text);
    });
    if (!known) texts.push_back(text);
    UpdateLabelKeys();
}

void CommandLabels::RemoveLabelText(LabelRole role, const Text& text) {
    std::erase_if(labelTexts[static_cast<size_t>(role)],
                  [&](const Text& known) { return StringUtil::EqualsIgnoreCase(known, text); });
    UpdateLabelKeys();
}

void CommandLabels::UpdateLabelKeys() {
    for (const LabelRole role : {LabelRole::Back, LabelRole::Menu})
        labelKeys[static_cast<size_t>(role)] = MatchLabels(role, 2);
}

// The shift needs the bits of the four commands to follow one another from `Soft1`. `labelCount`
// must not be above four.
uint32_t CommandLabels::MatchLabels(LabelRole role, size_t labelCount) const {
    // Texts are gone through outside and labels inside, so an earlier text beats an earlier label:
    // with "Close" and "Back" shown, "Back" is tried first, and the second key, `Soft1 << 1`, is
    // the answer.
    for (const Text& text : labelTexts[static_cast<size_t>(role)]) {
        const Text translated = TextResources::Translate(text);
        for (size_t i = 0; i < labelCount; ++i) {
            const Text& label = shownLabels[i];
            if (StringUtil::EqualsIgnoreCase(label, text) || StringUtil::EqualsIgnoreCase(label, translated))
                return VirtualKey::Soft1 << i;
        }
    }
    return VirtualKey::None;
}

}  // namespace vorel
