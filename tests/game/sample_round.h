// A round without a server, for screens: the player is in a room, and each ball comes when the test says so.
//
//     SampleRound round;      // joined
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

class SampleRound {
public:
    // Puts something on the cards.
    using Change = std::function<void(pellavo::PurchaseCardsResponse& purchase)>;

    // The game must be in a state from which it can go into a room.
    explicit SampleRound(int roomId = 1);

    // What the server would answer to the purchase.
    std::shared_ptr<const pellavo::PurchaseCardsResponse> Deal(int cards, const Change& change = {}) const;
    // As if it had answered so. Begin and End stand for what it tells later.
    void Buy(int cards, const Change& change = {});
    // With a server that plays the same cards, and says what power-ups do.
    void Buy(int cards, practice::Server& server);
    void Begin();
    void End();
    // Any of the 75, once.
    void CallBall(int number);
    void CallNextBall();
    // As if a daub had done it: lays a bonus on a square of each card, frees one, or lets something count double.
    void Lay(BonusEffectType bonus);
    void SetOff(BonusEffectType effect);
    // Whatever lies on a square can be daubed now.
    void CallBonuses();
    // Daubs around them have brought so much. They burst when they are full.
    void ChargeBurstPoints(float value);
    // And to a claim, of which it hears in this way too.
    void AnswerBingo(int cardPosition, bool isBingo = true);

    // What shows there now; 0 is the free square.
    int NumberAt(int cardPosition, int squarePosition) const;

private:
    void ChangeState(int state);
    // On an open square of the card.
    static void Trigger(const CardData& card, const pellavo::SharedBonus& bonus);

    const int _roomId;
    int _bingos = 0;
    float _charge = 0;
};

// The next power-up of a round is of this kind, and ready. The player has one more of them.
void ChargePowerUp(PowerUpType type, practice::Server& server);

}  // namespace Engine
