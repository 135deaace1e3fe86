// The views of the minigame in which the player climbs a mast: its rungs, and the popup with the signs for the wind.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <vector>

#include "framework/engine.h"
#include "game/minigames/item_views.h"
#include "game/minigames/minigame_popup.h"
#include "stage/assets/wired_event.h"

namespace Engine {

class RiskRungView final : public BaseView<> {
public:
    // The place on the rung where the climber stands.
    const stage::Ref<stage::RectTransform>& Stand() const { return _stand; }

    // Shows what the rung pays. Mega tokens are hidden if it pays none.
    void Init(std::int64_t credits, std::int64_t megaTokens);
    void SetReached(bool isHere, bool isPassed);

private:
    stage::Ref<stage::RectTransform> _stand;
    stage::Ref<stage::Text> _credits, _megaAmount;
    stage::Ref<stage::Object> _mega, _here, _passed;

    STAGE_DESCRIBE(RiskRungView, (BaseView<>), _stand, _credits, _megaAmount, _mega, _here, _passed)
};

class RiskTiersView final : public BaseView<> {
public:
    // The rungs of the mast, the lowest first.
    const std::vector<stage::Ref<RiskRungView>>& Rungs() const { return _rungs; }

    // Climb and Slide move the climber to a rung. Tier 0 is the deck below the mast.
    void Climb(int tier);
    void Slide(int tier);
    void TieRope(int tier);

private:
    // The server may have more rungs than the mast. The player then stays at the top.
    const stage::Ref<RiskRungView>& RungOf(int tier) const {
        return _rungs[std::min(static_cast<std::size_t>(tier), _rungs.size()) - 1];
    }
    void Move(int tier, float duration, stage::Ease ease);

    std::vector<stage::Ref<RiskRungView>> _rungs;
    stage::Ref<stage::RectTransform> _climber, _deck;
    // The rope, on the rung to which it was last tied. A player who is blown off the mast slides down to this rung.
    stage::Ref<stage::RectTransform> _rope;
    // Seconds.
    float _climbTime = 0.5f, _slideTime = 0.9f;

    STAGE_DESCRIBE(RiskTiersView, (BaseView<>), _rungs, _climber, _deck, _rope, _climbTime, _slideTime)
};

class MinigameRiskPopupView final : public BaseMinigamePopupView {
public:
    struct InternalEvents {
        // Raised with the type of an item, and how much of it the player has found in this game.
        stage::WiredEvent<MinigameItemData> OnItemSumChanged;
        // Raised with the kinds of wind, and the threat that each poses.
        stage::WiredEvent<std::vector<MinigameItemData>> OnSetNoisyItems;
        // Events on which the captain comments.
        stage::WiredEvent<> OnSetFirstTier, OnFirstSafetyTier, OnDanger, OnLose, OnSteal, OnAllCollected;
        STAGE_DESCRIBE(InternalEvents, (), OnItemSumChanged, OnSetNoisyItems, OnSetFirstTier, OnFirstSafetyTier,
            OnDanger, OnLose, OnSteal, OnAllCollected)
    };

    // The portholes, in the board's order.
    std::vector<stage::Ref<MinigameItemCellView>> _cells;
    stage::Ref<RiskTiersView> TiersView;
    // The signs for the wind. The higher the threat, the more signs are visible.
    std::vector<stage::Ref<stage::Object>> _threats;
    // The button with which the player climbs down and ends the game, and the text that says what they get for that.
    stage::Ref<stage::Button> _stealButton;
    stage::Ref<stage::Text> _stealPrize;
    // Seconds from the end of the game until the popup closes. After a fall there is more to read, so it closes later.
    float _closePopupDelay = 2, _fallDelay = 2.8f;
    InternalEvents _events;

    STAGE_DESCRIBE(MinigameRiskPopupView, (BaseMinigamePopupView), _cells, TiersView, _threats, _stealButton,
        _stealPrize, _closePopupDelay, _fallDelay, _events)
};

}  // namespace Engine
