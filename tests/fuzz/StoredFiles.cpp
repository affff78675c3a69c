#include <stdlib.h>

#include <cstddef>
#include <cstdint>
#include <filesystem>
#include <fstream>

#include "library/foundation/program/GameConfig.h"
#include "library/foundation/text/Base64Util.h"
#include "library/foundation/values/Error.h"
#include "library/services/client/WebClientState.h"
#include "library/services/client/WebResourceClient.h"
#include "library/storage/files/PrefsStore.h"
#include "library/storage/files/SaveDataFile.h"
#include "library/storage/names/StoredTextTable.h"
#include "tests/TemporaryFolder.h"

using namespace vorel;

namespace {

void Put(const std::filesystem::path& file, const Bytes& bytes) {
    std::filesystem::create_directories(file.parent_path());
    std::ofstream(file, std::ios::binary).write(reinterpret_cast<const char*>(bytes.begin()), bytes.Length());
}

}  // namespace

/// In memory: the disk would allow a hundred runs a second.
extern "C" int LLVMFuzzerInitialize(int*, char***) {
    GameConfig::LoggingEnabled = false;
    setenv("TMPDIR", "/dev/shm", 0);
    static const TemporaryFolder home;
    for (const char* variable : {"XDG_CONFIG_HOME", "XDG_DATA_HOME"})
        setenv(variable, home.Path().c_str(), 1);
    SaveDataFile::InitDefaultStorage();
    SaveDataFile(0).AppendEmpty();
    return 0;
}

/// The same bytes as a save, as the table of stored texts, and as the requests kept for the next start.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const Bytes bytes = Bytes::Of({data, size});

    Put(StoragePaths::GetDirectory(DataKind::Saves) / "s_/0000", bytes);
    if (SaveDataFile(0).GetSize(0) != bytes.Length()) abort();  // it lies where it is read
    try {
        SaveDataFile::LoadData(0, 0);
    } catch (const ChecksumMismatchException&) {
    }

    Put(StoredTextTable::GetStoredTextTablePath().ToUtf8(), bytes);
    StoredTextTable::LoadStoredTextTable();
    StoredTextTable::TranslateStoredText(u"Platform");

    PrefsStore::SetString(u"web-requests", Base64Util::Encode(bytes));
    WebClientState::LoadRequests();
    return 0;
}
