#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "game/map/zones/AreaWorkRecord.h"
#include "library/foundation/maths/Rect.h"

namespace vorel {
class Graphics2D;
}

namespace game {

class FieldScreen;
class GameContext;
class MapZone;

/// The signs that stand on platforms, on land for sale and on works. It remembers where it drew those that
/// can be pressed, so that the cursor finds them too.
class MapPanels {
public:
    /// A platform's label is its floor times this, plus its key.
    static constexpr int32_t LabelsPerFloor = 1000;

    MapPanels(FieldScreen& field, GameContext& context) : field(field), context(context) {}

    void Draw(vorel::Graphics2D& g);

    // What lies at or near a point of the map's picture
    std::optional<AreaWorkRecord> FindWorkAt(vorel::IntPair point) const;
    std::optional<int32_t> FindPlatformLabelAt(vorel::IntPair point) const;
    /// The works whose button was drawn with these numbers; null: they have ended.
    const AreaWorkRecord* FindWork(std::span<const int32_t> payload) const;

private:
    template <typename T>
    struct Box {
        vorel::IntRect area;
        T meaning;
    };

    /// In the map's picture; nothing on a hidden floor.
    std::optional<vorel::IntPair> FindMiddle(int floor, const GridRect& anchored) const;
    void DrawZoneLabels(vorel::Graphics2D& g);
    void DrawPrices(vorel::Graphics2D& g) const;
    void DrawExtensionPrices(vorel::Graphics2D& g, const MapZone& zone) const;
    void DrawPriceTag(vorel::Graphics2D& g, int floor, const GridRect& anchored, int64_t price) const;
    void DrawOfferBoxes(vorel::Graphics2D& g);
    void DrawCellEditChoices(vorel::Graphics2D& g) const;
    void DrawSideChoice(vorel::Graphics2D& g, vorel::IntPair cellOrigin, int side) const;

    FieldScreen& field;
    GameContext& context;
    std::vector<Box<int32_t>> zoneBoxes;
    std::vector<Box<AreaWorkRecord>> offerBoxes;
};

}  // namespace game
