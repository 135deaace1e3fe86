// The screen, with or without a window, and the camera, which maps its pixels to the world.
#pragma once

#include "stage/core/event.h"
#include "stage/core/geometry.h"
#include "stage/scene/component.h"

namespace stage {

class Camera;
class Stage;

// The size of the screen, and the parts of it that are covered. Sizes are in pixels, and positions start from the lower
// left corner.
class Surface {
public:
    explicit Surface(Stage& stage);

    // Raised when the size of the screen or of its notches has changed. Canvases already have their new size.
    Event<> OnResized;

    int Width() const { return _width; }
    int Height() const { return _height; }
    bool IsUpright() const { return _width < _height; }
    Vector2 Size() const { return {static_cast<float>(_width), static_cast<float>(_height)}; }
    // The area that isn't covered by a notch or a round corner.
    Rect SafeArea() const;

    // Called by the window when its size changes. Without a window, any code may call it.
    void Resize(int width, int height);
    // Sets how much is covered at each edge, in pixels. This stays the same when the size changes.
    void SetNotches(float left, float right, float top, float bottom);

private:
    friend class Camera;

    Ref<Camera> _camera;
    int _width, _height;
    float _left = 0, _right = 0, _top = 0, _bottom = 0;
};

// The camera. It looks straight at the scene, without perspective. The middle of the screen is (0, 0) in the world.
class Camera final : public Component {
public:
    // Returns the camera. If there is none, creates one, which isn't destroyed when a new scene is loaded.
    static Camera& Main();

    static constexpr float HalfHeight = 5;

    float NearPlane() const { return _nearPlane; }
    float FarPlane() const { return _farPlane; }

    // Returns the point at depth 0.
    static Vector3 ScreenToWorld(Vector2 pixels);
    static Vector2 WorldToScreen(Vector3 world);
    static float PixelsPerUnit();

private:
    float _nearPlane = 0.3f;
    float _farPlane = 1000;

    STAGE_DESCRIBE(Camera, (Component), _nearPlane, _farPlane)
};

}  // namespace stage
