#include "game/data/tables/MasterDataTables.h"

#include <algorithm>
#include <string>

#include "game/context/GameContext.h"
#include "game/context/packs/Sheets.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Formatting.h"
#include "game/data/messages/HintMessages.h"
#include "game/data/projects/ProjectBoard.h"
#include "game/data/tables/TokenReader.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/values/Error.h"
#include "library/storage/files/ResourcePack.h"
#include "library/storage/files/TextTools.h"

namespace game {

using vorel::Text;

namespace {

constexpr Text IndexEntry = u"index.txt";

std::vector<Text> ReadEntryLines(const vorel::ResourcePack& pack, const Text& entry) {
    const vorel::Array<Text> lines = vorel::TextTools::ReadPackLines(pack, entry, true);
    if (lines.IsNull()) throw vorel::FormatError("the tables lack " + entry.ToUtf8());
    return ToList(lines);
}

/// The wide space belongs to the base language's letters.
Text FitToLanguage(const Text& line) {
    return IsSecondLanguage() ? line.Replace(u"\u3000", u" ") : line;
}

template <typename Record>
std::vector<Record> ParseLines(const Table<Record>& table, const std::vector<Text>& lines) {
    std::vector<Record> records(lines.size());
    for (size_t i = 0; i < lines.size(); ++i) {
        try {
            TokenReader reader(FitToLanguage(lines[i]));
            records[i].Parse(reader);
        } catch (const vorel::Error& error) {
            const std::string fault = std::string("table ") + table.GetName() + ", line " +
                                      std::to_string(i + 1) + ": " + error.what();
            vorel::DebugLog::Write(Text::FromUtf8(fault));
            throw vorel::FormatError(fault);
        }
    }
    return records;
}

/// The last page but one is never shown.
std::vector<TextListDefinition> WithoutSparePage(std::vector<TextListDefinition> pages) {
    if (pages.size() >= 2) pages.erase(pages.end() - 2);
    return pages;
}

}  // namespace

void MasterDataTables::Load(const vorel::ResourcePack& pack) {
    const std::vector<Text> entries = ReadEntryLines(pack, IndexEntry);
    if (entries.size() < TableCount) throw vorel::FormatError("the index of the tables names too few");
    Load([&](int table) { return ReadEntryLines(pack, entries[table]); });
}

void MasterDataTables::Load(const LineSource& linesOf) {
    // These point at the records that are about to go
    context.hints.Reset();
    context.projects.Reset();
    effectsByReceiver.clear();

    ParseTables(linesOf);
    ReadObjectPoints();
    FindSpecialIds();
    IndexEffects();
    context.projects.AssignOrderNumbers();
}

void MasterDataTables::ParseTables(const LineSource& linesOf) {
    int number = 0;
    const auto parse = [&](const auto& table) { return ParseLines(table, linesOf(number++)); };
    const auto byLine = [&](auto&... tables) { (tables.IndexByLine(parse(tables)), ...); };

    objects.IndexById(parse(objects));
    byLine(stages, templates, dialogs, letters);
    help.IndexByLine(WithoutSparePage(parse(help)));
    byLine(goods, characters, levelRewards, notices, cars);
    scripts.IndexById(parse(scripts));
    byLine(lines, projects, neighbours, layoutSequences, tenants, staffBonuses, rivals, levels, missions);
    byLine(seasonBonuses, charters, comments, hints);
}

void MasterDataTables::ReadObjectPoints() {
    for (ObjectDefinition& object : objects) {
        if (const auto* animation = context.sheets.FindAnimation(Sheet::Objects, object.animationIndex))
            object.ReadPoints(*animation);
    }
}

void MasterDataTables::FindSpecialIds() {
    const struct {
        int32_t& id;
        Text what;
    } wanted[] = {{plotId, u"plot"},
                  {grassId, u"bare ground"},
                  {closedAreaId, u"closed area"},
                  {hallId, u"hall"},
                  {floorOpeningId, u"floor opening"},
                  {removeToolId, u"removing tool"}};
    for (const auto& [id, what] : wanted) id = -1;
    for (const ObjectDefinition& object : objects) {
        if (int32_t* id = FindSpecialIdOf(object)) *id = object.id;
    }
    for (const auto& [id, what] : wanted) {
        if (id != -1) continue;
        id = 0;
        vorel::DebugLog::Write(Text(u"The objects have no ") + what);
        break;
    }

    placeholderCarId = -1;
    for (const CarTypeDefinition& car : cars) {
        if (car.HasFlag(CarFlag::Placeholder)) placeholderCarId = car.id;
    }
}

int32_t* MasterDataTables::FindSpecialIdOf(const ObjectDefinition& object) {
    if (object.kind == ObjectKind::Unbuilt) return &plotId;
    if (object.HasFlag(ObjectFlag::BareGround)) return &grassId;
    if (object.HasFlag(ObjectFlag::ClosedArea)) return &closedAreaId;
    if (object.kind == ObjectKind::Hall) return &hallId;
    if (object.HasFlag(ObjectFlag::FloorOpening)) return &floorOpeningId;
    if (object.HasFlag(ObjectFlag::RemoveTool)) return &removeToolId;
    return nullptr;
}

void MasterDataTables::IndexEffects() {
    effectsByReceiver.resize(objects.GetSize());
    for (const ObjectEffectDefinition& effect : neighbours) {
        if (objects.Find(effect.receiver)) effectsByReceiver[effect.receiver].push_back(&effect);
    }
}

std::span<const ObjectEffectDefinition* const> MasterDataTables::GetEffectsOn(int receiver) const {
    if (!IsValidIndex(effectsByReceiver, receiver)) return {};
    return effectsByReceiver[receiver];
}

}  // namespace game
