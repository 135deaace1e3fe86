// The garage: the player's car, and the parts on it. What the car shop offers is in shop.json.
#include "practice/features/garage.h"

#include <algorithm>

#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/features/accounts.h"
#include "practice/features/mail.h"
#include "practice/features/seller.h"
#include "practice/handlers.h"
#include "practice/option.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/cmdDataGarageFetchCosmetics.pb.h"
#include "protocol/cmdDataGarageUpdateCosmetics.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/system/numbers.h"

namespace practice {

namespace {

using Garage = pellavo::GarageFetchCosmeticsResponse;

// The car that HasCar grants to everybody without looking at what they hold, and that CarOf falls
// back to while no car has been chosen.
constexpr const char* FirstCar = "tin_runabout";
// ChooseCar refuses with this one code whether the car or part is unknown, doesn't fit or isn't
// the player's.
constexpr int NotOwned = 3;

// Read by BuyBackOldParts. If the option is absent or isn't a number, it counts as 0, and nothing
// is exchanged.
const Option oldParts{"--old-parts N", "replaces N old car parts of each player with gems, and tells them in a letter"};

// Null if there is no such part. Otherwise the pointer leads into the catalogue itself, so callers
// must not delete it.
const pellavo::CarAddon* FindPart(const std::string& hri) {
    const auto& parts = Catalogue().caraddons();
    const auto found = std::ranges::find(parts, hri, [](const auto& part) { return part.hri(); });
    return found == parts.end() ? nullptr : &*found;
}

// A global part names its own slot and fits there on every car, so the car isn't looked at. Any
// other part fits only if this car's slot with that id lists it.
bool Fits(const pellavo::CarAvatar& car, const std::string& slotId, const pellavo::CarAddon& part) {
    if (part.type() == "global") return part.globalslotid() == slotId;
    return std::ranges::any_of(car.slots(), [&](const auto& slot) {
        return slot.id() == slotId && std::ranges::find(slot.caraddons(), part.hri()) != slot.caraddons().end();
    });
}

bool HasCar(Player& player, const std::string& car) { return car == FirstCar || Held(player, "carAvatars/" + car) > 0; }

// Parts that have no price and aren't trophies are free for all. A part with a price, or a trophy,
// must be held.
bool MayPutOn(Player& player, const pellavo::CarAddon& part) {
    return Held(player, "carAddons/" + part.hri()) > 0 || (part.shoppack().empty() && !part.istrophy());
}

// The stored garage may be empty. The default car and the equipped look are therefore filled in
// afterwards, so that a new player still gets a car to show.
void FetchGarage(Player& player, const pellavo::GarageFetchCosmeticsRequest&, Garage& answer) {
    answer = player.Recall<Garage>();
    answer.set_defaultcaravatar(FirstCar);
    *answer.mutable_equippedcosmetics() = CarOf(player);
}

// Checks the car and every slot before changing anything, so a refused request leaves the garage
// as it was.
void ChooseCar(
    Player& player, const pellavo::GarageUpdateCosmeticsRequest& request, pellavo::GarageUpdateCosmeticsResponse&) {
    const pellavo::SharedCosmetics& wanted = request.equippedcosmetics();
    const pellavo::CarAvatar* const car = FindCar(wanted.caravatar());
    if (!car || !HasCar(player, car->hri())) throw Refusal{NotOwned};
    for (const auto& slot : wanted.slots()) {
        const pellavo::CarAddon* const part = FindPart(slot.caraddon());
        if (!part || !Fits(*car, slot.id(), *part) || !MayPutOn(player, *part)) throw Refusal{NotOwned};
    }
    Garage& garage = player.Change<Garage>();
    *garage.mutable_equippedcosmetics() = wanted;
    // There is one saved look per car: a new look replaces the earlier one for the same car, or is
    // added if there is none.
    auto& saved = *garage.mutable_savedcosmetics();
    const auto before = std::ranges::find(saved, car->hri(), [](const auto& each) { return each.caravatar(); });
    *(before == saved.end() ? saved.Add() : &*before) = wanted;
}

// Whether this pack is a car part. All parts with a price are for sale, even if the car shop doesn't offer them:
// players can buy them in "My cars", too.
bool SellsPart(Player&, const std::string& pack) {
    return std::ranges::any_of(Catalogue().caraddons(), [&](const auto& part) { return part.shoppack() == pack; });
}

const Handlers garageHandlers{
    Command("GarageFetchCosmetics", FetchGarage),
    Command("GarageUpdateCosmetics", ChooseCar),
};
const Seller parts{.Sells = SellsPart};

// When two accounts are merged, and both have a look for the same car, keep the one in the account that remains.
const Joining joinedCars([](Player& from, Player& to) {
    const Garage had = from.Recall<Garage>();
    Garage& garage = to.Change<Garage>();
    // The remaining account's choice wins. The old account's car is taken over only if the
    // remaining one has never chosen any.
    if (garage.equippedcosmetics().caravatar().empty()) *garage.mutable_equippedcosmetics() = had.equippedcosmetics();
    auto& saved = *garage.mutable_savedcosmetics();
    // For example, if the old account has looks for cars A and B, and the remaining one for B and
    // C, only the look for A is added.
    for (const auto& car : had.savedcosmetics())
        if (std::ranges::find(saved, car.caravatar(), [](const auto& each) { return each.caravatar(); }) == saved.end())
            *saved.Add() = car;
});

}  // namespace

const pellavo::CarAvatar* FindCar(const std::string& hri) {
    const auto& cars = Catalogue().caravatars();
    const auto found = std::ranges::find(cars, hri, [](const auto& car) { return car.hri(); });
    return found == cars.end() ? nullptr : &*found;
}

void PutOn(pellavo::SharedCosmetics& car, const std::string& part) {
    const pellavo::CarAddon* const known = FindPart(part);
    const pellavo::CarAvatar* const body = FindCar(car.caravatar());
    if (!known || !body) return;
    // A part goes into each of these slots that it fits. A global part matches one at most,
    // because it names a single slot.
    for (const char* const slotId : {"skin", "wheels", "flag", "particles"}) {
        if (!Fits(*body, slotId, *known)) continue;
        auto& slot = *car.add_slots();
        slot.set_id(slotId);
        slot.set_caraddon(part);
    }
}

// Returns a copy, so callers can dress it up, for instance with PutOn, without changing what is
// stored.
pellavo::SharedCosmetics CarOf(Player& player) {
    pellavo::SharedCosmetics car = player.Recall<Garage>().equippedcosmetics();
    if (car.caravatar().empty()) car.set_caravatar(FirstCar);
    return car;
}

void BuyBackOldParts(Player& player) {
    const int count = stage::ReadNumber(oldParts.Of(player.GetServer()).value_or("0")).value_or(0);
    if (count == 0 || player.Recall<pellavo::UserStateGetBeforeResponse>().legacyavataritemscount() > 0) return;
    // The stored count is also the mark that the exchange has been done, which the check above
    // looks for. With "--old-parts 40", the player gets 40 gems and the mark 40.
    player.Change<pellavo::UserStateGetBeforeResponse>().set_legacyavataritemscount(count);
    Grant(player, {{"gems", count}});
    pellavo::MailboxMessage letter;
    letter.set_type("bulletin");
    letter.mutable_asset()->set_name("CarPartsBulletin");
    SendMail(player, letter);
}

// The first car counts as owned here, because HasCar says so. Parts must really be held: one that
// MayPutOn allows for free doesn't count.
bool HasCarOrPart(Player& player, const pellavo::Items& goods) {
    const auto& artifacts = goods.container().artifacts();
    return std::ranges::any_of(
               artifacts.caravatars().data(), [&](const auto& car) { return HasCar(player, car.id()); }) ||
           std::ranges::any_of(artifacts.caraddons().data(),
               [&](const auto& part) { return Held(player, "carAddons/" + part.id()) > 0; });
}

// Goes through the catalogue in its order and returns the first match. Parts without a price are
// skipped, as they can't be sold.
pellavo::Items FindPartForCar(Player& player) {
    const pellavo::CarAvatar* const car = FindCar(CarOf(player).caravatar());
    for (const auto& part : Catalogue().caraddons()) {
        pellavo::Items found = MakeItems({{"carAddons/" + part.hri(), 1}});
        const auto takes = [&](const auto& slot) { return Fits(*car, slot.id(), part); };
        // The car is tested first, as it is null if the catalogue no longer has the chosen one.
        // The lambda above, which dereferences it, then isn't called.
        const bool fits = car && (part.type() == "global" || std::ranges::any_of(car->slots(), takes));
        if (fits && !part.shoppack().empty() && !HasCarOrPart(player, found)) return found;
    }
    return {};
}

}  // namespace practice
