#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "game/data/tables/EnumArray.h"
#include "library/foundation/text/Text.h"

namespace game {

struct LevelRange;

/// Hands out the tokens of one line in their order. Reading past the last raises an `IndexError`, a token
/// that is no number of its type a `FormatError`.
class TokenReader {
public:
    template <typename T>
    using Rows = std::vector<std::vector<T>>;

    /// Empty tokens count, and nothing is trimmed.
    explicit TokenReader(const vorel::Text& line, const vorel::Text& separator = u"\t");

    void Reset(const vorel::Text& text, const vorel::Text& separator);
    void Clear();

    TokenReader& Skip();
    vorel::Text NextString();
    int32_t NextInt();
    int64_t NextLong();
    uint8_t NextByte();  // the low 8 bits
    bool NextBool();     // stored inverted: 0 is true
    template <typename Enum>
    Enum NextEnum() {
        return static_cast<Enum>(NextInt());
    }
    LevelRange NextRange();      // two tokens
    LevelRange NextLongRange();  // two tokens, of which the low 32 bits count

    // A count and the elements; rows within rows likewise. An outermost count below 0 gives no elements.
    std::vector<uint8_t> NextByteArray();
    std::vector<int32_t> NextIntArray();
    std::vector<int16_t> NextShortArray();
    std::vector<vorel::Text> NextStringArray();
    Rows<int32_t> NextIntArray2();
    std::vector<Rows<int32_t>> NextIntArray3();

    // Lists of a fixed length: any other count raises a `FormatError`
    void ExpectCount(size_t count);
    void ReadList(LevelRange& range);
    template <typename Enum, typename T, size_t Size>
    void ReadList(EnumArray<Enum, T, Size>& list) {
        ExpectCount(Size);
        for (T& element : list) ReadList(element);
    }

    // Nothing asks for these now

    int16_t NextShort();

    // A count and the elements
    Rows<int16_t> NextShortArray2();
    Rows<int64_t> NextLongArray2();

private:
    void ReadList(int32_t& element) { element = NextInt(); }
    std::u16string_view NextToken();
    template <typename List>
    List NextElements(int32_t count);
    template <typename T>
    T NextElement();

    vorel::Text line;
    std::vector<std::u16string_view> tokens;  // inside `line`
    size_t cursor = 0;
};

}  // namespace game
