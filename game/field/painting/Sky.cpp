/*
 * Works out the colours of the open air from the time of day. UpdateSky finds the latest change,
 * blends its two looks and stores light, background and lamp strength, which the getters hand out
 * until the next update. Full snow swaps in cooler colours for dawn and evening.
 */
#include "game/field/painting/Sky.h"

#include <array>

#include "game/context/progress/Calendar.h"
#include "library/foundation/maths/IntCurveMath.h"

namespace game {
namespace {

using vorel::ColorArgb;

struct SkyLook {
    ColorArgb light, background;
    int lamps;
};

constexpr SkyLook Dawn = {{255, 226, 226}, {246, 204, 196}, 0};
constexpr SkyLook Day = {{255, 255, 255}, {158, 210, 238}, 0};
constexpr SkyLook Evening = {{255, 214, 206}, {244, 178, 132}, 0};
constexpr SkyLook Night = {{128, 132, 190}, {28, 34, 72}, 255};

// In a warm light, snow looks like sand
constexpr SkyLook SnowyDawn = {{236, 243, 255}, {214, 224, 244}, 0};
constexpr SkyLook SnowyEvening = {{220, 224, 252}, {184, 182, 220}, 0};

/// Each takes an hour.
struct Change {
    int hour;
    SkyLook from, to;
};

using Changes = std::array<Change, 4>;

constexpr Changes ChangesOfDay(const SkyLook& dawn, const SkyLook& evening) {
    return {{{6, Night, dawn}, {7, dawn, Day}, {16, Day, evening}, {19, evening, Night}}};
}

constexpr Changes UsualDay = ChangesOfDay(Dawn, Evening);
constexpr Changes SnowyDay = ChangesOfDay(SnowyDawn, SnowyEvening);

/// The last one that has begun; before the first, the same.
const Change& FindChange(const Changes& changes, int secondOfDay) {
    const Change* found = changes.data();
    // The last match wins, so the changes must stay sorted by hour: 8:30 finds the one of 7.
    for (const Change& change : changes)
        if (secondOfDay >= change.hour * SecondsPerHour) found = &change;
    return *found;
}

int Mix(int from, int to, int seconds) {
    return vorel::IntCurveMath::EaseValue(from, to, SecondsPerHour, seconds, 0);
}

ColorArgb Mix(ColorArgb from, ColorArgb to, int seconds) {
    return {Mix(from.R(), to.R(), seconds), Mix(from.G(), to.G(), seconds), Mix(from.B(), to.B(), seconds)};
}

}  // namespace

ColorArgb Sky::GetLight(int percentInTheOpen) const {
    // Zero percent gives white, 100 the light itself. A component of 128 at 50 percent gives 255 -
    // 127 * 50 / 100 = 192.
    const auto mix = [=](int component) { return 255 - (255 - component) * percentInTheOpen / 100; };
    return {mix(light.R()), mix(light.G()), mix(light.B())};
}

void Sky::UpdateSky(int secondOfDay, SnowCover snow) {
    const Change& change = FindChange(snow == SnowCover::Full ? SnowyDay : UsualDay, secondOfDay);
    // Between changes this lies outside the hour: 5:00 gives -3600 and 10:00 gives 10800, and
    // `changing` is then false.
    const int seconds = secondOfDay - change.hour * SecondsPerHour;
    light = Mix(change.from.light, change.to.light, seconds);
    background = Mix(change.from.background, change.to.background, seconds);
    nightAlpha = Mix(change.from.lamps, change.to.lamps, seconds);
    changing = seconds >= 0 && seconds < SecondsPerHour;
}

}  // namespace game
