#include "game/shop/shop_feature.h"

#include "framework/ui/popups/toaster_service.h"
#include "game/shell/bingo_actions.h"

namespace Engine {

void ShopFeature::Initialize() {
    GetService<IActionService>()->BindAction(BingoActions::ShowDefaultStore, [this](int tab, ResultCallback done) {
        ShowShopPopup(static_cast<ShopType>(tab), done);
    });
}

void ShopFeature::ShowShopPopup(ShopType, const ResultCallback& onComplete) {
    // Many doors lead here. Whoever tries them all reads it once.
    if (!_note)
        GetService<ToasterService>()->ShowToaster<BaseToasterView>(
            "DefaultToaster", "The shop is still being painted. Until it opens, new levels bring coins and credits.",
            WhileAlive([this](BaseToasterView& note) { _note = &note; }));
    if (onComplete) onComplete({});
}

}  // namespace Engine
