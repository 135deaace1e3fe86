// Lets the server decide what the fields of a screen show, such as its texts and buttons.
#pragma once

#include <string>
#include <vector>

#include "framework/core/action_service.h"
#include "framework/core/base_engine_behaviour.h"
#include "framework/ui/view.h"
#include "framework/ui/widgets/extended_button.h"
#include "stage/core/ordered_map.h"
#include "stage/screen/text.h"

namespace Foundation {

struct ContextFieldData {
    std::string Type, Value, SubValue, Text, ID;
};

class ContextData {
public:
    static constexpr std::string_view ReferenceType = "reference";
    static constexpr int NoState = -1;

    // If an entry has the type "reference", its value is the key of another entry. It then gets the type and the value
    // of that entry.
    explicit ContextData(stage::OrderedMap<std::string, ContextFieldData> context, int initialState = NoState);

    const stage::OrderedMap<std::string, ContextFieldData>& Context() const { return _context; }
    // Returns the state that the view shows first, for ViewBase::SetState.
    int InitialState() const { return _initialState; }

private:
    stage::OrderedMap<std::string, ContextFieldData> _context;
    int _initialState;
};

// A field of the view that the server can fill.
class ContextField : public BaseEngineBehaviour {
public:
    const std::string& Key() const { return _key; }
    void UpdateKey(std::string newKey) { _key = std::move(newKey); }

    virtual bool SupportText() const { return false; }
    virtual void SetContext(ViewBase& callerView, const ContextFieldData& data) = 0;

private:
    std::string _key;
    STAGE_DESCRIBE(ContextField, (BaseEngineBehaviour), _key)
};

class TextContextField final : public ContextField {
public:
    bool SupportText() const override { return static_cast<bool>(_text); }
    void SetContext(ViewBase& callerView, const ContextFieldData& data) override;

private:
    stage::Ref<stage::Text> _text;
    STAGE_DESCRIBE(TextContextField, (ContextField), _text)
};

class ActionButtonContextField : public ContextField {
public:
    bool SupportText() const override { return _button && _button->SupportText(); }
    void SetContext(ViewBase& callerView, const ContextFieldData& data) override;

protected:
    stage::Ref<ExtendedButton> _button;
    STAGE_DESCRIBE(ActionButtonContextField, (ContextField), _button)
};

// Fills the fields one after another. If a field throws an exception, logs it and continues with the next field.
void InjectContext(ViewBase& view, const std::vector<stage::Ref<ContextField>>& fields, const ContextData& context);

// A view with fields that the server can fill.
template <class TData = NoModel, class TBase = ViewBase>
class ContextView : public BaseView<TData, TBase> {
    using Base = BaseView<TData, TBase>;

public:
    void InjectContext(const ContextData& context) { Foundation::InjectContext(*this, _contextFields, context); }
    void AddContextField(const stage::Ref<ContextField>& field) {
        if (std::find(_contextFields.begin(), _contextFields.end(), field) == _contextFields.end())
            _contextFields.push_back(field);
    }

private:
    std::vector<stage::Ref<ContextField>> _contextFields;
    STAGE_DESCRIBE(ContextView, (Base), _contextFields)
};

}  // namespace Foundation
