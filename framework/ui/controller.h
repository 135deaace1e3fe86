// Controllers contain the logic of screens and their parts. They form a tree: disposing a controller also disposes all
// controllers below it.
//
//     auto list = Create<InboxListController>(mails);      // disposed with this controller
//     list->Initialize(WhileAlive([this](const Result<>& result) { … }));
#pragma once

#include <concepts>
#include <memory>
#include <vector>

#include "framework/core/operations_queue.h"
#include "framework/core/result.h"
#include "framework/core/service_access.h"
#include "framework/core/tweens_collection.h"
#include "stage/core/disposable.h"

namespace Foundation {

class ClientFSM;
class ControllerBase;
class FSMState;
class LoadingScreenController;

// The data type of controllers and views that have no data.
class NoModel {};

template <class T>
concept IsController = std::derived_from<T, ControllerBase>;

// Returns the data as a std::shared_ptr, which a controller and its view can share. If the caller passes the data by
// value, creates a pointer for it.
template <class TData, class T>
std::shared_ptr<TData> ShareData(T&& data) {
    if constexpr (std::convertible_to<T, std::shared_ptr<TData>>) return std::forward<T>(data);
    else return std::make_shared<TData>(std::forward<T>(data));
}

// The children of a controller or of an application state, in the order in which they were added.
class ControllerContainer {
public:
    // Adds a child, and drops children that have been disposed.
    void Add(std::shared_ptr<ControllerBase> controller);

    // Returns the first child of exactly this class, or null.
    template <class T>
    std::shared_ptr<T> GetChild() const {
        return std::static_pointer_cast<T>(Find(typeid(T)));
    }
    // Returns a controller of exactly this class from any level below this one, or null.
    template <class T>
    std::shared_ptr<T> GetChildInHierarchy() const {
        return std::static_pointer_cast<T>(FindInHierarchy(typeid(T)));
    }
    // Returns all children of exactly this class.
    template <class T>
    std::vector<std::shared_ptr<T>> GetChildren() const {
        std::vector<std::shared_ptr<T>> children;
        for (const auto& child : FindAll(typeid(T))) children.push_back(std::static_pointer_cast<T>(child));
        return children;
    }
    // Returns all children that are a T or derive from it.
    template <class T = ControllerBase>
    std::vector<std::shared_ptr<T>> GetChildControllersByType() const {
        if constexpr (std::same_as<T, ControllerBase>) return _children;
        std::vector<std::shared_ptr<T>> children;
        for (const auto& child : _children)
            if (auto found = std::dynamic_pointer_cast<T>(child)) children.push_back(std::move(found));
        return children;
    }

    // Disposes the children class by class, beginning with the class of the first child.
    void Dispose();

private:
    std::shared_ptr<ControllerBase> Find(const std::type_info& type) const;
    std::shared_ptr<ControllerBase> FindInHierarchy(const std::type_info& type) const;
    std::vector<std::shared_ptr<ControllerBase>> FindAll(const std::type_info& type) const;

    std::vector<std::shared_ptr<ControllerBase>> _children;
};

// The part of a controller that doesn't depend on its data. Derive from BaseController, not from this.
class ControllerBase : public stage::Disposable, public ServiceAccess<ControllerBase> {
public:
    // Starts the controller. The callback is called when the controller is ready, which may be before this returns. A
    // second call only logs an error and calls back.
    void Initialize(ResultCallback operationComplete = {});
    bool IsInitialized() const { return _isInitialized; }

    ControllerContainer& Container() { return _container; }
    // Null if this controller isn't the child of another one.
    std::shared_ptr<ControllerBase> Parent() const { return _parent.lock(); }
    std::shared_ptr<FSMState> ParentState() const { return _parentState.lock(); }

    // Shows or hides this controller and all controllers below it. Their transitions run at the same time, and only
    // once, unless AllowInAndOutManyTimes() returns true.
    virtual void StartAutoInTransition(ResultCallback onComplete = {});
    virtual void StartAutoOutTransition(ResultCallback onComplete = {});

    // These functions are called by the code that creates the controller: a factory, a parent controller or an
    // application state.
    void InjectDependencies(std::shared_ptr<ServiceResolver> services, std::shared_ptr<FeatureResolver> features);
    void SetParentController(const std::shared_ptr<ControllerBase>& parent) { _parent = parent; }
    void SetParentState(const std::shared_ptr<FSMState>& state) { _parentState = state; }
    const std::shared_ptr<ServiceResolver>& GetServiceResolver() const { return _serviceResolver; }
    const std::shared_ptr<FeatureResolver>& GetFeatureResolver() const { return _featureResolver; }

    // Returns the name of the class, such as "InboxController".
    std::string ClassName() const;

protected:
    // Starts the controller's work. Has to call back once, immediately or later.
    virtual void OnInitialize(ResultCallback operationComplete) = 0;

    // Runs this controller's own transition, without those of its children.
    virtual void StartAutoIn(ResultCallback onComplete);
    virtual void StartAutoOut(ResultCallback onComplete);
    virtual bool AllowInAndOutManyTimes() const { return false; }

    // Creates a child, which is disposed with this controller. The caller has to initialize it.
    template <IsController T>
    std::shared_ptr<T> Create() {
        return Create(std::make_shared<T>());
    }
    template <IsController T>
    std::shared_ptr<T> Create(std::shared_ptr<T> controller) {
        AddNew(controller);
        return controller;
    }
    template <IsController T, class TData>
        requires(!std::convertible_to<TData, std::shared_ptr<ControllerBase>>)
    std::shared_ptr<T> Create(TData&& data) {
        auto controller = Create<T>();
        controller->InjectData(ShareData<typename T::DataType>(std::forward<TData>(data)));
        return controller;
    }
    void AddController(const std::shared_ptr<ControllerBase>& controller);

    std::shared_ptr<ClientFSM> Fsm() const;

    // Creates a queue that is cancelled when this controller is disposed.
    OperationsQueue CreateOperationQueue(bool enableLogs = false);
    TweensCollection& Tweens() { return _tweenCollection; }

    void ShowLoadingScreen(bool showBlockerBg = true, bool showLoadingImg = true);
    void HideLoadingScreen();
    std::shared_ptr<LoadingScreenController> CreateLoadingScreen(bool dontDestroyOnLoad = false);

    bool MayDispose() override;
    void DisposeOwned() override;

    // AutoViewTransitionIn and AutoViewTransitionOut say whether the automatic transitions can still run.
    // AutoViewTransition says whether this controller's own view takes part in them.
    bool AutoViewTransitionIn = true;
    bool AutoViewTransitionOut = true;
    bool AutoViewTransition = true;

private:
    template <class, class>
    friend class BaseController;
    friend class ViewControllerBase;

    using Start = void (ControllerBase::*)(ResultCallback);
    void AddNew(const std::shared_ptr<ControllerBase>& controller);
    void StartAutoTransition(bool& isDue, Start own, Start children, const char* flowName, ResultCallback onComplete);

    std::shared_ptr<ServiceResolver> _serviceResolver;
    std::shared_ptr<FeatureResolver> _featureResolver;
    std::weak_ptr<ControllerBase> _parent;
    std::weak_ptr<FSMState> _parentState;
    ControllerContainer _container;
    std::shared_ptr<LoadingScreenController> _loadingScreenController;
    TweensCollection _tweenCollection;
    std::vector<OperationsQueue> _operationQueues;
    // Callbacks of automatic transitions that haven't finished.
    std::vector<std::shared_ptr<ResultCallback>> _awaitedTransitions;
    // The data. BaseController knows its type.
    std::shared_ptr<const void> _data;
    bool _isInitialized = false;
    bool _isInitializing = false;
    bool _endsAfterInitialize = false;
};

// A controller with data: BaseController<Mail>, or BaseController<const Mail> if it only reads it.
template <class TData = NoModel, class TBase = ControllerBase>
class BaseController : public TBase {
public:
    using DataType = TData;

    // Returns the data. Empty until InjectData is called.
    FoundData<TData> Data() const { return FoundData<TData>(this->_data.get()); }
    std::shared_ptr<TData> SharedData() const { return {this->_data, Data()}; }
    virtual void InjectData(std::shared_ptr<TData> data) { this->_data = std::move(data); }
};

}  // namespace Foundation
