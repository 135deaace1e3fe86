// The exact amount of something, where its counter only says "12.5K".
#include "framework/texts/currency_utils.h"
#include "framework/ui/view_controller.h"
#include "game/inventory/inventory_bingo_service.h"
#include "stage/screen/text.h"
#include "stage/system/format.h"

namespace Engine {

class ShopCurrencyTooltipView final : public SubView<> {
public:
    Engine::ItemType ItemType() const { return _type; }
    void SetCurrencyAmount(std::int64_t amount) {
        _amountText->SetText(_commaSeparated ? stage::Format("{0:#,0}", amount) : std::to_string(amount));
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

}  // namespace Engine
