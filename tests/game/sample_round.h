// A round without a server, for tests of screens: the player is in a room, and the test calls each ball.
//
//     SampleRound round;      // the player has joined
//     round.Buy(4);           // or: Buy(4, [](auto& purchase) { … }) for cards with something on them
//     round.Begin();
//     round.CallBall(round.NumberAt(2, 13));
#pragma once

#include <functional>
#include <memory>

#include "game/round/card_data.h"
#include "game/round/power_ups_feature.h"

namespace pellavo {
class PurchaseCardsResponse;
class SharedBonus;
}  // namespace pellavo

namespace practice {
class Server;
}

namespace Engine {

class RoomIdConfigNew;

class SampleRound {
public:
    // Changes the answer, for example to put bonuses on the cards.
    using Change = std::function<void(pellavo::PurchaseCardsResponse& purchase)>;

    // The game must be in a state that can lead to a room. `changeRoom` can change the room's configuration.
    explicit SampleRound(int roomId = 1, const std::function<void(RoomIdConfigNew& config)>& changeRoom = {});

    // Returns what the server would answer to the purchase.
    std::shared_ptr<const pellavo::PurchaseCardsResponse> Deal(int cards, const Change& change = {}) const;
    // Gives the game the cards as if the server had answered the purchase. Call Begin to start the round, and End to
    // end it.
    void Buy(int cards, const Change& change = {});
    // Also deals the cards on this server, which then answers when the player uses power-ups.
    void Buy(int cards, practice::Server& server);
    void Begin();
    void End();
    // Calls any of the 75 balls. Each can be called only once.
    void CallBall(int number);
    void CallNextBall();
    // Act as if a daub had triggered something: PlaceBonus puts a bonus on a square of each card, TriggerEffect carries
    // out an effect such as a free daub or a double payout.
    void PlaceBonus(BonusEffectType bonus);
    void TriggerEffect(BonusEffectType effect);
    // Calls the numbers of all squares with a bonus, so that they can be daubed.
    void CallBonuses();
    // Charges the first burst point of each card by this value, as daubs around it would. It bursts when it is full.
    void ChargeBurstPoints(float value);
    // Acts as if the server had answered a bingo claim for this card, and had announced the bingo.
    void AnswerBingo(int cardPosition, bool isBingo = true);

    // Returns the number that the square shows now. 0 is the free square.
    int NumberAt(int cardPosition, int squarePosition) const;

private:
    void ChangeState(int state);
    // Triggers the bonus on an open square of the card.
    static void Trigger(const CardData& card, const pellavo::SharedBonus& bonus);

    const int _roomId;
    int _bingos = 0;
    float _charge = 0;
};

// Makes this the next power-up of the round, ready to be used. The player gets one more of this kind.
void ChargePowerUp(PowerUpType type, practice::Server& server);

}  // namespace Engine
