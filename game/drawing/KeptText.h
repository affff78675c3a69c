#pragma once

#include <tuple>
#include <utility>

#include "library/foundation/text/Text.h"
#include "library/text/languages/TextResources.h"

namespace game {

/// A text that is drawn in every frame, and put together only when what it shows changes, or the language.
template <typename... Values>
class KeptText {
public:
    /// `make` gets the values.
    const vorel::Text& Get(const auto& make, const Values&... values) {
        std::tuple<vorel::Text, Values...> now(vorel::TextResources::CurrentLanguageCode(), values...);
        if (now != shown) {
            text = make(values...);
            shown = std::move(now);
        }
        return text;
    }

private:
    std::tuple<vorel::Text, Values...> shown;  // with the language, which is null at first
    vorel::Text text;
};

}  // namespace game
