#pragma once

#include <algorithm>
#include <cmath>
#include <numbers>

namespace painter {

constexpr float Pi = std::numbers::pi_v<float>;

/// A point or a direction in a model (x to the lower right, y to the lower left, z up), or a colour.
struct Vector {
    float x = 0, y = 0, z = 0;
};
using Color = Vector;  // red, green and blue from 0 to 1, as on the screen

constexpr Vector operator+(Vector a, Vector b) {
    return {a.x + b.x, a.y + b.y, a.z + b.z};
}
constexpr Vector operator-(Vector a, Vector b) {
    return {a.x - b.x, a.y - b.y, a.z - b.z};
}
constexpr Vector operator*(Vector a, Vector b) {
    return {a.x * b.x, a.y * b.y, a.z * b.z};
}
constexpr Vector operator*(Vector a, float b) {
    return {a.x * b, a.y * b, a.z * b};
}
constexpr float Dot(Vector a, Vector b) {
    return a.x * b.x + a.y * b.y + a.z * b.z;
}
constexpr Vector Cross(Vector a, Vector b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
constexpr Vector Min(Vector a, Vector b) {
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)};
}
constexpr Vector Max(Vector a, Vector b) {
    return {std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)};
}
inline float Length(Vector a) {
    return std::sqrt(Dot(a, a));
}
inline Vector Unit(Vector a) {
    return a * (1 / std::max(Length(a), 1e-12f));
}
constexpr Color White{1, 1, 1};

template <class T>
constexpr T Mix(T a, T b, float share) {
    return a + (b - a) * share;
}

/// 0 up to `from`, 1 from `to` on, and a soft step between them.
constexpr float Ramp(float from, float to, float value) {
    const float t = std::clamp((value - from) / (to - from), 0.f, 1.f);
    return t * t * (3 - 2 * t);
}

constexpr unsigned Hash(unsigned a, unsigned b) {
    unsigned h = (a ^ 0x9e3779b9u) * 0x85ebca6bu + b * 0xc2b2ae35u;
    h = (h ^ h >> 15) * 0x2c1b3c6du;
    return h ^ h >> 13;
}
constexpr float Chance(unsigned hash) {
    return float(hash >> 8 & 0xffff) / 65536;
}

/// Where something stands and how it is turned and stretched: its three axes and its origin.
struct Frame {
    Vector x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1}, origin{};

    Vector Direction(Vector v) const { return x * v.x + y * v.y + z * v.z; }
    Vector Point(Vector v) const { return Direction(v) + origin; }
    Frame operator*(const Frame& inner) const {
        return {Direction(inner.x), Direction(inner.y), Direction(inner.z), Point(inner.origin)};
    }
    Frame Inverse() const {
        const float scale = 1 / Dot(x, Cross(y, z));
        const Vector a = Cross(y, z) * scale, b = Cross(z, x) * scale, c = Cross(x, y) * scale;
        Frame inverse{{a.x, b.x, c.x}, {a.y, b.y, c.y}, {a.z, b.z, c.z}};
        inverse.origin = inverse.Direction(origin) * -1;
        return inverse;
    }

    /// Around the upright axis, as the word `turn` does: 90 degrees bring the front from +y to +x.
    static Frame Turned(float degrees) { return Turned({0, 0, -1}, degrees); }
    static Frame Moved(Vector by) { return {.origin = by}; }
    static Frame Scaled(Vector by) { return {{by.x, 0, 0}, {0, by.y, 0}, {0, 0, by.z}}; }
    static Frame Turned(Vector axis, float degrees) {
        const float c = std::cos(degrees * Pi / 180), s = std::sin(degrees * Pi / 180);
        const auto turn = [&](Vector v) {
            return v * c + Cross(axis, v) * s + axis * (Dot(axis, v) * (1 - c));
        };
        return {turn({1, 0, 0}), turn({0, 1, 0}), turn({0, 0, 1})};
    }
    /// Its z points along `up`, which has the length 1.
    static Frame Along(Vector up) {
        const Vector x = Unit(Cross(std::abs(up.y) < 0.9f ? Vector{0, 1, 0} : Vector{0, 0, 1}, up));
        return {x, Cross(up, x), up};
    }
};

/// A box along the axes that grows around points.
struct Bounds {
    Vector low{1e9f, 1e9f, 1e9f}, high{-1e9f, -1e9f, -1e9f};

    void Add(Vector p) { low = Min(low, p), high = Max(high, p); }
    bool Holds(Vector p) const {
        return p.x >= low.x && p.x <= high.x && p.y >= low.y && p.y <= high.y && p.z >= low.z &&
               p.z <= high.z;
    }
};

}  // namespace painter
