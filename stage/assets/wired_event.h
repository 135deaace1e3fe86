// Events whose calls are written in the asset: "when clicked, hide the panel and play the sound".
#pragma once

#include <memory>
#include <vector>

#include "stage/core/describe.h"

namespace stage {

// The calls of one event, in order. Each names an object and an operation of it or of its components:
//
//     "_onClick": [{ "target": "Panel", "call": "Hide" }, { "target": "Title", "call": "Text.SetText", "with": "Bye" }]
//
// Without a target it is the object itself; without "with" the operation gets what the event passes on.
class WiredCalls {
public:
    bool IsEmpty() const { return _calls.empty(); }

    // `passed` is the type of the event's own argument, if it has one.
    void Read(const Json& json, const ValueType* passed, ReadContext& context);
    void WriteTo(Json& json) const;
    void CopyFrom(const WiredCalls& original, const CopyMap& map);
    // One after the other, before it returns. Those whose target is gone are skipped.
    void Run(const void* passed) const;

private:
    struct Call {
        Ref<Entity> target;
        const OperationInfo* operation = nullptr;
        std::shared_ptr<void> constant;
    };
    class Binder;

    std::vector<Call> _calls;
};

template <class... T>
class WiredEvent;

template <>
class WiredEvent<> {
public:
    void Raise() const { _calls.Run(nullptr); }
    bool IsEmpty() const { return _calls.IsEmpty(); }

private:
    friend struct ValueTraits<WiredEvent<>>;
    static const ValueType* Passed() { return nullptr; }
    WiredCalls _calls;
};

template <class T>
class WiredEvent<T> {
public:
    void Raise(const T& value) const { _calls.Run(&value); }
    bool IsEmpty() const { return _calls.IsEmpty(); }

private:
    friend struct ValueTraits<WiredEvent<T>>;
    static const ValueType* Passed() { return &ValueTypeOf<T>(); }
    WiredCalls _calls;
};

template <class... T>
struct ValueTraits<WiredEvent<T...>> {
    using Event = WiredEvent<T...>;
    static constexpr ValueKind Kind = ValueKind::Event;
    static void Read(const Json& json, Event& event, ReadContext& context) {
        event._calls.Read(json, Event::Passed(), context);
    }
    static void Write(Json& json, const Event& event) { event._calls.WriteTo(json); }
    static void Copy(const Event& from, Event& to, const CopyMap& map) { to._calls.CopyFrom(from._calls, map); }
};

}  // namespace stage
