// The shop. It is being built; until then its doors say so.
#pragma once

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/engine.h"
#include "stage/core/enum.h"
#include "stage/core/event.h"
#include "stage/core/ref.h"

namespace Foundation {
class BaseToasterView;
}

namespace Engine {

enum class ShopType { BingoCredits, Coins, Powerups, Gems, Boosters, Chests, None };
BOOST_DESCRIBE_ENUM(ShopType, BingoCredits, Coins, Powerups, Gems, Boosters, Chests, None)

class ShopFeature final : public BaseFeature {
public:
    stage::Event<> OnSalesUpdated;

    bool HasSale(ShopType) const { return false; }
    bool HasFreeClaim(ShopType) const { return false; }
    bool IsShopPopupOpen() const { return false; }
    // Hands over what was paid for and never delivered.
    void TryToRestorePurchasing() {}
    void ShowShopPopup(ShopType type, const ResultCallback& onComplete = {});

private:
    void Initialize() override;

    stage::Ref<BaseToasterView> _note;
};

}  // namespace Engine
