// Completed sets pay more at higher level tiers. Clients download the payouts of a tier when the player reaches it.
#include <charconv>

#include "content/gcAchievementPayouts.pb.h"
#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/features/collections.h"
#include "practice/handlers.h"
#include "practice/rows.h"
#include "practice/server.h"
#include "practice/wallet.h"

namespace practice {

namespace {

constexpr const char* PayoutsPage = "/content/achievementPayouts";

// Null if the achievement has no reward.
const pellavo::Package* PayoutPackage(int achievementId) {
    const auto& achievement = RowOf(Catalogue().c_achievement(), achievementId);
    const auto* const prize = FindRow(Catalogue().c_prize_package(), achievement.reward_prize_package_id());
    return prize ? &prize->package() : nullptr;
}

// Lists one row with a single payout for each achievement that has a prize. The payout starts as a
// copy of the whole prize package, and then only its items are replaced by the amounts for this
// tier.
pellavo::AchievementPayouts PayoutsOf(int tier) {
    pellavo::AchievementPayouts payouts;
    for (const auto& achievement : Catalogue().c_achievement()) {
        const pellavo::Package* const prize = PayoutPackage(achievement.id());
        if (!prize) continue;
        auto& row = *payouts.add_achievements();
        row.set_id(achievement.id());
        auto& payout = *row.add_leveltiers();
        payout.set_leveltier(tier);
        *payout.mutable_payout() = *prize;
        *payout.mutable_payout()->mutable_items() = PayoutOf(achievement.id(), tier);
    }
    return payouts;
}

// Publishes one address per level tier, ending in "?3-" and a hash of the payouts for tier 3, for
// example. The handler below reads only the tier, so the hash matters to the client alone.
const CatalogueAddition addAddresses([](Server& server, pellavo::GameContent& content) {
    for (const auto& tier : content.leveltiers()) {
        const std::string number = std::to_string(tier.id());
        // The address changes whenever the payouts do, so that clients download them again.
        const std::size_t version = std::hash<std::string>()(Encode(PayoutsOf(tier.id())));
        (*content.mutable_featurecontenturls())["achievementPayouts_levelTier_" + number] =
            server.Address() + PayoutsPage + "?" + number + "-" + std::to_string(version);
    }
});

const Handlers payoutHandlers{
    Handler{PayoutsPage,
        [](Server& server, const stage::wire::Request& request) {
            // Parsing stops at the hyphen, so "3-981" gives 3. The tier stays 0 if the text
            // doesn't start with a number.
            int tier = 0;
            const std::string number = request.url.substr(request.url.find('?') + 1);
            std::from_chars(number.data(), number.data() + number.size(), tier);
            return stage::wire::Answer{.body = EncodeForClient(server, PayoutsOf(tier))};
        }},
};

}  // namespace

// PayoutsOf takes its amounts from here, so the downloaded payouts agree with what other callers
// get. An achievement without a prize gives an empty list.
pellavo::Items PayoutOf(int achievementId, int levelTier) {
    const pellavo::Package* const prize = PayoutPackage(achievementId);
    return prize ? AtTier(levelTier, prize->items()) : pellavo::Items();
}

}  // namespace practice
