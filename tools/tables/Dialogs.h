#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "tools/tables/Row.h"

namespace tables {

/// Gathers all that is said, wherever it is written, and gives each speech its number. Saves hold these, so a
/// new speech changes none of the others.
class Dialogs {
public:
    /// Begins with the dialogs that are records of their own.
    explicit Dialogs(const Catalogue& catalogue);

    /// The rest of `values`, a page a line, behind the number that a new speech brings. `teller` is the
    /// character or the script that it stands in.
    int Add(const Record& teller, int speaker, Values& values);
    /// Refuses a speech that has no number.
    Table ToTable() const;

private:
    struct Speech {
        int speaker = 0;
        std::string text = "-";
    };
    /// The numbers of a record's speeches that bring none.
    struct Ordered {
        std::vector<int> numbers;
        size_t used = 0;
    };

    void NumberInOrder(const Catalogue& catalogue, std::string_view kind, std::string_view counts);

    std::map<int, Speech> speeches;
    std::map<const Record*, Ordered> ordered;
    std::vector<Values> unnumbered;
    int firstFree;
};

}  // namespace tables
