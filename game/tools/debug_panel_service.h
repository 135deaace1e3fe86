// The panel of those who build the game. Two circles on the screen open it, drawn without lifting the finger.
//
// A page is a template with a sub view, which brings its own controller; config/development/DebugPanelUIConfig.json
// lists them.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/core/base_service.h"

namespace Engine {

class CircleDetector;
class DebugDrawerController;
class DebugPanelController;

class DebugPanelConfig final : public BaseServiceConfig {
    STAGE_DESCRIBE(DebugPanelConfig, (BaseServiceConfig))
};

struct DebugScreenItem {
    // On its tab.
    std::string _screenName;
    std::string _debugScreenPrefab;
    STAGE_DESCRIBE(DebugScreenItem, (), _screenName, _debugScreenPrefab)
};

// Names of templates: they are read when the panel opens, so that a start costs nothing.
class DebugPanelUIConfig final : public BaseServiceConfig {
public:
    std::string DebugPanelPrefab;
    std::vector<DebugScreenItem> _debugScreens;
    STAGE_DESCRIBE(DebugPanelUIConfig, (BaseServiceConfig), DebugPanelPrefab, _debugScreens)
};

class DebugPanelService final : public BaseService<DebugPanelConfig> {
public:
    void ShowDebugScreen();
    void CloseDebugScreen();

private:
    void Initialize() override;
    void OnDispose() override;
    bool IsOpen() const;

    // The drawer at the left edge comes with the first panel, so that nobody plays with its handle in the picture.
    void ShowDrawer();

    std::shared_ptr<DebugPanelController> _debugPanelController;
    std::shared_ptr<DebugDrawerController> _drawer;
    stage::Ref<CircleDetector> _circleDetector;
};

}  // namespace Engine
