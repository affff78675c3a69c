#pragma once

#include <cstdint>

#include "game/online/notices/NoticeTables.h"
#include "game/online/notices/ServerSyncClient.h"
#include "game/online/players/ServerQueryClient.h"
#include "game/online/transfer/NoticePanel.h"
#include "library/services/client/WebResourceClient.h"

namespace game {

class GameContext;

/// The game's client of its server. What it keeps lies in the profile and in each saved game.
class GameWebClient : public vorel::WebResourceClient {
public:
    explicit GameWebClient(GameContext& context);
    static GameWebClient& Instance();

    /// Makes the addresses of all services from the server's. Null or empty: nobody is asked anything.
    static void ChooseServer(const vorel::Text& site);

    /// Once; it asks the server nothing, not even for a login. Without an address it is offline.
    void Init(int32_t version, const vorel::Text& serverAddress, const vorel::Bytes& savedState);

    void OnStateChanged() override;
    void OnCommit() override;

    ServerQueryClient queries;
    NoticeTables noticeTables;
    ServerSyncClient sync;
    NoticePanel noticePanel;

    // Nothing asks for these now

    /// On a worker. None while offline.
    static vorel::Array<vorel::Text> RequestLines(const vorel::Text& value, vorel::ReplyParts parts);

private:
    /// Tells the server, which may have to make a new account, who the player is to pen friends.
    void BeforeQuery(vorel::Text& path, vorel::Bytes& body) override;

    GameContext& context;
};

}  // namespace game
