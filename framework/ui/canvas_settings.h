// Where a screen's own canvas lies among the others.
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
    // In place of the named layer.
    bool AutoSetTopLayer = false;
    std::string SortingLayerName = "Default";
    int SortingOrder = 0;
    // In Manual mode.
    int PlaneDistance = 0;

    // A canvas that has a camera keeps it.
    void InjectSettings(stage::Canvas& canvas);
    void Copy(const stage::Canvas& canvas);

    STAGE_DESCRIBE(CanvasSettings, (), PlaneDistanceMode, RenderMode, AutoSetTopLayer, SortingLayerName, SortingOrder,
        PlaneDistance)
    BOOST_DESCRIBE_NESTED_ENUM(PlaneDistanceModes, Automatic, Manual)
};

// Gives its canvas these settings when it wakes, and again when another scene with another camera was loaded.
class CanvasExtension final : public BaseEngineBehaviour {
public:
    CanvasSettings& Settings() { return _settings; }
    // Applies them.
    void Init();

    void OnWake() override;

private:
    // The one on the same object, unless another one is named.
    stage::Ref<stage::Canvas> _canvas;
    CanvasSettings _settings;
    bool _initializeAutomatically = true;
    stage::Subscription _sceneLoaded;

    STAGE_DESCRIBE(CanvasExtension, (BaseEngineBehaviour), _canvas, _settings, _initializeAutomatically)
};

}  // namespace Foundation
