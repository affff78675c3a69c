#pragma once

#include <string>
#include <vector>

namespace languages {

/// An English text at one of the places where it stands.
struct GameText {
    std::string text;
    std::string file;    // its source, from the root of the project
    std::string remark;  // for translators: what it is for, how long it may be

    // Where the game reads it, counted from 0. The texts of the code stand in no table.
    std::string table = {};
    int line = 0, cell = 0;

    std::string context = {};  // tells it from the same text with another translation; empty: from none
};

using GameTexts = std::vector<GameText>;

}  // namespace languages
