// The card of a quest: its task, its progress, and its reward. After a claim, the card of a repeatable quest shows the
// cooldown.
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
    // Raised when the card is ready to be put on the board, and when it has disappeared from the board.
    stage::Event<> OnLoaded, OnHidden;
    // Raised when the animation of the claimed reward has ended.
    stage::Event<> OnClaimed;

    bool IsClaiming() const { return _isClaiming; }
    bool IsHiding() const { return _isHiding; }
    // Whether the cooldown that this card shows is over, so that a new card has to replace it.
    bool IsCooldownOver() const;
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
    bool _showsCooldown = false;
    bool _isHiding = false;
};

}  // namespace Engine
