// A dropdown: the player chooses one of several options from a list that opens on top of everything else.
#pragma once

#include "stage/assets/template.h"
#include "stage/assets/wired_event.h"
#include "stage/core/event.h"
#include "stage/screen/text.h"
#include "stage/widgets/button.h"
#include "stage/widgets/focusable.h"

namespace stage {

// A line in the open list of a dropdown.
class DropdownOption final : public Button {
public:
    Event<> OnHovered;

    void Show(const std::string& text, bool isChosen);
    void OnPointerEnter(const PointerEvent& event) override;
    // Returns the width of the line without its label: the space for the mark and the margins.
    float SpareWidth() const;
    float TextWidth() const { return _label ? _label->PreferredWidth() : 0; }

private:
    Ref<Text> _label;
    // A mark, such as a tick, that is shown only on the chosen option.
    Ref<Graphic> _mark;

    STAGE_DESCRIBE(DropdownOption, (Button), _label, _mark)
};

class Dropdown final : public Focusable, public PointerClickHandler {
public:
    // Raised with the index of the chosen option, when the choice has changed.
    Event<int> OnValueChanged;

    const std::vector<std::string>& Options() const { return _options; }
    // Replaces the options, and chooses the first one without raising OnValueChanged.
    void SetOptions(std::vector<std::string> options);
    int Value() const { return _value; }
    void SetValue(int value) { Set(value, true); }
    void SetValueSilently(int value) { Set(value, false); }
    // Empty if there are no options.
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
    void Set(int value, bool notifies);
    void Choose(int value);
    void ShowChosen();
    void ReadKeys();
    void Highlight(int option);
    // Highlights an option and scrolls to it.
    void GoTo(int option);
    void FillList();
    // Places the list below the widget, or above it if there is too little room below and more above.
    void PlaceList();

    std::vector<std::string> _options;
    int _value = 0;
    Ref<Text> _label;
    // The template of the open list, with one DropdownOption in it. If null, the usual one is used.
    std::shared_ptr<const Template> _list;
    WiredEvent<int> _onValueChanged;

    // An invisible button that covers the screen while the list is open. A click outside the list presses it, which
    // closes the list.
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
