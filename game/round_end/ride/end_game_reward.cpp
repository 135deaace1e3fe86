/*
 * Handles one reward on the street, from its icon to its flight into a counter. The controller
 * holds the reward and the popup's callback, and gives the view a callback of its own. The view
 * compares its position with the car's on each update and reports once when the car has passed.
 * The controller then tells the popup, and starts the currency effect from the icon.
 */
#include "game/round_end/ride/end_game_reward.h"

#include "framework/texts/currency_utils.h"
#include "game/chests/chest_feature.h"
#include "game/inventory/flights/currency_effects.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/minigames/square_minigame_feature.h"
#include "game/minigames/tokens/token_items.h"
#include "game/round/end_game_summary_feature.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "stage/motion/tween.h"

namespace Engine {

namespace {

// Limits only the particles, not the amount that is counted: a reward of 3 sends 3 particles,
// while one of 250 sends 5 that stand for all 250.
constexpr std::int64_t MostParticles = 5;
// Seconds.
constexpr float SpawnDuration = 0.35f, EffectDuration = 0.5f;

}  // namespace

void EndGameRewardView::Initialize(
    const RoundReward& reward, stage::Ref<stage::Transform> car, std::function<void()> onCollect) {
    _valueTxt->SetText(CurrencyUtils::FormatCurrencyDefault(reward.Amount, 10000));
    _house->SetActive(reward.IsFromHouse);
    _car = std::move(car);
    _onCollect = std::move(onCollect);
}

// Only the horizontal position matters. A reward at x 300 waits while the car is at 300 or less,
// and is collected once the car is beyond that.
void EndGameRewardView::OnUpdate() {
    // Use the car's current position: the window may have been resized.
    if (!_onCollect || !_car || GetTransform().Position().x >= _car->Position().x) return;
    Tweens().Register(stage::Tween::Scale(this, 0, 0.2f).SetEase(stage::Ease::InBack));
    // Empties the member before calling it, so that later updates return at the check above while
    // the view is still shrinking.
    std::exchange(_onCollect, {})();
}

// Must run before the view loads, because OnViewLoaded passes these values on.
void EndGameRewardController::Init(
    const RoundReward& reward, stage::Ref<stage::Transform> car, std::function<void()> onCollect) {
    _reward = reward;
    _car = std::move(car);
    _onCollect = std::move(onCollect);
}

void EndGameRewardController::OnViewLoaded() {
    LoadIcon(WhileAlive([this](const Result<stage::Sprite>& icon) {
        if (icon.HasData()) View()->SetIcon(icon.SharedData());
    }));
    View()->Initialize(_reward, _car, [this] { OnCollect(); });
}

void EndGameRewardController::LoadIcon(const ResultCallbackOf<stage::Sprite>& onLoaded) const {
    // Chests and tokens show their own images. If there are several kinds of chests, the image that loads last stays
    // visible.
    if (_reward.Type == ItemType::Chest) {
        for (const pellavo::Item& chest : ChestsByKind(*GetFeature<EndGameSummaryFeature>()->Data().Response))
            GetFeature<ChestFeature>()->LoadItemSprite(chest, Style::WhiteBold, onLoaded);
    } else if (_reward.Type == ItemType::MinigameToken) {
        // This item exists only to carry the token's id to the sprite loader.
        pellavo::Item token;
        token.set_id(GetFeature<SquareMinigameFeature>()->ActiveMinigame()->ProgressTokenId());
        GetFeature<MinigameTokenFeature>()->LoadItemSprite(token, Style::WhiteBold, onLoaded);
    } else {
        GetService<InventoryBingoService>()->GetCurrencySprite(IconOf(_reward.Type), onLoaded);
    }
}

void EndGameRewardController::OnCollect() {
    // Call back first: this may set up the counter that the reward flies to.
    if (const auto onCollect = std::exchange(_onCollect, {})) onCollect();
    // Without an effect for this type, nothing flies, but the popup has already counted the
    // reward.
    if (const auto effect = GetFeature<CurrencyAnimationEffectFeature>()->MakeEffect(_reward.Type))
        effect->StartEffect({.ParticleAmount = std::clamp<std::int64_t>(_reward.Amount, 0, MostParticles),
            .CurrencyAmount = _reward.Amount,
            .Origin = View()->Icon()->GetRect(),
            .EffectDuration = EffectDuration,
            .SpawnDuration = SpawnDuration,
            .CustomSprite = View()->Icon()->GetSprite()});
}

REGISTER_SCREEN(EndGameRewardView, EndGameRewardController);

}  // namespace Engine
