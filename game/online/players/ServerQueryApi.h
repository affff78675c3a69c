#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"

namespace vorel {
class InputStream;
class OutputStream;
}  // namespace vorel

namespace game {

/// Another player, as the server tells of them.
struct ServerQueryRecord {
    enum Kind : int32_t { Applicant = 1, Invited = 2, Friend = 3 };

    /// Fields that are missing keep their defaults; a number that is none raises an error.
    static ServerQueryRecord Parse(const vorel::Text& line);
    static ServerQueryRecord Read(vorel::InputStream& input);
    void Write(vorel::OutputStream& output) const;

    vorel::Text id = u"";
    vorel::Text name = u"";  // fit to be shown
    int32_t kind = Applicant;
    int32_t minutes = 0;  // that they have played
    int32_t extra = 0;    // the server's own
};

/// The player's pen friends, those who would like to be, and those who haven't answered the player yet.
struct FriendLists {
    static constexpr int32_t MostPlayers = 1000;  // the profile keeps something of each
    /// Raises an error for more.
    static FriendLists Parse(const vorel::Bytes& reply);

    std::vector<ServerQueryRecord> friends, applicants, invited;
};

/// The requests of the hub. They wait for their reply, so make them on a worker.
namespace ServerQueryApi {

FriendLists FetchRecordLists();
/// Tells the server the player's name, or how long they have played, or both.
void SendOwnCard(const vorel::Text& name, std::optional<int32_t> minutes);

// These raise an error until the player has a name. Nothing: there is no such player.
std::optional<ServerQueryRecord> FetchRecordFor(const vorel::Text& id);
std::optional<ServerQueryRecord> FetchNewest();
void Invite(const vorel::Text& id);
void Accept(const vorel::Text& id);
/// Whoever has become a friend meanwhile stays one.
void Decline(const vorel::Text& id);
void Remove(const vorel::Text& id);

}  // namespace ServerQueryApi

}  // namespace game
