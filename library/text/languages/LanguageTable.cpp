/*
 * Reads the table that says in which order the languages are offered and which are hidden or
 * marked, and answers for one code at a time. Parse goes through the lines by section and hands
 * each assignment to ApplyLine, which builds the records. Resolve looks a code up in them and
 * fills what is still open, first from the defaults of the table, then from DefaultStanding, which
 * follows the configuration. Parse has to run before Resolve for the table to have an effect;
 * without it the configuration decides.
 */
#include "library/text/languages/LanguageTable.h"

#include <algorithm>
#include <string>

#include "library/foundation/program/GameConfig.h"
#include "library/foundation/text/Pattern.h"
#include "library/foundation/text/StringUtil.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"
#include "library/storage/files/TextTools.h"
#include "library/text/languages/LanguageCatalog.h"
#include "library/text/languages/TextResources.h"

namespace vorel {

namespace {

// The name that a section such as "[languages en]" must carry to be read: "ja" for index 0, "en"
// for 1, "auto" for all others.
Text ConfiguredVariant() {
    const int32_t index = GameConfig::LanguageIndex;
    return index == 0 || index == 1 ? BaseLanguages[index].code : Text(u"auto");
}

struct Standing {
    int32_t order, flags;
};

/// Where the table says nothing. `isFirst` and `isSecond`: whether the language is that base language.
std::optional<Standing> DefaultStanding(bool isFirst, bool isSecond, bool packPresent) {
    constexpr int32_t Hidden = LanguageRecord::Hidden;
    constexpr int32_t Shown = LanguageRecord::Chosen | LanguageRecord::Marked;
    const bool isSingle = GameConfig::SingleBaseLanguage;
    const bool isAutomatic = GameConfig::LanguageEnabled[0];
    const int32_t index = GameConfig::LanguageIndex;

    // English is the main language here: it gets 200, the first base language 100 and the rest 0.
    // Without the pack there is nothing else to choose, so the others are hidden.
    if (index == 1) {
        if (!packPresent) return Standing{0, isSecond ? 0 : Hidden};
        if (isSecond) return Standing{200, Shown};
        if (isFirst) return Standing{100, isSingle ? Hidden : Shown};
        return Standing{0, Shown};
    }
    // The first base language leads, also when the index is open but automatic choice is off. If
    // it is the single one, the rest are hidden even with the pack there.
    if (index == 0 || (index == -1 && !isAutomatic)) {
        if (!packPresent) return Standing{0, isFirst ? 0 : Hidden};
        if (isFirst) return Standing{200, isSingle ? LanguageRecord::NoFlags : Shown};
        if (isSingle) return Standing{0, Hidden};
        return Standing{isSecond ? 100 : 0, Shown};
    }
    // An index other than -1, 0 and 1 has no rule; Resolve then takes order 0 and no flag.
    if (index != -1) return std::nullopt;
    const bool isCurrent =
        (isSecond && TextResources::IsSecondLanguage()) || (isFirst && TextResources::IsBaseLanguage());
    if (!packPresent) return isCurrent ? Standing{200, 0} : Standing{0, Hidden};
    // On a device where the first base language is current, "ja" gets 200, "en" 100 and "de" 0.
    return Standing{isCurrent ? 200 : isFirst || isSecond ? 100 : 0, Shown};
}

}  // namespace

// Three results: a number, NoOrder for an empty text, and nullopt for one that can't be read,
// which Parse turns into an error.
std::optional<int32_t> LanguageTable::ParseNumber(const Text& text) {
    if (text.IsEmpty()) return LanguageRecord::NoOrder;
    try {
        return BoxedInt::Parse(text);
    } catch (const FormatError&) {
        return std::nullopt;
    }
}

// "Choice|Mark" gives both flags in any letter case. One unknown word spoils the whole value and
// gives nullopt.
std::optional<int32_t> LanguageTable::ParseFlags(const Text& text) {
    static const struct {
        Text word;
        int32_t flag;
    } words[] = {{u"choice", LanguageRecord::Chosen},
                 {u"mark", LanguageRecord::Marked},
                 {u"hidden", LanguageRecord::Hidden}};
    if (text.IsEmpty()) return LanguageRecord::NoFlags;

    int32_t flags = 0;
    for (const Text& part : TextTools::SplitWithFlag(StringUtil::ToLowerCase(text), u"|", true)) {
        const auto word = std::find_if(
            std::begin(words), std::end(words), [&](const auto& row) { return row.word == part; });
        if (word == std::end(words)) return std::nullopt;
        flags |= word->flag;
    }
    return flags;
}

void LanguageTable::Parse(const Bytes& bytes) {
    static const Pattern heading(u"^\\[(header|defaults|languages)\\s*([^\\]\\s]*)\\]$", LetterCase::Ignored);
    static const Pattern assignment(u"^([^=]+)=(.*)$");

    // Null bytes keep the records of an earlier call; any others replace them.
    if (bytes.IsNull()) return;
    records.clear();
    defaultFlags = LanguageRecord::NoFlags;
    // Null at the start too, so lines before the first heading are skipped.
    Text section;  // null: its lines are skipped
    std::vector<Text> taken;
    int number = 0;
    for (const Text& line : TextTools::SplitText(TextTools::DecodeText(bytes), u"\n")) {
        ++number;
        if (line.IsEmpty() || line.StartsWith(u"#")) continue;
        // A heading with a variant is read only if that is the configured one. It also counts as
        // taken: with index 1, a "[languages]" after "[languages en]" is skipped, while in the
        // reverse order both are read and their records follow each other.
        if (const auto match = heading.Find(line.View())) {
            section = StringUtil::ToLowerCase(Text(match->groups[0]));
            const Text variant(match->groups[1]);
            // A general section holds only as the first of its kind.
            const bool isRepeated = section != u"header" && std::ranges::find(taken, section) != taken.end();
            if (variant.IsEmpty() ? isRepeated : variant != ConfiguredVariant())
                section = nullptr;
            else
                taken.push_back(section);
            continue;
        }
        if (section.IsNull()) continue;
        const auto match = assignment.Find(line.View());
        const auto group = [&](size_t i) { return Text(match->groups[i]).Trim(); };
        // The groups are read only after `match` has been tested, since the lambda uses it
        // unchecked. A heading of an unknown kind inside a section that is read ends here as an
        // error too.
        if (!match || !ApplyLine(section, StringUtil::ToLowerCase(group(0)), group(1)))
            throw FormatError("table of languages, line " + std::to_string(number) + ": can't understand \"" +
                              line.ToUtf8() + "\"");
    }

    // Among equal orders the first comes first.
    for (size_t i = 0; i < records.size(); ++i) records[i].order += static_cast<int32_t>(records.size() - i);
}

// False makes Parse throw: for a value that can't be read, and for an order or flags before the
// first code. Unknown keys and keys of other sections are accepted and ignored.
bool LanguageTable::ApplyLine(const Text& section, const Text& key, const Text& value) {
    if (section == u"header" && key == u"version") {
        const std::optional<int32_t> number = ParseNumber(value);
        version = number.value_or(version);
        return number.has_value();
    }
    if (section == u"defaults" && key == u"flags") {
        const std::optional<int32_t> flags = ParseFlags(value);
        defaultFlags = flags.value_or(defaultFlags);
        return flags.has_value();
    }
    if (section != u"languages") return true;

    if (key == u"code") {
        // The "!" may stand anywhere in the value: "!zh-TW" gives the code "zh-tw", hidden. The
        // record stays open for the order and flags lines that follow.
        const bool isHidden = value.IndexOf(u'!') >= 0;
        const Text code = StringUtil::ToLowerCase(value.Replace(u"!", u"")).Trim();
        records.push_back(
            {.code = code, .flags = isHidden ? LanguageRecord::Hidden : LanguageRecord::NoFlags});
        return true;
    }
    if (key != u"order" && key != u"flags") return true;
    if (records.empty()) return false;
    LanguageRecord& record = records.back();
    const std::optional<int32_t> number = key == u"order" ? ParseNumber(value) : ParseFlags(value);
    if (!number) return false;
    // Times 100 leaves room for the small number that Parse adds at the end: three records of
    // order 2 become 203, 202 and 201. Flags are added to those already set, so "choice" after a
    // "!" code leaves it hidden.
    if (key == u"order")
        record.order = *number * 100;
    else
        record.flags = record.flags == LanguageRecord::NoFlags ? *number : record.flags | *number;
    return true;
}

// "pt-BR" is looked up as "pt-br" and then as "pt"; the result carries the code of the record
// found, here "pt".
LanguageRecord LanguageTable::Resolve(const Text& code) const {
    const Text full = StringUtil::ToLowerCase(code).Trim();
    const int32_t hyphen = full.IndexOf(u'-');
    const Text language = hyphen < 0 ? full : full.Substring(0, hyphen);

    LanguageRecord result{.code = full};
    for (const Text& wanted : {full, language}) {
        // Searched from the end, so the last record of a code wins, such as one from a variant
        // section after the general one.
        const auto found = std::find_if(records.rbegin(), records.rend(), [&](const LanguageRecord& record) {
            return record.code == wanted;
        });
        if (found == records.rend()) continue;
        result = *found;
        break;
    }
    // The defaults of the table come before those of the configuration, so they also apply to
    // codes without a record.
    if (result.flags == LanguageRecord::NoFlags) result.flags = defaultFlags;

    const std::optional<Standing> standing =
        DefaultStanding(language == BaseLanguages[0].code, language == BaseLanguages[1].code, packPresent);
    const Standing otherwise = standing.value_or(Standing{0, 0});
    if (result.order == LanguageRecord::NoOrder) result.order = otherwise.order;
    if (result.flags == LanguageRecord::NoFlags) result.flags = otherwise.flags;
    // DefaultStanding can itself answer NoFlags, for a single first base language; callers get 0
    // instead of that marker.
    if (result.flags == LanguageRecord::NoFlags) result.flags = 0;
    return result;
}

}  // namespace vorel
