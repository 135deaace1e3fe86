// Buying daubers, and choosing a dauber and its colour.
#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/handlers.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/cmdDataPassportUpdateDaub.pb.h"
#include "protocol/cmdDataShopPurchaseDauber.pb.h"
#include "protocol/cmdDataUserStateGetAfter.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace practice {

namespace {

// Free daubers count as owned although no row is stored for them, so they can be chosen at once
// and never bought.
bool Owns(Player& player, const pellavo::Dauber& dauber) {
    const auto& owned = player.Recall<pellavo::UserStateGetAfterResponse>().daubers();
    return dauber.is_free() ||
           std::any_of(owned.begin(), owned.end(), [&](const auto& other) { return other.dauber_id() == dauber.id(); });
}

void Buy(
    Player& player, const pellavo::ShopPurchaseDauberRequest& request, pellavo::ShopPurchaseDauberResponse& answer) {
    // Daubers that the player owns are passed over, so a second purchase of the same product ends
    // in the Refusal below instead of another charge.
    for (const auto& dauber : Catalogue().c_dauber()) {
        if (dauber.shop_product_id() != request.shopproductid() || Owns(player, dauber)) continue;
        *answer.mutable_removeditems() = Charge(player, dauber.shoppack().items());
        // The dauber is added after the charge, so if Charge throws, the player gets nothing.
        player.Change<pellavo::UserStateGetAfterResponse>().add_daubers()->set_dauber_id(dauber.id());
        return;
    }
    // Reached if no dauber has this product id, or if the player owns those that have it.
    throw Refusal{};
}

void Choose(Player& player, const pellavo::PassportUpdateDaubRequest& request, pellavo::PassportUpdateDaubResponse&) {
    const auto& choice = request.dauber_info();
    for (const auto& dauber : Catalogue().c_dauber()) {
        // An unknown dauber and one that isn't owned end alike, in the Refusal after the loop,
        // with the earlier choice unchanged.
        if (dauber.id() != choice.dauber_id() || !Owns(player, dauber)) continue;
        auto& info = *player.Change<pellavo::UserStateGetBeforeResponse>().mutable_base_info();
        info.set_dauber_id(choice.dauber_id());
        info.set_dauber_color_id(choice.dauber_color_id());
        return;
    }
    throw Refusal{};
}

const Handlers dauberHandlers{
    Command("ShopPurchaseDauber", Buy),
    Command("PassportUpdateDaub", Choose),
};

}  // namespace

}  // namespace practice
