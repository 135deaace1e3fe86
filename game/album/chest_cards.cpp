/*
 * Turns the album cards and wildcards of a chest's loot into objects that the chest can place,
 * flip in and fade out. `MakeAlbumCards` returns the cards at once, while their views are still
 * loading. Each card keeps itself alive through the callbacks it hands out, and its methods check
 * for the view before they touch it. A wildcard differs in its prefab, which comes from a
 * configuration that must be loaded first, and in its longer exit.
 */
#include "game/album/chest_cards.h"

#include "framework/assets/asset_bundles_service.h"
#include "framework/core/feature_resolver.h"
#include "framework/ui/sound_service.h"
#include "game/album/album_items.h"
#include "game/album/collectible_card.h"
#include "game/album/global_collection_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/core/ordered_map.h"
#include "stage/motion/tween.h"
#include "stage/screen/canvas.h"

namespace Engine {

namespace {

// Seconds.
constexpr float HopOut = 0.3f, Turn = 0.25f, FadeOut = 0.25f, ComeForward = 0.45f, StayInFront = 0.3f;
// The scale of a wildcard in the middle of the screen.
constexpr float ForwardScale = 1.6f;

// A card that comes out of a chest. It stays invisible if its view can't be loaded.
class ChestCard : public IChestRewardCard, public std::enable_shared_from_this<ChestCard> {
public:
    using Fill = std::function<void(ViewBase& view)>;

    // `shared_from_this` needs an owner, so create the card with `make_shared` and call this
    // afterwards, not in a constructor. The callback holds the card, which therefore outlives the
    // load even if the chest drops it.
    void Load(const std::string& asset, Fill fill) {
        BaseEngineBehaviour::GetServiceResolver()->Require<IAssetBundlesService>()->LoadAsset<ViewBase>(
            asset, stage::InAnyCase(
                       [card = shared_from_this(), fill = std::move(fill)](const Result<stage::Ref<ViewBase>>& view) {
                           if (!view.Data()) return;
                           card->_view = view.Data();
                           // Hidden until the flip begins, or the card would be visible before its
                           // turn.
                           card->_view->GetObject().Hide();
                           fill(*card->_view);
                       }));
    }
    ~ChestCard() override {
        if (_view) _view->DestroyView();
    }

    // Fits the card to the height of its slot and keeps its proportions. A view of 200 by 300 in a
    // slot 150 high becomes 100 wide.
    void SetParent(stage::RectTransform& place) override {
        if (!_view) return;
        _view->GetObject().SetParent(&place.GetObject(), stage::Reparent::KeepLocal);
        const auto rect = _view->GetRect();
        // Read the size before changing the anchors, because stretching the card to the slot would
        // change it.
        const stage::Vector2 size = rect->Size();
        rect->SetAnchors({0.5f, 0}, {0.5f, 1});
        rect->SetSizeDelta({place.Height() * size.x / size.y, 0});
        rect->SetAnchoredPosition({0, 0});
        rect->SetLocalScale({1, 1, 1});
    }
    // The view is checked after the delay, not before it, so a view that arrives during the wait
    // is still shown.
    void PlayChestFlipAnimation(stage::Vector3 from, float delay) override {
        stage::Tween::Sequence().Wait(delay).Call([card = shared_from_this(), from] {
            const auto& view = card->_view;
            // Do nothing if the game has restarted in the meantime.
            const auto services = BaseEngineBehaviour::GetServiceResolver();
            if (!view || !services) return;
            view->GetObject().Show();
            services->Require<SoundService>()->LoadAndPlaySound("sfx_Generic_card_flip");
            view->GetTransform().SetPosition(from);
            // With a width of 0 the card seems to be edge-on. Growing to full width then looks
            // like a turn, which lasts 0.55 seconds and so continues after the hop of 0.3 seconds.
            view->GetTransform().SetLocalScale({0, 0.4f, 1});
            // Move relative to the slot, which may still be moving itself.
            stage::Tween::MoveAnchored(view, {0, 0}, HopOut).SetEase(stage::Ease::OutSine);
            stage::Tween::Scale(view, 1, HopOut + Turn).SetEase(stage::Ease::OutBack);
        });
    }
    void PlayChestFadeoutAnimation(float delay) override {
        if (_view) stage::Tween::Scale(_view, 0, FadeOut).SetEase(stage::Ease::InBack).SetDelay(delay);
    }

protected:
    stage::Ref<ViewBase> _view;
};

// A wildcard from a chest. It moves to the front while the other cards fade. Then a popup opens in which the player
// chooses the album card that it becomes.
class ChestWildcard final : public ChestCard {
    // Needs a canvas above the card, and plays nothing without one. With a delay of 1 second, the
    // card comes forward from 1 to 1.45, waits until 1.75, and has shrunk away at 2.
    void PlayChestFadeoutAnimation(float delay) override {
        const auto* const screen = _view ? _view->GetObject().FindInParents<stage::Canvas>() : nullptr;
        if (!screen) return;
        const stage::Vector2 middle = screen->GetRect()->LocalRect().Center();
        stage::Tween::Move(_view, screen->GetRect()->PointToWorld({middle.x, middle.y, 0}), ComeForward)
            .SetEase(stage::Ease::InOutSine)
            .SetDelay(delay);
        stage::Tween::Scale(_view, ForwardScale, ComeForward).SetEase(stage::Ease::OutBack).SetDelay(delay);
        // Starts after the growth has ended, so that two tweens don't change the scale at the same
        // time.
        ChestCard::PlayChestFadeoutAnimation(delay + ComeForward + StayInFront);
    }
};

}  // namespace

std::vector<std::shared_ptr<IChestRewardCard>> MakeAlbumCards(const pellavo::Items& loot) {
    const auto features = BaseEngineBehaviour::GetServiceResolver()->Require<FeatureResolver>();
    std::vector<std::shared_ptr<IChestRewardCard>> cards;
    stage::OrderedMap<std::string, std::int64_t> counts;
    // Doubles share one card with a count: the loot A, B, A gives a card for A with 2 and a card
    // for B with 1.
    for (const auto& card : loot.container().unlockedglobalcollectibles().data()) ++counts[card.hri()];
    for (const auto& [hri, count] : counts) {
        const auto collectible = features->Require<GlobalCollectionFeature>()->TryGetCollectible(hri);
        // A card that the album feature doesn't know gets no place in the chest.
        if (!collectible) continue;
        const auto card = std::make_shared<ChestCard>();
        cards.push_back(card);
        card->Load("GlobalCollectionCollectible", [collectible, won = count](ViewBase& view) {
            if (auto* const drawn = dynamic_cast<GlobalCollectionCollectibleView*>(&view))
                drawn->Show(collectible, GlobalCollectibleDisplayType::Chest, won);
        });
    }
    const auto wildcards = features->Require<WildcardFeature>();
    for (const auto& wildcard : loot.container().artifacts().wildcards().data()) {
        const auto card = std::make_shared<ChestWildcard>();
        cards.push_back(card);
        // The look can be found only after the configurations have loaded. The result itself is
        // ignored, because the lookup decides: without a look, no view is loaded. The wildcard is
        // copied, since the loot may be gone by then.
        wildcards->LoadConfigurations([wildcards, wildcard, card](const Result<>&) {
            if (const auto* const look = wildcards->FindWildCardConfig(wildcard))
                card->Load(look->Prefab, [](ViewBase&) {});
        });
    }
    return cards;
}

}  // namespace Engine
