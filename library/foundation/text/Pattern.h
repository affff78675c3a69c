#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "library/foundation/text/Text.h"

namespace vorel {

enum class LetterCase { Exact, Ignored };

/// Where a pattern was found in a text.
struct PatternMatch {
    std::u16string_view before, whole, after;  // views of the text that was searched
    std::vector<std::u16string_view> groups;   // of the parentheses, from the first on; empty when unused
};

/// A regular expression for texts, in the syntax of Perl. One that can't be understood raises a
/// `FormatError`. Any thread may use it.
class Pattern {
public:
    explicit Pattern(const Text& expression, LetterCase letterCase = LetterCase::Exact);

    bool IsIn(const Text& text) const { return Find(text.View()).has_value(); }
    std::optional<PatternMatch> Find(std::u16string_view text, size_t start = 0) const;

    /// Puts what `replace` returns in place of every match.
    Text ReplaceEach(const Text& text, const std::function<Text(const PatternMatch&)>& replace) const;
    /// "$1" in the replacement stands for the first group, "$0" for the whole match, "$$" for a dollar sign.
    Text ReplaceAll(const Text& text, const Text& replacement) const;

private:
    std::shared_ptr<void> code;
};

}  // namespace vorel
