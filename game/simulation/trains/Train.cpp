/*
 * Runs one train through a station in small steps. `Start` puts it on the track at top speed and
 * needs the cars to be added already, as their types decide that speed. `Update` then moves the
 * train's point, lets the current state act on speed, doors or passengers, and lines the cars up
 * behind that point. Its result tells the caller whether to keep the train. `Write` and `Read`
 * store the run so that it resumes in the middle of a state.
 */
#include "game/simulation/trains/Train.h"

#include <algorithm>
#include <cmath>

#include "game/context/GameContext.h"
#include "game/context/packs/Sounds.h"
#include "game/context/progress/Calendar.h"
#include "game/context/saving/StoredArrays.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Numbers.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/data/trains/TrainServiceList.h"
#include "game/map/GridMap.h"
#include "game/map/zones/Zones.h"
#include "game/simulation/StoredValues.h"
#include "library/foundation/maths/IntCurveMath.h"

namespace game {
namespace {

using vorel::IntCurveMath;
using vorel::IntPair;
using Serializer = vorel::BinarySerializer;

constexpr int TopSpeedTable[] = {18, 20, 23, 26, 30};  // pixels a step, for each 100 of the cars' speed
constexpr int BaseSpeed = 10;  // what is above it gives the force to speed up and to brake
constexpr float AccelerationFactor = 0.05F;
constexpr float BrakingFactor = 0.06F;

// A track runs two pixels across for each one down
constexpr float TrackDiagonal = 2.236F;
// Two across for one down, like the track, so the cars behind the first stay on its line.
constexpr IntPair CarSpacing{90, 45};
constexpr int StopShortfall = 8;  // pixels across
constexpr int FadePixels = 100;

// Steps, but for the exchange
constexpr int StoppedSteps = 21;
constexpr int LastDoorStep = 19;
// Also the greatest `phaseTicks` that `Read` accepts: beyond it the exchange ends and the count
// starts again at 0.
constexpr int ExchangeSeconds = 888;
constexpr int StepsPerPassenger = 10, StepsPerPassengerWhenFull = 2;
constexpr int DoorsOpenSteps = 20;
constexpr int ReadySteps = 31;

constexpr int32_t TrainSpare = 0;  // a field of the record that nothing uses

/// Along both axes of the screen.
int SignOf(TrainDirection direction) {
    return direction == TrainDirection::DownRight ? 1 : -1;
}

// At least 1, because `DistanceToBraking` divides by the deceleration made from it. A top speed of
// 18 gives 8, so the train gains 0.4 a step and loses 0.48.
float GetForce(int topSpeed) {
    return static_cast<float>(std::max(topSpeed - BaseSpeed, 1));
}

int Distance(IntPair a, IntPair b) {
    const double dx = a.x - b.x, dy = a.y - b.y;
    return static_cast<int>(std::sqrt(dx * dx + dy * dy));
}

/// 0 at the ends of the track and beyond them.
int GetAlphaAt(IntPair point, const TrackRow& track) {
    const IntPair left = CellToScreenPoint(track.x0, track.y0);
    const IntPair right = CellToScreenPoint(track.x1, track.y1);
    // A point beyond an end is pulled back onto that end, where its distance is 0.
    const IntPair onTrack{Clamp(point.x, left.x, right.x), Clamp(point.y, left.y, right.y)};
    return IntCurveMath::EaseValue(
        0, 255, FadePixels, std::min(Distance(onTrack, left), Distance(onTrack, right)), 0);
}

}  // namespace

Train::Train(GridMap& map, int floor, int zoneKey)
    : context(map.context), map(map), floor(floor), zoneKey(zoneKey) {}

// The count before the car is added becomes its index: the first car gets 0. `PlaceCars` relies on
// index and order agreeing.
void Train::AddCar(const CarTypeDefinition& definition) {
    cars.emplace_back(*this, GetCarCount(), definition);
}

// Keeps the passengers and the train's top speed as they were. An index out of range throws, and
// the definition must outlive the car, which only points to it.
TrainCar& Train::SetCarType(int index, const CarTypeDefinition& definition) {
    TrainCar& car = cars.at(index);
    car.definition = &definition;
    return car;
}

std::vector<const CarTypeDefinition*> Train::GetCarDefinitions() const {
    return Map(cars, [](const TrainCar& car) { return &car.GetDefinition(); });
}

void Train::Start(IntPair point, TrainDirection newDirection, IntPair newStopCell) {
    x = static_cast<float>(point.x);
    y = static_cast<float>(point.y);
    direction = newDirection;
    stopCell = newStopCell;
    topSpeed = ComputeTopSpeed();
    speed = static_cast<float>(topSpeed);
    Enter(State::Approaching);
    PlaceCars();
    PrepareArrival();
}

// Adds up the cars' speeds, each for how its type fits the platform. A sum of 250 picks entry 2,
// which is 23; 400 and more give 30.
int Train::ComputeTopSpeed() const {
    const int power =
        Sum(cars, [](const TrainCar& car) { return car.GetDefinition().GetSpeed(car.GetFit()); });
    return TopSpeedTable[std::clamp(power / 100, 0, static_cast<int>(std::size(TopSpeedTable)) - 1)];
}

float Train::Acceleration() const {
    return GetForce(topSpeed) * AccelerationFactor;
}

float Train::Deceleration() const {
    return GetForce(topSpeed) * BrakingFactor;
}

// The check for cars comes first because `Move` looks at the front and the back one. `PlaceCars`
// follows `RunPhase`, since braking may still shift the train's point in this step.
bool Train::Update() {
    if (cars.empty() || !Move()) return false;
    RunPhase();
    PlaceCars();
    tickCount = (tickCount + 1) % INT32_MAX;
    return FadeAtTrackEnds();
}

// Takes a distance along the track, and a negative one moves the train backwards. 22.36 pixels
// make 20 across and 10 down.
void Train::Advance(float pixels) {
    const float step = static_cast<float>(SignOf(direction)) * pixels / TrackDiagonal;
    x += 2 * step;
    y += step;
}

/// False once both of its ends have left the map.
bool Train::Move() {
    Advance(speed);
    // The cars still have their places from the step before. Only a departing train can be gone,
    // so one coming in is kept even while its ends are off the map.
    if (state == State::Departing && !cars.front().CellUnder() && !cars.back().CellUnder())
        state = State::Gone;
    return state != State::Gone;
}

void Train::RunPhase() {
    switch (state) {
        case State::Gone:
            break;
        case State::Approaching:
            BrakeWhenDue();
            break;
        case State::Braking:
            // Stopping at exactly 0 makes the comparison below hold; a speed below 0 would drive
            // the train backwards. From 18, at 0.48 a step, it takes 38 steps.
            speed = std::max(speed - Deceleration(), 0.0F);
            if (speed == 0) Enter(State::Stopped);
            break;
        case State::Stopped:
            if (++phaseTicks >= StoppedSteps) Enter(State::DoorsOpening);
            break;
        case State::DoorsOpening:
            if (MoveDoors()) Enter(State::Exchanging);
            break;
        case State::Exchanging:
            ExchangePassengers();
            break;
        case State::DoorsOpen:
            if (++phaseTicks >= DoorsOpenSteps) Enter(State::DoorsClosing);
            break;
        case State::DoorsClosing:
            if (MoveDoors()) Enter(State::ReadyToDepart);
            break;
        case State::ReadyToDepart:
            if (++phaseTicks >= ReadySteps) Enter(State::Departing);
            break;
        case State::Departing:
            speed = std::min(speed + Acceleration(), static_cast<float>(topSpeed));
            break;
    }
}

// Resets the step count that the states share, so a change that bypasses this would inherit the
// old count. `Move` sets `Gone` directly, as no step is counted there. `Read` also sets the state
// directly, so loading neither repeats the sounds nor calls the passengers again.
void Train::Enter(State next) {
    state = next;
    phaseTicks = 0;
    // Closing counts up from 0 just like opening, so `doorStep` means little without the state.
    if (next == State::DoorsOpening || next == State::DoorsClosing) doorStep = 0;
    if (next == State::DoorsOpening)
        for (const TrainCar& car : cars)
            context.sounds.RequestSoundAt(Sound::TrainDoors, car.GetPoint() - IntPair{0, FloorOffset()});
    // Happens once a stop, on the way into the state, not on each step of the exchange.
    if (next == State::Exchanging) {
        CallWaitingPassengers();
        context.services.CompleteForTrain(*this);
    }
}

/// Pixels along the track until it must brake; below 0 when it should have begun.
float Train::DistanceToBraking() const {
    const int sign = SignOf(direction);
    const IntPair stop = CellToScreenPoint(stopCell.x, stopCell.y);
    // The target lies short of the stop cell on the side from which the train comes, hence the
    // sign.
    const float dx = static_cast<float>(stop.x - sign * StopShortfall) - x;
    // Speed squared over twice the deceleration: 18 and 0.48 give 337.5 pixels. With 400 pixels
    // across to go, which are 447.2 along the track, about 110 remain before braking.
    const float brakingDistance = speed * (speed / Deceleration()) * 0.5F;
    return dx * static_cast<float>(sign) * TrackDiagonal / 2 - brakingDistance;
}

/// The last step at full speed is cut short, or the first door could pass the platform's end.
void Train::BrakeWhenDue() {
    const float distance = DistanceToBraking();
    if (distance > 0) return;
    // The distance is 0 or less here, so this takes back the overshoot, but no more than the step
    // just made. At speed 18, -7 moves the train back by 7 and -25 by 18.
    Advance(std::max(distance, -speed));
    Enter(State::Braking);
}

/// True when they have come to their end.
bool Train::MoveDoors() {
    // `Enter` starts the count at 0, so the 19th call is the first to return true.
    doorStep = std::min(doorStep + 1, LastDoorStep);
    return doorStep == LastDoorStep;
}

void Train::ExchangePassengers() {
    // The fuller the train, the shorter the pause between two unloading steps. `tickCount` runs on
    // from the start of the run, so the first unloading need not fall on the first step of the
    // exchange.
    const int period =
        IntCurveMath::EaseValue(StepsPerPassenger, StepsPerPassengerWhenFull, 100, LoadPercent(), 80);
    if (tickCount % period == 0)
        for (TrainCar& car : cars) car.UnloadStep();

    // Adds game time instead of 1, so the number of steps varies with the time of day. At 60 a
    // step, the 15th step reaches 900 and ends the exchange.
    phaseTicks += context.calendar.IntervalForTimeOfDay();
    if (phaseTicks > ExchangeSeconds) Enter(State::DoorsOpen);
}

void Train::PlaceCars() {
    for (TrainCar& car : cars) {
        // The first car stands at the train's own point and the others trail against the
        // direction. Running down, the car with index 2 is 180 pixels to the left and 90 up.
        const int behind = -SignOf(direction) * car.index;
        car.x = x + static_cast<float>(behind * CarSpacing.x);
        car.y = y + static_cast<float>(behind * CarSpacing.y);
    }
}

/// False when there is no track any more.
bool Train::FadeAtTrackEnds() {
    // Looked up anew each time, so a train whose platform or track has been removed ends its run
    // at the next `Update`.
    const StationZone* platform = map.zones.FindZoneByKey(zoneKey);
    const TrackRow* track = platform ? map.zones.FindTrackRowFor(*platform) : nullptr;
    // `Read` comes here without the check for cars that `Update` makes, and the ends are needed
    // below.
    if (!track || cars.empty()) return false;

    for (TrainCar& car : cars) car.alpha = GetAlphaAt(car.GetPoint(), *track);
    labelAlpha = std::min(cars.front().alpha, cars.back().alpha);
    return true;
}

bool Train::PassesComingIn(TrainDirection direction, IntPair stopCell, int across) {
    // The sign turns the difference into one along the run. With the stop at 500, a train running
    // down passes 400 but one running up does not; the stop itself does not count.
    return (CellToScreenPoint(stopCell.x, stopCell.y).x - across) * SignOf(direction) > 0;
}

bool Train::IsNear(int across) const {
    constexpr int Reach = CarSpacing.x / 2 + HalfCellWidth;  // from the middle of a car
    // Measured along the run: above 0 lies in front of the first car.
    const int ahead = (across - GetPoint().x) * SignOf(direction);
    // The last car's middle trails the first by one spacing less than there are cars: 180 pixels
    // for three.
    if (ahead < -Reach - (GetCarCount() - 1) * CarSpacing.x) return false;  // it has passed
    if (ahead <= Reach) return true;
    // The point is still ahead. A train about to leave will reach it; an earlier state counts only
    // if the point comes before the stop. The comparison relies on the order of `State`.
    return state >= State::ReadyToDepart || PassesComingIn(direction, stopCell, across);
}

int Train::FloorOffset() const {
    return map.FloorOffsetPixels(floor);
}

void Train::UpdateCarDepths() {
    for (TrainCar& car : cars) car.UpdateDepth();
}

void Train::Write(vorel::OutputStream& output) const {
    Serializer::WriteSingle(output, x);
    Serializer::WriteSingle(output, y);
    Serializer::WriteInt32(output, topSpeed);
    Serializer::WriteSingle(output, speed);
    // `Read` takes these one by one in the same order, so any change here must be made there too.
    // The cars' places and alphas are left out, as `Read` works them out again.
    WriteInts(
        output,
        {floor, ToIndex(direction), tickCount, zoneKey, ToIndex(state), TrainSpare, doorStep, phaseTicks});
    WriteInts(output, {stopCell.x, stopCell.y});
    WriteInts(output,
              {service.id, service.characterType, service.guestCharacterType, service.passengerCount});
    WriteCount(output, cars.size());
    for (const TrainCar& car : cars) car.Write(output);
}

void Train::Read(vorel::InputStream& input) {
    x = ReadPixels(input);
    y = ReadPixels(input);
    topSpeed = ReadInRange(input, 1, std::ranges::max(TopSpeedTable), "top speed of a train");
    // Needs the top speed read just before as its upper limit.
    speed = std::clamp(ReadPixels(input), 0.0F, static_cast<float>(topSpeed));
    floor = ReadInRange(input, 0, map.GetFloorCount() - 1, "floor of a train");
    // Any value other than `DownRight` becomes `UpLeft`, so the direction is always one of the
    // two.
    const bool runsDown = Serializer::ReadValue<TrainDirection>(input) == TrainDirection::DownRight;
    direction = runsDown ? TrainDirection::DownRight : TrainDirection::UpLeft;
    tickCount = Serializer::ReadInt32(input);
    zoneKey = Serializer::ReadInt32(input);
    // `Departing` must remain the last state for this limit to cover them all.
    state = static_cast<State>(ReadInRange(input, 0, ToIndex(State::Departing), "state of a train"));
    Serializer::ReadInt32(input);  // spare
    doorStep = ReadInRange(input, 0, LastDoorStep, "doors of a train");
    phaseTicks = ReadInRange(input, 0, ExchangeSeconds, "time of a train");
    stopCell.x = Serializer::ReadInt32(input);
    stopCell.y = Serializer::ReadInt32(input);

    const MasterDataTables& tables = context.tables;
    // -1 stands for none, so it is allowed beside the indices of the table.
    service.id = ReadInRange(input, -1, tables.charters.GetSize() - 1, "charter of a train");
    service.characterType = ReadInRange(input, -1, tables.characters.GetSize() - 1, "riders of a charter");
    service.guestCharacterType =
        ReadInRange(input, -1, tables.characters.GetSize() - 1, "guest of a charter");
    service.passengerCount = Serializer::ReadInt32(input);

    cars.clear();
    // The growing count gives each car its index, as in `AddCar`.
    for (int32_t left = ReadCount(input); left > 0; --left)
        cars.push_back(TrainCar::Read(*this, GetCarCount(), input));
    // Needs the point, the direction and the cars from above. The result of the fading is ignored
    // here: if the track is missing, the next `Update` reports it.
    PlaceCars();
    FadeAtTrackEnds();
}

}  // namespace game
