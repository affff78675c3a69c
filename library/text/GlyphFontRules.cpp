/*
 * Builds the substitution rules for a Devanagari font whose half forms and forms with ra below
 * have consecutive codes from '@' on. A letter's place in Consonants gives both codes, so the
 * order of that string must match the font's glyphs.
 */
#include <string_view>

#include "library/text/CharacterSubstitution.h"

namespace vorel {
namespace {

constexpr std::u16string_view Consonants = u"कखगघचछजझटठडढणतथदधनपफबभमयरलवशषसह";
constexpr std::u16string_view WithoutHalfForm = u"छटठडढदरह";  // they have no stem to leave out
constexpr Text Virama = u"\u094D", Nukta = u"\u093C", KeepsHalfForm = u"\u200D", RaBelow = u"\u094D\u0930";

// Before `ShiftToGlyphRange`: the half forms in the order of the consonants, then the forms with "ra" below.
Text HalfFormOf(size_t consonant) {
    return Text(static_cast<char16_t>(u'@' + consonant));
}
Text RaFormOf(size_t consonant) {
    // With 31 consonants, the half forms take the codes 64 to 94 and the forms with ra 95 to 125:
    // क has '@' and '_'.
    return HalfFormOf(Consonants.size() + consonant);
}

/// What contains another sequence comes before that.
SubstitutionRules::Pairs ListJoinedForms() {
    SubstitutionRules::Pairs forms;
    for (size_t i = 0; i < Consonants.size(); ++i) {
        const Text letter(Consonants[i]), half = HalfFormOf(i), withRa = RaFormOf(i);
        // If letter + Virama came before letter + RaBelow, it would take the first two signs of
        // क्र and leave a half form beside a full ra.
        forms.insert(forms.end(),
                     {{letter + RaBelow + Virama, withRa + Virama},
                      {letter + RaBelow, withRa},
                      {letter + Nukta + RaBelow, withRa + Nukta},
                      {letter + Virama + KeepsHalfForm, half},
                      {letter + Virama, half},
                      {letter + Nukta + Virama + KeepsHalfForm, half + Nukta},
                      {letter + Nukta + Virama, half + Nukta}});
    }
    return forms;
}

Text ListMissingForms() {
    Text missing = u"";
    // These letters must stand in Consonants too, or find gives no usable index; छ is at 5 and
    // gives 'E'.
    for (const char16_t letter : WithoutHalfForm) missing += HalfFormOf(Consonants.find(letter));
    return missing;
}

}  // namespace

SubstitutionRules GetGlyphFontRules() {
    // The early pairs split two letters with a built-in nukta into letter and nukta, the spelling
    // that the joined forms look for.
    return {.languageCode = u"hi-XG",
            .trailingMark = u"\u093F",
            .leadingForm = u"\u013E",
            .joiner = Virama[0],
            .prefixMark = u"\u0930\u094D",
            .endMark = u"\u013F",
            .clusterMarks = u"\u013E",
            .endGuard = u"  ",
            .early = {{Text(u"\u095C"), u"\u0921" + Nukta}, {Text(u"\u095D"), u"\u0922" + Nukta}},
            .forms = ListJoinedForms(),
            .late = {{KeepsHalfForm, Text(u"")}},
            .excluded = ListMissingForms()};
}

}  // namespace vorel
