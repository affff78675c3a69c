/*
 * Puts a language's translations into the cells of a table and gives the table back as bytes. The
 * file name of an entry leads to the separators of its table and to the records placed in it by
 * line and cell. A line with placements is split, changed and joined again. Entries without
 * placements or separators come back as they went in.
 */
#include <algorithm>
#include <string>
#include <vector>

#include "library/foundation/text/StringUtil.h"
#include "library/foundation/values/Error.h"
#include "library/storage/files/TextTools.h"
#include "library/text/translation/TextTables.h"

namespace vorel {

namespace {

constexpr Text EntryExtension = u".txt";

Text Join(const std::vector<Text>& parts, char16_t separator) {
    std::u16string joined;
    for (const Text& part : parts) {
        // Told by address and not by content, so an empty first part still gets a separator behind
        // it.
        if (&part != parts.data()) joined += separator;
        joined += part.View();
    }
    return Text(joined);
}

/// Translators write anything, but no cell can hold what separates cells or lines.
Text WithoutSeparators(const Text& text, const EntrySeparators& separators) {
    std::u16string units(text.View());
    const auto separates = [&](char16_t unit) { return unit == separators.line || unit == separators.cell; };
    std::replace_if(units.begin(), units.end(), separates, u' ');
    return Text(units);
}

}  // namespace

Bytes TextTables::SubstituteEntryTexts(const Text& entryName, const Bytes& bytes) const {
    if (!records || !entrySeparators || bytes.IsNull()) return bytes;
    const Text name = entryName.Replace(u"\r", u"");  // names come from the lines of lists
    if (!name.EndsWith(EntryExtension)) return bytes;
    // Without a slash LastIndexOf gives -1 and the name starts at 0. "tables/Dialogs.txt" gives
    // the key "dialogs".
    const int32_t folderEnd = name.LastIndexOf(u'/') + 1;
    const Text key =
        StringUtil::ToLowerCase(name.Substring(folderEnd, name.Length() - EntryExtension.Length()));
    // ParseTextFile sets and clears placements along with records, so the check of records above
    // covers both.
    const auto placed = placements->find(key);
    const auto separated = entrySeparators->find(key);
    if (placed == placements->end() || separated == entrySeparators->end()) return bytes;

    const EntrySeparators& separators = separated->second;
    const Array<Text> lines = TextTools::Split(TextTools::DecodeText(bytes), Text(separators.line), {});
    for (const auto& [number, cellsOfLine] : placed->second) {
        // Counts on ascending line numbers: behind the first one past the table none can fit.
        if (number >= lines.Length()) break;
        const Array<Text> given = TextTools::Split(lines[number], Text(separators.cell), {});
        std::vector<Text> cells(given.begin(), given.end());
        // From the last to the first, as more or fewer cells may take the place of the old ones.
        for (auto it = cellsOfLine.rbegin(); it != cellsOfLine.rend(); ++it) {
            const auto& [cell, record] = *it;
            if (record->translations->empty()) continue;
            const auto first = static_cast<size_t>(cell), count = record->sourceTexts.size();
            // Subtracting avoids an overflow of first + count, and a negative cell, huge as
            // size_t, fails the first test. With 5 cells, first 3 and count 3, 3 > 2 throws.
            if (first > cells.size() || count > cells.size() - first)
                throw IndexError(name.ToUtf8() + ": line " + std::to_string(number) +
                                 " has no cell for text " + std::to_string(record->id));
            std::vector<Text> translated;
            for (const Text& text : *record->translations)
                translated.push_back(WithoutSeparators(text, separators));
            const auto position = cells.begin() + cell;
            // erase returns the place behind the removed cells, where the new ones go: in a, b, c,
            // d one text X for the two cells from 1 gives a, X, d.
            cells.insert(cells.erase(position, position + static_cast<ptrdiff_t>(count)),
                         translated.begin(),
                         translated.end());
        }
        lines[number] = Join(cells, separators.cell);
    }
    return StringUtil::ToUtf8Bytes(Join({lines.begin(), lines.end()}, separators.line));
}

}  // namespace vorel
