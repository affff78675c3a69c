#pragma once

namespace vorel {

class InputStream;
class OutputStream;

/// A point or direction in space, changed in place.
struct MathVector3 {
    float x = 0;
    float y = 0;
    float z = 0;

    MathVector3& Set(float newX, float newY, float newZ) { return *this = {newX, newY, newZ}; }
    MathVector3& AddValues(float dx, float dy, float dz) { return Set(x + dx, y + dy, z + dz); }
    MathVector3& AddVector(const MathVector3& other) { return AddValues(other.x, other.y, other.z); }

    float Dot(const MathVector3& other) const { return y * other.y + x * other.x + z * other.z; }
    MathVector3& SetCross(const MathVector3& a, const MathVector3& b);
    /// Raises an error for (0, 0, 0). A vector whose length is too small for a float stays as it is.
    void Normalize();

    static MathVector3 Plus(const MathVector3& a, const MathVector3& b) {
        return {a.x + b.x, a.y + b.y, a.z + b.z};
    }
    static MathVector3 Minus(const MathVector3& a, const MathVector3& b) {
        return {a.x - b.x, a.y - b.y, a.z - b.z};
    }
    static MathVector3 Times(const MathVector3& a, float factor) {
        return {a.x * factor, a.y * factor, a.z * factor};
    }
    static MathVector3 DividedBy(const MathVector3& a, float divisor) {
        return {a.x / divisor, a.y / divisor, a.z / divisor};
    }

    void Write(OutputStream& output) const;
    void Read(InputStream& input);

    friend bool operator==(const MathVector3&, const MathVector3&) = default;
};

}  // namespace vorel
