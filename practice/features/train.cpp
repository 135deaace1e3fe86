// The parcel train. It stays for fifty minutes, and offers one parcel after another. Most are free.
#include "practice/clock.h"
#include "practice/deeds.h"
#include "practice/features/accounts.h"
#include "practice/features/calendar.h"
#include "practice/features/seller.h"
#include "practice/handlers.h"
#include "practice/levels.h"
#include "practice/option.h"
#include "practice/player.h"
#include "practice/server.h"
#include "practice/train.pb.h"
#include "practice/wallet.h"
#include "protocol/cmdDataRollingSaleClaimFreeOffer.pb.h"
#include "protocol/cmdDataRollingSaleGet.pb.h"
#include "protocol/cmdDataShopPurchaseConsume.pb.h"

namespace practice {

namespace {

constexpr int LevelToRide = 7;
// The train is shown when the player has finished this many rounds during its stay. Rounds before the first visit to
// the lobby in that time don't count. Earlier, the player already sees other popups: some when the game starts, and a
// sale after the first round.
constexpr int RoundsBeforeIt = 2;

// What is in a parcel. Paid parcels are packs of the catalogue; free ones have an item here.
struct Parcel {
    const char* pack;
    const char* item = "";
    int amount = 0;
};
constexpr Parcel Parcels[] = {
    {"", "powerupRanks/1", 10}, {"", "bingoCredits", 10}, {"train_credits"}, {"", "chests/copper", 1}, {"train_gems"}};

const Option away{"--no-train", "hides the parcel train, unless --sale train is given, too"};

bool IsCalled(const Player& player) { return Option::Find("--sale")->Of(player.GetServer()) == "train"; }

std::int64_t LatestEnd(const Player& player) { return LatestVisit(Turn::Train, Now(player), IsCalled(player)).endsAt; }

bool IsHere(Player& player) {
    return LevelOf(player) >= LevelToRide && LatestEnd(player) > Now(player) &&
           (IsCalled(player) || !away.Of(player.GetServer()));
}

// The player's progress with the current train. It starts again with each train.
const Train& FindTrain(Player& player) {
    if (const std::int64_t end = LatestEnd(player); IsHere(player) && player.Recall<Train>().endsat() != end) {
        Train& train = player.Change<Train>();
        train.set_endsat(end);
        train.set_taken(0);
        train.set_roundsbefore(TimesDone(player, "rounds"));
    }
    return player.Recall<Train>();
}

bool IsNext(const Train& train, const std::string& pack) {
    return train.taken() < std::ssize(Parcels) && Parcels[train.taken()].pack == pack;
}

std::string OfferId(const Train& train, int parcel) {
    return std::to_string(train.endsat()) + "-" + std::to_string(parcel);
}

void DescribeTrain(const Train& train, pellavo::RollingSale& sale) {
    sale.mutable_asset()->set_name("ParcelTrain");
    sale.set_endsat(train.endsat());
    for (int i = train.taken(); i < std::ssize(Parcels); ++i) {
        const Parcel& parcel = Parcels[i];
        auto& offer = i == train.taken() ? *sale.add_availableoffers() : *sale.add_extravisibleoffers();
        offer.set_id(OfferId(train, i));
        offer.set_shoppack(parcel.pack);
        offer.set_isfree(offer.shoppack().empty());
        if (offer.isfree()) *offer.mutable_package()->mutable_items() = MakeItems({{parcel.item, parcel.amount}});
        offer.set_claimsremaining(1);
        offer.set_maxclaimcount(1);
    }
}

void GetTrain(Player& player, const pellavo::RollingSaleGetRequest&, pellavo::RollingSaleGetResponse& answer) {
    if (!IsHere(player)) return;
    const Train& train = FindTrain(player);
    if (!IsCalled(player) && TimesDone(player, "rounds") < train.roundsbefore() + RoundsBeforeIt) return;
    DescribeTrain(train, *answer.mutable_rollingsale());
}

void TakeFreeParcel(Player& player, const pellavo::RollingSaleClaimFreeOfferRequest& request,
    pellavo::RollingSaleClaimFreeOfferResponse& answer) {
    if (!IsHere(player)) return answer.set_error(pellavo::ROLLING_SALE_ERROR_FEATURE_INACTIVE);
    const Train& train = FindTrain(player);
    if (!IsNext(train, "") || request.offerid() != OfferId(train, train.taken()))
        return answer.set_error(pellavo::ROLLING_SALE_ERROR_CANNOT_CLAIMED);
    const Parcel& parcel = Parcels[train.taken()];
    player.Change<Train>().set_taken(train.taken() + 1);
    *answer.mutable_receiveditems() = Grant(player, {{parcel.item, parcel.amount}});
    DescribeTrain(player.Recall<Train>(), *answer.mutable_rollingsale());
}

const Handlers trainHandlers{
    Command("RollingSaleGet", GetTrain),
    Command("RollingSaleClaimFreeOffer", TakeFreeParcel),
};

bool SellsParcel(Player& player, const std::string& pack) { return IsHere(player) && IsNext(FindTrain(player), pack); }

// Moves on to the next parcel after a purchase, even if the train has left: the player began the purchase in time.
void MoveUp(Player& player, pellavo::ShopPurchaseConsume& push) {
    if (!IsNext(player.Recall<Train>(), push.shoppackid())) return;
    Train& train = player.Change<Train>();
    train.set_taken(train.taken() + 1);
    DescribeTrain(train, *push.mutable_rollingsale());
}

const Seller trainSeller{.Sells = SellsParcel, .Sold = MoveUp};

// When two accounts are merged, keep the greater progress, so that no parcel can be taken twice.
const Joining joinedTrains([](Player& from, Player& to) {
    const Train had = from.Recall<Train>(), other = to.Recall<Train>();
    if (std::pair(other.endsat(), other.taken()) < std::pair(had.endsat(), had.taken())) to.Change<Train>() = had;
});

}  // namespace

}  // namespace practice
