/*
 * Works out the colour of single points. MeasureLight sends rays through the tracer and returns
 * the light that arrives, SurfaceAt picks the material and its pattern, and ByDay joins the two;
 * ByNight then starts from the result of ByDay. Ground and glass have functions of their own.
 * Those that return a Pixel multiply the colour by its opacity. The rays follow fixed points on a
 * disc, of which `turn` picks a few, so a smooth result needs the average over several turns.
 */
#include "tools/painter/tracing/Look.h"

#include "tools/painter/Camera.h"

namespace painter {

namespace {

const Vector ToSun = Unit({-0.22f, 0.52f, 1});
// Halfway between sun and camera: a surface that faces this way mirrors the sun to the viewer.
const Vector Shiniest = Unit(ToSun + ToCamera);
constexpr Vector Noon{0, 0, 0.7f};  // lifts the sun for the ground, where shadows must stay short
constexpr float SunWidth = 0.13f, SunReach = 60, SkyReach = 13;
// `turn` indexes tables of this size, so it has to stay within 0 to Turns - 1.
constexpr int Turns = 16, SkyRays = 2, GroundRays = 6;
constexpr Color SunTint{1.03f, 1.01f, 0.97f}, ShadeTint{0.52f, 0.47f, 0.62f}, ShadowColor{0.2f, 0.11f, 0.24f};
constexpr Color Ink{0.2f, 0.137f, 0.106f}, WindowLight{1, 0.84f, 0.45f}, Haze{0.9f, 0.89f, 0.85f};

/// One of `count` points spread evenly over a disc of the radius 1; z lifts it onto a dome.
Vector OnDisc(int index, int count) {
    // The root of `share` gives equal areas equally many points. With z as the root of the rest,
    // the vector is 1 long.
    const float share = (float(index) + 0.5f) / float(count), angle = 2.39996f * float(index);
    return {std::sqrt(share) * std::cos(angle), std::sqrt(share) * std::sin(angle), std::sqrt(1 - share)};
}

template <int Count>
const auto Disc = [] {
    std::array<Vector, Count> points;
    for (int i = 0; i < Count; ++i) points[i] = OnDisc(i, Count);
    return points;
}();

Vector SunRay(Vector onDisc) {
    // Drops the z of the dome, so the rays spread only sideways and give shadows a soft rim.
    return ToSun + Vector{onDisc.x, onDisc.y} * SunWidth;
}
float Brightest(Color c) {
    return std::max({c.x, c.y, c.z});
}

Color FromLamps(const Model& model, const Tracer& tracer, Vector point, Vector normal, int turn) {
    Color sum;
    for (const Lamp& lamp : model.lamps) {
        // Moves the lamp by up to 3 units, another way for each turn, which softens the edges of
        // its shadows.
        const Vector way = lamp.position + Vector{Disc<Turns>[turn].x, Disc<Turns>[turn].y} * 3 - point;
        const float distance = Length(way), facing = Dot(way, normal) / distance;
        // Surfaces turned slightly away still get some light, so that it doesn't end in a hard
        // line.
        if (distance >= lamp.reach || facing < -0.2f) continue;
        // A shaded lamp still counts with 0.3, so its shadows don't go black.
        const float seen = tracer.IsShaded(point, way, 0.9f) ? 0.3f : 1;
        sum = sum + lamp.color * (Ramp(lamp.reach, 0, distance) * Ramp(-0.4f, 0.6f, facing) * seen);
    }
    return sum;
}

/// Blades that catch the light, and here and there a dark tuft. Seen from the camera: a tuft stands upright.
Color Turf(const Material& m, Vector fromMiddle, unsigned hash) {
    // Turns ground directions into those of the picture: 1, 1 on the ground gives 0 to the right
    // and 0.84 down.
    const float right = (fromMiddle.x - fromMiddle.y) * 0.83f, up = (fromMiddle.x + fromMiddle.y) * -0.42f;
    constexpr float TuftHeight = 1.5f, BladeWidth = 0.24f;
    if (Chance(hash) < 0.14f) {
        // Measures how far the point is from two blades that lean outwards. At a height of 1 they
        // stand at -0.5 and 0.5, and the third, upright one at 0.
        const float lean = std::abs(std::abs(right) - 0.5f * std::max(up, 0.f));
        const bool isBlade = up > 0 && up < TuftHeight && std::min(lean, std::abs(right)) < BladeWidth;
        return isBlade ? m.color * Color{0.72f, 0.8f, 0.8f} : m.color;
    }
    const bool isLit = right * right + up * up * 9 < 0.95f;
    return isLit ? Mix(m.color, m.second, Chance(Hash(hash, 2))) : m.color;
}

Color Patterned(const Material& m, Vector point, Vector normal) {
    if (m.pattern == Pattern::None) return m.color;
    // The pattern's frame may stretch the normal, so the test below compares with its length.
    const Vector p = m.toPattern.Point(point), n = m.toPattern.Direction(normal);
    // Chooses the two axes that lie in the face, so that a pattern isn't smeared along a side.
    const bool isTop = std::abs(n.z) > 0.8f * Length(n), isSide = !isTop && std::abs(n.x) > std::abs(n.y);
    float u = (isSide ? p.y : p.x) / m.width;
    const float v = (isTop ? p.y : p.z) / m.height;
    // floor keeps cells below 0 apart from cell 0, where a plain cast would join them. Made
    // unsigned, -1 stays odd, so the colours go on alternating.
    const auto cell = [](float value) { return unsigned(int(std::floor(value))); };
    const auto pick = [&](unsigned odd) { return odd & 1 ? m.second : m.color; };

    switch (m.pattern) {
        case Pattern::Stripes:
            // The half puts the middle of a stripe at 0: with a width of 4 it reaches from -2 to
            // 2.
            return pick(cell(p.x / m.width + 0.5f));
        case Pattern::Bands:
            return pick(cell(p.z / m.width));
        case Pattern::Checks:
            return pick(cell(u) + cell(v));
        case Pattern::Dots: {
            const unsigned hash = Hash(cell(u), cell(v));
            // The middle stays between 0.3 and 0.7 of the cell and the radius is 0.28, so a dot
            // never crosses into the next cell and neighbours needn't be searched.
            const Vector off{u - std::floor(u) - Mix(0.3f, 0.7f, Chance(hash)),
                             v - std::floor(v) - Mix(0.3f, 0.7f, Chance(Hash(hash, 1)))};
            return Length(off) < 0.28f ? Mix(m.color, m.second, Chance(Hash(hash, 2))) : m.color;
        }
        case Pattern::Turf: {
            if (!isTop) return m.color;
            const unsigned hash = Hash(cell(u), cell(v));
            // Gives the way from the cell's own middle in shares of a cell. Multiplied by the size
            // it is in units again, so tufts stay equally large whatever the pattern's size.
            const auto away = [](float place, float middle) { return place - std::floor(place) - middle; };
            return Turf(m,
                        {away(u, Mix(0.3f, 0.7f, Chance(hash))) * m.width,
                         away(v, Mix(0.3f, 0.7f, Chance(Hash(hash, 1)))) * m.height},
                        Hash(hash, 3));
        }
        // Tiles and bricks go on below, where both are drawn by their joints.
        default:
            break;
    }
    // Has to come before the joints and the tint, so that both follow the shifted row.
    if (m.pattern == Pattern::Bricks && cell(v) & 1) u += 0.5f;
    // Measured in units, not in shares of a cell, so joints are 0.6 wide on large and small tiles
    // alike.
    const float toJoint =
        std::min(std::abs(u - std::round(u)) * m.width, std::abs(v - std::round(v)) * m.height);
    return toJoint < 0.3f ? m.second : m.color * Mix(0.965f, 1.025f, Chance(Hash(cell(u), cell(v))));
}

/// The slanted streaks by which a painter says "glass".
float Streaks(Vector point) {
    // Uses the point itself and no pattern's frame, so streaks run on from one shape to the next.
    // They repeat every 26 units, a broad one and then a narrow one.
    const float place = (point.x - point.y - point.z * 0.8f) / 26, share = place - std::floor(place);
    return share < 0.2f || (share > 0.28f && share < 0.35f) ? 1 : 0;
}

}  // namespace

Light MeasureLight(const Model& model, const Tracer& tracer, Vector point, Vector normal, int turn) {
    // Starts a little off the surface, or the rays could meet the shape they leave.
    const Vector from = point + normal * 0.15f;
    const Frame dome = Frame::Along(normal);
    Light light{.lamps = FromLamps(model, tracer, from, normal, turn)};
    for (int i = 0; i < SkyRays; ++i) {
        // Turn 3 takes the points 3 and 19 of 32, so 16 turns use each point once.
        const Vector direction = dome.Direction(Disc<Turns * SkyRays>[turn + i * Turns]);
        const float reach = i == 0 ? SkyReach : SkyReach * 0.6f;
        if (tracer.IsShaded(from, direction, reach)) continue;
        // A ray that would pass below the ground within its reach brings half the light of open
        // sky.
        const bool meetsGround = model.footprint && from.z + direction.z * reach < model.footprint->middle.z;
        light.sky += (meetsGround ? 0.5f : 1) / SkyRays;
    }
    // Either 0 or 1 for one turn; half shadows come from averaging the turns.
    if (Dot(normal, ToSun) > 0) light.sun = !tracer.IsShaded(from, SunRay(Disc<Turns>[turn]), SunReach);
    return light;
}

Pixel ShadowOnGround(const Model& model, const Tracer& tracer, Vector point, int turn) {
    // Neighbours are the same model moved, so a ray that is moved the other way meets them.
    const auto isShaded = [&](Vector direction, float reach) {
        return tracer.IsShaded(point, direction, reach) ||
               std::ranges::any_of(model.neighbours, [&](Vector step) {
                   // Tries only the neighbour on the point's own side: for a step of 10 and a
                   // point at 5, the ray starts at -5.
                   return tracer.IsShaded(point + step * (Dot(point, step) > 0 ? -1 : 1), direction, reach);
               });
    };
    float dark = 0;
    for (int i = 0; i < GroundRays; ++i) {
        const Vector onDisc = Disc<Turns * GroundRays>[turn + i * Turns];
        // Nearness of the model adds up to 0.42 and the hidden sun up to 0.27, so a shadow gets no
        // darker than 0.69.
        if (isShaded(onDisc, SkyReach * 0.7f)) dark += 0.42f / GroundRays;
        if (isShaded(SunRay(onDisc) + Noon, SunReach)) dark += 0.27f / GroundRays;
    }
    return {ShadowColor * dark, dark};
}

Pixel LampsOnGround(const Model& model, const Tracer& tracer, Vector point, int turn) {
    const Color lamps = FromLamps(model, tracer, point, {0, 0, 1}, turn);
    // Light of strength 0.5 gives an opacity of 0.35, and beyond 1 it stays at 0.7. Dividing by
    // the strength keeps only the hue, and 0.001 avoids a division by 0 in the dark.
    const float strength = Brightest(lamps), opacity = 0.7f * std::min(strength, 1.f);
    return {lamps * (opacity / std::max(strength, 0.001f)), opacity};
}

Surface SurfaceAt(const Shape& shape, Vector point, Vector normal) {
    const Material* material = &shape.material;
    // Goes on after a match, so the last paint that holds the point wins.
    for (const Paint& paint : shape.paints) {
        if (!paint.solid.Holds(point)) continue;
        const Vector p = paint.solid.toLocal.Point(point);
        // Solids are centred on x but letters are measured from their left edge, hence half a
        // width is added. Between the strokes the material below stays.
        if (!paint.letters || paint.letters->Between(p.x + paint.solid.size.x / 2, p.z).opacity > 0.5f)
            material = &paint.material;
    }
    Color color = Patterned(*material, point, normal);
    if (material->finish == Finish::Pane) color = Mix(color, White, 0.35f * Streaks(point));
    return {color, material->finish};
}

Color Behind(float haze, Color color) {
    return Mix(color, Haze, haze);
}

Color ByDay(const Surface& surface, Vector normal, const Light& light) {
    const float facing = Ramp(-0.15f, 0.85f, Dot(normal, ToSun));
    // Open sky without sun reaches 0.63, and full sun fills that up to 1.
    float amount =
        Mix(0.14f, 0.63f, light.sky) + 0.37f * facing * light.sun + 0.08f * std::max(normal.y, 0.f);
    // These finishes move towards full light: for a soft one 0.2 becomes 0.6, so its shade is
    // weaker.
    if (surface.finish == Finish::Soft || surface.finish == Finish::Pane) amount = Mix(amount, 1.f, 0.5f);
    if (surface.finish == Finish::Glow) amount = Mix(amount, 1.f, 0.8f);

    // Shade is deeper in colour and a little violet, never grey.
    Color color =
        Mix(surface.color * Mix(surface.color, White, 0.62f) * ShadeTint, surface.color * SunTint, amount);
    // In shadow the highlights keep 0.3 of their strength instead of vanishing.
    const float shine = Dot(normal, Shiniest), open = Mix(0.3f, 1.f, light.sun);
    color = Mix(color, Color{1, 0.98f, 0.9f}, open * 0.2f * Ramp(0.88f, 1, shine));
    if (surface.finish == Finish::Leafy)
        color = color *
                Mix(Color{0.8f, 0.92f, 1.02f}, Color{1.26f, 1.13f, 0.92f}, facing * light.sun * light.sky);
    if (surface.finish == Finish::Gloss || surface.finish == Finish::Metal)
        color = Mix(color, White, open * 0.45f * Ramp(0.955f, 0.975f, shine));
    if (surface.finish == Finish::Metal)
        color = color * Mix(0.88f, 1.08f, Ramp(-0.3f, 0.5f, normal.y - normal.x + normal.z * 0.5f));
    // Leaves and metal multiply by more than 1, so the result may exceed white until here.
    return Min(color, White);
}

Pixel ByNight(const Surface& surface, Color byDay, const Light& light) {
    // Glow and panes shine by themselves, so they are opaque and ignore the lamps.
    if (surface.finish == Finish::Glow) return {Min(surface.color * Color{1.1f, 1, 0.8f}, White), 1};
    if (surface.finish == Finish::Pane) return {WindowLight, 1};
    // A strength of 0.2 gives an opacity of 0.46; with none the pixel is clear. The cap lets a
    // little of what lies below show through even under a bright lamp.
    const float strength = Brightest(light.lamps), opacity = std::min(strength * 2.3f, 0.95f);
    const Color tint = Mix(White, light.lamps * (1 / std::max(strength, 0.001f)), 0.7f) * 1.12f;
    return {Min(Mix(byDay, surface.color, 0.4f) * tint, White) * opacity, opacity};
}

Pixel GlassAt(const Shape& shape, Vector point) {
    // Streaks are both whiter and denser: 0.5 opaque against 0.3 between them.
    const float streak = Streaks(point), opacity = Mix(0.3f, 0.5f, streak);
    return {Mix(shape.material.color, White, 0.7f * streak) * opacity, opacity};
}

Color OutlineOf(Color color, float strength) {
    // Strength 0 gives a deep shade of the shape's own colour, 1 gives plain ink.
    return Mix(color * Mix(color, White, 0.4f) * 0.55f, Ink, strength);
}

}  // namespace painter
