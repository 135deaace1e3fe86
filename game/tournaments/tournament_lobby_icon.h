// The lobby's way to the tournaments. It tells where the player stands in the short one.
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

    // A minimum of -1 hides it: there is no tournament.
    void ShowLevel(int level, int minimumLevel);
    // -1 stands for no place. Only a better or worse one is celebrated or mourned.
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
    stage::Ref<stage::Text> _prevRank, _newRank, _prevSuffix, _newSuffix;
    // Seen with a place only.
    stage::Ref<stage::Object> _rank;
    std::string _rankUpTrigger = "RankUp";
    std::string _rankDownTrigger = "RankDown";

    // It breathes now and then: seconds between two breaths, and of one.
    float _animeDelayMin = 8;
    float _animeDelayMax = 20;
    stage::Ref<stage::RectTransform> _icon;
    float _targetX = 1.08f;
    float _targetY = 1.08f;
    float _animeBreathDuration = 0.6f;
    stage::Curve _animeCurveX, _animeCurveY;

    STAGE_DESCRIBE(TournamentLobbyIcon, (SubView<>), ShowUserRank, Button, MinLevelTxt, _animator, _prevRank, _newRank,
        _prevSuffix, _newSuffix, _rank, _rankUpTrigger, _rankDownTrigger, _animeDelayMin, _animeDelayMax, _icon,
        _targetX, _targetY, _animeBreathDuration, _animeCurveX, _animeCurveY)
};

class TournamentLobbyIconController final : public BaseViewController<TournamentLobbyIcon> {
    void OnViewLoaded() override;
    void ShowLevel();
    void OnRankChanged(int rank);
    void OnNoMorePopupsToShow();

    // Until nothing lies over it.
    std::optional<int> _newRank;
};

}  // namespace Engine
