/*
 * Builds and searches tables whose rows lie in slots by the length of their key, so that a search
 * compares only keys of equal length. FromPairs takes rows nearly as they are, while Extend brings
 * their markup into one form and adds them again under other spellings of the key. Both change
 * copies of the given rows, and the finished index is handed out as const.
 */
#include "library/text/translation/LengthIndex.h"

#include <algorithm>
#include <string>

#include "library/foundation/text/Pattern.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/text/translation/TextMarkup.h"

namespace vorel {

namespace {

TextRow WithKey(const TextRow& row, const Text& key) {
    // Without the copy the row already in the index would get the new key.
    const TextRow copy = row.Copy();
    copy[0] = key;
    return copy;
}

/// "<c=255,0,0>" as "<c=ff0000>".
Text WithHexColors(const Text& key) {
    static const Pattern decimal(u"<c=\\s*(\\d{1,3})\\s*,\\s*(\\d{1,3})\\s*,\\s*(\\d{1,3})\\s*>");
    return decimal.ReplaceEach(key, [](const PatternMatch& match) {
        static constexpr std::u16string_view Digits = u"0123456789abcdef";
        std::u16string hex;
        for (const std::u16string_view group : match.groups) {
            const auto part = static_cast<size_t>(BoxedInt::Parse(Text(group)));
            // A part such as 300 is no colour value, so the whole tag stays as it is.
            if (part > 255) return Text(match.whole);
            // 171 is 10 * 16 + 11 and gives "ab".
            hex += {Digits[part / 16], Digits[part % 16]};
        }
        return TextMarkup::ColorOpener + Text(hex) + u">";
    });
}

/// "<c=ff0000>" as "<c=255,0,0>".
Text WithDecimalColors(const Text& key) {
    // Matches lower case alone, so LowerColors has to come first.
    static const Pattern hex(u"<c=([0-9a-f]{2})([0-9a-f]{2})([0-9a-f]{2})>");
    return hex.ReplaceEach(key, [](const PatternMatch& match) {
        const auto part = [&](size_t i) {
            return BoxedInt::ToText(BoxedInt::ParseRadix(Text(match.groups[i]), 16));
        };
        return TextMarkup::ColorOpener + part(0) + u"," + part(1) + u"," + part(2) + u">";
    });
}

}  // namespace

Ref<const LengthIndex> LengthIndex::FromPairs(const Array<TextRow>& rows) {
    if (rows.IsNull()) return nullptr;
    const auto index = MakeRef<LengthIndex>();
    for (const TextRow& row : rows) {
        if (row.Length() < 2) continue;
        const TextRow pair = row.Copy();
        for (int32_t i = 0; i < 2; ++i) pair[i] = TextMarkup::Normalize(pair[i]);
        index->Add(pair);
    }
    return index;
}

Ref<const LengthIndex> LengthIndex::FromMarkup(const Array<TextRow>& rows) {
    // Extend never returns null, so null rows must be caught here.
    return rows.IsNull() ? nullptr : Extend(nullptr, rows);
}

Ref<const LengthIndex> LengthIndex::Extend(const Ref<const LengthIndex>& base, const Array<TextRow>& rows) {
    // Rows of the base stay in front of the new ones and win in Find when keys are equal. The base
    // itself isn't changed.
    const auto index = base ? MakeRef<LengthIndex>(*base) : MakeRef<LengthIndex>();
    for (const TextRow& given : rows) {
        if (given.Length() < 2) continue;
        const TextRow row = given.Copy();
        // "<c=FF0000>" and "<c=255,0,0>" both become "<c=ff0000>".
        row[0] = WithHexColors(TextMarkup::LowerColors(row[0]));
        for (Text& cell : row) {
            // LookupPiece cuts the leading colour off a text before the search, so a key that kept
            // one would never be found.
            const Text& rest = TextMarkup::SplitColor(cell).rest;
            const bool isTranslation = &cell != row.begin();
            cell = isTranslation && rest != cell ? TextMarkup::CloseOpenTags(rest) : rest;
        }
        if (row[0] == u" " || row[0] == u"\u3000") std::fill(row.begin() + 1, row.end(), Text(u" "));
        for (int32_t i = 0; i < 2; ++i) row[i] = TextMarkup::Normalize(row[i]);
        index->Add(row);

        // The key "a<br><c=ff0000>b" is also added as "a<br><c=255,0,0>b</c>", and once more with
        // a line break for "<br>".
        const Text closed = WithDecimalColors(TextMarkup::CloseOpenTags(row[0]));
        if (closed != row[0]) index->Add(WithKey(row, closed));
        const Text broken = closed.Replace(TextMarkup::LineBreak, u"\n");
        if (broken != closed) index->Add(WithKey(row, broken));
    }
    return index;
}

void LengthIndex::Add(const TextRow& row) {
    const auto length = static_cast<size_t>(row[0].Length());
    // The length itself is the slot number, so an empty key goes into slot 0.
    if (length >= slots.size()) slots.resize(length + 1);
    slots[length].push_back(row);
}

// The pointer leads into this index and is valid only as long as the index lives.
const TextRow* LengthIndex::Find(const Text& key) const {
    const auto length = static_cast<size_t>(key.Length());
    if (length >= slots.size()) return nullptr;
    for (const TextRow& row : slots[length])
        if (*row.begin() == key) return &row;
    return nullptr;
}

}  // namespace vorel
