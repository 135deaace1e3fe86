// The popup where the player trades several copies of a jigsaw piece for the next piece of the set.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/collections/collection_data.h"

namespace Engine {

class TradeUpPopupView;

class TradeUpPopupController final : public BasePopupController<TradeUpPopupView, const CollectionData> {
    void OnViewLoaded() override;
    void Go(int steps);
    void ShowPair();
    void ShowCounts();
    void Trade();

    // The position of the left piece in the set.
    int _place = 0;
    bool _isTrading = false;
};

}  // namespace Engine
