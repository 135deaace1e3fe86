// Uses power-ups: asks the server what a power-up does, changes the cards, and shows the effects. Power-ups that work
// immediately are listed in power_up_kinds.cpp. The two for which the player first chooses a square or a card are in
// power_up_choices.cpp.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>

#include "framework/core/socket_service.h"
#include "framework/engine.h"
#include "framework/ui/controller.h"
#include "game/round/card_data.h"
#include "game/round/power_ups_feature.h"
#include "stage/system/numbers.h"

namespace pellavo {
class Daub;
class UsePowerupSquare;
}  // namespace pellavo

namespace Engine {

class BonusAppearController;
class DaubBonusAppearController;
class RoomIdConfigNew;
class RoundAnimController;

// Sorts an answer's entries by card, because maps in messages have no order. Skips keys that aren't the number of a
// card.
template <class Entries, class Value = typename Entries::mapped_type>
std::map<int, const Value*> ByCard(const Entries& cards) {
    std::map<int, const Value*> sorted;
    for (const auto& [name, value] : cards)
        if (const int card = stage::ReadNumber(name).value_or(0); card > 0) sorted[card] = &value;
    return sorted;
}

// Lets the player choose a square or a card for a power-up.
class PowerUpChoice : public BaseController<> {
public:
    virtual void Start() = 0;
    // Ends the choice, whether or not the player has made it.
    virtual void Stop() = 0;

private:
    void OnInitialize(ResultCallback operationComplete) override {
        if (operationComplete) operationComplete({});
    }
};

class UsePowerUpController final : public BaseController<> {
public:
    using Origin = std::function<stage::Vector3()>;

    void SetButton(const stage::Ref<stage::RectTransform>& button) { _button = button; }
    const stage::Ref<stage::RectTransform>& Button() const { return _button; }

    void StartUsing(PowerUpType type);
    // Cancels an open choice. The player keeps the power-up.
    void StopUsing();

    // Sends the request and starts the cooldown. `show` receives the answer, unless the round's screen has closed by
    // then. If the request fails, `show` isn't called, and the player gets the power-up back.
    template <class TResponse>
    void Send(const google::protobuf::Message& request, std::function<void(const TResponse&)> show) {
        BeginUse();
        GetFeature<PowerUpsFeature>()->template SendPowerUpRequest<TResponse>(
            request, WhileAlive([show = std::move(show)](const auto& answer) { show(answer.Data()); }));
    }
    // Seconds until effects may start: the button's own animation plays first.
    float EffectDelay() const;

    // FreeDaub, AddBonuses and AddInstantBingo change the card immediately. `look` names the template of the effect,
    // which is loaded only once.
    void FreeDaub(
        const std::string& look, int cardPosition, const pellavo::Daub& daub, Origin from, float delay, float speed);
    void AddBonuses(const std::string& look, BonusEffectType effect,
        const std::map<int, const pellavo::UsePowerupSquare*>& squares);
    void AddInstantBingo(const std::string& look, int cardPosition, const pellavo::Daub& square, float delay);
    Origin CenterOf(int cardPosition) const;
    // Shows a callout after the button's own animation.
    void ShowCallout(std::function<void(RoundAnimController&)> show);

private:
    void OnInitialize(ResultCallback operationComplete) override;
    void OnDispose() override { HideCursor(); }
    void BeginUse();

    void StartChoice(std::shared_ptr<PowerUpChoice> choice, const std::string& cursorName);
    void HideCursor();

    template <class T>
    T& Animation(std::map<std::string, std::shared_ptr<T>>& all, const std::string& look);
    void PrepareEffects(const RoomIdConfigNew& config);

    stage::Ref<stage::RectTransform> _button;
    std::map<std::string, std::shared_ptr<DaubBonusAppearController>> _daubs;
    std::map<std::string, std::shared_ptr<BonusAppearController>> _bonuses;
    std::shared_ptr<PowerUpChoice> _joker, _shuffler;
    // The open choice, or null.
    std::shared_ptr<PowerUpChoice> _choice;
    stage::Ref<stage::Object> _cursor;
    // The time when the power-up was used, in seconds of Clock::RealTime().
    double _pressedAt = 0;
};

}  // namespace Engine
