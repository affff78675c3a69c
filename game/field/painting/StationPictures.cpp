/*
 * Gathers references to the images a station is about to need and hands each list to an
 * `ImagePreload` before drawing asks for them. Small helpers append to one list: shared pictures,
 * cells, people and cars. Entry and the hourly look ahead both put their list into `expected`,
 * replacing the last one, while the coming season has a slot of its own. The load for the first
 * frame waits for its images and forgets the remembered hour, so that the next look ahead gathers
 * anew.
 */
#include "game/field/painting/StationPictures.h"

#include <algorithm>
#include <set>
#include <vector>

#include "game/context/GameContext.h"
#include "game/context/packs/Sheets.h"
#include "game/context/progress/Calendar.h"
#include "game/context/saving/StageRecords.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/characters/CharacterDefinition.h"
#include "game/data/ids/PanelPicture.h"
#include "game/data/station/ObjectDefinition.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/data/trains/CarTypeDefinition.h"
#include "game/drawing/Sprites.h"
#include "game/map/GridMap.h"
#include "game/map/cells/ShownFloors.h"
#include "game/map/zones/Zones.h"
#include "game/simulation/passengers/Agent.h"
#include "game/simulation/trains/FormationTable.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/images/ImagePack.h"

namespace game {
namespace {

using vorel::ImagePack;
using ImageList = std::vector<vorel::Ref<vorel::ImageTexture>>;

constexpr int HourOfNextSeason = 22;  // on the eve; pictures that aren't drawn don't stay for long

// A number outside the pack adds nothing, so callers can pass a definition's picture number
// unchecked.
void AddImage(const ImagePack& pack, int32_t number, ImageList& images) {
    if (IsValidIndex(pack.GetImages(), number))
        images.push_back(pack.GetImages()[static_cast<size_t>(number)]);
}

void AddSharedImages(const GameContext& context, ImageList& images) {
    for (const Sheet sheet : {Sheet::Interface, Sheet::Marks})
        for (const vorel::Ref<vorel::ImageTexture>& image : context.sheets.Get(sheet).GetImages())
            images.push_back(image);
}

// `Shown` goes by the floors now displayed, `Open` by the map, so that a floor can be prepared
// before it is displayed.
enum class Floors { Shown, Open };

bool IsAmong(Floors floors, int floor, const GameContext& context) {
    return floors == Floors::Open ? context.FirstMap().IsFloorOpen(floor)
                                  : context.shownFloors.IsFloorShown(floor);
}

/// Tiles and objects, as they are turned.
void AddCellImages(const GameContext& context, Floors floors, const ImagePack& objects, ImageList& images) {
    // Pairs of animation and rotation. The set keeps one of each: fifty equal tiles turned alike
    // are sampled once.
    std::set<std::pair<int32_t, int>> shown;
    const GridMap& map = context.FirstMap();
    for (int floor = 0; floor < map.GetFloorCount(); ++floor) {
        if (!IsAmong(floors, floor, context)) continue;
        for (const MapCell* cell : map.GetFloorCells(floor))
            for (const Occupant occupant : {Occupant::Excluded, Occupant::Included})
                shown.emplace(cell->CellDefinitionEx(occupant).animationIndex, cell->GetRotationEx(occupant));
    }
    // The rotation serves as the time in the animation, so it picks the picture for that way of
    // turning.
    for (const auto& [entry, time] : shown) {
        // The indices come from the map but are looked up in whichever pack was passed, so an
        // entry may be absent. It is skipped, as is an animation without tracks.
        const auto* animation =
            IsValidIndex(objects.GetAnimations(), entry) ? objects.GetAnimation(entry).get() : nullptr;
        if (animation && animation->GetTrackCount() > 0)
            images.push_back(SampleAnimationImage(*animation, time));
    }
}

void AddPassengerImages(const GameContext& context, ImageList& images) {
    for (const vorel::Ref<Agent>& agent : context.FirstMap().GetAgents())
        AddImage(context.sheets.Get(Sheet::Characters), agent->GetTypeDefinition().image, images);
}

void AddCarImages(const GameContext& context, Floors floors, ImageList& images) {
    const ImagePack& pack = context.sheets.Get(Sheet::Trains);
    for (const vorel::Ref<StationZone>& platform : context.FirstMap().zones.GetStationZones()) {
        // The platform's key is also that of its formation. A platform without one adds nothing.
        const vorel::Ref<TrainFormation> train = context.formations.FindByKey(platform->GetKey());
        if (!train || !IsAmong(floors, platform->GetFloor(), context)) continue;
        for (const CarTypeDefinition* car : train->GetCarDefinitions()) {
            AddImage(pack, car->bodyImage, images);
            AddImage(pack, car->litImage, images);
        }
    }
}

}  // namespace

// `town` indexes the stages unchecked, so it must be valid. The stage's picture number is the time
// in the `StageView` animation.
void StationPictures::PrepareEntry(int town) {
    ImageList images = {SampleAnimationImage(GetPackEntry(Sheet::Panels, PanelPicture::StageView),
                                             context.tables.stages[town].picture)};
    AddSharedImages(context, images);
    const bool isBusy = context.stages.IsStageRecordUsed(town);
    for (const CharacterDefinition& character : context.tables.characters)
        if (isBusy && character.role == Role::Passenger)
            AddImage(context.sheets.Get(Sheet::Characters), character.image, images);
    expected.emplace(images);
}

void StationPictures::LoadForFirstFrame() {
    ImageList images;
    AddSharedImages(context, images);
    AddCarImages(context, Floors::Shown, images);
    AddCellImages(context, Floors::Shown, context.sheets.Get(Sheet::Objects), images);
    AddPassengerImages(context, images);

    vorel::ImagePreload(images).Finish();
    hourOfCheck = -1;
}

void StationPictures::LookAhead() {
    // Comes before the hour check, which returns early in most frames: the season's pack may
    // become ready in the middle of an hour.
    PrepareNextSeason();
    const int hour = context.calendar.CurrentHour();
    if (hour == hourOfCheck) return;

    hourOfCheck = hour;
    ImageList images;
    AddCarImages(context, Floors::Open, images);
    AddCellImages(context, Floors::Open, context.sheets.Get(Sheet::Objects), images);
    for (const CharacterDefinition& character : context.tables.characters)
        if (character.role == Role::Passenger && character.state != CharacterState::Unknown)
            AddImage(context.sheets.Get(Sheet::Characters), character.image, images);
    expected.emplace(images);
}

void StationPictures::PrepareNextSeason() {
    const Calendar& calendar = context.calendar;
    // Counts the months from 1 and wraps at the year's end: index 11 gives 12 % 12 + 1 = 1, index
    // 2 gives 4.
    const Season coming = SeasonOfMonth((calendar.GetMonthIndex() + 1) % MonthsPerYear + 1);
    // Also lets go of the images once the new season has begun, as the month after it then usually
    // has the same season.
    if (calendar.CurrentHour() < HourOfNextSeason || coming == calendar.CurrentSeason())
        return nextSeason.reset();
    if (nextSeason) return;

    // While the pack is null nothing is stored, so the next frame asks again. Once `nextSeason` is
    // filled, the check above keeps it from being rebuilt.
    if (const ImagePack* objects = context.sheets.PrepareBackground(coming)) {
        ImageList images;
        AddCellImages(context, Floors::Shown, *objects, images);
        nextSeason.emplace(images);
    }
}

}  // namespace game
