// One of several options, chosen from a list that opens above everything.
#pragma once

#include "stage/assets/template.h"
#include "stage/assets/wired_event.h"
#include "stage/core/event.h"
#include "stage/screen/text.h"
#include "stage/widgets/button.h"
#include "stage/widgets/focusable.h"

namespace stage {

// A line of the open list.
class DropdownOption final : public Button {
public:
    Event<> OnHovered;

    void Show(const std::string& text, bool isChosen);
    void OnPointerEnter(const PointerEvent& event) override;
    // How much wider than its text it is.
    float SpareWidth() const;
    float TextWidth() const { return _label ? _label->PreferredWidth() : 0; }

private:
    Ref<Text> _label;
    // Shown on the chosen one.
    Ref<Graphic> _mark;

    STAGE_DESCRIBE(DropdownOption, (Button), _label, _mark)
};

class Dropdown final : public Focusable, public PointerClickHandler {
public:
    // With the place of the option; only when another one is chosen.
    Event<int> OnValueChanged;

    const std::vector<std::string>& Options() const { return _options; }
    // The first is chosen, silently.
    void SetOptions(std::vector<std::string> options);
    int Value() const { return _value; }
    void SetValue(int value) { Set(value, true); }
    void SetValueSilently(int value) { Set(value, false); }
    // Empty when there are no options.
    std::string ChosenText() const;

    bool IsOpen() const { return _sheet && _sheet->IsActive(); }
    void Open();
    void Close();

    void OnWake() override;
    void OnLateUpdate() override;
    void OnDisable() override;
    void OnPointerClick(const PointerEvent& event) override;
    bool OnStroke(const Input::Stroke& stroke) override;
    void OnSubmit() override { Open(); }

private:
    void Set(int value, bool tells);
    void Choose(int value);
    void ShowChosen();
    void ReadKeys();
    void Highlight(int option);
    // And scrolls there.
    void GoTo(int option);
    void FillList();
    // Below the widget, or above it where there is more room.
    void PlaceList();

    std::vector<std::string> _options;
    int _value = 0;
    Ref<Text> _label;
    // The look of the open list, with one DropdownOption in it. Nothing for the usual one.
    std::shared_ptr<const Template> _list;
    WiredEvent<int> _onValueChanged;

    // Covers the screen while the list is open, so that a click beside it closes it.
    Ref<Object> _sheet;
    Ref<Object> _openList;
    std::vector<Ref<DropdownOption>> _lines;
    int _highlighted = -1;
    Subscriptions _whileOpen;

    STAGE_DESCRIBE(Dropdown, (Focusable), Open, Close, SetValue, _options, _value, _label, _list, _onValueChanged)
};

STAGE_COMPILED_ONCE(DropdownOption);
STAGE_COMPILED_ONCE(Dropdown);

}  // namespace stage
