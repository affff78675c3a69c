/*
 * Simulates a small railway station and paints it into a layer of its own, which Draw only copies
 * to the view. The layer's callback calls Step, which moves the train through its four phases and
 * the passengers towards their goals, and then DrawScene, unless the station is resting. The hour
 * decides all colours and lamps through Light::At. Heights count upwards from the lower edge, and
 * a thing's height at its foot also gives its depth. After a quiet time the running train finishes
 * its round, and then most frames are no longer painted.
 */
#include "tests/tour/Station.h"

#include <algorithm>
#include <cmath>
#include <ctime>
#include <iterator>

#include "library/foundation/IntCurveMath.h"
#include "library/graphics/Graphics2D.h"
#include "library/graphics/ImagePack.h"
#include "library/graphics/ImageTexture.h"
#include "library/graphics/RenderLayer.h"
#include "library/host/AppHost.h"
#include "library/presentation/KeyframeSpriteAnimation.h"

using namespace vorel;

namespace tour {
namespace {

// The values are the numbers of the animations in the pack, so their order must match it.
enum Picture {
    City,
    Cloud,
    Hall,
    HallLights,
    Track,
    Platform,
    Train,
    TrainLights,
    Lamp,
    Bench,
    Tree,
    Glow,
    Passengers
};

// In units, upwards from the lower edge. What stands nearer to it is nearer to the viewer.
constexpr float Horizon = 84, HallFoot = 80, TrackTop = 74, Rails = 70, PlatformEdge = 60, Nearest = 24;
constexpr float TrainLength = 270;
// Measured from the left end of the train.
constexpr float Doors[] = {30, 73, 108, 163, 198, 241};

// In frames
constexpr int32_t AwayTime = 260, TravelTime = 90, StandingTime = 170, Patience = 500;

// Limits those who come down the stairs. The four who get off a train are added without regard to
// it.
constexpr size_t MostPassengers = 14;
// Each look takes three pictures in a row: one standing and two walking.
constexpr int32_t LookCount = 6;

}  // namespace

struct Station::Light {
    float hour;
    FloatVector3 top, horizon;  // of the sky
    FloatVector3 tint;          // of all that has no light of its own
    float darkness;             // 0 to 1

    static Light At(float hour);
    /// They are lit before it is dark. 0 to 255
    int32_t GetLampStrength() const { return static_cast<int32_t>(std::min(darkness * 1.5f, 1.0f) * 255); }
};

namespace {

// Drops the fractions and doesn't clamp; mixing two colours of the table can't leave their range.
ColorArgb ToColor(const FloatVector3& color, int32_t alpha = 255) {
    return {
        static_cast<int32_t>(color.x), static_cast<int32_t>(color.y), static_cast<int32_t>(color.z), alpha};
}

// Repeats the picture across the width and keeps its own height.
void DrawPart(Graphics2D& g, const ImagePack& pictures, Picture picture, float x, float y, float width) {
    const KeyframeSpriteAnimation& animation = *pictures.GetAnimation(picture);
    animation.DrawPartInRect(g,
                             x,
                             y,
                             static_cast<int32_t>(width),
                             animation.GetBounds().height,
                             0,
                             AnimationTrack{0},
                             Fit::Tile,
                             Fit::Single);
}

}  // namespace

// Mixes the two entries around the hour in equal measure to the time passed between them: 19.25 is
// halfway from 18.5 to 20, so the darkness is 0.625. The hours must rise strictly, or the division
// below fails. The first and last entries are alike, so nothing jumps at midnight.
Station::Light Station::Light::At(float hour) {
    static const Light Lights[] = {
        {0, {18, 26, 54}, {58, 74, 116}, {112, 124, 184}, 1},
        {5, {26, 38, 78}, {92, 96, 140}, {122, 132, 188}, 1},
        {6.5f, {92, 130, 186}, {250, 204, 164}, {240, 212, 206}, 0.4f},
        {9, {84, 166, 214}, {206, 234, 240}, {255, 255, 255}, 0},
        {16.5f, {84, 166, 214}, {214, 234, 232}, {255, 255, 255}, 0},
        {18.5f, {92, 112, 176}, {255, 190, 130}, {255, 222, 196}, 0.45f},
        {20, {52, 58, 118}, {232, 124, 104}, {196, 160, 190}, 0.8f},
        {21.5f, {22, 32, 66}, {74, 80, 126}, {122, 132, 188}, 1},
        {24, {18, 26, 54}, {58, 74, 116}, {112, 124, 184}, 1},
    };
    // Starts at the second entry, so there is one before the result. The last entry isn't tested
    // but is what the search returns when nothing is found, which makes hour 24 work as well.
    const Light* const next = std::ranges::find_if(std::next(std::begin(Lights)),
                                                   std::prev(std::end(Lights)),
                                                   [=](const Light& light) { return light.hour > hour; });
    const Light &from = *std::prev(next), &to = *next;
    const float part = (hour - from.hour) / (to.hour - from.hour);
    const auto mix = [part](float a, float b) { return a + (b - a) * part; };
    const auto mixColors = [&](const FloatVector3& a, const FloatVector3& b) {
        return FloatVector3{mix(a.x, b.x), mix(a.y, b.y), mix(a.z, b.z)};
    };
    return {hour,
            mixColors(from.top, to.top),
            mixColors(from.horizon, to.horizon),
            mixColors(from.tint, to.tint),
            mix(from.darkness, to.darkness)};
}

Station::Station() : pictures(ImagePack::Create()) {
    pictures->LoadFromFile(u"tour.pack");
    layer = RenderLayer::Create(
        [this](Graphics2D& g, RenderLayer& drawn) {
            // Comes before the test for rest, because Step also counts the quiet frames that end a
            // pause in painting.
            Step();
            if (IsResting() && !drawn.IsDirty()) return false;
            DrawScene(g);
            return true;
        },
        nullptr,
        [this] {
            const float unit = AppHost::GetLayoutScale() / 100;
            const auto inUnits = [unit](int32_t pixels) {
                // Rounds up so that a partly covered unit at the edge is painted too: with 1.5
                // pixels to a unit, 1000 pixels make 667 units.
                return static_cast<int32_t>(std::ceil(static_cast<float>(pixels) / unit));
            };
            const IntPair now = {inUnits(AppHost::GetCanvasWidth()) - Left,
                                 inUnits(AppHost::GetCanvasHeight())};
            // Compares before `size` is overwritten, so a resting station wakes when the view
            // changes.
            if (!(now == size)) Wake();
            size = now;
            return LayerSize{size.x, size.y};
        });
    // The station opens with seven passengers already at their places instead of an empty
    // platform.
    for (size_t i = 0; i < MostPassengers / 2; ++i) {
        SendPassengers();
        passengers.back().place = passengers.back().goal;
    }
}

Station::~Station() {
    // The layer's callbacks hold `this`, so they must not outlast the station.
    layer->Release();
}

void Station::Draw(Graphics2D& g) const {
    g.DrawImage(layer->GetImage(), Left, 0);
}

// Rest needs a long quiet time, no train and nobody walking. Even then every thirtieth frame
// doesn't count as rest and is painted, which keeps the clock and the daylight up to date.
bool Station::IsResting() const {
    constexpr int32_t DrawnFrame = 30;  // the clock goes on
    return quietFrames > Patience && quietFrames % DrawnFrame != 0 && phase == Phase::Away &&
           std::ranges::all_of(passengers, [](const Passenger& passenger) { return passenger.steps == 0; });
}

void Station::CallTrain() {
    if (HasTrain()) return;
    Wake();
    // Makes the waiting time look used up, so the next StepTrain lets the train arrive. Waking is
    // needed as well, since Step leaves out StepTrain when it is quiet and the train is away.
    phaseFrames = AwayTime;
}

// What moves

void Station::Step() {
    ++quietFrames;
    const bool isQuiet = quietFrames > Patience;
    // In a quiet station a train on its way still stops and leaves, but no new one comes.
    if (!isQuiet || phase != Phase::Away) StepTrain();
    // Drives the clouds and the arrivals, so both pause with the painting.
    if (!IsResting()) ++frames;
    if (!isQuiet && frames % 40 == 0 && passengers.size() < MostPassengers) SendPassengers();
    for (Passenger& passenger : passengers) StepPassenger(passenger);
    // Comparing floats exactly is fine here, because StepPassenger copies the goal into the place
    // on arrival.
    std::erase_if(passengers, [](const Passenger& passenger) {
        return passenger.leaves && passenger.place.x == passenger.goal.x &&
               passenger.place.y == passenger.goal.y;
    });
}

void Station::StepTrain() {
    // The row is chosen by the present phase and tells what follows and how long the present one
    // lasts, so the rows must keep the order of Phase. A full round takes 260 + 90 + 170 + 90 =
    // 610 frames.
    constexpr struct {
        Phase next;
        int32_t frames;
    } Phases[] = {{Phase::Arriving, AwayTime},
                  {Phase::Standing, TravelTime},
                  {Phase::Leaving, StandingTime},
                  {Phase::Away, TravelTime}};
    const auto& [next, length] = Phases[static_cast<size_t>(phase)];
    if (++phaseFrames < length) return;
    phase = next;
    phaseFrames = 0;
    if (phase != Phase::Standing) return;

    for (Passenger& passenger : passengers) {  // most of those who wait get on
        // One in four stays behind, and those already leaving keep their goal.
        if (passenger.leaves || random.NextIntBelow(4) == 0) continue;
        // GetDoor asks where the train is, so `phase` must already be Standing; the doors are then
        // at the train's final place.
        passenger.goal = GetDoor();
        passenger.leaves = true;
    }
    // Added after the loop, since growing the list would invalidate the iterators it runs on.
    for (int i = 0; i < 4; ++i)
        passengers.push_back({GetDoor(), GetExit(), random.NextIntBelow(LookCount), true});
}

void Station::StepPassenger(Passenger& passenger) const {
    constexpr float Speed = 0.9f;
    const FloatVector2 way = passenger.goal - passenger.place;
    const float distance = std::hypot(way.x, way.y);
    // The last short step lands exactly on the goal. This prevents overshooting, and also a
    // division by zero for someone who stands there already.
    if (distance <= Speed) {
        passenger.place = passenger.goal;
        passenger.steps = 0;
        return;
    }
    // Goes 0.9 units along the straight line: with 3 to the right and 4 up still to go, it moves
    // by 0.54 and 0.72.
    passenger.place = passenger.place + FloatVector2{way.x / distance * Speed, way.y / distance * Speed};
    passenger.facesLeft = way.x < 0;
    ++passenger.steps;
}

/// From the stairs at the right to a place on the platform.
void Station::SendPassengers() {
    passengers.push_back({GetExit(), GetWaitingPlace(), random.NextIntBelow(LookCount), false});
}

// Gives the train's left end. In a view 480 wide it stops at 105, comes from -270 and leaves
// towards 490, so it is wholly out of sight at both ends.
float Station::GetTrainPlace() const {
    const float width = static_cast<float>(size.x), stop = (width - TrainLength) / 2;
    constexpr auto Time = static_cast<float>(TravelTime);
    const auto time = static_cast<float>(phaseFrames);
    switch (phase) {
        case Phase::Arriving:
            return IntCurveMath::EaseValueFloat(-TrainLength, stop, Time, time, 100);
        case Phase::Standing:
            return stop;
        case Phase::Leaving:
            return IntCurveMath::EaseValueFloat(stop, width + 10, Time, time, -100);
        default:
            return -TrainLength;
    }
}

FloatVector2 Station::GetDoor() {
    const int32_t door = random.NextIntBelow(static_cast<int32_t>(std::size(Doors)));
    return {GetTrainPlace() + Doors[door], PlatformEdge - 1};
}
FloatVector2 Station::GetWaitingPlace() {
    // At least 1, so that the random number has a valid range in a very narrow view.
    const int32_t room = std::max(size.x - 30, 1);
    return {
        15 + static_cast<float>(random.NextIntBelow(room)),
        Nearest + static_cast<float>(random.NextIntBelow(static_cast<int32_t>(PlatformEdge - Nearest) - 12))};
}
FloatVector2 Station::GetExit() {
    // Lies 12 units beyond the right edge, so nobody appears or vanishes in plain view.
    return {static_cast<float>(size.x) + 12, Nearest + static_cast<float>(random.NextIntBelow(20))};
}

// How it looks

float Station::GetHour() const {
    // An hour that has been set takes the place of the real time.
    if (hour) return *hour;
    const time_t now = std::time(nullptr);
    tm local = {};
    localtime_r(&now, &local);  // the device's calendar keeps to a zone of its own
    return static_cast<float>(local.tm_hour) + static_cast<float>(local.tm_min) / 60;
}

void Station::DrawScene(Graphics2D& g) {
    const Light light = Light::At(GetHour());
    // Painted before the tint is pushed, because the sky's colours in the table are already those
    // of the hour.
    DrawSky(g, light);

    const DrawingGuard tint = g.PushColorFilter(ColorFilter::Multiply, ToColor(light.tint));
    const DrawingGuard depth = g.PushDepthOffset(0);
    // Puts the origin on the lower edge. As y grows downwards, the parts below use negated
    // heights.
    const DrawingGuard origin = g.PushOriginBy(0, static_cast<float>(size.y));
    // Everything has the depth of its foot, so the order of drawing doesn't matter.
    DrawHall(g, light);
    DrawTrain(g, light);
    DrawPlatform(g, light);
    for (const Passenger& passenger : passengers) {
        const auto& [place, goal, look, leaves, steps, facesLeft] = passenger;
        g.SetDepthOffset(-place.y);
        // Walkers change between poses 1 and 2 every four steps; look 5 in pose 2 is picture 17.
        const int32_t pose = steps == 0 ? 0 : 1 + steps / 4 % 2;
        pictures->DrawAnimationAtTime(
            g, place.x, -place.y, Passengers, KeyframeSpriteAnimation::MakeTime(look * 3 + pose, facesLeft));
    }
}

// Measures from the upper edge, unlike the other parts, as DrawScene moves the origin only
// afterwards.
void Station::DrawSky(Graphics2D& g, const Light& light) const {
    const auto width = static_cast<float>(size.x), horizon = static_cast<float>(size.y) - Horizon;
    g.SetDepthOffset(-1000);
    const ColorArgb top = ToColor(light.top), bottom = ToColor(light.horizon);
    const Graphics2D::MeshCorner corners[] = {
        {{0, 0}, {}, top}, {{width, 0}, {}, top}, {{0, horizon}, {}, bottom}, {{width, horizon}, {}, bottom}};
    // Two triangles share the slanting edge between corners 1 and 2; the colours at the corners
    // make the gradient.
    const uint32_t triangles[] = {0, 1, 2, 1, 3, 2};
    g.DrawTexturedMesh(nullptr, 0, 0, corners, triangles);

    // The sun goes from the left to the right; at night the moon takes its place.
    const bool isNight = light.hour < 6 || light.hour >= 20.5f;
    // Runs from 0 at rising to 1 at setting. The night has 9.5 hours from 20.5 to 6, and adding
    // 3.5 makes it start at 0 across midnight: 1.25 gives 0.5, the highest point. The day has the
    // other 14.5 hours.
    const float course = isNight ? std::fmod(light.hour + 3.5f, 24.0f) / 9.5f : (light.hour - 6) / 14.5f;
    const float x = width * course, y = horizon - 20 - 130 * std::sin(course * 3.14f);
    if (isNight) {
        // The fixed seed gives the same stars in each frame; otherwise they would jump about.
        RandomSource places(7);
        for (int i = 0; i < 60; ++i) {
            const auto left = static_cast<float>(places.NextIntBelow(600));
            const auto up = static_cast<float>(places.NextIntBelow(static_cast<int32_t>(horizon) - 40));
            g.FillRectColored(left, up, 1, 1, ColorArgb(255, 246, 223, 90 + places.NextIntBelow(130)));
        }
    }
    const ColorArgb disc = isNight ? ColorArgb(236, 236, 220) : ColorArgb(255, 236, 170);
    const float radius = isNight ? 8 : 11;
    g.FillArcColored(x - 2 * radius,
                     y - 2 * radius,
                     4 * radius,
                     4 * radius,
                     0,
                     360,
                     ColorArgb(disc.R(), disc.G(), disc.B(), 50));
    g.FillArcColored(x - radius, y - radius, 2 * radius, 2 * radius, 0, 360, disc);

    // The clouds need the tint from here, as the one in DrawScene isn't pushed yet.
    const DrawingGuard haze = g.PushColorFilter(ColorFilter::Multiply, ToColor(light.tint));
    constexpr struct {
        int32_t x;
        float y;
        int32_t framesAUnit, alpha;
    } Clouds[] = {{70, 40, 13, 230}, {260, 10, 9, 255}, {400, 62, 16, 200}};
    for (const auto& [start, up, framesAUnit, alpha] : Clouds) {
        const DrawingGuard thin = g.PushOpacity(alpha);
        const float left =
            static_cast<float>(start) + static_cast<float>(frames) / static_cast<float>(framesAUnit);
        // Goes round every 500 units, from 70 left of the view to 430. At 13 frames a unit, the
        // first cloud starts at 0 and jumps back after 5590 frames.
        pictures->DrawAnimationAtTime(g, std::fmod(left, 500.0f) - 70, up, Cloud, 0);
    }
}

void Station::DrawHall(Graphics2D& g, const Light& light) const {
    const auto width = static_cast<float>(size.x);
    const float middle = width / 2 + 4, left = middle - 106;
    {
        // Lays the colour of the horizon over the city to make it look distant. The block ends the
        // filter before the ground is painted.
        const DrawingGuard haze = g.PushColorFilter(ColorFilter::Tint, ToColor(light.horizon, 120));
        g.SetDepthOffset(-900);
        DrawPart(g, *pictures, City, 0, -Horizon - 54, width);
    }
    g.SetDepthOffset(-Horizon);
    g.FillRectColored(0, -Horizon, width, Horizon, ColorArgb(236, 216, 176));
    g.FillRectColored(0, -Horizon, width, 1, ColorArgb(51, 35, 27));
    g.SetDepthOffset(-HallFoot);
    pictures->DrawAnimationAtTime(g, middle, -HallFoot, Hall, 0);

    // Lifts the scene's tint for the rest of this method, so lights, clock hands and sign keep
    // their full colours at night.
    const DrawingGuard plain = g.PushColorFilter(ColorFilter::None, {});
    if (light.darkness > 0) {
        // Half darkness already gives 191 of 255, and two thirds give full light.
        const int32_t strength = light.GetLampStrength();
        const DrawingGuard faint = g.PushOpacity(strength);
        pictures->DrawAnimationAtTime(g, middle, -HallFoot, HallLights, 0);
    }

    // The clock goes right.
    const float clockX = left + 179, clockY = -HallFoot - 69;
    // Turns count clockwise from twelve: a quarter points to the right, and the cosine is
    // subtracted because y grows downwards.
    const auto drawHand = [&](float turns, float length, float thickness) {
        const float angle = turns * 6.2832f;
        g.DrawLineColored(clockX,
                          clockY,
                          clockX + length * std::sin(angle),
                          clockY - length * std::cos(angle),
                          thickness,
                          ColorArgb(51, 35, 27));
    };
    // Needs no remainder by 12, as whole turns make no difference: 15 is 1.25 turns and points to
    // three.
    drawHand(light.hour / 12, 4.5f, 1.6f);
    drawHand(light.hour - std::floor(light.hour), 7, 1);

    // Leaves out the sign of a station without a name; anything else to be painted must come
    // before this.
    if (name.IsNullOrEmpty()) return;
    constexpr float SignWidth = 92, SignHeight = 14;
    const float signX = left + 90 - SignWidth / 2, signY = -HallFoot - 58;
    g.FillRoundRect(signX, signY, SignWidth, SignHeight, 3, ColorArgb(51, 35, 27));
    g.FillRoundRect(signX + 1, signY + 1, SignWidth - 2, SignHeight - 2, 2, ColorArgb(41, 91, 130));
    g.SetColor(ColorArgb(255, 246, 223));
    g.DrawStringInBox(name, signX + 4, signY + SignHeight / 2, SignWidth - 8, Anchor::Center);
}

void Station::DrawTrain(Graphics2D& g, const Light& light) const {
    g.SetDepthOffset(-TrackTop);
    DrawPart(g, *pictures, Track, 0, -TrackTop, static_cast<float>(size.x));
    if (!HasTrain()) return;

    g.SetDepthOffset(-Rails);
    const float x = GetTrainPlace();
    // The doors are open from frame 9 to 157 of the 170, so they are shut just after stopping and
    // before leaving.
    const bool isOpen = phase == Phase::Standing && phaseFrames > 8 && phaseFrames < StandingTime - 12;
    // `isOpen` serves as the time in the animation: 0 shows closed doors and 1 open ones. The
    // lights below use it too, so they match.
    pictures->DrawAnimationAtTime(g, x, -Rails, Train, isOpen);
    if (light.darkness == 0) return;
    const DrawingGuard plain = g.PushColorFilter(ColorFilter::None, {});
    const int32_t strength = light.GetLampStrength();
    const DrawingGuard faint = g.PushOpacity(strength);
    pictures->DrawAnimationAtTime(g, x, -Rails, TrainLights, isOpen);
}

void Station::DrawPlatform(Graphics2D& g, const Light& light) const {
    const auto width = static_cast<float>(size.x);
    // Sets the platform just behind its edge, in front of the train and behind a passenger in a
    // doorway at 59.
    g.SetDepthOffset(-PlatformEdge - 1);
    DrawPart(g, *pictures, Platform, 0, -PlatformEdge, width);

    const auto draw = [&](Picture picture, float x, float foot) {
        g.SetDepthOffset(-foot);
        pictures->DrawAnimationAtTime(g, x, -foot, picture, 0);
    };
    draw(Bench, 52, 50);
    draw(Bench, width - 64, 50);
    draw(Tree, 18, 44);
    draw(Tree, width - 24, 44);
    // A view 480 wide gets lamps at 84, 176, 268 and 360; the next, at 452, would be too near the
    // edge.
    for (float x = 84; x < width - 30; x += 92) {
        draw(Lamp, x, 40);
        if (light.darkness == 0) continue;
        const DrawingGuard plain = g.PushColorFilter(ColorFilter::None, {});
        const int32_t strength = light.GetLampStrength();
        const DrawingGuard shine = g.PushBlend(1, strength, 255);
        // Keeps the depth that `draw` has set for this lamp, so the glow is sorted with it and not
        // by its own height.
        pictures->DrawAnimationAtTime(g, x, -82, Glow, 0);
    }
}

}  // namespace tour
