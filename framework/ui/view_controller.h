// A controller with a view: loads it, fills it, shows it and takes it away.
//
//     class InboxController final : public BaseViewController<InboxView> {
//         void OnViewLoaded() override { Keep(View()->OnClose().Subscribe([this] { Dispose(); })); }
//     };
//     REGISTER_SCREEN(InboxView, InboxController);      // in the source file
//
// The screen comes from the template "InboxView", or from the one that DefaultAssetName names. The view's class may be
// declared only; whoever uses a controller need not see its view.
#pragma once

#include <string>

#include "framework/core/timer_service.h"
#include "framework/ui/controller.h"
#include "framework/ui/screen_registry.h"
#include "framework/ui/view.h"

namespace Foundation {

// What all view controllers can do. Derive from BaseViewController.
class ViewControllerBase : public ControllerBase {
public:
    using Callback = Transition::Callback;

    // The first of these that exists is loaded.
    virtual std::string ConfigAssetName() const { return _configAssetName; }
    virtual std::string DefaultAssetName() const;
    void SetConfigAssetName(std::string name) { _configAssetName = std::move(name); }
    void SetDefaultAssetName(std::string name) { _defaultAssetName = std::move(name); }

    // Nothing for a controller without registration.
    const stage::TypeInfo* ViewType() const;
    const stage::Ref<ViewBase>& GetView() const { return _view; }
    // The view is set, and its parts have their controllers.
    bool ViewLoaded() const { return _viewLoaded; }

    // The view's own transitions; at once while there is no view.
    virtual void In(Callback onComplete = {});
    virtual void Out(Callback onComplete = {});
    void StartTransition(Transition::TransitionType type, Callback onComplete = {});

protected:
    // The view stands and has its data.
    virtual void OnViewLoaded() = 0;
    // The view is about to go.
    virtual void OnChildrenDisposed() {}
    virtual void OnInTransitionComplete() {}
    virtual void OnOutTransitionComplete() {}
    // By itself, unless it belongs to an application state: that brings in all its screens together.
    virtual void InitializeAutoInTransition();

    void OnInitialize(ResultCallback operationComplete) override;
    void StartAutoIn(ResultCallback onComplete) override;
    void StartAutoOut(ResultCallback onComplete) override;
    void DisposeOwned() override;

    // Off: this controller releases what it loaded.
    bool Managed = true;
    // Off: the template itself is shown, not a copy.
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
    // Its view is a part of its parent's.
    bool _isSubView = false;
};

// With one class of data, controller and view share it.
template <class TView, class TData = NoModel, class TViewData = TData, class TBase = ViewControllerBase>
class BaseViewController : public BaseController<TData, TBase> {
    using Base = BaseController<TData, TBase>;

public:
    using ViewClass = TView;

    // Empty before it is loaded and after it has gone.
    stage::Ref<TView> View() const { return static_cast<TView*>(this->_view.Get()); }
    FoundData<TViewData> ViewData() const { return FoundData<TViewData>(this->_viewData.get()); }

    using Base::Initialize;
    // Takes a view that stands already. Whoever had it before ends, and the view stays.
    void Initialize(TView& view, bool destroyView = true) { this->InitializeView(view, destroyView); }

    void InjectData(std::shared_ptr<TData> data) override {
        Base::InjectData(data);
        if constexpr (std::same_as<TData, TViewData>) InjectViewData(std::move(data));
    }
    // Now, or when the view is loaded.
    void InjectViewData(std::shared_ptr<TViewData> data) { this->SetViewData(std::move(data)); }

protected:
    using Base::Create;
    // A child around a view that stands already, such as a row of a list. It gets its data after OnViewLoaded: it
    // shows them in InjectData, or its view does in OnDataInjected.
    template <IsController T, class TChildData>
    std::shared_ptr<T> Create(TChildData&& data, typename T::ViewClass& view) {
        auto child = Base::template Create<T>();
        child->Initialize(view);
        child->InjectData(ShareData<typename T::DataType>(std::forward<TChildData>(data)));
        return child;
    }

    // A copy of the view under `parent` for each element, with a child controller.
    template <IsController T, class List>
    std::vector<std::shared_ptr<T>> Populate(
        const typename T::ViewClass& viewTemplate, stage::Object& parent, const List& data) {
        std::vector<std::shared_ptr<T>> children;
        for (const auto& element : data)
            children.push_back(
                Create<T>(element, *viewTemplate.GetObject().Clone(&parent).template Find<typename T::ViewClass>()));
        return children;
    }
    // The same; the first element is `first`, which stands already and is what the others are copied from.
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
