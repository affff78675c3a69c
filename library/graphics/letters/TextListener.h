#pragma once

#include <cstdint>
#include <string_view>
#include <utility>

#include "library/foundation/maths/Rect.h"
#include "library/foundation/text/Text.h"

namespace vorel {

/// Hears of the texts that are drawn, for as long as it lives: so a test finds those that don't fit. Main
/// thread only.
class TextListener {
public:
    TextListener() : before(std::exchange(current, this)) {}
    virtual ~TextListener() { current = before; }
    TextListener(const TextListener&) = delete;
    TextListener& operator=(const TextListener&) = delete;

    /// Null when nobody listens.
    static TextListener* Find() { return current; }

    /// A line or a piece of one, translated and without its tags. The place is what can be seen of it, in
    /// pixels of what is drawn on; it is empty for letters that are shown as a picture.
    virtual void OnLetters(std::u16string_view letters, const FloatRect& place) = 0;
    /// It reaches out of its box.
    virtual void OnCut(const Text& text) = 0;
    /// It is drawn smaller than was meant, to fit into its box.
    virtual void OnShrunk(const Text& text, int32_t size) = 0;

private:
    static inline TextListener* current = nullptr;
    TextListener* const before;
};

}  // namespace vorel
