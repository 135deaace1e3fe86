// Events whose calls are written in a template: "when clicked, hide the panel and play the sound".
#pragma once

#include <memory>
#include <vector>

#include "stage/core/describe.h"

namespace stage {

// The calls of one event, in order. Each names an object and an operation of it or of its components:
//
//     "_onClick": [{ "target": "Panel", "call": "Hide" }, { "target": "Title", "call": "Text.SetText", "with": "Bye" }]
//
// Without "target", the call is made on the object itself. Without "with", the operation gets the argument of the
// event.
class WiredCalls {
public:
    bool IsEmpty() const { return _calls.empty(); }

    // Reads the calls from JSON. `passed` is the type of the event's own argument, if it has one.
    void Read(const Json& json, const ValueType* passed, ReadContext& context);
    void WriteTo(Json& json) const;
    void CopyFrom(const WiredCalls& original, const CopyMap& map);
    // Makes all calls before it returns. Skips those whose target has been destroyed.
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
