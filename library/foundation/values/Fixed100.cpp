/*
 * Turns amounts into text and back; `TryParse` wraps `Parse` and maps its errors to an empty
 * result.
 */
#include "library/foundation/values/Fixed100.h"

#include "library/foundation/values/Error.h"

namespace vorel {

Text Fixed100::ToString() const {
    // Taken from the raw value, since the whole part of -0.05 is 0 and has no sign.
    const Text sign = raw < 0 ? Text(u"-") : Text(u"");
    const Text point = Abs(Fraction()) < 10 ? Text(u".0") : Text(u".");
    return sign + BoxedLong::ToText(Abs(ToLong())) + point + BoxedLong::ToText(Abs(Fraction()));
}

Fixed100 Fixed100::Parse(const Text& text) {
    const int32_t point = text.IndexOf(u'.');
    if (point < 0) return Fixed100(BoxedInt::Parse(text), 0);

    // A second point ends the number: of "1.25.7" the fraction is 25.
    const Text rest = text.Substring(point + 1);
    const int32_t end = rest.IndexOf(u'.');
    return Fixed100(BoxedInt::Parse(text.Substring(0, point)),
                    BoxedInt::Parse(end < 0 ? rest : rest.Substring(0, end)));
}

std::optional<Fixed100> Fixed100::TryParse(const Text& text) {
    try {
        return Parse(text);
    } catch (const Error&) {
        return std::nullopt;
    }
}

}  // namespace vorel
