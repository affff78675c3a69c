/*
 * Reads a line of text by eating a view of it from the front, taking tokens in pairs as key and
 * value. All separators count alike, so `a=1,b=2` and `a 1 b 2` give the same record.
 */
#include "library/host/AttributeRecord.h"

#include <string>
#include <string_view>

namespace vorel {
namespace {

constexpr std::u16string_view Separators = u" \u3000=,";

void SkipSeparators(std::u16string_view& rest) {
    // With nothing but separators left the search gives `npos`, which must be cut to the size
    // before removing.
    rest.remove_prefix(std::min(rest.find_first_not_of(Separators), rest.size()));
}

/// Takes the next key or value off the text.
Text TakeToken(std::u16string_view& rest) {
    SkipSeparators(rest);
    const bool isQuoted = rest.starts_with(u'"');
    if (isQuoted) rest.remove_prefix(1);

    std::u16string token;
    while (!rest.empty() && (isQuoted || Separators.find(rest.front()) == Separators.npos)) {
        // Drops only the backslash; the character after it is then added below, so an escaped
        // quote can't end the token.
        if (rest.starts_with(u"\\\"") || rest.starts_with(u"\\\\"))
            rest.remove_prefix(1);
        else if (isQuoted && rest.front() == u'"')
            break;
        token += rest.front();
        rest.remove_prefix(1);
    }
    if (isQuoted && !rest.empty()) rest.remove_prefix(1);
    return Text(token);
}

}  // namespace

AttributeRecord::AttributeRecord(const Text& text) {
    std::u16string_view rest = text.View();
    for (SkipSeparators(rest); !rest.empty(); SkipSeparators(rest)) {
        const Text key = TakeToken(rest);
        values[key] = TakeToken(rest);
    }
}

Text AttributeRecord::GetString(const Text& key) const {
    const auto found = values.find(key);
    if (found == values.end()) throw Error("there is no attribute " + key.ToUtf8());
    return found->second;
}

}  // namespace vorel
