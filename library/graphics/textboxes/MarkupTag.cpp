/*
 * Reads a single tag from the start of a text: finds its end, matches its opener, splits the value
 * into numbers and refuses values that don't suit the kind. The caller moves through the text and
 * asks at each '<'; when nothing comes back, that '<' is an ordinary letter. The tag's value is a
 * view into the caller's text, which must outlive it.
 */
#include "library/graphics/textboxes/MarkupTag.h"

#include <algorithm>
#include <charconv>
#include <iterator>

namespace vorel {
namespace {

using Kind = MarkupTag::Kind;

constexpr std::u16string_view Moving = u"anim";  // as the time of an animation
constexpr int32_t MaxFontSize = 200;

// The tags. Those with '=' take a value.
constexpr struct {
    // No opener begins with another, so their order doesn't matter. Those without '=' contain the
    // '>' and so match only as a whole.
    std::u16string_view opener;
    Kind kind;
} Tags[] = {
    {u"<c=", Kind::Color},
    {u"</c>", Kind::EndColor},
    {u"<s=", Kind::Size},
    {u"</s>", Kind::EndSize},
    {u"<f=", Kind::Style},
    {u"</f>", Kind::EndStyle},
    {u"<b=", Kind::Blink},
    {u"</b>", Kind::EndBlink},
    {u"<a=", Kind::Align},
    {u"<i=", Kind::Animation},
    {u"<o=", Kind::Outline},
    {u"</o>", Kind::EndOutline},
    {u"<k=", Kind::Icon},
    {u"<br>", Kind::LineBreak},
};

// The whole text must be the number: "", "12x", "+5" and what doesn't fit into 32 bits give
// nothing.
std::optional<int32_t> ReadNumber(std::u16string_view text, int base = 10) {
    char digits[MarkupTag::MaxDistance];
    const size_t count = std::min(text.size(), std::size(digits));
    // A plain cast would keep the low byte and turn U+0131 into the digit '1'. No number contains
    // '?', so the reading fails instead.
    std::transform(text.begin(), text.begin() + count, digits, [](char16_t unit) {
        return unit < 0x80 ? static_cast<char>(unit) : '?';
    });
    int32_t number = 0;
    const auto [end, error] = std::from_chars(digits, digits + count, number, base);
    if (error != std::errc() || end != digits + count) return std::nullopt;
    return number;
}

/// False when one that must be a number is none.
bool ReadNumbers(MarkupTag& tag) {
    bool allRead = true;
    std::u16string_view rest = tag.value;
    for (size_t i = 0; i < tag.numbers.size(); ++i) {
        const size_t comma = rest.find(u',');
        const std::u16string_view part = rest.substr(0, comma);
        const bool isTime = tag.kind == Kind::Animation && i == 1;
        // For "star,anim,,4" the numbers are nothing, -1, nothing, 4 and nothing. What is nothing
        // falls back to the registered value later; parts after the fifth are ignored.
        tag.numbers[i] = isTime && part == Moving ? -1 : ReadNumber(part);

        const bool isName = tag.kind == Kind::Animation && i == 0;
        if (!isName && !part.empty() && !tag.numbers[i]) allRead = false;
        if (comma == rest.npos) break;
        rest.remove_prefix(comma + 1);
    }
    return allRead;
}

bool MakesSense(MarkupTag& tag) {
    // Must come before the switch for every kind, since this is what fills the numbers that
    // `Number` reads.
    const bool allNumbers = ReadNumbers(tag);
    switch (tag.kind) {
        case Kind::Size:
            return tag.Number() >= 0 && tag.Number() <= MaxFontSize;
        case Kind::Style:
            return tag.Number() >= 0 && tag.Number() <= 2;
        case Kind::Animation:
            return allNumbers;
        case Kind::Icon:
            return allNumbers && tag.numbers[0];
        default:
            return true;
    }
}

}  // namespace

std::optional<MarkupTag> MarkupTag::ReadAtStart(std::u16string_view text) {
    // Without a '>' in reach, `find` gives `npos`, and adding 1 wraps to 0: `whole` is empty and
    // matches no opener. In "<c=ff0000>" the '>' is at 9, so the length is 10 and the value gets
    // 10 - 3 - 1 = 6 letters.
    const std::u16string_view whole = text.substr(0, text.substr(0, MaxDistance + 1).find(u'>') + 1);
    for (const auto& [opener, kind] : Tags) {
        if (!whole.starts_with(opener)) continue;
        MarkupTag tag = {.kind = kind, .length = whole.size(), .value = {}, .numbers = {}};
        if (opener.back() == u'=') tag.value = whole.substr(opener.size(), whole.size() - opener.size() - 1);
        if (!MakesSense(tag)) return std::nullopt;
        return tag;
    }
    return std::nullopt;
}

ColorArgb MarkupTag::Color() const {
    if (value.find(u',') != value.npos) return {Number(0), Number(1), Number(2)};
    constexpr size_t Digits = 6;  // an opacity before them doesn't count
    // Takes the last six digits: "80ff0000" is read as "ff0000". Fewer count from the blue end, so
    // "ff" is pure blue, and what is no number becomes black.
    const int32_t rgb =
        ReadNumber(value.substr(value.size() - std::min(value.size(), Digits)), 16).value_or(0);
    return {rgb >> 16 & 0xFF, rgb >> 8 & 0xFF, rgb & 0xFF};
}

}  // namespace vorel
