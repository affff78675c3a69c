#include "game/data/messages/UnreadNews.h"

#include <algorithm>
#include <utility>

#include "game/context/GameContext.h"
#include "game/context/Presenter.h"
#include "game/context/saving/StoredArrays.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/tables/MasterDataTables.h"
#include "library/storage/records/BinarySerializer.h"

namespace game {

using vorel::BinarySerializer;

namespace {

bool IsSaidEachTime(const MasterDataTables& tables, const News& news) {
    const CommandRow saying{Command::Say, {news.entry}};
    return news.kind == News::Kind::Speech &&
           std::ranges::any_of(tables.scripts, [&](const EventScript& script) {
               return script.repeat && Contains(script.commands, saying);
           });
}

bool CanBeTold(const MasterDataTables& tables, const News& news) {
    const auto names = [&](const RecordTable& table) {
        return !news.data.empty() && table.FindRecord(news.data.front());
    };
    if (news.kind == News::Kind::Speech) return tables.dialogs.Find(news.entry) && names(tables.characters);

    const MessageTemplate* announcement = tables.templates.Find(news.entry);
    if (!announcement) return false;
    using enum TemplateLayout;
    switch (announcement->layout) {
        case Cheer:
        case Gloom:
        case Celebration:
            return true;
        case Portrait:
        case Gift:
        case StaffPortrait:
        case WalkOn:
            return names(tables.characters);
        case Object:
        case ObjectLevel:
            return names(tables.objects);
        case Car:
            return names(tables.cars);
        case Stage:
            return news.data.empty() || names(tables.stages);
        default:
            return false;  // these belong to a deed
    }
}

}  // namespace

void UnreadNews::Add(const News& news) {
    if (!IsSaidEachTime(context.tables, news)) unread.push_back(news);
}

void UnreadNews::TellAgain() {
    for (const News& news : std::exchange(unread, {})) {
        if (news.kind == News::Kind::Speech)
            context.presenter.ShowText(news.entry, news.data.front(), news.arguments);
        else
            context.presenter.ShowTemplate(news.entry, news.arguments, news.data);
    }
}

void UnreadNews::Write(vorel::OutputStream& output) const {
    WriteCount(output, unread.size());
    for (const News& news : unread) {
        BinarySerializer::WriteInt32(output, ToIndex(news.kind));
        BinarySerializer::WriteInt32(output, news.entry);
        WriteIntArrayBare(output, news.data);
        BinarySerializer::WriteString(output, news.arguments);
    }
}

void UnreadNews::Read(vorel::InputStream& input) {
    unread.clear();
    for (int32_t left = ReadCount(input); left > 0; --left) {
        const auto kind = static_cast<News::Kind>(BinarySerializer::ReadInt32(input));
        const int32_t entry = BinarySerializer::ReadInt32(input);
        std::vector<int32_t> data = ReadIntArrayBare(input);
        const News news = {kind, entry, std::move(data), BinarySerializer::ReadString(input)};
        if (CanBeTold(context.tables, news)) unread.push_back(news);
    }
}

}  // namespace game
