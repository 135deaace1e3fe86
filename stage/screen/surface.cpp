/*
 * Keeps the size of the screen in pixels and converts between these pixels and world units. The
 * camera asks the surface for its size on each conversion, so a resize takes effect at once. Only
 * the height sets the scale: a wider screen shows more of the world.
 */
#include "stage/screen/surface.h"

#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/screen/canvas.h"

namespace stage {

STAGE_REGISTER(Camera);

Surface::Surface(Stage& stage)
    : _width(std::max(1, stage.Options().width)), _height(std::max(1, stage.Options().height)) {}

Rect Surface::SafeArea() const {
    const Vector2 size = Size();
    return {_left, _bottom, std::max(0.0f, size.x - _left - _right), std::max(0.0f, size.y - _top - _bottom)};
}

void Surface::Resize(int width, int height) {
    width = std::max(1, width);
    height = std::max(1, height);
    if (width == _width && height == _height) return;
    _width = width;
    _height = height;
    for (Canvas* canvas : Get<Scene>().Root().FindAllInChildren<Canvas>()) canvas->Fit();
    OnResized.Raise();
}

void Surface::SetNotches(float left, float right, float top, float bottom) {
    _left = left;
    _right = right;
    _top = top;
    _bottom = bottom;
    OnResized.Raise();
}

Camera& Camera::Main() {
    // The surface remembers the camera, so the scene is searched only while this reference is
    // empty.
    Ref<Camera>& main = Get<Surface>()._camera;
    if (!main) main = Get<Scene>().Root().FindInChildren<Camera>();
    if (!main) {
        Object& object = Object::Create("Camera", nullptr, Object::Shape::Plain);
        object.SetPersistent(true);
        main = &object.Add<Camera>();
    }
    return *main;
}

// The screen is always 10 units high: at a height of 1080 pixels, a unit takes up 108.
float Camera::PixelsPerUnit() { return static_cast<float>(Get<Surface>().Height()) / (2 * HalfHeight); }

Vector3 Camera::ScreenToWorld(Vector2 pixels) {
    return (pixels - Get<Surface>().Size() * 0.5f) * (1 / PixelsPerUnit());
}

Vector2 Camera::WorldToScreen(Vector3 world) { return world.XY() * PixelsPerUnit() + Get<Surface>().Size() * 0.5f; }

}  // namespace stage
