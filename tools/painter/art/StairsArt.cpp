/*
 * Paints flights of stairs and escalators and cuts each into two objects, a lower and an upper
 * end. For each direction a Flight paints the whole model at once, assigning what it paints to a
 * part of one end; Cut then masks out a run of parts and moves it into the coordinates of that
 * end. The stills alternate between lower and upper, direction by direction. Stairs have one track
 * each, while an escalator has one for every phase and two for its rails.
 */
#include "tools/painter/art/StairsArt.h"

#include <numeric>

#include "tools/Parallel.h"
#include "tools/painter/art/ObjectArt.h"
#include "tools/painter/art/Stills.h"

namespace painter {

namespace {

constexpr int Directions = 4, StepPhases = 4;
constexpr int Width = 2, LowerLength = 2;  // cells
constexpr int UpperFloor = 78;             // by how much the origin of the upper end is higher
constexpr int Backwards = 2;               // the direction in which the game plays the phases from the last
constexpr int StairsShadowMargin = 6;
constexpr int Underlap = 6, Overlap = 1;  // pixels that steps and balustrades take along of their neighbours

// The parts of each end: the steps with the far balustrade, then the middle and the near one.
enum : Part { Steps, MiddleRail, NearRail, PartsOfAnEnd };

/// One of the two objects that a flight consists of.
struct End {
    const char* name;
    Part firstPart;
    Box room;
    Vector origin;  // where the model's origin is seen
};

/// The flight as it stands when its foot is entered from one side.
class Flight {
public:
    // The whole flight is centred on the model's origin. With an upper length of 2 the boundary is
    // at 0; with 1 it is at half a tile below zero, so the upper end covers -1.5 to -0.5 tiles and
    // the lower one -0.5 to 1.5.
    Flight(Easel& easel, int direction, int upperLength)
        : easel(easel),
          direction(direction),
          turn(TurnOf(direction)),
          boundary(float(upperLength - LowerLength) * TileSize / 2),
          lower{"lower end",
                MainPart,
                {-30, -110, 120, 140},
                OriginOf(LowerLength, boundary + LowerLength * TileSize / 2)},
          upper{"upper end",
                MainPart + PartsOfAnEnd,
                {-30, -58, 120, 130},
                OriginOf(upperLength, boundary - float(upperLength) * TileSize / 2) + Vector{0, UpperFloor}} {
    }

    // Both ends are painted in the coordinates of the lower one, so each body is moved to its own
    // end before it is checked against that room.
    Sprite Paint(int phase) const {
        const Sprite sprite =
            easel.Paint({turn, {{"frame", std::to_string(phase)}}},
                        {.origin = lower.origin,
                         .partAt = [&](const Shape& shape, Vector point) { return PartAt(shape, point); }});
        for (const End* end : {&lower, &upper})
            easel.CheckRoom(ToEnd(sprite.Body(end->firstPart, end->firstPart + NearRail), *end),
                            end->room.Grown(1),
                            std::string(end->name) + ", entered from side " + std::to_string(direction));
        return sprite;
    }

    /// The lower end's steps have the shadow.
    Still::Seasons Cut(const Sprite& sprite, const Cutout& painting, const End& end, Part first,
                       Part last) const {
        // Only the steps of the lower end begin at MainPart. Their range starts at NoPart instead,
        // which brings in the shadow.
        const Part from = end.firstPart + first == MainPart ? NoPart : Part(end.firstPart + first);
        Cutout piece =
            Masked(painting, sprite.Select(from, end.firstPart + last, first == Steps ? Underlap : Overlap));
        // Just the box moves, and the pixels stay as they are. The crop must follow, as the room
        // is in the coordinates of the end.
        piece.box = ToEnd(piece.box, end);
        return {piece.Within(piece.box.Within(end.room.Grown(StairsShadowMargin)))};
    }

    vorel::AnimationPart Lane(const Model& model, Point::Kind kind, const End& end) const {
        std::vector<Point> points = model.FindPoints(kind);
        if (points.size() != 2) easel.Refuse("needs a \"point up\" and a \"point down\" at either end");
        // Sorted by height, the first point belongs to the lower end and the second to the upper.
        std::ranges::sort(points, {}, [](const Point& point) { return point.frame.origin.z; });
        // The end is recognised by its address, so it has to be the member of this flight and not
        // a copy.
        return Marker(MarkerPoint, end.origin + Project(points[&end == &upper].frame.origin));
    }

    Easel& easel;
    const int direction;
    const Frame turn;
    const float boundary;  // the y in the model where the upper end begins
    // Declared after the direction, the turn and the boundary, because their origins are computed
    // from these.
    const End lower, upper;

private:
    // At odd directions the flight runs along x, so its length becomes the width of the footprint.
    // Subtracting the turned middle of the end puts that middle onto the middle of the footprint.
    Vector OriginOf(int length, float middleY) const {
        const bool runsAlongX = direction % 2 == 1;
        return (runsAlongX ? MiddleOf(length, Width) : MiddleOf(Width, length)) -
               Project(turn.Point({0, middleY, 0}));
    }

    // Rounded to whole pixels, so that a cut piece is shifted without being resampled.
    Box ToEnd(const Box& painted, const End& end) const {
        const Vector by = end.origin - lower.origin;
        return painted.Moved(int(std::lround(by.x)), int(std::lround(by.y)));
    }

    // The distance along the flight decides the end, with the upper one below the boundary. Which
    // side rail is near depends on the turn; the far one counts as part of the steps.
    Part PartAt(const Shape& shape, Vector point) const {
        const Part first = (Dot(point, turn.y) < boundary ? upper : lower).firstPart;
        const Layer near = Dot(turn.x, ToCamera) > 0 ? Layer::Right : Layer::Left;
        return first + (shape.layer == near ? NearRail : shape.layer == Layer::Middle ? MiddleRail : Steps);
    }
};

template <class PaintEnds>
Artwork PaintAllDirections(Easel& easel, int upperLength, const PaintEnds& paintEnds) {
    // Direction 3 has its lower end at 6 and its upper end at 7. The times simply count from 0 to
    // 7, one frame for each still.
    std::vector<Still> stills(2 * Directions);
    ForEachInParallel(Directions, [&](size_t direction) {
        paintEnds(
            Flight(easel, int(direction), upperLength), stills[2 * direction], stills[2 * direction + 1]);
    });
    std::vector<int> times(stills.size());
    std::iota(times.begin(), times.end(), 0);
    return BindStills(stills, times);
}

Still EndOfStairs(const Flight& flight, const Sprite& sprite, const End& end) {
    return {{flight.Cut(sprite, sprite.day, end, Steps, NearRail)},
            flight.Cut(sprite, sprite.night, end, Steps, NearRail),
            {}};
}

Still EndOfEscalator(const Flight& flight, const std::vector<Sprite>& phases, const End& end) {
    Still still;
    for (const Sprite& phase : phases)
        still.tracks.push_back(flight.Cut(phase, phase.day, end, Steps, Steps));
    // The reversal has to come before the rails are added, or they would end up in front of the
    // phases.
    if (flight.direction == Backwards) std::ranges::reverse(still.tracks);
    // The rails and the glow are taken from the first phase alone, as just the steps have a track
    // for each phase.
    for (const Part rail : {MiddleRail, NearRail})
        still.tracks.push_back(flight.Cut(phases[0], phases[0].day, end, rail, rail));
    still.glow = flight.Cut(phases[0], phases[0].night, end, Steps, NearRail);

    const Model model = flight.easel.Build({flight.turn});
    still.markers = {flight.Lane(model, Point::Kind::Up, end), flight.Lane(model, Point::Kind::Down, end)};
    return still;
}

}  // namespace

Artwork PaintStairs(Easel& easel) {
    // Both ends of stairs are two cells long, whereas the upper end of an escalator below has one.
    return PaintAllDirections(easel, 2, [](const Flight& flight, Still& lower, Still& upper) {
        const Sprite sprite = flight.Paint(0);
        lower = EndOfStairs(flight, sprite, flight.lower);
        upper = EndOfStairs(flight, sprite, flight.upper);
    });
}

Artwork PaintEscalator(Easel& easel) {
    return PaintAllDirections(easel, 1, [](const Flight& flight, Still& lower, Still& upper) {
        // The phases are painted once, and both ends are cut from them.
        std::vector<Sprite> phases(StepPhases);
        ForEachInParallel(StepPhases, [&](size_t phase) { phases[phase] = flight.Paint(int(phase)); });
        lower = EndOfEscalator(flight, phases, flight.lower);
        upper = EndOfEscalator(flight, phases, flight.upper);
    });
}

}  // namespace painter
