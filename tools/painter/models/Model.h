#pragma once

#include <optional>
#include <vector>

#include "tools/painter/Picture.h"
#include "tools/painter/models/Solid.h"

namespace painter {

enum class Finish { Matt, Gloss, Metal, Soft, Leafy, Glass, Pane, Glow };
constexpr bool Shines(Finish finish) {
    return finish == Finish::Pane || finish == Finish::Glow;
}

enum class Pattern { None, Stripes, Bands, Checks, Tiles, Bricks, Dots, Turf };

struct Material {
    Color color = White;
    Finish finish = Finish::Matt;
    Pattern pattern = Pattern::None;
    float width = 1, height = 1;  // of one stripe, tile or brick
    Color second{};               // of the pattern
    Frame toPattern{};
};

/// Another material wherever a shape reaches into `solid`; with `letters`, only where those cover it.
struct Paint {
    Solid solid;
    Material material;
    const Picture* letters = nullptr;
};

/// The groups of shapes that the game draws by themselves, with people or other pictures between them.
enum class Layer { Base, Car, Front, Cap, Crates, Left, Middle, Right, Doors };

/// A solid with its look.
struct Shape {
    Solid solid;
    Material material;
    std::vector<Paint> paints{};  // later ones on top
    std::vector<int> cuts{};      // the shapes that are taken out of this one
    int cutFrom = -1;             // then it is a hole, and only its walls inside that shape are seen
    int lump = 0;                 // no outline runs between shapes of one lump
    bool isOutlined = true;
    Layer layer = Layer::Base;
};

/// Shines in the night layer only.
struct Lamp {
    Vector position;
    Color color;
    float reach = 0;
};

/// A place that means something to the game, and is not painted. It looks along the y of its frame.
struct Point {
    enum class Kind { Place, Approach, Door, Up, Down, Face };

    Kind kind;
    Frame frame;
};

/// The piece of ground on which shadow and lamplight fall.
struct Footprint {
    Vector middle;
    Vector half;  // of its width and depth
};

/// How often a model is painted, and for how many frames of the game each painting is shown.
struct Frames {
    int count = 1, hold = 1;
};

/// One thing in one rotation and pose, ready to be painted.
struct Model {
    std::vector<Point> FindPoints(Point::Kind kind) const {
        std::vector<Point> found = points;
        std::erase_if(found, [&](const Point& point) { return point.kind != kind; });
        return found;
    }

    std::vector<Shape> shapes;
    std::vector<Lamp> lamps;
    std::vector<Vector> neighbours;  // where more of the same stand, as with walls: no outline towards them
    std::vector<Point> points;
    std::optional<Footprint> footprint;  // without one, nothing falls on the ground
    std::optional<Frames> frames;
    float haze = 0;  // how much of it lies before the model on the map, up to 1
    bool readsSeason = false;
};

}  // namespace painter
