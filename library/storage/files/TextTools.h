#pragma once

#include <concepts>
#include <cstdint>
#include <ranges>
#include <string>
#include <string_view>
#include <vector>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/StringCodec.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/BoxedPrimitives.h"

namespace vorel {

class InputStream;
class ResourcePack;

/// What `TextTools::Split` does with the parts.
struct SplitOptions {
    bool trim = false;         // without spaces and control characters at both ends
    bool removeEmpty = false;  // after trimming
    bool escapes = false;      // "\," is no separator; each part is unescaped
};

enum class PadSide { Left, Right };

/// The everyday helpers for texts: splitting, joining, filling, padding, and decoding bytes of unknown
/// charset.
class TextTools {
public:
    /// A null or empty text has no parts; an empty separator leaves the text whole.
    static Array<Text> Split(const Text& text, const Text& separator, SplitOptions options);
    static Array<Text> SplitText(const Text& text, const Text& separator);
    static Array<Text> SplitWithFlag(const Text& text, const Text& separator, bool removeEmpty);
    /// Parts that are empty are left out; others that are no number raise a `FormatError`.
    static Array<int32_t> SplitInts(const Text& text, const Text& separator);
    static Array<Text> ReadLinesFromStream(InputStream& stream, bool removeEmpty);
    /// The lines of a packed text; null when there is no such entry.
    static Array<Text> ReadLines(const ResourcePack& pack, const Text& entryName);
    static Array<Text> ReadPackLines(const ResourcePack& pack, const Text& entryName, bool removeEmpty);

    /// As `Text::Replace`, but a null or empty argument leaves the text as it is.
    static Text ReplaceAll(const Text& text, const Text& search, const Text& replacement);
    /// Null values leave no text, but their separator once the result has begun.
    static Text Join(const Text& separator, const Array<Text>& values);
    /// Joins numbers, flags, and values with a text of their own. Lists of them count element by element.
    template <typename... Values>
    static Text Join(const Text& separator, const Values&... values) {
        std::vector<Text> texts;
        (AddTexts(texts, values), ...);
        return Join(separator, Array<Text>::Of(texts));
    }

    /// Widths count the bytes that the text takes in UTF-8.
    static Text Pad(const Text& text, int32_t width, char16_t filler, PadSide side);
    static Text PadLeft(const Text& text, int32_t width, char16_t filler);
    static Text PadLeftSpaces(const Text& text, int32_t width);
    static Text PadNumber(int64_t number, int32_t width, char16_t filler, PadSide side);
    static Text PadNumberLeft(int64_t number, int32_t width, char16_t filler);
    static Text PadNumberLeftSpaces(int64_t number, int32_t width);

    /// The charset that the bytes seem to be written in, as `StringCodec` knows it; null when there is none.
    static Text DetectEncoding(const Bytes& bytes);
    /// Decodes with the charset that `DetectEncoding` finds, else as UTF-8.
    static Text DecodeText(const Bytes& bytes);

    // Nothing asks for these now

    /// The lines of the rest of the stream, which ends closed. Carriage returns stay.
    static Array<Text> ReadStreamLines(InputStream& stream);
    /// Resolves "\\", "\t" and "\n", and drops every other backslash with what follows it.
    static Text Unescape(const Text& text);
    /// Printable ASCII in the wide forms that stand among Japanese letters; spaces stay.
    static Text ToFullWidth(const Text& text);

private:
    template <typename Value>
    static void AddTexts(std::vector<Text>& texts, const Value& value);
};

template <typename Value>
void TextTools::AddTexts(std::vector<Text>& texts, const Value& value) {
    if constexpr (std::same_as<Value, Text> || std::same_as<Value, std::nullptr_t>) {
        texts.emplace_back(value);  // null stays null
    } else if constexpr (std::ranges::range<const Value> &&
                         !std::convertible_to<const Value&, std::u16string_view>) {
        for (const auto& element : value) AddTexts(texts, element);
    } else {
        texts.push_back(StringCodec::ObjectToText(value));
    }
}

}  // namespace vorel
