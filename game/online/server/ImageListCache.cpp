/*
 * Brings in the server's list of pictures and the pictures it names, with a folder of the player's
 * files as the second source. The list is asked for anew by each `Load`, and the stored one only
 * stands in when that fails; a picture is downloaded only when it has no stored file. All is
 * gathered in local variables first, so files and members change only after every picture has been
 * had and read.
 */
#include "game/online/server/ImageListCache.h"

#include "game/online/server/ServerProtocol.h"
#include "game/online/server/ServerQueries.h"
#include "library/foundation/program/DebugLog.h"
#include "library/graphics/images/ImageTexture.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/notices/PersistedEntryList.h"
#include "library/services/requests/Protocol.h"
#include "library/services/requests/ServerRequest.h"
#include "library/storage/files/StoragePaths.h"
#include "library/storage/files/TextTools.h"
#include "library/text/languages/TextResources.h"

using vorel::Bytes;
using vorel::GameConfig;
using vorel::StoragePaths;
using vorel::Text;

namespace game {
namespace {

constexpr Text Folder = u"picture-list", ListFile = u"list", PicturePrefix = u"picture-";

/// Null: nothing has come.
Bytes Fetch(const Text& what, auto request) {
    try {
        RequireServer();
        const Bytes reply = request();
        // An empty reply counts as none, so `Load` turns to the stored list instead of reading a
        // list without entries.
        return reply.Length() > 0 ? reply : nullptr;
    } catch (const vorel::Error&) {
        vorel::DebugLog::Write(u"pictures: " + what + u" could not be fetched");
        return nullptr;
    }
}

Bytes FetchList() {
    return Fetch(u"the list", [] {
        const Text language = vorel::TextResources::CurrentLanguageCode().Replace(u"-", u"");
        const Bytes list = vorel::WebResourceClient::Post(
            GamePath::PictureList + KeyValuePart(vorel::RequestParameter::Locale, language), nullptr);
        ImageListCache::Parse(list);  // a damaged one must not take the place of a sound one
        return list;
    });
}

Bytes DownloadPicture(const Text& name) {
    return Fetch(u"a picture", [&] {
        return vorel::ServerRequest::ExecuteFirst(
            GameConfig::FilesAddress + GamePath::Picture + vorel::PersistedEntryList::EscapeText(name),
            nullptr);
    });
}

}  // namespace

// The line `ship#a#b#c` gives the name `ship` and the texts `a`, `b` and `c`; further fields are
// ignored. One bad line gives up the whole list.
std::vector<ImageListCache::Entry> ImageListCache::Parse(const Bytes& list) {
    std::vector<Entry> parsed;
    for (const Text& line : SplitReplyLines(list)) {
        if (line.IsEmpty()) continue;
        const vorel::Array<Text> fields = vorel::TextTools::SplitText(line, u"#");
        // The name becomes part of a file name in `Load`, so it is checked before anything uses
        // it.
        if (!StoragePaths::IsPlainFileName(fields[0]))
            throw vorel::FormatError("pictures: a name is no plain one");
        parsed.push_back({fields[0], {fields[1], fields[2], fields[3]}});
    }
    return parsed;
}

void ImageListCache::Load() {
    const StoragePaths cache(vorel::DataKind::UserFiles, Folder);
    const Bytes fetched = FetchList();
    const Bytes list = fetched.IsNull() ? cache.ReadBytes(ListFile) : fetched;
    if (list.IsNull()) return vorel::DebugLog::Write(u"pictures: there is no list");

    std::vector<Entry> loaded = Parse(list);
    std::vector<StoragePaths::NamedBytes> newFiles;
    for (Entry& entry : loaded) {
        const Text file = PicturePrefix + entry.name;
        Bytes bytes = cache.ReadBytes(file);
        // A failed download puts its null into `newFiles` as well; the return below then drops the
        // whole batch before it is written.
        if (bytes.IsNull()) bytes = newFiles.emplace_back(file, DownloadPicture(entry.name)).bytes;
        if (bytes.IsNull()) return;
        entry.picture = vorel::ImageTexture::LoadFromBytes(bytes, vorel::ForeignPicture);
    }
    // Only a fetched list is written, in the same call as its new pictures; one that was read from
    // the files is there already.
    if (!fetched.IsNull()) newFiles.push_back({ListFile, fetched});
    cache.WriteTogether(newFiles);
    entries = std::move(loaded);
    isReady = true;
}

}  // namespace game
