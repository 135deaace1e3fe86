// The button for buying a pack. It shows the price, the loyalty points and stamps that the purchase earns, and a
// voucher if the player could pay with vouchers. Any template can include it as "shop/PurchaseButton"; the screen
// around it says what it sells:
//
//     View()->_buyButton->InjectShopPack(*pack);
//
// After a purchase, a parcel shows the items. If your screen shows the items itself, take the reward from the result,
// and no parcel appears:
//
//     Keep(View()->_buyButton->OnPurchaseCompleted.Subscribe([this](PurchaseResult& result) {
//         if (const auto reward = result.TakeReward()) reward->ShowIn(*View()->_rewards);
//     }));
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/inventory/rows/package_view.h"
#include "game/loyalty/loyalty_feature_assets.h"
#include "game/payments/purchase_result.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"

namespace Engine {

struct PackModel;

enum class PurchaseButtonShowOptions { ShowVoucher, ShowLSP, ShowPunchCard, ShowCashback };
BOOST_DESCRIBE_ENUM(PurchaseButtonShowOptions, ShowVoucher, ShowLSP, ShowPunchCard, ShowCashback)

class PurchaseButtonView final : public SubView<> {
public:
    stage::Event<> OnShopPackInjected;
    // Raised for every purchase that began with this button, whether it succeeded or failed.
    stage::Event<PurchaseResult&> OnPurchaseCompleted;

    // Sells a pack from the catalogue. The button doesn't copy or own `pack`, so it must stay alive. The shop also
    // passes its model of the pack.
    void InjectShopPack(const IShopPack& pack, std::shared_ptr<const PackModel> model = {}, std::string messageId = {});
    // Sells an offer that isn't in the catalogue. The button shares ownership of it.
    void InjectShopPack(std::shared_ptr<const IShopPack> pack, std::string messageId = {});

    const std::shared_ptr<const IShopPack>& ShopPack() const { return _shopPack; }
    const std::shared_ptr<const Engine::PackModel>& PackModel() const { return _packModel; }
    const std::string& MessageId() const { return _messageId; }
    bool Shows(PurchaseButtonShowOptions option) const;

    void SetLoyalty(int loyaltyLevel, int points);
    void SetStampImage(std::shared_ptr<const stage::Sprite> full, std::shared_ptr<const stage::Sprite> single);

    // Puts a white disc behind each currency of the price.
    void PutPriceOnDiscs();

    stage::Ref<ExtendedButton> Button;
    // The price: PriceText for real money, VcPackageView for the game's own currencies.
    stage::Ref<PackageView> VcPackageView;
    stage::Ref<stage::Text> PriceText;
    std::string PricePrefix = "$";
    stage::Ref<stage::Object> VoucherIcon, CashbackContainer, StampContainer, StampFullContainer;
    stage::Ref<stage::Text> CashbackText, StampText;

private:
    std::vector<PurchaseButtonShowOptions> ShowOptions;
    stage::Ref<stage::Object> _loyaltyContainer;
    stage::Ref<stage::Image> _loyaltyIcon;
    stage::Ref<stage::Text> _loyaltyPointsText;
    std::string _loyaltyPrefix = "+";
    std::shared_ptr<const LoyaltyFeatureAssets> _loyaltyAssets;
    stage::Ref<stage::Image> _stampFullImage, _stampImage;
    std::shared_ptr<const stage::Sprite> _disc;

    std::shared_ptr<const IShopPack> _shopPack;
    std::shared_ptr<const Engine::PackModel> _packModel;
    std::string _messageId;

    STAGE_DESCRIBE(PurchaseButtonView, (SubView<>), Button, VcPackageView, PriceText, PricePrefix, VoucherIcon,
        CashbackContainer, StampContainer, StampFullContainer, CashbackText, StampText, ShowOptions, _loyaltyContainer,
        _loyaltyIcon, _loyaltyPointsText, _loyaltyPrefix, _loyaltyAssets, _stampFullImage, _stampImage, _disc)
};

}  // namespace Engine

namespace stage {
STAGE_COMPILED_ONCE(Engine::PurchaseButtonView);
}
