/*
 * Ties the library's web client to the game. It supplies the game's own services, sets the server
 * addresses, and adds the player's key and minutes to queries once they are ready. Init prepares
 * the client, restores its saved state and marks it as started last. Later changes of state are
 * stored with the profile, and a commit also saves a running game.
 */
#include "game/online/server/GameWebClient.h"

#include "game/context/GameContext.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/Saves.h"
#include "game/online/server/ServerProtocol.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/PlatformFacade.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/services/client/ServerAddresses.h"
#include "library/services/requests/Protocol.h"
#include "library/services/requests/RequestAddress.h"
#include "library/storage/files/TextTools.h"

using vorel::GameConfig;
using vorel::Protocol;
using vorel::ServerAddresses;
using vorel::Text;

namespace game {

GameWebClient::GameWebClient(GameContext& context) : context(context) {
    // The services are pointers to this object's own members, so they are valid only as long as
    // the client stays alive and in place.
    SetServices(
        {.noticePanel = &noticePanel, .queries = &queries, .noticeTables = &noticeTables, .sync = &sync});
}

GameWebClient& GameWebClient::Instance() {
    // If the instance is of another class, the cast throws std::bad_cast.
    return dynamic_cast<GameWebClient&>(GetInstance());
}

// Without a site the configured addresses stay as they were, but the network is switched off and
// the client goes offline.
void GameWebClient::ChooseServer(const Text& site) {
    const bool hasServer = !site.IsNullOrEmpty();
    if (hasServer) {
        // A site that names its scheme keeps it, and any other gets the secure one. The separator
        // at the end lets the paths below be appended directly.
        Text address = site.Contains(u"://") ? site : Protocol::SecureScheme + site;
        if (!address.EndsWith(Protocol::PathSeparator)) address += Protocol::PathSeparator;
        GameConfig::SiteAddress = address;
        GameConfig::TransferAddress = address + GamePath::Transfers;
        GameConfig::ApiAddress = GameConfig::TestApiAddress = address + GamePath::Api;
    }
    ServerAddresses::Compose(GameConfig::SiteAddress);
    GameConfig::NetworkEnabled = hasServer;
    SetOffline(!hasServer);
}

void GameWebClient::Init(int32_t version, const Text& serverAddress, const vorel::Bytes& savedState) {
    // A second call changes nothing, not even the address.
    if (IsStarted()) return;
    const Text address = serverAddress.IsNull() ? Text(u"") : serverAddress;
    PrepareStart({.versionNumber = version, .productionAddress = address});
    UseServer(address);
    startup.AddCommand(vorel::StartupCommand::End);
    OnCommandsQueued();
    try {
        // State that can't be read is logged and the start goes on. Only vorel::Error is caught,
        // so any other exception leaves before MarkStarted.
        LoadState(savedState);
    } catch (const vorel::Error& error) {  // no reason to give up the profile that holds it
        vorel::PlatformFacade::LogOnMainThread(u"The web client begins anew: " +
                                               Text::FromUtf8(error.what()));
    }
    MarkStarted();
}

// The value goes escaped into the address, and there is no body. Only the first part of the reply
// is split into lines. A null or empty reply gives an empty array, so callers need no test for
// null.
vorel::Array<Text> GameWebClient::RequestLines(const Text& value, vorel::ReplyParts parts) {
    const vorel::Array<vorel::Bytes> reply =
        Dispatch(GamePath::Lines + vorel::RequestAddress::EscapeParam(vorel::RequestParameter::Text1, value),
                 nullptr,
                 parts,
                 Hooks::Run);
    if (reply.IsNull() || reply.Length() == 0) return vorel::Array<Text>(0);
    return vorel::TextTools::SplitWithFlag(
        vorel::StringCodec::DecodeUtf8(reply[0]), Protocol::LineSeparator, true);
}

void GameWebClient::BeforeQuery(Text& path, vorel::Bytes& /*body*/) {
    // Key and minutes are read in one go on the main thread, and the query waits for them. Until
    // the queries are ready, the path stays unchanged.
    path += vorel::MainThreadInvoker::RunWithResult([this] {
        if (!queries.IsReady()) return Text(u"");
        return vorel::RequestAddress::EscapeParam(vorel::RequestParameter::Name, queries.GetUserKey()) +
               vorel::RequestAddress::EscapeIntParam(GameParameter::Minutes, queries.GetMinutes());
    });
}

void GameWebClient::OnStateChanged() {
    context.saves.StoreProfile();
}

void GameWebClient::OnCommit() {
    // Without a running game there is nothing to save but the profile, which is stored in either
    // case.
    vorel::MainThreadInvoker::Run([this] {
        if (context.game.IsRunning()) context.saves.SaveGameWithRetry();
    });
    OnStateChanged();
}

}  // namespace game
