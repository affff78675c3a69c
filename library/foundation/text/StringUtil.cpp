/*
 * Changes letter case, compares texts and encodes them to bytes. Both case conversions go through
 * MapUnits, which maps one UTF-16 unit to one, so a result keeps its length. GetBytes resolves the
 * charset name first, hands UTF-8 to ToUtf8Bytes, and runs other charsets through a
 * CharsetConverter.
 */
#include "library/foundation/text/StringUtil.h"

#include <algorithm>
#include <span>
#include <string>
#include <string_view>

#include "library/foundation/text/CharsetConverter.h"
#include "library/foundation/values/BoxedPrimitives.h"

namespace vorel {
namespace {

Text MapUnits(const Text& text, char16_t (*map)(char16_t)) {
    std::u16string units(text.View());
    std::ranges::transform(units, units.begin(), map);
    return Text(units);
}

}  // namespace

Text StringUtil::ToLowerCase(const Text& text) {
    return MapUnits(text, BoxedChar::ToLowerCase);
}

Text StringUtil::ToUpperCase(const Text& text) {
    return MapUnits(text, BoxedChar::ToUpperCase);
}

bool StringUtil::EqualsIgnoreCase(const Text& a, const Text& b) {
    // Both nulls are settled here because View raises NullError for a null text.
    if (a.IsNull() || b.IsNull()) return a.IsNull() && b.IsNull();
    return std::ranges::equal(a.View(), b.View(), {}, BoxedChar::ToUpperCase, BoxedChar::ToUpperCase);
}

bool StringUtil::StartsWithAt(const Text& text, const Text& prefix, int32_t offset) {
    const std::u16string_view units = text.View();
    if (offset < 0) throw IndexError("text: offset " + std::to_string(offset));
    // An offset past the end is cut to the length, since substr would throw there. With 5 units
    // and offset 9 the remainder is empty, so just an empty prefix matches.
    return units.substr(std::min(static_cast<size_t>(offset), units.size())).starts_with(prefix.View());
}

Bytes StringUtil::ToUtf8Bytes(const Text& text) {
    const std::string utf8 = text.ToUtf8();
    return Bytes::Of(std::span(reinterpret_cast<const uint8_t*>(utf8.data()), utf8.size()));
}

Bytes StringUtil::GetBytes(const Text& text, const Text& charset) {
    const std::string encoding = CharsetConverter::EncodingName(charset);
    if (encoding == "UTF-8") return ToUtf8Bytes(text);

    std::string bytes;
    const std::u16string_view units = text.View();
    std::string_view input(reinterpret_cast<const char*>(units.data()), units.size() * 2);
    const std::string target = encoding == "UTF-16" ? CharsetConverter::Units : encoding;  // without a mark
    CharsetConverter converter(CharsetConverter::Units, target);
    converter.Convert(input, bytes);
    // Input still left here begins at a unit the converter could not take. A "?" goes in for it,
    // the unit's two bytes are skipped, and conversion resumes behind it.
    while (!input.empty()) {
        std::string_view replacement("?\0", 2);
        converter.Convert(replacement, bytes);
        input.remove_prefix(2);
        converter.Convert(input, bytes);
    }
    // Finish comes after the last Convert, so that what it adds stands at the end of the bytes.
    converter.Finish(bytes);
    return Bytes::Of(std::span(reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()));
}

}  // namespace vorel
