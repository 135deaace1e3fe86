// The slot machine on the screen. It spins the reels, and then the prize flies to the player's counters. The player may
// spin again while a prize is still flying.
#pragma once

#include <memory>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/slots/reel.h"
#include "game/slots/slot_machine_data.h"

namespace pellavo {
class SlotMachineSpinResponse;
}

namespace Engine {

class PendingReward;
class SlotMachineView;

class SlotMachineController final : public BaseViewController<SlotMachineView> {
public:
    std::string DefaultAssetName() const override { return "SlotMachine"; }

    // Raised when a spin got no result from the server. The machine then disappears until the next time the player buys
    // cards.
    stage::Event<> OnSpinRefused;

private:
    using Answer = std::shared_ptr<const pellavo::SlotMachineSpinResponse>;
    enum class State { ReadyToSpin, StartSpin, StopSpin, FinalizeSpin };

    void OnViewLoaded() override;
    void OnChildrenDisposed() override;
    void InitializeAutoInTransition() override {}
    void Open();
    void OnUpdate(double seconds);
    void SelectSlotMachine(ItemType type);
    void ShowBet();
    void OnSpinClicked();
    void OnSpinAnswered(const Answer& answer, const std::shared_ptr<PendingReward>& prize);
    void OnSpinCycleCompleted();

    State _state = State::ReadyToSpin;
    // The answer and the prize of the current spin.
    Answer _answer;
    std::shared_ptr<PendingReward> _prize;
};

}  // namespace Engine
