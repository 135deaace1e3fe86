// The banner of an offer from the inbox, which sells something or gives it away. The shop shows the banner beside its
// packs.
#pragma once

#include <functional>
#include <memory>

#include "framework/core/timer_service.h"
#include "framework/engine.h"
#include "framework/ui/view_controller.h"

namespace Engine {

class GameContentShopPack;
class ShopInboxSaleBannerView;
struct MailMessage;

class ShopInboxSaleBannerController final : public BaseViewController<ShopInboxSaleBannerView> {
public:
    std::string DefaultAssetName() const override { return {}; }
    // `onClaimed` is called when the offer is over: it was bought or claimed, or has expired.
    void Init(std::shared_ptr<MailMessage> message, std::function<void()> onClaimed);
    // Where a gift flies to. Null to let it fly to its counter.
    stage::Ref<stage::Transform> Destination;

private:
    void OnViewLoaded() override;
    void OnChildrenDisposed() override;
    void InitializeAutoInTransition() override {}

    void OnPurchaseClick();
    void OnClaimClick();

    std::shared_ptr<MailMessage> _mailMessage;
    std::function<void()> _onClaimed;
    const GameContentShopPack* _shopPack = nullptr;
    TimerPtr _end;
};

}  // namespace Engine
