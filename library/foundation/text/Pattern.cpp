/*
 * Searches and replaces in UTF-16 texts with PCRE2. The constructor compiles the expression once,
 * and `Find` runs it and cuts the text into views by the offsets it gets back. Both ways of
 * replacing rest on `Find`: `ReplaceEach` walks from match to match, and `ReplaceAll` gives it a
 * function that fills in the groups.
 */
#include "library/foundation/text/Pattern.h"

// Must stand before the include: it makes the plain names mean the 16-bit functions, which fit
// `char16_t`.
#define PCRE2_CODE_UNIT_WIDTH 16
#include <pcre2.h>

#include <string>

#include "library/foundation/values/Error.h"

namespace vorel {

namespace {

PCRE2_SPTR Units(std::u16string_view text) {
    return reinterpret_cast<PCRE2_SPTR>(text.data());
}

// A group number is a single digit, so "$12" means group 1 followed by "2". A number beyond the
// last group adds nothing, and a '$' before any other character, or at the end, stays as it is.
std::u16string FillGroups(std::u16string_view replacement, const PatternMatch& match) {
    std::u16string result;
    for (size_t i = 0; i < replacement.size(); ++i) {
        const char16_t next = i + 1 < replacement.size() ? replacement[i + 1] : u'\0';
        if (replacement[i] != u'$' || (next != u'$' && (next < u'0' || next > u'9'))) {
            result += replacement[i];
            continue;
        }
        ++i;
        const auto group = static_cast<size_t>(next - u'0');
        if (next == u'$')
            result += u'$';
        else if (group == 0)
            result += match.whole;
        else if (group <= match.groups.size())
            result += match.groups[group - 1];
    }
    return result;
}

}  // namespace

Pattern::Pattern(const Text& expression, LetterCase letterCase) {
    const std::u16string_view units = expression.View();
    // Texts with unpaired surrogates can still be searched, and `\C`, which could split a
    // surrogate pair, is refused when compiling.
    const uint32_t options = PCRE2_UTF | PCRE2_MATCH_INVALID_UTF | PCRE2_NEVER_BACKSLASH_C |
                             (letterCase == LetterCase::Ignored ? PCRE2_CASELESS : 0u);
    int error = 0;
    PCRE2_SIZE position = 0;
    pcre2_code* compiled = pcre2_compile(Units(units), units.size(), options, &error, &position, nullptr);
    if (!compiled)
        throw FormatError("pattern " + expression.ToUtf8() + ": error " + std::to_string(error) + " at " +
                          std::to_string(position));
    // The deleter remembers the real type, so the header can do without PCRE2. Copies of a pattern
    // share the compiled code.
    code = std::shared_ptr<void>(compiled, [](void* it) { pcre2_code_free(static_cast<pcre2_code*>(it)); });
}

std::optional<PatternMatch> Pattern::Find(std::u16string_view text, size_t start) const {
    const auto* compiled = static_cast<const pcre2_code*>(code.get());
    // Each search has its own match data, so threads can share the compiled pattern.
    const std::unique_ptr<pcre2_match_data, decltype(&pcre2_match_data_free)> data(
        pcre2_match_data_create_from_pattern(compiled, nullptr), pcre2_match_data_free);
    // The whole text is passed along with `start`, not a cut one: lookbehinds and '^' see what
    // comes before, and the offsets count from the text's beginning.
    const int count = pcre2_match(compiled, Units(text), text.size(), start, 0, data.get(), nullptr);
    if (count == PCRE2_ERROR_NOMATCH) return std::nullopt;
    // Other failures, such as a reached match limit, must not pass for "not found".
    if (count < 0) throw Error("pattern: search ended with error " + std::to_string(count));

    const PCRE2_SIZE* edges = pcre2_get_ovector_pointer(data.get());
    PatternMatch match{
        text.substr(0, edges[0]), text.substr(edges[0], edges[1] - edges[0]), text.substr(edges[1]), {}};
    // Counts all groups of the pattern, not just those that took part, so `groups[i - 1]` is group
    // i even when later ones went unused.
    for (uint32_t i = 1; i < pcre2_get_ovector_count(data.get()); ++i) {
        const bool used = edges[2 * i] != PCRE2_UNSET;
        match.groups.push_back(used ? text.substr(edges[2 * i], edges[2 * i + 1] - edges[2 * i])
                                    : std::u16string_view());
    }
    return match;
}

Text Pattern::ReplaceEach(const Text& text, const std::function<Text(const PatternMatch&)>& replace) const {
    const std::u16string_view all = text.View();
    std::u16string result;
    size_t copied = 0, start = 0;
    while (start <= all.size()) {
        const std::optional<PatternMatch> match = Find(all, start);
        if (!match) break;
        result += all.substr(copied, match->before.size() - copied);
        result += replace(*match).ViewOrEmpty();
        copied = start = match->before.size() + match->whole.size();
        // An empty match would be found again forever. Only `start` moves on, so the unit passed
        // over is still copied: replacing "x*" by "-" in "ab" gives "-a-b-".
        if (match->whole.empty()) ++start;
    }
    // Either nothing matched or only empty matches at the start gave way to nothing; the text is
    // unchanged both ways.
    if (copied == 0 && result.empty()) return text;
    result += all.substr(copied);
    return Text(result);
}

Text Pattern::ReplaceAll(const Text& text, const Text& replacement) const {
    return ReplaceEach(
        text, [&](const PatternMatch& match) { return Text(FillGroups(replacement.View(), match)); });
}

}  // namespace vorel
