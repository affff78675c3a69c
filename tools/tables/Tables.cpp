/*
 * Runs the whole conversion. Table sources become a catalogue, the catalogue names the models to
 * paint, and the painted pictures tell how many frames each object has; with these the stages are
 * laid out, and then the tables are filled and packed. Each step needs what the one before it
 * made. Records point to the source files they came from, so those are kept to the end. Texts are
 * found last, by comparing the finished cells with what the fields noted down during the
 * conversion.
 */
#include "tools/tables/Tables.h"

#include <sstream>

#include "engine/files/Files.h"
#include "tools/painter/MapPacks.h"
#include "tools/stages/StageConverter.h"
#include "tools/tables/Catalogue.h"
#include "tools/tables/ObjectTraits.h"
#include "tools/tables/TableSet.h"

namespace {

using languages::GameText;
using languages::GameTexts;
using std::filesystem::path;
using namespace tables;

/// In the order in which the game loads them.
constexpr std::pair<const char*, Table TableSet::*> TableFiles[] = {
    {"objects.txt", &TableSet::objects},
    {"stages.txt", &TableSet::stages},
    {"templates.txt", &TableSet::templates},
    {"dialogs.txt", &TableSet::dialogs},
    {"letters.txt", &TableSet::letters},
    {"help.txt", &TableSet::help},
    {"goods.txt", &TableSet::goods},
    {"characters.txt", &TableSet::characters},
    {"level-rewards.txt", &TableSet::levelRewards},
    {"notices.txt", &TableSet::notices},
    {"cars.txt", &TableSet::cars},
    {"scripts.txt", &TableSet::scripts},
    {"lines.txt", &TableSet::lines},
    {"projects.txt", &TableSet::projects},
    {"neighbours.txt", &TableSet::neighbours},
    {"layout-sequences.txt", &TableSet::layoutSequences},
    {"tenants.txt", &TableSet::tenants},
    {"staff-bonuses.txt", &TableSet::staffBonuses},
    {"rivals.txt", &TableSet::rivals},
    {"levels.txt", &TableSet::levels},
    {"missions.txt", &TableSet::missions},
    {"season-bonuses.txt", &TableSet::seasonBonuses},
    {"charters.txt", &TableSet::charters},
    {"comments.txt", &TableSet::comments},
    {"hints.txt", &TableSet::hints},
};

// The names are the keys of the packs in ConvertedTables.
constexpr std::pair<const char*, StagePack> LayoutPacks[] = {
    {"stages", StagePack::Main},
    {"sites", StagePack::Sites},
    {"expansions", StagePack::Expansions},
};

SourceFile ReadSource(const path& file) {
    SourceFile source{file, file.filename().string(), {}};
    auto bytes = engine::Files::Read(file);
    if (!bytes) source.Refuse(0, "missing");
    source.bytes = std::move(*bytes);
    return source;
}

// Places point to the elements of this vector, so a caller must leave it as it is for as long as
// it uses the records.
std::vector<SourceFile> ReadTableSources(const path& folder) {
    std::vector<SourceFile> sources;
    for (const path& file : engine::Files::List(folder))
        if (file.extension() == ".table") sources.push_back(ReadSource(folder / file));
    return sources;
}

/// Stages write `BookingHall` for `booking-hall`.
std::string ToCamelCase(std::string_view key) {
    std::string name;
    for (size_t i = 0; i < key.size(); ++i) {
        const bool beginsWord = (i == 0 || key[i - 1] == '-') && key[i] >= 'a' && key[i] <= 'z';
        if (key[i] != '-') name += beginsWord ? static_cast<char>(key[i] - 'a' + 'A') : key[i];
    }
    return name;
}

// Needs the pictures of every object in the catalogue, so painting comes first. The frames of an
// object's picture count as its rotations.
StageObjects DescribeObjects(const Catalogue& catalogue, const MapPictures& pictures) {
    StageObjects objects;
    for (const Record& record : catalogue.All("object")) {
        const int rotations = pictures.objects.at(record.id).frameCount;
        objects[ToCamelCase(record.key)] = {ReadTraits(record), record.id, rotations};
    }
    return objects;
}

std::vector<StageColumns> AddStages(const Catalogue& catalogue, const path& folder,
                                    StageConverter& converter) {
    std::vector<StageColumns> columns;
    for (const Record& stage : catalogue.All("stage")) {
        // The first number counts downwards and is negated: 2 and 5 reach the converter as -2 and
        // 5.
        const Growth floors = stage.GetGrowth("floors", AnyNumber);
        // One entry for each stage, in the catalogue's order. ConvertTowns takes them by the
        // stage's number.
        columns.push_back(
            converter.AddStage(ReadSource(folder / (stage.key + ".stage")),
                               {-floors.first, floors.last, stage.GetNumber("most-cars", Positive)}));
    }
    return columns;
}

// The empty source that goes along only carries the origin and the name; the content is the bytes
// of `text`.
void AddText(PackWriter& pack, const path& origin, const std::string& name, std::string_view text) {
    pack.Add({origin, name, {}}, name, {reinterpret_cast<const uint8_t*>(text.data()), text.size()});
}

PackWriter PackTables(const TableSet& set, const path& folder) {
    PackWriter pack;
    std::string index;
    for (const auto& [name, table] : TableFiles) {
        std::string text;
        // Line feeds stand between the rows and not after the last, so a row's index is also its
        // line in the file, counted from 0. FindTexts gives its lines by the same count.
        for (const Row& row : set.*table) text += (text.empty() ? "" : "\n") + row.GetLine();
        AddText(pack, folder, name, text);
        index += (index.empty() ? "" : "\n") + std::string(name);
    }
    // The index names the files in the order of TableFiles, one a line, and doesn't name itself.
    AddText(pack, folder, "index.txt", index);
    return pack;
}

/// The fields that were read as texts, with a word for translators, by their text.
std::map<std::string, GameText, std::less<>> DescribeTexts(const Catalogue& catalogue, const path& sources) {
    std::map<std::string, GameText, std::less<>> texts;
    for (const Record* record : catalogue.ListRecords()) {
        for (const Field& field : record->fields) {
            if (field.text.empty()) continue;
            std::string remark =
                record->kind + (record->key.empty() ? "" : " " + record->key) + ": " + field.name;
            if (field.room > 0) remark += ", room for " + std::to_string(field.room) + " narrow letters";
            const path file = "content" / field.place.file->path.lexically_relative(sources);
            // The first field with a text wins. If two records both say `Sticky bun`, translators
            // see the remark of the one listed first, wherever the text turns up.
            texts.try_emplace(field.text, field.text, file, remark);
        }
    }
    return texts;
}

GameTexts FindTexts(const Catalogue& catalogue, const TableSet& set, const path& sources) {
    const auto described = DescribeTexts(catalogue, sources);
    GameTexts texts;
    for (const auto& [name, table] : TableFiles) {
        for (int line = 0; line < std::ssize(set.*table); ++line) {
            // Cells are parted by tabs, which no source line can hold, so a text can't break a row
            // apart.
            std::istringstream cells((set.*table)[line].GetLine());
            std::string content;
            for (int cell = 0; std::getline(cells, content, '\t'); ++cell) {
                // Looked up without the spaces around it, but passed on as it stands in the cell.
                // The map's std::less<> lets a view be the key without a copy.
                const auto found = described.find(Trim(content));
                if (found == described.end()) continue;
                texts.push_back(
                    {content, found->second.file, found->second.remark, path(name).stem(), line, cell});
            }
        }
    }
    return texts;
}

}  // namespace

ConvertedTables ConvertTables(const path& sources, MapPacks& mapPacks) {
    const path tableFolder = sources / "tables", stageFolder = sources / "stages";
    const std::vector<SourceFile> files = ReadTableSources(tableFolder);
    const Catalogue catalogue(files, tableFolder);
    const MapPictures pictures = mapPacks.Paint(OrderModels(catalogue));

    // The legend is read with the objects' traits and rotations at hand, so this waits for the
    // pictures.
    StageConverter stages(ReadSource(stageFolder / "legend.txt"), DescribeObjects(catalogue, pictures));
    // AddStages is done before ConvertRecords begins, because it is an argument. That way the
    // stage fields it reads are marked before the unread ones are refused.
    TableSet set = ConvertRecords(catalogue, pictures, AddStages(catalogue, stageFolder, stages));
    for (const LayoutSequence& sequence : stages.GetSequences())
        set.layoutSequences.emplace_back(static_cast<int>(set.layoutSequences.size()))
            << Unused << sequence.side << sequence.layouts;

    std::map<std::string, PackWriter> packs;
    packs.emplace("tables", PackTables(set, tableFolder));
    for (const auto& [name, pack] : LayoutPacks)
        for (const StageEntry& entry : stages.GetEntries(pack))
            AddText(packs[name], stageFolder, entry.name, entry.content);
    return {std::move(packs), FindTexts(catalogue, set, sources)};
}

// Stops once the models are named: it paints nothing and reads no stages. The files stay in a
// variable because the orders quote the paths and lines of their records.
MapOrders ReadMapOrders(const path& sources) {
    const std::vector<SourceFile> files = ReadTableSources(sources / "tables");
    return OrderModels(Catalogue(files, sources / "tables"));
}
