#include "game/data/messages/RewardDefinition.h"

#include "game/data/tables/TokenReader.h"

namespace game {

using vorel::Text;

Text GetNoticeGroupName(NoticeGroup group) {
    static const EnumArray<NoticeGroup, Text, 3> Names{u"Station", u"Projects", u"Letters"};
    return Names[group];
}

void RewardDefinition::Parse(TokenReader& reader) {
    id = reader.NextInt();
    name = reader.NextString();
    group = reader.NextEnum<NoticeGroup>();
    action = reader.NextEnum<NoticeAction>();
    sender = reader.NextInt();
    rewardCommands = ToScriptRows<Command>(reader.NextIntArray2());
    detailText = reader.NextString();
    messageText = reader.NextString();
    flags = reader.NextInt();
    inProfile = reader.NextBool();
}

}  // namespace game
