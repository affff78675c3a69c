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

/// What the player is told in a window of its own.
struct News {
    enum class Kind : int32_t { Speech, Announcement };

    Kind kind;
    int32_t entry;                // the dialog, or the template
    std::vector<int32_t> data;    // who speaks, or what the template's layout pictures
    vorel::Text arguments = u"";  // tabs separate them
};

/// What the player had not read when the program ended. It is told again when the station is next played.
class UnreadNews {
public:
    explicit UnreadNews(GameContext& context) : context(context) {}
    void Reset() { unread.clear(); }

    /// Behind those that are there. What is said each time anew, such as a refusal, is left out.
    void Add(const News& news);
    void TellAgain();

    void Write(vorel::OutputStream& output) const;
    void Read(vorel::InputStream& input);

private:
    GameContext& context;
    std::vector<News> unread;  // the first to be told stands first
};

}  // namespace game
