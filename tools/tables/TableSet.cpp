/*
 * Turns the catalogue's records into rows for the game's tables, and before that into the list of
 * models to paint. Reading a field marks it, so both passes run on one catalogue, models first,
 * before unread fields are refused. The converters fill one shared TableSet, and those for people
 * and story also add to one Dialogs.
 */
#include "tools/tables/TableSet.h"

#include "game/data/ids/ObjectId.h"
#include "tools/SourceFile.h"
#include "tools/tables/Catalogue.h"
#include "tools/tables/Dialogs.h"
#include "tools/tables/ObjectTraits.h"

namespace tables {

namespace {

ModelOrder OrderModel(const Record& record) {
    std::string model = record.Has("model") ? "" : record.key;
    // Several lines of a model become one, parted by spaces; the last space is trimmed off below.
    if (record.Has("model"))
        for (const std::string& line : record.Read("model").NextLines()) model += line + ' ';
    return {record.id,
            std::string(Trim(model)),
            record.place.file->path.string() + ":" + std::to_string(record.place.line)};
}

}  // namespace

MapOrders OrderModels(const Catalogue& catalogue) {
    MapOrders orders;
    for (const Record& object : catalogue.All("object")) {
        const bool hasPlaceForEachGender = object.id == game::ObjectId::Washroom;
        orders.objects.push_back({OrderModel(object), ReadTraits(object), hasPlaceForEachGender});
    }
    for (const Record& character : catalogue.All("character"))
        orders.characters.push_back(OrderModel(character));
    for (const Record& car : catalogue.All("car")) orders.cars.push_back(OrderModel(car));
    for (const Record& goods : catalogue.All("goods")) orders.goods.push_back(OrderModel(goods));
    return orders;
}

TableSet ConvertRecords(const Catalogue& catalogue, const MapPictures& pictures,
                        const std::vector<StageColumns>& layouts) {
    TableSet set;
    Dialogs dialogs(catalogue);
    ConvertGoods(catalogue, pictures, set);
    ConvertObjects(catalogue, pictures, set);
    ConvertPeople(catalogue, pictures, dialogs, set);
    ConvertTrains(catalogue, pictures, set);
    ConvertTasks(catalogue, set);
    ConvertStory(catalogue, dialogs, set);
    ConvertTowns(catalogue, pictures, layouts, set);
    // Only now have both people and story added their dialogs.
    set.dialogs = dialogs.ToTable();
    CheckNamedRecords(catalogue);
    // Last, because every step before it may still read a field.
    catalogue.RefuseUnreadFields();
    return set;
}

}  // namespace tables
