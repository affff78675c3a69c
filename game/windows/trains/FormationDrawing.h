#pragma once

#include <cstdint>
#include <span>

#include "game/data/tables/Vocabulary.h"
#include "game/drawing/Palette.h"
#include "library/foundation/text/Text.h"

namespace vorel {
class Graphics2D;
}

namespace game {

struct CarTypeDefinition;
struct MapSpotDefinition;
class StationZone;
class TrainFormation;

// What the windows show of cars, trains and platforms. `frames` is the window's `frameCount`.

// Values

/// What a car, or a whole train, is good for.
struct TrainValues {
    static TrainValues Of(const CarTypeDefinition& car, Fit fit);
    /// At a platform, with the passengers of its line. The key may be `TrainFormation::Unassigned`.
    static TrainValues Of(std::span<CarTypeDefinition* const> cars, int zoneKey);

    int32_t speed = 0, capacity = 0;
    PassengerMix mix = {};
};
inline constexpr vorel::Text PowerLabel = u"Power", CapacityLabel = u"Seats", MixLabel = u"For";

/// 142 x 34.
void DrawCarTypeValueLines(vorel::Graphics2D& g, int x, int y, const TrainValues& values);
void DrawCarTypeValues(vorel::Graphics2D& g, int x, int y, const CarTypeDefinition& car, Fit fit = Fit::Fits);

/// Whose values a window shows.
enum class ValueView { Car, Train };
void DrawViewTabs(vorel::Graphics2D& g, int x, int y, ValueView view);
/// Takes the presses of those tabs, and of the key that goes from one to the other. True: there was one.
bool ChooseView(ValueView& view);

/// How many of the type the depot holds: "x2".
void DrawStockCount(vorel::Graphics2D& g, const CarTypeDefinition& car, int x, int y, int32_t anchor);

// Warnings

/// Whether it suits the floor of that platform.
Fit GetFloorFit(const CarTypeDefinition& car, int zoneKey);
/// The fit of the first car that doesn't suit its floor.
Fit GetFloorFit(const TrainFormation& formation);
/// Bobbing, below (x, y).
void DrawMisfitMark(vorel::Graphics2D& g, int x, int y, Fit fit, int frames);

// Lines

const MapSpotDefinition* FindLineOf(int zoneKey);  // null: none serves that platform
/// "Up to 48 a train", however many seats that has.
vorel::Text DescribeMostPerTrain(const MapSpotDefinition& line);

// Cards

constexpr int CardWidth = 220, CardHeight = 60;

/// "1F Platform 2"
vorel::Text DescribePlatform(int floor, int zoneKey);

/// Its name and its platform, in a line of 143. Null: it is not made yet.
void DrawTrainHeading(vorel::Graphics2D& g, int x, int y, const vorel::Text& name,
                      const TrainFormation* formation);
/// In the same way, its line and how many that sends.
void DrawLineHeading(vorel::Graphics2D& g, int x, int y, const MapSpotDefinition& line);

/// The car counts as seen from then on.
void DrawCarTypeRow(vorel::Graphics2D& g, int x, int y, CarTypeDefinition& car);

struct CardLook {
    int frames = 0;
    vorel::ColorArgb ground = Palette::Sage;  // behind the picture
    bool warns = true;
    const TrainFormation* marked = nullptr;  // its platform is shown as the present one
    bool needsLine = true;                   // else a platform without one can be chosen, too
};
/// Null: an empty slot.
void DrawFormationCard(vorel::Graphics2D& g, int x, int y, const TrainFormation* formation,
                       const CardLook& look);
/// A platform with its train.
void DrawZoneCard(vorel::Graphics2D& g, int x, int y, const StationZone& platform, const CardLook& look);

}  // namespace game
