/*
 * Reads indented text into a tree of lines and works out the sums written in single words.
 * ReadLines cuts each line into words with Split and hangs it below the last line one step further
 * out. Calculate looks at a word's first character to tell numbers from names, then hands it to a
 * Calculator, whose methods call each other from the loosest operator to the tightest and share
 * the position `at`.
 */
#include "tools/painter/models/Words.h"

#include <charconv>
#include <cmath>

#include "library/foundation/text/Lines.h"
#include "library/foundation/values/Error.h"

namespace painter {

namespace {

constexpr size_t Indent = 2;

/// Works out + - * / % and brackets, and < > = as 1 or 0.
class Calculator {
public:
    // Keeps a reference, so the word has to outlive the calculator.
    explicit Calculator(const std::string& word) : word(word) {}

    float Run() {
        const float value = Comparison();
        // Characters left over are an error, and so is an infinite result such as that of `1/0`.
        if (at != word.size() || !std::isfinite(value)) Fail();
        return value;
    }

private:
    // At the end of the word this reads the string's closing zero, which equals no sign, so
    // callers needn't check the length.
    bool Take(char sign) { return word[at] == sign && ++at; }
    [[noreturn]] void Fail() const { throw vorel::FormatError("\"" + word + "\" is no number"); }

    float Factor() {
        if (Take('-')) return -Factor();
        float value = 0;
        if (Take('(')) {
            // Brackets start again at the loosest level, so `(3>2)*4` gives 4.
            value = Comparison();
            if (!Take(')')) Fail();
            return value;
        }
        const auto [end, error] = std::from_chars(word.data() + at, word.data() + word.size(), value);
        if (error != std::errc()) Fail();
        at = size_t(end - word.data());
        return value;
    }

    float Product() {
        // Looping instead of recursing groups from the left: `8/4/2` is 1.
        for (float value = Factor();;) {
            if (Take('*'))
                value *= Factor();
            else if (Take('/'))
                value /= Factor();
            else if (Take('%'))
                value = std::fmod(value, Factor());
            else
                return value;
        }
    }

    float Sum() {
        for (float value = Product();;) {
            if (Take('+'))
                value += Product();
            else if (Take('-'))
                value -= Product();
            else
                return value;
        }
    }

    float Comparison() {
        const float value = Sum();
        // Takes one comparison only: in `3>2>1` the second sign stays unread and Run refuses the
        // word.
        if (Take('<')) return value < Sum();
        if (Take('>')) return value > Sum();
        if (Take('=')) return value == Sum();
        return value;
    }

    const std::string& word;
    size_t at = 0;
};

}  // namespace

std::optional<float> Calculate(const std::string& word) {
    // Names give nothing, but a word that begins like a number and then breaks off throws.
    if (word.empty() || std::string_view("0123456789-(.").find(word[0]) == word.npos) return std::nullopt;
    return Calculator(word).Run();
}

std::string Spell(float number) {
    char digits[32];
    // to_chars writes no closing zero, so the string is made from the two ends.
    return {digits, std::to_chars(digits, std::end(digits), number).ptr};
}

Words Split(std::string_view text) {
    Words words;
    for (size_t at = 0; (at = text.find_first_not_of(' ', at)) != text.npos && text[at] != '#';) {
        // A quoted text runs to its closing quote, which is dropped: `"a b" c` gives `"a b` and
        // `c`. Without one it runs to the end of the line. A # starts a comment only where a word
        // would begin.
        const size_t end = std::min(text.find(text[at] == '"' ? '"' : ' ', at + 1), text.size());
        words.emplace_back(text.substr(at, end - at));
        at = end + 1;
    }
    return words;
}

std::vector<Line> ReadLines(const SourceFile& source) {
    std::vector<Line> lines;
    std::string_view rest = source.AsText();
    for (int number = 1; !rest.empty(); ++number) {
        const std::string_view text = vorel::TakeLine(rest);
        Line line{Split(text), source.path.string() + ":" + std::to_string(number)};
        // Empty lines and comments are skipped before the indent is checked, but still counted.
        if (line.words.empty()) continue;

        const size_t spaces = text.find_first_not_of(' ');
        if (spaces % Indent != 0 || text[spaces] == '\t')
            source.Refuse(number, "indent by two spaces a step");
        std::vector<Line>* siblings = &lines;
        // Four spaces go down two steps, through the last line and its last child. If a step has
        // no line yet, the indent skipped a level.
        for (size_t depth = spaces / Indent; depth > 0; --depth) {
            if (siblings->empty()) source.Refuse(number, "is indented too far");
            siblings = &siblings->back().children;
        }
        siblings->push_back(std::move(line));
    }
    return lines;
}

}  // namespace painter
