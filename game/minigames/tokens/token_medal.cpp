/*
 * Builds the medal for the room's active minigame and keeps it in step with the tokens and the
 * round. Loading the view picks a skin, registers the token as a landing target and subscribes to
 * inventory, room and button events. Landings and changes lead to UpdateProgress, which reads the
 * progress afresh from the minigame instead of counting tokens itself. The controller also looks
 * the minigame up on each use, so its handlers have to cope with null.
 */
#include "game/minigames/tokens/token_medal.h"

#include <algorithm>

#include "framework/ui/into_image.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "framework/ui/shown.h"
#include "framework/ui/sound_service.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/minigames/minigame_config.h"
#include "game/minigames/square_minigame_feature.h"
#include "game/minigames/tokens/token_targets.h"
#include "game/round/room_feature.h"

namespace Engine {

REGISTER_SCREEN(MinigameTokenProgressView, MinigameTokenProgressController);

STAGE_REGISTER(MinigameTokenProgress);

stage::Ref<MinigameTokenProgress> MinigameTokenProgress::Show(std::initializer_list<Look> looks, stage::Object& place) {
    const auto* const look = std::ranges::find_if(looks, [](const Look& each) { return each != nullptr; });
    if (look == looks.end()) return {};
    return (*look)->Instantiate(&place).Find<MinigameTokenProgress>();
}

void MinigameTokenProgress::SetProgress(const MinigameProgress& progress) {
    _ring->SetFillAmount(progress.Part());
    // The percentage is capped at 100 and cut, not rounded: a part of 0.999 shows 99. The count is
    // capped too, so 12 tokens of 10 show as 10/10.
    _amount->SetText(ShowPercents ? std::to_string(static_cast<int>(std::min(progress.Part(), 1.f) * 100))
                                  : std::to_string(std::min(progress.Amount, progress.Total)) + "/" +
                                        std::to_string(progress.Total));
}

void MinigameTokenProgress::ChangeState(State state) {
    SetShown(_progressContainer, state == State::Progress);
    SetShown(_readyContainer, state == State::Ready);
    SetShown(_playContainer, state == State::Play);
}

void MinigameTokenProgress::Hop() {
    if (_animation) _animation->Play();
}

void MinigameTokenProgressView::SetProgressSkin(const MinigameConfig* game) {
    // Removes the previous skin first, so that a second call doesn't leave two in the parent.
    if (_currentProgress) _currentProgress->GetObject().Destroy();
    // The order is the preference: the game's icon skin, then its progress bar skin, then the
    // view's default. Without a game, only the default is left.
    _currentProgress = MinigameTokenProgress::Show(
        {game ? game->TokenIconSkinPrefab() : nullptr, game ? game->TokenProgressBarSkinPrefab() : nullptr,
            _defaultProgressSkinPrefab},
        *_progressSkinParent);
}

const std::shared_ptr<BaseMinigameController>& MinigameTokenProgressController::Minigame() const {
    return GetFeature<SquareMinigameFeature>()->ActiveMinigame();
}

void MinigameTokenProgressController::OnViewLoaded() {
    View()->GetObject().SetActive(Minigame() != nullptr);
    if (!Minigame()) return;
    const auto minigames = GetFeature<SquareMinigameFeature>();
    // If the game's own look and the usual one are both missing, hide the medal.
    View()->SetProgressSkin(Minigame()->MinigameConfig().get());
    // Returning here also skips the subscriptions below, whose handlers use Skin() without
    // checking it.
    if (!View()->Skin()) return View()->GetObject().SetActive(false);
    const auto& token = View()->Skin()->Token();
    minigames->GetTokenNormalSprite(Minigame()->ProgressTokenId(), IntoImage(token));
    Keep(GetFeature<TokenTargets>()->Register(
        Minigame()->ProgressTokenId(), token->GetRect(), [this] { OnTokenLanded(); }));
    Keep(GetService<InventoryBingoService>()->Subscribe(
        ItemType::MinigameToken, [this](const IItemAmountFeature&) { UpdateProgress(); }));
    Keep(GetFeature<RoomFeature>()->OnRoomStateChanged.Subscribe([this](RoomSubState) { UpdateProgress(); }));
    Keep(View()->PlayButton()->OnClick.Subscribe([this] { OnPlayButtonClick(); }));
    UpdateProgress();
}

void MinigameTokenProgressController::UpdateProgress() {
    if (!View() || !Minigame()) return;
    using enum MinigameTokenProgress::State;
    const MinigameProgress progress = Minigame()->GetProgress();
    const RoomSubState state = GetFeature<RoomFeature>()->CurrentRoomSubState();
    View()->Skin()->SetProgress(progress);
    // A full medal shows Play only during PurchaseCards, and Ready in any other room state.
    View()->Skin()->ChangeState(!progress.IsCompleted()                ? Progress
                                : state == RoomSubState::PurchaseCards ? Play
                                                                       : Ready);
    // Seeing the medal incomplete arms the sound again for the next time it fills.
    if (!progress.IsCompleted()) _canPlayProgressFullSound = true;
}

void MinigameTokenProgressController::OnTokenLanded() {
    if (!View()) return;
    View()->Skin()->Hop();
    UpdateProgress();
    const bool isPlaying = GetFeature<RoomFeature>()->CurrentRoomSubState() == RoomSubState::Game;
    // The exchange must stay last, because it clears the flag: a landing outside the round, or one
    // that leaves the medal short, must not use up the sound. Further tokens that land on a full
    // medal find the flag cleared and stay silent.
    if (isPlaying && Minigame() && Minigame()->IsCompleteProgress() && std::exchange(_canPlayProgressFullSound, false))
        GetSoundService()->LoadAndPlaySound("sfx_progress_full");
}

void MinigameTokenProgressController::OnPlayButtonClick() {
    // When the player leaves the room, the minigame is gone, but its medal may still be visible for a moment.
    if (!Minigame()) return;
    Minigame()->ShowStartNote();
    const bool isBreak = GetFeature<RoomFeature>()->CurrentRoomSubState() == RoomSubState::PurchaseCards;
    // Starting needs the break, a full medal and the minigame's consent. If one is lacking, the
    // press opens the info popup.
    if (!isBreak || !Minigame()->IsCompleteProgress() || !Minigame()->CanStart()) return Minigame()->TryOpenInfoPopup();
    ShowLoadingScreen();
    Minigame()->StartMinigame(WhileAlive([this](const Result<>& started) {
        HideLoadingScreen();
        if (started.Failed()) GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
    }));
}

}  // namespace Engine
