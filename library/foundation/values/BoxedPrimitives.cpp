/*
 * Turns numbers into text and back, and classifies and converts single UTF-16 units. Parsing goes
 * through `Read`, which refuses leftovers and numbers out of range, and writing goes through
 * `Write`; neither depends on the user's locale. The parsers first strip what `std::from_chars`
 * would refuse, such as a plus sign or grouping commas. Letters and digits beyond ASCII are left
 * to Unicode patterns and a fixed locale.
 */
#include "library/foundation/values/BoxedPrimitives.h"

#include <locale.h>
#include <wctype.h>

#include <algorithm>
#include <charconv>
#include <iterator>
#include <string>
#include <string_view>
#include <type_traits>

#include "library/foundation/text/Pattern.h"
#include "library/foundation/values/Error.h"

namespace vorel {

namespace {

[[noreturn]] void ThrowNotANumber(const Text& text) {
    throw FormatError("number: \"" + (text.IsNull() ? "null" : text.ToUtf8()) +
                      "\" is none, or outside the range");
}

// The callers keep the returned string in a variable, because the views they parse point into it.
std::string Trimmed(const Text& text) {
    if (text.IsNull()) ThrowNotANumber(text);
    return text.Trim().ToUtf8();
}

// ASCII only, unlike `BoxedChar::IsDigit`, which also accepts the digits of other scripts.
bool IsDigit(char letter) {
    return letter >= '0' && letter <= '9';
}

// All of `digits` must belong to the number.
template <typename Number, typename... Format>
Number Read(std::string_view digits, const Text& text, Format... format) {
    Number value = 0;
    const char* const end = digits.data() + digits.size();
    const auto [stop, error] = std::from_chars(digits.data(), end, value, format...);
    if (error != std::errc() || stop != end) ThrowNotANumber(text);
    return value;
}

template <typename Number, typename... Format>
Text Write(Number value, Format... format) {
    char buffer[400];  // the smallest double takes 340 or so
    const char* const end = std::to_chars(buffer, std::end(buffer), value, format...).ptr;
    char16_t units[std::size(buffer)];
    // The type is spelled out because `buffer` and `end` differ in constness and would not deduce
    // to one iterator type. The characters written are ASCII, so each becomes one UTF-16 unit.
    return Text(std::u16string_view(units, std::copy<const char*>(buffer, end, units)));
}

/// Unicode's own letters, whatever the user has chosen.
locale_t UnicodeLetters() {
    // Made once, at the first call, and kept until the program ends.
    static const locale_t letters = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    if (!letters) throw Error("the system's locale C.UTF-8 is missing");
    return letters;
}

bool IsOf(const Pattern& category, char16_t unit) {
    return category.Find({&unit, 1}).has_value();
}

}  // namespace

template <typename Number>
Number BoxedInteger<Number>::Parse(const Text& text) {
    const std::string trimmed = Trimmed(text);
    std::string_view digits = trimmed;
    // `std::from_chars` takes a minus but no plus. The plus goes only before a digit, so "+-5" is
    // still refused.
    if (digits.size() > 1 && digits[0] == '+' && IsDigit(digits[1])) digits.remove_prefix(1);
    return Read<Number>(digits, text);
}

template <typename Number>
Number BoxedInteger<Number>::ParseRadix(const Text& text, int32_t radix) {
    if (radix != 16) return Parse(text);
    if (text.IsNull()) ThrowNotANumber(text);
    // Read as unsigned, so "FF" fits a byte as 255 and the cast makes it -1. A sign or white space
    // is refused, as nothing is trimmed here.
    return static_cast<Number>(Read<std::make_unsigned_t<Number>>(text.ToUtf8(), text, 16));
}

template <typename Number>
Text BoxedInteger<Number>::ToText(Number value) {
    return Write(value);
}

template <typename Number>
Text BoxedInteger<Number>::ToSignedText(Number value) {
    std::u16string units(ToText(value).View());
    const size_t firstDigit = value < 0 ? 1 : 0;
    // Works from the right, so an inserted comma doesn't shift the places still to come: 1234567
    // gets commas at 4 and then at 1. The minus doesn't count as a digit, so -123 gets none.
    for (size_t group = units.size(); group > firstDigit + 3;) units.insert(group -= 3, 1, u',');
    return Text(units);
}

// The member bodies are in this source, so a number type must be listed here before other sources
// can link to them.
template class BoxedInteger<int8_t>;
template class BoxedInteger<int16_t>;
template class BoxedInteger<int32_t>;
template class BoxedInteger<int64_t>;

Text BoxedInt::ToBinaryText(int32_t value) {
    // Unsigned, so that a negative number shows its bits instead of a minus: -1 gives 32 ones.
    return Write(static_cast<uint32_t>(value), 2);
}

Text BoxedInt::ToOctalText(int32_t value) {
    return Write(static_cast<uint32_t>(value), 8);
}

Text BoxedInt::ToHexText(int32_t value) {
    return Write(static_cast<uint32_t>(value), 16);
}

template <typename Number>
Number BoxedReal<Number>::Parse(const Text& text) {
    const std::string trimmed = Trimmed(text);
    std::string_view rest = trimmed;
    const auto isSign = [](char letter) { return letter == '-' || letter == '+'; };
    char sign = '+';
    if (!rest.empty() && isSign(rest.front())) {
        sign = rest.front();
        rest.remove_prefix(1);
    } else if (!rest.empty() && isSign(rest.back())) {
        // Only one sign is taken off. In "-5-" the second one stays and is refused below as no
        // digit.
        sign = rest.back();
        rest.remove_suffix(1);
    }

    std::string digits;
    bool fraction = false;
    for (const char letter : rest) {
        // Commas are dropped after the first digit and before the point, without checking the
        // groups: "1,234.5-" leaves "1234.5" and becomes -1234.5.
        if (letter == ',' && !fraction && !digits.empty()) continue;
        if (!IsDigit(letter) && (letter != '.' || fraction)) ThrowNotANumber(text);
        if (letter == '.') fraction = true;
        digits += letter;
    }
    const Number value = Read<Number>(digits, text, std::chars_format::fixed);
    return sign == '-' ? -value : value;
}

template <typename Number>
Text BoxedReal<Number>::ToText(Number value) {
    // Fixed notation, since `Parse` accepts no exponent.
    return Write(value, std::chars_format::fixed);
}

template class BoxedReal<float>;
template class BoxedReal<double>;

bool BoxedChar::IsDigit(char16_t unit) {
    // The pattern is built once, and only units beyond ASCII need it.
    static const Pattern digits(u"\\p{Nd}");
    return unit < 0x80 ? unit >= u'0' && unit <= u'9' : IsOf(digits, unit);
}

bool BoxedChar::IsLowerCase(char16_t unit) {
    static const Pattern letters(u"\\p{Ll}");
    return unit < 0x80 ? unit >= u'a' && unit <= u'z' : IsOf(letters, unit);
}

bool BoxedChar::IsUpperCase(char16_t unit) {
    static const Pattern letters(u"\\p{Lu}");
    return unit < 0x80 ? unit >= u'A' && unit <= u'Z' : IsOf(letters, unit);
}

char16_t BoxedChar::ToLowerCase(char16_t unit) {
    return static_cast<char16_t>(towlower_l(unit, UnicodeLetters()));
}

char16_t BoxedChar::ToUpperCase(char16_t unit) {
    // One unit goes in and one comes out, so a letter such as "ß" can't become "SS".
    return static_cast<char16_t>(towupper_l(unit, UnicodeLetters()));
}

}  // namespace vorel
