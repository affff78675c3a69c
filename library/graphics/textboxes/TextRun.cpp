/*
 * Cuts a run to the letters that have appeared, taking one unit more where a surrogate pair would
 * be split.
 */
#include "library/graphics/textboxes/TextRun.h"

#include <algorithm>

#include "engine/program/Utf16.h"

namespace vorel {

std::u16string_view TextRun::FirstLetters(int32_t count) const {
    const auto end = static_cast<size_t>(std::clamp(count, 0, Length()));
    return letters.substr(0, engine::SplitsPair(letters, end) ? end + 1 : end);
}

}  // namespace vorel
