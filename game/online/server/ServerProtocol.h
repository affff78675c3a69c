#pragma once

#include <cstdint>

#include "library/foundation/text/Text.h"

// What this game and its server have agreed on, beyond `vorel::Protocol`. Both sides must change together.

namespace game {

/// Where the server offers what.
struct GamePath {
    // Behind the server's own address
    static constexpr vorel::Text Transfers = u"transfer";
    static constexpr vorel::Text Api = u"api/";

    // Signed by the web client
    static constexpr vorel::Text Friends = u"friends/list";
    static constexpr vorel::Text OwnCard = u"friends/self";
    static constexpr vorel::Text FindPlayer = u"friends/find";
    static constexpr vorel::Text Invite = u"friends/invite";
    static constexpr vorel::Text Accept = u"friends/accept";
    static constexpr vorel::Text Remove = u"friends/remove";
    static constexpr vorel::Text Newest = u"friends/newest";
    static constexpr vorel::Text Lines = u"lines";
    static constexpr vorel::Text Account = u"account";
    static constexpr vorel::Text SyncRegistration = u"sync/register";
    static constexpr vorel::Text SyncExchange = u"sync/exchange";
    static constexpr vorel::Text PictureList = u"pictures";

    // Pages for the browser
    static constexpr vorel::Text SyncPage = u"sync/page";
    static constexpr vorel::Text LanguagePage = u"languages";

    // Plain, behind the address of their service
    static constexpr vorel::Text Saves = u"/saves/";  // then the version of the data
    static constexpr vorel::Text Picture = u"/pictures/";
    static constexpr vorel::Text Problem = u"problem";
};

/// Names of parameters, beside those of `vorel::RequestParameter`.
struct GameParameter {
    static constexpr vorel::Text Player = u"&player=";
    static constexpr vorel::Text Minutes = u"&minutes=";
    static constexpr vorel::Text Slots = u"&slots=";

    static constexpr vorel::Text Board = u"&board=";
    static constexpr vorel::Text Score = u"&score=";
    static constexpr vorel::Text Page = u"&page=";
    static constexpr vorel::Text Title = u"&title=";

    static constexpr vorel::Text Code = u"&code=";
    static constexpr vorel::Text Zone = u"&zone=";
    static constexpr vorel::Text Stamp = u"&stamp=";

    static constexpr vorel::Text Kind = u"&kind=";
    static constexpr vorel::Text Topic = u"&topic=";
    static constexpr vorel::Text Id = u"&id=";
    static constexpr vorel::Text Chance = u"&chance=";  // keeps caches from answering
};

/// Values of `vorel::RequestParameter::Action`.
struct GameAction {
    static constexpr vorel::Text Send = u"send";
    static constexpr vorel::Text Size = u"size";
    static constexpr vorel::Text Range = u"range";
    static constexpr vorel::Text Received = u"received";
    static constexpr vorel::Text Details = u"details";
};

/// The values of a station that a player has put up for others.
struct StationKey {
    static constexpr vorel::Text Town = u"town";
    static constexpr vorel::Text Year = u"year";
    static constexpr vorel::Text Visits = u"visits";
    static constexpr vorel::Text Name = u"name";
    static constexpr vorel::Text Summary = u"summary";  // year, month, day and money
    static constexpr vorel::Text Picture = u"picture";
    static constexpr vorel::Text Save = u"file";
    static constexpr vorel::Text IsPublic = u"flag";
    static constexpr vorel::Text Badge = u"note";  // these two are the server's to give
    static constexpr vorel::Text Region = u"reply";

    static constexpr vorel::Text OneMore = u"+1";  // as a value: the server counts
};

/// What the server says of a transfer code.
struct CodeState {
    enum : int32_t { None = -1, Waiting = 0, Used = 1 };
};

/// Marks in what the hub's refusals say.
struct HubMark {
    static constexpr vorel::Text SlotCount = u"{slots}";
    static constexpr vorel::Text Emphasis = u"**";  // for the web's pages
    static constexpr vorel::Text SecondPart = u"##";
};

/// Refusals of the hub that the game can translate. {0} is the other player.
struct HubRefusal {
    static constexpr vorel::Text NoRoomHere =
        u"You have no room for {0}.##Nobody can have more than {slots} friends.";
    static constexpr vorel::Text NoRoomThere =
        u"{0} has no room for you.##Nobody can have more than {slots} friends.";
};

inline constexpr vorel::Text TransferInfoPart = u"info", TransferDataPart = u"save";
inline constexpr vorel::Text NoAccountDetails = u"none";

}  // namespace game
