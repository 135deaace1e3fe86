// The season pass: a road with a prize at each level, for two weeks. Points take the player along the road, and passes
// open more lanes with prizes. When the season ends, the player gets a letter, and can still claim the remaining prizes
// there.
#include "practice/features/season.h"

#include <algorithm>
#include <array>
#include <optional>

#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/clock.h"
#include "practice/deeds.h"
#include "practice/features/accounts.h"
#include "practice/features/mail.h"
#include "practice/features/seller.h"
#include "practice/handlers.h"
#include "practice/levels.h"
#include "practice/mail.pb.h"
#include "practice/option.h"
#include "practice/player.h"
#include "practice/rooms/square_loot.h"
#include "practice/season.pb.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataShopPurchaseConsume.pb.h"
#include "protocol/cmdHighwayPassClaimRewards.pb.h"
#include "protocol/cmdHighwayPassIntro.pb.h"
#include "stage/system/numbers.h"

namespace practice {

namespace {

using std::chrono::days;
using Progress = Seasons::Progress;

constexpr days SeasonLasts{14};
constexpr int SeasonLevels = 20, PointsForLevel = 50;
// How the ids of seasons begin. The number of the season follows.
const std::string IdBegins = "season";

enum Lane { Free = 1, Golden = 2, Diamond = 4 };

struct Pass {
    Lane lane;
    const char *pack, *token;
};
constexpr Pass Passes[] = {
    {Golden, "season_golden", "highwayPassTokens"}, {Diamond, "season_diamond", "premiumHighwayPassTokens"}};

// The seasons' looks, which take turns. `asset` is the name of a file in assets/season.
struct Look {
    const char *name, *asset;
    int lanes;
};
constexpr Look Looks[] = {
    {"Lantern Season", "LanternSeason", Free | Golden | Diamond}, {"Frost Season", "FrostSeason", Free | Golden}};

const Option givenLevel{"--season-level N", "lifts players below level N of the season pass to it"};

// Seasons

const Look& LookOf(int season) { return Looks[static_cast<std::size_t>(season) % std::size(Looks)]; }
std::string IdOf(int season) { return IdBegins + std::to_string(season); }
UtcTime StartOf(int season) { return FirstMonday + season * SeasonLasts; }
int SeasonAt(const Server& server) { return static_cast<int>((server.UtcNow() - FirstMonday) / SeasonLasts); }

int LevelFor(std::int64_t points) {
    return static_cast<int>(std::min<std::int64_t>(1 + points / PointsForLevel, SeasonLevels));
}

Progress* FindProgress(Player& player, const std::string& id) {
    auto& all = *player.Change<Seasons>().mutable_progress();
    const auto found = std::ranges::find(all, id, [](const Progress& progress) { return IdOf(progress.season()); });
    return found == all.end() ? nullptr : &*found;
}

Progress& ProgressIn(Player& player, int season) {
    if (Progress* const known = FindProgress(player, IdOf(season))) return *known;
    Progress& progress = *player.Change<Seasons>().add_progress();
    auto& settled = *player.Change<Seasons>().mutable_settled();
    const auto former = std::ranges::find(settled, season, &Progress::season);
    // If this season ended too early, because the clock was ahead, continue with the progress that was kept.
    if (former != settled.end() && season >= SeasonAt(player.GetServer())) {
        progress = *former;
        progress.set_istold(false);
        settled.erase(former);
        return progress;
    }
    progress.set_season(season);
    progress.set_ownlanes(Free);
    return progress;
}

Progress& Current(Player& player) {
    Progress& progress = ProgressIn(player, SeasonAt(player.GetServer()));
    const int level = stage::ReadNumber(givenLevel.Of(player.GetServer()).value_or("1")).value_or(1);
    progress.set_points(std::max<std::int64_t>(progress.points(), (level - 1) * PointsForLevel));
    return progress;
}

// Prizes

pellavo::Items PrizeAt(Player& player, int level, Lane lane) {
    constexpr std::pair<const char*, int> Prizes[] = {
        {"coins", 1500}, {"bingoCredits", 6}, {"powerupRanks/1", 12}, {"bingoCredits", 6}, {"gems", 5}};
    const auto& [item, amount] = Prizes[static_cast<std::size_t>(level - 1) % std::size(Prizes)];
    const int times = lane == Free ? 1 : lane == Golden ? 3 : 6;
    return AtTier(player, {{item, amount * times}});
}

int ClaimedAt(const Progress& progress, int level) {
    const auto claimed = progress.claimed().find(level);
    return claimed == progress.claimed().end() ? 0 : claimed->second;
}

bool HasPrizesLeft(const Progress& progress) {
    for (int level = 1; level <= LevelFor(progress.points()); ++level)
        if (progress.ownlanes() & ~ClaimedAt(progress, level)) return true;
    return false;
}

void ShowRoad(Player& player, int season, pellavo::HighwayPassIntroResponse::HighwayPass& road) {
    const Look& look = LookOf(season);
    road.set_id(IdOf(season));
    road.set_description(look.name);
    road.mutable_asset()->set_name(look.asset);
    road.mutable_daterange()->set_from(StartOf(season).time_since_epoch().count());
    road.mutable_daterange()->set_to(StartOf(season + 1).time_since_epoch().count());
    road.set_shoppack(Passes[0].pack);
    if (look.lanes & Diamond) road.set_premiumshoppack(Passes[1].pack);
    for (int number = 1; number <= SeasonLevels; ++number) {
        auto& level = (*road.mutable_levels())[std::to_string(number)];
        level.set_id(road.id() + "-" + std::to_string(number));
        level.set_level(number);
        level.set_requiredpoints(PointsForLevel);
        *level.mutable_freerewarditems() = PrizeAt(player, number, Free);
        *level.mutable_paidrewarditems() = PrizeAt(player, number, Golden);
        if (look.lanes & Diamond) *level.mutable_premiumrewarditems() = PrizeAt(player, number, Diamond);
    }
}

void DescribePass(
    const Player& player, const Progress& progress, pellavo::HighwayPassIntroResponse::UserHighwayPass& told) {
    const int level = LevelFor(progress.points());
    told.set_userid(std::to_string(player.Id()));
    told.set_highwaypassid(IdOf(progress.season()));
    told.set_currentlevel(level);
    told.set_currentlevelpoints(progress.points() - (level - 1) * PointsForLevel);
    told.set_totalpoints(progress.points());
    told.set_ispurchased(progress.ownlanes() & Golden);
    told.set_ispremiumpurchased(progress.ownlanes() & Diamond);
    for (const auto& [number, lanes] : progress.claimed()) {
        auto& claimed = (*told.mutable_claimedlevels())[std::to_string(number)];
        claimed.set_level(number);
        claimed.set_isfreerewardpackageclaimed(lanes & Free);
        claimed.set_ispaidrewardpackageclaimed(lanes & Golden);
        claimed.set_ispremiumrewardpackageclaimed(lanes & Diamond);
    }
}

// The end of a season

void BringLetters(Player& player) {
    if (!HasSeason(player)) return;
    const int current = SeasonAt(player.GetServer());
    auto& all = *player.Change<Seasons>().mutable_progress();
    // Forget seasons in which the player has done nothing: they need no letter.
    const auto isForgotten = [&](const Progress& progress) {
        return progress.season() < current && progress.points() == 0 && progress.ownlanes() == Free;
    };
    all.erase(std::remove_if(all.begin(), all.end(), isForgotten), all.end());
    for (Progress& progress : all) {
        if (progress.season() >= current || progress.istold()) continue;
        progress.set_istold(true);
        pellavo::MailboxMessage letter;
        letter.set_type(HasPrizesLeft(progress) ? "highwayPassSeasonEndWithRewards" : "highwayPassSeasonEndNoRewards");
        letter.set_highwaypassid(IdOf(progress.season()));
        SendMail(player, letter);
    }
}

// When a season ends, immediately sends its letter to the players who are online.
struct SeasonEndTimer {
    explicit SeasonEndTimer(Server& server) { Wait(server); }

    static void Wait(Server& server) {
        const std::chrono::duration<double> left = StartOf(SeasonAt(server) + 1) - server.UtcNow();
        server.After(left.count(), [&server] {
            for (Player* const player : server.Players())
                if (player->IsConnected()) BringLetters(*player);
            Wait(server);
        });
    }
};

void Forget(Player& player, const pellavo::MailboxClaimRequest_Payload&, pellavo::MailboxMessage& letter,
    pellavo::MailboxClaimResponse_Result&) {
    constexpr int Most = 3;
    auto& seasons = player.Change<Seasons>();
    auto& all = *seasons.mutable_progress();
    const auto season = std::ranges::find(
        all, letter.highwaypassid(), [](const Progress& progress) { return IdOf(progress.season()); });
    if (season == all.end()) return;
    // The letter was sent too early, while the clock was ahead: the season is still running.
    if (season->season() >= SeasonAt(player.GetServer())) return season->set_istold(false);
    *seasons.add_settled() = *season;
    all.erase(season);
    if (seasons.settled_size() > Most) seasons.mutable_settled()->DeleteSubrange(0, 1);
}

void AllowLetterAgain(Player& player, const pellavo::MailboxMessage& letter) {
    if (Progress* const progress = FindProgress(player, letter.highwaypassid())) progress->set_istold(false);
}

// Players who were offline at the end of a season get its letter after their next round. Don't send it as soon as they
// sign in: they see the calendar, the quests and the new season then.
const DeedListener seasonRounds([](Player& player, const std::string& deed, std::int64_t) {
    if (deed == "rounds") BringLetters(player);
});
const MailClaims seasonClaims{{"highwayPassSeasonEndWithRewards", Forget}, {"highwayPassSeasonEndNoRewards", Forget}};
const MailReturns seasonReturns{
    {"highwayPassSeasonEndWithRewards", AllowLetterAgain}, {"highwayPassSeasonEndNoRewards", AllowLetterAgain}};

// Commands

void FetchSeason(
    Player& player, const pellavo::HighwayPassIntroRequest& request, pellavo::HighwayPassIntroResponse& answer) {
    if (!HasSeason(player)) return;
    player.GetServer().Part<SeasonEndTimer>();
    const Progress* const progress =
        request.highwaypassid().empty() ? &Current(player) : FindProgress(player, request.highwaypassid());
    if (!progress) throw Refusal{};
    ShowRoad(player, progress->season(), *answer.mutable_highwaypass());
    DescribePass(player, *progress, *answer.mutable_userhighwaypass());
}

void ClaimSeasonRewards(Player& player, const pellavo::HighwayPassClaimRewardsRequest& request,
    pellavo::HighwayPassClaimRewardsResponse& answer) {
    Progress* const progress = FindProgress(player, request.highwaypassid());
    if (!progress || !HasSeason(player)) throw Refusal{};
    Progress after = *progress;
    for (const auto& claim : request.claimlevels()) {
        const int lanes = claim.isfreeclaim() * Free | claim.ispaidclaim() * Golden | claim.ispremiumclaim() * Diamond;
        const bool isReached = claim.level() >= 1 && claim.level() <= LevelFor(after.points());
        const int open = after.ownlanes() & ~ClaimedAt(after, claim.level());
        if (lanes == 0 || !isReached || (lanes & ~open) != 0) throw Refusal{};
        (*after.mutable_claimed())[claim.level()] |= lanes;
    }
    *progress = after;
    for (const auto& claim : request.claimlevels()) {
        auto& received = *answer.add_claimedrewards();
        const auto grant = [&](Lane lane) { return Grant(player, PrizeAt(player, claim.level(), lane)); };
        received.set_level(claim.level());
        if (claim.isfreeclaim()) *received.mutable_receivedfreeitems() = grant(Free);
        if (claim.ispaidclaim()) *received.mutable_receivedpaiditems() = grant(Golden);
        if (claim.ispremiumclaim()) *received.mutable_receivedpremiumitems() = grant(Diamond);
    }
}

const Handlers seasonHandlers{
    Command("HighwayPassIntro", FetchSeason),
    Command("HighwayPassClaimRewards", ClaimSeasonRewards),
};

// Season points and passes among the items that a player gets

void GainSeasonPoints(Player& player, pellavo::Items& items) {
    auto& currencies = *items.mutable_container()->mutable_currencies();
    if (!HasSeason(player)) return currencies.clear_highwaypasspoints();
    Progress& progress = Current(player);
    for (const auto& points : currencies.highwaypasspoints().data())
        progress.set_points(progress.points() + points.amount());
}

void OpenLanes(Player& player, pellavo::Items& items) {
    const auto& artifacts = items.container().artifacts();
    const auto open = [&](const pellavo::ArtifactContainer& tokens, Lane lane) {
        for (const auto& token : tokens.data())
            if (const auto season = stage::ReadNumber(token.id().substr(IdBegins.size()))) {
                Progress& progress = ProgressIn(player, *season);
                progress.set_ownlanes(progress.ownlanes() | lane);
            }
    };
    open(artifacts.highwaypasstokens(), Golden);
    open(artifacts.premiumhighwaypasstokens(), Diamond);
}

const Granting seasonPoints{"highwayPassPoints", {.Before = GainSeasonPoints}};
const Granting goldenPasses{"highwayPassTokens", {.Before = OpenLanes}};
const Granting diamondPasses{"premiumHighwayPassTokens", {.Before = OpenLanes}};

const SquareLoot roundsPoint{.Pay = [](Player&, const RoomRules&, const Hand&, pellavo::GameSummaryResponse& summary) {
    summary.mutable_finalitems()->MergeFrom(MakeItems({{"highwayPassPoints", 1}}));
}};

// Passes for sale

const Pass* FindPass(const std::string& pack) {
    const auto* const found = std::ranges::find(Passes, pack, &Pass::pack);
    return found == std::end(Passes) ? nullptr : found;
}

bool Lacks(Player& player, int season, Lane lane) {
    return (LookOf(season).lanes & lane) && !(ProgressIn(player, season).ownlanes() & lane);
}

// The token for this pass in the current season. If the player already has the pass, or the season doesn't sell it,
// returns the token for a later season.
std::string TokenFor(Player& player, const Pass& pass) {
    int season = SeasonAt(player.GetServer());
    while (!Lacks(player, season, pass.lane)) ++season;
    return pass.token + ("/" + IdOf(season));
}

const Seller passes{
    .Sells =
        [](Player& player, const std::string& pack) {
            const Pass* const pass = FindPass(pack);
            return pass && HasSeason(player) && Lacks(player, SeasonAt(player.GetServer()), pass->lane);
        },
    .Sold =
        [](Player& player, pellavo::ShopPurchaseConsume& push) {
            if (const Pass* const pass = FindPass(push.shoppackid()))
                push.mutable_receiveditems()->MergeFrom(MakeItems({{TokenFor(player, *pass), 1}}));
        },
};

const Joining joinedSeasons([](Player& from, Player& to) {
    // The accounts that are being merged may both have a letter about the same season. Discard both letters: a new one
    // contains the prizes that are left.
    for (Player* const player : {&from, &to}) {
        const auto letters = player->Recall<PostBox>().letters();
        for (const auto& letter : letters) {
            if (letter.highwaypassid().empty()) continue;
            AllowLetterAgain(*player, letter);
            ThrowAway(*player, letter.id());
        }
    }
    const Seasons before = from.Recall<Seasons>();
    bool hadTwo = false;
    for (const Progress& had : before.progress()) {
        Progress& progress = ProgressIn(to, had.season());
        // If the player has paid for the same pass in both accounts, replace the second one with a pass for a later
        // season.
        for (const Pass& pass : Passes)
            if (had.season() >= SeasonAt(to.GetServer()) && (had.ownlanes() & progress.ownlanes() & pass.lane)) {
                Grant(to, {{TokenFor(to, pass), 1}});
                hadTwo = true;
            }
        progress.set_points(std::max(progress.points(), had.points()));
        progress.set_ownlanes(progress.ownlanes() | had.ownlanes());
        // Prizes that were claimed in one of the accounts stay claimed.
        for (const auto& [level, lanes] : had.claimed()) (*progress.mutable_claimed())[level] |= lanes;
    }
    if (!hadTwo) return;
    // Tell the player in a letter that the second pass isn't lost: this season's road shows only one.
    pellavo::MailboxMessage letter;
    letter.set_type("system");
    letter.set_body(
        "You had the same season pass in both accounts. You'll get the second one in the next season that has it.");
    SendMail(to, letter);
});

}  // namespace

bool HasSeason(Player& player) { return LevelOf(player) >= Catalogue().clientconfig().highwaypassminlevel(); }

std::string SeasonId(const Server& server) { return IdOf(SeasonAt(server)); }

}  // namespace practice
