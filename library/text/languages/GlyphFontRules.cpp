#include <string_view>

#include "library/text/languages/CharacterSubstitution.h"

namespace vorel {
namespace {

constexpr std::u16string_view Consonants = u"कखगघचछजझटठडढणतथदधनपफबभमयरलवशषसह";
constexpr std::u16string_view WithoutHalfForm = u"छटठडढदरह";  // they have no stem to leave out
constexpr std::u16string_view WithRaForm = u"कगटडतदपबशह";     // others can be read as a half form before "ra"
constexpr Text Virama = u"\u094D", Nukta = u"\u093C", RaBelow = u"\u094D\u0930", RaAbove = u"\u013F";
constexpr Text KeepsHalfForm = u"\u200D", KeepsApart = u"\u200C";

// Before `ShiftToGlyphRange`: the half forms in the order of the consonants, then the forms with "ra" below.
Text HalfFormOf(size_t consonant) {
    return Text(static_cast<char16_t>(u'@' + consonant));
}
Text RaFormOf(size_t consonant) {
    return HalfFormOf(Consonants.size() + consonant);
}

/// What contains another sequence comes before that.
SubstitutionRules::Pairs ListJoinedForms() {
    SubstitutionRules::Pairs forms;
    for (size_t i = 0; i < Consonants.size(); ++i) {
        const Text letter(Consonants[i]), half = HalfFormOf(i), withRa = RaFormOf(i);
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
    for (const char16_t letter : WithoutHalfForm) missing += HalfFormOf(Consonants.find(letter));
    for (size_t i = 0; i < Consonants.size(); ++i)
        if (WithRaForm.find(Consonants[i]) == WithRaForm.npos) missing += RaFormOf(i);
    return missing;
}

/// "Ra" stands above the last sign of its cluster, and what only asked for a form has no glyph.
SubstitutionRules::Pairs ListLastChanges() {
    SubstitutionRules::Pairs changes = {{KeepsHalfForm, Text(u"")}, {KeepsApart, Text(u"")}};
    for (const char16_t vowel : std::u16string_view(u"\u093E\u0940\u0947\u0948\u094B\u094C"))
        changes.emplace_back(RaAbove + Text(vowel), Text(vowel) + RaAbove);
    return changes;
}

}  // namespace

SubstitutionRules GetGlyphFontRules() {
    return {.languageCode = u"hi-XG",
            .trailingMark = u"\u093F",
            .leadingForm = u"\u013E",
            .joiner = Virama[0],
            .prefixMark = u"\u0930\u094D",
            .endMark = RaAbove,
            .clusterMarks = u"\u013E",
            .endGuard = u"  ",
            .early = {{Text(u"\u095C"), u"\u0921" + Nukta}, {Text(u"\u095D"), u"\u0922" + Nukta}},
            .forms = ListJoinedForms(),
            .late = ListLastChanges(),
            .excluded = ListMissingForms()};
}

}  // namespace vorel
