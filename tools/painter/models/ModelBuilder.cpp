/*
 * Runs the lines of a small model language and collects the shapes, lamps and points that they
 * make. Follow reads a line once for each of its copies; Place then makes a solid, obeys a word of
 * the language or calls another model, and goes on to the indented lines. What a line settles
 * travels down in a Scope that is copied on the way, so it reaches the lines below but not the
 * siblings, while the Model being built is shared by all. Random draws are hashed from seeds that
 * travel down in the same way.
 */
#include "tools/painter/models/ModelBuilder.h"

#include "library/foundation/values/Error.h"
#include "tools/painter/Camera.h"
#include "tools/painter/Lettering.h"

namespace painter {

namespace {

// Indented lines and calls each count one level. Without the limit, a model that calls itself
// would recurse until the stack runs out.
constexpr int DeepestLine = 40;
constexpr int MostFrames = 200;
constexpr float TextDepth = 3;  // how far before and behind its place a text paints

const Values AtRest = {{"season", "0"},
                       {"frame", "0"},
                       {"cab", "0"},
                       {"open", "0"},
                       {"stride", "0"},
                       {"sit", "0"},
                       {"reach", "0"},
                       {"cheer", "0"},
                       {"clap", "0"},
                       {"sad", "0"},
                       {"watch", "0"},
                       {"startle", "0"},
                       {"beat", "0"},
                       {"unladen", "0"}};

const std::map<std::string, Layer> Layers = {{"car", Layer::Car},
                                             {"front", Layer::Front},
                                             {"cap", Layer::Cap},
                                             {"crates", Layer::Crates},
                                             {"left", Layer::Left},
                                             {"middle", Layer::Middle},
                                             {"right", Layer::Right},
                                             {"doors", Layer::Doors}};
const std::map<std::string, Point::Kind> PointKinds = {{"place", Point::Kind::Place},
                                                       {"approach", Point::Kind::Approach},
                                                       {"door", Point::Kind::Door},
                                                       {"up", Point::Kind::Up},
                                                       {"down", Point::Kind::Down},
                                                       {"face", Point::Kind::Face}};

/// A fault that already says where it is.
struct PlacedError : vorel::FormatError {
    using FormatError::FormatError;
};

/// A model sees the values of its callers too, unless it names a value of its own.
struct ValueChain {
    const std::string& Get(const std::string& name) const {
        if (const auto found = own.find(name); found != own.end()) return found->second;
        if (!callers)
            throw vorel::FormatError("$" + name + " has no value: write " + name +
                                     "=... behind the model's name");
        return callers->Get(name);
    }

    Values own;
    const ValueChain* callers = nullptr;
};

/// What a line hands down to the lines below it and to the model that it calls.
struct Scope {
    const ValueChain* values;
    Frame frame{};
    Material material{};
    Mode mode = Mode::Add;
    Layer layer = Layer::Base;
    // An index and not a pointer, because the shapes move in memory as their list grows.
    int shape = -1;  // that is cut and painted
    int lump = 0;    // 0: every shape is its own
    bool isOutlined = true;
    unsigned seed = 0;
    int depth = 0;
};

template <class T>
T KindOf(const Statement& statement, const std::map<std::string, T>& kinds) {
    if (const auto found = kinds.find(statement.kind); found != kinds.end()) return found->second;
    std::string known;
    for (const auto& [name, kind] : kinds) known += " " + name;
    throw vorel::FormatError("a " + statement.name + " is one of:" + known);
}

Words SplitChoices(std::string word) {
    std::ranges::replace(word, '|', ' ');
    Words choices = Split(word);
    if (choices.empty()) throw vorel::FormatError("there is nothing to choose from");
    return choices;
}

/// Picks from `red|blue|green@2`, counting from 0 and round again. Also behind `name=`.
std::string FillPick(const std::string& word) {
    const size_t sign = word.find('@');
    if (sign == word.npos) return word;
    const std::optional<float> number = Calculate(word.substr(sign + 1));
    if (!number || *number < 0)
        throw vorel::FormatError("\"" + word + "\" needs a number from 0 behind its @");

    // `red|blue|green@4` picks blue, as 4 divided by 3 leaves 1; a fraction is dropped, so 2.7
    // picks green. In `color=red|blue@1` only the part behind the = is a choice, and the result is
    // `color=blue`.
    const size_t equals = word.find('='), first = equals < sign ? equals + 1 : 0;
    const Words choices = SplitChoices(word.substr(first, sign - first));
    return word.substr(0, first) + choices[size_t(std::fmod(*number, float(choices.size())))];
}

/// Draws from `3~5` or `red|blue|green`. Neighbouring copies never draw the same choice, so two take turns.
std::string FillChance(const std::string& word, unsigned seed, int copy) {
    if (word.find('=') != word.npos) return word;  // drawn where the value is used
    if (const size_t sign = word.find('~'); sign != word.npos) {
        const auto low = Calculate(word.substr(0, sign)), high = Calculate(word.substr(sign + 1));
        return low && high ? Spell(Mix(*low, *high, Chance(Hash(seed, copy)))) : word;
    }
    if (word.find('|') == word.npos) return word;

    const Words choices = SplitChoices(word);
    size_t choice = choices.size() > 2 ? Hash(seed, 999) : 0;
    // Each copy repeats the steps of those before it and adds one, so the seed must be the same
    // for all copies. With three choices a step is 1 or 2, which cannot land on the same choice
    // again. With two it is 1, and copies 0, 1 and 2 get the first, the second and the first.
    for (int i = 0; i < copy; ++i) choice += 1 + Hash(seed, i) % std::max<size_t>(choices.size() - 1, 1);
    return choices[choice % choices.size()];
}

/// Worked out at once, so that `2*$width` doubles all of `3+4`.
std::string Settled(const std::string& value) {
    // A range or choice stays open and is drawn at each place of use. A sum is worked out now: a
    // width of `3+4` becomes 7, so `2*$width` gives 14 and not the 10 of `2*3+4`.
    if (value.find_first_of("|~") != value.npos) return value;
    const std::optional<float> number = Calculate(value);
    return number ? Spell(*number) : value;
}

std::optional<Solid> MakeSolid(const Statement& s, Frame frame) {
    Solid solid;
    solid.round = s.round;
    solid.corner = s.corner;
    if (s.name == "box") {
        solid.size = {s.Number(0), s.Number(1), s.Number(2)};
    } else if (s.name == "tube") {
        solid.size = {s.Number(0), s.Number(0), s.Number(1)};
        solid.corner = solid.size.x;
    } else if (s.name == "ball") {
        const float width = s.Number(0), depth = s.Number(1, width), height = s.Number(2, depth);
        solid.size = White * width;
        solid.round = width;
        frame = frame * Frame::Scaled({1, depth / width, height / width}) * Frame::Moved({0, 0, -width / 2});
    } else if (s.name == "rod") {
        // Half a thickness is added at either end: a rod 2 thick between points 10 apart is 12
        // long and begins 1 before the first.
        solid.size = {s.Number(0), s.Number(0), Length(s.to - s.at) + s.Number(0)};
        solid.round = solid.size.x;
        frame = frame * Frame::Along(Unit(s.to - s.at)) * Frame::Moved({0, 0, -solid.size.x / 2});
    } else if (s.name == "ring") {
        solid.size = {s.Number(0), s.Number(0), s.Number(1)};
        solid.isRing = true;
        frame = frame * Frame::Moved({0, 0, -solid.size.z / 2});
    } else {
        return std::nullopt;
    }
    const float narrowest = std::min(solid.size.x, solid.size.y);
    if (std::min(narrowest, solid.size.z) <= 0) throw vorel::FormatError("sizes must be above 0");
    // The round is limited first, because clamp needs a lower bound that is not above the upper
    // one. A tube asks for a corner as large as its width and gets half of it: `tube 6 10` ends
    // with 3, a full circle.
    solid.round = std::min({solid.round, narrowest / 2, solid.size.z / 2});
    solid.corner = std::clamp(solid.corner, solid.round, narrowest / 2);
    solid.taperX = s.taperX;
    solid.taperY = s.taperY;
    // Also stops what is infinite or not a number. The size check above cannot see a ball of depth
    // 0, since that depth is only in the frame.
    if (!std::isnormal(Dot(frame.x, Cross(frame.y, frame.z))))
        throw vorel::FormatError("is squeezed to nothing: no size, scale or length of a rod may be 0");
    solid.Place(frame);
    return solid;
}

/// Turns and lifts what faces half towards the camera further towards it; by 45 it looks straight at it.
Frame Glance(const Frame& frame, float turn, float lift) {
    const Vector front = Unit(frame.y);
    if (front.x + front.y <= 0) return {};
    return Frame::Turned({0, 0, 1}, turn * (front.x - front.y)) * Frame::Turned({1, 0, 0}, lift);
}

/// Follows lines of the model language and collects what they make.
class Builder {
public:
    explicit Builder(Lookup& lookup) : lookup(lookup) {}

    void Follow(const Line& line, const Scope& scope) {
        try {
            if (scope.depth > DeepestLine) throw vorel::FormatError("a model uses itself");
            // The first reading also tells how many copies there are. Each further copy is read
            // anew, because `$i` and the draws can differ from one to the next.
            const Statement first = Read(line, scope, 0);
            for (int i = 0; i < int(first.copies.size()); ++i) {
                Scope own = scope;
                own.seed = Hash(scope.seed, i + 2);
                Place(line, i == 0 ? first : Read(line, scope, i), first.copies[i], own);
            }
        } catch (const PlacedError&) {
            // Must stand before the other handler, which would catch it too and put the place of
            // an outer line in front.
            throw;
        } catch (const vorel::FormatError& error) {
            throw PlacedError(line.place + ": " + error.what());
        }
    }

    Model model;

private:
    std::string FillNames(std::string word, const ValueChain& values, int copy) {
        for (size_t at = 0; (at = word.find('$', at)) != word.npos;) {
            const size_t end =
                std::min(word.find_first_not_of("abcdefghijklmnopqrstuvwxyz", at + 1), word.size());
            const std::string name = word.substr(at + 1, end - at - 1);
            const std::string value = name == "i" ? std::to_string(copy) : values.Get(name);
            model.readsSeason |= name == "season";
            word.replace(at, end - at, value);
            // Goes on behind the inserted value, so a `$` inside it is not filled again and cannot
            // loop forever. A name ends at the first character that is no small letter: `$i*30`
            // becomes `2*30` for copy 2.
            at += value.size();
        }
        return word;
    }

    Statement Read(const Line& line, const Scope& scope, int copy) {
        Words words;
        for (const std::string& word : line.words) {
            const std::string filled = FillNames(word, *scope.values, copy);
            // The number of the word goes into the seed, so that each word of a line has its own
            // draw. A quoted text keeps its `|`, `~` and `@`, though `$` is filled there too.
            const unsigned seed = Hash(scope.seed, unsigned(words.size()));
            words.push_back(filled.starts_with('"') ? filled : FillChance(FillPick(filled), seed, copy));
        }
        return Statement(words, lookup, scope.material);
    }

    void FollowAll(const std::vector<Line>& lines, Scope scope) {
        for (const Line& line : lines) {
            // Each sibling gets the next seed. A line put in between therefore changes the draws
            // of those after it, but not of those before.
            scope.seed = Hash(scope.seed, 1);
            Follow(line, scope);
        }
    }

    void Place(const Line& line, const Statement& s, const Copy& copy, Scope scope) {
        if (!s.isWanted) return;
        // What stands further right acts first: `inside` and the pose work about the line's own
        // place, while `outside` also carries that place along.
        scope.frame = scope.frame * copy.outside * Frame::Moved(s.at) * copy.inside * s.pose;
        scope.material = s.material;
        scope.material.toPattern = scope.frame.Inverse();
        scope.isOutlined &= s.isOutlined;
        ++scope.depth;
        // Add leaves the mode from above alone, so that a cut or paint reaches through groups and
        // called models down to their solids.
        if (s.mode != Mode::Add) scope.mode = s.mode;
        // Only the outermost merged line opens a lump, and merged lines inside join it; each of
        // its copies opens its own. Counting starts at 1, as 0 means none.
        if (s.isMerged && scope.lump == 0) scope.lump = ++lumps;

        if (const std::optional<Solid> solid = MakeSolid(s, scope.frame))
            AddSolid(*solid, scope);
        else if (!Obey(s, scope))
            Call(line, s, scope);
        // Comes last, because a solid, `layer` or `glance` has changed the scope for these lines
        // by now. A call works on a copy, so the lines below it cannot cut or paint the shapes of
        // the called model.
        FollowAll(line.children, scope);
    }

    /// False if it is none of the language's own words.
    bool Obey(const Statement& s, Scope& scope) {
        if (s.name == "text")
            AddText(s, scope);
        else if (s.name == "lamp")
            model.lamps.push_back({scope.frame.origin, s.material.color * s.Number(1, 1), s.Number(0)});
        else if (s.name == "joins")
            model.neighbours.push_back(scope.frame.Direction({s.Number(0), s.Number(1)}));
        else if (s.name == "glance")
            scope.frame = scope.frame * Glance(scope.frame, s.Number(0), s.Number(1, 0));
        else if (s.name == "point")
            model.points.push_back({KindOf(s, PointKinds), scope.frame});
        else if (s.name == "layer")
            scope.layer = KindOf(s, Layers);
        else if (s.name == "footprint")
            SetFootprint(s, scope);
        else if (s.name == "frames")
            SetFrames(s);
        else if (s.name == "haze")
            SetHaze(s);
        else
            return s.name == "group" || s.name == "none";
        return true;
    }

    /// Only one before all shapes counts: the others belong to props.
    void SetFootprint(const Statement& s, const Scope& scope) {
        if (model.footprint || !model.shapes.empty()) return;
        const Vector cells{s.Number(0), s.Number(1, s.Number(0))};
        const Vector along = scope.frame.x * (cells.x * TileSize / 2),
                     across = scope.frame.y * (cells.y * TileSize / 2);
        // A turn can swap the axes or their signs, so both halves are made positive and added: 2
        // by 1 cells turned by 90 reach half a tile along x and a whole one along y.
        model.footprint = {scope.frame.origin, Max(along, along * -1) + Max(across, across * -1)};
    }

    void SetFrames(const Statement& s) {
        if (model.frames || !model.shapes.empty()) return;
        const float count = s.Number(0), hold = s.Number(1, 1);
        if (std::min(count, hold) < 1 || std::max(count, hold) > MostFrames)
            throw vorel::FormatError("both numbers of frames are from 1 to " + std::to_string(MostFrames));
        model.frames = {int(count), int(hold)};
    }

    void SetHaze(const Statement& s) {
        // Here the last haze before the first shape counts, whereas of footprints and frames it is
        // the first.
        if (model.shapes.empty()) model.haze = s.Number(0);
    }

    Shape& Target(const Scope& scope) {
        if (scope.shape < 0) throw vorel::FormatError("indent this below the shape that it changes");
        return model.shapes[scope.shape];
    }

    void AddSolid(const Solid& solid, Scope& scope) {
        // A painting solid becomes no shape of its own. The scope stays as it was, so solids below
        // it paint the same target.
        if (scope.mode == Mode::Paint) return Target(scope).paints.push_back({solid, scope.material});

        const int index = int(model.shapes.size());
        Shape shape{.solid = solid,
                    .material = scope.material,
                    .lump = scope.lump ? scope.lump : ++lumps,
                    .isOutlined = scope.isOutlined,
                    .layer = scope.layer};
        if (scope.mode == Mode::Cut) {
            // A hole is a shape too: when shape 1 is cut from shape 0, 0 lists 1 in its cuts and 1
            // has 0 as its cutFrom.
            Target(scope).cuts.push_back(index);
            shape.cutFrom = scope.shape;
        }
        model.shapes.push_back(shape);
        // Lines below now cut and paint this shape. With the mode back at Add, a plain solid there
        // is a new shape, even below a hole.
        scope.shape = index;
        scope.mode = Mode::Add;
    }

    void AddText(const Statement& s, const Scope& scope) {
        const float scale = s.Number(1) / CapitalPixels;
        const Picture& letters = Lettering(s.arguments[0].substr(s.arguments[0].starts_with('"')));
        // Seen from behind or in a mirror, it is written the other way round, so that it can always be read.
        const float direction = scope.frame.x.x >= scope.frame.x.y ? 1 : -1;
        Solid solid;
        solid.size = {float(letters.width), 2 * TextDepth, float(letters.height)};
        solid.Place(scope.frame * Frame::Scaled({scale * direction, 1, -scale}) *
                    Frame::Moved({0, 0, -solid.size.z / 2}));
        // Only a pointer to the letters is kept, so the picture that Lettering returns has to
        // outlive the model.
        Target(scope).paints.push_back({solid, scope.material, &letters});
    }

    void Call(const Line& line, const Statement& s, Scope scope) {
        const Line* source = lookup.FindModel(s.name);
        if (!source)
            throw vorel::FormatError("\"" + s.name + "\" is neither a shape nor a model of content/models");

        ValueChain values{.own = {}, .callers = scope.values};
        // A value given by position beats the default, and a named one beats both. For `model sign
        // width=3 color=red`, the call `sign 5` sees width 5 and color red, and `sign 5 width=7`
        // sees width 7.
        for (size_t i = 2; i < source->words.size(); ++i) {
            const std::string& parameter = source->words[i];
            const size_t sign = parameter.find('=');
            values.own[parameter.substr(0, sign)] =
                Settled(i - 2 < s.arguments.size() ? s.arguments[i - 2] : parameter.substr(sign + 1));
        }
        for (const auto& [name, value] : s.values) values.own[name] = Settled(value);
        // Only this copy of the scope sees the new values; lines indented below the call still see
        // the caller's. The chain lives on this stack frame, so no scope may keep it after the
        // return.
        scope.values = &values;
        try {
            FollowAll(source->children, scope);
        } catch (const PlacedError& error) {
            // Each call on the way out adds its own line, so the innermost comes first.
            throw PlacedError(error.what() + ("\n    used by " + line.place));
        }
    }

    Lookup& lookup;
    int lumps = 0;
};

}  // namespace

Model BuildModel(const Line& line, const Stance& stance, Lookup& lookup) {
    if (line.words.empty()) throw vorel::FormatError(line.place + ": name a model");
    const ValueChain atRest{AtRest}, wanted{stance.values, &atRest};
    Builder builder(lookup);
    builder.Follow(line, {.values = &wanted, .frame = stance.frame});
    return std::move(builder.model);
}

}  // namespace painter
