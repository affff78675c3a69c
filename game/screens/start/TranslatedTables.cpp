/*
 * Loads the tables with translated texts and, if that fails, once more from the same pack without
 * translation. Only when the second load succeeds is the language changed, on the main thread.
 */
#include "game/screens/start/TranslatedTables.h"

#include "game/context/GameContext.h"
#include "game/context/packs/DataFile.h"
#include "game/context/packs/Sheets.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/screens/dialogs/PlayerMessages.h"
#include "library/foundation/program/PlatformFacade.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/storage/files/ResourcePack.h"
#include "library/text/languages/LanguageCatalog.h"
#include "library/text/languages/TextResources.h"

using vorel::TextResources;

namespace game {
namespace {

constexpr vorel::Text LanguageTitle = u"The language can't be loaded.";
constexpr vorel::Text LanguageMisfit = u"Its texts don't fit the game, which goes on in English.";

void ReturnToEnglish(const Sheets& sheets) {
    // The language comes first, so that the picture words and the message follow the new one. It
    // is also stored for later starts.
    TextResources::SetLanguage(vorel::BaseLanguages[1].selector, nullptr, vorel::Persist::Yes);
    sheets.ReloadPictureWords();
    TellPlayer(LanguageTitle, LanguageMisfit);
}

}  // namespace

void LoadTranslatedTables(GameContext& context) {
    vorel::ResourcePack pack = OpenDataFile(DataFile::Tables);
    try {
        return context.tables.Load(pack);
    } catch (const vorel::Error& error) {
        const bool isTranslated = !TextResources::GetFallbackCodes().IsNull();
        // Without a translation in use a second load would read the same texts, so the error goes
        // on to the caller.
        if (!isTranslated) throw;
        vorel::PlatformFacade::LogOnMainThread(u"The language breaks the tables: " +
                                               vorel::Text::FromUtf8(error.what()));
    }
    pack.SetLocalizeText(false);
    context.tables.Load(pack);  // else the language is not to blame, and stays
    vorel::MainThreadInvoker::Run([&] { ReturnToEnglish(context.sheets); });
}

}  // namespace game
