/*
 * Rewrites a text into the glyph order and joined forms of a simple font. ConvertText is the way
 * in and lets a text through untouched unless conversion is on and the current language is that of
 * the rules. Convert then moves the marks, replaces the forms and applies the late pairs, in this
 * order, because later steps look for sequences that earlier ones produce. Results are kept by
 * source text with the frame of their last use.
 */
#include "library/text/languages/CharacterSubstitution.h"

#include <string>

#include "library/foundation/program/RunningProgram.h"
#include "library/foundation/values/Error.h"
#include "library/text/languages/TextResources.h"

namespace vorel {

namespace {

constexpr int32_t FramesToLive = 20;

void ReplacePairs(Text& text, const SubstitutionRules::Pairs& pairs) {
    for (const auto& [from, to] : pairs) text = text.Replace(from, to);
}

}  // namespace

CharacterSubstitution::CharacterSubstitution(SubstitutionRules given) : rules(std::move(given)) {
    // Filtered before the shift, since `excluded` is given in the same unshifted units as the
    // forms.
    std::erase_if(rules.forms, [&](const auto& pair) {
        return pair.second.View().find_first_of(rules.excluded.ViewOrEmpty()) != std::u16string_view::npos;
    });
    for (auto& [from, to] : rules.forms) to = ShiftToGlyphRange(to);
}

// '@' is 0x40 and becomes U+0100, '}' is 0x7D and becomes U+013D; units outside that range stay.
Text CharacterSubstitution::ShiftToGlyphRange(const Text& text) {
    std::u16string units(text.View());
    for (char16_t& unit : units)
        if (unit >= u'@' && unit <= u'}') unit = static_cast<char16_t>(unit + 0xC0);
    return Text(units);
}

Text CharacterSubstitution::Convert(const Text& text, int32_t frame) {
    if (text.IsNullOrEmpty()) return text;
    if (const auto known = results.find(text); known != results.end()) {
        known->second.frame = frame;
        return known->second.result;
    }
    Forget(frame);

    Text result = text;
    try {
        MoveTrailingMarks(result);
        // MovePrefixMarks reads one unit beyond a cluster, which the guard provides at the end of
        // the text. It is cut off again by its length before the forms are replaced.
        result += rules.endGuard;
        ReplacePairs(result, rules.early);
        MovePrefixMarks(result);
        result = result.Substring(0, result.Length() - rules.endGuard.Length());
        ReplaceForms(result);
        ReplacePairs(result, rules.late);
    } catch (const IndexError&) {  // a mark without a character
        // Not kept in `results`, so such a text is worked through again at the next call.
        return result;
    }
    results.insert_or_assign(text, Entry{result, frame});
    return result;
}

// With "+" as joiner, "i" as mark and "I" as its form, "s+ti" becomes "s+It" and then "Is+t": the
// inner loop carries the form back over each joined character.
void CharacterSubstitution::MoveTrailingMarks(Text& text) const {
    int32_t mark = text.IndexOf(rules.trailingMark);
    while (mark >= 0) {
        int32_t position = mark - 1;
        const Text character(text[position]);
        text = text.Replace(character + rules.trailingMark, rules.leadingForm + character);
        while (position > 1 && text[position - 1] == rules.joiner) {
            position -= 2;
            const Text joined = Text(text[position]) + Text(rules.joiner);
            text = text.Replace(joined + rules.leadingForm, rules.leadingForm + joined);
        }
        mark = text.IndexOf(rules.trailingMark, position + 1);
    }
}

// With "r+" as mark and "E" as end mark, "kr+m" becomes "kmE". Each replacement removes the mark
// it found, so the search moves on.
void CharacterSubstitution::MovePrefixMarks(Text& text) const {
    for (int32_t mark = text.IndexOf(rules.prefixMark); mark > 0; mark = text.IndexOf(rules.prefixMark)) {
        const int32_t start = mark + rules.prefixMark.Length();
        int32_t last = start;
        while (rules.clusterMarks.IndexOf(text[last]) >= 0) ++last;
        while (text[last + 1] == rules.joiner) last += 2;
        const Text cluster = text.Substring(start, last + 1);
        text = text.Replace(rules.prefixMark + cluster, cluster + rules.endMark);
    }
}

void CharacterSubstitution::ReplaceForms(Text& text) const {
    // A pair of equal texts is skipped, as its loop would not end.
    for (const auto& [from, to] : rules.forms)
        while (from != to && text.Contains(from)) text = text.Replace(from, to);
}

void CharacterSubstitution::Forget(int32_t frame) {
    // Purges only when the frame has changed since the last call. At frame 100 a result last used
    // at 79 goes, one used at 80 stays.
    if (std::exchange(purgeFrame, frame) == frame) return;
    std::erase_if(results, [&](const auto& entry) { return frame - entry.second.frame > FramesToLive; });
}

Text TextResources::ConvertText(const Text& text) {
    static CharacterSubstitution substitution(GetGlyphFontRules());
    if (!convertEnabled || substitution.LanguageCode() != CurrentLanguageCode()) return text;
    return substitution.Convert(text, RunningProgram::GetFrameCount());
}

}  // namespace vorel
