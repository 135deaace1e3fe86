// The player's cars and their parts, and how other players' cars look.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/command_queue.h"
#include "framework/core/result.h"
#include "framework/engine.h"
#include "game/cars/car_shop.h"
#include "game/catalogue/car.h"
#include "game/catalogue/car_avatar_cosmetics.h"

namespace Foundation {
class PopupControllerBase;
}
namespace pellavo {
class GarageFetchCosmeticsResponse;
class Item;
class Items;
}  // namespace pellavo

namespace Engine {

class GameContentShopPack;

// What the player can do with the car that the garage shows, including the parts that they have put on it.
enum class GarageOffer {
    Drive,
    // The player already drives the car like this.
    Driven,
    // Some parts still have to be bought.
    Buy,
    // The car has a trophy on it that the player has not won.
    NotWon,
};
BOOST_DESCRIBE_ENUM(GarageOffer, Drive, Driven, Buy, NotWon)

class GarageFeature final : public BaseFeature {
public:
    // Raised when the look of the player's own car has changed.
    stage::Event<> OnCosmeticsUpdated;
    // Raised when the player gets a car or a part.
    stage::Event<const GameContentCarAvatar&> OnCarAvatarAdded;
    stage::Event<const GameContentCarAddon&> OnCarAddonAdded;
    // Raised when the player gets a new car, or looks at it for the first time. Passes the number of cars that they
    // haven't looked at yet.
    stage::Event<int> OnNewCarsAddedCountUpdated;
    // Raised when the shop's offers have changed.
    stage::Event<> OnCategoriesUpdated;
    // Asks the open garage to show this car among the player's own cars. If the pack sells a paint, the garage shows
    // the car with that paint.
    stage::Event<const CarShopPackModel&> OnShowOwnedCar;
    stage::Event<> OnShowMyCarsTutorial;

    // Functions that create the garage's popup, and the popup in which a new car drives in. GarageScreens sets them,
    // because the popups are in game/garage/, which this folder can't include. `onCurtain` is called as soon as the
    // popup covers the screen.
    std::function<std::shared_ptr<PopupControllerBase>()> MakeGaragePopup;
    std::function<std::shared_ptr<PopupControllerBase>(
        const GameContentCarAvatar& car, std::function<void()> onCurtain)>
        MakeNewCarPopup;

    // Called after each sign-in.
    void Init(ResultCallback onComplete);

    // Whether the player has this car. True for the default car, which all players have.
    bool HasCar(const std::string& carAvatarId) const;
    bool HasAddon(const std::string& carAddonId) const;
    // Whether the part is neither sold nor won: every player who has the car may put it on.
    static bool IsFree(const GameContentCarAddon& addon) { return !addon.Price() && !addon.IsTrophy; }
    // Returns each of the player's cars once, beginning with the default car.
    std::vector<const GameContentCarAvatar*> GetOwnedCarAvatars() const;

    // Returns the player's current car, or nullopt if the catalogue has no cars.
    std::optional<CarAvatarCosmetics> GetCurrentCarCosmetics() const;
    // Reads a car that the server sent, such as another player's. Returns nullopt if the catalogue doesn't know it.
    std::optional<CarAvatarCosmetics> FromSharedCosmetics(const pellavo::SharedCosmetics& shared) const;
    // Returns the car with its default paint, or nullopt for an unknown car.
    std::optional<CarAvatarCosmetics> TryGetCosmeticsByCarHri(const std::string& hri) const;
    // Returns the car as the player last drove it, or with its default paint if they never did.
    CarAvatarCosmetics GetSavedCarConfiguration(const GameContentCarAvatar& car) const;
    // Makes this the player's current car. The game shows it immediately, and keeps it even if the server refuses.
    void SaveCarConfiguration(const CarAvatarCosmetics& car);

    // Returns the parts for this slot that fit every car, or null if there are none.
    const CarAvatarSlot* GetGlobalSlot(const std::string& slotId) const;

    GarageOffer OfferFor(const CarAvatarCosmetics& wanted) const;
    // Returns the car `wanted`, but only with parts that the player may use. Each other part is replaced by the one in
    // `before` or, if the player may not use that either, by the car's own part.
    CarAvatarCosmetics WithoutUnpaid(CarAvatarCosmetics wanted, const CarAvatarCosmetics& before) const;
    std::vector<const GameContentCarAddon*> GetAddonsForPurchase(const CarAvatarCosmetics& desired) const;
    // Returns the total price, with one entry for each currency. Null if there is nothing to pay.
    static std::shared_ptr<const pellavo::Items> CalculateAddonsPrice(
        const std::vector<const GameContentCarAddon*>& addons);

    // Called whenever the shop has new offers.
    void InitCategories(std::vector<CarShopCategoryData> categories);
    const std::vector<CarShopCategoryData>& CarShopCategories() const { return _categories; }
    // Returns the pack that sells the car itself, not one of its paints. Null if the car is not sold.
    std::shared_ptr<const CarShopPackModel> TryGetCarAvatarShopPack(const std::string& hri) const;

    int NewCarsAddedCount() const { return static_cast<int>(_newCarsAdded.size()); }
    bool IsNew(const GameContentCarAvatar& car) const;
    void RemoveNewCarAdded(const GameContentCarAvatar& car);

    void ShowGaragePopup(ResultCallback onComplete = {}) const;
    // For each car among the items, shows a popup in which the car drives in. `onCurtain` is called once, as soon as
    // the first popup covers the screen, or immediately if there is no car.
    void ShowPurchasedCar(const pellavo::Items& items, int priority, std::function<void()> onCurtain = {}) const;

    // Returns the pack with the car that the garage's tutorial suggests as a first car. Null if there is none.
    const GameContentShopPack* TryGetTutorialCarShopPack() const;
    std::string GetTutorialCarId() const;
    bool IsTutorialCar(const GameContentCarAvatar& car) const { return car.Hri == GetTutorialCarId(); }
    bool CanShowPurchaseTutorial() const;
    bool CanShowGarageLobbyTooltip() const;

private:
    void Initialize() override;
    // Returns the default car. If that is unknown, returns another car of the player's, or else the first in the
    // catalogue.
    std::optional<CarAvatarCosmetics> GetFirstCarCosmetics() const;
    bool MayWear(const GameContentCarAddon& addon) const { return IsFree(addon) || HasAddon(addon.Hri); }
    void OnCarAvatarItemAdded(const pellavo::Item& item);

    std::shared_ptr<pellavo::GarageFetchCosmeticsResponse> _cosmetics;
    std::vector<CarShopCategoryData> _categories;
    // New cars that the player has not looked at yet. The pointers stay valid when the catalogue changes.
    std::vector<const GameContentCarAvatar*> _newCarsAdded;
    std::map<std::string, CarAvatarSlot> _globalSlots;
    CommandQueue _choices;
};

}  // namespace Engine
