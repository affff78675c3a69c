/*
 * Merges an export of the game's texts with translations from earlier files and shortens repeated
 * texts to formulas. MergeTranslations drives one TranslationMerge through a fixed order of steps:
 * read the export and add keys and source texts from the table, take over earlier translations,
 * refer repeats to their first occurrence, log the progress, write. The steps hand their results
 * on through the records, where reused and sameAs mark what needs no more translating. Earlier
 * records are found by entry key and source texts, since their numbers may differ from those of
 * the export.
 */
#include <algorithm>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/Locale.h"
#include "library/foundation/text/Pattern.h"
#include "library/foundation/text/StringUtil.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"
#include "library/storage/files/ResourcePack.h"
#include "library/storage/files/TextTools.h"
#include "library/text/languages/LanguageCatalog.h"
#include "library/text/languages/TextResources.h"
#include "library/text/translation/TextMarkup.h"
#include "library/text/translation/TranslationExport.h"
#include "library/text/translation/TranslationFileWriter.h"
#include "library/text/translation/TranslationFiles.h"

namespace vorel {

namespace {

constexpr Text EarlierFilesPack = u"translations.pack";

/// "Level 3:" and "Level" differ only in their tails.
struct TrailingSplitText {
    explicit TrailingSplitText(const Text& text) {
        // Without any other character the search gives npos, and adding 1 wraps it to 0: "100%" is
        // all tail and its body is empty. A space belongs to the body, so "Level 3:" splits into
        // "Level " and "3:".
        const size_t end = text.View().find_last_not_of(u"0123456789!?.:%+-…") + 1;
        body = Text(text.View().substr(0, end));
        tail = Text(text.View().substr(end));
    }

    Text body, tail;
};

int32_t CountCharacters(const TranslationRecord& record) {
    int32_t count = 0;
    for (const Text& text : *record.translations) count += text.Length();
    return count;
}

RecordTable ReadRecords(const Text& text) {
    const RecordTable records = ParseTranslationRecords(text);
    // The table is const, but the records behind its references are not: quotation marks that the
    // parser left doubled become single in place.
    for (const Ref<TranslationRecord>& record : records)
        if (record)
            for (Text& translation : *record->translations) translation = translation.Replace(u"\"\"", u"\"");
    return records;
}

Text FolderOf(const Text& name) {
    const int32_t end = name.LastIndexOf(u'/');
    // The slash stays, so that a file name can be appended directly. A name without a folder gives
    // null, which TakeOverEarlierFiles skips.
    return end < 0 ? Text() : name.Substring(0, end + 1);
}

/// The translation file of the folder that fits the user's locale best; null: none does.
Text FindFileForUser(const ResourcePack& pack, const Text& folder) {
    const Locale& locale = Locale::GetCurrent();
    const Text language = StringUtil::ToLowerCase(locale.GetLanguage());
    Text related;
    for (const Text& name : pack.ListEntryNames()) {
        if (FolderOf(name) != folder || !name.EndsWith(TextResources::LanguageFileExtension)) continue;
        const Text code = TextResources::ReadLanguageFileInfo(pack.ReadBytes(name)).code;
        if (code.IsNullOrEmpty()) continue;
        // A code equal to the whole locale wins at once, wherever it stands in the list. Otherwise
        // the first file with the bare language serves: "pt" can stand in for "pt-BR", but "pt-PT"
        // can't.
        if (StringUtil::EqualsIgnoreCase(code, locale.ToText())) return name;
        if (related.IsNull() && StringUtil::EqualsIgnoreCase(code, language)) related = name;
    }
    return related;
}

/// An export that takes over what is translated already.
class TranslationMerge {
public:
    TranslationMerge(const Text& exportText, const Text& tableText) : records(ReadRecords(exportText)) {
        // The header ends before the first line that starts with a quoted number; that line break
        // isn't part of it.
        const int32_t headerEnd = exportText.IndexOf(u"\n\"#");
        if (headerEnd < 0) throw FormatError("translation export: there is no text to translate");
        header = exportText.Substring(0, headerEnd);
        code = TextResources::ReadLanguageFileInfo(StringUtil::ToUtf8Bytes(header)).code;

        const RecordTable table = ParseTextTable(tableText).records;
        // Both tables are indexed by number, so the shorter one sets the limit. A record that the
        // table lacks gets no source texts, and ReferToRepeats then passes it over.
        for (size_t id = 0; id < std::min(records.size(), table.size()); ++id) {
            if (!records[id] || !table[id]) continue;
            records[id]->entryKey = table[id]->entryKey;
            records[id]->sourceTexts = table[id]->sourceTexts;
        }
    }

    void TakeOverEarlierFiles();
    void ReferToRepeats();
    MergedTranslations Write(ReusedTexts reused) const;
    void LogProgress(int32_t total) const;
    int32_t CountAll() const;

private:
    void TakeOver(const ResourcePack& pack, const Text& folder, const Text& file);
    void TakeOverHeader(const Text& earlier);

    Text header, suffix;
    Text code;  // of the language that was exported
    RecordTable records;
};

void TranslationMerge::TakeOverEarlierFiles() {
    std::optional<ResourcePack> pack = ResourcePack::FindShipped(EarlierFilesPack);
    if (!pack) return;
    pack->SetLocalizeText(false);
    std::unordered_set<Text> folders;
    for (const Text& name : pack->ListEntryNames()) {
        const Text folder = FolderOf(name);
        // Several files can share a folder, but it is handled only once, when its first entry
        // comes up.
        if (folder.IsNull() || !folders.insert(folder).second) continue;
        const Text file = FindFileForUser(*pack, folder);
        if (!file.IsNull()) TakeOver(*pack, folder, file);
    }
}

void TranslationMerge::TakeOver(const ResourcePack& pack, const Text& folder, const Text& file) {
    static const Pattern nameSuffix(u"_([^/.]+)\\.csv$");
    const Bytes bytes = pack.ReadBytes(file);
    // An export in one of the two base languages accepts the file found for the user whatever its
    // code. Any other export needs a file of its own language.
    const bool isTranslation = code != BaseLanguages[0].code && code != BaseLanguages[1].code;
    if (isTranslation && !StringUtil::EqualsIgnoreCase(code, TextResources::ReadLanguageFileInfo(bytes).code))
        return;  // two languages make no file

    // The header patterns end a value only at a quotation mark or a line feed, so a carriage
    // return would become part of an unquoted value.
    const Text text = DecodeTranslationFile(bytes).Replace(u"\r", u"");
    TakeOverHeader(text);
    // For "old/texts_fr.csv" this is "fr". With several folders the last match stays.
    if (const auto match = nameSuffix.Find(file.View())) suffix = Text(match->groups[0]);

    const TextTable table = ReadTextTable(pack.ReadBytes(folder + MasterTableName));
    const RecordTable earlier = ReadRecords(text);
    ExpandFormulas(earlier);  // they name records by numbers that may have changed since
    // Earlier translations and the table of the same folder agree in their numbers, so they are
    // joined by number here. Only afterwards can entry key and source texts lead to them. One
    // untranslated cell rules out the whole record.
    for (size_t id = 0; id < std::min(earlier.size(), table.records.size()); ++id) {
        if (!earlier[id] || !table.records[id]) continue;
        const std::vector<Text>& texts = *earlier[id]->translations;
        const bool isTranslated = std::none_of(texts.begin(), texts.end(), [](const Text& each) {
            return each.StartsWith(TextMarkup::Untranslated);
        });
        if (isTranslated) table.records[id]->translations = earlier[id]->translations;
    }

    for (const Ref<TranslationRecord>& record : records) {
        // A translation that differs from the source and came with the export is kept. One reused
        // from a folder before may be replaced again, so later folders win.
        const bool isNewer = record && !record->reused && *record->translations != record->sourceTexts;
        if (!record || isNewer) continue;
        const auto entry = table.entries.find(record->entryKey);
        if (entry == table.entries.end()) continue;
        const auto same = std::find_if(entry->second.begin(), entry->second.end(), [&](const auto& each) {
            return !each->translations->empty() && each->sourceTexts == record->sourceTexts;
        });
        if (same == entry->second.end()) continue;
        // Both records now share one list; changing its texts in place would change them for both.
        record->translations = (*same)->translations;
        record->reused = true;
    }
}

// Puts the earlier file's display name, code and scale into the header, each only if both texts
// have it. The code member stays as exported, since TakeOver still compares it for later folders.
void TranslationMerge::TakeOverHeader(const Text& earlier) {
    static const Pattern values[] = {Pattern(u"@display\"?,\"?([^\"\\n]*)"),
                                     Pattern(u"@code\"?,\"?([^\"\\n]*)"),
                                     Pattern(u"@scale\"?,\"?([^\"\\n]*)")};
    for (const Pattern& value : values) {
        const auto from = value.Find(earlier.View()), to = value.Find(header.View());
        if (!from || !to) continue;
        // The match is a view into the header, so the distance between the pointers is the value's
        // position. It must be worked out before the header is replaced, and anew for each value.
        const auto start = static_cast<int32_t>(to->groups[0].data() - header.View().data());
        const auto end = start + static_cast<int32_t>(to->groups[0].size());
        header = header.Substring(0, start) + Text(from->groups[0]) + header.Substring(end);
    }
}

void TranslationMerge::ReferToRepeats() {
    struct First {
        Ref<TranslationRecord> record;
        Text translation, tail;
    };
    std::unordered_map<Text, First> firsts;  // by the body of the source text
    for (const Ref<TranslationRecord>& record : records) {
        // Only single texts can be referred to; a record that fills several cells keeps its own
        // translations.
        if (!record || record->sourceTexts.size() != 1 || record->translations->size() != 1) continue;
        const Text& source = record->sourceTexts[0];
        const Text own = record->translations->front();
        const TrailingSplitText split(source);
        if (split.body.IsEmpty()) continue;
        // The first record with a body keeps its place in the map and its own translation, so a
        // reference never leads to another reference.
        const auto [known, isFirst] = firsts.try_emplace(split.body, First{record, own, split.tail});
        const First& first = known->second;
        // The formula cuts the tail off the end of the first translation, which works only if the
        // translation ends with it too. If not, later records with this body stay as they are.
        if (isFirst || !first.translation.EndsWith(first.tail)) continue;

        // The reference must not take the place of a translation that says something else.
        const int32_t tailLength = first.tail.Length();
        // If "Level 3:" became "Niveau 3:", the tail has 2 characters, and for "Level 4" this
        // gives "Niveau " and "4", thus "Niveau 4".
        const Text meant =
            first.translation.Substring(0, first.translation.Length() - tailLength) + split.tail;
        if (own != source && own != meant) continue;

        Text reference = u"#" + TextTools::PadNumberLeft(first.record->id, 5, u'0');
        if (split.tail != first.tail) {
            // With 12 as the first record's number, "Level 4" becomes "=MID(#00012,1,-2)'4'"; a
            // text with the same tail needs just "=#00012".
            reference = u"MID(" + reference + u",1,-" + BoxedInt::ToText(tailLength) + u")";
            if (!split.tail.IsEmpty()) reference += u"'" + split.tail + u"'";
        }
        // A new list, because the old one may be shared with other records.
        record->translations = MakeRef<std::vector<Text>>(1, u"=" + reference);
        record->sameAs = first.record;
    }
}

MergedTranslations TranslationMerge::Write(ReusedTexts reused) const {
    TranslationFileWriter open(header), done(header);
    bool anyDone = false;
    for (const Ref<TranslationRecord>& record : records) {
        if (!record) continue;
        const Ref<TranslationRecord> same = record->sameAs.lock();
        // A repeat goes where the record it refers to goes, so that the formula and its target
        // stay in the same file.
        const bool isDone = reused == ReusedTexts::Apart && (same ? same->reused : record->reused);
        (isDone ? done : open).AddRecord(record->id, *record->translations);
        anyDone |= isDone;
    }
    return {.suffix = suffix, .firstText = open.ToText(), .secondText = anyDone ? done.ToText() : Text(u"")};
}

int32_t TranslationMerge::CountAll() const {
    int32_t count = 0;
    for (const Ref<TranslationRecord>& record : records)
        if (record) count += CountCharacters(*record);
    return count;
}

void TranslationMerge::LogProgress(int32_t total) const {
    int32_t remaining = 0;
    // These records still have the texts that CountAll counted, so the remainder can't exceed the
    // total.
    for (const Ref<TranslationRecord>& record : records)
        if (record && !record->reused && record->sameAs.expired()) remaining += CountCharacters(*record);
    // 2000 characters with 500 remaining give 1500 * 100 / 2000 = 75. The product is taken in 64
    // bits, as it could overflow 32. Division rounds down, so 100 means that nothing remains; an
    // empty export counts as done.
    const int64_t percent = total == 0 ? 100 : (int64_t{total} - remaining) * 100 / total;
    DebugLog::Log(u"translation export: " + BoxedInt::ToText(total) + u" characters, " +
                  BoxedInt::ToText(remaining) + u" to translate, " + BoxedLong::ToText(percent) + u" % done");
}

}  // namespace

MergedTranslations TextResources::MergeTranslations(const Text& exportText, const Text& tableText,
                                                    ReusedTexts reused) {
    TranslationMerge merge(exportText, tableText);
    // Counted before the merge, which replaces texts by others of different length.
    const int32_t total = merge.CountAll();
    merge.TakeOverEarlierFiles();
    // Must follow the takeover: a formula differs from its source text, so TakeOver would mistake
    // it for a newer translation and keep it.
    merge.ReferToRepeats();
    merge.LogProgress(total);
    return merge.Write(reused);
}

}  // namespace vorel
