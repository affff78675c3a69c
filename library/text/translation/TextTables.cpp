/*
 * Answers look-ups from the tables that the loaders fill. Translate asks LookupText, which tries
 * several spellings of a text; these go through LookupWithTrailingStrip and LookupPiece down to
 * LookupUncolored, where the tables are asked in a fixed order. The outer steps tell a miss by
 * getting their input back, so a row that translates a text to itself counts as not found there.
 */
#include "library/text/translation/TextTables.h"

#include <utility>

#include "library/storage/files/TextTools.h"
#include "library/text/languages/LanguageCatalog.h"
#include "library/text/translation/TextMarkup.h"

namespace vorel {

namespace {

// One flag for each thread, so a thread that applies rules doesn't switch them off for others.
thread_local bool replacementRulesOff = false;

/// Keeps the rules away from the texts that they themselves put in.
class RulesOffGuard {
public:
    // Keeps the old value, so the end of an inner guard doesn't switch the rules on while an outer
    // one lives.
    RulesOffGuard() : before(std::exchange(replacementRulesOff, true)) {}
    ~RulesOffGuard() { replacementRulesOff = before; }
    RulesOffGuard(const RulesOffGuard&) = delete;
    RulesOffGuard& operator=(const RulesOffGuard&) = delete;

private:
    bool before;
};

}  // namespace

const Text& TextTables::LanguageCode() const {
    if (!language.code.IsNullOrEmpty()) return language.code;
    return BaseLanguages[LanguageIndex() == 0 ? 0 : 1].code;
}

Text TextTables::Translate(const Text& text, TabbedText tabbed) const {
    const Text found = LookupText(text, tabbed);
    // With records loaded, a hit is final only if the language's own texts changed that row.
    // Otherwise a term, if there is one, wins over it.
    const bool isFinal = found != text && (!records || fileTranslatedTexts->contains(text));
    if (isFinal || !translates) return found;
    const std::optional<Text> term = LookupTerm(text);
    return term ? LookupKeepingTagPrefix(*term) : found;
}

Text TextTables::LookupText(const Text& source, TabbedText tabbed) const {
    Text text = TextMarkup::Normalize(source);
    if (text.Contains(TextMarkup::Untranslated)) {
        text = text.Replace(TextMarkup::Untranslated, u"");
        if (!replacementRules) return text;
    }
    if (!translates) return LookupKeepingTagPrefix(text);
    text = TextMarkup::LowerColors(text);

    // First as it is written, then with one form of line breaks.
    const bool hasTab = text.IndexOf(u'\t') >= 0;
    // Keys can't hold tabs and have "<tab>" instead, which is turned back in a hit.
    const Text key = hasTab ? text.Replace(u"\t", TextMarkup::TabInKey) : text;
    // In a text with tabs only real line breaks are changed; a written backslash and n stays.
    const Text keyWithBreaks =
        (hasTab ? key : key.Replace(u"\\n", TextMarkup::LineBreak)).Replace(u"\n", TextMarkup::LineBreak);
    for (const Text& form : {key, keyWithBreaks}) {
        const Text found = LookupWithTrailingStrip(form);
        if (found != form) return hasTab ? found.Replace(TextMarkup::TabInKey, u"\t") : found;
    }
    if (!hasTab || tabbed == TabbedText::Whole) return text;

    const Array<Text> parts = TextTools::SplitText(text, u"\t");
    // From here the parts are searched one by one, and a part without a hit stays in its place.
    Text joined = LookupWithTrailingStrip(parts[0]);
    for (int32_t i = 1; i < parts.Length(); ++i) joined += u"\t" + LookupWithTrailingStrip(parts[i]);
    return joined;
}

Text TextTables::LookupWithTrailingStrip(const Text& text) const {
    const Text found = LookupPiece(text);
    if (found != text) return found;

    // "Level 12" is found as "Level".
    const size_t end = text.View().find_last_not_of(u" \t\n0123456789:+%/-") + 1;
    // If all characters can be stripped, npos + 1 wraps to 0 and the stripped text is empty.
    if (end == text.View().size()) return text;
    const Text stripped(text.View().substr(0, end));
    const Text foundStripped = LookupPiece(stripped);
    return foundStripped == stripped ? text : foundStripped + Text(text.View().substr(end));
}

Text TextTables::LookupPiece(const Text& text) const {
    const auto [color, rest] = TextMarkup::SplitColor(text);
    return color + LookupUncolored(rest);
}

Text TextTables::LookupUncolored(const Text& text) const {
    // Hits in the two indexes return here without meeting the replacement rules, which get the
    // result of TranslateFromTable alone. The row's leading colour is cut because LookupPiece puts
    // the text's own in front.
    if (lengthIndexedPairs)
        if (const TextRow* row = lengthIndexedPairs->Find(text))
            return LookupKeepingTagPrefix(TextMarkup::SplitColor((*row)[1]).rest);
    if (builtInPairs && LanguageIndex() != 0)
        if (const TextRow* row = builtInPairs->Find(text))
            return LookupKeepingTagPrefix(CellOfLanguage(*row));
    return ApplyReplacementRules(LookupKeepingTagPrefix(TranslateFromTable(text)));
}

Text TextTables::ApplyReplacementRules(Text text) const {
    if (!replacementRules || replacementRulesOff) return text;
    // LookupPiece below can lead back to this method. The guard makes that inner call return at
    // once, which ends the recursion.
    const RulesOffGuard guard;
    // Rules run in the order of the list, each on the result of those before it.
    for (const ReplacementRule& rule : *replacementRules)
        if (rule.pattern.IsIn(text)) text = rule.pattern.ReplaceAll(text, LookupPiece(rule.replacement));
    return text;
}

Text TextTables::TranslateFromTable(const Text& text) const {
    if (text.IsNullOrEmpty() || !translates) return text;
    if (pairTable)
        if (const TextRow* row = pairTable->Find(text)) return (*row)[1];
    // Language index 0 gets no further than the pair table.
    if (LanguageIndex() == 0) return text;

    if (records)
        if (const std::optional<Text> term = LookupTerm(text)) return LookupKeepingTagPrefix(*term);
    if (builtInPairs)
        if (const TextRow* row = builtInPairs->Find(text)) return CellOfLanguage(*row);
    return text;
}

Text TextTables::CellOfLanguage(const TextRow& row) const {
    if (records && row.Length() > 2) return row[2];
    // Index 3 with a row of 2 cells takes the second cell.
    return row[LanguageIndex() < row.Length() ? LanguageIndex() : 1];
}

std::optional<Text> TextTables::LookupTerm(const Text& text) const {
    if (!terms) return std::nullopt;
    const auto found = terms->find(text);
    // No value means no term, while a term equal to its text is still a hit, unlike in the outer
    // look-ups.
    return found == terms->end() ? std::nullopt : std::optional(found->second);
}

Text TextTables::LookupKeepingTagPrefix(const Text& text) const {
    if (!tags || tags->empty()) return text;
    const auto [color, rest] = TextMarkup::SplitColor(text);
    // A tag must match the whole rest of the text, not a part of it.
    const auto found = tags->find(rest);
    return found == tags->end() ? text : color + found->second;
}

}  // namespace vorel
