// The cars that players drive, with all that is mounted on them.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/one_by_one.h"
#include "framework/core/result.h"
#include "framework/engine.h"
#include "game/catalogue/car.h"
#include "game/catalogue/car_avatar_cosmetics.h"
#include "game/garage/car_shop.h"

namespace pellavo {
class GarageFetchCosmeticsResponse;
class Item;
class Items;
}  // namespace pellavo

namespace Engine {

class GameContentShopPack;

// What becomes of a car that he has tried on.
enum class GarageOffer {
    Drive,
    // He drives it like this already.
    Driven,
    // Something on it is still to be paid.
    Buy,
    // There is a trophy on it that he has not won.
    NotWon,
};
BOOST_DESCRIBE_ENUM(GarageOffer, Drive, Driven, Buy, NotWon)

class GarageFeature final : public BaseFeature {
public:
    // The player's own car looks different from now on.
    stage::Event<> OnCosmeticsUpdated;
    // The player has one more.
    stage::Event<const GameContentCarAvatar&> OnCarAvatarAdded;
    stage::Event<const GameContentCarAddon&> OnCarAddonAdded;
    // Those that he has not looked at yet.
    stage::Event<int> OnNewCarsAddedCountUpdated;
    // The shelves are other ones.
    stage::Event<> OnCategoriesUpdated;
    // To whoever has the garage open: go to his cars, and look at this one.
    stage::Event<const CarShopPackModel&> OnShowOwnedCar;
    stage::Event<> OnShowMyCarsTutorial;

    // At each connection.
    void Init(ResultCallback onComplete);

    // The first one counts, too.
    bool HasCar(const std::string& carAvatarId) const;
    bool HasAddon(const std::string& carAddonId) const;
    // Neither sold nor won: whoever has the car may put it on.
    static bool IsFree(const GameContentCarAddon& addon) { return !addon.Price() && !addon.IsTrophy; }
    // Each once. The first one is the car that everybody has.
    std::vector<const GameContentCarAvatar*> GetOwnedCarAvatars() const;

    // The player's own. Nothing without a catalogue.
    std::optional<CarAvatarCosmetics> GetCurrentCarCosmetics() const;
    // Another player's. Nothing for a car that the catalogue does not know.
    std::optional<CarAvatarCosmetics> FromSharedCosmetics(const pellavo::SharedCosmetics& shared) const;
    // As it comes. Nothing for an unknown one.
    std::optional<CarAvatarCosmetics> TryGetCosmeticsByCarHri(const std::string& hri) const;
    // As he left it.
    CarAvatarCosmetics GetSavedCarConfiguration(const GameContentCarAvatar& car) const;
    // He drives this one now. Everybody sees it at once, should the server refuse it or not.
    void SaveCarConfiguration(const CarAvatarCosmetics& car);

    // What fits every car. Nothing when there is none for this slot.
    const CarAvatarSlot* GetGlobalSlot(const std::string& slotId) const;

    GarageOffer OfferFor(const CarAvatarCosmetics& wanted) const;
    // Where something is not his, what was there before comes back.
    CarAvatarCosmetics WithoutUnpaid(CarAvatarCosmetics wanted, const CarAvatarCosmetics& before) const;
    std::vector<const GameContentCarAddon*> GetAddonsForPurchase(const CarAvatarCosmetics& desired) const;
    // Each currency once. Nothing when there is nothing to pay.
    static std::shared_ptr<const pellavo::Items> CalculateAddonsPrice(
        const std::vector<const GameContentCarAddon*>& addons);

    // Whenever the shop has new offers.
    void InitCategories(std::vector<CarShopCategoryData> categories);
    const std::vector<CarShopCategoryData>& CarShopCategories() const { return _categories; }
    // The car's own, not that of a paint. Nothing when it is not sold.
    std::shared_ptr<const CarShopPackModel> TryGetCarAvatarShopPack(const std::string& hri) const;

    int NewCarsAddedCount() const { return static_cast<int>(_newCarsAdded.size()); }
    bool IsNew(const GameContentCarAvatar& car) const;
    void RemoveNewCarAdded(const GameContentCarAvatar& car);

    void ShowGaragePopup(ResultCallback onComplete = {}) const;
    // Drives a new car in, if there is one among these. `onCurtain` hears once that nothing else can be seen any more.
    void ShowPurchasedCar(const pellavo::Items& items, int priority, std::function<void()> onCurtain = {}) const;

    // The first car that the player buys: he is led to it. Nothing without one.
    const GameContentShopPack* TryGetTutorialCarShopPack() const;
    std::string GetTutorialCarId() const;
    bool IsTutorialCar(const GameContentCarAvatar& car) const { return car.Hri == GetTutorialCarId(); }
    bool CanShowPurchaseTutorial() const;
    bool CanShowGarageLobbyTooltip() const;

private:
    void Initialize() override;
    // The one that everybody begins with, or else another of his own.
    std::optional<CarAvatarCosmetics> GetFirstCarCosmetics() const;
    bool MayWear(const GameContentCarAddon& addon) const { return IsFree(addon) || HasAddon(addon.Hri); }
    void OnCarAvatarItemAdded(const pellavo::Item& item);

    std::shared_ptr<pellavo::GarageFetchCosmeticsResponse> _cosmetics;
    std::vector<CarShopCategoryData> _categories;
    // They may have gone from the catalogue meanwhile, but stay readable.
    std::vector<const GameContentCarAvatar*> _newCarsAdded;
    std::map<std::string, CarAvatarSlot> _globalSlots;
    OneByOne _choices;
};

}  // namespace Engine
