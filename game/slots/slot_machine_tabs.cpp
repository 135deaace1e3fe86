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
    // Choose the slot machine's tab before hiding the ball board's tab: a hidden tab would stay selected.
    _balls->GetObject().Hide();
}

void SlotMachineTabs::Close() {
    _balls->GetObject().Show();
    if (_machine->IsOn()) _balls->SetOn(true);
    _machine->GetObject().Hide();
}

}  // namespace Engine
