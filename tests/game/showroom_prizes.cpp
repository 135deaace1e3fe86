// Three prizes to claim. There is no server here: the first one comes at once, the second one late, and the third one
// is refused at first.
#include "framework/ui/controller_factory.h"
#include "framework/ui/lists/copies.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/popups/popup_service.h"
#include "game/inventory/claim_button.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/inventory/rows/package_view.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "tests/game/showroom_wallet.h"

namespace Showroom {

using namespace Engine;

struct Prize {
    ItemType Type;
    std::int64_t Amount;
    double SecondsUntilAnswer;
    int Refusals;
};

constexpr Prize Prizes[] = {
    {ItemType::Coins, 500, 0, 0}, {ItemType::BingoCredits, 7, 2, 0}, {ItemType::Gems, 3, 0.5, 1}};

class PrizeView final : public BaseView<const Prize> {
public:
    stage::Ref<PackageView> _rewards;
    stage::Ref<ClaimButton> _claimButton;
    STAGE_DESCRIBE(PrizeView, (BaseView<const Prize>), _rewards, _claimButton)
};
STAGE_REGISTER(PrizeView);

class PrizeController final : public BaseViewController<PrizeView, const Prize> {
public:
    void InjectData(std::shared_ptr<const Prize> prize) override {
        BaseViewController::InjectData(prize);
        AddEntry(_items, prize->Type, prize->Amount);
        GetService<InventoryBingoService>()->Display(_items, *View()->_rewards);
    }

private:
    void OnViewLoaded() override {
        Keep(View()->_claimButton->WhenPressed(*this, *View()->_rewards,
                                               [this](RewardCallback done) { Answer(std::move(done)); }));
    }
    void Answer(RewardCallback done) {
        GetTimerService()->StartTimer(Data()->SecondsUntilAnswer, [this, self = shared_from_this(), done] {
            done(_refusals++ < Data()->Refusals ? nullptr : GetService<InventoryBingoService>()->Grant(_items));
        });
    }

    pellavo::Items _items;
    int _refusals = 0;
};

class PrizesPopupView final : public BasePopupView<> {
public:
    // One row, for each prize a copy.
    stage::Ref<PrizeView> _prize;
    STAGE_DESCRIBE(PrizesPopupView, (BasePopupView<>), _prize)
};

class PrizesPopupController final : public BasePopupController<PrizesPopupView> {
    void OnViewLoaded() override {
        View()->_prize->GetObject().Hide();
        for (const Prize& prize : Prizes) Create<PrizeController>(prize, *ShowCopy(*View()->_prize));
    }
};
REGISTER_SCREEN(PrizesPopupView, PrizesPopupController);

void ShowPrizes(ServiceResolver& services) {
    services.Resolve<IPopupService>()->Show(services.Resolve<IControllerFactory>()->Create<PrizesPopupController>());
}

}  // namespace Showroom
