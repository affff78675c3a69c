/*
 * Changes the transforms of a drawing context and keeps two products of them ready. Each method
 * that changes the stack or `base` calls UpdateFinalTransform afterwards; without it, drawing
 * would go on with the old matrices. The methods that push or insert return a guard bound to
 * PopTransform.
 */
#include "library/graphics/drawing/Graphics2D.h"

namespace vorel {

DrawingGuard Graphics2D::PushTransform(const Matrix3x3& matrix) {
    transforms.Push(matrix);
    UpdateFinalTransform();
    return {*this, &Graphics2D::PopTransform};
}

DrawingGuard Graphics2D::InsertTransform(int32_t level, const Matrix3x3& matrix) {
    transforms.Insert(level, matrix);
    UpdateFinalTransform();
    return {*this, &Graphics2D::PopTransform};
}

DrawingGuard Graphics2D::PushLocalTransform(float& x, float& y) {
    // Here x and y keep their values, and the empty guard has nothing to take back.
    if (!HasTransform()) return {};
    // The place now holds the position, so the caller's x and y become 0; else it would count
    // twice.
    transforms.PushPlace(std::exchange(x, 0), std::exchange(y, 0));
    UpdateFinalTransform();
    return {*this, &Graphics2D::PopTransform};
}

void Graphics2D::PopTransform() {
    transforms.Pop();
    UpdateFinalTransform();
}

void Graphics2D::RemoveTransform(int32_t level) {
    transforms.Remove(level);
    UpdateFinalTransform();
}

void Graphics2D::ClearTransforms() {
    transforms.RemoveAll();
    UpdateFinalTransform();
}

void Graphics2D::SetTransform(const Matrix3x3& matrix) {
    // Places don't count as transforms: with nothing but places on the stack, `base` is what
    // changes.
    if (transforms.Count() > 0)
        transforms.Set(transforms.Count() - 1, matrix);
    else
        base = matrix;
    UpdateFinalTransform();
}

Matrix3x3 Graphics2D::GetTransform() const {
    return transforms.Count() > 0 ? transforms.Get(transforms.Count() - 1) : base;
}

Matrix3x3 Graphics2D::GetStackTransform() const {
    return transforms.GetProducts().inner * transforms.GetProducts().outer;
}

void Graphics2D::UpdateFinalTransform() {
    outerTransform = transforms.GetProducts().outer * base;
    finalTransform = transforms.GetProducts().inner * outerTransform;
}

Matrix3x3 Graphics2D::GetTransformAt(float& x, float& y) const {
    if (!HasTransform()) return finalTransform;
    // What is drawn is scaled and turned around its own place. With only a scale of 2 pushed, a
    // shape at x = 10 that is 5 wide covers 10 to 20; through `finalTransform` it would cover 20
    // to 30.
    const Matrix3x3 place = Matrix3x3::Translation(std::exchange(x, 0), std::exchange(y, 0));
    return transforms.GetProducts().inner * place * outerTransform;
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
