/*
 * Builds, combines and inverts transforms. A matrix holds its three axes as columns, already
 * scaled, plus an origin, and all functions here rely on that layout.
 */
#include "stage/core/geometry.h"

#include <numbers>

namespace stage {

namespace {

Vector3 Cross(Vector3 a, Vector3 b) { return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x}; }
float Dot(Vector3 a, Vector3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }

}  // namespace

Matrix Matrix::Place(Vector3 position, Vector3 degrees, Vector3 scale) {
    Matrix result;
    if (degrees.x == 0 && degrees.y == 0) {
        const float angle = degrees.z * std::numbers::pi_v<float> / 180;
        // An angle of 0 gives exactly 1 and 0, so unrotated axes pick up no rounding error.
        const float c = degrees.z == 0 ? 1 : std::cos(angle), s = degrees.z == 0 ? 0 : std::sin(angle);
        result.x = Vector3{c, s, 0} * scale.x;
        result.y = Vector3{-s, c, 0} * scale.y;
        result.z = Vector3{0, 0, scale.z};
    } else {
        const Vector3 radians = degrees * (std::numbers::pi_v<float> / 180);
        const float cx = std::cos(radians.x), sx = std::sin(radians.x);
        const float cy = std::cos(radians.y), sy = std::sin(radians.y);
        const float cz = std::cos(radians.z), sz = std::sin(radians.z);
        // The columns of the rotation about z, then x, then y. With degrees {0, 90, 0}, the x axis
        // becomes (0, 0, -1).
        result.x = Vector3{cy * cz + sy * sx * sz, cx * sz, -sy * cz + cy * sx * sz} * scale.x;
        result.y = Vector3{-cy * sz + sy * sx * cz, cx * cz, sy * sz + cy * sx * cz} * scale.y;
        result.z = Vector3{sy * cx, -sx, cy * cx} * scale.z;
    }
    result.origin = position;
    return result;
}

Matrix Matrix::operator*(const Matrix& inner) const {
    const auto turn = [this](Vector3 v) { return x * v.x + y * v.y + z * v.z; };
    // The product applies inner first. Axes are directions and are only turned, while inner's
    // origin is a point and is moved too.
    return {turn(inner.x), turn(inner.y), turn(inner.z), turn(inner.origin) + origin};
}

Matrix Matrix::Inverse() const {
    const float determinant = Dot(x, Cross(y, z));
    Vector3 rowX, rowY, rowZ;
    if (std::abs(determinant) > 1e-20f) {
        // Each row is perpendicular to the two other axes, and its dot product with its own axis
        // is 1.
        rowX = Cross(y, z) * (1 / determinant);
        rowY = Cross(z, x) * (1 / determinant);
        rowZ = Cross(x, y) * (1 / determinant);
    } else {
        // At least one axis has length 0: invert only the others.
        const auto row = [](Vector3 axis) {
            // An axis (2, 0, 0) has squared length 4 and gives (0.5, 0, 0). This relies on
            // perpendicular axes, as Place makes them.
            const float length = axis.SquaredLength();
            return length > 1e-20f ? axis * (1 / length) : Vector3{};
        };
        rowX = row(x), rowY = row(y), rowZ = row(z);
    }
    Matrix result;
    result.x = {rowX.x, rowY.x, rowZ.x};
    result.y = {rowX.y, rowY.y, rowZ.y};
    result.z = {rowX.z, rowY.z, rowZ.z};
    // Maps the old origin back to 0: with scale 2 and origin 6, this is -3, and 6 * 0.5 - 3 = 0.
    result.origin = Vector3{Dot(rowX, origin), Dot(rowY, origin), Dot(rowZ, origin)} * -1.0f;
    return result;
}

}  // namespace stage
