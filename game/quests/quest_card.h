// One quest on the board: what is asked, how far he is, what it pays. A repeatable one falls asleep on it after a
// claim.
#pragma once

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/inventory/pending_reward.h"
#include "game/quests/quest_models.h"
#include "stage/core/event.h"

namespace Engine {

class QuestCardView;

class QuestCardController final : public BaseViewController<QuestCardView, QuestModel> {
public:
    // The card hangs on the board; it has left.
    stage::Event<> OnLoaded, OnHidden;
    // What it has paid has landed.
    stage::Event<> OnClaimed;

    bool IsClaiming() const { return _isClaiming; }
    bool IsHiding() const { return _isHiding; }
    // The pause after a claim is over: it makes room for a new card.
    bool HasRested() const;
    void Refresh();
    void Hide();

private:
    std::string DefaultAssetName() const override { return "QuestCard"; }
    void OnViewLoaded() override;
    void LoadPictures();
    void ShowReward();
    void Claim(RewardCallback onAnswer);
    int UserRank() const;

    bool _isClaiming = false;
    bool _isAsleep = false;
    bool _isHiding = false;
};

}  // namespace Engine
