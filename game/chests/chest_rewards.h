// What comes out of a chest: cards that count up, fly off after a tap, and then perhaps a car, or cards for the album.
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

// One card.
struct ChestRewardData {
    ItemType Type = ItemType::Unrecognized;
    std::int64_t Amount = 0;
    // Of a chest, or of what is mounted on a car.
    std::string Id;

    bool operator==(const ChestRewardData&) const = default;
};
// What chests usually hold, in the order in which it comes. Each kind shows its sum; what has an id stands by itself.
std::vector<ChestRewardData> RewardCardsOf(const pellavo::Items& loot);

// A card for the album. It has a look and animations of its own.
class IChestRewardCard {
public:
    virtual ~IChestRewardCard() = default;

    virtual void SetParent(stage::RectTransform& place) = 0;
    // Seconds from now.
    virtual void PlayChestFlipAnimation(stage::Vector3 from, float delay) = 0;
    virtual void PlayChestFadeoutAnimation(float delay) = 0;
};

class ChestRewardsController final : public BaseViewController<ChestRewardsView> {
public:
    using Done = std::function<void()>;

    // Otherwise everything goes on by itself, and the chest stays.
    bool WaitsForTap = true;

    // Loads what will be seen, while the chest is still closed.
    void Prepare(const pellavo::Items& loot, std::vector<std::shared_ptr<IChestRewardCard>> albumCards = {});
    // The chest is open. Calls back when the player has seen everything, whatever was missing.
    void Play(IRevealChest& chest, Done onComplete);

private:
    void OnViewLoaded() override;
    void OnDispose() override;
    void ShowCards(const Done& done);
    // Into the room that the chest leaves.
    void GrowCards();
    void FlyAway(const Done& done);
    void ShowCar(const Done& done);
    void TakeCarAway(const Done& done);
    void ShowAlbumCards(const Done& done);
    void FadeAlbumCards(const Done& done);
    void WaitForTap(Done done);
    // A mystery chest may hold anything. Kinds that chests don't know get their cards from their rows.
    void LoadOtherKinds(const pellavo::Items& loot);
    void MakeCards();
    void SetUpCard(const stage::Ref<ChestRewardView>& card, const ChestRewardData& reward) const;
    void PrepareCar(const pellavo::Items& loot);
    // Empties the slots and gives so many.
    const std::vector<stage::Ref<stage::RectTransform>>& MakeSlots(
        std::size_t count, const stage::Ref<stage::RectTransform>& slot);
    // Among the rows: an upright screen has room for fewer beside each other.
    void ShareSlots();
    void After(float seconds, Done action);

    std::vector<ChestRewardData> _rewards;
    // Nobody sees these rows.
    stage::Ref<PackageView> _otherKinds;
    // Until they are there; and what waits for that.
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
