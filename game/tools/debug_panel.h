// The developers' panel while it is open: a row of tabs, and below it the page of the selected tab.
#pragma once

#include <vector>

#include "framework/ui/view_controller.h"
#include "game/tools/debug_panel_service.h"
#include "stage/core/geometry.h"
#include "stage/widgets/button.h"

namespace Engine {

class DebugPanelView final : public BaseView<const DebugPanelUIConfig> {
public:
    stage::Ref<stage::Object> _container;
    // The button from which the tabs are copied.
    stage::Ref<stage::Button> _buttonTemplate;
    stage::Ref<stage::Button> _closeButton;
    // The parent of the pages.
    stage::Ref<stage::Object> _screenContainer;
    stage::Color _selectedTextColor{1, 1, 1, 1}, _normalTextColor{1, 1, 1, 1};
    STAGE_DESCRIBE(DebugPanelView, (BaseView<const DebugPanelUIConfig>), _container, _buttonTemplate, _closeButton,
        _screenContainer, _selectedTextColor, _normalTextColor)
};

class DebugPanelController final : public BaseViewController<DebugPanelView, const DebugPanelUIConfig> {
    void OnViewLoaded() override;
    void AddTab(const std::string& name);
    void OnItemSelected(int index);
    // Shows a tab as the selected one, or as one that can be selected.
    void ShowTab(int index, bool isSelected);

    std::vector<stage::Ref<stage::Button>> _buttons;
    int _prevSelectedItemIdx = -1;
};

}  // namespace Engine
