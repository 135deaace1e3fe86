// Settings for a screen's own canvas, such as its layer and its sorting order.
#pragma once

#include <string>

#include "framework/core/base_engine_behaviour.h"
#include "stage/core/event.h"
#include "stage/screen/canvas.h"

namespace Foundation {

struct CanvasSettings {
    enum class PlaneDistanceModes { Automatic, Manual };

    PlaneDistanceModes PlaneDistanceMode = PlaneDistanceModes::Automatic;
    stage::RenderMode RenderMode = stage::RenderMode::ScreenCamera;
    // Uses the topmost layer and ignores `SortingLayerName`.
    bool AutoSetTopLayer = false;
    std::string SortingLayerName = "Default";
    int SortingOrder = 0;
    // The distance from the camera. Used only in the mode `Manual`.
    int PlaneDistance = 0;

    // Applies the settings to a canvas. A canvas that already has a camera keeps it.
    void InjectSettings(stage::Canvas& canvas);
    void Copy(const stage::Canvas& canvas);

    STAGE_DESCRIBE(CanvasSettings, (), PlaneDistanceMode, RenderMode, AutoSetTopLayer, SortingLayerName, SortingOrder,
        PlaneDistance)
    BOOST_DESCRIBE_NESTED_ENUM(PlaneDistanceModes, Automatic, Manual)
};

// Applies these settings to its canvas when it wakes up, unless `_initializeAutomatically` is false. Applies them again
// when another scene, with another camera, has been loaded.
class CanvasExtension final : public BaseEngineBehaviour {
public:
    CanvasSettings& Settings() { return _settings; }
    // Applies the settings.
    void Init();

    void OnWake() override;

private:
    // The canvas on the same object, unless the template names another one.
    stage::Ref<stage::Canvas> _canvas;
    CanvasSettings _settings;
    bool _initializeAutomatically = true;
    stage::Subscription _sceneLoaded;

    STAGE_DESCRIBE(CanvasExtension, (BaseEngineBehaviour), _canvas, _settings, _initializeAutomatically)
};

}  // namespace Foundation
