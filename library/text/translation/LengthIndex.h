#pragma once

#include <vector>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/Ref.h"

namespace vorel {

/// Cells of one line of a table: first the text as the program writes it, then its translations.
using TextRow = Array<Text>;

/// Rows by the length of their key, the first cell. Of several rows with one key the first counts.
class LengthIndex {
public:
    // No rows give no index. Rows without a translation are left out.

    static Ref<const LengthIndex> FromPairs(const Array<TextRow>& rows);
    /// Finds the rows by every way to write a colour or a line break in their key.
    static Ref<const LengthIndex> FromMarkup(const Array<TextRow>& rows);
    /// An index with further rows. `base` can be null.
    static Ref<const LengthIndex> Extend(const Ref<const LengthIndex>& base, const Array<TextRow>& rows);

    const TextRow* Find(const Text& key) const;  // null: no such row

private:
    void Add(const TextRow& row);

    std::vector<std::vector<TextRow>> slots;
};

}  // namespace vorel
