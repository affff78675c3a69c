#include "game/data/messages/MessageTemplate.h"

#include "game/data/tables/TokenReader.h"

namespace game {

void MessageTemplate::Parse(TokenReader& reader) {
    id = reader.NextInt();
    layout = reader.NextEnum<TemplateLayout>();
    title = reader.NextString();
    body = reader.NextString();
    framed = reader.NextByte() != 0;
}

}  // namespace game
