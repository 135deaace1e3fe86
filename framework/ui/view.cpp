/*
 * Gives views their shared behaviour: data, sub-views, switchable states and transitions.
 * StartTransition runs the view's transitions side by side and calls back when the last one has
 * finished. Destroying the view, through DestroyView or from outside, ends the current run early
 * but still calls back, so callers aren't left waiting. After that, new transitions complete
 * immediately.
 */
#include "framework/ui/view.h"

#include "framework/logs/debugger.h"
#include "stage/assets/plain_template.h"

namespace Foundation {

namespace {

// If a view's template is missing, it gets a plain screen with a part for each of its fields. Make no parts for the
// fields of ViewBase, which works without them.
[[maybe_unused]] const bool areSkipped = (stage::SkipPlainFields(stage::TypeInfo::Of<ViewBase>()), true);

// Finds the sub-views below `parent`, except those that belong to another view in between.
void FindSubViews(const stage::Object& parent, std::vector<stage::Ref<stage::Object>>& found) {
    for (std::size_t i = 0; i < parent.ChildCount(); ++i) {
        stage::Object& child = *parent.Child(i);
        // The search doesn't go below a sub-view that it has found, so nested sub-views are left
        // to their own parent.
        if (child.Find<ISubView>()) found.push_back(&child);
        else if (!child.Find<ViewBase>()) FindSubViews(child, found);
    }
}

}  // namespace

// One run of several transitions, shared by their callbacks. Report takes the callback out before
// calling it, so it is called once even if EndTransition reports first and the remaining
// transitions count down afterwards.
struct ViewBase::TransitionRun {
    std::size_t Waiting;
    Callback OnComplete;

    void CountDown() {
        if (--Waiting == 0) Report();
    }
    void Report() {
        if (const Callback onComplete = std::exchange(OnComplete, {})) onComplete();
    }
};

void ViewBase::SetData(std::shared_ptr<const void> data) {
    _data = std::move(data);
    OnDataInjected();
}

std::vector<stage::Ref<stage::Object>> ViewBase::SubViews() const {
    // Sub-views that were assigned take precedence. Otherwise the hierarchy is searched again on
    // each call, and the result isn't stored.
    if (!_subViews.empty()) return _subViews;
    std::vector<stage::Ref<stage::Object>> found;
    FindSubViews(GetObject(), found);
    return found;
}

void ViewBase::StartTransition(Transition::TransitionType type, Callback onComplete) {
    std::vector<stage::Ref<Transition>> transitions{_transition};
    transitions.insert(transitions.end(), _subTransitions.begin(), _subTransitions.end());
    std::erase_if(transitions, [](const auto& transition) { return !transition; });

    // Start the count at one more than the number of transitions, and subtract one at the end. Otherwise, the run could
    // end before all transitions have started.
    const auto run = std::make_shared<TransitionRun>(transitions.size() + 1, std::move(onComplete));
    if (_viewDestroyed || transitions.empty()) return run->Report();
    _transitionRun = run;
    for (const auto& transition : transitions) {
        // A callback of an earlier transition may have destroyed this one, so it is counted as
        // finished instead of being started.
        if (transition) transition->StartTransition(type, [run] { run->CountDown(); });
        else run->CountDown();
    }
    run->CountDown();
}

void ViewBase::TakeOwnTransitions() {
    if (HasTransitions()) return;
    const auto take = [&](const stage::Object& object) {
        for (const auto& component : object.Components())
            if (auto* transition = dynamic_cast<Transition*>(component.get())) _subTransitions.push_back(transition);
    };
    take(GetObject());
    // Looks at this object and its direct children, but no deeper.
    for (std::size_t i = 0; i < GetObject().ChildCount(); ++i) take(*GetObject().Child(i));
}

void ViewBase::SetState(int stateIndex, const ResultCallback& onComplete) {
    // A negative index becomes a huge number here, so the single comparison below rejects -1 as
    // well as an index past the end.
    const auto index = static_cast<std::size_t>(stateIndex);
    if (index >= _viewStates.size()) {
        if (onComplete)
            onComplete(Result<>::Failure("[View][Base] State index: " + std::to_string(stateIndex) +
                                         " is out of range: " + std::to_string(_viewStates.size())));
        return;
    }
    EnableStates(false);
    if (_viewStates[index]) _viewStates[index]->GetObject().Show();
    if (onComplete) onComplete({});
}

void ViewBase::EnableStates(bool active) {
    for (std::size_t i = 0; i < _viewStates.size(); ++i) {
        if (_viewStates[i]) _viewStates[i]->GetObject().SetActive(active);
        else
            Debugger::LogError("[View][Base] EnableStates, _viewStates[i] == null",
                "name: " + GetType().Name() + ", " + GetObject().Name() + ", i: " + std::to_string(i));
    }
}

void ViewBase::DestroyView() {
    // The flag is set before anything else, so a callback that starts another transition during
    // destruction gets its answer at once.
    if (std::exchange(_viewDestroyed, true))
        return Debugger::Log("[View][Base] DestroyView: " + GetType().Name() + " was already destroyed");
    GetObject().Destroy();
    EndTransition();
}

void ViewBase::OnBaseMonoDestroy() {
    _viewDestroyed = true;
    EndTransition();
}

void ViewBase::EndTransition() {
    _tweensCollection.KillAllTweens();
    // Clear the run before reporting, because its callback may lead back here. DestroyView and
    // OnBaseMonoDestroy can both call this; the second call finds no run.
    if (const auto run = std::exchange(_transitionRun, nullptr)) run->Report();
}

}  // namespace Foundation

namespace stage {

STAGE_COMPILE(Foundation::ViewBase);
STAGE_COMPILE(Foundation::BaseView<>);
STAGE_COMPILE(Foundation::SubView<>);

}  // namespace stage
