#include "game/context/values/DigitText.h"

#include <charconv>

namespace game {

DigitText::DigitText(std::u16string_view prefix, int64_t value, std::u16string_view suffix) {
    AppendSign(prefix);
    AppendNumber(value);
    AppendSign(suffix);
}

DigitText DigitText::Grouped(int64_t value, std::u16string_view suffix) {
    DigitText text;
    text.AppendNumber(value, u",");
    text.AppendSign(suffix);
    return text;
}

DigitText DigitText::TimeOfDay(int hour, int minute) {
    DigitText text({}, hour, u":");
    if (minute < 10) text.AppendSign(u"0");
    text.AppendNumber(minute);
    return text;
}

void DigitText::AppendSign(std::u16string_view sign) {
    if (!sign.empty()) letters.at(length++) = sign.front();
}

void DigitText::AppendNumber(int64_t value, std::u16string_view separator) {
    std::array<char, MostLetters> digits;
    const char* const end = std::to_chars(digits.begin(), digits.end(), value).ptr;
    for (const char* digit = digits.data(); digit != end; ++digit) {
        letters.at(length++) = static_cast<char16_t>(*digit);
        const auto following = end - digit - 1;
        if (*digit != '-' && following > 0 && following % 3 == 0) AppendSign(separator);
    }
}

}  // namespace game
