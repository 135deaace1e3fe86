// Two parts of the shop: a tooltip with the exact amount of a currency, because its counter only says "12.5K", and a
// counter for the player's chests.
#include "framework/texts/currency_utils.h"
#include "framework/ui/view_controller.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/shop/counters/currency_button.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"
#include "stage/system/format.h"

namespace Engine {

class ShopCurrencyTooltipView final : public SubView<> {
public:
    Engine::ItemType ItemType() const { return _type; }
    void SetCurrencyAmount(std::int64_t amount) {
        // Vouchers are counted in cents.
        if (_type == Engine::ItemType::Voucher)
            return _amountText->SetText(stage::Format("{0:$0.00}", static_cast<float>(amount) / 100));
        _amountText->SetText(_commaSeparated ? stage::Format("{0:#,#}", amount) : std::to_string(amount));
        // The format "#,#" turns 0 into an empty text: hide the background, too.
        GetObject().Find<stage::Image>()->SetEnabled(!_amountText->GetText().empty());
    }

private:
    Engine::ItemType _type = Engine::ItemType::Coins;
    stage::Ref<stage::Text> _amountText;
    bool _commaSeparated = true;

    STAGE_DESCRIBE(ShopCurrencyTooltipView, (SubView<>), _type, _amountText, _commaSeparated)
};

class ShopCurrencyTooltipController final : public BaseViewController<ShopCurrencyTooltipView> {
    void OnViewLoaded() override {
        const auto inventory = GetService<InventoryBingoService>();
        Show(*inventory->GetAmount(View()->ItemType()));
        Keep(inventory->Subscribe(View()->ItemType(), [this](const IItemAmountFeature& amount) { Show(amount); }));
    }
    void Show(const IItemAmountFeature& amount) { View()->SetCurrencyAmount(amount.GetAmount()); }
};
REGISTER_SCREEN(ShopCurrencyTooltipView, ShopCurrencyTooltipController);

// Shows how many chests the player has. The lobby has a counter for them, too, but the shop covers it.
class ShopChestsCounterView final : public CurrencyButtonViewBase {
    STAGE_DESCRIBE(ShopChestsCounterView, (CurrencyButtonViewBase))
};
using ShopChestsCounterController = CurrencyWidgetController<ShopChestsCounterView, ItemType::Chest, ShopType::Chests>;
REGISTER_SCREEN(ShopChestsCounterView, ShopChestsCounterController);

}  // namespace Engine
