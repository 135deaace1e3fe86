// The lobby's button for tournaments. It shows the player's place in the half-hour tournament.
#pragma once

#include <optional>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/session/bingo_actions.h"
#include "stage/motion/animator.h"
#include "stage/screen/text.h"

namespace Engine {

class TournamentLobbyIcon final : public SubView<> {
public:
    enum ButtonState { StateUnlocked, StateLocked };

    // Hides the button if `minimumLevel` is -1, because there is no tournament.
    void ShowLevel(int level, int minimumLevel);
    // Shows the player's place, or hides it if `current` is -1. A change from one place to another is animated.
    void ShowRank(int previous, int current);
    bool ShowsUserRank() const { return ShowUserRank; }

    void OnStart() override { IdleAnimation(); }

private:
    void IdleAnimation();
    void Breathe();

    bool ShowUserRank = true;
    stage::Ref<BingoActionButton> Button;
    stage::Ref<stage::Text> MinLevelTxt;
    stage::Ref<stage::Animator> _animator;
    stage::Ref<stage::Text> _prevRank, _newRank;
    // The part that shows the player's place. Hidden if they have none.
    stage::Ref<stage::Object> _rank;
    std::string _rankUpTrigger = "RankUp";
    std::string _rankDownTrigger = "RankDown";

    // The shortest and the longest pause between two movements of the icon, in seconds.
    float _animeDelayMin = 8;
    float _animeDelayMax = 20;
    stage::Ref<stage::RectTransform> _icon;
    float _targetX = 1.08f;
    float _targetY = 1.08f;
    float _animeBreathDuration = 0.6f;
    stage::Curve _animeCurveX, _animeCurveY;

    STAGE_DESCRIBE(TournamentLobbyIcon, (SubView<>), ShowUserRank, Button, MinLevelTxt, _animator, _prevRank, _newRank,
        _rank, _rankUpTrigger, _rankDownTrigger, _animeDelayMin, _animeDelayMax, _icon, _targetX, _targetY,
        _animeBreathDuration, _animeCurveX, _animeCurveY)
};

class TournamentLobbyIconController final : public BaseViewController<TournamentLobbyIcon> {
    void OnViewLoaded() override;
    void ShowLevel();
    void OnRankChanged(int rank);
    void OnNoMorePopupsToShow();

    // A new place, which is shown when no popup covers the button.
    std::optional<int> _newRank;
};

}  // namespace Engine
