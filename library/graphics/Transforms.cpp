/*
 * Keeps the stack of transforms and the matrices worked out from it. A point passes first through
 * the pushed transforms, innermost first, then through what lies beneath them and last through the
 * base. Changes to the stack or the base end in UpdateFinalTransform, since drawing reads only its
 * stored results.
 */
#include "library/graphics/Graphics2D.h"

namespace vorel {

DrawingGuard Graphics2D::PushTransform(const Matrix3x3& matrix) {
    transforms.Save();
    transforms.value.outer = pushedTransform;
    // Must follow Save: with nothing saved, SetTransform would overwrite the base, which popping
    // does not bring back.
    SetTransform(matrix);
    return {*this, &Graphics2D::PopTransform};
}

void Graphics2D::PopTransform() {
    if (transforms.Restore()) UpdateFinalTransform();
}

void Graphics2D::SetTransform(const Matrix3x3& matrix) {
    (HasTransform() ? transforms.value.innermost : base) = matrix;
    UpdateFinalTransform();
}

const Matrix3x3& Graphics2D::GetTransform() const {
    return HasTransform() ? transforms.value.innermost : base;
}

bool Graphics2D::HasTransform() const {
    return !transforms.saved.empty();
}

DrawingGuard Graphics2D::PushLocalTransform(float& x, float& y) {
    if (!HasTransform()) return {};
    transforms.Save();
    const Matrix3x3 place = Matrix3x3::Translation(std::exchange(x, 0), std::exchange(y, 0));
    // What was pushed so far moves beneath, fixed at this place, and the pushed part starts again
    // as identity. The caller's x and y are now 0, so later transforms turn and scale about the
    // place.
    transforms.value = {
        .innermost = {}, .outer = {}, .beneath = pushedTransform * place * transforms.value.beneath};
    UpdateFinalTransform();
    return {*this, &Graphics2D::PopTransform};
}

void Graphics2D::UpdateFinalTransform() {
    pushedTransform = transforms.value.innermost * transforms.value.outer;
    outerTransform = transforms.value.beneath * base;
    finalTransform = pushedTransform * outerTransform;
}

Matrix3x3 Graphics2D::GetTransformAt(float& x, float& y) const {
    if (!HasTransform()) return finalTransform;
    // Makes pushed transforms act about the shape's own position. With a pushed scaling by 2 and
    // an identity base, a rectangle from 10 to 15 is drawn from 10 to 20; finalTransform would
    // give 20 to 30.
    const Matrix3x3 place = Matrix3x3::Translation(std::exchange(x, 0), std::exchange(y, 0));
    return pushedTransform * place * outerTransform;
}

const Matrix3x3& Graphics2D::GetFinalTransform() const {
    return finalTransform;
}

FloatVector2 Graphics2D::TransformPoint(float x, float y) const {
    return finalTransform.TransformPoint(x, y);
}

FloatRect Graphics2D::TransformRect(float x, float y, float width, float height) const {
    return finalTransform.TransformRect(x, y, width, height);
}

}  // namespace vorel
