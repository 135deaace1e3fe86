// A switch that is on or off, alone or as one of a group.
#pragma once

#include <vector>

#include "stage/assets/wired_event.h"
#include "stage/core/event.h"
#include "stage/widgets/selectable.h"

namespace stage {

class ToggleGroup;

class Toggle : public Selectable, public PointerClickHandler {
public:
    // Raised only if the value really changes.
    Event<bool> OnValueChanged;

    bool IsOn() const { return _isOn; }
    void SetOn(bool on) { Set(on, true); }
    void SetOnSilently(bool on) { Set(on, false); }
    void SetGroup(Ref<ToggleGroup> group);

    void OnEnable() override;
    void OnDisable() override;
    void OnPointerClick(const PointerEvent& event) override;
    void OnSubmit() override { Flip(); }

private:
    friend class ToggleGroup;
    void Join();
    void Leave();
    void Flip();
    void Set(bool on, bool notifies);
    void ShowMark();

    bool _isOn = false;
    // Seconds.
    double _lastFlip = -1;
    // A graphic that is shown while the toggle is on.
    Ref<Graphic> _mark;
    Ref<ToggleGroup> _group;
    WiredEvent<bool> _onValueChanged;

    STAGE_DESCRIBE(Toggle, (Selectable), SetOn, _isOn, _mark, _group, _onValueChanged)
};

// A group of toggles. At most one of them is on.
class ToggleGroup final : public Component {
public:
    bool AllowsNone() const { return _allowsNone; }
    Toggle* Chosen() const;

private:
    friend class Toggle;
    void TurnOffOthers(Toggle& chosen, bool notifies);

    bool _allowsNone = false;
    std::vector<Ref<Toggle>> _toggles;

    STAGE_DESCRIBE(ToggleGroup, (Component), _allowsNone)
};

STAGE_COMPILED_ONCE(Toggle);
STAGE_COMPILED_ONCE(ToggleGroup);

}  // namespace stage
