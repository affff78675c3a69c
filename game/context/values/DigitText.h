#pragma once

#include <array>
#include <cstdint>
#include <string_view>

namespace game {

/// A number between two signs, for the digit fonts. Unlike a `vorel::Text` it costs no allocation, and the
/// play screen shows hundreds in every frame.
class DigitText {
public:
    /// One sign each at most.
    DigitText(std::u16string_view prefix, int64_t value, std::u16string_view suffix = {});
    /// With a comma before every three digits.
    static DigitText Grouped(int64_t value, std::u16string_view suffix = {});
    static DigitText TimeOfDay(int hour, int minute);

    std::u16string_view View() const { return {letters.data(), length}; }

private:
    static constexpr size_t MostLetters = 28;  // 19 digits, 6 commas, the minus and two signs

    DigitText() = default;
    void AppendSign(std::u16string_view sign);
    void AppendNumber(int64_t value, std::u16string_view separator = {});

    std::array<char16_t, MostLetters> letters = {};
    size_t length = 0;
};

}  // namespace game
