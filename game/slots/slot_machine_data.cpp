/*
 * Presents one of the two fetched machines as a sorted list of bets and a pay table. Selecting a
 * machine rebuilds both lists, and the choices are written back into the answer, so each machine
 * finds its own bet again after a switch.
 */
#include "game/slots/slot_machine_data.h"

#include <algorithm>
#include <array>

#include "protocol/cmdDataPregameSlotsFetch.pb.h"

namespace Engine {

SlotMachineData::SlotMachineData(std::shared_ptr<pellavo::PregameSlotsFetchResponse> response)
    : _response(std::move(response)) {
    SelectSlotMachine(_response->slotmachinebingocredits().lastplayed() ? ItemType::BingoCredits : ItemType::Coins);
}

bool SlotMachineData::IsComplete() const {
    return std::ranges::all_of(std::array{ItemType::Coins, ItemType::BingoCredits},
        [this](ItemType type) { return !MachineOf(type).betmultipliers().empty(); });
}

const SlotMachineData::Machine& SlotMachineData::MachineOf(ItemType type) const {
    return type == ItemType::Coins ? _response->slotmachinecoins() : _response->slotmachinebingocredits();
}

SlotMachineData::Machine& SlotMachineData::Selected() {
    return _selectedSlotType == ItemType::Coins ? *_response->mutable_slotmachinecoins()
                                                : *_response->mutable_slotmachinebingocredits();
}

void SlotMachineData::SelectSlotMachine(ItemType type) {
    _selectedSlotType = type;
    _response->mutable_slotmachinecoins()->set_lastplayed(type == ItemType::Coins);
    _response->mutable_slotmachinebingocredits()->set_lastplayed(type != ItemType::Coins);
    const Machine& machine = Selected();
    _bets.clear();
    for (const auto& bet : machine.betmultipliers()) _bets.push_back({bet.multiplier(), bet.priceamount()});
    // MaxBet and IncreaseBet rely on ascending multipliers.
    std::ranges::stable_sort(_bets, {}, &Bet::Multiplier);
    const auto last = std::ranges::find(_bets, machine.lastbetmultiplier(), &Bet::Multiplier);
    // If the remembered bet is no longer offered, the smallest is selected.
    _currBetId = last == _bets.end() ? 0 : static_cast<std::size_t>(last - _bets.begin());
    _payouts.clear();
    // The package pointers point into the answer, which this object keeps alive.
    for (const auto& line : machine.payouts())
        _payouts.push_back({line.id(), {line.combination().begin(), line.combination().end()}, &line.package()});
}

void SlotMachineData::IncreaseBet() {
    // With three bets the index runs 0, 1, 2, 0. The list must not be empty, which IsComplete
    // checks for both machines.
    _currBetId = (_currBetId + 1) % _bets.size();
    Selected().set_lastbetmultiplier(CurrentBet().Multiplier);
}

}  // namespace Engine
