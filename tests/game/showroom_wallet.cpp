// Counters, and a reward of each kind to claim.
#include "tests/game/showroom_wallet.h"

#include "framework/core/feature_resolver.h"
#include "framework/states/fsm.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/popups/popup_service.h"
#include "game/inventory/flights/currency_effects.h"
#include "game/inventory/flights/currency_targets.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/rows/package_view.h"
#include "protocol/cmdHighwayPassIntro.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/assets/plain_template.h"
#include "stage/assets/template.h"
#include "stage/motion/tween.h"
#include "tests/framework/showroom.h"
#include "tests/game/inventory/wallet_neighbours.h"

namespace Showroom {

using namespace Engine;

class RewardPopupView final : public BasePopupView<PendingReward> {
public:
    stage::Ref<PackageView> _rewards;
    stage::Ref<stage::Button> _claimButton;
    STAGE_DESCRIBE(RewardPopupView, (BasePopupView<PendingReward>), _rewards, _claimButton)
};

// Shows a reward that has already been granted and collects it at the click. The popup closes from
// the callback given to Collect, not directly from the click.
class RewardPopupController final : public BasePopupController<RewardPopupView, PendingReward> {
    void OnViewLoaded() override {
        Data()->ShowIn(*View()->_rewards);
        Keep(View()->_claimButton->OnClick.Subscribe([this] { Data()->Collect(*this, [this] { View()->Close(); }); }));
    }
};
REGISTER_SCREEN(RewardPopupView, RewardPopupController);

// The reward is moved into the new controller, which reaches it through Data().
void ShowReward(ServiceResolver& services, std::shared_ptr<PendingReward> reward) {
    services.Resolve<IPopupService>()->Show(
        services.Resolve<IControllerFactory>()->Create<RewardPopupController>(std::move(reward)));
}

class WalletView final : public BaseView<> {
public:
    stage::Ref<stage::Button> _hallButton;
    stage::Ref<stage::RectTransform> _counters;
    stage::Ref<stage::Button> _mixedButton, _prizesButton;
    STAGE_DESCRIBE(WalletView, (BaseView<>), _hallButton, _counters, _mixedButton, _prizesButton)
};

// Shows the spins of both wheels in the same place.
class SpinCounter final : public stage::Component, public ISpinCounter {
public:
    // Writes the amount and the id into one text, such as "7 low". A call for another wheel
    // replaces what the last one wrote. Without a text among the children, the call does nothing.
    void SetCurrencyAmountWithId(std::int64_t amount, const std::string& id) override {
        if (auto* const text = GetObject().FindInChildren<stage::Text>())
            text->SetText(std::to_string(amount) + " " + id);
    }
    STAGE_DESCRIBE(SpinCounter, (stage::Component))
};
STAGE_REGISTER(SpinCounter);

// Builds the screen from the item kinds themselves: a kind that SomeOf accepts gets a counter and
// a button that grants some of it. The buttons lead through ShowReward to the popup, and the
// counters follow the inventory.
class WalletController final : public BaseViewController<WalletView> {
    void OnViewLoaded() override {
        Keep(View()->_hallButton->OnClick.Subscribe([this] { Fsm()->PerformTransition(Way::ToHall); }));
        GetFeature<HighwayPassFeature>()->Install(
            std::make_shared<HighwayPassSeason>(pellavo::HighwayPassIntroResponse()));
        stage::ForEachEnumerator<ItemType>([this](ItemType type, std::string_view name) {
            if (const auto reward = SomeOf(type)) {
                AddCounter(type, std::string(name));
                AddButton(std::string(name), *reward);
            }
        });
        // SomeOf turns down lists that start with "unlocked", so the loop above gives no button
        // for an opened chest. This one is put together by hand and holds 12,345 coins.
        pellavo::Items chest;
        *chest.mutable_container()->mutable_unlockedchests()->add_data()->mutable_items() = *SomeOf(ItemType::Coins);
        AddButton("Opened chest", chest);

        pellavo::Items mixed;
        // MergeFrom adds to what is already there, so one reward ends up with all these kinds.
        // List only kinds that SomeOf accepts, since its result is dereferenced without a check.
        for (const ItemType type : {ItemType::Coins, ItemType::BingoCredits, ItemType::PowerUp, ItemType::Chest,
                 ItemType::Wheel, ItemType::Gems, ItemType::Trophies, ItemType::DailyCoin})
            mixed.MergeFrom(*SomeOf(type));
        // mixed is captured by value because the click comes after this method has returned.
        Keep(View()->_mixedButton->OnClick.Subscribe([this, mixed] { ShowReward(mixed); }));
        Keep(View()->_prizesButton->OnClick.Subscribe([this] { ShowPrizes(*GetServiceResolver()); }));
    }

    // Returns nullopt for kinds of items that players don't keep or count.
    static std::optional<pellavo::Items> SomeOf(ItemType type) {
        const ItemKind* const kind = FindItemKind(type);
        // An unknown kind, or one without Config, gets an empty list name here and is turned down
        // by the next line.
        const std::string_view list = kind && kind->Config ? kind->List : "";
        if (list.empty() || list.starts_with("unlocked") || list.starts_with("activated")) return std::nullopt;
        pellavo::Items some;
        // Entries in a list that starts with "currencies" are added with an empty id; the others
        // need one, which is "low" for the wheel and "1" otherwise. Coins get a larger amount than
        // the 7 of other kinds, so that their counter and row also show a long number.
        const char* const id = type == ItemType::Wheel ? "low" : "1";
        AddEntry(some, type, type == ItemType::Coins ? 12'345 : 7, list.starts_with("currencies") ? "" : id);
        return some;
    }

    void AddButton(const std::string& name, const pellavo::Items& reward) {
        // The new button goes under the same parent as the mixed button, next to it in the
        // hierarchy.
        stage::Object& button =
            stage::PlainPart("Button", name)->Instantiate(View()->_mixedButton->GetObject().Parent());
        Keep(button.Find<stage::Button>()->OnClick.Subscribe([this, reward] { ShowReward(reward); }));
    }

    // Each press makes a new grant, so a button can be used again and again. The Showroom:: prefix
    // is needed because this method hides the free function of the same name.
    void ShowReward(const pellavo::Items& items) {
        Showroom::ShowReward(*GetServiceResolver(), GetService<InventoryBingoService>()->Grant(items));
    }

    // Builds a counter in three steps: the look and its icon, the amount with its updates, and
    // last the registration as a target for flying rewards.
    void AddCounter(ItemType type, const std::string& name) {
        // The text keeps 64 free on its left, which leaves a gap of 8 after the icon's 56.
        const auto look = stage::ParseTemplate(R"({
            "rect": { "size": [208, 60] }, "LayoutElement": { "_preferredSize": [208, 60] },
            "children": [
                { "name": "Icon", "rect": { "anchor": "left", "size": [56, 56] }, "Image": { "_keepsAspect": true } },
                { "name": "Amount", "rect": { "anchor": "stretch", "margin": { "left": 64 } },
                  "Text": { "_fontSize": 36, "_color": "ink", "_verticalAlignment": "Middle", "_wraps": false } }
            ] })",
            "Counter");
        stage::Object& counter = look->Instantiate(&View()->_counters->GetObject());
        counter.SetName(name);
        if (type == ItemType::Wheel) counter.Add<SpinCounter>();
        const auto inventory = GetService<InventoryBingoService>();
        const auto feature = inventory->GetItemFeature(type);
        // The config and the sprite come through callbacks, possibly after the counter is gone, so
        // the image is held as a Ref and tested before use. Without a config the counter simply
        // has no icon.
        feature->LoadConfig([feature, icon = stage::Ref<stage::Image>(counter.FindInChildren<stage::Image>()), type](
                                const auto& config) {
            if (!config) return;
            // The wheel's icon name needs the wheel's id at its end, the same "low" that SomeOf
            // uses.
            const std::string wheel = type == ItemType::Wheel ? "low" : "";
            feature->GetCurrencySprite(
                config->GetStyle({})->IconStyle.IconAssetName + wheel, [icon](const auto& sprite) {
                    if (icon) icon->SetSprite(sprite.SharedData());
                });
        });

        const stage::Ref<stage::Text> text = counter.FindInChildren<stage::Text>();
        // Captures only the text, not the controller, because the subscription and the tween below
        // call it later. If the text is gone by then, it does nothing.
        const auto show = [text](std::int64_t amount) {
            if (text) text->SetText(std::to_string(amount));
        };
        // The subscription reports changes, so the amount held at the start is written here.
        show(feature->GetAmount());
        Keep(inventory->Subscribe(type, [show](const IItemAmountFeature& kind) { show(kind.GetAmount()); }));
        const auto targets = GetFeature<CurrencyAnimationEffectFeature>();
        // Time boosts are registered through a callback that sends the booster's effect on to this
        // counter. The early return keeps them out of the currency registration below, with its
        // counting animation.
        if (type == ItemType::TimeBoost)
            return Keep(targets->RegisterCurrencyTarget([place = counter.GetRect()](const auto& booster) {
                booster->ContinueEffect({.TargetTransform = place});
            }));
        Keep(targets->RegisterCurrencyTarget(
            type, {.TargetTransform = counter.GetRect(),
                      .ViewTransform = counter.GetRect(),
                      .CurrencyCountingAnimation = [inventory, type, show, text](
                                                       std::int64_t amount, float seconds, std::function<void()> done) {
                          // Read when the counting starts, not when the target is registered. With
                          // 100 held and 7 arriving, the text runs from 100 to 107 and then done
                          // is called. The inventory must not include the arriving amount yet, or
                          // the count would end too high.
                          const std::int64_t held = inventory->GetAmount(type)->GetAmount();
                          stage::Tween::Value(held, held + amount, seconds, show).SetTarget(text).OnComplete(done);
                      }}));
    }
};
REGISTER_SCREEN(WalletView, WalletController);

const Door wallet{"Wallet",
    [](ServiceResolver& services) {
        // The controller above and the reward rows get this service through GetService, so it has
        // to be in place before the screen is entered.
        services.Inject<InventoryBingoService>(std::make_shared<InventoryBingoService>());
        AddWallet(services);
    },
    EnterPlace<WalletController>};

}  // namespace Showroom
