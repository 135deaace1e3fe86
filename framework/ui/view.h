// A view is what the player sees of a controller. It is a component on the top object of a screen, with a described
// field for each part that the controller uses.
//
//     class InboxView final : public BaseView<> {
//     public:
//         void ShowMails(int count) { _title->SetText(…); }
//         stage::Event<>& OnClose() { return _closeButton->OnClick; }
//     private:
//         stage::Ref<stage::Text> _title;
//         stage::Ref<stage::Button> _closeButton;
//         STAGE_DESCRIBE(InboxView, (BaseView<>), _title, _closeButton)
//     };
#pragma once

#include <memory>
#include <vector>

#include "framework/core/result.h"
#include "framework/ui/controller.h"
#include "framework/ui/transition.h"
#include "framework/ui/view_target.h"
#include "stage/scene/transform.h"

namespace Foundation {

// The part of a view that doesn't depend on its data. Derive from BaseView, not from this.
class ViewBase : public BaseEngineBehaviour, public IViewTarget {
public:
    using Callback = Transition::Callback;

    // Returns the view's own rectangle, unless the template names another one.
    stage::Ref<stage::RectTransform> ViewTarget() const final { return _viewTarget ? _viewTarget : GetRect(); }
    const stage::Ref<Transition>& GetTransition() const { return _transition; }
    bool HasTransitions() const { return _transition || !_subTransitions.empty(); }
    // If the template names no transitions for this view, uses those on its own object and on that object's direct
    // children.
    void TakeOwnTransitions();

    // Runs all transitions of the view at the same time. Calls back exactly once: immediately if there are none.
    void StartTransition(Transition::TransitionType type, Callback onComplete = {});
    virtual void In(Callback onComplete = {}) {
        StartTransition(Transition::TransitionType::In, std::move(onComplete));
    }
    virtual void Out(Callback onComplete = {}) {
        StartTransition(Transition::TransitionType::Out, std::move(onComplete));
    }

    // Shows one of the view's alternatives, such as "loading", "empty" and "full", and hides the others.
    void SetState(int stateIndex, const ResultCallback& onComplete = {});
    virtual void MoveToNextState(const ResultCallback& onComplete = {}) { SetState(_currentState++, onComplete); }
    void EnableStates(bool active);
    const std::vector<stage::Ref<stage::RectTransform>>& ViewStates() const { return _viewStates; }

    // Returns the objects with the sub-views: those that the template lists or, if it lists none, those found below
    // this view.
    virtual std::vector<stage::Ref<stage::Object>> SubViews() const;

    void DestroyView();
    bool IsViewDestroyed() const { return _viewDestroyed; }

protected:
    // Called when the view gets new data.
    virtual void OnDataInjected() {}
    TweensCollection& Tweens() { return _tweensCollection; }
    void OnBaseMonoDestroy() override;

private:
    template <class, class>
    friend class BaseView;
    friend class ViewControllerBase;

    void SetData(std::shared_ptr<const void> data);
    void EndTransition();

    stage::Ref<stage::RectTransform> _viewTarget;
    std::vector<stage::Ref<stage::Object>> _subViews;
    stage::Ref<Transition> _transition;
    std::vector<stage::Ref<Transition>> _subTransitions;
    std::vector<stage::Ref<stage::RectTransform>> _viewStates;
    int _currentState = 0;

    std::shared_ptr<const void> _data;
    std::weak_ptr<ControllerBase> _controller;
    TweensCollection _tweensCollection;
    struct TransitionRun;
    // The latest run of transitions. If the view is destroyed, the run still calls back.
    std::shared_ptr<TransitionRun> _transitionRun;
    bool _viewDestroyed = false;

    STAGE_DESCRIBE(ViewBase, (BaseEngineBehaviour), _viewTarget, _subViews, _transition, _subTransitions, _viewStates,
        _currentState)
};

template <class TData = NoModel, class TBase = ViewBase>
class BaseView : public TBase {
public:
    using DataType = TData;

    // Returns the data. Empty until the controller or InjectData sets it.
    FoundData<TData> Data() const { return FoundData<TData>(this->_data.get()); }
    void InjectData(std::shared_ptr<TData> data) { this->SetData(std::move(data)); }

    STAGE_DESCRIBE(BaseView, (TBase))
};

// A view inside another one. It has its own controller, which REGISTER_SCREEN names.
class ISubView {
public:
    virtual ~ISubView() = default;
};

template <class TData = NoModel>
class SubView : public BaseView<TData>, public ISubView {
    STAGE_DESCRIBE(SubView, (BaseView<TData>))
};

}  // namespace Foundation

namespace stage {

STAGE_COMPILED_ONCE(Foundation::Transition);
STAGE_COMPILED_ONCE(Foundation::ViewBase);
STAGE_COMPILED_ONCE(Foundation::BaseView<>);
STAGE_COMPILED_ONCE(Foundation::SubView<>);

}  // namespace stage
