#include "practice/features/loyalty.h"

#include <algorithm>
#include <array>
#include <chrono>

#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/clock.h"
#include "practice/daily.pb.h"
#include "practice/features/mail.h"
#include "practice/features/presents.h"
#include "practice/features/seller.h"
#include "practice/former.h"
#include "practice/handlers.h"
#include "practice/levels.h"
#include "practice/option.h"
#include "practice/player.h"
#include "practice/server.h"
#include "practice/trades.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataLoyaltyProgramFetch.pb.h"
#include "protocol/cmdDataPlayerStateChange.pb.h"
#include "protocol/cmdDataShopGet.pb.h"
#include "protocol/cmdDataShopPurchaseConsume.pb.h"
#include "stage/system/numbers.h"

namespace practice {

namespace {

constexpr int PointsForRound = 5, PointsForDollar = 10;
constexpr std::int64_t ShieldLasts = std::chrono::milliseconds(std::chrono::days{30}).count();

const Option givenPoints{"--points N", "gives players at least N status points"};

const pellavo::LoyaltyProgram& Programme() { return Catalogue().loyaltyprogram(); }

bool IsOpenFor(Player& player) { return LevelOf(player) >= Programme().unlocklevel(); }

int TierLevel(int points) {
    const auto& tiers = Programme().tiers();
    const auto above = std::ranges::upper_bound(tiers, points, {}, [](const auto& tier) { return tier.lsp(); });
    return std::max(0, static_cast<int>(above - tiers.begin()) - 1);
}

// The highest safety point that a player with this many points has reached: lost points never take the player below it.
// 0 if there is none.
int SafetyPoint(int points) {
    int passed = 0;
    for (const auto& milestone : Programme().milestones())
        if (milestone.type() == "safetyPoint" && milestone.lsp() <= points) passed = milestone.lsp();
    return passed;
}

int PointsAfterLoss(int points) { return std::max(points * Programme().falltopointinpct() / 100, SafetyPoint(points)); }

// Returns what is left of the status at the time `now`. A shield protects the points for 30 days after the player has
// gained some. Each time it ends, the player loses points. Shortens a shield that was set while the clock was ahead.
StatusPoints AsOf(std::int64_t now, StatusPoints status) {
    status.set_shieldendsat(std::min(status.shieldendsat(), now + ShieldLasts));
    while (status.points() > 0 && status.shieldendsat() <= now) {
        const int fallen = PointsAfterLoss(status.points());
        status.set_isheld(fallen == SafetyPoint(status.points()));
        status.set_points(fallen);
        status.set_shieldendsat(status.shieldendsat() + ShieldLasts);
    }
    return status;
}

// The player's current status. Lost points are calculated here, but not stored before the player gains new ones. So a
// wrong clock costs nothing.
StatusPoints StatusOf(Player& player) {
    const std::int64_t now = Now(player);
    const int given = stage::ReadNumber(givenPoints.Of(player.GetServer()).value_or("0")).value_or(0);
    if (player.Recall<StatusPoints>().highest() < given) {
        auto& status = player.Change<StatusPoints>();
        status.set_points(given);
        status.set_highest(given);
        status.set_shieldendsat(now + ShieldLasts);
    }
    const auto& status = player.Recall<StatusPoints>();
    StatusPoints best = AsOf(now, status);
    // While the clock was wrong, the player may have lost points that an earlier status still has. Use the status with
    // the most points, but skip those that were stored while the clock was ahead.
    for (const StatusPoints& former : status.former()) {
        if (former.shieldendsat() > now + ShieldLasts) continue;
        if (StatusPoints other = AsOf(now, former); other.points() > best.points()) best = std::move(other);
    }
    best.set_highest(status.highest());
    best.set_isintroduced(status.isintroduced());
    return best;
}

void FetchProgramme(
    Player& player, const pellavo::LoyaltyProgramFetchRequest&, pellavo::LoyaltyProgramFetchResponse& answer) {
    if (!IsOpenFor(player)) return;
    player.Change<StatusPoints>().set_isopen(true);
    const StatusPoints status = StatusOf(player);
    answer.set_lsp(status.points());
    answer.set_highestlspgained(status.highest());
    answer.set_safetypointexhausted(status.isheld());
    answer.set_statusshieldexpiresat(status.points() > 0 ? status.shieldendsat() : 0);
    answer.set_falltolsp(PointsAfterLoss(status.points()));
}

int PointsForMoney(int cents) { return (cents + 1) / 100 * PointsForDollar; }

void ShowPoints(Player& player, pellavo::ShopGetResponse& shop) {
    if (!IsOpenFor(player)) return;
    const int times = TierLevel(StatusOf(player).points()) + 1;
    const auto fill = [&](pellavo::ShopGetResponse::Shop& shelf) {
        for (auto& offer : *shelf.mutable_segment()->mutable_items())
            offer.set_lsp(PointsForMoney(PriceInCents(offer.shoppack())) * times);
    };
    if (shop.has_bingocredits()) fill(*shop.mutable_bingocredits());
    if (shop.has_coins()) fill(*shop.mutable_coins());
    if (shop.has_powerups()) fill(*shop.mutable_powerups());
    if (shop.has_gems()) fill(*shop.mutable_gems());
    if (shop.has_tokens()) fill(*shop.mutable_tokens());
    if (shop.has_boosters()) fill(*shop.mutable_boosters());
}

const Seller statusPoints{
    .Shows = ShowPoints,
    .Sold =
        [](Player& player, pellavo::ShopPurchaseConsume& push) {
            if (const int cents = MoneyPaid(push)) GainPointsForMoney(player, cents, *push.mutable_loyalty());
        },
};

// Opens a popup about the programme when the player reaches its level. Does nothing if the option --level has lifted
// all players to that level.
void AnnounceLoyaltyOnce(Player& player) {
    if (!IsOpenFor(player) || player.Recall<StatusPoints>().isintroduced() ||
        player.GetServer().GetOptions().level >= Programme().unlocklevel())
        return;
    player.Change<StatusPoints>().set_isintroduced(true);
    OpenFeaturePopup(player, "userLoyaltyPopup");
}

const LobbyMailChecks loyaltyMailChecks{AnnounceLoyaltyOnce};
const Handlers loyaltyHandlers{Command("LoyaltyProgramFetch", FetchProgramme)};

}  // namespace

const pellavo::LoyaltyProgram_Tier& LoyaltyTierOf(Player& player) {
    return Programme().tiers(IsOpenFor(player) ? TierLevel(StatusOf(player).points()) : 0);
}

StatusChange GainPoints(Player& player, int points) {
    const StatusPoints held = StatusOf(player);
    auto& status = player.Change<StatusPoints>();
    const int before = status.isopen() ? held.points() : 0;
    // If the current status differs from the stored one, keep a copy of the stored one: the clock may be wrong.
    if (held.points() != status.points() || held.shieldendsat() != status.shieldendsat()) KeepFormer(status);
    status.set_points(held.points() + points * (TierLevel(held.points()) + 1));
    status.set_highest(std::max(status.highest(), status.points()));
    player.GetServer().Part<Trades>().Report(player, "statusPoints", status.points() - held.points());
    status.set_shieldendsat(Now(player) + ShieldLasts);
    status.set_isheld(false);
    // If the clock has gone back, the player will return to an earlier status when the clock is right. Add the new
    // points there, too.
    for (StatusPoints& later : *status.mutable_former())
        if (later.points() == held.points() && later.shieldendsat() > status.shieldendsat())
            later.set_points(status.points());
    if (!IsOpenFor(player)) return {};
    status.set_isopen(true);
    if (TierLevel(status.points()) != TierLevel(before)) {
        // The number of gifts that the player can accept depends on the tier.
        pellavo::PlayerStateChange push;
        DescribeLimits(player, *push.mutable_limits());
        player.PushAfterAnswer(push);
    }
    return {before, status.points()};
}

StatusChange GainPointsForMoney(Player& player, int cents) { return GainPoints(player, PointsForMoney(cents)); }

void GainPointsForRound(Player& player, pellavo::GameSummaryResponse& summary) {
    const StatusChange change = GainPoints(player, PointsForRound);
    if (change.after == 0) return;
    summary.mutable_loyalty()->set_previouslsp(change.before);
    summary.mutable_loyalty()->set_newlsp(change.after);
}

void TakeOverStatus(Player& from, Player& to) {
    const StatusPoints owned = StatusOf(from);
    const int before = StatusOf(to).points();
    auto& status = to.Change<StatusPoints>();
    status.set_highest(std::max(status.highest(), owned.highest()));
    status.set_isintroduced(status.isintroduced() || owned.isintroduced());
    if (before >= owned.points()) return;
    status.set_points(owned.points());
    status.set_shieldendsat(owned.shieldendsat());
    status.set_isheld(owned.isheld());
}

}  // namespace practice
