/*
 * Takes a power-up from its start to its effects on the cards. StartUsing() either goes straight
 * to UseImmediately() or opens a choice with its own cursor. Send() closes that stage through
 * BeginUse() and passes the server's answer on, and the methods for daubs, bonuses and bingos then
 * apply it. Card data changes at once, while the animations wait for the rest of the delay that is
 * measured from `_pressedAt`. The controllers of the effects are kept by template name in two maps
 * and reused.
 */
#include "game/room/play/use_power_up_controller.h"

#include <algorithm>

#include "framework/assets/asset_bundles_service.h"
#include "framework/core/timer_service.h"
#include "game/room/board/board_controller.h"
#include "game/room/effects/bonus_appear_controller.h"
#include "game/room/effects/daub_bonus_appear_controller.h"
#include "game/room/effects/round_anim_controller.h"
#include "game/room/find_in_room.h"
#include "game/room/play/power_up_choices.h"
#include "game/room/play/power_up_kinds.h"
#include "game/room/play/power_up_view.h"
#include "game/room/play/show_safely.h"
#include "game/round/board_feature.h"
#include "game/round/daub_feature.h"
#include "game/round/room_config.h"
#include "game/round/room_feature.h"
#include "protocol/sharedDaub.pb.h"
#include "protocol/sharedPowerup.pb.h"
#include "stage/assets/template.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/system/device.h"

namespace Engine {

namespace {

// Searches the card in its present, shuffled order. The result 0 means that the number isn't on
// the card; the code below reads a position of 0 in the same way.
int PositionOfNumber(const CardData& card, int number) {
    for (const auto& [position, square] : card.ShuffledSquares())
        if (square->Number == number) return position;
    return 0;
}

// Copies the bonus, so that an effect can hold it after the server's answer is gone. Only the
// first triggered bonus is used; without one, the result is null.
std::shared_ptr<const pellavo::SharedBonus> FirstBonus(const pellavo::Daub& daub) {
    return daub.triggeredbonuses().empty() ? nullptr
                                           : std::make_shared<const pellavo::SharedBonus>(daub.triggeredbonuses(0));
}

}  // namespace

void UsePowerUpController::OnInitialize(ResultCallback operationComplete) {
    // The choices get a shared pointer to this controller, so it must already be owned by one when
    // it is initialized.
    const auto self = std::static_pointer_cast<UsePowerUpController>(shared_from_this());
    _joker = Create(std::make_shared<JokerChoice>(self));
    _shuffler = Create(std::make_shared<ShufflerChoice>(self));
    for (const auto& choice : {_joker, _shuffler}) static_cast<ControllerBase&>(*choice).Initialize();
    if (const auto& room = GetFeature<RoomFeature>()->Data(); room && room->RoomIdConfig)
        PrepareEffects(*room->RoomIdConfig);
    if (operationComplete) operationComplete({});
}

// Loads the templates in advance. Otherwise, the first effect of a round would start before its template is loaded.
void UsePowerUpController::PrepareEffects(const RoomIdConfigNew& config) {
    // The results aren't needed: looking up a new name is what creates and initializes its
    // controller. Two settings with the same name share one.
    for (const std::string& look : {config.FreeDaubAssetName, config.DoubleFreeDaubAssetName, config.JokerAppearView})
        Animation(_daubs, look);
    for (const std::string& look : {config.CoinAppearAssetName, config.CreditAppearAssetName,
             config.HouseAppearOverAssetName, config.InstantBingoAppear})
        Animation(_bonuses, look);
}

void UsePowerUpController::StartUsing(PowerUpType type) {
    if (type == PowerUpType::Joker) return StartChoice(_joker, "JokerCursor");
    if (type == PowerUpType::Shuffler) return StartChoice(_shuffler, "ShuffleCursor");
    UseImmediately(type, *this);
}

// Sends the player's daubs first, so that they count when the server decides what the power-up does.
void UsePowerUpController::BeginUse() {
    HideCursor();
    // This also makes a cursor useless that is still loading for the choice: the callback in
    // StartChoice() compares the two and gives up.
    _choice = nullptr;
    // For a power-up with a choice, the time counts from the request, not from the press that
    // opened the choice.
    _pressedAt = stage::Get<stage::Clock>().RealTime();
    GetFeature<DaubFeature>()->RequestDaub();
    GetFeature<PowerUpsFeature>()->StartCooling();
}

float UsePowerUpController::EffectDelay() const {
    // The wait for the server is part of the delay. If 1 second is configured and the answer took
    // 0.3, 0.7 are left; if it took 1.5, the effect starts at once. Subtract before narrowing to
    // float, which would lose fractions of a second on a large clock value.
    const auto passed = static_cast<float>(stage::Get<stage::Clock>().RealTime() - _pressedAt);
    return std::max(
        GetFeature<RoomFeature>()->Data()->RoomIdConfig->Animations().DelayBetweenPressingAndPlayingPU - passed, 0.0f);
}

void UsePowerUpController::StartChoice(std::shared_ptr<PowerUpChoice> choice, const std::string& cursorName) {
    GetFeature<PowerUpsFeature>()->Use();
    _choice = std::move(choice);
    _choice->Start();
    const auto assets = GetAssetBundlesService();
    // The choice has already started, so a missing asset costs only the cursor.
    if (!assets->AssetExists(cursorName)) return;
    assets->LoadAsset<stage::Template>(cursorName, WhileAlive([this, meant = _choice](const auto& loaded) {
        // By now the choice may have been made, cancelled or replaced, and then its cursor must
        // not appear. `_cursor` is checked too, because the choice objects are reused: if the
        // joker is opened, cancelled and opened again before the first load ends, both callbacks
        // find the choice they meant. A second cursor would overwrite the reference to the first,
        // which could then no longer be destroyed.
        if (loaded.Failed() || _choice != meant || _cursor) return;
        _cursor = &loaded.SharedData()->Instantiate();
        // Let the cursor appear at the button.
        if (auto* const held = _cursor->FindInChildren<PowerUpCursor>(); held && _button)
            held->GetTransform().SetPosition(_button->Position());
        // Hide the system's pointer only when there is a cursor to replace it. HideCursor() brings
        // it back only if `_cursor` is set.
        stage::Get<stage::Device>().ShowPointer(false);
    }));
}

void UsePowerUpController::StopUsing() {
    HideCursor();
    // Clear `_choice` before calling Stop(), so that a nested call of StopUsing() would find no
    // choice to stop again.
    if (const auto choice = std::exchange(_choice, nullptr)) choice->Stop();
    GetFeature<PowerUpsFeature>()->StopUsing();
}

void UsePowerUpController::HideCursor() {
    if (!_cursor) return;
    std::exchange(_cursor, nullptr)->Destroy();
    stage::Get<stage::Device>().ShowPointer(true);
}

template <class T>
T& UsePowerUpController::Animation(std::map<std::string, std::shared_ptr<T>>& all, const std::string& look) {
    // A new name gets a null entry here, which is filled through the reference. The asset name has
    // to be set before Initialize() runs.
    auto& animation = all[look];
    if (!animation) {
        animation = Create<T>();
        animation->SetDefaultAssetName(look);
        animation->Initialize();
    }
    return *animation;
}

void UsePowerUpController::FreeDaub(const std::string& look, int cardPosition, const pellavo::Daub& daub, Origin from,
    float delay, float durationFactor) {
    const auto card = GetFeature<BoardFeature>()->FindCard(cardPosition);
    if (!card) return;
    // A daub is found by its number, which stays the same wherever a shuffle has moved the square.
    Animation(_daubs, look)
        .Animate(cardPosition, PositionOfNumber(*card, daub.number()), FirstBonus(daub),
            {.From = std::move(from), .Delay = delay, .DurationFactor = durationFactor});
}

void UsePowerUpController::AddBonuses(
    const std::string& look, BonusEffectType effect, const std::map<int, const pellavo::UsePowerupSquare*>& squares) {
    // Read the delay once, so that the bonuses on all cards start together.
    const float delay = EffectDelay();
    for (const auto& [cardPosition, added] : squares) {
        const auto card = GetFeature<BoardFeature>()->FindCard(cardPosition);
        if (!card) continue;
        for (const auto& square : added->squares()) {
            // The answer's position may differ from the square's present place, so translate it
            // first. Skip squares for which there is no place.
            const int position = card->CurrentPosition(square.position());
            if (!position) continue;
            card->AddBonus(position, effect, square.bonus());
            Animation(_bonuses, look).Animate(cardPosition, position, {.Delay = delay});
        }
    }
}

void UsePowerUpController::AddInstantBingo(
    const std::string& look, int cardPosition, const pellavo::Daub& square, float delay) {
    const auto card = GetFeature<BoardFeature>()->FindCard(cardPosition);
    // Without a card, the position stays 0, so the next check covers a missing card and a missing
    // square alike.
    const int position = card ? card->CurrentPosition(square.position()) : 0;
    if (!position) return;
    card->FindSquare(position)->SetInstanceBingo();
    Animation(_bonuses, look).Animate(cardPosition, position, {.From = CenterOf(cardPosition), .Delay = delay});
}

UsePowerUpController::Origin UsePowerUpController::CenterOf(int cardPosition) const {
    const auto card = FindInRoom<BoardController>(*this)->GetCard(cardPosition);
    // Without the card, the Origin is an empty function. Test it before calling it.
    return card ? PlaceOf(card->GetCardBaseView()->GetCenterSquareRect()) : Origin();
}

void UsePowerUpController::ShowCallout(std::function<void(RoundAnimController&)> show) {
    // The timer runs in real time because EffectDelay() measures real time. In game time, a slowed
    // or paused game would let the callout drift away from the other effects.
    GetTimerService()->StartTimer(EffectDelay(), WhileAlive([this, show = std::move(show)] {
        ShowSafely([&] { show(*FindInRoom<RoundAnimController>(*this)); });
    }),
        TimeMode::RealTime);
}

}  // namespace Engine
