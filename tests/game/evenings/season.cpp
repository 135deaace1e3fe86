// The player looks at the season's road, claims prizes, and sometimes buys a pass.
#include "game/season/highway_pass_feature.h"
#include "practice/season.pb.h"
#include "protocol/cmdHighwayPassIntro.pb.h"
#include "tests/game/evening.h"

namespace Engine {
namespace {

// Walks along the season's road in the lobby, claiming a few prizes and sometimes going on to buy
// a pass, with restarts in between. The comparison brings the game's season and the server's
// record into one form: total points, open lanes, and claimed lanes by level.
void BuyPass(Evening& evening) {
    if (!evening.Press("OpenLane") || !evening.Press("BuyPass")) return;
    // The player may be able to pay with vouchers.
    if (evening.game.Shows("VoucherPopup")) evening.Press(evening.Sometimes(0.4) ? "Use" : "Pay");
    if (evening.Sometimes(0.3)) return evening.StartAgain();
    if (evening.Press("GoOn") && evening.Sometimes(0.7)) evening.Press("ClaimPresents");
}

void LookAtRoad(Evening& evening) {
    if (!evening.Press("SeasonPass")) return;
    // Tries up to four prizes, and stops early when there is none to claim.
    for (int prizes = evening.Between(0, 4); prizes > 0; --prizes)
        if (!evening.Press("ClaimPrize")) break;
    if (evening.Sometimes(0.3)) BuyPass(evening);
    if (evening.Sometimes(0.1)) return evening.StartAgain();
    evening.Press("Close");
}

// Adds the points of all completed levels to those on the current one. With 40 points on level 3,
// and 100 and 150 required for levels 1 and 2, the total is 290.
std::int64_t PointsOf(const HighwayPassSeason& season) {
    std::int64_t points = season.PointsOnLevel();
    for (const auto& [key, level] : season.Intro().highwaypass().levels())
        if (level.level() < season.CurrentLevel()) points += level.requiredpoints();
    return points;
}

const Activities activities{
    {"looks at the season's road", 0.7, StateId::Lobby, LookAtRoad},
    {"goes to the new season", 1, StateId::Lobby,
        [](Evening& evening) { evening.game.TryPress("HaveALook") && evening.Press("Close"); }},
    {"takes the prizes left from a season", 1, StateId::Lobby,
        [](Evening& evening) { evening.game.TryPress("ClaimLeft") || evening.game.TryPress("PutAway"); }},
};

const Comparisons comparisons{
    {"season",
        []() -> Amounts {
            const auto season = Game::GetFeature<HighwayPassFeature>()->CurrentSeason();
            // Without a running season, there is nothing to compare.
            if (!season || Game::GetFeature<HighwayPassFeature>()->TimeLeft() == 0) return {};
            std::map<std::string, std::int64_t> known{{"points", PointsOf(*season)}};
            for (const HWPDLRewardLayer lane : HighwayPassSeason::Lanes) {
                // Adds up halved lane values to match ownlanes(): open lanes with the values 2 and
                // 4 would give 1 + 2 = 3. Adding 0 still creates the entry, which the server's
                // side always has.
                known["open"] += season->IsOpen(lane) ? static_cast<int>(lane) / 2 : 0;
                // Levels without claimed prizes get no entry, not a zero.
                for (const int level : season->Levels())
                    if (season->IsClaimed(level, lane)) known[std::to_string(level)] += static_cast<int>(lane) / 2;
            }
            return known;
        },
        [](practice::Player& player) -> Amounts {
            const auto season = Game::GetFeature<HighwayPassFeature>()->CurrentSeason();
            for (const auto& progress : player.Recall<practice::Seasons>().progress()) {
                // The server may remember several seasons. Only the one with the game's current ID
                // counts, such as "season12" for 12.
                if (!season || season->Id() != "season" + std::to_string(progress.season())) continue;
                std::map<std::string, std::int64_t> known{{"points", progress.points()}, {"open", progress.ownlanes()}};
                for (const auto& [level, lanes] : progress.claimed()) known[std::to_string(level)] = lanes;
                return known;
            }
            return {};
        },
        {"ShopPurchaseConsume"}},
};

}  // namespace
}  // namespace Engine
