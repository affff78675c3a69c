#pragma once

#include <cstdint>
#include <vector>

#include "library/foundation/text/Text.h"

namespace vorel {
class InputStream;
class OutputStream;
}  // namespace vorel

namespace game {

class GameContext;
struct Reward;
struct YearFigures;

/// What the player is told, given or offered in a window of its own.
struct News {
    // Saves hold the numbers
    enum class Kind : int32_t {
        Speech,          // dialog; who speaks
        Announcement,    // template; what its layout pictures
        Reward,          // type; index, amount
        YearEnd,         // 0; the `YearFigures`
        Ranking,         // the rank before
        RankPrizes,      // the rank
        Letter,          // letter; the notice that brought it
        LevelUp,         // the index of the level that is complete; kinds of objects that were restocked
        Growth,          // a `Growth`
        StageSelect,     // 0
        ServicePlan,     // 0
        ServiceArrival,  // charter; who rode it, how many, the guest
    };

    static News Of(const Reward& reward);
    static News Of(const YearFigures& figures);

    Kind kind;
    int32_t entry = 0;
    std::vector<int32_t> data = {};
    vorel::Text arguments = u"";  // tabs separate them
};

/// What the player has not answered yet. Saves hold it, and it is told again when the station is next played.
class UnreadNews {
public:
    explicit UnreadNews(GameContext& context) : context(context) {}
    void Reset() { unread.clear(); }

    /// What the save held. False: there was nothing.
    bool TellAgain();
    /// Whoever has just chosen a town isn't asked for one.
    void WithdrawTowns();
    /// Only what still gives the player something, for another station to tell.
    void KeepEarnings();

    /// Also what is open right now. What is said each time anew, such as a refusal, is left out.
    void Write(vorel::OutputStream& output) const;
    void Read(vorel::InputStream& input);

private:
    void Tell(const News& news) const;

    GameContext& context;
    std::vector<News> unread;  // of the save, until it is told; the first to be told stands first
};

}  // namespace game
