/*
 * Spreads the arrival of bonuses, chests and extras over the seconds left before the balls, by
 * passing delays and a common duration factor to other controllers. Initialization works out
 * _budget and _durationFactor first, because the later steps scale their times by them. The square
 * bonuses come next and leave the start of the latest one in _lastBonusAt, which the bought lucky
 * numbers then take as their delay. Bought and complementary extras share the counter _extras, so
 * that each has its own slot in one sequence. Finally, subscriptions to the shop handle purchases
 * that arrive later, outside this schedule.
 */
#include "game/room/effects/initial_animation_controller.h"

#include <algorithm>

#include "framework/assets/asset_bundles_service.h"
#include "framework/ui/sound_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/chests/chest_feature.h"
#include "game/room/board/board_controller.h"
#include "game/room/effects/bonus_effect_config.h"
#include "game/room/effects/collectibles_animation_controller.h"
#include "game/room/effects/round_anim_controller.h"
#include "game/room/find_in_room.h"
#include "game/room/hud/balls_line.h"
#include "game/room/play/show_safely.h"
#include "game/round/board_feature.h"
#include "game/round/pregame_shop_feature.h"
#include "game/round/room_config.h"
#include "game/round/room_feature.h"
#include "protocol/cmdDataPurchaseCards.pb.h"

namespace Engine {

using Cause = TriggeringBonusesController::Cause;

void InitialAnimationController::OnInitialize(ResultCallback operationComplete) {
    _bonuses = FindInRoom<TriggeringBonusesController>(*this);
    ChooseTimes();
    const RoomData& room = *GetFeature<RoomFeature>()->Data();
    const bool showsStart = !room.CanCatchBall && Times().ShowRoundStartAnimation;
    _start = showsStart ? 0 : Times().RoundStartDurationMultiplier * _budget;
    if (showsStart) FindInRoom<RoundAnimController>(*this)->ShowRoundStartAnimation();
    if (const auto collectibles = FindInRoom<CollectiblesAnimationController>(*this))
        collectibles->Animate(_start + Times().CollectiblesDelayMultiplier * _budget,
            Times().CollectibleDelayPerCardMultiplier * _budget, _durationFactor);
    ShowSquareBonuses();
    ShowChests();
    PlayBoughtExtras();
    FollowLatePurchases();
    // Completes while the animation is still running: the rest happens in timers and load
    // callbacks.
    operationComplete({});
}

const RoomAnimationConfig& InitialAnimationController::Times() const {
    return GetFeature<RoomFeature>()->Data()->RoomIdConfig->Animations();
}

// WhileAlive drops the action once this controller is disposed, so an action may use `this`.
void InitialAnimationController::After(float delay, std::function<void()> action) {
    GetTimerService()->StartTimer(delay, WhileAlive(std::move(action)), TimeMode::RealTime);
}

void InitialAnimationController::ChooseTimes() {
    const auto room = GetFeature<RoomFeature>();
    // Converts milliseconds to seconds. If MinInitialDelay is 3, then 8000 ms left give a _budget
    // of 8, and 1000 ms left give 3. If the initial delay is over, the minimum alone counts, and
    // the event follows at its end.
    _budget = Times().MinInitialDelay;
    if (room->ShouldBeInitialDelayNow())
        _budget = std::max(_budget, static_cast<float>(room->MiliSecondToInitialDelayEnd()) / 1000);
    else After(_budget, [this] { OnInitialDelayFinished.Raise(); });
    const float whole = static_cast<float>(room->Data()->InitialDelayInMs) / 1000;
    // Compares the available time with the room's full delay: 4 of 10 seconds give 0.4, so effects
    // take 40 percent of their normal length, unless MinInitialSpeed is larger. A full delay of 0
    // gives 1 and avoids the division.
    _durationFactor = std::max(whole > 0 ? _budget / whole : 1, Times().MinInitialSpeed);
}

void InitialAnimationController::ShowSquareBonuses() {
    const float whole = static_cast<float>(GetFeature<RoomFeature>()->Data()->InitialDelayInMs) / 1000;
    bool isFirst = true;
    int index = 0;
    for (const auto& [cardPosition, card] : GetFeature<BoardFeature>()->Data()->Cards()) {
        // Count each kind of bonus separately, so that on each card the bonuses of one kind appear at regular
        // intervals.
        int bombs = 0, tokens = 0, others = 0;
        for (const auto& [position, square] : card->ShuffledSquares()) {
            if (!square->Bonus || square->IsLayeredNumber) continue;
            const BonusEffectType effect = square->Bonus->Effect;
            const bool isBomb = effect == BonusEffectType::daubs || effect == BonusEffectType::bonusSquares;
            const bool isToken = square->Bonus->IsToken();
            int& count = isBomb ? bombs : isToken ? tokens : others;
            const float first = isBomb    ? Times().BombsDelayMultiplier
                                : isToken ? Times().TokenDelayMultiplier
                                          : Times().BonusesDelayMultiplier;
            // The first bonus of a kind has count 0 and no extra wait. Say _start is 0, _budget
            // and whole are 10, first is 0.1, the step per card 0.05 and the step per square 0.02.
            // The third bomb on the second card then starts at 1 + 10 * (0.05 + 0.04) = 1.9
            // seconds.
            const float delay = _start + first * _budget +
                                whole * (Times().BonusesDelayPerCardMultiplier * static_cast<float>(index) +
                                            Times().BonusesDelayPerSquareMultiplier * static_cast<float>(count++));
            _lastBonusAt = std::max(_lastBonusAt, delay);
            // One sound stands for all these bonuses, which are started silently below.
            // std::exchange isn't reached for bombs and tokens, so they don't use up the flag.
            if (!isBomb && !isToken && std::exchange(isFirst, false))
                After(delay, [this] { GetSoundService()->LoadAndPlaySound("sfx_Game_start_treasures"); });
            _bonuses->ShowOnSquare(cardPosition, position, delay, _durationFactor, true);
        }
        ++index;
    }
}

void InitialAnimationController::ShowChests() {
    for (const auto& [position, card] : GetFeature<BoardFeature>()->Data()->Cards())
        if (card->HasChest()) ShowChest(*card);
}

// The delay before the chest appears counts from the moment its icon has loaded. If the catalogue
// doesn't know the chest, or the icon can't be loaded, the card gets no chest animation.
void InitialAnimationController::ShowChest(const CardData& card) {
    const auto* const chest = GetFeature<GameContentFeature>()->GetGameContentModel().ChestsByHri.Find(card.ChestHri());
    if (!chest) return;
    const int cardPosition = card.CardPosition;
    const auto show = [this, cardPosition](const Result<stage::Sprite>& icon) {
        if (icon.Failed()) return;
        After(Times().ChestDelayMultiplier * _budget, [this, cardPosition, icon = icon.SharedData()] {
            const auto view = FindInRoom<BoardController>(*this)->GetCard(cardPosition)->GetCardBaseView();
            ShowSafely([&] { view->AnimateChest(icon); });
            // This delay is in plain seconds and isn't scaled by _budget. The view can disappear
            // in the meantime, so it is checked again.
            After(Times().ChestIdleDelayMultiplier, [view] {
                if (view) ShowSafely([&] { view->AnimateChestIdle(); });
            });
        });
    };
    GetFeature<ChestFeature>()->LoadChestIcon(*chest, WhileAlive(show));
}

void InitialAnimationController::PlayBoughtExtras() {
    const auto shop = GetFeature<PregameShopFeature>()->Data();
    if (shop) {
        _bonuses->TriggerLuckyNumbers(shop->TriggeredLuckyNumbers, _lastBonusAt, _durationFactor);
        // The purchases are stored by offer id, so the asset name has to be looked up among the
        // offers. A picker without a matching offer is skipped together with its bonuses.
        for (const auto& [offerId, bonuses] : shop->BoughtPickers)
            for (const auto& offer : shop->PregameShop->offers())
                if (offer.id() == offerId) PlayExtra(offer.assetname(), bonuses, Cause::Picker);
    }
    // Each complementary bonus is an extra of its own. It is copied because PlayExtra still needs
    // it when its timer fires.
    for (const pellavo::SharedBonus* const bonus : GetFeature<BoardFeature>()->Data()->ComplementaryBonuses)
        PlayExtra(bonus->assetname(), {std::make_shared<const pellavo::SharedBonus>(*bonus)}, Cause::Complementary);
}

void InitialAnimationController::PlayExtra(const std::string& assetName, const Bonuses& bonuses, Cause cause) {
    const auto number = static_cast<float>(_extras++);
    // Example for the second extra, number 1, with a _budget of 10: start values of 0.1 and 0.05
    // give 1.5 seconds. If the three values for removal are 0.1, 0.2 and 0.06, it leaves at 3.6
    // seconds.
    const float start = (Times().PickersStartDelayMul + Times().PickersPerEffectStartDelayMul * number) * _budget;
    const float remove = (Times().PickersStartDelayMul + Times().BonusesDelayMultiplier +
                             Times().PickersPerEffectRemoveDelayMul * number) *
                         _budget;
    const float flight = Times().PickersRemoveDurationEffectMul * _budget;
    // Apply the bonuses on time, even if their images can't be loaded.
    After(remove + flight, [this, bonuses, cause] { PlayBonuses(bonuses, cause); });
    const auto assets = GetAssetBundlesService();
    const auto line = FindInRoom<BallsLineController>(*this);
    if (!line || !assets->AssetExists(assetName)) return;
    assets->LoadAsset<BonusEffectConfig>(assetName, WhileAlive([line, start, remove, flight](const auto& config) {
        if (config.Failed() || !config.Data().BallsLineEffect) return;
        line->AddEffect(config.Data().BallsLineEffect, start);
        line->RemoveEffect(remove, flight);
    }));
}

void InitialAnimationController::PlayBonuses(const Bonuses& bonuses, Cause cause) {
    float delay = 0;
    for (const auto& bonus : bonuses) {
        _bonuses->Play(*bonus, {.From = cause, .DurationFactor = _durationFactor, .Delay = delay});
        // Only a free daub makes the following bonuses wait. With a step of 0.5, the list daub,
        // daub, daub gets the delays 0, 0.5 and 1.
        if (bonus->effect() == stage::EnumName(BonusEffectType::daubs)) delay += Times().FreeDaubPUPerCardDelay;
    }
}

void InitialAnimationController::FollowLatePurchases() {
    const auto shop = GetFeature<PregameShopFeature>();
    // A late picker isn't shown beside the balls. Its bonuses are applied at once.
    Keep(shop->OnPickerBought.Subscribe([this](const PregameShopData&, const std::string&, const Bonuses& bonuses) {
        PlayBonuses(bonuses, Cause::Picker);
    }));
    Keep(shop->OnLuckyNumbersBought.Subscribe([this](const PregameShopData& data) {
        _bonuses->TriggerLuckyNumbers(data.TriggeredLuckyNumbers, 0, _durationFactor);
    }));
    Keep(shop->OnSerialBought.Subscribe([this](const PregameShopData&) {
        for (const auto& [cardPosition, card] : GetFeature<BoardFeature>()->Data()->Cards())
            for (const auto& [position, square] : card->ShuffledSquares())
                if (square->Bonus && square->Bonus->Effect == BonusEffectType::bonusSquares)
                    FindInRoom<BoardController>(*this)
                        ->GetSquare(cardPosition, position)
                        ->LoadAssetConfig(WhileAlive([this, cardPosition, position](const Result<>&) {
                            _bonuses->ShowOnSquare(cardPosition, position, 0, _durationFactor);
                        }));
    }));
}

}  // namespace Engine
