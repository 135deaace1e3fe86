// The two slot machines, one for coins and one for credits, each with its bets and prizes. The player can switch
// between them.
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
    // Multiplies the prizes. The server also identifies the bet by this number.
    int Multiplier = 1;
    int NewPrice = 0;
};

// A row of the pay table, with the prize for a bet whose multiplier is 1.
struct Payout {
    std::string Id;
    std::vector<std::string> Combination;
    const pellavo::Package* Package;
};

class SlotMachineData final {
public:
    using Machine = pellavo::PregameSlotsFetchResponse_SlotMachine;

    // Selects the machine that was played last, or the one for coins if neither has been played.
    explicit SlotMachineData(std::shared_ptr<pellavo::PregameSlotsFetchResponse> response);

    // Whether both machines have bets. Otherwise the slot machine isn't shown.
    bool IsComplete() const;

    ItemType SelectedSlotType() const { return _selectedSlotType; }
    void SelectSlotMachine(ItemType type);
    const Machine& MachineOf(ItemType type) const;

    const Bet& CurrentBet() const { return _bets[_currBetId]; }
    const Bet& MaxBet() const { return _bets.back(); }
    // Selects the next larger bet, or the smallest after the largest. Each machine remembers its own bet.
    void IncreaseBet();
    // All winning combinations with their prizes, in the server's order.
    const std::vector<Payout>& GetAllPayouts() const { return _payouts; }

private:
    Machine& Selected();

    // The server's answer. The bets that the player chooses are stored in it, too.
    const std::shared_ptr<pellavo::PregameSlotsFetchResponse> _response;
    ItemType _selectedSlotType;
    std::vector<Bet> _bets;
    std::size_t _currBetId = 0;
    std::vector<Payout> _payouts;
};

}  // namespace Engine
