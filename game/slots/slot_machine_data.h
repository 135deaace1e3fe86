// What the slot machine offers: two machines, one for coins and one for credits, each with its bets and its prizes.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "game/inventory/item_type.h"

namespace pellavo {
class Package;
class PregameSlotsFetchResponse;
class PregameSlotsFetchResponse_SlotMachine;
}  // namespace pellavo

namespace Engine {

struct Bet {
    // As the server numbers it.
    int Multiplier = 1;
    int NewPrice = 0;
};

// A line of the table of prizes, for the smallest bet.
struct Payout {
    std::string Id;
    std::vector<std::string> Combination;
    const pellavo::Package* Package;
};

class SlotMachineData final {
public:
    using Machine = pellavo::PregameSlotsFetchResponse_SlotMachine;

    // Begins with the machine that was played last.
    explicit SlotMachineData(std::shared_ptr<pellavo::PregameSlotsFetchResponse> response);

    // Both machines can be played: whoever has none of this shows nothing.
    bool IsComplete() const;

    ItemType SelectedSlotType() const { return _selectedSlotType; }
    void SelectSlotMachine(ItemType type);
    const Machine& MachineOf(ItemType type) const;

    const Bet& CurrentBet() const { return _bets[_currBetId]; }
    const Bet& MaxBet() const { return _bets.back(); }
    // After the largest comes the smallest. Each machine remembers its own.
    void IncreaseBet();
    // In the server's order.
    const std::vector<Payout>& GetAllPayouts() const { return _payouts; }

private:
    Machine& Selected();

    // The player's choices are written into it.
    const std::shared_ptr<pellavo::PregameSlotsFetchResponse> _response;
    ItemType _selectedSlotType;
    std::vector<Bet> _bets;
    std::size_t _currBetId = 0;
    std::vector<Payout> _payouts;
};

}  // namespace Engine
