/*
 * Builds a fixed game summary by hand. Money and Collectibles each return a finished
 * pellavo::Items, and MadeUpSummary copies these into the rewards, milestones, payouts and houses.
 * Nothing is read from the game and all values are constants, so each call gives an equal summary.
 */
#include "game/tools/made_up_summary.h"

#include <array>

namespace Engine {

namespace {

pellavo::Items Money(int coins, int bingoCredits) {
    pellavo::Items items;
    auto& currencies = *items.mutable_container()->mutable_currencies();
    currencies.mutable_coins()->add_data()->set_amount(coins);
    currencies.mutable_bingocredits()->add_data()->set_amount(bingoCredits);
    return items;
}

pellavo::Items Collectibles(std::span<const char* const> ids) {
    pellavo::Items items;
    for (const char* id : ids) {
        auto& collectible = *items.mutable_container()->mutable_artifacts()->mutable_collectibles()->add_data();
        collectible.set_id(id);
        collectible.set_amount(1);
    }
    return items;
}

}  // namespace

pellavo::GameSummaryResponse MadeUpSummary() {
    constexpr std::array Found{"111101", "111102", "111103", "111104", "111105", "111106"};
    pellavo::GameSummaryResponse summary;

    pellavo::Items& won = *summary.mutable_baserewards()->mutable_items();
    // The assignment replaces the whole message, so it must come before the XP and the token are
    // added. They would be lost otherwise.
    won = Money(1000, 1000);
    won.mutable_container()->mutable_currencies()->mutable_xp()->add_data()->set_amount(350);
    auto& token = *won.mutable_container()->mutable_artifacts()->mutable_minigametokens()->add_data();
    token.set_id("knot");
    token.set_amount(15);
    *summary.mutable_finalitems() = *summary.mutable_shadowcollectibles() = Collectibles(Found);
    // Calling the mutable functions is enough to make these messages present, though they stay
    // empty.
    summary.mutable_doublexp()->mutable_items()->mutable_container();
    *summary.mutable_doublepayout()->mutable_items() = Money(1000, 1000);
    summary.mutable_deltas()->set_xp(700);

    auto& level = *summary.add_levels();
    level.set_id(24);
    for (const int xp : {17'475, 17'975, 18'475}) {
        auto& milestone = *level.add_milestones();
        milestone.set_xp(xp);
        *milestone.mutable_items() = Money(100, 100);
    }
    for (int rank = 1; rank <= 6; ++rank) {
        auto& payout = *summary.add_payouts();
        payout.set_rank(rank);
        *payout.mutable_items() = Money(1000, 200);
    }
    // Both houses have the same id and the same single collectible, 111101, so the summary also
    // covers a repeated house.
    for (int i = 0; i < 2; ++i) {
        auto& house = *summary.add_houses();
        house.set_id(4);
        *house.mutable_items() = Collectibles(std::span(Found).first(1));
    }
    return summary;
}

}  // namespace Engine
