/*
 * Connects a controller to its view, from loading to disposal. A view arrives either through the
 * load request of OnInitialize or ready-made through InitializeView, and both paths meet in
 * OnAssetLoadComplete. From there SetUpView links the two, passes on the data, creates the
 * controllers of sub-views and starts the first transition. CompleteOperation then reports the
 * outcome to whoever began the initialization.
 */
#include "framework/ui/view_controller.h"

#include "framework/assets/asset_bundles_service.h"
#include "framework/logs/debugger.h"
#include "framework/logs/type_name.h"
#include "framework/states/fsm_state.h"
#include "framework/ui/view_controller_service.h"
#include "stage/core/log.h"

namespace Foundation {

STAGE_REGISTER(ViewControllerServiceConfig);

// A name that was set explicitly wins over the name of the view's class. The result is empty if
// there is neither, and OnInitialize then needs a ConfigAssetName.
std::string ViewControllerBase::DefaultAssetName() const {
    if (!_defaultAssetName.empty()) return _defaultAssetName;
    const stage::TypeInfo* view = ViewType();
    return view ? view->Name() : "";
}

const stage::TypeInfo* ViewControllerBase::ViewType() const {
    const auto* screen = ScreenRegistry::FindForController(typeid(*this));
    return screen ? &screen->View() : nullptr;
}

void ViewControllerBase::OnInitialize(ResultCallback operationComplete) {
    const stage::TypeInfo* type = ViewType();
    if (!type)
        Debugger::LogError("[Controller][ViewBase] this controller has no view: use REGISTER_SCREEN", ClassName());
    // A registered view class is required even if an asset name is set, because the load request
    // needs the type.
    if (!type || (DefaultAssetName().empty() && ConfigAssetName().empty())) {
        const auto parent = Parent();
        if (operationComplete)
            operationComplete(Result<>::Failure(
                "[Controller][ViewBase] asset names are undefined " + (parent ? FullName(typeid(*parent)) : "")));
        return;
    }
    const auto assets = GetAssetBundlesService();
    if (!assets) {
        if (operationComplete) operationComplete(Result<>::Failure("The view was not loaded: the client has ended"));
        return;
    }
    // Keep the callback in the load request, not in this controller. If the game ends during loading, the request is
    // dropped, and nothing keeps the callback and its captures alive.
    _assetLoadRequestID = assets->LoadAsset(*type, ConfigAssetName(),
        InAnyCase(
            [this, operationComplete = std::move(operationComplete)](const Result<>& result, stage::Component* view) {
                _operationComplete = operationComplete;
                // The cast gives null for a component that isn't a ViewBase, which
                // OnAssetLoadComplete reports as a missing view.
                OnAssetLoadComplete(result, dynamic_cast<ViewBase*>(view));
            }),
        {.FallbackAsset = DefaultAssetName(), .Managed = Managed, .Instantiate = Instantiate, .ViewType = type});
}

void ViewControllerBase::InitializeView(ViewBase& view, bool destroyView, ResultCallback operationComplete) {
    // Setting up the view can run code that disposes this controller and drops the last outside
    // reference to it. This one keeps the object alive until the function returns.
    const auto self = shared_from_this();
    if (operationComplete) _operationComplete = std::move(operationComplete);
    _isInitialized = true;
    _destroyView = destroyView;
    OnAssetLoadComplete({}, &view);
}

// The order of the checks matters. A failed load is reported as such, even without a view. A
// controller that was disposed during loading only cleans up and reports no error, and only after
// that does a missing view count as a failure.
void ViewControllerBase::OnAssetLoadComplete(const Result<>& result, ViewBase* view) {
    const bool isGone = !view || view->IsViewDestroyed() || view->IsDestroyed();
    if (result.Failed()) return CompleteOperation(result);
    if (IsDisposed()) {
        // Without Instantiate the view is the template itself, which must be neither hidden nor
        // destroyed here.
        if (!isGone && Instantiate) {
            // Hide the view first: a destroyed object is visible until the end of the frame.
            view->GetObject().Hide();
            if (_destroyView) view->DestroyView();
        }
        return CompleteOperation({});
    }
    if (isGone)
        return CompleteOperation(
            Result<>::Failure("On asset load complete was called but view is null for controller: " + ClassName()));
    try {
        SetUpView(*view);
    } catch (...) {
        // An exception from SetUpView, which includes OnViewLoaded, becomes a failed result. The
        // view stays linked to this controller, so DisposeOwned can still remove it.
        Debugger::LogException("[Controller][ViewBase] " + ClassName());
        return CompleteOperation(Result<>::Failure(stage::DescribeCurrentException()));
    }
    CompleteOperation({});
}

void ViewControllerBase::CompleteOperation(const Result<>& result) {
    // The member is emptied before the call, so the callback runs at most once, even if it leads
    // back here.
    if (const ResultCallback operationComplete = std::exchange(_operationComplete, {})) operationComplete(result);
}

void ViewControllerBase::SetUpView(ViewBase& view) {
    // Read the previous controller before the next line overwrites the link. The view holds its
    // controller weakly, so the two don't keep each other alive.
    const auto former = std::dynamic_pointer_cast<ViewControllerBase>(view._controller.lock());
    view._controller = std::static_pointer_cast<ControllerBase>(shared_from_this());
    _view = &view;
    _viewLoaded = true;
    if (former && former.get() != this && !former->IsDisposed()) {
        // This must come before Dispose, or the previous controller would destroy the view that is
        // being taken over.
        former->KeepView();
        former->Dispose();
        // Disposing the view's previous controller may call code that disposes this controller as well.
        if (IsDisposed()) return;
    }
    // The view gets its data before the sub-views and OnViewLoaded, so both can rely on it. Data
    // that arrives later goes through SetViewData.
    if (_viewData) view.SetData(_viewData);
    InitializeSubViews();
    OnViewLoaded();
    // OnViewLoaded may have disposed this controller.
    if (!IsDisposed()) InitializeAutoInTransition();
}

void ViewControllerBase::InitializeSubViews() {
    for (const auto& entry : _view->SubViews()) {
        auto* subView = entry ? entry->Find<ISubView>() : nullptr;
        if (!subView) continue;
        // Throws if the sub-view isn't a ViewBase; OnAssetLoadComplete catches this and reports a
        // failure.
        auto& view = dynamic_cast<ViewBase&>(*subView);
        const auto* screen = ScreenRegistry::FindForView(view.GetType());
        if (!screen || !screen->MakeController) {
            Debugger::LogError(
                "[Controller][ViewBase] a sub view is ignored, because it has no controller: use REGISTER_SCREEN",
                view.GetType().Name());
            continue;
        }
        const auto controller = screen->MakeController();
        AddNew(controller);
        // KeepView uses this mark to tell these children from those with views of their own.
        controller->_isSubView = true;
        controller->InitializeView(view, true);
    }
}

// Goes down through the sub-views, because their controllers would otherwise destroy parts of the
// view that is kept. Other children still remove their views as usual.
void ViewControllerBase::KeepView() {
    _destroyView = false;
    for (const auto& child : Container().GetChildControllersByType<ViewControllerBase>())
        if (child->_isSubView) child->KeepView();
}

void ViewControllerBase::SetViewData(std::shared_ptr<const void> data) {
    _viewData = std::move(data);
    // Before the view is loaded, the data is only stored, and SetUpView passes it on.
    if (_viewLoaded && _view) _view->SetData(_viewData);
}

void ViewControllerBase::InitializeAutoInTransition() {
    if (AutoViewTransition && !ParentState()) StartAutoInTransition();
}

void ViewControllerBase::In(Callback onComplete) {
    if (_viewLoaded && _view) {
        return _view->In(InAnyCase([this, onComplete = std::move(onComplete)] {
            // The controller's own hook runs before the caller's callback. Without a view the hook
            // is skipped, and only the callback runs.
            OnInTransitionComplete();
            if (onComplete) onComplete();
        }));
    }
    if (onComplete) onComplete();
}

void ViewControllerBase::Out(Callback onComplete) {
    if (_viewLoaded && _view) {
        return _view->Out(InAnyCase([this, onComplete = std::move(onComplete)] {
            OnOutTransitionComplete();
            if (onComplete) onComplete();
        }));
    }
    if (onComplete) onComplete();
}

void ViewControllerBase::StartTransition(Transition::TransitionType type, Callback onComplete) {
    if (_viewLoaded && _view) return _view->StartTransition(type, std::move(onComplete));
    if (onComplete) onComplete();
}

void ViewControllerBase::StartAutoIn(ResultCallback onComplete) {
    RunOwnTransition(Transition::TransitionType::In, std::move(onComplete));
}

void ViewControllerBase::StartAutoOut(ResultCallback onComplete) {
    RunOwnTransition(Transition::TransitionType::Out, std::move(onComplete));
}

void ViewControllerBase::RunOwnTransition(Transition::TransitionType type, ResultCallback onComplete) {
    // A new transition replaces the timeout of the one before, so at most one timer is pending.
    StopTransitionTimeout();
    if (ParentState()) StartTransitionTimeout();
    // Holding `self` keeps the controller alive until the transition has ended.
    const auto completed = [this, self = shared_from_this(), onComplete = std::move(onComplete)] {
        StopTransitionTimeout();
        if (onComplete) onComplete({});
    };
    type == Transition::TransitionType::In ? In(completed) : Out(completed);
}

void ViewControllerBase::StopTransitionTimeout() {
    if (_transitionTimeoutTimer) std::exchange(_transitionTimeoutTimer, nullptr)->StopTimer();
}

// Needs a parent state, which sets the time limit. When the time is up, this only writes to the
// log; the transition itself goes on.
void ViewControllerBase::StartTransitionTimeout() {
    const auto service = GetService<IViewControllerService>();
    if (!service || !service->DebugTransitionTimeout()) return;
    _transitionTimeoutTimer = GetTimerService()->StartTimerMs(ParentState()->MaxTransitionTimeMS(), InAnyCase([this] {
        // The view may be gone by the time the timer fires, so the template's name stands in for
        // it.
        const bool hasView = _view && !IsDisposed();
        Debugger::LogError("Controller transition timed out",
            ClassName() + " view: " + (hasView ? _view->GetObject().Name() : DefaultAssetName()));
    }));
}

void ViewControllerBase::DisposeOwned() {
    try {
        // An exception in a derived class's hook must not stop the rest of the cleanup.
        OnChildrenDisposed();
    } catch (...) {
        Debugger::LogException("[Controller][ViewBase] " + ClassName());
    }
    StopTransitionTimeout();
    // KeepView clears _destroyView when another controller has taken over the view.
    if (_view && _viewLoaded && _destroyView && Instantiate) _view->DestroyView();
    if (!Managed)
        if (const auto assets = GetAssetBundlesService()) assets->ReleaseUnManagedAsset(_assetLoadRequestID);
    ControllerBase::DisposeOwned();
}

}  // namespace Foundation
