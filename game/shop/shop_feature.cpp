#include "game/shop/shop_feature.h"

#include "framework/ui/popups/toaster_service.h"

namespace Engine {

void ShopFeature::Initialize() {}

void ShopFeature::ShowShopPopup(ShopType, const ResultCallback& onComplete) {
    GetService<ToasterService>()->ShowToaster("DefaultToaster", "The shop is still being painted. It opens soon.");
    if (onComplete) onComplete({});
}

}  // namespace Engine
