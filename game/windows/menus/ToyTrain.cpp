/*
 * Runs a toy train of random length across a scene, either straight through at a steady speed or
 * with a halt on the way. Step moves it once and, when the train has reached its end point, has
 * Depart draw the next one. Draw lines the cars up behind x, which belongs to the first. Tracks
 * holds what differs between the two headings.
 */
#include "game/windows/menus/ToyTrain.h"

#include "game/context/values/Random.h"
#include "game/data/ids/PanelPicture.h"
#include "game/data/tables/EnumArray.h"
#include "game/drawing/Panels.h"
#include "game/drawing/Sprites.h"
#include "library/foundation/maths/IntCurveMath.h"

namespace game {
namespace {

constexpr int LeastSpeed = 3, MostSpeed = 10;
constexpr int MostCars = 15;
constexpr int StopPercent = 20;
constexpr int PhaseSteps = 100;  // to brake, to stand, and to leave

struct Track {
    int direction;
    int startX, stopX, y;
    int pictureTime;
};
constexpr EnumArray<ToyTrain::Heading, Track, 2> Tracks = {{1, -36, 56, 53, 1}, {-1, 216, 150, 64, 2}};

}  // namespace

ToyTrain::ToyTrain(Heading heading, Random& random) : heading(heading) {
    Depart(random);
}

void ToyTrain::Depart(Random& random) {
    x = Tracks[heading].startX;
    speed = LeastSpeed + random.RandomBelow(MostSpeed - LeastSpeed + 1);
    cars = 1 + random.RandomBelow(MostCars);
    steps = 0;
}

// The cars stand 31 apart but 36 is counted for each, so a longer train runs further: to the
// right, 2 cars end at 288 and 15 at 756.
int ToyTrain::GetEndX() const {
    return heading == Heading::Right ? 36 * (cars + 6) : -36 * (cars + 1);
}

// Steps 0 to 99 brake, 100 to 199 stand, and those from 200 on leave.
int ToyTrain::GetStoppingX() const {
    using vorel::IntCurveMath;
    const Track& track = Tracks[heading];
    if (steps < PhaseSteps) return IntCurveMath::EaseValue(track.startX, track.stopX, PhaseSteps, steps, 100);
    if (steps < 2 * PhaseSteps) return track.stopX;
    return IntCurveMath::EaseValue(track.stopX, GetEndX(), PhaseSteps, steps - 2 * PhaseSteps, -100);
}

void ToyTrain::Step(Random& random) {
    const int direction = Tracks[heading].direction;
    x = stops ? GetStoppingX() : x + direction * speed;
    ++steps;
    if (direction * (GetEndX() - x) > 0) return;
    Depart(random);
    // Chosen here and not in Depart, so the first run after construction goes straight through.
    stops = random.RandomBelow(100) < StopPercent;
}

void ToyTrain::Draw(vorel::Graphics2D& g, int sceneX, int sceneY) const {
    const Track& track = Tracks[heading];
    const bool isStanding = stops && steps / PhaseSteps == 1;
    const int y = sceneY + track.y + (isStanding ? Bob(steps) : 0);
    for (int car = 0; car < cars; ++car)
        DrawPanelPicture(
            g, sceneX + x - track.direction * 31 * car, y, PanelPicture::ToyCar, track.pictureTime);
}

}  // namespace game
