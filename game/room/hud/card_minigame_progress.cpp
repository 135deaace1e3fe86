// The race's medal: a button that shows the race in a room. Its ring shows the progress to the next prize, and its
// lantern burns down with each ball. Lanterns that the player wins fly to this medal.
#include "framework/ui/shown.h"
#include "framework/ui/sound_service.h"
#include "framework/ui/view_controller.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/inventory/flights/fly_animation.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/rows/package_view.h"
#include "game/race/card_minigame_assets.h"
#include "game/race/card_minigame_feature.h"
#include "game/race/card_minigame_model.h"
#include "game/race/room_race_feature.h"
#include "game/race/screens/prize_icon.h"
#include "game/race/screens/race_clock.h"
#include "game/room/board/board_controller.h"
#include "game/room/board/board_view.h"
#include "game/room/board/card_controller.h"
#include "game/room/find_in_room.h"
#include "game/room/play/show_safely.h"
#include "game/round/balls_line_feature.h"
#include "game/round/bingo_feature.h"
#include "game/round/room_feature.h"
#include "stage/motion/clip_player.h"

namespace Engine {

class CardMinigameProgressView final : public SubView<> {
public:
    void SetProgress(float current, float total, bool canDrive) {
        _progressBar->SetFillAmount(std::min(current / total, 1.0f));
        _progressText->SetText(
            std::to_string(static_cast<int>(current)) + "/" + std::to_string(static_cast<int>(total)));
        SetShown(_counting, !canDrive);
        SetShown(_drive, canDrive);
    }
    void SetTokenProgress(float part) { _tokenProgress->SetFillAmount(part); }
    void PlayCollectAnimation() { _collectAnimation->Play(); }

    const stage::Ref<ExtendedButton>& Button() const { return _button; }
    const stage::Ref<PackageView>& Package() const { return _package; }
    const stage::Ref<stage::Image>& TokenProgress() const { return _tokenProgress; }
    const stage::Ref<RaceClock>& Timer() const { return _timer; }

    int MaxAnimationTokens = 10;
    // Seconds.
    float AnimationInterval = 0.2f;

private:
    stage::Ref<stage::Image> _progressBar, _tokenProgress;
    stage::Ref<stage::Text> _progressText;
    // Only one of these is visible: the progress to the next prize, or the sign that the player can burn lanterns to
    // move on in the race.
    stage::Ref<stage::Object> _counting, _drive;
    stage::Ref<PackageView> _package;
    stage::Ref<stage::ClipPlayer> _collectAnimation;
    stage::Ref<ExtendedButton> _button;
    stage::Ref<RaceClock> _timer;

    STAGE_DESCRIBE(CardMinigameProgressView, (SubView<>), _progressBar, _tokenProgress, _progressText, _counting,
        _drive, _package, _collectAnimation, _button, _timer, MaxAnimationTokens, AnimationInterval)
};

class CardMinigameProgressController final : public BaseViewController<CardMinigameProgressView> {
    void OnViewLoaded() override;
    // Null if there is no race in this room, or if its images aren't loaded.
    std::shared_ptr<const CardMinigameGameConfigModel> Config() const {
        const auto race = GetFeature<RoomRaceFeature>();
        return race->CardMinigameGameAssets() ? race->CardMinigameConfig() : nullptr;
    }
    void ShowRace();
    void UpdateProgress();
    void OnBallAppeared(const BallsLineData& balls);
    void OnTokensWon(int cardPosition, int tokens);
    void OnClick();

    const CardMinigameStopModel* _currentMilestone = nullptr;
    bool _buttonsReverted = false;
};
REGISTER_SCREEN(CardMinigameProgressView, CardMinigameProgressController);

void CardMinigameProgressController::OnViewLoaded() {
    Keep(GetFeature<CardMinigameFeature>()->OnCardMinigameProgressUpdate.Subscribe([this] { UpdateProgress(); }));
    Keep(GetFeature<BingoFeature>()->OnCardMinigameTokensWon.Subscribe(
        [this](int card, int tokens) { ShowSafely([&] { OnTokensWon(card, tokens); }); }));
    Keep(GetFeature<BallsLineFeature>()->OnBallAppeared.Subscribe(
        [this](const BallsLineData& balls) { ShowSafely([&] { OnBallAppeared(balls); }); }));
    Keep(GetFeature<RoomRaceFeature>()->OnRaceChanged.Subscribe([this] { ShowRace(); }));
    Keep(GetFeature<RoomFeature>()->OnRoomStateChanged.Subscribe([this](RoomSubState) { ShowRace(); }));
    Keep(View()->Button()->OnClick.Subscribe([this] { OnClick(); }));
    ShowRace();
}

void CardMinigameProgressController::ShowRace() {
    if (!View()) return;
    View()->GetObject().SetActive(Config() != nullptr);
    _currentMilestone = nullptr;
    if (Config()) View()->Timer()->Show(*Config()->CardMinigame);
    UpdateProgress();
}

// Shows the progress that the player would have after burning all lanterns, including those of this round.
void CardMinigameProgressController::UpdateProgress() {
    if (!View() || !Config()) return;
    const auto races = GetFeature<CardMinigameFeature>();
    const auto race = races->Newest(Config()->CardMinigame);
    const auto [milestone, previous] = race->GetNextMilestoneInfo();
    if (std::exchange(_currentMilestone, &milestone) != &milestone)
        ShowPrizeIcon(*GetService<InventoryBingoService>(), *milestone.Items, *View()->Package());
    const std::int64_t tokens = races->GetCardMinigameTokensAmount(*race) + races->TokensWonInRound();
    // In a race with an end, the lanterns for each prize are counted from the start of the race, not from the previous
    // prize.
    const int from = race->Config->IsFinite ? 0 : previous;
    const float current = race->Progress - static_cast<float>(from) + static_cast<float>(tokens);
    const auto total = static_cast<float>(milestone.ProgressRequired - from);
    const RoomSubState state = GetFeature<RoomFeature>()->CurrentRoomSubState();
    View()->SetProgress(current, total, state == RoomSubState::PurchaseCards && current >= total);
    if (state != RoomSubState::Game) View()->SetTokenProgress(1);
}

void CardMinigameProgressController::OnBallAppeared(const BallsLineData& balls) {
    if (!View() || !Config() || GetFeature<RoomFeature>()->CurrentRoomSubState() != RoomSubState::Game) return;
    View()->SetTokenProgress(Config()->PartLeft(balls.CurrentBallIndex));
    const auto board = FindInRoom<BoardController>(*this);
    if (Config()->TokensLeft(balls.CurrentBallIndex) > 0 || !board || std::exchange(_buttonsReverted, true)) return;
    for (const auto& card : board->CardControllers()) card->GetCardBaseView()->RevertCustomBingoButtonSprites();
}

void CardMinigameProgressController::OnTokensWon(int cardPosition, int tokens) {
    const auto board = FindInRoom<BoardController>(*this);
    const auto card = board ? board->GetCard(cardPosition) : nullptr;
    if (!View() || !Config() || !card) return;
    const auto cardView = card->GetCardBaseView();
    const auto& button = cardView->BingoButton();
    const stage::Vector3 from = button ? button->GetTransform().Position() : cardView->GetTransform().Position();
    // Add the flying lanterns to the medal, not to the row of medals: there, the other medals would make room for them.
    for (int i = 0; i < std::min(tokens, View()->MaxAnimationTokens); ++i)
        Create<FlyFromToAnimationController>()->InitAnimation(
            from, &View()->TokenProgress()->GetTransform(), View()->GetObject(),
            GetFeature<RoomRaceFeature>()->CardMinigameGameAssets()->Token(),
            [this, isFirst = i == 0] {
                if (!View()) return;
                if (isFirst) UpdateProgress();
                View()->PlayCollectAnimation();
            },
            View()->AnimationInterval * static_cast<float>(i));
    GetSoundService()->LoadAndPlaySound("sfx_token_fly");
}

void CardMinigameProgressController::OnClick() {
    if (Config()) GetFeature<CardMinigameFeature>()->ShowPopup(Config()->CardMinigame);
}

}  // namespace Engine
