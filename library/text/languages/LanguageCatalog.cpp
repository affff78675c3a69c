/*
 * Answers questions about a language code from small fixed tables. Most lookups go through
 * FindByCode, which takes the first row whose code begins the given one, so regions fall to their
 * language unless a more exact row stands before it. RelativeOf compares whole codes instead.
 */
#include "library/text/languages/LanguageCatalog.h"

#include <algorithm>
#include <iterator>

#include "library/foundation/text/StringUtil.h"

namespace vorel {

namespace {

// The more exact code comes first.
const struct {
    Text code;
    int32_t number;
} languages[] = {
    {u"ja", 0},
    {u"en", 1},
    {u"ko", 4},
    {u"fr", 5},
    {u"de", 6},
    {u"es", 7},
    {u"pt", 8},
    {u"it", 9},
    {u"ru", 10},
    {u"th", 11},
    {u"id", 12},
    {u"vi", 13},
    {u"tr", 14},
    {u"zh-cn", 2},
    {u"zh", 3},
};

// The position of a row is its family number, so rows can't be reordered freely, and "zh-cn" has
// to stay before "zh". The null name makes DisplayNameOf treat that language as unknown.
const struct {
    Text code, displayName;
} families[] = {
    {BaseLanguages[0].code, BaseLanguages[0].displayName},
    {BaseLanguages[1].code, BaseLanguages[1].displayName},
    {u"zh-cn", u"简体中文"},
    {u"zh", u"繁體中文"},
    {u"ko", u"한국어"},
    {u"th", nullptr},
};

/// Allocates nothing: texts ask while they are drawn.
bool Begins(const Text& code, const Text& lowerPrefix) {
    // Only the code is folded, so the prefix must be given in lower case. A code shorter than the
    // prefix doesn't match.
    const auto lower = [](char16_t unit) { return unit >= u'A' && unit <= u'Z' ? unit - u'A' + u'a' : unit; };
    const std::u16string_view prefix = lowerPrefix.View();
    return std::ranges::equal(code.View().substr(0, prefix.size()), prefix, {}, lower);
}

template <typename Table>
auto FindByCode(const Table& table, const Text& code) {
    return std::ranges::find_if(table, [&](const auto& row) { return Begins(code, row.code); });
}

}  // namespace

// "pt-BR" gives 8 and "zh-TW" gives 3, while "zh-CN" meets its own row first and gives 2.
int32_t LanguageCatalog::NumberOf(const Text& code) {
    if (code.IsNullOrEmpty()) return 0;
    const auto found = FindByCode(languages, code);
    return found == std::end(languages) ? 15 : found->number;
}

// Not a full inverse of NumberOf: 15 stands for no row and gives a null text.
Text LanguageCatalog::CodeOfNumber(int32_t number) {
    const auto found = std::find_if(
        std::begin(languages), std::end(languages), [&](const auto& row) { return row.number == number; });
    return found == std::end(languages) ? Text() : found->code;
}

Text LanguageCatalog::RelativeOf(const Text& code) {
    static const struct {
        Text code, relative;
    } relatives[] = {{u"zh-hk", u"zh-TW"}, {u"zh-sg", u"zh-CN"}, {u"zh-my", u"zh-CN"}};
    for (const auto& row : relatives)
        if (StringUtil::EqualsIgnoreCase(row.code, code)) return row.relative;
    return nullptr;
}

// "zh-TW" gives 3, the row of "zh"; "fr" has no row and gives `otherwise`.
int32_t LanguageCatalog::FamilyOf(const Text& code, int32_t otherwise) {
    const auto found = FindByCode(families, code);
    return found == std::end(families) ? otherwise : static_cast<int32_t>(found - std::begin(families));
}

// The number is used as an index as it stands, so it must be 0 to 5.
Text LanguageCatalog::CodeOfFamily(int32_t family) {
    return families[family].code;
}

Text LanguageCatalog::DisplayNameOf(const Text& code) {
    if (code.IsNull()) return nullptr;
    const auto found = FindByCode(families, code);
    return found == std::end(families) ? Text() : found->displayName;
}

bool LanguageCatalog::WritesWithoutSpaces(const Text& code) {
    return Begins(code, u"ja") || Begins(code, u"zh") || Begins(code, u"th");
}

bool LanguageCatalog::IsKorean(const Text& code) {
    return Begins(code, u"ko");
}

}  // namespace vorel
