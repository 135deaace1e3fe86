/*
 * Implements the tree of controllers: how they start, play their transitions and end. A parent
 * passes its services to new children, and its transitions include those of its children. Whatever
 * a controller starts is recorded in it, namely children, tweens, operation queues and awaited
 * transitions, so that DisposeOwned can end it all. Flags in Initialize and MayDispose settle what
 * happens when the end is requested during the start. The factory at the end supplies the same
 * dependencies to controllers that it is given.
 */
#include "framework/ui/controller.h"

#include "framework/core/feature_resolver.h"
#include "framework/logs/debugger.h"
#include "framework/logs/type_name.h"
#include "framework/states/fsm.h"
#include "framework/states/loading_screen.h"
#include "framework/ui/controller_factory.h"

namespace Foundation {

void ControllerContainer::Add(std::shared_ptr<ControllerBase> controller) {
    // Disposed children are dropped only here, so until the next Add a search can still return
    // one.
    std::erase_if(_children, [](const auto& child) { return child->IsDisposed(); });
    _children.push_back(std::move(controller));
}

// Matches the exact class: a search for a base class doesn't find a child of a derived one. Of
// several matches, the one added first is returned.
std::shared_ptr<ControllerBase> ControllerContainer::Find(const std::type_info& type) const {
    for (const auto& child : _children)
        if (typeid(*child) == type) return child;
    return nullptr;
}

std::vector<std::shared_ptr<ControllerBase>> ControllerContainer::FindAll(const std::type_info& type) const {
    std::vector<std::shared_ptr<ControllerBase>> children;
    for (const auto& child : _children)
        if (typeid(*child) == type) children.push_back(child);
    return children;
}

// Direct children come before deeper ones. After that, the whole branch of one child is searched
// before the next child's.
std::shared_ptr<ControllerBase> ControllerContainer::FindInHierarchy(const std::type_info& type) const {
    if (auto found = Find(type)) return found;
    for (const auto& child : _children)
        if (auto found = child->Container().FindInHierarchy(type)) return found;
    return nullptr;
}

void ControllerContainer::Dispose() {
    // A child that is disposed may add new children here. Dispose those as well.
    while (!_children.empty()) {
        // Take the list out first: children added during disposal then go into the empty member,
        // where they can't invalidate these iterators, and the outer loop gets them next.
        auto children = std::exchange(_children, {});
        for (auto first = children.begin(); first != children.end();) {
            const std::type_info& type = typeid(**first);
            // Children of one class are disposed together, in the order in which their classes
            // first appear: A1, B1, A2 becomes A1, A2, B1. `type` stays valid while the pointers
            // move, since it belongs to the class and not to the child.
            const auto next =
                std::stable_partition(first, children.end(), [&](const auto& child) { return typeid(*child) == type; });
            for (; first != next; ++first) {
                try {
                    (*first)->Dispose();
                } catch (...) {
                    // An exception in one child is logged, and its siblings are still disposed.
                    Debugger::LogException("[Controller][Container] " + (*first)->ClassName());
                }
            }
        }
    }
}

std::string ControllerBase::ClassName() const { return SimpleName(typeid(*this)); }

void ControllerBase::InjectDependencies(
    std::shared_ptr<ServiceResolver> services, std::shared_ptr<FeatureResolver> features) {
    _serviceResolver = std::move(services);
    _featureResolver = std::move(features);
}

std::shared_ptr<ClientFSM> ControllerBase::Fsm() const { return GetService<ClientFSM>(); }

void ControllerBase::AddNew(const std::shared_ptr<ControllerBase>& controller) {
    // Dependencies come before the parent is set. AddController alone leaves them as they are, so
    // it suits a controller that already has its own.
    controller->InjectDependencies(_serviceResolver, _featureResolver);
    AddController(controller);
}

void ControllerBase::AddController(const std::shared_ptr<ControllerBase>& controller) {
    // Needs this controller to be owned by a shared pointer already, so children can't be added in
    // a constructor.
    controller->SetParentController(std::static_pointer_cast<ControllerBase>(shared_from_this()));
    controller->SetParentState(ParentState());
    _container.Add(controller);
}

void ControllerBase::Initialize(ResultCallback operationComplete) {
    if (_isInitialized || _isInitializing) {
        Debugger::LogError("Controller is already initialized", FullName(typeid(*this)));
        // A repeated call still reports success, so that its caller doesn't wait forever, but
        // OnInitialize doesn't run again.
        if (operationComplete) operationComplete({});
        return;
    }
    // Keeps this controller alive if a callback releases the last other reference to it during
    // OnInitialize.
    const auto self = shared_from_this();
    _isInitializing = true;
    if (!operationComplete) operationComplete = [](const Result<>&) {};
    try {
        OnInitialize(std::move(operationComplete));
    } catch (...) {
        // Treat this controller as initialized despite the exception: Dispose then ends everything that it had already
        // created.
        _isInitializing = false;
        _isInitialized = true;
        throw;
    }
    _isInitializing = false;
    // This means that OnInitialize has returned. The work it started may still be running, with
    // its callback yet to come.
    _isInitialized = true;
    // Carries out a disposal that was requested while OnInitialize was running.
    if (_endsAfterInitialize) Dispose();
}

// Returns true only after initialization. During OnInitialize it returns false but remembers the
// request, which Initialize then fulfils. Before Initialize it returns false and remembers
// nothing.
bool ControllerBase::MayDispose() {
    _endsAfterInitialize = _isInitializing;
    return _isInitialized;
}

void ControllerBase::DisposeOwned() {
    _container.Dispose();
    _tweenCollection.KillAllTweens();
    // The queues are moved out of the member first, so code that runs on cancelling can't change
    // the list during the loop.
    for (OperationsQueue& queue : std::exchange(_operationQueues, {})) queue.Cancel();
    // Call back for transitions that haven't finished. Otherwise, an application state would wait for a screen that no
    // longer exists.
    for (const auto& awaited : std::exchange(_awaitedTransitions, {}))
        if (const ResultCallback onComplete = std::exchange(*awaited, {})) onComplete({});
}

void ControllerBase::StartAutoInTransition(ResultCallback onComplete) {
    StartAutoTransition(AutoViewTransitionIn, &ControllerBase::StartAutoIn, &ControllerBase::StartAutoInTransition,
        "Start view controller in transition", std::move(onComplete));
}

void ControllerBase::StartAutoOutTransition(ResultCallback onComplete) {
    StartAutoTransition(AutoViewTransitionOut, &ControllerBase::StartAutoOut, &ControllerBase::StartAutoOutTransition,
        "Start view controller out transition", std::move(onComplete));
}

// Both directions share this method. `isDue` refers to the flag of the direction, `own` is this
// controller's transition, and `children` is the method called on each child, which repeats the
// same steps one level down.
void ControllerBase::StartAutoTransition(
    bool& isDue, Start own, Start children, const char* flowName, ResultCallback onComplete) {
    if (!onComplete) onComplete = [](const Result<>&) {};
    const auto all = _container.GetChildControllersByType();
    // Don't start transitions for a disposed controller: another controller may have taken over its view.
    if (!isDue || IsDisposed() || (!AutoViewTransition && all.empty())) {
        // A skipped transition also uses up its turn, unless repeated ones are allowed. The caller
        // still gets a success immediately.
        isDue = isDue && AllowInAndOutManyTimes();
        return onComplete({});
    }
    // Set before the queue runs, so that a second request made meanwhile doesn't start the same
    // transition twice, unless repeats are allowed.
    isDue = AllowInAndOutManyTimes();

    OperationsQueue queue = CreateOperationQueue();
    if (AutoViewTransition) queue.And([this, own](ResultCallback done) { (this->*own)(std::move(done)); });
    for (const auto& child : all)
        queue.And([child, children](ResultCallback done) { ((*child).*children)(std::move(done)); });
    // Finally and DisposeOwned share this callback, and whichever comes first takes it out,
    // leaving it empty. DisposeOwned cancels the queues before it calls back.
    const auto awaited = std::make_shared<ResultCallback>(std::move(onComplete));
    // An empty callback marks a finished transition, which needs no further tracking.
    std::erase_if(_awaitedTransitions, [](const auto& other) { return !*other; });
    _awaitedTransitions.push_back(awaited);
    queue.Finally([awaited](const Result<>& result) { std::exchange(*awaited, {})(result); });
    queue.Run(flowName);
}

void ControllerBase::StartAutoIn(ResultCallback onComplete) {
    if (onComplete) onComplete({});
}

void ControllerBase::StartAutoOut(ResultCallback onComplete) {
    if (onComplete) onComplete({});
}

OperationsQueue ControllerBase::CreateOperationQueue(bool enableLogs) {
    OperationsQueue queue;
    if (enableLogs) queue.EnableLogs();
    // Returns a copy of the stored queue. DisposeOwned cancels through the stored one.
    return _operationQueues.emplace_back(queue);
}

std::shared_ptr<LoadingScreenController> ControllerBase::CreateLoadingScreen(bool dontDestroyOnLoad) {
    const auto service = GetService<LoadingScreenService>();
    if (!service) return nullptr;
    auto screen = service->CreateLoadingScreen(dontDestroyOnLoad);
    // As a child, the screen ends together with this controller, even if nobody hides it.
    AddController(screen);
    return screen;
}

void ControllerBase::ShowLoadingScreen(bool showBlockerBg, bool showLoadingImg) {
    // An earlier loading screen may have been disposed with this controller's other children.
    if (!_loadingScreenController || _loadingScreenController->IsDisposed())
        _loadingScreenController = CreateLoadingScreen();
    if (!_loadingScreenController) return;
    _loadingScreenController->ShowBlockerBg = showBlockerBg;
    _loadingScreenController->ShowLoadingImg = showLoadingImg;
    _loadingScreenController->ShowLoadingScreen();
}

void ControllerBase::HideLoadingScreen() {
    if (!_loadingScreenController) return Debugger::LogError("There is no opened loading screen by this controller");
    // Forget the screen before hiding it, so that the next ShowLoadingScreen creates a new one.
    std::exchange(_loadingScreenController, nullptr)->HideLoadingScreen({}, true);
}

void ControllerFactory::Init(ServiceResolver& serviceResolver, ConfigResolver&) {
    _serviceResolver = serviceResolver.shared_from_this();
    _featureResolver = serviceResolver.Resolve<FeatureResolver>();
    _initialized = true;
}

void ControllerFactory::InjectDependencies(ControllerBase& controller) {
    // Init has to run first, because before it both resolvers are null and the controller would
    // get no services.
    Debugger::Assert("Controller factory cannot be used before late initialization!", _initialized);
    controller.InjectDependencies(_serviceResolver, _featureResolver);
}

void ControllerFactory::OnDispose() {
    _serviceResolver.reset();
    _featureResolver.reset();
}

}  // namespace Foundation
