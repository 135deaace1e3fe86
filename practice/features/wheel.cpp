// The wheels of fortune in the rooms. All slices are equally likely.
#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/deeds.h"
#include "practice/handlers.h"
#include "practice/player.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "protocol/cmdDataWheelSpin.pb.h"

namespace practice {

namespace {

// Credits. The game's RoomWheelConfig has the same numbers.
constexpr int LowCost = 5, HighCost = 25;

// The list must not be empty, because its size is the divisor. With eight slices, a random number
// of 21 gives index 5.
template <class Slices>
void TurnWheel(Player& player, const Slices& slices, pellavo::WheelSpinResponse& answer) {
    const auto& won = slices.Get(static_cast<int>(player.GetServer().Random() % static_cast<unsigned>(slices.size())));
    answer.set_slice(won.slice());
    *answer.mutable_receiveditems() = Grant(player, won.package().items());
}

void SpinWheel(Player& player, const pellavo::WheelSpinRequest& request, pellavo::WheelSpinResponse& answer) {
    const bool isHigh = request.wheeltype() == "high";
    // Refuse before Charge, because changes are kept even if a handler throws. The check also
    // leaves only "wheels/high" and "wheels/low" as names for free spins.
    if (!isHigh && request.wheeltype() != "low") throw Refusal{};
    // A free spin of the same wheel is used up before credits: a player who holds one in
    // "wheels/high" pays with it instead of 25 credits.
    const std::string freeSpin = "wheels/" + request.wheeltype();
    *answer.mutable_removeditems() =
        Charge(player, Held(player, freeSpin) > 0 ? MakeItems({{freeSpin, 1}})
                                                  : MakeItems({{"bingoCredits", isHigh ? HighCost : LowCost}}));
    if (isHigh) TurnWheel(player, Catalogue().c_wheel_high_stakes(), answer);
    else TurnWheel(player, Catalogue().c_wheel_low_stakes(), answer);
    Count(player, "wheels");
}

const Handlers wheelHandlers{Command("WheelSpin", SpinWheel)};

}  // namespace

}  // namespace practice
