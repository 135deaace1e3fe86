// What the player looks at: a window, or the same picture without one. And how its pixels lie in the world.
#pragma once

#include "stage/core/event.h"
#include "stage/core/geometry.h"
#include "stage/scene/component.h"

namespace stage {

class Camera;
class Stage;

// Sizes in pixels; places measured from the lower left corner.
class Surface {
public:
    explicit Surface(Stage& stage);

    // Canvases have their new size by the time this is raised.
    Event<> OnResized;

    int Width() const { return _width; }
    int Height() const { return _height; }
    bool IsUpright() const { return _width < _height; }
    Vector2 Size() const { return {static_cast<float>(_width), static_cast<float>(_height)}; }
    // Where nothing covers the picture: no notch, no round corner.
    Rect SafeArea() const;

    // The window reports its size here; without one, whoever wants another.
    void Resize(int width, int height);
    // Insets in pixels. They stay when the size changes.
    void SetNotches(float left, float right, float top, float bottom);

private:
    friend class Camera;

    Ref<Camera> _camera;
    int _width, _height;
    float _left = 0, _right = 0, _top = 0, _bottom = 0;
};

// Looks straight at the scene, without perspective. The middle of the screen is the world's (0,0).
class Camera final : public Component {
public:
    // There is always one; it survives scene loads.
    static Camera& Main();

    static constexpr float HalfHeight = 5;

    float NearPlane() const { return _nearPlane; }
    float FarPlane() const { return _farPlane; }

    // At depth 0.
    static Vector3 ScreenToWorld(Vector2 pixels);
    static Vector2 WorldToScreen(Vector3 world);
    static float PixelsPerUnit();

private:
    float _nearPlane = 0.3f;
    float _farPlane = 1000;

    STAGE_DESCRIBE(Camera, (Component), _nearPlane, _farPlane)
};

}  // namespace stage
