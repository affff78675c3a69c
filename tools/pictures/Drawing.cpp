/*
 * Reads the four sizes of an SVG from its opening tag by plain text search, without an XML parser.
 * Whatever is missing or unreadable becomes 0, so a single check at the end catches every such
 * case.
 */
#include "tools/pictures/Drawing.h"

#include <algorithm>
#include <charconv>
#include <string_view>

namespace {

/// Takes the number at the front, with the spaces before it. 0: there is none.
double TakeNumber(std::string_view& text) {
    // With nothing but spaces, find_first_not_of gives npos and min turns that into "remove all".
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    double number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // When no number is there, from_chars ends where it began: nothing is removed and the result
    // stays 0.
    text.remove_prefix(static_cast<size_t>(end - text.data()));
    return number;
}

/// What stands behind the attribute's opening quote.
std::string_view Find(std::string_view element, std::string_view attribute) {
    const size_t place = element.find(attribute);
    return place == element.npos ? "" : element.substr(place + attribute.size());
}

}  // namespace

Drawing::Drawing(const SourceFile& source) {
    std::string_view element = source.AsText();
    // Without "<svg" the element becomes empty, and so all sizes become 0.
    element.remove_prefix(std::min(element.find("<svg"), element.size()));
    element = element.substr(0, element.find('>'));

    // The space in front keeps " width=" from matching inside "stroke-width=".
    std::string_view widthText = Find(element, " width=\""), heightText = Find(element, " height=\"");
    // Clamped before the cast, so a huge number still fits. 3000 becomes 2048 here, while a
    // viewBox of 3000 is refused below; 0.5 is cut to 0 and refused.
    width = static_cast<int32_t>(std::clamp(TakeNumber(widthText), 0.0, MaxSide));
    height = static_cast<int32_t>(std::clamp(TakeNumber(heightText), 0.0, MaxSide));
    std::string_view box = Find(element, " viewBox=\"0 0 ");
    // The first call moves box past the width, so the second finds the height.
    seenWidth = TakeNumber(box);
    seenHeight = TakeNumber(box);
    const bool isSound = width > 0 && height > 0 && seenWidth > 0 && seenHeight > 0 && seenWidth <= MaxSide &&
                         seenHeight <= MaxSide;
    if (!isSound) source.Refuse(0, R"(its <svg> needs width="..." height="..." viewBox="0 0 ... ...")");
}
