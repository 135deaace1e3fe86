/*
 * Shows the tournament button in the lobby: locked, open or hidden by level, with the player's
 * place and an idle movement of the icon. The controller passes level changes straight to the view
 * but holds a new place in `_newRank` until no popup is active. The place shown last is kept in
 * TournamentFeature, not here, so a newly loaded button can still animate from it. The idle
 * movement is a loop in which IdleAnimation and Breathe start each other.
 */
#include "game/tournaments/tournament_lobby_icon.h"

#include "framework/ui/popups/popup_service.h"
#include "framework/ui/shown.h"
#include "game/player/user_level_feature.h"
#include "game/tournaments/tournament_feature.h"
#include "stage/core/stage.h"
#include "stage/system/random.h"
#include "stage/widgets/idle_animations.h"

namespace Engine {

REGISTER_SCREEN(TournamentLobbyIcon, TournamentLobbyIconController);

namespace {

std::string TextOf(int rank) { return rank > 0 ? std::to_string(rank) : std::string(); }

}  // namespace

void TournamentLobbyIcon::ShowLevel(int level, int minimumLevel) {
    const bool isOpen = minimumLevel >= 0 && level >= minimumLevel;
    GetObject().SetActive(minimumLevel >= 0);
    Button->SetInteractable(isOpen);
    MinLevelTxt->SetText("Level " + std::to_string(minimumLevel));
    SetState(isOpen ? StateUnlocked : StateLocked);
}

void TournamentLobbyIcon::ShowRank(int previous, int current) {
    if (_prevRank) _prevRank->SetText(TextOf(previous));
    if (_newRank) _newRank->SetText(TextOf(current));
    SetShown(_rank, current > 0);
    // Animates only between two known, different places. In all other cases the texts change
    // without a trigger.
    if (!_animator || previous < 1 || current < 1 || previous == current) return;
    // A smaller number is a better place, so going from 5 to 3 is a move up.
    _animator->SetTrigger(current < previous ? _rankUpTrigger : _rankDownTrigger);
}

void TournamentLobbyIcon::IdleAnimation() {
    if (!_icon) return;
    // Each round starts from the normal size, wherever the curves ended.
    _icon->SetLocalScale({1, 1, 1});
    const float pause = stage::Get<stage::Random>().Range(_animeDelayMin, _animeDelayMax);
    // While idle animations are paused, this only waits for another random pause and then checks
    // again.
    Tweens().Register(stage::Tween::Sequence().Wait(pause).SetTarget(this).OnComplete(
        [this] { stage::Get<stage::IdleAnimations>().ArePaused() ? IdleAnimation() : Breathe(); }));
}

void TournamentLobbyIcon::Breathe() {
    const auto breathe = [this](float target, const stage::Curve& curve, auto apply) {
        return stage::Tween::Value(0, 1, _animeBreathDuration,
            [this, target, curve, apply](float part) {
                stage::Vector3 scale = _icon->LocalScale();
                // With a target of 1.08, a curve value of 0.5 gives a scale of 1.04. Only one axis
                // is changed, so the two tweens that run together don't overwrite each other.
                apply(scale) = 1 + (target - 1) * curve.Evaluate(part);
                _icon->SetLocalScale(scale);
            })
            .SetTarget(this)
            .SetEase(stage::Ease::Linear);
    };
    Tweens().Register(
        stage::Tween::Sequence()
            .Append(breathe(_targetX, _animeCurveX, [](stage::Vector3& scale) -> float& { return scale.x; }))
            .Join(breathe(_targetY, _animeCurveY, [](stage::Vector3& scale) -> float& { return scale.y; }))
            .SetTarget(this)
            .OnComplete([this] { IdleAnimation(); }));
}

void TournamentLobbyIconController::OnViewLoaded() {
    const auto tournaments = GetFeature<TournamentFeature>();
    Keep(tournaments->OnFeatureInitialized.Subscribe([this] { ShowLevel(); }));
    Keep(tournaments->OnTournamentUpdated.Subscribe([this](const TournamentData& tournament) {
        ShowLevel();
        // A period has begun or ended, so the place that the button shows is out of date.
        if (tournament.DisplayType() == TournamentDisplay::Daily) OnRankChanged(-1);
    }));
    Keep(GetFeature<UserLevelFeature>()->OnUserLevelChanged.Subscribe([this](auto&&...) { ShowLevel(); }));
    Keep(tournaments->OnRankChanged.Subscribe([this](int, int rank) { OnRankChanged(rank); }));
    Keep(tournaments->OnResetRank.Subscribe([this] { OnRankChanged(-1); }));
    Keep(GetPopupService()->OnNoMorePopupsToShow.Subscribe([this] { OnNoMorePopupsToShow(); }));
    ShowLevel();
    // Passes the same place twice, so the last shown one appears without animation. The call below
    // can then animate from it.
    View()->ShowRank(tournaments->LastShownRank, tournaments->LastShownRank);
    // The player may be back from a round that has changed their place.
    OnRankChanged(tournaments->KnownRank());
}

void TournamentLobbyIconController::ShowLevel() {
    View()->ShowLevel(GetFeature<UserLevelFeature>()->Userlevel(), GetFeature<TournamentFeature>()->GetMinimumLevel());
}

void TournamentLobbyIconController::OnRankChanged(int rank) {
    if (!View()->ShowsUserRank()) return;
    // A newer place replaces one that is still waiting, so only the latest is shown once the
    // popups are gone.
    _newRank = rank;
    OnNoMorePopupsToShow();
}

void TournamentLobbyIconController::OnNoMorePopupsToShow() {
    if (!_newRank || GetPopupService()->IsActiveAnyPopup()) return;
    // Stores the new place as the last shown one and passes the old one to the view in the same
    // step.
    View()->ShowRank(std::exchange(GetFeature<TournamentFeature>()->LastShownRank, *_newRank), *_newRank);
    // Without this, the same place would be shown again whenever the popups run out.
    _newRank.reset();
}

}  // namespace Engine
