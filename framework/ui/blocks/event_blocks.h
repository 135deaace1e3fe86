// Blocks that raise an event at a certain moment. docs/templates.md explains how templates use blocks.
#pragma once

#include <string>
#include <vector>

#include "framework/core/base_engine_behaviour.h"
#include "stage/assets/wired_event.h"
#include "stage/motion/routine.h"

namespace Foundation {

// An event that several other events can trigger.
class EventsHub final : public BaseEngineBehaviour {
public:
    void TriggerEventHub() { OnEvent.Raise(); }

private:
    stage::WiredEvent<> OnEvent;
    STAGE_DESCRIBE(EventsHub, (BaseEngineBehaviour), TriggerEventHub, OnEvent)
};

// Raises an event when its object wakes up, starts, is enabled, disabled or destroyed.
class EventsMono final : public BaseEngineBehaviour {
    void OnWake() override { _events.OnAwake.Raise(); }
    void OnStart() override { _events.OnStart.Raise(); }
    void OnEnable() override { _events.OnEnable.Raise(); }
    void OnDisable() override { _events.OnDisable.Raise(); }
    void OnBaseMonoDestroy() override { _events.OnDestroy.Raise(); }

    struct InternalEvents {
        stage::WiredEvent<> OnAwake, OnStart, OnEnable, OnDisable, OnDestroy;
        STAGE_DESCRIBE(InternalEvents, (), OnAwake, OnStart, OnEnable, OnDisable, OnDestroy)
    };
    InternalEvents _events;
    STAGE_DESCRIBE(EventsMono, (BaseEngineBehaviour), _events)
};

class EventsWithDelay final : public BaseEngineBehaviour {
public:
    // Raises the event after `delay` seconds. If this is called again in the meantime, the event is raised once for
    // each call.
    void TriggerWithDelay(float delay);
    // Cancels the latest call of TriggerWithDelay. Does nothing if the event has been raised since that call, even if
    // an earlier call raised it.
    void StopDelay() { std::exchange(_delay, {}).Stop(); }

private:
    stage::Routine Wait(float delay);

    stage::WiredEvent<> OnEvent;
    stage::RoutineHandle _delay;
    STAGE_DESCRIBE(EventsWithDelay, (BaseEngineBehaviour), TriggerWithDelay, StopDelay, OnEvent)
};

// Runs several steps one after another.
class SequenceDelay final : public BaseEngineBehaviour {
public:
    // Starts the steps. If they are already running, logs an error and runs them a second time, in parallel.
    void Run();
    void Stop();

private:
    struct DelayData {
        float Delay = 0;
        stage::WiredEvent<> OnStart, OnComplete;
        STAGE_DESCRIBE(DelayData, (), Delay, OnStart, OnComplete)
    };
    struct InternalEvents {
        stage::WiredEvent<> OnSequenceRun, OnSequenceComplete, OnSequenceStop;
        STAGE_DESCRIBE(InternalEvents, (), OnSequenceRun, OnSequenceComplete, OnSequenceStop)
    };
    stage::Routine RunSteps();

    std::vector<DelayData> _delays;
    InternalEvents _events;
    stage::RoutineHandle _coroutine;
    STAGE_DESCRIBE(SequenceDelay, (BaseEngineBehaviour), Run, Stop, _delays, _events)
};

// Raises the event that belongs to the current platform.
class PlatformEvents final : public BaseEngineBehaviour {
public:
    void ActivateEvent();
    void OnEnable() override {
        if (_startOnEnable) ActivateEvent();
    }

private:
    bool _startOnEnable = true;
    stage::WiredEvent<> _ifWebApp, _ifFacebook, _ifAndroid, _ifIos, _ifAmazon;
    STAGE_DESCRIBE(PlatformEvents, (BaseEngineBehaviour), ActivateEvent, _startOnEnable, _ifWebApp, _ifFacebook,
        _ifAndroid, _ifIos, _ifAmazon)
};

// The base of blocks that handle each item of a list.
template <class T>
class BaseEnumerator : public BaseEngineBehaviour {
public:
    virtual void Enumerate(const std::vector<T>& items) = 0;

protected:
    virtual void EnumerationStep(const T& item) = 0;
    STAGE_DESCRIBE(BaseEnumerator, (BaseEngineBehaviour))
};

// Handles all items in the same frame.
template <class T>
class BaseEnumeratorInFrame : public BaseEnumerator<T> {
public:
    void Enumerate(const std::vector<T>& items) override {
        for (const T& item : items) this->EnumerationStep(item);
    }
    STAGE_DESCRIBE(BaseEnumeratorInFrame, (BaseEnumerator<T>))
};

struct EnumeratorWithDelayEvents {
    stage::WiredEvent<> OnInit, OnBegin, OnComplete, OnEnd;
    STAGE_DESCRIBE(EnumeratorWithDelayEvents, (), OnInit, OnBegin, OnComplete, OnEnd)
};

// Handles the items one after another, with a delay.
template <class T>
class BaseEnumeratorWithDelay : public BaseEnumerator<T> {
public:
    void Enumerate(const std::vector<T>& items) override { stage::StartRoutine(*this, Walk(items)); }

private:
    stage::Routine Walk(std::vector<T> items) {
        _events.OnInit.Raise();
        co_await stage::WaitForSeconds(_delayOnBegin);
        _events.OnBegin.Raise();
        for (const T& item : items) {
            this->EnumerationStep(item);
            co_await stage::WaitForSeconds(_delayPerItem);
        }
        _events.OnComplete.Raise();
        co_await stage::WaitForSeconds(_delayOnComplete);
        _events.OnEnd.Raise();
    }

    float _delayOnBegin = 0;
    float _delayOnComplete = 0;
    float _delayPerItem = 0;
    EnumeratorWithDelayEvents _events;
    STAGE_DESCRIBE(
        BaseEnumeratorWithDelay, (BaseEnumerator<T>), _delayOnBegin, _delayOnComplete, _delayPerItem, _events)
};

}  // namespace Foundation
