/*
 * Splits a line at its separator and hands out the tokens one by one, turned into the type asked
 * for. All reads go through `NextToken`, which moves the cursor and raises the error at the end of
 * the line. Lists and rows share `NextElements` and `NextElement`, which call each other once for
 * each level of nesting.
 */
#include "game/data/tables/TokenReader.h"

#include <concepts>
#include <string>

#include "game/data/tables/Vocabulary.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"

namespace game {

using vorel::Text;

TokenReader::TokenReader(const Text& line, const Text& separator) {
    Reset(line, separator);
}

// The tokens are views into the member `line`, so the old ones go first and the text is stored
// before it is split.
void TokenReader::Reset(const Text& text, const Text& separator) {
    Clear();
    line = text;
    std::u16string_view rest = line.ViewOrEmpty();
    const std::u16string_view mark = separator.ViewOrEmpty();
    // An empty separator would be found at once every time and the loop would never end, so the
    // whole line becomes one token.
    while (!mark.empty()) {
        const size_t end = rest.find(mark);
        if (end == rest.npos) break;
        tokens.push_back(rest.substr(0, end));
        rest.remove_prefix(end + mark.size());
    }
    // What follows the last separator is a token even when empty: an empty line gives one token,
    // not none.
    tokens.push_back(rest);
}

void TokenReader::Clear() {
    tokens.clear();
    cursor = 0;
}

std::u16string_view TokenReader::NextToken() {
    if (cursor >= tokens.size())
        throw vorel::IndexError("the line ends after " + std::to_string(tokens.size()) + " values");
    return tokens[cursor++];
}

TokenReader& TokenReader::Skip() {
    NextToken();
    return *this;
}

Text TokenReader::NextString() {
    return Text(NextToken());
}

int32_t TokenReader::NextInt() {
    return vorel::BoxedInt::Parse(NextString());
}

int16_t TokenReader::NextShort() {
    return vorel::BoxedShort::Parse(NextString());
}

int64_t TokenReader::NextLong() {
    return vorel::BoxedLong::Parse(NextString());
}

uint8_t TokenReader::NextByte() {
    // 300 becomes 44 and -1 becomes 255.
    return static_cast<uint8_t>(NextInt());
}

bool TokenReader::NextBool() {
    return NextByte() == 0;
}

LevelRange TokenReader::NextRange() {
    // Braces evaluate from left to right, so the first token is surely `first`. Arguments in round
    // brackets wouldn't promise that.
    return {NextInt(), NextInt()};
}

LevelRange TokenReader::NextLongRange() {
    return {static_cast<int32_t>(NextLong()), static_cast<int32_t>(NextLong())};
}

// Chooses the read by the type of the element; bytes come before the other integers because they
// are integers too. A row reads its own count first, so the tokens 2, 2, 5, 6, 1, 7 give
// `NextIntArray2` the rows {5, 6} and {7}.
template <typename T>
T TokenReader::NextElement() {
    if constexpr (std::same_as<T, uint8_t>) {
        return NextByte();
    } else if constexpr (std::same_as<T, Text>) {
        return NextString();
    } else if constexpr (std::integral<T>) {
        return vorel::BoxedInteger<T>::Parse(NextString());
    } else {
        const int32_t count = NextInt();
        if (count < 0) throw vorel::FormatError("a row can't have " + std::to_string(count) + " values");
        return NextElements<T>(count);
    }
}

template <typename List>
List TokenReader::NextElements(int32_t count) {
    List list;  // grows with the tokens, whatever the count says
    for (int32_t i = 0; i < count; ++i) list.push_back(NextElement<typename List::value_type>());
    return list;
}

std::vector<uint8_t> TokenReader::NextByteArray() {
    return NextElements<std::vector<uint8_t>>(NextInt());
}

std::vector<int32_t> TokenReader::NextIntArray() {
    return NextElements<std::vector<int32_t>>(NextInt());
}

std::vector<int16_t> TokenReader::NextShortArray() {
    return NextElements<std::vector<int16_t>>(NextInt());
}

std::vector<Text> TokenReader::NextStringArray() {
    return NextElements<std::vector<Text>>(NextInt());
}

TokenReader::Rows<int32_t> TokenReader::NextIntArray2() {
    return NextElements<Rows<int32_t>>(NextInt());
}

TokenReader::Rows<int16_t> TokenReader::NextShortArray2() {
    return NextElements<Rows<int16_t>>(NextInt());
}

TokenReader::Rows<int64_t> TokenReader::NextLongArray2() {
    return NextElements<Rows<int64_t>>(NextInt());
}

std::vector<TokenReader::Rows<int32_t>> TokenReader::NextIntArray3() {
    return NextElements<std::vector<Rows<int32_t>>>(NextInt());
}

void TokenReader::ExpectCount(size_t count) {
    const int32_t stored = NextInt();
    // A negative count turns into a huge `size_t` here and so fails the comparison as well.
    if (static_cast<size_t>(stored) == count) return;
    // The cursor has already passed the count, so it gives the count's place in the line, counted
    // from 1.
    throw vorel::FormatError("the list at value " + std::to_string(cursor) + " must have " +
                             std::to_string(count) + " elements, not " + std::to_string(stored));
}

void TokenReader::ReadList(LevelRange& range) {
    ExpectCount(2);
    range = NextRange();
}

}  // namespace game
