/*
 * Applies stored settings to a canvas, on waking if so configured and again whenever the scene
 * reports that loading is complete. The canvas is looked up or added on first use and then kept.
 */
#include "framework/ui/canvas_settings.h"

#include "stage/core/stage.h"
#include "stage/scene/scene.h"

namespace Foundation {

STAGE_REGISTER(CanvasExtension);

void CanvasSettings::InjectSettings(stage::Canvas& canvas) {
    stage::Camera& camera = stage::Camera::Main();
    canvas.SetRenderMode(RenderMode);
    // A camera that the canvas already has is kept.
    if (!canvas.GetCamera()) canvas.SetCamera(&camera);
    canvas.SetSortingOrder(SortingOrder);
    // Overwrites the stored name with the last sorting layer. An empty name leaves the canvas's
    // layer as it is.
    if (AutoSetTopLayer) SortingLayerName = stage::SortingLayers().back();
    if (!SortingLayerName.empty()) canvas.SetSortingLayer(SortingLayerName);
    // One unit from the near plane towards the far plane. With planes at 0.3 and 1000 this is 1.3,
    // which the cast below cuts to 1.
    const float beforeCamera = camera.NearPlane() + (camera.NearPlane() <= camera.FarPlane() ? 1.0f : -1.0f);
    canvas.SetPlaneDistance(
        PlaneDistanceMode == PlaneDistanceModes::Manual ? PlaneDistance : static_cast<int>(beforeCamera));
}

// Takes over only these three values; the modes and the camera stay as they were.
void CanvasSettings::Copy(const stage::Canvas& canvas) {
    SortingOrder = canvas.SortingOrder();
    SortingLayerName = canvas.SortingLayer();
    PlaneDistance = canvas.PlaneDistance();
}

void CanvasExtension::OnWake() {
    _sceneLoaded = stage::Get<stage::Scene>().OnLoadingCompleted.Subscribe([this] { Init(); });
    if (_initializeAutomatically) Init();
}

void CanvasExtension::Init() {
    if (!_canvas) _canvas = &GetObject().FindOrAdd<stage::Canvas>();
    _settings.InjectSettings(*_canvas);
}

}  // namespace Foundation
