// The test checks that game and server agree about when the running boosters end.
#include "game/boosters/timed_booster_feature.h"
#include "practice/server.h"
#include "practice/wallet.pb.h"
#include "tests/game/evening.h"

namespace Engine {
namespace {

template <class TVisitor>
void VisitHeld(const TVisitor& visit) {
    const auto boosters = Game::GetFeature<TimedBoosterFeature>();
    const auto visitAll = [&visit](const auto& origin) {
        for (const auto& booster : origin.GetAllActiveSortedByExpiration()) visit(*booster);
    };
    visitAll(boosters->GameSummery());
    visitAll(boosters->RoomDiscounts());
    visitAll(boosters->DoubleAchievements());
    visitAll(boosters->DaubAlert());
}

std::string NameOf(const std::string& id, const std::string& variant) { return id + " " + variant; }

Amounts Here() {
    std::map<std::string, std::int64_t> ends;
    VisitHeld(
        [&](const TimedBoosterUser& booster) { ends[NameOf(booster.ID, booster.Variant)] = booster.ExpiresAt(); });
    return ends;
}

// Returns when the boosters on the server end. Boosters that end about now are not compared: the game considers them
// over a little earlier than the server, and its clock may be slightly off.
Amounts OnServer(practice::Player& player) {
    constexpr std::int64_t Moment = 20'000;
    const auto now =
        std::chrono::duration_cast<std::chrono::milliseconds>(player.GetServer().UtcNow().time_since_epoch()).count();
    std::map<std::string, std::int64_t> held, ends;
    VisitHeld(
        [&](const TimedBoosterUser& booster) { held[NameOf(booster.ID, booster.Variant)] = booster.ExpiresAt(); });
    for (const auto& booster : player.Recall<practice::Wallet>().boosters()) {
        const std::string name = NameOf(booster.id(), booster.variant());
        const bool isUsedUp = booster.id() == "double_achievement" && booster.charges() < 1;
        if (!isUsedUp && booster.expiresat() > now + Moment) ends[name] = booster.expiresat();
        else if (booster.expiresat() > now - Moment && held.contains(name)) ends[name] = held[name];
    }
    return ends;
}

const Comparisons comparisons{{"active boosters", Here, OnServer}};

}  // namespace
}  // namespace Engine
