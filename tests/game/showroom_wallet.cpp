// Counters, and a reward of each kind to claim.
#include "tests/game/showroom_wallet.h"

#include "framework/states/fsm.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/popups/popup_service.h"
#include "game/inventory/flights/currency_targets.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/rows/package_view.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/assets/plain_template.h"
#include "stage/motion/tween.h"
#include "tests/framework/showroom.h"
#include "tests/game/wallet_neighbours.h"

namespace Showroom {

using namespace Engine;

class RewardPopupView final : public BasePopupView<PendingReward> {
public:
    stage::Ref<PackageView> _rewards;
    stage::Ref<stage::Button> _claimButton;
    BOOST_DESCRIBE_CLASS(RewardPopupView, (BasePopupView<PendingReward>), (_rewards, _claimButton), (), ())
};

class RewardPopupController final : public BasePopupController<RewardPopupView, PendingReward> {
    void OnViewLoaded() override {
        Data()->ShowIn(*View()->_rewards);
        Keep(View()->_claimButton->OnClick.Subscribe([this] { Data()->Collect(*this, [this] { View()->Close(); }); }));
    }
};
REGISTER_SCREEN(RewardPopupView, RewardPopupController);

void ShowReward(ServiceResolver& services, std::shared_ptr<PendingReward> reward) {
    services.Resolve<IPopupService>()->Show(
        services.Resolve<IControllerFactory>()->Create<RewardPopupController>(std::move(reward)));
}

class WalletView final : public BaseView<> {
public:
    stage::Ref<stage::Button> _hallButton;
    stage::Ref<stage::RectTransform> _counters;
    stage::Ref<stage::Button> _mixedButton;
    BOOST_DESCRIBE_CLASS(WalletView, (BaseView<>), (_hallButton, _counters, _mixedButton), (), ())
};

// The spins of both wheels stand in one place.
class SpinCounter final : public stage::Component, public ISpinCounter {
public:
    void SetCurrencyAmountWithId(std::int64_t amount, const std::string& id) override {
        if (auto* const text = GetObject().FindInChildren<stage::Text>())
            text->SetText("Wheel " + id + ": " + std::to_string(amount));
    }
    BOOST_DESCRIBE_CLASS(SpinCounter, (stage::Component), (), (), ())
};
STAGE_REGISTER(SpinCounter);

class WalletController final : public BaseViewController<WalletView> {
    void OnViewLoaded() override {
        Keep(View()->_hallButton->OnClick.Subscribe([this] { Fsm()->PerformTransition(Way::ToHall); }));
        GetFeature<HighwayPassFeature>()->Install({.PassId = "1"});
        pellavo::Items mixed;
        stage::ForEachEnumerator<ItemType>([&](ItemType type, std::string_view name) {
            const ItemKind* const kind = FindItemKind(type);
            if (!kind || !kind->Effect || !kind->Config || type == ItemType::TimeBoost) return;
            AddCounter(type, std::string(name));
            pellavo::Items one;
            const std::string id = !std::string_view(kind->List).starts_with("artifacts") ? ""
                                   : type == ItemType::Wheel                              ? "low"
                                                                                          : "1";
            AddEntry(one, type, type == ItemType::Coins ? 12'345 : 7, id);
            if (mixed.ByteSizeLong() < 60) mixed.MergeFrom(one);
            AddButton(std::string(name), one);
        });
        Keep(View()->_mixedButton->OnClick.Subscribe([this, mixed] { ShowReward(mixed); }));
    }

    void AddButton(const std::string& name, const pellavo::Items& reward) {
        stage::Object& button =
            stage::PlainPart("Button", name)->Instantiate(View()->_mixedButton->GetObject().Parent());
        Keep(button.Find<stage::Button>()->OnClick.Subscribe([this, reward] { ShowReward(reward); }));
    }

    void ShowReward(const pellavo::Items& items) {
        Showroom::ShowReward(*GetServiceResolver(), GetService<InventoryBingoService>()->Grant(items));
    }

    void AddCounter(ItemType type, const std::string& name) {
        stage::Object& counter = stage::PlainPart("Text", name)->Instantiate(&View()->_counters->GetObject());
        if (type == ItemType::Wheel) counter.Add<SpinCounter>();
        const stage::Ref<stage::Text> text = counter.Find<stage::Text>();
        const auto show = [text, name](std::int64_t amount) {
            if (text) text->SetText(name + ": " + std::to_string(amount));
        };
        const auto inventory = GetService<InventoryBingoService>();
        show(inventory->GetAmount(type)->GetAmount());
        Keep(inventory->Subscribe(type, [show](const IItemAmountFeature& kind) { show(kind.GetAmount()); }));
        Keep(GetFeature<CurrencyAnimationEffectFeature>()->RegisterCurrencyTarget(
            type, {.TargetTransform = counter.GetRect(),
                   .ViewTransform = counter.GetRect(),
                   .CurrencyCountingAnimation = [inventory, type, show, text](std::int64_t amount, float seconds,
                                                                              std::function<void()> done) {
                       const std::int64_t held = inventory->GetAmount(type)->GetAmount();
                       stage::Tween::Value(held, held + amount, seconds, show).SetTarget(text).OnComplete(done);
                   }}));
    }
};
REGISTER_SCREEN(WalletView, WalletController);

const Door wallet{"Wallet",
                  [](ServiceResolver& services) {
                      const auto inventory = std::make_shared<InventoryBingoService>();
                      services.Inject<InventoryBingoService>(inventory);
                      AddWallet(*services.Resolve<FeatureResolver>(), *inventory);
                  },
                  EnterPlace<WalletController>};

}  // namespace Showroom
