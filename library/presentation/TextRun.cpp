/*
 * Cuts a run of UTF-16 letters to its beginning without splitting a surrogate pair.
 */
#include "library/presentation/TextRun.h"

#include <algorithm>

namespace vorel {

std::u16string_view TextRun::FirstLetters(int32_t count) const {
    const auto end = static_cast<size_t>(std::clamp(count, 0, Length()));
    // A cut between both halves moves behind the second: count 1 then gives two units.
    const bool cutsPair = end > 0 && end < letters.size() && (letters[end - 1] & 0xFC00) == 0xD800 &&
                          (letters[end] & 0xFC00) == 0xDC00;
    return letters.substr(0, cutsPair ? end + 1 : end);
}

}  // namespace vorel
