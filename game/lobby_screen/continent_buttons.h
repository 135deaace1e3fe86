// Buttons that take the lobby to another continent. The button of the current continent is highlighted.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "stage/widgets/button.h"

namespace Engine {

class BaseContinentButtonView : public BaseView<> {
public:
    int ContinentId() const { return _continentId; }
    // Whether the icon of the world tour shows this continent when the player has reached it.
    bool ShowProgress() const { return _showProgress; }
    void Init(std::function<void()> onClick);
    void Select() { In(); }
    void Deselect() { Out(); }

private:
    stage::Ref<stage::Button> _button;
    int _continentId = 0;
    bool _showProgress = false;
    stage::Subscription _presses;

    STAGE_DESCRIBE(BaseContinentButtonView, (BaseView<>), _button, _continentId, _showProgress)
};

class ContinentButtonController final : public BaseViewController<BaseContinentButtonView> {
public:
    ContinentButtonController() { AutoViewTransition = false; }

private:
    void OnViewLoaded() override;
};

// A group of continent buttons. At most one of them is highlighted.
class ContinentHighlight {
public:
    void Set(std::vector<std::shared_ptr<ContinentButtonController>> buttons, int continentId);
    // Returns false, and changes nothing, if the continent has no button in this group.
    bool MoveTo(int continentId);
    void Clear() { _buttons.clear(), _current.reset(); }
    const std::vector<std::shared_ptr<ContinentButtonController>>& Buttons() const { return _buttons; }

private:
    std::vector<std::shared_ptr<ContinentButtonController>> _buttons;
    std::shared_ptr<ContinentButtonController> _current;
};

struct ContinentBtnGroupData {
    stage::Ref<stage::RectTransform> ContentContainer;
    // In display order.
    std::vector<int> ContinentIds;
};

// Loads the continent buttons of a category once, and copies them each time the category opens.
class ContinentButtonGroupController final : public BaseController<ContinentBtnGroupData> {
public:
    stage::Event<> OnContinentsLoaded;

    void LoadContinents();
    bool IsLoading() const { return _isLoading; }
    int ContinentCount() const { return static_cast<int>(_continentPrefabs.size()); }
    void CreateButtons();
    void Release();

private:
    void OnInitialize(ResultCallback operationComplete) override {
        if (operationComplete) operationComplete({});
    }
    void OnContinentUpdated();

    // By continent ID.
    std::map<int, stage::Ref<BaseContinentButtonView>> _continentPrefabs;
    ContinentHighlight _highlight;
    bool _isLoading = false;
};

}  // namespace Engine
