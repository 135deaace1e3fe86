// The mast and its rungs, and the wind that shakes whoever climbs it.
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
    // Where the climber stands.
    const stage::Ref<stage::RectTransform>& Stand() const { return _stand; }

    // Mega tokens wait on the topmost.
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
    // From the lowest.
    const std::vector<stage::Ref<RiskRungView>>& Rungs() const { return _rungs; }

    // 0 is the deck.
    void Climb(int tier);
    void Slide(int tier);
    void TieRope(int tier);

private:
    // The server's ladder may be longer than the mast: then he stays at its top.
    const stage::Ref<RiskRungView>& RungOf(int tier) const {
        return _rungs[std::min(static_cast<std::size_t>(tier), _rungs.size()) - 1];
    }
    void Move(int tier, float duration, stage::Ease ease);

    std::vector<stage::Ref<RiskRungView>> _rungs;
    stage::Ref<stage::RectTransform> _climber, _deck;
    // Hangs beside the rung that it is tied to.
    stage::Ref<stage::RectTransform> _rope;
    // Seconds.
    float _climbTime = 0.5f, _slideTime = 0.9f;

    STAGE_DESCRIBE(RiskTiersView, (BaseView<>), _rungs, _climber, _deck, _rope, _climbTime, _slideTime)
};

class MinigameRiskPopupView final : public BaseMinigamePopupView {
public:
    struct InternalEvents {
        // With what was found, and how much there is of it by now.
        stage::WiredEvent<MinigameItemData> OnItemSumChanged;
        // The kinds of wind, and how much threat each brings.
        stage::WiredEvent<std::vector<MinigameItemData>> OnSetNoisyItems;
        // What the captain says.
        stage::WiredEvent<> OnSetFirstTier, OnFirstSafetyTier, OnDanger, OnLose, OnSteal, OnAllCollected;
        STAGE_DESCRIBE(InternalEvents, (), OnItemSumChanged, OnSetNoisyItems, OnSetFirstTier, OnFirstSafetyTier,
            OnDanger, OnLose, OnSteal, OnAllCollected)
    };

    // The board, in its order.
    std::vector<stage::Ref<MinigameItemCellView>> _cells;
    stage::Ref<RiskTiersView> TiersView;
    // One for each threat that he can bear.
    std::vector<stage::Ref<stage::Object>> _threats;
    // The way down, and what it brings.
    stage::Ref<stage::Button> _stealButton;
    stage::Ref<stage::Text> _stealPrize;
    // Seconds. Whoever is blown off has more to read.
    float _closePopupDelay = 2, _fallDelay = 2.8f;
    InternalEvents _events;

    STAGE_DESCRIBE(MinigameRiskPopupView, (BaseMinigamePopupView), _cells, TiersView, _threats, _stealButton,
        _stealPrize, _closePopupDelay, _fallDelay, _events)
};

}  // namespace Engine
