/*
 * Brings texts into the forms in which table keys are compared, and completes markup that was left
 * open. The functions keep no state between calls that affects a result. LengthIndex uses them to
 * build keys and LookupText to search, so a change to a form must hold for both or keys are
 * missed.
 */
#include "library/text/translation/TextMarkup.h"

#include <algorithm>
#include <string>
#include <vector>

#include "library/foundation/text/Pattern.h"
#include "library/foundation/text/StringUtil.h"

namespace vorel {

TextMarkup::Colored TextMarkup::SplitColor(const Text& text) {
    const int32_t end = text.StartsWith(ColorOpener) ? text.IndexOf(u'>') : -1;
    // An opener without ">" isn't split. In either case colour and rest together give the text
    // again.
    if (end < 0) return {u"", text};
    return {text.Substring(0, end + 1), text.Substring(end + 1)};
}

// One unit replaces one unit, so the length under which LengthIndex files a key stays the same.
Text TextMarkup::Normalize(const Text& text) {
    return text.Replace(u"\uFF5E", u"\u301C");  // the wave dash, as two charsets of Japan decode it
}

Text TextMarkup::LowerColors(const Text& text) {
    if (!text.Contains(ColorOpener)) return text;
    static const Pattern color(u"<c=[0-9A-Fa-f]{6}>");
    return color.ReplaceEach(
        text, [](const PatternMatch& match) { return StringUtil::ToLowerCase(Text(match.whole)); });
}

Text TextMarkup::CloseOpenTags(const Text& text) {
    static constexpr struct {
        std::u16string_view opener, closer;
    } Tags[] = {{u"<c=", u"</c>"}, {u"<s=", u"</s>"}, {u"<f=", u"</f>"}};

    std::vector<std::u16string_view> open;  // their closers
    const std::u16string_view all = text.View();
    for (size_t i = all.find(u'<'); i != all.npos; i = all.find(u'<', i + 1)) {
        for (const auto& tag : Tags) {
            if (all.substr(i).starts_with(tag.opener)) open.push_back(tag.closer);
            if (!all.substr(i).starts_with(tag.closer)) continue;
            // A closer ends the latest open tag of its own kind, even if other kinds were opened
            // since; one without an opener is ignored. "<s=2>a<c=ff0000>b</c>" thus gets only
            // "</s>".
            const auto last = std::find(open.rbegin(), open.rend(), tag.closer);
            // A reverse iterator's base lies one element further on, so next(last) is needed to
            // erase the element found.
            if (last != open.rend()) open.erase(std::next(last).base());
        }
    }
    if (open.empty()) return text;

    std::u16string closed(all);
    for (const std::u16string_view closer : open) closed += closer;
    return Text(closed);
}

}  // namespace vorel
