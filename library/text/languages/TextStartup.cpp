/*
 * Brings up the player's language at the start of the program. Listing joins the base languages
 * with those of the shipped pack, sorts them and parts the hidden ones from those on offer.
 * Choosing then settles on a selector from the stored settings and the user's locales, and only
 * writes it to the `PrefsStore`. Loading reads it back from there, so the three steps must run in
 * this order.
 */
#include <algorithm>
#include <string>
#include <utility>

#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/text/StringUtil.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"
#include "library/storage/files/InputRecordReplay.h"
#include "library/storage/files/PrefsStore.h"
#include "library/storage/files/ResourcePack.h"
#include "library/storage/files/StoragePaths.h"
#include "library/storage/files/TextTools.h"
#include "library/text/languages/LanguageCatalog.h"
#include "library/text/languages/LetterScale.h"
#include "library/text/languages/PreferenceKeys.h"
#include "library/text/languages/TextResources.h"
#include "library/text/translation/TextTables.h"
#include "library/text/translation/TranslationCache.h"

namespace vorel {

namespace {

constexpr Text LanguageTableEntry = u"languages.txt";
constexpr Text SecondFileMark = u"-2";
constexpr Text SeparatorTableName = u"separators.csv";

// Takes the decimal code of one UTF-16 unit, so "65" gives 'A'. Codes outside 0 to 65535 throw,
// since the cast would otherwise cut them down to another character.
char16_t ParseUnit(const Text& text) {
    const int32_t unit = BoxedInt::Parse(text);
    if (unit < 0 || unit > 0xFFFF) throw FormatError("separators: no character " + text.ToUtf8());
    return static_cast<char16_t>(unit);
}

/// Lines of "table,code between lines,code between cells".
std::unordered_map<Text, EntrySeparators> ParseSeparators(const Bytes& bytes) {
    std::unordered_map<Text, EntrySeparators> separators;
    for (const Text& line : TextTools::Split(TextTools::DecodeText(bytes).Replace(u"\r", u""), u"\n", {})) {
        const Array<Text> fields = TextTools::Split(line, u",", {});
        // The line "Items.csv,10,9" sets a line feed between lines and a tab between cells, under
        // the key "items.csv". A later line for the same table replaces the earlier one.
        separators[StringUtil::ToLowerCase(fields[0])] = {ParseUnit(fields[1]), ParseUnit(fields[2])};
    }
    return separators;
}

/// One row for each language of the pack; a language can have two files.
void AddPackedLanguages(const ResourcePack& pack, std::vector<LanguageRow>& rows) {
    // Rows before this index are the base languages. The search below starts after them, so a file
    // of the pack never merges into a base language.
    const size_t baseCount = rows.size();
    for (const Text& name : pack.ListEntryNames()) {
        if (name.Contains(u"/") || !name.EndsWith(TextResources::LanguageFileExtension)) continue;
        const LanguageFileInfo info = TextResources::ReadLanguageFileInfo(pack.ReadBytes(name));
        const LanguageRow own = {u"" + info.displayName, name, u"" + info.code};
        const auto row = std::find_if(
            rows.begin() + static_cast<ptrdiff_t>(baseCount), rows.end(), [&](const LanguageRow& known) {
                return known.displayName == own.displayName && known.code == own.code;
            });
        // Files with the same name and code share a row, with the marked file last. "fr.csv" and
        // "fr-2.csv" give the selector "fr.csv,fr-2.csv", whichever of them the pack lists first.
        if (row == rows.end())
            rows.push_back(own);
        else if (name.Contains(SecondFileMark))
            row->selector += u"," + name;
        else
            row->selector = name + u"," + row->selector;
    }
}

// Checks the numbers 2 to 14, each against the entry one below it in `LanguageEnabled`. Number 1
// isn't looked at, so it can't be switched off here.
bool IsSwitchedOff(const Text& code) {
    for (int32_t number = 2; number < 15; ++number)
        if (!GameConfig::LanguageEnabled[static_cast<size_t>(number - 1)] &&
            code == LanguageCatalog::CodeOfNumber(number))
            return true;
    return false;
}

/// The language that fits the locale best; null when none does.
const LanguageRow* FindByLocale(std::span<const LanguageRow> rows, const Locale& locale) {
    const Text language = StringUtil::ToLowerCase(locale.GetLanguage());
    Text code = language + u"-" + StringUtil::ToLowerCase(locale.GetRegion());
    // A locale of French in Canada gives "fr-ca", unless the catalogue names a relative to look
    // for instead. `language` stays "fr" either way.
    if (const Text relative = LanguageCatalog::RelativeOf(code); !relative.IsNull())
        code = StringUtil::ToLowerCase(relative);

    const LanguageRow *exact = nullptr, *related = nullptr;
    // Runs through all rows, so the last match of each kind counts. A row with the full code beats
    // one that shares only the language: for "fr-ca", a row "fr-ca" wins over "fr" wherever it
    // stands.
    for (const LanguageRow& row : rows) {
        const Text own = StringUtil::ToLowerCase(row.code);
        if (own == code) exact = &row;
        if (own == language || own.StartsWith(language + u"-")) related = &row;
    }
    return exact ? exact : related;
}

}  // namespace

const LanguageRow* FindLanguage(std::span<const LanguageRow> rows, std::span<const Locale> wanted) {
    // The order of the locales outweighs the closeness of the match: a related language for the
    // first beats an exact one for the second.
    for (const Locale& locale : wanted)
        if (const LanguageRow* row = FindByLocale(rows, locale)) return row;
    return nullptr;
}

// Reads lines of "@key,value" from the head of the file and stops at the first line without a
// comma or without the '@', an empty line included. Unknown keys are passed over, and null bytes
// give an empty info.
LanguageFileInfo TextResources::ReadLanguageFileInfo(const Bytes& bytes) {
    static const Pattern quoted(u"^\\s*\"(.*)\"\\s*$"), number(u"([\\d.]+)");
    LanguageFileInfo info;
    if (bytes.IsNull()) return info;

    const auto unquoted = [](const Text& text) { return quoted.ReplaceAll(text, u"$1"); };
    const Text text = DecodeTranslationFile(bytes);
    for (std::u16string_view rest = text.View(); !rest.empty();) {  // line by line: only the head counts
        const size_t end = std::min(rest.find_first_of(u"\r\n"), rest.size());
        const Text line(rest.substr(0, end));
        // Takes two characters for a carriage return with line feed, else one. The limit covers a
        // last line without a line end, where there is nothing more to remove.
        rest.remove_prefix(std::min(end + (rest.substr(end).starts_with(u"\r\n") ? 2 : 1), rest.size()));
        const int32_t comma = line.IndexOf(u',');
        if (comma < 0) break;
        const Text key = StringUtil::ToLowerCase(unquoted(line.Substring(0, comma)).Trim());
        // Only the first comma separates, so a value may contain more of them. From "1.52 b" in
        // quotes, the version keeps 1.52.
        const Text value = unquoted(line.Substring(comma + 1));
        if (!key.StartsWith(u"@")) break;
        if (key == u"@display") info.displayName = value;
        if (key == u"@code") info.code = CleanLanguageCode(value);
        if (key == u"@scale") info.scale = value;
        if (key == u"@title") info.extra = value;
        if (key == u"@version")
            if (const auto match = number.Find(value.View())) info.extraCapture = Text(match->groups[0]);
    }
    // Waits until the whole head is read, because "@code" may come after "@display". A name from
    // the catalogue takes precedence over the file's own.
    const Text known = LanguageCatalog::DisplayNameOf(info.code);
    if (!known.IsNull()) info.displayName = known;
    info.name = DefaultLanguageName;
    return info;
}

// Leaves the stored settings alone. The emptied list is what makes the next `Initialize` list the
// languages again.
void TextResources::Reset() {
    pairTableLoader = nullptr;
    languageTable = {};
    languageList.clear();
    hiddenLanguageList.clear();
    Cache().SetTables(MakeRef<const TextTables>(TextTables::AtStart()), TranslationCache::Results::Forget);
}

void TextResources::Initialize() {
    SetThreadSwitch(true);
    if (GameConfig::TitlesStartFresh) {
        Reset();
        LetterScale::SetDefaultPercent(100);
        LetterScale::SetSizeFactor(0);
    }
    // A later start keeps the list it has, but chooses and loads again.
    if (languageList.empty()) ListLanguages();
    ChooseLanguage();
    LoadFirstLanguage();
    CheckLanguageCount();

    const bool isForDevelopers =
        GameConfig::DevelopmentMode || InputRecordReplay::GetDevOverrideMode() != InputRecordReplay::Off;
    if (isForDevelopers && PrefsStore::GetString(PreferenceKeys::ShippedTables) == u"on") LoadShippedTables();
}

void TextResources::ListLanguages() {
    std::vector<LanguageRow> rows;
    for (const BaseLanguage& base : BaseLanguages)
        rows.push_back({base.displayName, base.selector, base.code});
    // `languageList` isn't cleared here: rows are only added to it, so it must be empty on entry,
    // which `Initialize` checks.
    languageTable = {};
    hiddenLanguageList.clear();
    try {
        if (const auto pack = ResourcePack::FindShipped(LanguagePackName)) {
            languageTable.packPresent = true;
            if (pack->Exists(LanguageTableEntry)) languageTable.Parse(pack->ReadBytes(LanguageTableEntry));
            AddPackedLanguages(*pack, rows);
        }
    } catch (const Error& error) {
        // Set again because the error may come from finding the pack, before the first assignment.
        // Languages added before the error stay in `rows`.
        languageTable.packPresent = true;  // though damaged
        DebugLog::LogObject(error);
        if (GameConfig::LoggingEnabled) TellOfFailure(2, error);
    }

    const auto order = [](const LanguageRow& row) { return languageTable.Resolve(row.code).order; };
    // Highest order first, so 2, -1, 5 becomes 5, 2, -1. Equal orders keep their sequence, with
    // base languages ahead of packed ones.
    std::stable_sort(rows.begin(), rows.end(), [&](const LanguageRow& a, const LanguageRow& b) {
        return order(a) > order(b);
    });
    for (LanguageRow& row : rows) {
        // Must be read before the row is moved away, which may empty its code.
        const LanguageRecord record = languageTable.Resolve(row.code);
        const bool isHidden = record.HasFlag(LanguageRecord::Hidden) || IsSwitchedOff(record.code);
        (isHidden ? hiddenLanguageList : languageList).push_back(std::move(row));
        // Hidden languages must not count for `anyChosen` and `anyMarked`, which speak of
        // languages on offer.
        if (isHidden) continue;
        languageTable.anyChosen |= record.HasFlag(LanguageRecord::Chosen);
        languageTable.anyMarked |= record.HasFlag(LanguageRecord::Marked);
    }
}

void TextResources::ChooseLanguage() {
    const Locale& locale = Locale::GetCurrent();
    const Text selector = PrefsStore::GetString(PreferenceKeys::Language);
    const bool isHidden = std::any_of(hiddenLanguageList.begin(),
                                      hiddenLanguageList.end(),
                                      [&](const LanguageRow& row) { return row.selector == selector; });
    // Compared before the next line stores the present locale; the other way round, a move would
    // never be noticed.
    const bool hasMoved = PrefsStore::GetString(PreferenceKeys::Locale) != locale.ToText();
    PrefsStore::SetString(PreferenceKeys::Locale, locale.ToText());

    const LanguageRow* choice = FindLanguage(languageList, Locale::GetPreferred());
    // Who made do with a base language gets their own as soon as an update brings it.
    const bool isMakeshift = PrefsStore::GetInt(PreferenceKeys::LanguageFitsLocale) == 0 &&
                             (selector.IsEmpty() || (choice && selector.StartsWith(BaseSelectorPrefix)));
    // A stored choice stays only if some offered language has the flag `Chosen`, the locale is the
    // same, and the choice is neither hidden nor makeshift. If a French user was given a base
    // language and French is now listed, `isMakeshift` holds and French is taken.
    if (PrefsStore::HasKey(PreferenceKeys::Language)) {
        if (languageTable.anyChosen && !isMakeshift && !hasMoved && !isHidden) return;
        DebugLog::Log(u"language: chosen anew, in place of " + selector);
    }
    // Recorded before the fallback below, so that the first language of the list counts as
    // makeshift at later starts.
    PrefsStore::SetInt(PreferenceKeys::LanguageFitsLocale, choice ? 1 : 0);
    if (!choice && !languageList.empty()) choice = &languageList.front();
    if (choice)
        PrefsStore::SetString(PreferenceKeys::Language, choice->selector);
    else
        PrefsStore::DeleteKey(PreferenceKeys::Language);
}

void TextResources::LoadFirstLanguage() {
    const Bytes separators = StoragePaths::ReadAllBytes(DataKind::Shipped, SeparatorTableName);
    if (!separators.IsNull()) {
        const auto parsed =
            MakeRef<const std::unordered_map<Text, EntrySeparators>>(ParseSeparators(separators));
        // In force before `SetLanguage` runs. The map is held by reference, so later copies of the
        // tables share it.
        Change([&](TextTables& tables) { tables.entrySeparators = parsed; });
        if (!SetLanguage(PrefsStore::GetString(PreferenceKeys::Language, nullptr), nullptr, Persist::No))
            SetLanguage(nullptr, nullptr, Persist::No);  // the choice holds again once its files can be read
    } else {
        // Without the separator table no language file is loaded here; only the dictionary of
        // terms is built.
        Change([](TextTables& tables) { tables.BuildTermDictionary(); });
    }
    // With English alone, the other base language can't stay from an earlier start.
    if (GameConfig::LanguageIndex == 1 && GameConfig::SingleBaseLanguage &&
        CurrentLanguageCode() == BaseLanguages[0].code)
        SetLanguage(BaseLanguages[1].selector, nullptr, Persist::Yes);
}

LanguageRecord TextResources::GetCurrentLanguageRecord() {
    return languageTable.Resolve(CurrentLanguageCode());
}

bool TextResources::IsCurrentLanguageFlagged() {
    return GetCurrentLanguageRecord().HasFlag(LanguageRecord::Chosen);
}

}  // namespace vorel
