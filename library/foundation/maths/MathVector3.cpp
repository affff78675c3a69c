/*
 * Adds the cross product, scaling to length 1, and storage as three big-endian floats in the order
 * x, y, z.
 */
#include "library/foundation/maths/MathVector3.h"

#include "library/foundation/maths/DegreeMath.h"
#include "library/foundation/streams/BigEndian.h"
#include "library/foundation/values/Error.h"

namespace vorel {

MathVector3& MathVector3::SetCross(const MathVector3& a, const MathVector3& b) {
    return Set(a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x);
}

void MathVector3::Normalize() {
    if (*this == MathVector3()) throw Error("vector: (0, 0, 0) has no direction");
    const float length = DegreeMath::Sqrt(Dot(*this));
    // The components may be so small that their squares vanish in a float: 1e-30 squared is 1e-60,
    // which becomes 0.
    if (length != 0) *this = DividedBy(*this, length);
}

void MathVector3::Write(OutputStream& output) const {
    for (const float component : {x, y, z}) WriteBigEndian<float>(output, component);
}

void MathVector3::Read(InputStream& input) {
    for (float* const component : {&x, &y, &z}) *component = ReadBigEndian<float>(input);
}

}  // namespace vorel
