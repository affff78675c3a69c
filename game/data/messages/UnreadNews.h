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

/// What the player is told in a window of its own.
struct News {
    // Saves hold the numbers
    enum class Kind : int32_t {
        Speech,        // dialog; who speaks
        Announcement,  // template; what its layout pictures
        Reward,        // type; index, amount
        YearEnd,       // 0; the `YearFigures`
        Ranking,       // the rank before
        RankPrizes,    // the rank
    };

    static News Of(const Reward& reward);
    static News Of(const YearFigures& figures);

    Kind kind;
    int32_t entry;
    std::vector<int32_t> data = {};
    vorel::Text arguments = u"";  // tabs separate them
};

/// What the player had not read when the program ended. It is told again when the station is next played.
class UnreadNews {
public:
    explicit UnreadNews(GameContext& context) : context(context) {}
    void Reset() { unread.clear(); }

    /// Behind those that are there. What is said each time anew, such as a refusal, is left out.
    void Add(const News& news);
    /// False: there is nothing.
    bool TellAgain();

    void Write(vorel::OutputStream& output) const;
    void Read(vorel::InputStream& input);

private:
    void Tell(const News& news) const;

    GameContext& context;
    std::vector<News> unread;  // the first to be told stands first
};

}  // namespace game
