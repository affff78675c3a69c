/*
 * Changes and compares letter case through one shared locale, so that the user's settings don't
 * alter a result, and adds a prefix test and a UTF-8 copy.
 */
#include "library/foundation/StringUtil.h"

#include <locale.h>
#include <wctype.h>

#include <algorithm>
#include <span>
#include <string>
#include <string_view>

namespace vorel {
namespace {

/// Unicode's own letters, whatever the user has chosen.
locale_t UnicodeLetters() {
    // Made once: if that fails, the null stays and every later call throws too.
    static const locale_t letters = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    if (!letters) throw Error("the system's locale C.UTF-8 is missing");
    return letters;
}

// Works unit by unit, so the length never changes, and letters that take a surrogate pair keep
// their case.
template <typename Map>
Text MapUnits(const Text& text, Map map) {
    std::u16string units(text.View());
    std::transform(
        units.begin(), units.end(), units.begin(), [letters = UnicodeLetters(), map](char16_t unit) {
            return static_cast<char16_t>(map(unit, letters));
        });
    return Text(units);
}

}  // namespace

Text StringUtil::ToLowerCase(const Text& text) {
    return MapUnits(text, towlower_l);
}

Text StringUtil::ToUpperCase(const Text& text) {
    return MapUnits(text, towupper_l);
}

bool StringUtil::EqualsIgnoreCase(const Text& a, const Text& b) {
    if (a.IsNull() || b.IsNull()) return a.IsNull() && b.IsNull();
    return ToUpperCase(a) == ToUpperCase(b);
}

bool StringUtil::StartsWithAt(const Text& text, const Text& prefix, int32_t offset) {
    const std::u16string_view units = text.View();
    if (offset < 0) throw IndexError("text: offset " + std::to_string(offset));
    // An offset past the end is cut back to it, as `substr` would throw: "abc" at 5 leaves an
    // empty rest, which only an empty prefix matches.
    return units.substr(std::min(static_cast<size_t>(offset), units.size())).starts_with(prefix.View());
}

Bytes StringUtil::ToUtf8Bytes(const Text& text) {
    const std::string utf8 = text.ToUtf8();
    return Bytes::Of(std::span(reinterpret_cast<const uint8_t*>(utf8.data()), utf8.size()));
}

}  // namespace vorel
