/*
 * Writes numbers with a fixed count of decimals by cutting the value at the point and making a
 * text of either side.
 */
#include "library/storage/files/NumberText.h"

#include <cmath>

#include "library/foundation/values/BoxedPrimitives.h"
#include "library/storage/files/TextTools.h"

namespace vorel {

namespace {

template <typename Number>
Text Format(Number value, int32_t width, int32_t decimals) {
    const Text whole = TextTools::PadLeftSpaces(BoxedReal<Number>::ToText(std::trunc(value)), width);
    // Infinity and NaN have no digits to show, so their text stands alone.
    if (decimals < 1 || !std::isfinite(value)) return whole;
    const Number scale = std::pow(Number(10), static_cast<Number>(decimals));
    // 3.0625 with 3 decimals gives 62.5, cut to 62 and padded to "062". Without `std::abs` a
    // negative value would get a second minus sign behind the point.
    const Number digits = std::trunc(std::abs(NumberText::Fraction(value)) * scale);
    return whole + u"." + TextTools::PadLeft(BoxedReal<Number>::ToText(digits), decimals, u'0');
}

}  // namespace

float NumberText::Fraction(float value) {
    return value - std::trunc(value);
}

double NumberText::Fraction(double value) {
    return value - std::trunc(value);
}

Text NumberText::FormatFixed(float value, int32_t width, int32_t decimals) {
    return Format(value, width, decimals);
}

Text NumberText::FormatFixed(double value, int32_t width, int32_t decimals) {
    return Format(value, width, decimals);
}

}  // namespace vorel
