/*
 * Shows a race on a bingo card through two small screens. Each controller stores its data and
 * asset names in Init before it starts loading, and hands the finished view to a callback in
 * OnViewLoaded. The token then goes on following the balls of the round, while the reward shows a
 * number that is set once.
 */
#include "game/race/screens/card_minigame_card_tokens.h"

#include "game/race/card_minigame_assets.h"
#include "game/race/card_minigame_model.h"
#include "game/round/balls_line_feature.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"

namespace Engine {

class CardMinigameGameTokenView final : public BaseView<> {
public:
    void SetTier(int tier) {
        // Without assets, the images keep the sprites that they already have.
        if (!_cardMinigameGameAssets) return;
        _empty->SetSprite(_cardMinigameGameAssets->GetEmptyTokenSprite(tier));
        _progress->SetSprite(_cardMinigameGameAssets->GetFullTokenSprite(tier));
    }
    void SetProgress(float part) { _progress->SetFillAmount(part); }

private:
    stage::Ref<stage::Image> _empty, _progress;
    std::shared_ptr<const CardMinigameGameAssets> _cardMinigameGameAssets;

    STAGE_DESCRIBE(CardMinigameGameTokenView, (BaseView<>), _empty, _progress, _cardMinigameGameAssets)
};
REGISTER_SCREEN(CardMinigameGameTokenView, CardMinigameGameTokenController);

// onComplete mustn't be empty, because OnViewLoaded calls it without a check. The reward's
// callback below may be empty.
void CardMinigameGameTokenController::Init(
    std::shared_ptr<const CardMinigameGameConfigModel> config, int tier, Callback onComplete) {
    _cardMinigameConfig = std::move(config);
    _tier = tier;
    _onComplete = std::move(onComplete);
    // The name depends on the race: "LanternRace" gives "LanternRace_GameTokenProgress".
    SetDefaultAssetName(_cardMinigameConfig->CardMinigame->Config->AssetName + "_GameTokenProgress");
    ControllerBase::Initialize();
}

void CardMinigameGameTokenController::OnViewLoaded() {
    if (!_cardMinigameConfig) return;
    View()->SetTier(_tier);
    const auto balls = GetFeature<BallsLineFeature>();
    // Computes the fill from the ball's index, not from the previous fill, so it is right even if
    // a ball was missed.
    Keep(balls->OnBallAppeared.Subscribe([this](const BallsLineData& line) {
        if (View()) View()->SetProgress(_cardMinigameConfig->PartLeft(line.CurrentBallIndex));
    }));
    // The round may have begun already.
    if (const auto& line = balls->Data())
        View()->SetProgress(_cardMinigameConfig->PartLeft(std::max(line->CurrentBallIndex, 0)));
    // Comes last, so that the callback receives a token that already shows its tier and, if the
    // round has begun, the current ball.
    _onComplete(*View());
}

class CardMinigameBingoRewardView final : public BaseView<> {
public:
    void SetValue(int value) { _valueText->SetText("+" + std::to_string(value)); }

private:
    stage::Ref<stage::Text> _valueText;

    STAGE_DESCRIBE(CardMinigameBingoRewardView, (BaseView<>), _valueText)
};
REGISTER_SCREEN(CardMinigameBingoRewardView, CardMinigameBingoRewardController);

void CardMinigameBingoRewardController::Init(const std::string& assetName, int tokens, Callback onComplete) {
    _value = tokens;
    _onComplete = std::move(onComplete);
    // Names the race's own asset first, and then a fixed default that doesn't depend on the race.
    SetConfigAssetName(assetName + "_BingoReward");
    SetDefaultAssetName("LanternRace_BingoReward");
    ControllerBase::Initialize();
}

void CardMinigameBingoRewardController::OnViewLoaded() {
    View()->SetValue(_value);
    if (_onComplete) _onComplete(*View());
}

}  // namespace Engine
