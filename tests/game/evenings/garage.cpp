// The player buys cars, changes their parts, and drives different ones.
#include "practice/features/garage.h"
#include "game/cars/garage_feature.h"
#include "game/catalogue/shop_pack.h"
#include "game/payments/shop_model.h"
#include "protocol/sharedCosmetics.pb.h"
#include "tests/game/evening.h"

namespace Engine {
namespace {

// Sends the player to the garage to buy a car, fit parts and drive away, then checks that the
// server has the same car with the same parts. The activity at the end of the functions joins the
// steps: BuyCar and ChangeCarParts work on the garage opened by MyCar, and a restart may end the
// visit early. Describe turns a car into named entries for both sides of the comparison.
constexpr const char* Cars[] = {"tin_runabout", "pocket_roadster", "sunday_coupe", "velvet_comet", "golden_encore"};
// The list mixes parts with other buttons. The result of pressing one is ignored, so it doesn't
// matter if a drawn name can't be pressed at the moment.
constexpr const char* Parts[] = {"wheels_wooden", "wheels_whitewall", "wheels_gilded", "flag_pennant", "flag_winner",
    "confetti_trail", "soap_bubbles", "Next wheels", "Next flag", "FlagMarker"};

// Buys a car that the player doesn't have yet. Returns false if there is none, or if the player has changed their mind.
bool BuyCar(Evening& evening) {
    const auto garage = Game::GetFeature<GarageFeature>();
    std::vector<std::string> packs;
    // Only packs with a car that the player lacks are collected. The Addon test comes first, so
    // CarAvatar is read only for packs that are not add-ons.
    for (const CarShopCategoryData& category : garage->CarShopCategories())
        for (const auto& pack : category.Packs)
            if (!pack->Addon && !garage->HasCar(pack->CarAvatar->Hri))
                packs.push_back(pack->PackModel->ShopPack->Hri());
    if (packs.empty()) return false;
    const int any = evening.Between(0, static_cast<int>(packs.size()) - 1);
    if (!evening.Press("Pack " + packs[static_cast<std::size_t>(any)])) return false;
    // Only a purchase that gets as far as DriveHome counts as bought.
    if (evening.Sometimes(0.8) && evening.Press("Buy") && evening.Press("DriveHome")) return true;
    if (evening.game.Shows("CarPurchasePopup")) evening.Press(evening.Sometimes(0.7) ? "Back" : "Close");
    return false;
}

void ChangeCarParts(Evening& evening) {
    if (!evening.Press("MyCarsTab")) return;
    if (evening.Sometimes(0.6)) evening.Press(evening.OneOf(Cars));
    if (evening.Sometimes(0.7)) evening.Press("ExtrasTab");
    for (int parts = evening.Between(0, 3); parts > 0; --parts) evening.Press(evening.OneOf(Parts));
    // If Drive works, the visit to the parts is over. Otherwise the parts may have to be paid for
    // first, which BuyParts offers.
    if (evening.Press("Drive")) return;
    if (!evening.game.Shows("BuyParts") || !evening.Press("BuyParts")) return;
    if (evening.Sometimes(0.3)) return void(evening.Press("Close"));
    evening.Press("Pay");
    // The short wait lets the caller close the garage or restart the game soon after the payment.
    evening.game.Pass(evening.Sometimes(0.5) ? 3 : 0.2);
}

const Activities activities{{"goes to the garage", 1.5, StateId::Lobby, [](Evening& evening) {
                                 if (!evening.Press("MyCar")) return;
                                 // The result is kept until the garage is closed, where a purchase
                                 // may lead to an immediate comparison. A restart below skips
                                 // both.
                                 const bool hasBought = evening.Sometimes(0.8) && BuyCar(evening);
                                 if (evening.Sometimes(0.7)) ChangeCarParts(evening);
                                 if (evening.Sometimes(0.1)) return evening.StartAgain();
                                 evening.Press("Close");
                                 if (hasBought && evening.Sometimes(0.7)) evening.Compare();
                             }}};

// Returns the car and all of its parts.
Amounts Describe(const std::optional<CarAvatarCosmetics>& car) {
    if (!car) return {};
    std::map<std::string, std::int64_t> parts{{car->Avatar->Hri, 1}};
    // The slot is part of the key, so the same part in a different slot counts as a difference.
    for (const auto& part : car->Addons()) parts[part.SlotId + " " + part.Addon->Hri] = 1;
    return parts;
}

const Comparisons comparisons{
    {"the driven car", [] { return Describe(Game::GetFeature<GarageFeature>()->GetCurrentCarCosmetics()); },
        [](practice::Player& player) {
            // The server's car is converted to the game's own type first, so that one function
            // describes both.
            return Describe(Game::GetFeature<GarageFeature>()->FromSharedCosmetics(practice::CarOf(player)));
        },
        {"GarageFetchCosmetics", "GarageUpdateCosmetics"}},
    // The car that the player drives must have no unpaid parts.
    {"unpaid parts on the car",
        [] {
            const auto garage = Game::GetFeature<GarageFeature>();
            const auto car = garage->GetCurrentCarCosmetics();
            // Having no car counts as having no unpaid parts. The other side is a constant 0, so a
            // single unpaid part makes the comparison differ.
            return car ? static_cast<int>(garage->GetAddonsForPurchase(*car).size()) : 0;
        },
        [](practice::Player&) { return 0; }},
};

}  // namespace
}  // namespace Engine
