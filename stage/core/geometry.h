// Small value types for positions, rectangles and colours. y points up, and angles are in degrees.
#pragma once

#include <algorithm>
#include <cmath>

namespace stage {

struct Vector2 {
    float x = 0, y = 0;

    friend Vector2 operator+(Vector2 a, Vector2 b) { return {a.x + b.x, a.y + b.y}; }
    friend Vector2 operator-(Vector2 a, Vector2 b) { return {a.x - b.x, a.y - b.y}; }
    friend Vector2 operator*(Vector2 a, Vector2 b) { return {a.x * b.x, a.y * b.y}; }
    friend Vector2 operator*(Vector2 a, float factor) { return {a.x * factor, a.y * factor}; }
    friend Vector2 operator-(Vector2 a) { return {-a.x, -a.y}; }
    Vector2& operator+=(Vector2 other) { return *this = *this + other; }
    bool operator==(const Vector2&) const = default;
    float SquaredLength() const { return x * x + y * y; }
    float Length() const { return std::sqrt(SquaredLength()); }
};

struct Vector3 {
    float x = 0, y = 0, z = 0;

    constexpr Vector3() = default;
    constexpr Vector3(float x, float y, float z = 0) : x(x), y(y), z(z) {}
    constexpr Vector3(Vector2 v, float z = 0) : x(v.x), y(v.y), z(z) {}

    Vector2 XY() const { return {x, y}; }
    friend Vector3 operator+(Vector3 a, Vector3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
    friend Vector3 operator-(Vector3 a, Vector3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
    friend Vector3 operator*(Vector3 a, Vector3 b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }
    friend Vector3 operator*(Vector3 a, float factor) { return {a.x * factor, a.y * factor, a.z * factor}; }
    Vector3& operator+=(Vector3 other) { return *this = *this + other; }
    bool operator==(const Vector3&) const = default;
    float SquaredLength() const { return x * x + y * y + z * z; }
    float Length() const { return std::sqrt(SquaredLength()); }
};

struct Color {
    float r = 1, g = 1, b = 1, a = 1;

    Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
    friend Color operator*(Color x, Color y) { return {x.r * y.r, x.g * y.g, x.b * y.b, x.a * y.a}; }
    bool operator==(const Color&) const = default;
};

// A rectangle: its lower left corner, and its size.
struct Rect {
    float x = 0, y = 0, width = 0, height = 0;

    static Rect FromCorners(Vector2 min, Vector2 max) { return {min.x, min.y, max.x - min.x, max.y - min.y}; }
    // The smallest rectangle that contains all points.
    template <class Points>
    static Rect Around(const Points& points) {
        Vector2 min{INFINITY, INFINITY}, max{-INFINITY, -INFINITY};
        for (const auto& point : points) {
            min = {std::min(min.x, point.x), std::min(min.y, point.y)};
            max = {std::max(max.x, point.x), std::max(max.y, point.y)};
        }
        return FromCorners(min, max);
    }
    Vector2 Min() const { return {x, y}; }
    Vector2 Max() const { return {x + width, y + height}; }
    Vector2 Size() const { return {width, height}; }
    Vector2 Center() const { return {x + width / 2, y + height / 2}; }
    bool Contains(Vector2 p) const { return p.x >= x && p.y >= y && p.x < x + width && p.y < y + height; }
    bool operator==(const Rect&) const = default;
};

inline bool Touches(const Rect& a, const Rect& b) {
    return a.x < b.Max().x && b.x < a.Max().x && a.y < b.Max().y && b.y < a.Max().y;
}
// The area that both rectangles contain. If they don't overlap, its width or height is 0.
inline Rect Overlap(const Rect& a, const Rect& b) {
    const Vector2 min{std::max(a.x, b.x), std::max(a.y, b.y)};
    return Rect::FromCorners(
        min, {std::max(min.x, std::min(a.Max().x, b.Max().x)), std::max(min.y, std::min(a.Max().y, b.Max().y))});
}
// The smallest rectangle that contains both.
inline Rect Around(const Rect& a, const Rect& b) {
    return Rect::FromCorners(
        {std::min(a.x, b.x), std::min(a.y, b.y)}, {std::max(a.Max().x, b.Max().x), std::max(a.Max().y, b.Max().y)});
}

inline float Lerp(float a, float b, float t) { return a + (b - a) * t; }
inline Vector2 Lerp(Vector2 a, Vector2 b, Vector2 t) { return {Lerp(a.x, b.x, t.x), Lerp(a.y, b.y, t.y)}; }

// Position, rotation and scale in space. The camera looks along z, so rotating a picture about y makes it narrower,
// like a playing card that is turned over.
struct Matrix {
    Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1}, origin;

    // Makes a matrix that scales, then rotates about z, x and y, then moves.
    static Matrix Place(Vector3 position, Vector3 degrees, Vector3 scale);
    Vector3 operator*(Vector3 point) const { return x * point.x + y * point.y + z * point.z + origin; }
    Matrix operator*(const Matrix& inner) const;
    // Returns the matrix that undoes this one. An axis with scale 0 keeps scale 0, instead of becoming infinite.
    Matrix Inverse() const;
};

}  // namespace stage
