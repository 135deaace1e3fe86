// Uses power-ups: asks the server what one does, changes the cards, and lets its effects fly. What the kinds differ in
// stands in one table; two of them first let the player choose.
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

// An answer's entries in the order of their cards, as messages have none. A key that is no card's number is skipped.
template <class Entries, class Value = typename Entries::mapped_type>
std::map<int, const Value*> ByCard(const Entries& cards) {
    std::map<int, const Value*> sorted;
    for (const auto& [name, value] : cards)
        if (const int card = stage::ReadNumber(name).value_or(0); card > 0) sorted[card] = &value;
    return sorted;
}

// A square or a card that a power-up needs.
class PowerUpChoice : public BaseController<> {
public:
    virtual void Start() = 0;
    // It was made, or the player would rather not.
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
    // Ends an open choice, and the power-up is still there.
    void StopUsing();

    // Begins the cooldown. `show` gets the answer, unless the round has gone meanwhile or the server refuses: then the
    // player has the power-up again.
    template <class TResponse>
    void Send(const google::protobuf::Message& request, std::function<void(const TResponse&)> show) {
        BeginUse();
        GetFeature<PowerUpsFeature>()->template SendPowerUpRequest<TResponse>(
            request, WhileAlive([show = std::move(show)](const auto& answer) { show(answer.Data()); }));
    }
    // Seconds until its effects may begin: the button has a motion of its own.
    float EffectDelay() const;

    // They change the card now. `look` names the template that flies, of which each is loaded once.
    void FreeDaub(
        const std::string& look, int cardPosition, const pellavo::Daub& daub, Origin from, float delay, float speed);
    void AddBonuses(const std::string& look, BonusEffectType effect,
        const std::map<int, const pellavo::UsePowerupSquare*>& squares);
    void AddInstantBingo(const std::string& look, int cardPosition, const pellavo::Daub& square, float delay);
    Origin CenterOf(int cardPosition) const;
    // After the button's own motion, as all effects.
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
    // The one that is open.
    std::shared_ptr<PowerUpChoice> _choice;
    stage::Ref<stage::Object> _cursor;
    // In seconds of the clock's real time.
    double _pressedAt = 0;
};

}  // namespace Engine
