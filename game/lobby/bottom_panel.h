// The bar along the bottom: categories of places to go. An open one covers the others with what it holds.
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

    // Pressed, and ready to be shown.
    stage::Event<ICategoryButtonController&> OnClick;

    virtual void Show(stage::RectTransform& panel) = 0;
    virtual void Hide() = 0;
    virtual std::string CategoryKey() const = 0;
    // Of the items that it shows.
    virtual int Count() const = 0;
};

// A button for an event, such as a saga. It decides by itself whether it is there.
class IEventButtonController {
public:
    virtual ~IEventButtonController() = default;
    // One that stands there already, or a copy of it under `parent`.
    virtual void Init(ViewBase& view) = 0;
    virtual void Initialize(const ViewBase& original, stage::RectTransform& parent) = 0;
};

class LobbyBottomPanelController : public BaseViewController<LobbyBottomPanelView> {
    std::string DefaultAssetName() const override { return "LobbyBottomBarView"; }

protected:
    void OnViewLoaded() override;

private:
    void Open(ICategoryButtonController& category);
    void Close();

    // The open one.
    ICategoryButtonController* _currentCategory = nullptr;
    // Its content stands in the middle of the bar, however wide that is.
    stage::Subscription _sizes;
};

// With places for events in the bar itself.
class LobbyBottomPanelV2Controller final : public LobbyBottomPanelController {
    std::string DefaultAssetName() const override { return "LobbyBottomBarV2View"; }
    void OnViewLoaded() override;
};

}  // namespace Engine
