#include "game/slots/slot_machine_tabs.h"

#include "game/slots/slot_machine_feature.h"

namespace Engine {

STAGE_REGISTER(SlotMachineTabs);

void SlotMachineTabs::OnWake() {
    for (const auto& page : _others)
        _choices += page->OnValueChanged.Subscribe([this](bool isOn) {
            if (isOn) GetFeature<SlotMachineFeature>()->HasChosenPage = true;
        });
}

void SlotMachineTabs::Open() {
    _machine->GetObject().Show();
    if (_balls->IsOn() || !GetFeature<SlotMachineFeature>()->HasChosenPage) _machine->SetOn(true);
    // Hide the ball board's tab last: a tab that is hidden while it is selected stays selected.
    _balls->GetObject().Hide();
}

void SlotMachineTabs::Close() {
    _balls->GetObject().Show();
    if (_machine->IsOn()) _balls->SetOn(true);
    _machine->GetObject().Hide();
}

}  // namespace Engine
