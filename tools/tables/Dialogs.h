#pragma once

#include <map>
#include <string>

#include "tools/tables/Row.h"

namespace tables {

/// Gathers all that is said, wherever it is written, and gives each speech its number.
class Dialogs {
public:
    /// Begins with the dialogs that are records of their own.
    explicit Dialogs(const Catalogue& catalogue);

    /// The rest of `values`, a page a line. A script's first speech takes the script's number if it can.
    int Add(int speaker, Values& values, int wishedId = FirstUnnamed);
    Table ToTable() const;

private:
    static constexpr int FirstUnnamed = 210;  // the game's code may name those below

    struct Speech {
        int speaker = 0;
        std::string text = "-";
    };

    std::map<int, Speech> speeches;
};

}  // namespace tables
