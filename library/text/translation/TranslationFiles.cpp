/*
 * Reads the shipped text table and the translation files that go with it. `ParseTextTable` makes
 * the records with their source texts, and `ReadTranslationFile` then fills in translations by
 * record number and takes the directives. `ExpandFormulas` comes after that, because a formula can
 * refer to the translation of another record. `ParseTranslationRecords` reads a translation file
 * without any table, so its records have no source texts. Record tables are indexed by record
 * number and hold null where a number is unused.
 */
#include "library/text/translation/TranslationFiles.h"

#include <algorithm>
#include <optional>
#include <string>
#include <string_view>

#include "library/foundation/text/Pattern.h"
#include "library/foundation/text/StringCodec.h"
#include "library/foundation/text/StringUtil.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"
#include "library/storage/files/TextTools.h"

namespace vorel {

namespace {

// Tables are sized by the highest number in them, so this limit keeps one mistyped number from
// claiming a huge table.
constexpr int32_t MostRecords = 1'000'000;
constexpr int32_t LongestFormula = 4'000;  // texts made of each other could double with every line
constexpr int32_t RecordsPerStep = 512;    // a table of records grows by so many
constexpr char16_t RecordMarker = u'#';
constexpr char16_t DirectivePrefix = u'@';

/// Takes a text apart from the front.
class FieldReader {
public:
    // Keeps a view and no copy, so the text must outlive the reader.
    explicit FieldReader(const Text& text) : rest(text.View()) {}

    bool IsAtEnd() const { return rest.empty(); }

    // The search doesn't stop at the end of a line, and it throws when no comma is left. The last
    // field of a line is read with `ReadLine` instead and may contain commas.
    Text ReadUpToComma() {
        const size_t comma = rest.find(u',');
        if (comma == rest.npos) throw IndexError("text table: no comma after \"" + Start() + "\"");
        return Take(comma);
    }
    Text ReadLine() { return Take(std::min(rest.find(u'\n'), rest.size())); }

private:
    Text Take(size_t length) {
        const Text field(rest.substr(0, length));
        // The extra one drops the comma or line break itself. The last line may have none, and
        // then there is nothing more to remove.
        rest.remove_prefix(std::min(length + 1, rest.size()));
        return field;
    }
    std::string Start() const { return Text(rest.substr(0, 40)).ToUtf8(); }

    std::u16string_view rest;
};

int32_t ParseRecordNumber(const Text& text) {
    const int32_t id = BoxedInt::Parse(text);
    if (id < 0 || id >= MostRecords) throw IndexError("text table: record number " + text.ToUtf8());
    return id;
}

std::vector<TextPlacement> ParsePlacements(const Text& text) {
    std::vector<TextPlacement> placements;
    for (const Text& pair : TextTools::SplitText(text, u"&")) {
        // "3-5&7-0" gives the places {3, 5} and {7, 0}; a part that doesn't split into exactly two
        // numbers is refused.
        const Array<Text> numbers = TextTools::SplitText(pair, u"-");
        if (numbers.Length() != 2)
            throw FormatError("text table: no place is called \"" + pair.ToUtf8() + "\"");
        placements.push_back({BoxedInt::Parse(numbers[0]), BoxedInt::Parse(numbers[1])});
    }
    if (placements.empty()) throw FormatError("text table: a text without a place");
    return placements;
}

// Marks are taken off only as a pair. Doubled marks inside stay doubled here; for
// `ReadTranslationFile` it's `FrameOfText::Around` that halves them.
Text Unquoted(const Text& text) {
    if (!text.StartsWith(u"\"") || !text.EndsWith(u"\"")) return text;
    return text.Substring(1, text.Length() - 1);  // refuses a single mark
}

/// A line of a translation file.
struct TranslationLine {
    Text key, value;

    static TranslationLine Read(FieldReader& reader) {
        const Text key = reader.ReadUpToComma();
        const Text value = reader.ReadLine();
        // The return must go before the marks do, or the closing mark wouldn't be the last
        // character. Text that comes through `ReadTranslationFile` has lost its returns already.
        const bool hasReturn = value.EndsWith(u"\r");
        return {Unquoted(key), Unquoted(hasReturn ? value.Substring(0, value.Length() - 1) : value)};
    }

    /// Nothing when the line begins no record.
    std::optional<int32_t> RecordNumber() const {
        // "#00042" gives 42, while "#abc" counts as an ordinary key and not as an error. The range
        // isn't checked here, so callers must do that before they use the number as an index.
        if (key.IsEmpty() || key[0] != RecordMarker) return std::nullopt;
        try {
            return BoxedInt::Parse(key.Substring(1));
        } catch (const FormatError&) {
            return std::nullopt;
        }
    }
};

int32_t ParseScale(const Text& text) {
    const Text number = text.EndsWith(u"%") ? text.Substring(0, text.Length() - 1) : text;
    // "80%" and "80" both give 80, "auto" gives -1, and what can't be read as a number falls back
    // to 100.
    if (StringUtil::EqualsIgnoreCase(number, u"auto")) return -1;
    try {
        return BoxedInt::Parse(number);
    } catch (const FormatError&) {
        return 100;
    }
}

// Directives without a line here, such as the "@title" and "@version" of an export, are passed
// over. When one is repeated, the last value stands.
void ApplyDirective(const TranslationLine& line, LanguageProperties& properties) {
    if (line.key == u"@name") properties.declaredName = line.value;
    if (line.key == u"@code") properties.code = CleanLanguageCode(line.value);
    if (line.key == u"@display") properties.displayName = line.value;
    if (line.key == u"@scale") properties.scalePercent = ParseScale(line.value);
}

/// Gives translations the colours around the source text, which translators tend to leave out.
class FrameOfText {
public:
    // For "<c=FF0000>Hello</c>" the prefix is "<c=FF0000>" and the suffix "</c>". Several tags in
    // a row are taken together; colours in the middle of the text don't count.
    explicit FrameOfText(const Text& source) {
        static const Pattern openers(u"^(?:<c=[0-9A-Fa-f,]*>)+"), closers(u"(?:</c>)+$");
        if (const auto match = openers.Find(source.View())) prefix = Text(match->whole);
        if (const auto match = closers.Find(source.View())) suffix = Text(match->whole);
    }

    Text Around(Text value) const {
        // With that frame, "Hallo" becomes "<c=FF0000>Hallo</c>", and a translation that already
        // has the tags isn't given them twice.
        if (!value.StartsWith(prefix)) value = prefix + value;
        if (!value.EndsWith(suffix)) value += suffix;
        // A translator may have repeated the opening tags. One pass can leave a pair, as three
        // copies become two, hence the loop. An empty prefix has to be kept out, because replacing
        // nothing with nothing would never shorten the text.
        if (!prefix.IsEmpty()) {
            const Text doubled = prefix + prefix;
            while (value.Contains(doubled)) value = value.Replace(doubled, prefix);
        }
        // Undoes the doubling of quotation marks that `TranslationFileWriter::AddRecord` does.
        return value.Replace(u"\"\"", u"\"");
    }

private:
    Text prefix = u"", suffix = u"";
};

/// The part of "text,start,length" that the numbers choose. Start counts from 1, or from the end when it is
/// negative; a negative length leaves out so much at the end.
Text SubstringCall(const Text& call, const RecordTable& records) {
    static const Pattern reference(u"^#(\\d{1,9})$");
    // The call is split at every comma, so a text given literally can't contain one; a reference
    // to a record can stand for such a text.
    const Array<Text> arguments = TextTools::SplitText(call, u",");
    Text source = arguments[0];
    // A reference takes the record's first translation, or stays as the literal "#12" if there is
    // none. Nine digits at most keep the number within 32 bits. A record further on in the table
    // still has its text as the file wrote it, because `ExpandFormulas` hasn't reached it.
    if (const auto match = reference.Find(source.View())) {
        const auto id = static_cast<size_t>(BoxedInt::Parse(Text(match->groups[0])));
        if (id < records.size() && records[id] && !records[id]->translations->empty())
            source = records[id]->translations->front();
    }
    const int32_t size = source.Length();
    const int32_t from = BoxedInt::Parse(arguments[1]);
    // With "abcdef", a start of 2 gives index 1, and a start of -2 gives 6 - 2 = 4, so "ef"
    // remains when no length follows.
    const int32_t start = arguments[1].StartsWith(u"-") ? size + from : from - 1;
    int32_t length = size - start;
    if (arguments.Length() > 2) {
        const int32_t count = BoxedInt::Parse(arguments[2]);
        // "abcdef,2,3" takes three characters, "bcd". In "abcdef,2,-1" the length is 6 - 1 - 1 =
        // 4, which gives "bcde".
        length = arguments[2].StartsWith(u"-") ? size + count - start : count;
    }
    return source.Substring(start, start + length);
}

// Joins quoted texts and MID calls that follow one another. If the first translation of record 12
// is "Norden", "='Go 'MID(#12,1,3)" becomes "Go Nor". Only blanks may stand between the pieces:
// after anything else no further piece opens. A piece that isn't closed adds nothing.
Text ExpandFormula(const Text& formula, const RecordTable& records) {
    enum class Inside { Nothing, Quote, Call } inside = Inside::Nothing;
    static constexpr std::u16string_view Delimiters = u"')`\\";
    const auto content = [](const Text& token) {
        // Trimmed while the closing mark is still on, so a blank in front of that mark survives,
        // as in 'Go '.
        const Text trimmed = token.Trim();
        std::u16string_view units = trimmed.View();
        while (!units.empty() && Delimiters.find(units.front()) != units.npos) units.remove_prefix(1);
        while (!units.empty() && Delimiters.find(units.back()) != units.npos) units.remove_suffix(1);
        return Text(units);
    };

    std::u16string_view rest = formula.View();
    rest.remove_prefix(std::min(rest.find_first_not_of(u'='), rest.size()));
    Text result = u"";
    std::u16string token;
    for (const char16_t unit : rest) {
        // Blanks are skipped just where a token would begin, the wide ideographic one included;
        // inside a piece they are kept.
        if (token.empty() && (unit == u' ' || unit == u'\u3000')) continue;
        token += unit;
        if (inside == Inside::Nothing) {
            if (token == u"'")
                inside = Inside::Quote;
            else if (token.size() == 4 && StringUtil::EqualsIgnoreCase(Text(token), u"MID("))
                inside = Inside::Call;
            else
                continue;
            token.clear();
            continue;
        }
        // A closing mark needs at least one character before it. The second mark in "''abc'"
        // therefore doesn't end the quote, and `content` strips it afterwards.
        if (token.size() == 1 || unit != (inside == Inside::Quote ? u'\'' : u')')) continue;
        const Text found = content(Text(token));
        result += inside == Inside::Quote ? found : SubstringCall(found, records);
        if (result.Length() > LongestFormula) throw IndexError("translation file: a formula grows too long");
        inside = Inside::Nothing;
        token.clear();
    }
    return result;
}

}  // namespace

Text CleanLanguageCode(const Text& code) {
    std::u16string units(code.View());
    // Case is kept and other characters are dropped without a replacement: " pt-BR" becomes
    // "pt-BR", but "zh_CN" becomes "zhCN".
    std::erase_if(units, [](char16_t unit) {
        const bool isLetter = (unit >= u'A' && unit <= u'Z') || (unit >= u'a' && unit <= u'z');
        return !isLetter && !(unit >= u'0' && unit <= u'9') && unit != u'-';
    });
    return Text(units);
}

Text DecodeTranslationFile(const Bytes& bytes) {
    // The four-byte marks must come first, since the UTF-32LE mark begins with the whole UTF-16LE
    // mark. Their lengths are spelled out because a zero byte would otherwise end the string.
    static const struct {
        std::string_view mark;
        Text charset;
    } marks[] = {
        {{"\xFF\xFE\0\0", 4}, u"UTF-32LE"},
        {{"\0\0\xFE\xFF", 4}, u"UTF-32BE"},
        {{"\xFF\xFE", 2}, u"UTF-16LE"},
        {{"\xFE\xFF", 2}, u"UTF-16BE"},
    };
    const std::string_view all(reinterpret_cast<const char*>(bytes.begin()), bytes.Span().size());
    for (const auto& [mark, charset] : marks) {
        if (!all.starts_with(mark)) continue;
        const auto skipped = static_cast<int32_t>(mark.size());
        return StringCodec::DecodeRangeWithCharset(bytes, skipped, bytes.Length() - skipped, charset);
    }
    return StringCodec::DecodeUtf8(bytes);
}

TextTable ReadTextTable(const Bytes& bytes) {
    // `ParseTextTable` doesn't remove carriage returns itself, so whoever calls it directly must
    // have done so.
    return ParseTextTable(TextTools::DecodeText(bytes).Replace(u"\r", u""));
}

TextTable ParseTextTable(const Text& text) {
    TextTable table;
    Ref<TranslationRecord> record;
    for (FieldReader reader(text); !reader.IsAtEnd();) {
        const Text id = reader.ReadUpToComma().Trim();
        const Text entryKey = StringUtil::ToLowerCase(reader.ReadUpToComma());
        const Text placements = reader.ReadUpToComma();
        const Text source = reader.ReadLine();
        // A line without a number adds one more source text to the record above it, and its key
        // and places are ignored. Before the first number such lines are dropped.
        if (!id.IsEmpty()) {
            record = MakeRef<TranslationRecord>();
            record->id = ParseRecordNumber(id);
            record->entryKey = entryKey;
            record->placements = ParsePlacements(placements);
            const auto index = static_cast<size_t>(record->id);
            // Grows in whole steps: number 600 gives (600 / 512 + 1) * 512 = 1024 slots, and the
            // unused ones stay null.
            if (index >= table.records.size())
                table.records.resize((index / RecordsPerStep + 1) * RecordsPerStep);
            table.records[index] = record;
            // If a number occurs twice, `records` has the later record while `entries` keeps both.
            table.entries[entryKey].push_back(record);
        }
        // Runs for the numbered line too, so a record from here has at least one source text.
        // `ReadTranslationFile` relies on that when it takes the first one.
        if (record) record->sourceTexts.push_back(source);
    }
    return table;
}

void ReadTranslationFile(const Bytes& bytes, const RecordTable& records, LanguageProperties& properties) {
    const Text text = DecodeTranslationFile(bytes).Replace(u"\r", u"");
    Ref<TranslationRecord> record;
    std::optional<FrameOfText> frame;
    for (FieldReader reader(text); !reader.IsAtEnd();) {
        const TranslationLine line = TranslationLine::Read(reader);
        if (const std::optional<int32_t> id = line.RecordNumber()) {
            // A number beyond the table is an error, but a gap within it isn't: `record` is then
            // null, and the lines that continue it are skipped as well.
            if (*id < 0 || static_cast<size_t>(*id) >= records.size())
                throw IndexError("translation file: there is no text with the number " + std::to_string(*id));
            record = records[static_cast<size_t>(*id)];
            if (!record) continue;
            frame.emplace(record->sourceTexts.front());
            // Replaces what an earlier file gave this record, so of two files the later one wins.
            // Further lines of the record are then added, all with the frame of its first source
            // text.
            record->translations->assign(1, frame->Around(line.value));
        } else if (line.key.IsEmpty()) {
            if (record) record->translations->push_back(frame->Around(line.value));
        } else if (line.key[0] == DirectivePrefix) {
            ApplyDirective(line, properties);
        }
    }
}

void ExpandFormulas(const RecordTable& records) {
    // A text that merely begins with an equals sign isn't a formula; a quote, a MID call or a lone
    // record number has to follow.
    static const Pattern formula(u"^=+[ \u3000]*(?:'|MID\\(|#\\d+$)", LetterCase::Ignored);
    static const Pattern alias(u"^=#(\\d{1,9})$");
    for (const Ref<TranslationRecord>& record : records) {
        if (!record) continue;
        for (size_t i = 0; i < record->translations->size(); ++i) {
            Text& translation = (*record->translations)[i];
            if (!formula.IsIn(translation)) continue;
            if (const auto match = alias.Find(translation.View())) {
                const auto id = static_cast<size_t>(BoxedInt::Parse(Text(match->groups[0])));
                // The alias takes over all translations of the other record, not just one. The
                // loop must end here, since `translation` belongs to the list that was given up.
                // With an unknown number the text stays as it is.
                if (id < records.size() && records[id]) record->translations = records[id]->translations;
                break;
            }
            translation = ExpandFormula(translation, records);
        }
    }
}

RecordTable ParseTranslationRecords(const Text& text) {
    RecordTable records;
    Ref<TranslationRecord> record;
    for (FieldReader reader(text); !reader.IsAtEnd();) {
        const TranslationLine line = TranslationLine::Read(reader);
        if (const std::optional<int32_t> id = line.RecordNumber()) {
            if (*id < 0 || *id >= MostRecords)
                throw IndexError("translation file: record number " + std::to_string(*id));
            const auto index = static_cast<size_t>(*id);
            if (index >= records.size()) records.resize(index + 1);
            // A number that comes again goes on with the same record, so its texts are added up,
            // where `ReadTranslationFile` would replace them.
            if (!records[index]) {
                records[index] = MakeRef<TranslationRecord>();
                records[index]->id = *id;
            }
            record = records[index];
        } else if (!line.key.IsEmpty()) {
            // Directives and unknown keys are skipped without ending the current record.
            continue;
        }
        // The value is stored without a colour frame and with its doubled quotation marks, as
        // there is no source text to compare it with.
        if (record) record->translations->push_back(line.value);
    }
    return records;
}

}  // namespace vorel
