/*
 * Queues cards for gained levels and risen fares, and keeps the goods bubbles over facilities. The
 * first card of each queue slides in, holds and slides out through StepCard while the others wait
 * behind it; the bubbles all age together. A level-up card is more than a picture: the choice for
 * the character's gifts runs when it leaves, so a card that is dropped early takes them with it.
 * Durations are counted in calls of the tick methods.
 */
#include "game/context/progress/Notices.h"

#include <array>

#include "game/context/GameContext.h"
#include "game/context/packs/Sheets.h"
#include "game/context/saving/StoredArrays.h"
#include "game/data/ids/Pose.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/GridMap.h"
#include "game/map/MapStatistics.h"
#include "game/map/zones/Zones.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"

namespace game {

namespace {

using PhaseSteps = EnumArray<CardPhase, int32_t, 3>;
constexpr PhaseSteps LevelUpSteps{30, 90, 20};
constexpr PhaseSteps ZoneSteps{20, 50, 10};
constexpr int32_t BubbleSteps = 50;

constexpr int32_t CheeringPose = Pose::Cheer + vorel::GridDirection::Right;
constexpr int32_t BubbleRisePerHeight = 13, BubbleRise = 37;  // pixels

/// True when the card has slid out.
bool StepCard(auto& card, const PhaseSteps& steps) {
    // The call that reaches the phase's length ends it, so a level-up card lasts 30 + 90 + 20 =
    // 140 calls. After the last phase the card stays as it is, and the caller must take it off the
    // queue.
    if (++card.timer < steps[card.phase]) return false;
    if (card.phase == CardPhase::SlidingOut) return true;
    card.phase = card.phase == CardPhase::SlidingIn ? CardPhase::Holding : CardPhase::SlidingOut;
    card.timer = 0;
    return false;
}

}  // namespace

void Notices::Reset() {
    levelUps.clear();
    zoneNotices.clear();
    bubbles.clear();
}

void Notices::AddLevelUpNotice(int32_t character) {
    // The level must already be raised, as the old one is found by taking one off: at level 5 the
    // card starts with 4.
    levelUps.push_back(
        {.character = character, .shownLevel = context.tables.characters[character].level - 1});
}

void Notices::TickLevelUpNotice() {
    if (levelUps.empty()) return;
    LevelUpNotice& card = levelUps.front();
    if (card.phase == CardPhase::Holding) StepCheering(card);
    if (!StepCard(card, LevelUpSteps)) return;

    // Copied because pop_front destroys the card behind the reference. It is popped first, so the
    // choice runs with the card already off the queue.
    const LevelUpNotice gone = card;
    levelUps.pop_front();
    const int32_t gifts = context.tables.characters[gone.character].levelRewards;
    CommandChoiceTable::RunChoice(context, gone.shownLevel, gifts, gone.character);
}

void Notices::StepCheering(LevelUpNotice& card) const {
    const int32_t period = context.sheets.GetAnimation(Sheet::Characters, CheeringPose).GetPeriod();
    // With a period of 8 the level rises on the seventh holding step; the frame then stays at 7,
    // so it can't rise twice. The floor of 1 lets it rise even when the animation has a single
    // frame.
    const int32_t lastFrame = std::max(period - 1, 1);  // the gift hangs on the level's rising
    if (card.frame < lastFrame && ++card.frame == lastFrame) ++card.shownLevel;
}

void Notices::AddZoneNotice(int32_t zoneKey, int32_t gain) {
    const StationZone* platform = context.FirstMap().zones.FindZoneByKey(zoneKey);
    if (!platform || !platform->HasLine()) return;
    const MapSpotDefinition& line = context.tables.lines[platform->GetKind()];
    zoneNotices.push_back(
        {.zoneKey = zoneKey, .gain = gain, .lowFare = line.GetLowFare(), .topFare = line.GetTopFare()});
}

void Notices::CollectZoneMarkers() {
    for (const FareRise& rise : TakeZoneMarkers(context.FirstMap()))
        AddZoneNotice(rise.zoneKey, rise.pennies);
}

void Notices::TickZoneNotice() {
    if (zoneNotices.empty()) return;
    ++zoneNotices.front().age;
    if (StepCard(zoneNotices.front(), ZoneSteps)) zoneNotices.pop_front();
}

void Notices::AddGoodsBubble(const RatedMapObject& facility) {
    // The facility must have an anchor cell. Everything is copied from it, so the bubble doesn't
    // need it later. A depth of 2 gives an offset of -13 * 2 - 37 = -63 pixels.
    const MapCell& cell = *facility.GetAnchorCell();
    bubbles.push_back({.floor = cell.GetFloor(),
                       .x = cell.GetX(),
                       .y = cell.GetY(),
                       .goods = facility.GetFoundGoodsId(),
                       .offsetY = -BubbleRisePerHeight * facility.GetDefinition().depth - BubbleRise});
}

void Notices::TickGoodsBubbles() {
    for (GoodsBubble& bubble : bubbles) ++bubble.age;
    std::erase_if(bubbles, [](const GoodsBubble& bubble) { return bubble.age > BubbleSteps; });
}

void Notices::Write(vorel::OutputStream& output) const {
    WriteCount(output, levelUps.size());
    for (const LevelUpNotice& card : levelUps)
        WriteIntArrayBare(
            output, std::array{card.character, ToIndex(card.phase), card.timer, card.frame, card.shownLevel});
}

void Notices::Read(vorel::InputStream& input) {
    levelUps.clear();
    for (int32_t left = ReadCount(input); left > 0; --left) {
        std::array<int32_t, 5> stored;
        ReadIntArrayBareInto(input, stored);
        // The order must match Write. The phase is checked because it picks a length in StepCard,
        // the character because it indexes the table.
        const auto [character, phase, timer, frame, shownLevel] = stored;
        CheckRange(character, 0, context.tables.characters.GetSize() - 1, "the character of a card");
        CheckRange(phase, 0, ToIndex(CardPhase::SlidingOut), "the phase of a card");
        levelUps.push_back({character, static_cast<CardPhase>(phase), timer, frame, shownLevel});
    }
}

}  // namespace game
