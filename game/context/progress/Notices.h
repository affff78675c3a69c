#pragma once

#include <cstdint>
#include <deque>
#include <vector>

namespace vorel {
class InputStream;
class OutputStream;
}  // namespace vorel

namespace game {

class GameContext;
class RatedMapObject;

enum class CardPhase : int32_t { SlidingIn, Holding, SlidingOut };

/// The card of a character who has gained a level.
struct LevelUpNotice {
    int32_t character;
    CardPhase phase = CardPhase::SlidingIn;
    int32_t timer = 0;       // steps of this phase
    int32_t frame = 0;       // of the character's cheering
    int32_t shownLevel = 0;  // the old one, until the cheering ends
};

/// The card of a platform whose fare has risen.
struct ZoneNotice {
    int32_t zoneKey;
    int32_t gain;
    int32_t lowFare, topFare;
    CardPhase phase = CardPhase::SlidingIn;
    int32_t timer = 0;  // steps of this phase
    int32_t age = 0;    // steps since it came to the front
};

/// Goods that rise over the facility where they were collected.
struct GoodsBubble {
    int floor, x, y;
    int32_t goods;
    int32_t offsetY;  // pixels, from the cell's origin
    int32_t age = 0;  // steps
};

/// The cards and bubbles that come and go by themselves. Of the cards only the first of each kind moves.
class Notices {
public:
    explicit Notices(GameContext& context) : context(context) {}
    void Reset();

    /// What the character gives for the level comes when the card has gone.
    void AddLevelUpNotice(int32_t character);
    void TickLevelUpNotice();
    const std::deque<LevelUpNotice>& GetLevelUpNotices() const { return levelUps; }

    /// Nothing for a platform without a line.
    void AddZoneNotice(int32_t zoneKey, int32_t gain);
    void CollectZoneMarkers();
    void TickZoneNotice();
    const std::deque<ZoneNotice>& GetZoneNotices() const { return zoneNotices; }

    void AddGoodsBubble(const RatedMapObject& facility);
    void TickGoodsBubbles();
    const std::vector<GoodsBubble>& GetGoodsBubbles() const { return bubbles; }

    // Only the level-ups are saved, for the gifts that hang on them.
    void Write(vorel::OutputStream& output) const;
    void Read(vorel::InputStream& input);

private:
    void StepCheering(LevelUpNotice& notice) const;

    GameContext& context;
    std::deque<LevelUpNotice> levelUps;
    std::deque<ZoneNotice> zoneNotices;
    std::vector<GoodsBubble> bubbles;
};

}  // namespace game
