#include "library/storage/names/StoredTextTable.h"

#include <filesystem>
#include <mutex>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/LibraryException.h"
#include "library/foundation/text/Pattern.h"
#include "library/foundation/text/StringCodec.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/storage/files/StoragePaths.h"
#include "library/storage/files/TextTools.h"
#include "library/storage/records/BinarySerializer.h"

namespace vorel {
namespace {

constexpr Text FileName = u"stored-texts.txt";
constexpr int32_t LengthLimit = 128;  // longer texts are no names

/// Pairs of texts, one a line: what was stored, a tab, its translation.
struct Table {
    bool isLoaded = false;
    std::vector<Text> sources;  // in the order of the file
    std::unordered_map<Text, Text> translations;
    std::unordered_set<Text> results;  // all translations

    void Set(const Text& source, const Text& translation) {
        if (translations.insert_or_assign(source, translation).second) sources.push_back(source);
        results.insert(translation);
    }

    void AddFile(const Text& content) {
        for (const Text& line : TextTools::Split(content.Replace(u"\r", u""), u"\n", {})) {
            const Array<Text> fields = TextTools::Split(line, u"\t", {});
            if (fields.Length() >= 2) Set(fields[0], fields[1]);
        }
    }

    std::string ToFile() const {
        std::string content;
        for (const Text& source : sources) {
            if (!content.empty()) content += '\n';
            content += source.ToUtf8() + '\t' + translations.at(source).ToUtf8();
        }
        return content;
    }
};

std::mutex mutex;
Table table;  // guarded by the mutex

std::filesystem::path CollectedFile() {
    return engine::Folders::Data() / (GameConfig::KeyPrefix + FileName).ToUtf8();
}

/// Texts with letters, short enough for names, and neither addresses, markup nor templates.
bool CanBeTranslated(const Text& text) {
    static const Pattern letter(u"\\p{L}");
    if (text.IsNull() || text.Length() >= LengthLimit || !letter.IsIn(text)) return false;
    return !text.Contains(u"://") && !text.Contains(u"<") && !text.Contains(u"{");
}

Text ToKey(const Text& text) {
    return text.Replace(u"\r\n", u"\n").Replace(u"\n", u"\\n").Replace(u"\t", u"\\t").Replace(u"\r", u"");
}

void EnsureLoaded() {
    {
        const std::lock_guard lock(mutex);
        if (table.isLoaded) return;
    }
    StoredTextTable::LoadStoredTextTable();
}

}  // namespace

Text StoredTextTable::GetStoredTextTablePath() {
    return Text::FromUtf8(CollectedFile().native());
}

void StoredTextTable::LoadStoredTextTable() {
    const PlainTextScope plain;
    Table loaded;
    loaded.isLoaded = true;
    if (const auto collected = engine::Files::Read(CollectedFile()))
        loaded.AddFile(Text::FromUtf8({reinterpret_cast<const char*>(collected->data()), collected->size()}));
    try {
        // Last, so that its translations replace what was only collected.
        const Bytes shipped = StoragePaths::ReadAllBytes(DataKind::Shipped, FileName);
        if (!shipped.IsNull()) loaded.AddFile(StringCodec::DecodeUtf8(shipped));
    } catch (const StorageFileError& error) {
        DebugLog::LogObject(error);
    }
    // Not sooner: shipped files are read on the main thread, which may be waiting for the table.
    const std::lock_guard lock(mutex);
    table = std::move(loaded);
}

Text StoredTextTable::TranslateStoredText(const Text& text) {
    if (PlainTextScope::IsOpen() || !CanBeTranslated(text)) return text;
    EnsureLoaded();
    const std::lock_guard lock(mutex);
    const auto found = table.translations.find(ToKey(text));
    if (found == table.translations.end() || found->second == found->first)
        return text;  // not yet translated
    return found->second.Replace(u"\\n", u"\n").Replace(u"\\t", u"\t");
}

void StoredTextTable::RecordStoredText(const Text& text) {
    if (!GameConfig::DesktopMode || PlainTextScope::IsOpen() || !CanBeTranslated(text)) return;
    EnsureLoaded();
    const Text key = ToKey(text);
    {
        const std::lock_guard lock(mutex);  // also while writing, so that no older file replaces a newer one
        if (table.translations.contains(key) || table.results.contains(key)) return;
        table.Set(key, key);
        const std::string content = table.ToFile();
        engine::Files::Write(CollectedFile(),
                             {reinterpret_cast<const uint8_t*>(content.data()), content.size()});
    }
    DebugLog::Log(BoxedInt::ToText(text.Length()) + u" letters to translate: " + key);
}

}  // namespace vorel
