#pragma once

#include <cstdint>
#include <mutex>

#include "library/foundation/lists/Array.h"
#include "library/services/questions/LocalTableRow.h"

namespace vorel {

class WebResourceClient;

/// The table of the maker's applications: a copy is shipped, and the server may have a newer one. Any thread.
class ApplicationTable {
public:
    explicit ApplicationTable(WebResourceClient& client) : client(client) {}

    /// All rows, or those for the player's language and for this kind of build.
    Array<LocalTableRow> GetTableRows(bool filterLanguage, bool filterKind);
    void LoadLocalTable();
    /// Takes the server's, if it is newer.
    void UpdateTable();

    static LocalTable ParseTable(const Bytes& bytes);  // damaged ones raise an error
    /// Null: there is none newer than this, or downloads are switched off.
    Bytes DownloadTable(int32_t counter);

private:
    LocalTable GetTable();

    WebResourceClient& client;
    std::mutex mutex;
    LocalTable table;
};

}  // namespace vorel
