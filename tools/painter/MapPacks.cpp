/*
 * Paints the map's packs in three steps: commissions for objects, cars and characters are gathered
 * in one batch, the batch is painted, and the artworks are then bound into packs. Until the batch
 * is painted, the maps from ids to artworks point to empty places, so binding can't come earlier.
 * Binding also fills the MapPictures that the tables need, with the numbers of animations, images
 * and icons. The props are painted apart and go into two packs, their own and that of the
 * characters.
 */
#include "tools/painter/MapPacks.h"

#include <deque>

#include "library/foundation/values/Error.h"
#include "tools/painter/PaintedPack.h"
#include "tools/painter/art/CarArt.h"
#include "tools/painter/art/Icons.h"
#include "tools/painter/art/ObjectArt.h"
#include "tools/painter/art/PeopleArt.h"

using namespace painter;

namespace {

constexpr int32_t FirstGlow = 403;  // above all entries that the game knows by number
constexpr const char* ObjectPacks[SeasonCount] = {
    "objects", "objects-summer", "objects-autumn", "objects-winter"};

/// Gathers the commissions of all packs, so that they are painted side by side.
class Batch {
public:
    /// Its artwork, once all are painted.
    const Artwork& Add(Commission commission) {
        // Both lists grow together, so the artwork at a position belongs to the commission at the
        // same one.
        commissions.push_back(std::move(commission));
        return artworks.emplace_back();
    }

    // Moves the results into the places that Add has handed out, which relies on the studio
    // keeping the order of the commissions.
    void Paint(const Studio& studio) { std::ranges::move(studio.Paint(commissions), artworks.begin()); }

private:
    std::vector<Commission> commissions;
    // A deque, because adding at its end leaves references to older elements valid; in a vector
    // they would break as it grows.
    std::deque<Artwork> artworks;
};

using ArtworksById = std::map<int32_t, const Artwork*>;

ArtworksById AddObjects(Batch& batch, const std::vector<ObjectOrder>& orders) {
    ArtworksById entries;
    for (auto& [entry, commission] : CommissionFixedEntries())
        entries[entry] = &batch.Add(std::move(commission));
    for (const ObjectOrder& order : orders) {
        if (IsUpperEnd(order)) continue;
        // Catches a clash with a fixed entry as well as two records with the same id.
        if (entries.contains(order.id))
            throw vorel::FormatError(order.place + ": the entry " + std::to_string(order.id) +
                                     " of the pack objects is taken: choose another id");
        entries[order.id] = &batch.Add(CommissionObject(order));
    }
    return entries;
}

PaintedPack BindObjects(const ArtworksById& entries, const std::vector<ObjectOrder>& orders,
                        MapPictures& pictures) {
    PaintedPack pack;
    for (const auto& [entry, artwork] : entries) pack.SetAnimation(entry, artwork->picture, artwork->images);

    // Glows go above the last entry in use: if that is 410, they begin at 411; if it is 250, they
    // begin at 403.
    int32_t nextGlow = std::max(FirstGlow, entries.rbegin()->first + 1);
    for (const ObjectOrder& order : orders) {
        if (IsUpperEnd(order)) continue;
        const Artwork& artwork = *entries.at(order.id);
        MapPictures::Object& object = pictures.objects[order.id];
        object = {.animation = order.id, .frameCount = int32_t(artwork.picture[0].size())};
        // Without a glow, glowAnimation keeps its -1, and no number is used up.
        if (artwork.glow.empty()) continue;
        object.glowAnimation = nextGlow++;
        pack.SetAnimation(object.glowAnimation, artwork.glow, artwork.images);
    }
    // A second pass, so that the lower ends are bound wherever they stand in the list. An upper
    // end with id 121 gets a copy of what 120 has, with the same animation and glow.
    for (const ObjectOrder& order : orders) {
        if (!IsUpperEnd(order)) continue;
        const auto lower = pictures.objects.find(order.id - 1);
        if (lower == pictures.objects.end())
            throw vorel::FormatError(order.place + ": an upper end has the id after that of its stairs");
        pictures.objects[order.id] = lower->second;
    }
    return pack;
}

ArtworksById AddAll(Batch& batch, const std::vector<ModelOrder>& orders,
                    Commission (*commission)(const ModelOrder&)) {
    ArtworksById artworks;
    for (const ModelOrder& order : orders) artworks[order.id] = &batch.Add(commission(order));
    return artworks;
}

PaintedPack PackOf(std::vector<Flipbook> animations) {
    PaintedPack pack;
    // The position in the list becomes the number of the entry, so the order of the animations
    // matters.
    for (size_t entry = 0; entry < animations.size(); ++entry)
        pack.SetAnimation(int32_t(entry), std::move(animations[entry]));
    return pack;
}

PaintedPack BindCharacters(const ArtworksById& artworks, const std::vector<ModelOrder>& orders,
                           const Image& props, MapPictures& pictures) {
    PaintedPack pack = PackOf(MakePoses());
    // Goes in ahead of the characters' images, so its place in the pack doesn't depend on how many
    // characters there are.
    pack.AddImage(props);
    for (int32_t icon = 0; const ModelOrder& order : orders)
        pictures.characters[order.id] = {pack.AddImage(artworks.at(order.id)->images[0]), icon++};
    return pack;
}

PaintedPack BindCars(const ArtworksById& artworks, const std::vector<ModelOrder>& orders,
                     MapPictures& pictures) {
    PaintedPack pack = PackOf(MakeCarAnimations());
    for (int32_t icon = 0; const ModelOrder& order : orders) {
        const Artwork& artwork = *artworks.at(order.id);
        MapPictures::Car& car = pictures.cars[order.id];
        car.bodyImage = pack.AddImage(artwork.images[0]);
        // The second image exists only if something on the car shines; otherwise litImage stays
        // -1.
        if (artwork.images.size() > 1) car.litImage = pack.AddImage(artwork.images[1]);
        car.iconColumn = icon % IconSheet::Cars.columns;
        // The icon is counted on here, so the column must be worked out before. With four columns,
        // say, icon 5 would be in column 1 of row 1.
        car.iconRow = icon++ / IconSheet::Cars.columns;
        // The tracks of a car's picture are its frames, and each part marks a door, of which only
        // the position is kept.
        for (size_t frame = 0; frame < car.doorLayouts.size(); ++frame)
            for (const vorel::AnimationPart& door : artwork.picture[frame])
                car.doorLayouts[frame].push_back({door.x, door.y});
    }
    return pack;
}

}  // namespace

MapPictures MapPacks::Paint(const MapOrders& newOrders) {
    orders = newOrders;
    Batch batch;
    // These maps point into `batch`, which has to live until the last Bind call below.
    const ArtworksById objects = AddObjects(batch, orders.objects);
    const ArtworksById cars = AddAll(batch, orders.cars, CommissionCar);
    const ArtworksById characters = AddAll(batch, orders.characters, CommissionCharacter);
    batch.Paint(studio);
    const Image props = ComposeProps(studio.Paint(CommissionProps()));

    MapPictures pictures;
    const PaintedPack objectPack = BindObjects(objects, orders.objects, pictures);
    // The four packs of objects come from the same animations and differ by the season that is
    // passed to Write.
    for (int season = 0; season < SeasonCount; ++season) objectPack.Write(packs[ObjectPacks[season]], season);
    BindCharacters(characters, orders.characters, props, pictures).Write(packs["characters"]);
    BindCars(cars, orders.cars, pictures).Write(packs["trains"]);
    PaintedPack propsPack;
    propsPack.AddImage(props);
    propsPack.Write(packs["props"]);
    // Goods get only the number of their icon here, by their place in the list; no model is
    // commissioned for them.
    for (int32_t icon = 0; const ModelOrder& order : orders.goods) pictures.goodsIcons[order.id] = icon++;
    return pictures;
}
