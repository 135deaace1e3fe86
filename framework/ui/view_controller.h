// A controller with a view. It loads the view, fills it, shows it and removes it.
//
//     class InboxController final : public BaseViewController<InboxView> {
//         void OnViewLoaded() override { Keep(View()->OnClose().Subscribe([this] { Dispose(); })); }
//     };
//     REGISTER_SCREEN(InboxView, InboxController);      // in the source file
//
// The screen is made from the template "InboxView", or from the one that DefaultAssetName names. A controller's header
// only has to declare the view's class, so its users don't depend on the view.
#pragma once

#include <string>

#include "framework/core/timer_service.h"
#include "framework/ui/controller.h"
#include "framework/ui/screen_registry.h"
#include "framework/ui/view.h"

namespace Foundation {

// The part of a view controller that doesn't depend on its view. Derive from BaseViewController, not from this.
class ViewControllerBase : public ControllerBase {
public:
    using Callback = Transition::Callback;

    // These two functions name the view's template. DefaultAssetName is used if the template that ConfigAssetName names
    // doesn't exist.
    virtual std::string ConfigAssetName() const { return _configAssetName; }
    virtual std::string DefaultAssetName() const;
    void SetConfigAssetName(std::string name) { _configAssetName = std::move(name); }
    void SetDefaultAssetName(std::string name) { _defaultAssetName = std::move(name); }

    // Returns the class of the view. Null if this controller isn't registered for a view.
    const stage::TypeInfo* ViewType() const;
    const stage::Ref<ViewBase>& GetView() const { return _view; }
    // Whether the view has been loaded. Stays true when the view is destroyed.
    bool ViewLoaded() const { return _viewLoaded; }

    // These two functions run the view's own transitions. They call back immediately if there is no view.
    virtual void In(Callback onComplete = {});
    virtual void Out(Callback onComplete = {});
    void StartTransition(Transition::TransitionType type, Callback onComplete = {});

protected:
    // Called when the view is loaded. It has its data by then, unless the data is injected later.
    virtual void OnViewLoaded() = 0;
    // Called when this controller is disposed, before its view is destroyed and its children are disposed.
    virtual void OnChildrenDisposed() {}
    virtual void OnInTransitionComplete() {}
    virtual void OnOutTransitionComplete() {}
    // Shows the view, unless this controller belongs to an application state, which shows all its screens together.
    virtual void InitializeAutoInTransition();

    void OnInitialize(ResultCallback operationComplete) override;
    void StartAutoIn(ResultCallback onComplete) override;
    void StartAutoOut(ResultCallback onComplete) override;
    void DisposeOwned() override;

    // If false, this controller releases the loaded assets itself when it is disposed.
    bool Managed = true;
    // If false, the template itself is shown, not a copy.
    bool Instantiate = true;

private:
    template <class, class, class, class>
    friend class BaseViewController;
    friend class PopupControllerBase;

    void InitializeView(ViewBase& view, bool destroyView, ResultCallback operationComplete = {});
    void SetViewData(std::shared_ptr<const void> data);
    void OnAssetLoadComplete(const Result<>& result, ViewBase* view);
    void CompleteOperation(const Result<>& result);
    void SetUpView(ViewBase& view);
    void InitializeSubViews();
    void KeepView();
    void RunOwnTransition(Transition::TransitionType type, ResultCallback onComplete);
    void StartTransitionTimeout();
    void StopTransitionTimeout();

    stage::Ref<ViewBase> _view;
    std::shared_ptr<const void> _viewData;
    std::string _configAssetName;
    std::string _defaultAssetName;
    ResultCallback _operationComplete;
    TimerPtr _transitionTimeoutTimer;
    int _assetLoadRequestID = 0;
    bool _destroyView = true;
    bool _viewLoaded = false;
    // Whether this controller's view is a part of its parent's view.
    bool _isSubView = false;
};

// If TData and TViewData are the same, controller and view share their data.
template <class TView, class TData = NoModel, class TViewData = TData, class TBase = ViewControllerBase>
class BaseViewController : public BaseController<TData, TBase> {
    using Base = BaseController<TData, TBase>;

public:
    using ViewClass = TView;

    // Returns the view. Empty before it is loaded and after it has been destroyed.
    stage::Ref<TView> View() const { return static_cast<TView*>(this->_view.Get()); }
    FoundData<TViewData> ViewData() const { return FoundData<TViewData>(this->_viewData.get()); }

    using Base::Initialize;
    // Takes over an existing view. Disposes the view's previous controller, if there is one, but keeps the view.
    void Initialize(TView& view, bool destroyView = true) { this->InitializeView(view, destroyView); }

    void InjectData(std::shared_ptr<TData> data) override {
        Base::InjectData(data);
        if constexpr (std::same_as<TData, TViewData>) InjectViewData(std::move(data));
    }
    // Passes data to the view, immediately or as soon as it is loaded.
    void InjectViewData(std::shared_ptr<TViewData> data) { this->SetViewData(std::move(data)); }

protected:
    using Base::Create;
    // Creates a child for an existing view, such as a row of a list. The child gets its data after OnViewLoaded, so
    // show the data in its InjectData, or in its view's OnDataInjected.
    template <IsController T, class TChildData>
    std::shared_ptr<T> Create(TChildData&& data, typename T::ViewClass& view) {
        auto child = Base::template Create<T>();
        child->Initialize(view);
        child->InjectData(ShareData<typename T::DataType>(std::forward<TChildData>(data)));
        return child;
    }

    // Creates a child for each element of `data`, with a copy of the view under `parent`.
    template <IsController T, class List>
    std::vector<std::shared_ptr<T>> Populate(
        const typename T::ViewClass& viewTemplate, stage::Object& parent, const List& data) {
        std::vector<std::shared_ptr<T>> children;
        for (const auto& element : data)
            children.push_back(
                Create<T>(element, *viewTemplate.GetObject().Clone(&parent).template Find<typename T::ViewClass>()));
        return children;
    }
    // Creates a child for each element of `data` except the first, whose child `first` already exists. Each new child
    // gets a copy of the view of `first`. Returns all of them, including `first`.
    template <IsController T, class List>
    std::vector<std::shared_ptr<T>> Populate(const std::shared_ptr<T>& first, stage::Object& parent, const List& data) {
        std::vector<std::shared_ptr<T>> children{first};
        bool isFirst = true;
        for (const auto& element : data) {
            if (std::exchange(isFirst, false)) continue;
            stage::Object& copy = first->View()->GetObject().Clone(&parent);
            children.push_back(Create<T>(element, *copy.template Find<typename T::ViewClass>()));
            copy.Show();
        }
        return children;
    }
};

}  // namespace Foundation
