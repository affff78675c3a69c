/*
 * Splits the text of a `.table` file into entries, which are still plain strings with their
 * places. Lines are first stripped of remarks, then grouped: one without indent begins a record or
 * a sheet, and the indented ones below belong to it. A sheet's rows pass through the same head
 * reader as single records, so both forms yield the same entries. The first fault ends the
 * reading, as Refuse doesn't return.
 */
#include "tools/tables/TableSource.h"

#include <algorithm>

#include "library/foundation/text/Lines.h"
#include "library/foundation/text/Text.h"
#include "tools/SourceFile.h"

namespace tables {

namespace {

constexpr int HighestId = 9999;

// The text is a view into the source, which must outlive the line.
struct Line {
    Place place;
    size_t indent;
    std::string_view text;
};

/// Without blank lines and remarks.
std::vector<Line> ReadLines(const SourceFile& source) {
    std::vector<Line> lines;
    std::string_view rest = source.AsText();
    // The count goes up in the loop's head, so lines that are left out still count and places stay
    // right.
    for (Place place{&source, 1}; !rest.empty(); ++place.line) {
        const std::string_view whole = vorel::TakeLine(rest);
        if (vorel::Text::FromUtf8(whole).ToUtf8() != whole) place.Refuse("not UTF-8");
        if (std::ranges::any_of(whole, [](char letter) { return letter >= 0 && letter < ' '; }))
            place.Refuse("holds a tab or another control character: write spaces and plain line feeds");
        // A remark needs two spaces before its #, so the `#612` of `give #612` stays.
        const std::string_view text = Trim(whole.substr(0, whole.find("  #")));
        if (!text.empty() && !text.starts_with('#'))
            lines.push_back({place, whole.find_first_not_of(' '), text});
    }
    return lines;
}

std::vector<std::string_view> SplitCells(std::string_view text) {
    std::vector<std::string_view> cells;
    // At the last cell `bar` is npos, and npos + 1 is 0, so nothing more is cut off. An empty text
    // gives one empty cell, hence front() is there for every caller.
    for (size_t bar = 0; bar != std::string_view::npos; text.remove_prefix(bar + 1)) {
        bar = text.find('|');
        cells.push_back(Trim(text.substr(0, bar)));
    }
    return cells;
}

/// `[KEY] [NUMBER] [like PATTERN…]`
void ReadHead(Entry& entry, std::string_view text) {
    while (!text.empty()) {
        const std::string_view word = TakeWord(text);
        int64_t number = 0;
        if (word == "like") {
            while (!text.empty()) entry.patterns.emplace_back(TakeWord(text));
        } else if (ReadNumber(word, number)) {
            if (number < 0 || number > HighestId) entry.place.Refuse("a record's number is from 0 to 9999");
            entry.id = static_cast<int>(number);
        } else if (entry.key.empty()) {
            entry.key = word;
        } else {
            entry.place.Refuse("write the kind, a key, a number, and then \"like\" and the patterns");
        }
    }
}

Entry ReadEntry(const Line& head, std::span<const Line> body) {
    std::string_view text = head.text;
    Entry entry;
    entry.place = head.place;
    entry.kind = TakeWord(text);
    ReadHead(entry, text);
    for (const Line& line : body) {
        if (line.indent < body.front().indent) line.place.Refuse("indent it like the field above");
        text = line.text;
        // The first line sets the indent of the fields, so it is a field itself and back() exists
        // here. With indents 4, 4, 8 the third line continues the second field.
        if (line.indent > body.front().indent) {
            entry.fields.back().moreLines.emplace_back(text);
            continue;
        }
        const std::string_view name = TakeWord(text);
        entry.fields.push_back({line.place, std::string(name), std::string(text), {}});
    }
    return entry;
}

/// `each KIND [like PATTERN…] | FIELD | FIELD…` and a record a line, whose first cell is its head.
void ReadSheet(const Line& head, std::span<const Line> rows, std::vector<Entry>& entries) {
    const std::vector<std::string_view> columns = SplitCells(head.text);
    std::string_view shared = columns.front();
    TakeWord(shared);
    for (const Line& row : rows) {
        const std::vector<std::string_view> cells = SplitCells(row.text);
        if (cells.size() != columns.size())
            row.place.Refuse("has " + std::to_string(cells.size()) + " cells, but its heading has " +
                             std::to_string(columns.size()));
        // The heading's kind and patterns come first, then the row's own. Under `each goods like
        // snack | price | stock`, the row `bun 12 | 5 |` gives goods `bun` 12 like snack, with the
        // price 5 and no stock.
        Entry entry = ReadEntry({row.place, 0, shared}, {});
        ReadHead(entry, cells.front());
        for (size_t i = 1; i < cells.size(); ++i)
            if (!cells[i].empty())
                entry.fields.push_back({row.place, std::string(columns[i]), std::string(cells[i]), {}});
        entries.push_back(std::move(entry));
    }
}

}  // namespace

std::vector<Entry> ReadEntries(const SourceFile& source) {
    const std::vector<Line> lines = ReadLines(source);
    // Only the first line can lack a head: later groups begin where an unindented line was found.
    if (!lines.empty() && lines.front().indent > 0) lines.front().place.Refuse("belongs to no record");

    std::vector<Entry> entries;
    for (auto head = lines.begin(); head != lines.end();) {
        const auto end = std::ranges::find(head + 1, lines.end(), size_t{0}, &Line::indent);
        if (head->text.starts_with("each "))
            ReadSheet(*head, {head + 1, end}, entries);
        else
            entries.push_back(ReadEntry(*head, {head + 1, end}));
        head = end;
    }
    return entries;
}

}  // namespace tables
