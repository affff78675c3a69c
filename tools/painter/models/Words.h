#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "tools/SourceFile.h"

namespace painter {

using Words = std::vector<std::string>;

/// A line of a source with the lines that are indented below it.
struct Line {
    Words words;        // a quoted text is one word and keeps its first quote
    std::string place;  // file:line
    std::vector<Line> children{};
};

std::vector<Line> ReadLines(const SourceFile& source);
Words Split(std::string_view text);

/// The value of a word such as `-(40-6)/2` or `3>2`; nothing if it doesn't begin like a number.
std::optional<float> Calculate(const std::string& word);
std::string Spell(float number);

}  // namespace painter
