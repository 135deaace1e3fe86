// Shows what comes out of a chest. Most rewards are on cards, and fly from there to the player's counters. A car and
// album cards follow, if the chest contains any.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "framework/core/timer_service.h"
#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/chests/reveal_chest.h"
#include "game/inventory/item_type.h"

namespace pellavo {
class Items;
}

namespace Engine {

class CarAvatarController;
class ChestRewardView;
class ChestRewardsView;
class DisplayRequest;
class PackageView;

// What one card shows of a chest's contents: a kind of item, and its amount.
struct ChestRewardData {
    ItemType Type = ItemType::Unrecognized;
    std::int64_t Amount = 0;
    // The id of a chest, or of an add-on for a car. Empty for other kinds.
    std::string Id;

    bool operator==(const ChestRewardData&) const = default;
};
// Returns the cards for the usual contents of a chest, in display order. Most kinds of items have one card with their
// total, but each kind of chest and each car add-on has a card of its own.
std::vector<ChestRewardData> RewardCardsOf(const pellavo::Items& loot);

// An album card or a wildcard, which has a look and animations of its own.
class IChestRewardCard {
public:
    virtual ~IChestRewardCard() = default;

    virtual void SetParent(stage::RectTransform& place) = 0;
    // `delay` is in seconds.
    virtual void PlayChestFlipAnimation(stage::Vector3 from, float delay) = 0;
    virtual void PlayChestFadeoutAnimation(float delay) = 0;
};

class ChestRewardsController final : public BaseViewController<ChestRewardsView> {
public:
    using Done = std::function<void()>;

    // Whether rewards stay until the player taps. If not, they fly away by themselves after a moment.
    bool WaitsForTap = true;

    // Loads what will be shown. Call this while the chest is still closed.
    void Prepare(const pellavo::Items& loot, std::vector<std::shared_ptr<IChestRewardCard>> albumCards = {});
    // Shows the rewards. The chest must be open. Calls back when the player has seen everything, even if something
    // could not be loaded.
    void Play(IRevealChest& chest, Done onComplete);

private:
    void OnViewLoaded() override;
    void OnDispose() override;
    void ShowCards(const Done& done);
    // Moves the cards into the space of the chest, which has disappeared.
    void FillChestSpace();
    void FlyAway(const Done& done);
    void ShowCar(const Done& done);
    void TakeCarAway(const Done& done);
    void ShowAlbumCards(const Done& done);
    void FadeAlbumCards(const Done& done);
    void WaitForTap(Done done);
    // Loads the rewards for which RewardCardsOf returns no card, such as boosters. Mystery chests can contain them. An
    // invisible PackageView provides their icons and amounts.
    void LoadOtherKinds(const pellavo::Items& loot);
    void MakeCards();
    void SetUpCard(const stage::Ref<ChestRewardView>& card, const ChestRewardData& reward) const;
    void PrepareCar(const pellavo::Items& loot);
    // Replaces the slots with `count` new ones.
    const std::vector<stage::Ref<stage::RectTransform>>& MakeSlots(
        std::size_t count, const stage::Ref<stage::RectTransform>& slot);
    // Distributes the slots among the rows. On a portrait screen, fewer slots fit into a row.
    void DistributeSlots();
    void After(float seconds, Done action);

    std::vector<ChestRewardData> _rewards;
    // Provides the icons and amounts of rewards for which RewardCardsOf returns no card. Invisible.
    stage::Ref<PackageView> _otherKinds;
    // `_loading` is set while the rows are loading. `_onLoaded` is called after that.
    std::shared_ptr<DisplayRequest> _loading;
    Done _onLoaded;
    std::vector<stage::Ref<stage::RectTransform>> _slots;
    std::vector<stage::Ref<ChestRewardView>> _cards;
    std::vector<std::shared_ptr<IChestRewardCard>> _albumCards;
    std::shared_ptr<CarAvatarController> _car;
    IRevealChest* _chest = nullptr;
    Done _onTap;
};

}  // namespace Engine
