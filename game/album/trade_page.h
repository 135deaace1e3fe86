// The stall, where the player trades doubles for chests.
#pragma once

#include <memory>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "framework/ui/view_controller.h"
#include "framework/ui/widgets/extended_button.h"
#include "framework/ui/widgets/timer_text.h"
#include "game/album/global_collection_model.h"
#include "game/inventory/price_button.h"

namespace Engine {

// One chest: its price in stars, and how long it is still on cooldown.
class GlobalCollectionTradeChestView final : public BaseView<> {
public:
    stage::Ref<stage::Image> _chestImg;
    stage::Ref<stage::Text> _tradeDuplicatesPrice, _toGoText;
    // At most one of the next three is visible: the trade button, the number of missing stars, or the button that skips
    // the cooldown.
    stage::Ref<ExtendedButton> _tradeButton;
    stage::Ref<stage::Object> _toGo;
    stage::Ref<PriceButton> _skipButton;
    stage::Ref<TimerText> _cooldownTimer;
    stage::Color _availableColor{1, 1, 1, 1}, _notAvailableColor{1, 1, 1, 1};

    STAGE_DESCRIBE(GlobalCollectionTradeChestView, (BaseView<>), _chestImg, _tradeDuplicatesPrice, _toGoText,
        _tradeButton, _toGo, _skipButton, _cooldownTimer, _availableColor, _notAvailableColor)
};

class GlobalCollectionTradeView final : public BaseView<> {
public:
    stage::Ref<ExtendedButton> _backButton;
    // Copied for each chest.
    stage::Ref<GlobalCollectionTradeChestView> _chest;

    std::vector<stage::Ref<GlobalCollectionTradeChestView>> Chests;

    STAGE_DESCRIBE(GlobalCollectionTradeView, (BaseView<>), _backButton, _chest)
};

class GlobalCollectionTradeController final : public BaseViewController<GlobalCollectionTradeView> {
public:
    stage::Event<> OnBack;

    void Open();

private:
    void OnViewLoaded() override;
    void Draw();
    void DrawChest(GlobalCollectionTradeChestView& view, const TradeShopChestModel& chest);
    void Choose(const std::shared_ptr<TradeShopChestModel>& chest);

    std::vector<std::shared_ptr<TradeShopChestModel>> _chests;
};

}  // namespace Engine
