/*
 * Stores, converts, searches and joins immutable UTF-16 texts. A text built at run time points
 * into one reference-counted block, while a literal has no owner and is not counted. Copies share
 * the block, so Substring, Trim, Replace and joining can return an existing text when nothing
 * changes. FromUtf8 takes characters off the bytes through DecodeHead, and ToUtf8 writes them
 * through AppendUtf8. Methods that read units go through View, which raises NullError for a null
 * text.
 */
#include "library/foundation/text/Text.h"

#include <algorithm>
#include <limits>
#include <new>

#include "engine/program/Utf16.h"
#include "library/foundation/values/Error.h"

namespace vorel {

/// The counted head of a text's own units, which follow it in the same piece of memory.
struct Text::Buffer {
    // Starts at 1 for the text that creates the block, which therefore doesn't call Retain.
    std::atomic<int32_t> references{1};

    static Buffer* Create(size_t length) {
        // Lengths and indexes are int32_t, so a longer text could not be measured or addressed.
        if (length > static_cast<size_t>(std::numeric_limits<int32_t>::max()))
            throw IndexError("text: longer than 2,147,483,647 units");
        // One allocation holds the head and the units, so Release must destroy the head by hand
        // and free the block with the matching operator delete.
        return new (::operator new(sizeof(Buffer) + length * sizeof(char16_t))) Buffer();
    }
    char16_t* Units() { return reinterpret_cast<char16_t*>(this + 1); }
};

namespace {

// White space as texts in all languages have it, the wide space of Japanese included.
bool IsSpace(char16_t unit) {
    return (unit >= 0x09 && unit <= 0x0D) || unit == 0x20 || unit == 0x85 || unit == 0xA0 || unit == 0x1680 ||
           (unit >= 0x2000 && unit <= 0x200A) || unit == 0x2028 || unit == 0x2029 || unit == 0x202F ||
           unit == 0x205F || unit == 0x3000;
}

void AppendUtf8(std::string& out, char32_t code) {
    if (code < 0x80) {
        out += static_cast<char>(code);
    } else if (code < 0x800) {
        out += static_cast<char>(0xC0 | (code >> 6));
        out += static_cast<char>(0x80 | (code & 0x3F));
    } else if (code < 0x10000) {
        // The upper four bits go into the lead byte and six into each byte after it: U+3042
        // becomes E3 81 82.
        out += static_cast<char>(0xE0 | (code >> 12));
        out += static_cast<char>(0x80 | ((code >> 6) & 0x3F));
        out += static_cast<char>(0x80 | (code & 0x3F));
    } else {
        out += static_cast<char>(0xF0 | (code >> 18));
        out += static_cast<char>(0x80 | ((code >> 12) & 0x3F));
        out += static_cast<char>(0x80 | ((code >> 6) & 0x3F));
        out += static_cast<char>(0x80 | (code & 0x3F));
    }
}

struct Decoded {
    char32_t code;
    size_t bytes;
};

// The character at the head of `bytes`. What is malformed gives U+FFFD and takes its longest valid beginning.
Decoded DecodeHead(std::string_view bytes) {
    constexpr char32_t Replacement = 0xFFFD;
    const auto lead = static_cast<uint8_t>(bytes[0]);
    if (lead < 0x80) return {lead, 1};
    // 80 to BF can't begin a character, C0 and C1 would begin needlessly long forms, and leads
    // above F4 lie beyond U+10FFFF.
    if (lead < 0xC2 || lead > 0xF4) return {Replacement, 1};

    const size_t needed = lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : 4;
    // Keeps the payload bits of the lead byte: the mask is 1F, 0F or 07 for two, three or four
    // bytes.
    char32_t code = lead & (0x7F >> needed);
    for (size_t i = 1; i < needed; ++i) {
        if (i == bytes.size()) return {Replacement, i};
        const auto next = static_cast<uint8_t>(bytes[i]);
        // The second byte rules out longer forms than needed, surrogates, and codes beyond U+10FFFF.
        const uint8_t low = i > 1 ? 0x80 : lead == 0xE0 ? 0xA0 : lead == 0xF0 ? 0x90 : 0x80;
        const uint8_t high = i > 1 ? 0xBF : lead == 0xED ? 0x9F : lead == 0xF4 ? 0x8F : 0xBF;
        // The offending byte is not consumed, as it may begin a character itself. E3 81 41 gives
        // one U+FFFD for the first two bytes, then "A".
        if (next < low || next > high) return {Replacement, i};
        code = (code << 6) | (next & 0x3F);
    }
    return {code, needed};
}

}  // namespace

// Even an empty view gets a block, so units is not null and the result is an empty text, not a
// null one.
Text::Text(std::u16string_view view) : owner(Buffer::Create(view.size())) {
    std::copy(view.begin(), view.end(), owner->Units());
    units = owner->Units();
    length = static_cast<int32_t>(view.size());
}

Text Text::FromUtf8(std::string_view bytes) {
    std::u16string units;
    // Enough for the worst case: a byte gives at most one unit, and four bytes give two.
    units.reserve(bytes.size());
    while (!bytes.empty()) {
        const Decoded head = DecodeHead(bytes);
        if (head.code < 0x10000) {
            units += static_cast<char16_t>(head.code);
        } else {
            // D7C0 is D800 less 40, the part that 10000 adds after the shift. U+1F600 gives D7C0 +
            // 7D = D83D, then DC00 | 200 = DE00.
            units += static_cast<char16_t>(0xD7C0 + (head.code >> 10));
            units += static_cast<char16_t>(0xDC00 | (head.code & 0x3FF));
        }
        bytes.remove_prefix(head.bytes);
    }
    return Text(units);
}

std::string Text::ToUtf8() const {
    const std::u16string_view view = View();
    std::string result;
    result.reserve(view.size());
    // The loop has no step of its own: TakeCharacter moves i past the unit or surrogate pair it
    // read.
    for (size_t i = 0; i < view.size();) AppendUtf8(result, engine::TakeCharacter(view, i));
    return result;
}

char16_t Text::operator[](int32_t index) const {
    const std::u16string_view view = View();
    if (index < 0 || index >= length)
        throw IndexError("text: index " + std::to_string(index) + " of length " + std::to_string(length));
    return view[static_cast<size_t>(index)];
}

Text Text::Substring(int32_t begin, int32_t end) const {
    const std::u16string_view view = View();
    // Together the three tests also keep begin within the length. Begin equal to end is allowed
    // and gives an empty text.
    if (begin < 0 || end < begin || end > length)
        throw IndexError("text: units " + std::to_string(begin) + " to " + std::to_string(end) +
                         " of length " + std::to_string(length));
    if (begin == 0 && end == length) return *this;
    return Text(view.substr(static_cast<size_t>(begin), static_cast<size_t>(end - begin)));
}

int32_t Text::IndexOf(const Text& part, int32_t start) const {
    // A failed find returns npos, which becomes -1 in the cast. A negative start counts as 0, and
    // one past the end finds nothing.
    return static_cast<int32_t>(View().find(part.View(), static_cast<size_t>(std::max(start, 0))));
}

int32_t Text::IndexOf(char16_t unit, int32_t start) const {
    return static_cast<int32_t>(View().find(unit, static_cast<size_t>(std::max(start, 0))));
}

int32_t Text::LastIndexOf(const Text& part) const {
    return static_cast<int32_t>(View().rfind(part.View()));
}

int32_t Text::LastIndexOf(char16_t unit, int32_t start) const {
    const std::u16string_view view = View();
    // Without this test a negative start would turn into a huge size_t and search the whole text.
    return start < 0 ? -1 : static_cast<int32_t>(view.rfind(unit, static_cast<size_t>(start)));
}

Text Text::Replace(const Text& from, const Text& to) const {
    const std::u16string_view view = View(), search = from.View();
    // An empty search text would match at the same place forever, and the loop below would not
    // end.
    if (search.empty()) throw FormatError("text: nothing to replace");

    size_t found = view.find(search);
    if (found == view.npos) return *this;

    std::u16string result;
    size_t copied = 0;
    // The search goes on in the source behind the last match, so inserted text is not searched
    // again. Replacing "aa" by "b" in "aaa" gives "ba".
    for (; found != view.npos; found = view.find(search, copied)) {
        result += view.substr(copied, found - copied);
        result += to.ViewOrEmpty();
        copied = found + search.size();
    }
    result += view.substr(copied);
    return Text(result);
}

Text Text::Trim() const {
    const std::u16string_view view = View();
    int32_t begin = 0, end = length;
    while (begin < end && IsSpace(view[static_cast<size_t>(begin)])) ++begin;
    while (end > begin && IsSpace(view[static_cast<size_t>(end - 1)])) --end;
    return Substring(begin, end);
}

Text operator+(const Text& left, const Text& right) {
    // A side is returned as it is, sharing its block, when the other adds nothing. Null joined
    // with null passes both tests and gives an empty text, not null.
    if (right.IsNullOrEmpty() && !left.IsNull()) return left;
    if (left.IsNullOrEmpty() && !right.IsNull()) return right;
    std::u16string joined;
    joined.reserve(left.ViewOrEmpty().size() + right.ViewOrEmpty().size());
    joined += left.ViewOrEmpty();
    joined += right.ViewOrEmpty();
    return Text(joined);
}

std::ostream& operator<<(std::ostream& out, const Text& text) {
    return out << (text.IsNull() ? "null" : text.ToUtf8());
}

void Text::Retain() const {
    // Relaxed order is enough: the text being copied already holds a reference, so the block can't
    // be freed meanwhile.
    owner->references.fetch_add(1, std::memory_order_relaxed);
}

void Text::Release() {
    // fetch_sub returns the count before the subtraction, so 1 marks the last owner. The
    // acquire-release order makes other threads' use of the block finish before it is freed.
    if (owner->references.fetch_sub(1, std::memory_order_acq_rel) != 1) return;
    owner->~Buffer();
    ::operator delete(owner);
}

void Text::ThrowNull() {
    throw NullError("text: none where one is needed");
}

}  // namespace vorel
