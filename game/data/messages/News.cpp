#include "game/data/messages/News.h"

#include "game/context/GameContext.h"
#include "game/data/messages/MessageQueue.h"
#include "library/storage/files/TextTools.h"

namespace game {

void TellInPassing(GameContext& context, int speaker, const vorel::Text& text) {
    context.messages.PushMessage({.type = MessageType::Remark,
                                  .value = speaker,
                                  .text = text,
                                  .notice = NewsNotice,
                                  .extraText = vorel::TextTools::ReplaceAll(text, u"\n", u" ")});
}

}  // namespace game
