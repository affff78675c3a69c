/*
 * Joins two numbered lists from a shipped pack into pairs of source text and translation. The
 * language's list and the list of base texts are read into maps by number, and texts under the
 * same number make a pair. Without the pack or a list for the language the result is empty, while
 * a line without a comma throws.
 */
#include "library/text/translation/EmbeddedLanguagePairs.h"

#include <map>
#include <string>

#include "library/foundation/text/StringUtil.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"
#include "library/storage/files/ResourcePack.h"
#include "library/storage/files/TextTools.h"

namespace vorel {

namespace {

constexpr Text TermsPackName = u"terms.pack";
constexpr Text FileExtension = u".csv";

// Strips all quotes at both ends, paired or not, and leaves those inside.
Text WithoutQuotes(const Text& text) {
    std::u16string_view units = text.View();
    while (units.starts_with(u'"')) units.remove_prefix(1);
    while (units.ends_with(u'"')) units.remove_suffix(1);
    return Text(units);
}

/// Lines of "number,text".
std::map<int32_t, Text> ReadNumberedTexts(const ResourcePack& pack, const Text& name) {
    std::map<int32_t, Text> texts;
    for (const Text& line : TextTools::ReadLines(pack, name)) {
        // The first comma alone separates, so the text can hold more: "7,Yes, sir" gives 7 and
        // "Yes, sir".
        const int32_t comma = line.IndexOf(u',');
        if (comma < 0) throw FormatError(name.ToUtf8() + ": a line without a comma: " + line.ToUtf8());
        // A number that comes again replaces the earlier text.
        texts[BoxedInt::Parse(WithoutQuotes(line.Substring(0, comma)))] =
            WithoutQuotes(line.Substring(comma + 1));
    }
    return texts;
}

}  // namespace

std::unordered_map<Text, Text> LoadEmbeddedLanguagePairs(const Text& code, EmbeddedTexts from) {
    std::unordered_map<Text, Text> pairs;
    const auto shipped = ResourcePack::FindShipped(TermsPackName);
    if (!shipped) return pairs;
    const ResourcePack& pack = *shipped;

    const Text language = StringUtil::ToLowerCase(code);
    const int32_t hyphen = language.IndexOf(u'-');
    Text name = language + FileExtension;
    // "pt-BR" looks for "pt-br.csv" and then for "pt.csv".
    if (!pack.Exists(name) && hyphen >= 0) name = language.Substring(0, hyphen) + FileExtension;
    if (!pack.Exists(name)) return pairs;

    const std::map<int32_t, Text> translations = ReadNumberedTexts(pack, name);
    // Where the program is written in its second language, one list does for both.
    const Text secondName = u"texts-second.csv";
    const bool isSecond = from == EmbeddedTexts::OfSecondLanguage && pack.Exists(secondName);
    const Text baseName = isSecond ? secondName : Text(u"texts.csv");
    for (const auto& [number, text] : ReadNumberedTexts(pack, baseName)) {
        const auto translation = translations.find(number);
        // Numbers without a translation are left out. The map runs in ascending order, so of equal
        // base texts the one with the highest translated number counts.
        if (translation != translations.end()) pairs.insert_or_assign(text, translation->second);
    }
    return pairs;
}

}  // namespace vorel
