/*
 * Reads the calls of an event from JSON, ties each to an operation of its target and runs them
 * when the event is raised. Read makes one slot per written call and asks the context for the
 * target. A Binder, kept in the callback, fills the slot when the object is known, which may be
 * after Read has returned. A slot without a target, because of a mistake or because the target is
 * gone, is passed over by WriteTo, CopyFrom and Run.
 */
#include "stage/assets/wired_event.h"

#include "stage/core/json.h"
#include "stage/core/log.h"
#include "stage/scene/object.h"

namespace stage {

namespace {

const TypeInfo& TypeOf(const Entity& entity) {
    const auto* component = dynamic_cast<const Component*>(&entity);
    return component ? component->GetType() : TypeInfo::Of<Object>();
}

// Whether values of this type may refer to objects. If so, the copy of a template needs its own values, which refer to
// the copied objects.
bool HoldsReferences(const ValueType& type) {
    // Records count as holding references without a look at their fields. At worst, a constant is
    // copied that could have been shared.
    switch (type.Kind) {
        case ValueKind::Object:
        case ValueKind::Component:
        case ValueKind::Record:
        case ValueKind::Event: return true;
        case ValueKind::List: return HoldsReferences(*type.Element());
        default: return false;
    }
}

}  // namespace

// Chooses the operation of a call when the target of the call is known.
class WiredCalls::Binder {
public:
    // Expects that "call" is a text, which Read has checked. The binder copies the JSON it needs,
    // because Bind may run after the document is gone. The context is held by reference and must
    // still exist then.
    Binder(const Json& json, const ValueType* passed, ReadContext& context)
        : _name(json["call"].get<std::string>()),
          _hasConstant(json.contains("with")),
          _passed(passed),
          _context(context) {
        if (_hasConstant) _constant = json["with"];
        // "Text.SetText" becomes the class "Text" and the name "SetText".
        if (const std::size_t dot = _name.rfind('.'); dot != std::string::npos) {
            _className = _name.substr(0, dot);
            _name.erase(0, dot + 1);
        }
    }

    void Bind(Object& object, Call& call) {
        if (_className.empty() || _className == TypeInfo::Of<Object>().Name()) Try(object);
        for (const auto& component : object.Components()) {
            const TypeInfo& type = component->GetType();
            if (_className.empty() || _className == type.Name() || _className == type.FullName()) Try(*component);
        }
        if (_found.empty())
            return Report(object, !_isKnown ? "is unknown: neither the object nor its components can do this"
                                  : _hasConstant
                                      ? "takes no value"
                                      : "needs a value that this event does not pass; give it one in \"with\"");
        // Several components of an object may have an operation of this name. All components have SetEnabled, for
        // example.
        if (_found.size() > 1 && _className.empty())
            return Report(object, "fits several of its components; write the class, too: Class." + _name);
        // If a class was given, several of its components may fit. The first one is taken.
        call = _found.front();
        if (!_hasConstant) return;
        ReadContext::At at(_context, "with");
        // The value is read this late because its type is that of the operation's argument. The
        // argument exists here: with a constant, Try refuses operations that take nothing.
        call.constant = call.operation->Argument->Make();
        call.operation->Argument->Read(_constant, call.constant.get(), _context);
    }

private:
    void Try(Entity& target) {
        for (const OperationInfo& operation : TypeOf(target).Operations()) {
            if (operation.Name != _name) continue;
            _isKnown = true;
            // Without "with", the operation must take nothing or exactly the type that the event
            // passes. No value is converted.
            const bool fits = _hasConstant
                                  ? operation.Argument != nullptr
                                  : !operation.Argument || (_passed && _passed->Type == operation.Argument->Type);
            if (fits) {
                _found.push_back({&target, &operation, nullptr});
                return;
            }
        }
    }

    void Report(const Object& object, const std::string& what) {
        ReadContext::At at(_context, "call");
        _context.Report(_name + " on \"" + object.Name() + "\" " + what);
    }

    std::string _name, _className;
    bool _hasConstant;
    Json _constant;
    const ValueType* _passed;
    ReadContext& _context;
    std::vector<Call> _found;
    bool _isKnown = false;
};

void WiredCalls::Read(const Json& json, const ValueType* passed, ReadContext& context) {
    // A single call needn't be in a list.
    const std::size_t count = json.is_array() ? json.size() : 1;
    // The callbacks below hold the `this` pointer and an index, so this object must not move, nor
    // its list shrink, until the targets have been found.
    _calls.assign(count, {});
    for (std::size_t i = 0; i < count; ++i) {
        ReadContext::At at(context, std::to_string(i));
        const Json& call = json.is_array() ? json[i] : json;
        if (!call.is_object() || !call.contains("call") || !call["call"].is_string()) {
            context.Report(R"(expected a call such as { "target": "Title", "call": "Hide" })");
            continue;
        }
        for (const auto& [key, value] : call.items())
            if (key != "target" && key != "call" && key != "with")
                context.Report("a call has no key \"" + key + "\", only \"target\", \"call\" and \"with\"");
        const std::string target =
            call.contains("target") && call["target"].is_string() ? call["target"].get<std::string>() : "";
        context.FindObject(target, [this, i, binder = Binder(call, passed, context)](Object* object) mutable {
            if (object) binder.Bind(*object, _calls[i]);
        });
    }
}

void WiredCalls::WriteTo(Json& json) const {
    json = Json::array();
    for (const Call& call : _calls) {
        // An unbound call has no operation either, so this test must come before the operation is
        // used.
        if (!call.target) continue;
        Json& written = json.emplace_back();
        detail::WriteReference(written["target"], call.target.Get());
        written["call"] = call.operation->Name;
        if (call.constant) call.operation->Argument->WriteTo(written["with"], call.constant.get());
    }
}

void WiredCalls::CopyFrom(const WiredCalls& original, const CopyMap& map) {
    _calls = original._calls;
    for (Call& call : _calls) {
        if (!call.target) continue;
        call.target = map(call.target.Get());
        if (!call.constant || !HoldsReferences(*call.operation->Argument)) continue;
        // The copied calls share their constants with the original. Copying into a new value keeps
        // the original's references unchanged.
        const auto constant = call.operation->Argument->Make();
        call.operation->Argument->Copy(call.constant.get(), constant.get(), map);
        call.constant = constant;
    }
}

void WiredCalls::Run(const void* passed) const {
    for (const Call& call : _calls) {
        Entity* target = call.target.Get();
        if (!target) continue;
        // An exception ends just this call; the following ones still run. The operation gets the
        // address of the complete object, which dynamic_cast to void* returns.
        try {
            (*call.operation)(dynamic_cast<void*>(target), call.constant ? call.constant.get() : passed);
        } catch (...) {
            // Asks the reference again, because the operation may have destroyed the target before
            // it threw.
            LogCurrentException(
                std::string(call.operation->Name) + " on " + PathOf(call.target.Get()) + ", called by an event");
        }
    }
}

}  // namespace stage
