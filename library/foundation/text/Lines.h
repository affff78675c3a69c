#pragma once

#include <algorithm>
#include <string_view>

namespace vorel {

// For files that people write by hand, in UTF-8. What is returned is a piece of what was given.

/// What parts words. The return is among them, for files whose lines end with one.
inline constexpr std::string_view Blanks = " \t\r";

/// Takes the first line off the text, without its line feed.
constexpr std::string_view TakeLine(std::string_view& rest) {
    const std::string_view line = rest.substr(0, rest.find('\n'));
    rest.remove_prefix(std::min(line.size() + 1, rest.size()));
    return line;
}

constexpr std::string_view TrimBlanks(std::string_view line) {
    line.remove_prefix(std::min(line.find_first_not_of(Blanks), line.size()));
    return line.substr(0, line.find_last_not_of(Blanks) + 1);  // `npos` + 1 is 0
}

/// Takes the first word off the line; empty when there is none.
constexpr std::string_view TakeWord(std::string_view& line) {
    line = TrimBlanks(line);
    const std::string_view word = line.substr(0, line.find_first_of(Blanks));
    line.remove_prefix(word.size());
    return word;
}

}  // namespace vorel
