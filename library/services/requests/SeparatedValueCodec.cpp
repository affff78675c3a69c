/*
 * Turns lists of texts, nested up to three deep, into one line and back, without keeping any
 * state. Joining quotes each text and puts a backslash before special letters in it, so that a
 * bare separator comes only from the joining itself. Parsing goes the other way, from the
 * outermost separator inwards, and unquotes only at the innermost level, which is why the
 * backslashes have to survive every split.
 */
#include "library/services/requests/SeparatedValueCodec.h"

#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

namespace vorel {
namespace {

constexpr char16_t Escape = u'\\';
constexpr char16_t QuoteMark = u'"';
constexpr std::u16string_view Special = u"\\\",&@";

// Between the outermost groups, and inwards
constexpr char16_t Outer = u',';
constexpr char16_t Middle = u'&';
constexpr char16_t Inner = u'@';

template <typename T, typename Write>
Text JoinWith(char16_t separator, const Array<T>& parts, Write write) {
    std::u16string line;
    for (const T& part : parts) {
        // Compares places, not contents: a later part that equals the first one still gets its
        // separator.
        if (&part != parts.begin()) line += separator;
        line += write(part).View();
    }
    return Text(line);
}

template <typename Read>
auto ParseWith(char16_t separator, const Text& line, Read read) {
    const Array<Text> pieces = SeparatedValueCodec::Split(line, separator);
    Array<decltype(read(line))> parts(pieces.Length());
    std::ranges::transform(pieces, parts.begin(), read);
    return parts;
}

}  // namespace

Text SeparatedValueCodec::Quote(const Text& text) {
    // Null leaves an empty piece, whereas an empty text becomes two quote marks, so `Unquote` can
    // tell them apart.
    if (text.IsNull()) return u"";
    std::u16string quoted(1, QuoteMark);
    for (const char16_t letter : text.View()) {
        if (Special.find(letter) != Special.npos) quoted += Escape;
        quoted += letter;
    }
    return Text(quoted + QuoteMark);
}

Text SeparatedValueCodec::Unquote(const Text& quoted) {
    std::u16string_view rest = quoted.View();
    if (rest.empty()) return nullptr;
    rest.remove_prefix(1);
    // The outer letters go without a look at what they are; a piece of one letter gives an empty
    // text.
    if (!rest.empty()) rest.remove_suffix(1);
    std::u16string text;
    for (size_t i = 0; i < rest.size(); ++i) {
        // The backslash is dropped and the letter behind it kept. Moving on within the condition
        // ends the loop when nothing follows, before `rest` is read past its end.
        if (Special.find(rest[i]) != Special.npos && ++i == rest.size()) break;
        text += rest[i];
    }
    return Text(text);
}

Array<Text> SeparatedValueCodec::Split(const Text& text, char16_t separator) {
    const std::u16string_view letters = text.View();
    std::vector<Text> pieces;
    size_t start = 0;
    for (size_t i = 0; i < letters.size(); ++i) {
        if (letters[i] == Escape) {
            // Steps over the escaped letter but leaves both in the piece, since an inner level may
            // have to split it again.
            ++i;
        } else if (letters[i] == separator) {
            pieces.emplace_back(letters.substr(start, i - start));
            start = i + 1;
        }
    }
    // What follows the last separator is a piece even when empty: two separators give three
    // pieces, and an empty line gives one.
    pieces.emplace_back(letters.substr(start));
    return Array<Text>::Of(pieces);
}

Text SeparatedValueCodec::Join(const Array<Text>& texts) {
    return JoinWith(Outer, texts, Quote);
}
Text SeparatedValueCodec::JoinGroups(const Array<Array<Text>>& groups) {
    return JoinWith(Outer, groups, [](const Array<Text>& group) { return JoinWith(Middle, group, Quote); });
}
Text SeparatedValueCodec::JoinNestedGroups(const Array<Array<Array<Text>>>& groups) {
    return JoinWith(Outer, groups, [](const Array<Array<Text>>& group) {
        return JoinWith(
            Middle, group, [](const Array<Text>& texts) { return JoinWith(Inner, texts, Quote); });
    });
}

Array<Text> SeparatedValueCodec::Parse(const Text& line) {
    return ParseWith(Outer, line, Unquote);
}
Array<Array<Text>> SeparatedValueCodec::ParseGroups(const Text& line) {
    return ParseWith(Outer, line, [](const Text& group) { return ParseWith(Middle, group, Unquote); });
}
Array<Array<Array<Text>>> SeparatedValueCodec::ParseNestedGroups(const Text& line) {
    // For example, `"a"@"b"&"c","d"` is cut at the comma, then at `&`, then at `@`, and gives {{a,
    // b}, {c}} and {{d}}.
    return ParseWith(Outer, line, [](const Text& group) {
        return ParseWith(Middle, group, [](const Text& texts) { return ParseWith(Inner, texts, Unquote); });
    });
}

}  // namespace vorel
