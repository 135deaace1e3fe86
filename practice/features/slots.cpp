// The slot machines in the rooms, for players who have their cards and are waiting for the first ball.
#include <algorithm>
#include <iterator>

#include "practice/handlers.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/rooms/instance.h"
#include "practice/rooms/rooms.h"
#include "practice/server.h"
#include "practice/slots.pb.h"
#include "practice/wallet.h"
#include "protocol/bundles/items.h"
#include "protocol/cmdDataPregameSlotsFetch.pb.h"
#include "protocol/cmdDataSlotMachineSpin.pb.h"

namespace practice {

namespace {

// Below this level there are no slot machines: new players have plenty of other things to look at while they wait for a
// round.
constexpr int LevelToSpin = 8;

constexpr int Reels = 3;
// How many milliseconds before a round the slot machines are locked, so that players can see the end of their last
// spin.
constexpr int LockedBeforeRound = 5000;
constexpr int CannotPay = 3;

// Three of the same symbol pay `pays` times the price. This happens in `chance` of 10,000 spins.
struct Symbol {
    const char* name;
    int pays;
    std::uint32_t chance;
};
constexpr Symbol Symbols[] = {
    {"lemon", 2, 1700}, {"coins", 5, 500}, {"bell", 12, 120}, {"clover", 30, 30}, {"gem", 100, 8}};
constexpr std::uint32_t AllSpins = 10'000;
constexpr std::size_t Exciting = 2;

struct Machine {
    const char* hri;
    const char* currency;
    int price;
    std::vector<int> bets;
};
const Machine Machines[] = {{"coins", "coins", 100, {1, 5, 20, 100}}, {"credits", "bingoCredits", 1, {1, 5, 25}}};

void DescribeMachine(Player& player, const Machine& machine, pellavo::PregameSlotsFetchResponse::SlotMachine& told) {
    const LastSpins& last = player.Recall<LastSpins>();
    const auto bet = last.bets().find(machine.hri);
    told.set_hri(machine.hri);
    told.set_numreels(Reels);
    told.set_pricecurrency(machine.currency);
    told.set_lastbetmultiplier(bet == last.bets().end() ? 1 : bet->second);
    told.set_lastplayed(last.machine() == machine.hri);
    for (const int multiplier : machine.bets) {
        auto& offer = *told.add_betmultipliers();
        offer.set_multiplier(multiplier);
        offer.set_priceamount(multiplier * machine.price);
    }
    for (const Symbol& symbol : Symbols) {
        auto& line = *told.add_payouts();
        line.set_id(symbol.name);
        for (int i = 0; i < Reels; ++i) line.add_combination(symbol.name);
        *line.mutable_package()->mutable_items() = MakeItems({{machine.currency, symbol.pays * machine.price}});
    }
}

void FetchMachines(
    Player& player, const pellavo::PregameSlotsFetchRequest&, pellavo::PregameSlotsFetchResponse& answer) {
    // If the answer has no machines, the client shows none, and asks again in the next room.
    if (LevelOf(player) < LevelToSpin) return;
    DescribeMachine(player, Machines[0], *answer.mutable_slotmachinecoins());
    DescribeMachine(player, Machines[1], *answer.mutable_slotmachinebingocredits());
    answer.set_lockthresholdinms(LockedBeforeRound);
}

// Null if the spin wins nothing.
const Symbol* DrawPrize(Server& server) {
    std::uint32_t left = server.Random() % AllSpins;
    for (const Symbol& symbol : Symbols) {
        if (left < symbol.chance) return &symbol;
        left -= symbol.chance;
    }
    return nullptr;
}

// Draws a row that wins nothing. All such rows are equally likely: the server doesn't arrange near misses.
std::vector<std::size_t> DrawRow(Server& server) {
    std::vector<std::size_t> row;
    do {
        row.clear();
        for (int i = 0; i < Reels; ++i) row.push_back(server.Random() % std::size(Symbols));
    } while (row[0] == row[1] && row[1] == row[2]);
    return row;
}

void SpinMachine(
    Player& player, const pellavo::SlotMachineSpinRequest& request, pellavo::SlotMachineSpinResponse& answer) {
    const auto* const machine = std::ranges::find(Machines, request.slotmachine(), &Machine::hri);
    const int bet = request.betmultiplier();
    if (LevelOf(player) < LevelToSpin || machine == std::end(Machines) || !std::ranges::count(machine->bets, bet))
        throw Refusal{CannotPay};
    *answer.mutable_removeditems() = Charge(player, {{machine->currency, bet * machine->price}});

    Server& server = player.GetServer();
    const Symbol* const prize = DrawPrize(server);
    const auto row =
        prize ? std::vector<std::size_t>(Reels, static_cast<std::size_t>(prize - Symbols)) : DrawRow(server);
    const auto any = [&server] { return Symbols[server.Random() % std::size(Symbols)].name; };
    for (const std::size_t symbol : row) {
        auto& reel = *answer.add_reels();
        reel.set_topsymbol(any());
        reel.set_centersymbol(Symbols[symbol].name);
        reel.set_bottomsymbol(any());
    }
    if (row[0] == row[1]) answer.add_anticipationmethods("slow");
    if (row[0] == row[1] && row[0] >= Exciting)
        for (const char* const method : {"delayed", "snap"}) answer.add_anticipationmethods(method);
    if (prize) {
        answer.set_winningpayoutid(prize->name);
        *answer.mutable_receiveditems() = Grant(player, {{machine->currency, prize->pays * bet * machine->price}});
    }
    player.Change<LastSpins>().set_machine(machine->hri);
    (*player.Change<LastSpins>().mutable_bets())[machine->hri] = bet;
    if (Instance* const room = player.GetServer().Part<Rooms>().FindSeat(player)) room->WaitForReels();
}

const Handlers slotHandlers{
    Command("PregameSlotsFetch", FetchMachines),
    Command("SlotMachineSpin", SpinMachine),
};

}  // namespace

}  // namespace practice
