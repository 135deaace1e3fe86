// A shop that sells several units of one product. Each unit has its own price. When the round starts, the bought units
// are on the player's cards.
#pragma once

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "stage/assets/template.h"
#include "stage/screen/image.h"

namespace Engine {

class BonusEffectConfig;
class PregameShopSerialsView;

class PregameShopSerialsController final : public BaseViewController<PregameShopSerialsView> {
public:
    // Returns false if the template doesn't contain this view.
    bool ShowIn(stage::Object& parent, const stage::Template& look);

private:
    void OnViewLoaded() override;
    void LoadProduct();
    void Buy();
    void ShowOffer();
    void ShowWhetherAffordable();
    void OnSerialBought();
    void FlyTo(const stage::Ref<stage::Image>& unit);
    int CurrentPrice() const;
    bool CanBuyMore() const;

    std::shared_ptr<const BonusEffectConfig> _product;
    stage::Subscriptions _sale;
    bool _isSaleOver = false;
};

}  // namespace Engine
