#include "game/data/station/ObjectDefinition.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/Presenter.h"
#include "game/context/Settings.h"
#include "game/context/progress/Calendar.h"
#include "game/context/progress/MissionTracker.h"
#include "game/context/progress/Unlocks.h"
#include "game/context/saving/Records.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Formatting.h"
#include "game/context/values/Numbers.h"
#include "game/data/goods/Prices.h"
#include "game/data/ids/Pose.h"
#include "game/data/ids/RecordIds.h"
#include "game/data/ids/TemplateId.h"
#include "game/data/messages/MessageQueue.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/data/tables/TokenReader.h"
#include "game/map/MapStatistics.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/storage/records/BinarySerializer.h"

namespace game {

using vorel::BinarySerializer;
using vorel::Text;

namespace {

constexpr Text LevelUpText = u"{0} has reached level {1}!";

constexpr int32_t PlaceMarker = -99;
constexpr int32_t ApproachMarker = vorel::AnimationPart::Box;
constexpr ObjectPoint CellMiddle{30, 15, 0};
constexpr size_t DefaultPlaceCount = 4;
constexpr int AnimatedPlaceTime = 2;

std::vector<UseScriptRow> ReadUseScript(TokenReader& reader) {
    std::vector<UseScriptRow> script;
    for (const std::vector<int32_t>& row : reader.NextIntArray2()) {
        if (row.size() < 2) throw vorel::FormatError("a row of the use script names no step");
        script.push_back({static_cast<UseStep>(row[1]), {row.begin() + 2, row.end()}});
    }
    return script;
}

const ObjectPoint* FindPoint(const std::vector<std::vector<ObjectPoint>>& points, int index, int time) {
    return IsValidIndex(points, time, index) ? &points[time][index] : nullptr;
}

int CountPoints(const std::vector<std::vector<ObjectPoint>>& points, int time) {
    return IsValidIndex(points, time) ? static_cast<int>(points[time].size()) : 0;
}

}  // namespace

void ObjectDefinition::Parse(TokenReader& reader) {
    id = reader.NextInt();
    name = reader.NextString();
    kind = reader.NextEnum<ObjectKind>();
    buildTab = reader.NextEnum<BuildTab>();
    animationIndex = reader.NextInt();
    glowAnimation = reader.NextInt();
    useScript = ReadUseScript(reader);
    width = reader.NextInt();
    depth = reader.NextInt();
    height = reader.NextInt();
    interest = reader.NextEnum<Interest>();
    interestStrength = reader.NextInt();
    maxLevel = reader.NextInt();
    levelUseCharacter = reader.NextInt();
    levelUseBase = reader.NextInt();
    description = reader.NextString();
    budgetRefillPercent = reader.NextInt();
    staminaRefillPercent = reader.NextInt();
    staminaCost = reader.NextInt();
    queueLimit = reader.NextInt();
    reader.ExpectCount(2);
    firstPrice = reader.NextInt();
    priceRise = reader.NextInt();
    reader.ReadList(ratingRanges);
    locationFare = reader.NextRange();
    reader.ReadList(seasonAppeal);
    buildSteps = reader.NextInt();
    userSlotCount = reader.NextInt();
    pathCost = reader.NextInt();
    useSteps = reader.NextRange();
    walkSpeedBase = reader.NextInt();
    initialStock = reader.NextInt();
    maxOwned = reader.NextInt();
    restockLevelPeriod = reader.NextInt();
    incomeKind = reader.NextEnum<IncomeKind>();
    takingsPerUnit = reader.NextInt();
    goodsTier = reader.NextInt();
    trade = reader.NextEnum<Trade>();
    floorNeed = reader.NextEnum<FloorNeed>();
    reader.ReadList(aura);
    flags = reader.NextInt();
    reader.Skip();
}

void ObjectDefinition::ReadPoints(const vorel::KeyframeSpriteAnimation& animation) {
    anchorPoints.clear();
    approachPoints.clear();
    for (int time = 0; time < animation.GetPeriod(); ++time) {
        std::vector<ObjectPoint>& places = anchorPoints.emplace_back();
        std::vector<ObjectPoint>& approaches = approachPoints.emplace_back();
        for (const std::optional<vorel::AnimationPart>& part : animation.SampleAllTracks(time)) {
            if (!part) continue;
            const ObjectPoint point{part->x, part->y, part->sourceX};
            if (part->kind == PlaceMarker) places.push_back(point);
            if (part->kind == ApproachMarker) approaches.push_back(point);
        }
        if (places.empty()) places.assign(DefaultPlaceCount, CellMiddle);
    }
}

void ObjectDefinition::Reset() {
    unlocked = false;
    level = 1;
    builtCount = 0;
    placedCount = 0;
    usesToNextLevel = UsesForLevel(level, levelUseBase);
    stock = initialStock;
    ClearStaffBonuses();
    if (HasFlag(ObjectFlag::StartsUnlocked)) SetUnlocked(true);
}

void ObjectDefinition::AfterProfileRead() {
    if (unlocked) stock = 1;
    if (HasFlag(ObjectFlag::StartsUnlocked)) isNew = false;  // the last station had it, too
}

void ObjectDefinition::WriteGameState(vorel::OutputStream& output) const {
    BinarySerializer::WriteValue(output, isNew);
    for (const int32_t value : {usesToNextLevel, builtCount, placedCount, walkSpeedBonus, discoveryCount})
        BinarySerializer::WriteInt32(output, value);
}

void ObjectDefinition::ReadGameState(vorel::InputStream& input) {
    isNew = BinarySerializer::ReadBoolean(input);
    usesToNextLevel = BinarySerializer::ReadInt32(input);
    builtCount = BinarySerializer::ReadInt32(input);
    placedCount = Clamp(BinarySerializer::ReadInt32(input), 0, MaxCount);
    walkSpeedBonus = BinarySerializer::ReadInt32(input);
    discoveryCount = std::max(BinarySerializer::ReadInt32(input), 0);
}

void ObjectDefinition::WriteProfileState(vorel::OutputStream& output) const {
    BinarySerializer::WriteInt32(output, unlocked);
    BinarySerializer::WriteInt32(output, level);
    BinarySerializer::WriteInt32(output, stock);
}

void ObjectDefinition::ReadProfileState(vorel::InputStream& input) {
    unlocked = BinarySerializer::ReadInt32(input) == 1;
    level = Clamp(BinarySerializer::ReadInt32(input), 1, maxLevel);
    stock = Clamp(BinarySerializer::ReadInt32(input), IsUncounted() ? initialStock : 0, MaxCount);
}

bool ObjectDefinition::HasAura() const {
    return std::ranges::any_of(aura, [](int32_t bonus) { return bonus > 0; });
}

void ObjectDefinition::SetUnlocked(bool value) {
    if (value && !unlocked) {
        if (stock > 0) isNew = true;
        if (!HasFlag(ObjectFlag::StartsUnlocked)) ++context->profile[ProfileInt::ObjectTypesUnlocked];
    }
    unlocked = value;
}

bool ObjectDefinition::IsOffered() const {
    return unlocked && (HasFlag(ObjectFlag::InBuildMenu) || HasFlag(ObjectFlag::FloorOpening));
}

int ObjectDefinition::AddStock(int count) {
    if (IsUncounted()) return 0;
    const int before = stock;
    stock = Clamp(Saturate(int64_t{stock} + count), 0, MaxCount);
    return stock - before;
}

int ObjectDefinition::RemoveStock(int count) {
    return -AddStock(-count);
}

int ObjectDefinition::AddPlaced(int count) {
    placedCount = Clamp(placedCount + count, 0, MaxCount);
    return placedCount;
}

int ObjectDefinition::GetUnitPrice(int alreadyPlaced) const {
    const bool onSale = context->unlocks.IsPriceInSeason(Sale::Objects);
    const int64_t listed = Saturate(firstPrice + int64_t{priceRise} * std::max(alreadyPlaced, 0));
    return Saturate(listed * GetPricePercent(*context, PriceKind::Objects, onSale) / 100);
}

int ObjectDefinition::GetPriceForCount(int count) const {
    int64_t sum = 0;
    for (int i = 0; i < count; ++i) sum += GetUnitPrice(placedCount + i);
    return Saturate(sum);
}

void ObjectDefinition::RecordUse(int character) {
    if (character == levelUseCharacter && --usesToNextLevel == 0) LevelUp();

    MissionTracker& missions = context->missions;
    if (missions.IsActive() && missions.MatchesDefinition(*this)) missions.AddProgress(1);
}

void ObjectDefinition::LevelUp() {
    if (level >= maxLevel) return;
    ++level;
    usesToNextLevel = UsesForLevel(level, levelUseBase);
    if (const std::shared_ptr<GridMap>& map = context->FindFirstMap()) RefreshFacilityValues(*map);
    AnnounceLevel();
}

void ObjectDefinition::AnnounceLevel() const {
    if (context->settings.AreNoticesBrief())
        context->messages.TellInPassing(CharacterId::Narrator,
                                        FormatLocalized(LevelUpText, name + u"\t" + FormatNumber(level)));
    else
        context->presenter.ShowTemplate(TemplateId::ObjectLevelUp, u"", {id});
}

int ObjectDefinition::GetBaseRatingAt(Rating rating, int atLevel) const {
    LevelRange range = ratingRanges[rating];
    // Every level has to show in the appeal
    if (rating == Rating::Appeal) range.last = std::max(range.last, range.first + maxLevel);
    return range.At(atLevel, maxLevel);
}

int ObjectDefinition::GetSeasonAppeal() const {
    return seasonAppeal[context->calendar.GetSeason()];
}

void ObjectDefinition::ClearStaffBonuses() {
    ClearRatingBonuses();
    walkSpeedBonus = 0;
    useTimePercent = animationPercent = 100;
}

ObjectPoint ObjectDefinition::GetAnchorPoint(int index, int time) const {
    const ObjectPoint* point = HasFlag(ObjectFlag::Animated) ? FindPoint(anchorPoints, 0, AnimatedPlaceTime)
                                                             : FindPoint(anchorPoints, index, time);
    if (!point) point = FindPoint(anchorPoints, 0, 0);
    return point ? *point : CellMiddle;
}

int ObjectDefinition::GetAnchorFacing(int index, int time) const {
    const ObjectPoint* point = FindPoint(anchorPoints, index, time);
    return point ? point->facing : 0;
}

int ObjectDefinition::GetAnchorCount(int time) const {
    return CountPoints(anchorPoints, time);
}

const ObjectPoint* ObjectDefinition::GetApproachPoint(int index, int time) const {
    if (HasFlag(ObjectFlag::Animated)) return FindPoint(approachPoints, 0, AnimatedPlaceTime);
    return FindPoint(approachPoints, index, time);
}

int ObjectDefinition::GetApproachFacing(int index, int time) const {
    const ObjectPoint* point = FindPoint(approachPoints, index, time);
    return point ? point->facing : 0;
}

int ObjectDefinition::GetApproachCount(int time) const {
    return CountPoints(approachPoints, time);
}

int ObjectDefinition::GetActionPose(UseAction action, int facing) {
    switch (action) {
        case UseAction::Reach:
            return Pose::Reach + facing;
        case UseAction::Consume:
            return Pose::Consume + facing;
        case UseAction::Sit:
        case UseAction::SitDown:
            return Pose::Sit + facing;
        case UseAction::Admire:
            return Pose::Admire + facing;
    }
    return -1;
}

void ObjectEffectDefinition::Parse(TokenReader& reader) {
    id = reader.NextInt();
    receiver = reader.NextInt();
    neighbour = reader.NextInt();
    rating = reader.NextEnum<Rating>();
    amount = reader.NextInt();
    flags = reader.NextInt();
}

int ObjectEffectDefinition::GetAmount(int ring) const {
    if (ring < 2 || !HasFlag(EffectFlag::HalvedAtDistance)) return amount;
    const int half = amount / 2;
    return half != 0 ? half : amount;
}

Text ObjectEffectDefinition::GetSignLabel() const {
    return amount > 0 ? Text(u"Good") : Text(u"Bad");
}

Text ObjectEffectDefinition::GetNeighbourName() const {
    const ObjectDefinition* definition = context->tables.objects.Find(neighbour);
    return definition ? definition->name : Text(u"");
}

Text ObjectEffectDefinition::GetKindLabel() const {
    return Localize(GetRatingName(rating));
}

Text ObjectEffectDefinition::FormatEffect(int ring) const {
    const int value = GetAmount(ring);
    const bool inUnits = rating == Rating::Stock || rating == Rating::Shelves;
    const Text text = inUnits ? FormatNumber(value) : FormatLocalizedNumber(u"{0}%", value);
    return value > 0 ? Text(u"+") + text : text;
}

}  // namespace game
