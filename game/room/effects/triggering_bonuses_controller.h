// Plays the effects of bonuses: those triggered by daubs, and those bought before the round.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>

#include "framework/core/delayed_callback_queue.h"
#include "framework/ui/controller.h"
#include "game/round/card_data.h"

namespace pellavo {
class SharedBonus;
class SharedBonus_BurstPoint;
}  // namespace pellavo

namespace Engine {

class BonusAppearController;
class BurstPointController;
class DaubBonusAppearController;

class TriggeringBonusesController final : public BaseController<> {
public:
    // Why a bonus takes effect: the player bought it before the round, it came with the cards, or the player daubed its
    // square. What some bonuses do depends on the cause.
    enum class Cause { Picker, Complementary, Square };

    struct Trigger {
        Cause From = Cause::Square;
        // Multiplies the length of the effects: with 2, they take twice as long.
        float DurationFactor = 1;
        float Delay = 0;
        // The daubed square, if the cause is Square. For other causes, effects begin on the card that they change.
        int CardPosition = 0, SquarePosition = 0;
    };
    // If the bonus names a card, it changes that card, not the card of the trigger.
    void Play(const pellavo::SharedBonus& bonus, const Trigger& trigger);
    // Daubs all lucky numbers at the same time.
    void TriggerLuckyNumbers(
        const std::vector<std::shared_ptr<const pellavo::SharedBonus>>& bonuses, float delay, float durationFactor);
    // Shows the arrival of a bonus that is in the square's data already.
    void ShowOnSquare(int cardPosition, int squarePosition, float delay, float durationFactor, bool isSilent = false);

private:
    void OnInitialize(ResultCallback operationComplete) override;

    void FreeDaub(const pellavo::SharedBonus& bonus, const Trigger& trigger);
    void ShowSecondaryBonus(const pellavo::SharedBonus& bonus, const Trigger& trigger);
    void DaubKeyFragment(const pellavo::SharedBonus& bonus, const Trigger& trigger);
    void Burst(int cardPosition, int squarePosition, const pellavo::SharedBonus_BurstPoint& report);
    void LiftAboveCards(int cardPosition, BurstPointController& burstPoint) const;
    void PlaySequence(int cardPosition, int squarePosition, const pellavo::SharedBonus_BurstPoint& report);
    std::function<stage::Vector3()> PlaceOfSquare(int cardPosition, int squarePosition) const;

    std::map<BonusEffectType, std::shared_ptr<BonusAppearController>> _appearances;
    std::shared_ptr<DaubBonusAppearController> _freeDaub, _explosion, _luckyNumber;
    // The queue in which burst points play one after the other.
    std::optional<DelayedCallbackQueue> _bursts;
};

}  // namespace Engine
