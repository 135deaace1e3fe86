#pragma once

#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "game/room/purchase/pregame_view.h"
#include "game/room/purchase/purchase_cards_number_view.h"
#include "game/room/purchase/room_head_line_view.h"
#include "game/room/purchase/shadow_tier_view.h"
#include "stage/motion/animator.h"

namespace Engine {

class PurchaseCardsView final : public BaseView<> {
public:
    const std::vector<stage::Ref<PurchaseCardsNumberView>>& CardSelectionViews() const { return _cardSelectionViews; }
    const stage::Ref<ShadowTierView>& GetShadowTierView() const { return _shadowTierView; }
    const stage::Ref<RoomHeadLineView>& GetRoomHeadLineView() const { return _roomHeadLineView; }
    const stage::Ref<PreGamePanelView>& GetPreGamePanelView() const { return _preGamePanelView; }

    // The parent of everything that disappears after the purchase, such as the stake and the buttons for cards.
    const stage::Ref<Transition>& Choice() const { return _choice; }

    // Replaces the buttons for cards with the panel that is shown until the round starts.
    void ShowPreGame();

private:
    // The buttons for cards, in the order in which they are shown.
    std::vector<stage::Ref<PurchaseCardsNumberView>> _cardSelectionViews;
    stage::Ref<ShadowTierView> _shadowTierView;
    stage::Ref<RoomHeadLineView> _roomHeadLineView;
    stage::Ref<PreGamePanelView> _preGamePanelView;
    stage::Ref<Transition> _choice;
    stage::Ref<stage::Animator> _toPregameAnimator;
    stage::Ref<stage::Object> _numbersContent;

    STAGE_DESCRIBE(PurchaseCardsView, (BaseView<>), _cardSelectionViews, _shadowTierView, _roomHeadLineView,
        _preGamePanelView, _choice, _toPregameAnimator, _numbersContent)
};

}  // namespace Engine

namespace stage {

STAGE_COMPILED_ONCE(Engine::PurchaseCardsView);

}  // namespace stage
