#pragma once

#include <optional>

#include "game/online/notices/ServerSyncClient.h"

/// The two roads on which the daily gift comes. They wait for the answer, so take them on a worker.
namespace game::ServerSyncService {

// Over the web, with a state that `ServerSyncClient::BuildState` has made

/// Answers the code under which the server has taken it in.
vorel::Text Register(const vorel::Bytes& state);
vorel::Text GetPageAddress(const vorel::Text& code);
/// Nothing: the server had nothing to say.
std::optional<ServerSyncResult> Exchange(const vorel::Text& code, const vorel::Bytes& state);
ServerSyncResult ParseExchange(const vorel::Bytes& reply);

/// Through the platform's host; it receives the gift too. False: there is no host to ask, as on a desktop.
/// A refusal raises an error.
bool Sync();

}  // namespace game::ServerSyncService
