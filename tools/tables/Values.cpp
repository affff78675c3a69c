/*
 * Reads the words of one field from left to right, keeping what is left as a trimmed view into the
 * field's value. Each reader cuts off what it takes or refuses with the field's name and place,
 * which ends the reading. Reading also leaves marks on the field: that it was asked for, and its
 * text if players see it. Later steps look for these marks.
 */
#include "tools/tables/Values.h"

#include <algorithm>
#include <charconv>
#include <utility>

#include "tools/SourceFile.h"
#include "tools/tables/Catalogue.h"

namespace tables {

namespace {

// Without an upper limit of its own, Positive reads `at least 1`, while Percent reads `from 0 to
// 100`.
std::string Describe(Range range) {
    if (range.most == Range{}.most) return "at least " + std::to_string(range.least);
    return "from " + std::to_string(range.least) + " to " + std::to_string(range.most);
}

std::string Quote(std::string_view word) {
    return '"' + std::string(word) + '"';
}

}  // namespace

void Place::Refuse(const std::string& fault) const {
    file->Refuse(line, fault);
}

// The field counts as read from here on, even if no word is taken. It must outlive this object.
Values::Values(const Field& field, const Catalogue& catalogue)
    : field(&field), catalogue(&catalogue), rest(field.value) {
    field.wasRead = true;
}

bool Values::Take(std::string_view word) {
    std::string_view after = rest;
    // Whole words are compared, and a miss takes nothing, so NextOf can try one name after
    // another.
    if (TakeWord(after) != word) return false;
    rest = after;
    return true;
}

std::string_view Values::NextWord(std::string_view wanted) {
    if (AtEnd()) Refuse("add " + std::string(wanted));
    return TakeWord(rest);
}

int Values::NextNumber(Range range) {
    const std::string_view word = NextWord("a number");
    // Wider than the result, so that 3000000000 is refused for its size and not as `no number`.
    int64_t number = 0;
    if (!ReadNumber(word, number)) Refuse(Quote(word) + " is no number");
    if (number < range.least || number > range.most)
        Refuse(std::string(word) + " must be " + Describe(range));
    return static_cast<int>(number);
}

std::optional<int> Values::TakeMarkedNumber() {
    if (!rest.starts_with('#')) return std::nullopt;
    rest.remove_prefix(1);
    return NextNumber();
}

const Record& Values::NextRecord(std::string_view kind) {
    const std::string_view key = NextWord("the key of a " + std::string(kind));
    const Record* record = catalogue->Find(kind, key);
    if (!record) Refuse("there is no " + std::string(kind) + " " + Quote(key));
    return *record;
}

std::string Values::NextText() {
    std::string text;
    for (const std::string& line : NextLines()) text += (text.empty() ? "" : " ") + line;
    if (text.find('|') != std::string::npos) Refuse("only the pages of a dialog are parted by |");
    // Kept in the field for DescribeTexts, which later finds the text in the tables by it.
    return field->text = text;
}

std::vector<std::string> Values::NextLines() {
    std::vector<std::string> lines = field->moreLines;
    // What is left of the field's own line goes before the lines below it. Those stay in the
    // field, so End would still refuse them after this.
    if (!AtEnd()) lines.emplace(lines.begin(), std::exchange(rest, {}));
    if (lines.empty()) Refuse("add a text");
    return lines;
}

void Values::End() const {
    if (!AtEnd()) Refuse(Quote(rest) + " is too much");
    if (!field->moreLines.empty()) Refuse("only a text goes on in the next line");
}

void Values::Refuse(const std::string& fault) const {
    field->place.Refuse(field->name + ": " + fault);
}

void Values::RefuseNext(const std::string& choice) {
    // If nothing is left, NextWord refuses first and asks to add one of the choices.
    Refuse(Quote(NextWord("one of " + choice)) + " is none of " + choice);
}

std::string_view TakeWord(std::string_view& text) {
    // A leading space would give an empty word, hence the trimmed text.
    const std::string_view word = text.substr(0, text.find(' '));
    text = Trim(text.substr(word.size()));
    return word;
}

std::string_view Trim(std::string_view text) {
    // For nothing but spaces, all is removed here, and npos + 1 makes the length below 0.
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    return text.substr(0, text.find_last_not_of(' ') + 1);
}

bool ReadNumber(std::string_view word, int64_t& number) {
    // from_chars takes a minus but no plus.
    if (word.starts_with('+')) word.remove_prefix(1);
    const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
    // The whole word must be used up: `12a` is no number.
    return error == std::errc() && end == word.data() + word.size();
}

int CountLetters(std::string_view text) {
    // Skips the bytes that continue a letter in UTF-8: `é` has two bytes and counts once.
    return static_cast<int>(std::ranges::count_if(text, [](char byte) { return (byte & 0xC0) != 0x80; }));
}

}  // namespace tables
