/*
 * Loads the sheets, then the translated tables, and at last speaks with the server, in one pass on
 * a worker thread. BootLoader hands its work on the profile, the settings and the text icons to
 * the main thread. The progress counts sheets, and BootScreen polls it together with two atomic
 * flags. The atlas index goes in a circle: out of the profile, through AtlasBuildJob, and back
 * into the profile for the next start.
 */
#include "game/screens/start/BootLoader.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/Settings.h"
#include "game/context/packs/DataFile.h"
#include "game/context/packs/Sheets.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/Saves.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/DigitFont.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/PanelPicture.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/online/server/GameWebClient.h"
#include "game/online/server/ReportUploader.h"
#include "game/online/server/ServerQueries.h"
#include "game/screens/start/TranslatedTables.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/foundation/text/StringCodec.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/threads/ThreadWrapper.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImagePack.h"
#include "library/graphics/images/ImagePreload.h"
#include "library/graphics/images/ImageTexture.h"
#include "library/graphics/textboxes/TextBox.h"
#include "library/storage/files/TextTools.h"

using vorel::Bytes;
using vorel::GameConfig;
using vorel::MainThreadInvoker;
using vorel::Text;

namespace game {
namespace {

// A check sets the profile's counter to 30 and each start takes one off, so the 30th start after
// it finds 0 and asks again.
constexpr int32_t StartsBetweenVersionChecks = 30;
constexpr int32_t AtlasPages = 6;  // hold what a large station shows; to enlarge the atlas would hold up play
constexpr int32_t IdleFrames = 10;  // after which an image that isn't drawn lets go of its pixels

/// None lies on the library's atlas: the renderer has one of its own, and would hold each picture twice.
constexpr AtlasGroup AtlasGroups[] = {
    {Sheet::Interface},
    {Sheet::Characters},
    {Sheet::Marks},
    {Sheet::Objects},
    {Sheet::Panels},
    {Sheet::Props},
    {Sheet::Trains},
    {Sheet::Labels},
    {Sheet::Cursors},
    {Sheet::Spare},
    {Sheet::Audio},
};

/// A picture that texts show as "<i=name>".
struct TextIcon {
    Text name;
    Sheet sheet;
    int32_t entry;
    int32_t time = 0;
    int32_t xOffset = 0, yOffset = 0, extraWidth = 0;
};

constexpr TextIcon InterestIcon(const Text& name, int32_t time) {
    return {.name = name,
            .sheet = Sheet::Interface,
            .entry = InterfacePicture::InterestMark,
            .time = time,
            .extraWidth = 2};
}

// Needs the packs that LoadSheets has put into their slots, so it can't run before that.
void RegisterTextIcons(const Sheets& sheets) {
    // The rows are filled by position, in the order of TextIcon's fields: the coin has time 0,
    // xOffset 0, yOffset -1 and extraWidth 2. What a row leaves out stays 0.
    const TextIcon icons[] = {
        {u"goodwill", Sheet::Interface, InterfacePicture::Goodwill},
        {u"coin", Sheet::Interface, InterfacePicture::Coin, 0, 0, -1, 2},
        {u"token", Sheet::Interface, InterfacePicture::Token, 0, 0, -2},
        {u"thousand", Sheet::Interface, DigitFont::Normal, 12, -1, 1},
        {u"tip", Sheet::Panels, PanelPicture::TextIcon, 0},
        {u"warning", Sheet::Panels, PanelPicture::TextIcon, 1},
        InterestIcon(u"food", 0),
        InterestIcon(u"fashion", 1),
        InterestIcon(u"culture", 2),
        InterestIcon(u"sport", 3),
        InterestIcon(u"nature", 4),
        InterestIcon(u"technology", 5),
    };
    for (const TextIcon& icon : icons) {
        vorel::TextBox::RegisterInlineAnimation(icon.name,
                                                sheets.Get(icon.sheet).GetAnimation(icon.entry),
                                                icon.time,
                                                1,
                                                icon.xOffset,
                                                icon.yOffset,
                                                icon.extraWidth,
                                                100,
                                                false);
    }
}

/// The server's answer begins with the number of its version. One that can't be read counts as news.
bool TellsOfNewerVersion(const Bytes& reply) {
    if (reply.IsNull()) return false;
    try {
        const Text firstLine = vorel::TextTools::SplitText(vorel::StringCodec::DecodeUtf8(reply), u"\n")[0];
        return vorel::BoxedInt::Parse(firstLine) > DataVersion;
    } catch (const vorel::Error&) {
        return true;
    }
}

/// Beside the boot: a silent server would hold it up for a minute.
void StartServerClock() {
    vorel::ThreadWrapper([] {
        SyncServerTime(GameConfig::DevelopmentMode ? Text(u"test") : Text(u"live"));
    }).Start();
}

/// Beside the boot too: what comes late is asked for again.
void StartPrefetch() {
    vorel::ThreadWrapper([] {
        vorel::RunAndLogErrors<vorel::Error>([] { GameWebClient::Instance().prefetch.RunPrefetch(); });
    }).Start();
}

}  // namespace

// What this throws becomes the error of BootScreen's worker. Offline, it leaves out the clock, the
// prefetch, the version check and the reports, but still runs the command queue.
void BootLoader::Run() {
    const bool isOnline = !GameWebClient::IsOffline();
    if (isOnline) {
        StartServerClock();
        StartPrefetch();
    }
    MainThreadInvoker::Run([this] { CountStart(); });
    try {
        LoadMasterData();
    } catch (const vorel::InterruptedError&) {
        // A cancelled boot says nothing against the data. This handler has to stand before the
        // general one, which would throw the downloaded data away.
        throw;
    } catch (const std::exception&) {
        MainThreadInvoker::Run([this] { context.settings.DiscardDownloadedData(); });
        throw;
    }

    // From here on an error counts as the server's, and TellError shows the worker's own text
    // instead of the advice to install again. It is never set back, so it must come after
    // LoadMasterData.
    isAskingServer = true;
    if (isOnline) CheckVersion();
    GameWebClient::Instance().RunCommandQueue();
    if (isOnline) ReportUploader::StartPendingThread(nullptr);
}

/// Stored with the atlas, a moment later.
void BootLoader::CountStart() {
    int32_t& version = context.profile[ProfileInt::DataVersion];
    version = std::max(version, DataVersion);
    int32_t& starts = context.profile[ProfileInt::StartsUntilVersionCheck];
    // Stops at 0: 30 becomes 29 and 1 becomes 0, while 0 is first lifted to 1 and ends at 0 again.
    // A check that is due thus stays due until it has been made.
    starts = std::max(starts, 1) - 1;
}

void BootLoader::LoadMasterData() {
    // The total is the number of sheets, 11. It has to be set before LoadSheets, since Begin also
    // puts the count back to 0.
    progress->Begin(static_cast<int32_t>(std::size(AtlasGroups)));  // all else takes a moment
    LoadSheets();
    LoadTranslatedTables(context);
    MainThreadInvoker::Run([this] {
        vorel::Graphics2D::SetMarkupFlag(true);
        RegisterTextIcons(context.sheets);
        vorel::ImageTexture::SetDefaultKeepFrames(IdleFrames);
        vorel::ImagePreload::ReserveCardSpace(AtlasPages);
    });
}

void BootLoader::LoadSheets() {
    AtlasBuildJob job(
        {std::begin(AtlasGroups), std::end(AtlasGroups)},
        [](Sheet sheet) { return Sheets::LoadPack(sheet); },
        [this](Sheet sheet, const vorel::Ref<vorel::ImagePack>& pack) {
            context.sheets.SetPackSlot(sheet, pack);
        });
    const Bytes stored =
        MainThreadInvoker::RunWithResult([this] { return Bytes(context.profile[ProfileBlock::AtlasIndex]); });
    const Bytes index = job.Build(stored, progress);
    // The lambda takes the local index by reference, so it depends on Run not returning before the
    // lambda is done. Stored right here, the index outlasts a failure in the later steps.
    MainThreadInvoker::Run([&] {
        context.profile[ProfileBlock::AtlasIndex] = index;
        context.saves.StoreProfile();
    });
}

void BootLoader::CheckVersion() {
    const bool isDue = MainThreadInvoker::RunWithResult(
        [this] { return context.profile[ProfileInt::StartsUntilVersionCheck] <= 0; });
    // With checks switched off, or with debug menus, the counter stays at 0, so the check is due
    // at the first start that allows it.
    if (!isDue || !GameConfig::VersionCheckEnabled || GameConfig::DebugMenus) return;

    // An error raised by the query ends Run with the counter still at 0, so the next start asks
    // again.
    hasNewerVersion = TellsOfNewerVersion(RunStartupQuery(GameConfig::TitleCode, FormatNumber(DataVersion)));
    MainThreadInvoker::Run([this] {
        context.profile[ProfileInt::StartsUntilVersionCheck] = StartsBetweenVersionChecks;
        context.saves.StoreProfile();
    });
}

}  // namespace game
