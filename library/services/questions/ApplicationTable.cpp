/*
 * Keeps a table of applications and answers with the rows that suit the language and the build.
 * Its bytes hold a counter and a text, whose first line says by number what each column is, so
 * that columns can come in any order. While there are no rows, a request for them loads the
 * shipped and the downloaded file, the higher counter winning. `UpdateTable` sends the counter to
 * the server and puts the table from the reply in place of the old one. Parsing is done outside
 * the lock, which covers just the work on `table`.
 */
#include "library/services/questions/ApplicationTable.h"

#include <algorithm>
#include <charconv>
#include <string>
#include <string_view>
#include <utility>

#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/text/StringUtil.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/requests/Protocol.h"
#include "library/storage/files/StoragePaths.h"
#include "library/storage/packing/XorScrambler.h"
#include "library/storage/records/BinarySerializer.h"
#include "library/text/languages/LanguageCatalog.h"
#include "library/text/languages/TextResources.h"

namespace vorel {
namespace {

constexpr Text ShippedFile = u"applications.table";
constexpr Text DownloadedFile = u"applications";  // scrambled

constexpr int64_t MostRows = 500'000;  // an empty one takes far more memory than its line
constexpr char LineEnd = '\n';
constexpr char FieldEnd = ',';

/// Cuts the text up to the mark off its front, and returns it without the mark.
std::string_view TakeUntil(std::string_view& text, char mark) {
    // Without a mark the whole text is the part, and the text becomes empty: "a,b" gives "a" and
    // leaves "b", which the next call returns.
    const std::string_view part = text.substr(0, text.find(mark));
    text.remove_prefix(std::min(part.size() + 1, text.size()));
    return part;
}

template <typename Number>
Number ReadNumber(std::string_view field) {
    Number value = 0;
    const char* const end = field.data() + field.size();
    const auto [stop, error] = std::from_chars(field.data(), end, value);
    if (error == std::errc() && stop == end) return value;
    return BoxedInteger<Number>::Parse(Text::FromUtf8(field));  // white space around, or an error
}

/// Only -1 stands for none.
int32_t ReadId(std::string_view field) {
    // The id -1 stays as it is, -5 becomes 0, and 7 stays 7.
    const auto id = ReadNumber<int64_t>(field);
    return id < -1 ? 0 : static_cast<int32_t>(id);
}

struct Column {
    int32_t code;  // as the table's first line names it
    void (*read)(LocalTableRow& row, std::string_view field);
};

constexpr Column Columns[] = {
    {0, [](auto& row, auto field) { row.applicationNumber = ReadNumber<int32_t>(field); }},
    {1, [](auto& row, auto field) { row.language = StringUtil::ToLowerCase(Text::FromUtf8(field)).Trim(); }},
    {2, [](auto& row, auto field) { row.title = Text::FromUtf8(field); }},
    {10, [](auto& row, auto field) { row.firstIdentifier = Text::FromUtf8(field); }},
    {11, [](auto& row, auto field) { row.firstNumber = ReadNumber<int32_t>(field); }},
    {12, [](auto& row, auto field) { row.kind2Id = ReadId(field); }},
    {20, [](auto& row, auto field) { row.link = Text::FromUtf8(field); }},
    {21, [](auto& row, auto field) { row.secondNumber = ReadNumber<int32_t>(field); }},
    {22, [](auto& row, auto field) { row.kind3Id = ReadId(field); }},
    {23, [](auto& row, auto field) { row.secondIdentifier = Text::FromUtf8(field); }},
};

/// For each field of a line the column that it fills, or null.
std::vector<const Column*> ReadHeader(std::string_view line) {
    constexpr int32_t CodeCount = 50;
    std::vector<const Column*> columns;
    for (size_t left = static_cast<size_t>(std::ranges::count(line, FieldEnd)) + 1; left > 0; --left) {
        const auto code = ReadNumber<int32_t>(TakeUntil(line, FieldEnd));
        if (code < 0 || code >= CodeCount)
            throw FormatError("table: a column can't have the code " + std::to_string(code));
        const auto known = std::ranges::find(Columns, code, &Column::code);
        const Column* const column = known == std::end(Columns) ? nullptr : known;
        if (column) std::ranges::replace(columns, column, nullptr);  // of two alike, the last counts
        columns.push_back(column);
    }
    while (!columns.empty() && !columns.back()) columns.pop_back();
    // Unread columns at the end are gone by now, so rows needn't have them: the header "0,2,49"
    // leaves two columns.
    return columns;
}

LocalTableRow ReadRow(std::string_view line, const std::vector<const Column*>& columns) {
    LocalTableRow row;
    bool hasMore = true;
    for (const Column* const column : columns) {
        if (!hasMore) throw FormatError("table: a row has too few fields");
        const size_t before = line.size();
        const std::string_view field = TakeUntil(line, FieldEnd);
        // A field as long as the rest of the line had no mark after it. In "5,Chess" the 5 is
        // shorter than the line, so more follows; "Chess" fills what is left, and a third column
        // would raise the error. "5," still has a second field, an empty one.
        hasMore = field.size() < before;
        if (column) column->read(row, field);
    }
    return row;
}

// A row without a language suits all. The base and the second language each take just the rows of
// their own code; any other language takes every row.
bool IsForLanguage(const LocalTableRow& row) {
    if (row.language.IsNullOrEmpty()) return true;
    if (TextResources::IsBaseLanguage()) return row.language == BaseLanguages[0].code;
    return !TextResources::IsSecondLanguage() || row.language == BaseLanguages[1].code;
}

bool IsForBuild(const LocalTableRow& row) {
    switch (GameConfig::BuildKind) {
        case 2:
            return row.HasKind2Id();
        case 3:
            return row.HasKind3Id();
        // Kinds without a case take every row, except the desktop kind, which takes none.
        default:
            return GameConfig::BuildKind != GameConfig::DesktopBuildKind;
    }
}

}  // namespace

LocalTable ApplicationTable::ParseTable(const Bytes& bytes) {
    if (bytes.Length() == 0) return {.counter = -1};
    ByteArrayInputStream input(bytes);
    LocalTable table{.counter = BinarySerializer::ReadInt32(input)};
    const Bytes content = BinarySerializer::ReadByteArray(input);
    if (content.IsNull() || content.Length() == 0) return table;

    // A view into `content`, which must outlive the parsing.
    std::string_view text(reinterpret_cast<const char*>(content.begin()), content.Span().size());
    // One line end belongs to the header, so the last row must have none after it: a header and
    // two rows make two. The limit is checked before the array is made.
    const auto rowCount = std::ranges::count(text, LineEnd);
    if (rowCount > MostRows) throw FormatError("table: " + std::to_string(rowCount) + " rows are too many");
    const std::vector<const Column*> columns = ReadHeader(TakeUntil(text, LineEnd));
    table.rows = Array<LocalTableRow>(static_cast<int32_t>(rowCount));
    for (LocalTableRow& row : table.rows) row = ReadRow(TakeUntil(text, LineEnd), columns);
    return table;
}

void ApplicationTable::LoadLocalTable() {
    // Each file has its own error handling, so a damaged one doesn't keep the other from loading.
    // With equal counters the shipped table, read first, stays.
    for (const DataKind kind : {DataKind::Shipped, DataKind::UserFiles}) {
        const bool isShipped = kind == DataKind::Shipped;
        RunAndLogErrors([&] {
            const Bytes bytes = StoragePaths::ReadAllBytes(kind, isShipped ? ShippedFile : DownloadedFile);
            if (bytes.IsNull()) return;
            if (!isShipped) XorScrambler::UnapplyDefault(bytes);
            LocalTable copy = ParseTable(bytes);
            const std::lock_guard lock(mutex);
            if (copy.counter > table.counter) table = std::move(copy);
        });
    }
}

LocalTable ApplicationTable::GetTable() {
    const std::lock_guard lock(mutex);
    return table;
}

Array<LocalTableRow> ApplicationTable::GetTableRows(bool filterLanguage, bool filterKind) {
    // The lock isn't held here, because `LoadLocalTable` and `GetTable` take it themselves.
    if (GetTable().rows.Length() == 0) LoadLocalTable();
    std::vector<LocalTableRow> rows;
    std::ranges::copy_if(GetTable().rows, std::back_inserter(rows), [&](const LocalTableRow& row) {
        return (!filterLanguage || IsForLanguage(row)) && (!filterKind || IsForBuild(row));
    });
    return Array<LocalTableRow>::Of(rows);
}

// Null tells `UpdateTable` to change nothing: downloads are off, or the reply was empty.
Bytes ApplicationTable::DownloadTable(int32_t counter) {
    if (!WebResourceClient::IsTableDownloadEnabled()) return nullptr;
    const Bytes reply =
        WebResourceClient::Get(client.GetApiBase() + ServerPath::ApiTable + BoxedInt::ToText(counter));
    return reply.IsNull() || reply.Length() == 0 ? nullptr : reply;
}

/// Without a newer table that can be read, everything stays as it is.
void ApplicationTable::UpdateTable() {
    RunAndLogErrors([this] {
        const Bytes bytes = DownloadTable(GetTable().counter);
        if (bytes.IsNull()) return;
        LocalTable newer = ParseTable(bytes);
        {
            const std::lock_guard lock(mutex);
            table = std::move(newer);
        }
        // Scrambled in place, so only after the parsing, which needs the plain bytes. If writing
        // raises an error, the newer table still serves this run.
        XorScrambler::ApplyDefault(bytes);
        StoragePaths::WriteAllBytes(DataKind::UserFiles, DownloadedFile, bytes);
    });
}

}  // namespace vorel
