// Tabs. The view has one sub-view for each tab. The sub-view shows the tab's content, and refers to the tab's button.
//
//     class InboxController final : public BaseTabViewController<InboxView> {};      // InboxView is a plain BaseView
//
// For a popup with tabs, name the base class as well: BaseTabViewController<AlbumView, Album,
// BasePopupController<AlbumView, Album>>. In the template, the content of a tab has the component "TabView", or a class
// of its own if it needs logic:
//
//     class GiftsTab final : public BaseTabController<GiftsTabView> { … };
//     REGISTER_SCREEN(GiftsTabView, GiftsTab);
//
// There is a complete popup with tabs in tests/framework/showroom_friends.cpp.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "framework/ui/view.h"
#include "framework/ui/view_controller.h"
#include "stage/screen/text.h"
#include "stage/widgets/button.h"

namespace Foundation {

class BaseTabButtonView : public BaseView<> {
public:
    stage::Event<>& OnClick() { return _button->OnClick; }
    // Override this to show whether the tab is selected.
    virtual void ChangeSelectionState(bool) {}
    // Shows this number on the tab, or hides it if it is 0.
    void SetCount(std::int64_t count);

private:
    stage::Ref<stage::Button> _button;
    stage::Ref<stage::Object> _counter;
    stage::Ref<stage::Text> _counterText;
    STAGE_DESCRIBE(BaseTabButtonView, (BaseView<>), _button, _counter, _counterText)
};

// A tab button that stands out when it is selected: another object is shown instead of the usual one.
class TabButtonView final : public BaseTabButtonView {
public:
    void ChangeSelectionState(bool isChosen) override;

private:
    stage::Ref<stage::RectTransform> _chosen;
    stage::Ref<stage::RectTransform> _idle;
    STAGE_DESCRIBE(TabButtonView, (BaseTabButtonView), _chosen, _idle)
};

class ITabView {
public:
    virtual ~ITabView() = default;
    // Null for a tab that only code can select.
    virtual const stage::Ref<BaseTabButtonView>& TabButton() const = 0;
};

template <class TData = NoModel>
class BaseTabContentView : public SubView<TData>, public ITabView {
public:
    const stage::Ref<BaseTabButtonView>& TabButton() const override { return _button; }

private:
    stage::Ref<BaseTabButtonView> _button;
    STAGE_DESCRIBE(BaseTabContentView, (SubView<TData>), _button)
};

class ITabController {
public:
    virtual ~ITabController() = default;
    virtual void Init(std::function<void()> onTabSelected, int index) = 0;
    virtual void ShowTab() = 0;
    virtual void HideTab() = 0;
};

template <class TView, class TData = NoModel>
class BaseTabController : public BaseViewController<TView, TData>, public ITabController {
public:
    int Index() const { return _index; }

    void Init(std::function<void()> onTabSelected, int index) override {
        _index = index;
        if (const auto& button = this->View()->TabButton())
            this->Keep(button->OnClick().Subscribe(std::move(onTabSelected)));
        OnTabInitialized();
    }
    void ShowTab() override { Switch(true); }
    void HideTab() override { Switch(false); }

protected:
    void OnViewLoaded() override {}
    virtual void OnTabInitialized() {}

private:
    void Switch(bool isShown) {
        this->View()->GetObject().SetActive(isShown);
        if (const auto& button = this->View()->TabButton()) button->ChangeSelectionState(isShown);
    }

    int _index = 0;
};

// The content of a tab that needs no logic.
class TabView final : public BaseTabContentView<> {
    STAGE_DESCRIBE(TabView, (BaseTabContentView<>))
};

// Knows which tab is shown. This class is separate from BaseTabViewController because it doesn't depend on the types of
// the view and its data.
class TabSet {
public:
    // Gives each tab its index, and hides them all. Returns the index of the tab to show first: `initialIndex`, or 0 if
    // there is no such tab.
    int Start(std::vector<std::shared_ptr<ITabController>> tabs, int initialIndex);
    void Select(int index);
    int Current() const { return _current; }
    int Count() const { return static_cast<int>(_tabs.size()); }

private:
    std::vector<std::shared_ptr<ITabController>> _tabs;
    int _current = 0;
};

template <class TView, class TData = NoModel, class TBase = BaseViewController<TView, TData>>
class BaseTabViewController : public TBase {
public:
    // The tab that is shown first. Set it before the view is loaded.
    int InitialTabIndex = 0;

    void Select(int index) { _tabs.Select(index); }
    int CurrentTab() const { return _tabs.Current(); }
    int TotalTabs() const { return _tabs.Count(); }

protected:
    void OnViewLoaded() override {
        InitialTabIndex =
            _tabs.Start(this->Container().template GetChildControllersByType<ITabController>(), InitialTabIndex);
        if (TotalTabs() > 0) Select(InitialTabIndex);
    }

private:
    TabSet _tabs;
};

}  // namespace Foundation

namespace stage {
STAGE_COMPILED_ONCE(Foundation::BaseTabButtonView);
}
