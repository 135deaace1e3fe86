/*
 * Applies a set of keyed entries from the server to the fields of a view. The ContextData
 * constructor first resolves entries that refer to others. InjectContext then looks up each
 * field's key and hands the entry found to that field, which changes its text or button.
 */
#include "framework/ui/view_context.h"

#include "framework/logs/debugger.h"
#include "framework/ui/widgets/action_button.h"

namespace Foundation {

STAGE_REGISTER(TextContextField);
STAGE_REGISTER(ActionButtonContextField);

ContextData::ContextData(stage::OrderedMap<std::string, ContextFieldData> context, int initialState)
    : _context(std::move(context)), _initialState(initialState) {
    // Only the type and the value are copied; the entry keeps its own Text, SubValue and ID. A
    // reference to "b", where "b" has the value "5", ends up with the value "5". If the key names
    // no entry, nothing changes.
    for (auto& [key, field] : _context) {
        const ContextFieldData* named = field.Type == ReferenceType ? _context.Find(field.Value) : nullptr;
        if (!named) continue;
        field.Type = named->Type;
        field.Value = named->Value;
    }
}

void TextContextField::SetContext(ViewBase&, const ContextFieldData& data) {
    if (_text) _text->SetText(data.Value);
}

void ActionButtonContextField::SetContext(ViewBase& callerView, const ContextFieldData& data) {
    if (const auto button = _button.As<ActionButtonBase>()) button->SetContext(callerView, data, Key());
}

void InjectContext(ViewBase& view, const std::vector<stage::Ref<ContextField>>& fields, const ContextData& context) {
    if (context.InitialState() != ContextData::NoState) view.SetState(context.InitialState());
    for (std::size_t i = 0; i < fields.size(); ++i) {
        const std::string where =
            "name: " + view.GetType().Name() + ", " + view.GetObject().Name() + ", i: " + std::to_string(i);
        if (!fields[i]) {
            Debugger::LogError("[View][Base] InjectContext, _contextFields[i] == null", where);
            continue;
        }
        if (fields[i]->Key().empty())
            Debugger::LogError("[View][Base] InjectContext, _contextFields[i].Key is null or empty", where);
        const ContextFieldData* data = context.Context().Find(fields[i]->Key());
        // A field without an entry keeps what it shows, and this isn't logged.
        if (!data) continue;
        try {
            fields[i]->SetContext(view, *data);
        } catch (...) {
            Debugger::LogError("[View][Base] InjectContext, catch exception", where);
            Debugger::LogException();
        }
    }
}

}  // namespace Foundation
