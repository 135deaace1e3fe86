// The bar along the bottom of the lobby, with categories of places to go. The content of an open category covers the
// category buttons.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"

namespace Engine {

class LobbyBottomPanelView;

class ICategoryButtonController {
public:
    virtual ~ICategoryButtonController() = default;

    // Raised when the button has been pressed and the category's content is ready to be shown.
    stage::Event<ICategoryButtonController&> OnClick;

    virtual void Show(stage::RectTransform& panel) = 0;
    virtual void Hide() = 0;
    virtual std::string CategoryKey() const = 0;
    // How many items the category shows.
    virtual int Count() const = 0;
};

// A button for an event, such as a saga. Each button decides for itself whether it is visible.
class IEventButtonController {
public:
    virtual ~IEventButtonController() = default;
    // Init uses a button that is already part of the template. Initialize adds a copy of `original` to `parent`.
    virtual void Init(ViewBase& view) = 0;
    virtual void Initialize(const ViewBase& original, stage::RectTransform& parent) = 0;
};

class LobbyBottomPanelController : public BaseViewController<LobbyBottomPanelView> {
    std::string DefaultAssetName() const override { return "LobbyBottomBarView"; }

protected:
    void OnViewLoaded() override;

private:
    void Open(ICategoryButtonController& category);
    void FitStrip();
    void Close();

    // Null while all categories are closed.
    ICategoryButtonController* _currentCategory = nullptr;
    // Keeps the open category's content in the middle when the window's size changes.
    stage::Subscription _sizes;
};

// The second version of the bar. It has buttons for events in the bar itself, not only in a category.
class LobbyBottomPanelV2Controller final : public LobbyBottomPanelController {
    std::string DefaultAssetName() const override { return "LobbyBottomBarV2View"; }
    void OnViewLoaded() override;
};

}  // namespace Engine
