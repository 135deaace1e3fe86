// The developers' panel. To open it, draw two circles on the screen without lifting the finger.
//
// A page is a template with a SubView, which has its own controller.
// assets/config/development/DebugPanelUIConfig.json lists all pages.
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
    // The text on the page's tab.
    std::string _screenName;
    std::string _debugScreenPrefab;
    STAGE_DESCRIBE(DebugScreenItem, (), _screenName, _debugScreenPrefab)
};

// Contains only the names of the templates. The panel loads the templates when it opens, so that they don't slow down
// the start of the game.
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

    // Shows the drawer at the left edge of the screen when the panel is opened for the first time. From then on, the
    // handle of the drawer stays visible.
    void ShowDrawer();

    std::shared_ptr<DebugPanelController> _debugPanelController;
    std::shared_ptr<DebugDrawerController> _drawer;
    stage::Ref<CircleDetector> _circleDetector;
};

}  // namespace Engine
