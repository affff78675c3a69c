#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <utility>
#include <vector>

#include "library/foundation/lists/Array.h"
#include "library/foundation/program/Locale.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/Error.h"
#include "library/foundation/values/Ref.h"
#include "library/text/languages/LanguageFileInfo.h"
#include "library/text/languages/LanguageTable.h"
#include "library/text/translation/TextMarkup.h"
#include "library/text/translation/TranslationExport.h"

namespace vorel {

struct TextTables;
class TranslationCache;

/// A language that the player can choose.
struct LanguageRow {
    Text displayName;
    Text selector;  // what `TextResources::SetLanguage` takes
    Text code;
};

/// The language for the first of these locales that has one; null when none has.
const LanguageRow* FindLanguage(std::span<const LanguageRow> rows, std::span<const Locale> wanted);

enum class Persist { No, Yes };

/// Turns the texts of the program into the language of the player. The program passes the text itself, as it
/// is written for the second base language, English; one without a translation comes back unchanged.
///
/// Any thread may translate. Only the main thread changes the language or the tables.
class TextResources {
public:
    // Translating

    /// Null and empty texts stay what they are.
    static Text Translate(const Text& text, TabbedText tabbed = TabbedText::ByParts);
    /// Translates both, and fills the numbered places of the first with the parts of the second, which tabs
    /// separate.
    static Text TranslateWithArgs(const Text& text, const Text& arguments);
    /// Fills "{0}", "{1}" and so on with the translated parts of `arguments`, which tabs separate.
    static Text FormatWithArguments(const Text& text, const Text& arguments);
    static Text TranslateWithNumber(const Text& text, int64_t number);
    /// For texts drawn from tables: looks them up there and among the terms, without the other rules.
    static Text TranslateFromTable(const Text& text);
    /// What the developers' dictionary has for the text, with a colour at its head kept; else the text
    /// itself.
    static Text LookupKeepingTagPrefix(const Text& text);
    /// Texts and their replacements that this dictionary starts with, from the next change of language on.
    static inline std::vector<std::pair<Text, Text>> extraTagPairs;
    /// Once a frame: forgets translations that are no longer asked for.
    static void PurgeCache();

    /// Rewrites a text for a font that can't shape the letters of its language by itself: for the language
    /// of `GetGlyphFontRules`, and no other.
    static Text ConvertText(const Text& text);

    // The language

    static int32_t GetLanguageIndex();
    static bool IsBaseLanguage() { return GetLanguageIndex() == 0; }    // with its layout for wide letters
    static bool IsSecondLanguage() { return GetLanguageIndex() == 1; }  // English or any loaded language
    static Text CurrentLanguageCode();                                  // never null or empty
    static bool IsLanguageFamily();  // written without spaces between words
    /// Whether the platform's host, or else the language, is that of the first base language.
    static bool IsBaseLanguageHost();

    /// The folder of the current base language among the shipped files.
    static Text GetPerLanguageText() { return GetPerLanguageTextAt(GetLanguageIndex()); }
    static Text GetPerLanguageTextAt(int32_t index);
    /// The codes of the loaded language, the closest first; null when none is loaded.
    static Array<Text> GetFallbackCodes();
    static Text GetRequestedLanguageCode();
    /// The selector of the language that was last downloaded; null for none.
    static Text GetStoredPreference();

    // Choosing the language

    /// Lists the languages, and loads the one that the player chose or that fits the user's locale.
    static void Initialize();
    /// Back to the state before any start.
    static void Reset();
    /// Loads a language of the list, or a downloaded one by its code or address; `data` is its file where it
    /// isn't stored yet. False when that fails: then everything stays as it was. A base language raises its
    /// errors.
    static bool SetLanguage(const Text& selector, const Bytes& data, Persist persist);
    static const std::vector<LanguageRow>& GetLanguageList() { return languageList; }
    static LanguageFileInfo ReadLanguageFileInfo(const Bytes& bytes);

    static constexpr Text LanguagePackName = u"languages.pack";
    static constexpr Text LanguageFileExtension = u".csv";
    static constexpr Text DownloadedFileName = u"language.csv";  // among the user's files

    // The notice that there are more languages than when the player last looked

    static void CheckLanguageCount();
    static void SaveLanguageCount();  // the player has seen the list
    static bool HasNewLanguages() { return languageCountState == 2; }

    /// Called before texts are translated otherwise. The text boxes set it, which keep what they have laid
    /// out.
    static inline void (*onTextsChange)() = nullptr;

    // Switches

    /// Off: texts are shown as they are written. What was translated of late stays until it's forgotten.
    static bool GetSegmentMode();
    static void SetSegmentMode(bool on);
    /// Whether the calling thread reads shipped files in the variants of the player's language.
    static bool GetThreadSwitch() { return !threadSwitchOff; }
    static void SetThreadSwitch(bool on) { threadSwitchOff = !on; }

    // Tables of {text, translation}; null: none. Rows without a translation are left out.

    /// Reads the tables from the shipped texts, or calls the loader that was set in their place. What fails
    /// is logged.
    static void LoadShippedPairTables();
    /// For developers: further pairs, from data files that are shipped in two languages, and rules that
    /// replace parts of texts.
    static void LoadShippedTables();

    /// The bytes of a shipped table with its texts in the current language.
    static Bytes SubstituteEntryTexts(const Text& name, const Bytes& bytes);

    // Translation files for translators. Any thread, while the language stays.

    /// All texts of the game, with the translations that there are. `version` 152 stands for 1.52.
    static TranslationExport ResolveLanguageStrings(bool fromFirstBase, int32_t version,
                                                    ReusedTexts reused = ReusedTexts::AmongOthers);
    /// Brings an export of that table up to date: takes over the translations of older files, and lets
    /// records that repeat others refer to them.
    static MergedTranslations MergeTranslations(const Text& exportText, const Text& tableText,
                                                ReusedTexts reused);

    // Nothing asks for these now

    // Translating
    template <typename T>
    static Text TranslateWithObject(const Text& text, const T& object) {
        return TranslateWithArgs(text, object.ToText());
    }
    static bool IsConvertEnabled() { return convertEnabled; }
    static void SetConvertEnabled(bool on) { convertEnabled = on; }

    // The language
    static int32_t LanguageIndexForLocale(const Locale& locale);
    static int32_t GetLanguageNumber();  // as `LanguageCatalog` numbers them
    static bool IsSecondLanguageFamily();

    // Choosing the language
    static const LanguageTable& GetLanguageRecordTable() { return languageTable; }
    static LanguageRecord GetCurrentLanguageRecord();
    static bool IsCurrentLanguageFlagged();  // as one whose choice is kept

    // The notice that there are more languages than when the player last looked
    static void ClearLanguageCount();
    static int32_t SetLanguageCountState(int32_t state) { return languageCountState = state; }

    // Switches
    static bool IsDefaultCodeSegmentMode();  // on, in English, by the layout for narrow letters
    static bool IsDebugMode();

    // Tables of {text, translation}
    static void SetPairTable(const Array<Array<Text>>& rows);
    static void SetLengthIndexedPairs(const Array<Array<Text>>& rows);
    static void SetPairTableLoader(std::function<void()> loader);

private:
    static TranslationCache& Cache();
    static Ref<const TextTables> Tables();
    /// Puts a changed copy of the tables in force.
    static void Change(const std::function<void(TextTables&)>& change);
    /// Puts the tables of another language in force.
    static void Install(TextTables tables);
    static void TellOfFailure(int32_t dialogKind, const Error& error);

    static void ListLanguages();
    static void ChooseLanguage();
    static void LoadFirstLanguage();

    static inline LanguageTable languageTable;
    static inline std::vector<LanguageRow> languageList, hiddenLanguageList;
    static inline int32_t languageCountState = 0;  // 0: not compared yet, 1: nothing new, 2: more languages

    static inline std::function<void()> pairTableLoader;
    static inline bool convertEnabled = true;
    static inline thread_local bool threadSwitchOff = false;
};

/// While one lives, this thread reads shipped files as they are, whatever the player's language.
class [[nodiscard]] PlainFilesGuard {
public:
    PlainFilesGuard() { TextResources::SetThreadSwitch(false); }
    ~PlainFilesGuard() { TextResources::SetThreadSwitch(before); }
    PlainFilesGuard(const PlainFilesGuard&) = delete;
    PlainFilesGuard& operator=(const PlainFilesGuard&) = delete;

private:
    bool before = TextResources::GetThreadSwitch();
};

}  // namespace vorel
