// Measures how much players earn in a month if they do everything each day, and what they earn it with. docs/economy.md
// has the figures. PELLAVO_DAYS=30 plays 30 days with ten players of each kind, and prints the figures.
#include <array>
#include <cstdlib>
#include <map>
#include <numeric>

#include "content/gcMain.pb.h"
#include "game/round/balls_line_feature.h"
#include "game/round/room_feature.h"
#include "practice/catalogue.h"
#include "practice/features/collections.h"
#include "practice/handlers.h"
#include "practice/levels.h"
#include "practice/mail.pb.h"
#include "practice/player.h"
#include "practice/rooms/room_rules.h"
#include "practice/rooms/rooms.h"
#include "practice/wallet.h"
#include "protocol/cmdDataAbstractMinigameClaim.pb.h"
#include "protocol/cmdDataAccomplishmentClaim.pb.h"
#include "protocol/cmdDataAccomplishmentFetch.pb.h"
#include "protocol/cmdDataBuddyFetch.pb.h"
#include "protocol/cmdDataBulletinBoardTrigger.pb.h"
#include "protocol/cmdDataCardMinigameProgress.pb.h"
#include "protocol/cmdDataChestUnlock.pb.h"
#include "protocol/cmdDataCollectibleTradeAll.pb.h"
#include "protocol/cmdDataDailyClaimClaimDaily.pb.h"
#include "protocol/cmdDataDailyClaimClaimSpin.pb.h"
#include "protocol/cmdDataDailyClaimClaimVc.pb.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataGiftCenterClaim.pb.h"
#include "protocol/cmdDataGlobalCollectionsFetch.pb.h"
#include "protocol/cmdDataGoldenSpinClaim.pb.h"
#include "protocol/cmdDataMailboxClaim.pb.h"
#include "protocol/cmdDataMailboxSend.pb.h"
#include "protocol/cmdDataQuestComplete.pb.h"
#include "protocol/cmdDataQuestFetch.pb.h"
#include "protocol/cmdDataRiskMinigameClaim.pb.h"
#include "protocol/cmdDataRiskMinigameRoll.pb.h"
#include "protocol/cmdDataRollingSaleClaimFreeOffer.pb.h"
#include "protocol/cmdDataRollingSaleGet.pb.h"
#include "protocol/cmdDataShopPurchase.pb.h"
#include "protocol/cmdDataSquareMinigameRewardClaim.pb.h"
#include "protocol/cmdDataTimedClaimClaim.pb.h"
#include "protocol/cmdDataTradeShopClaimChest.pb.h"
#include "protocol/cmdDataTreasureIslandClaimBonusChest.pb.h"
#include "protocol/cmdDataTreasureIslandUnlockChest.pb.h"
#include "protocol/cmdDataWheelSpin.pb.h"
#include "protocol/cmdDataWildcardClaim.pb.h"
#include "protocol/cmdHighwayPassClaimRewards.pb.h"
#include "protocol/cmdHighwayPassIntro.pb.h"
#include "tests/game/console_player.h"

namespace Engine {
namespace {

// Times are in seconds, the unit that the console's Now() and Sleep() work with here, so
// SevenOClock is 68,400.
constexpr double Hour = 3600, Day = 24 * Hour, SevenOClock = 19 * Hour;
// With BallsToCharge at 10, PlayRound tries a power-up at balls 10, 20, 30 and so on.
constexpr int Cards = 4, BallsToCharge = 10;

// Spent must stay last, because it is also the number of sources that earn something: arrays of
// size Spent leave it out, while DailyPlayer::income has one more place for it. A new source goes
// before it, with its name at the same position in Names.
enum Source { Rounds, Games, Daily, Levels, Quests, Season, People, Album, Spent };
constexpr const char* Names[] = {"rounds", "games", "daily", "levels", "quests", "season", "people", "album"};

// Takes a list message whose data() entries have an amount. An empty list gives 0.
template <class TList>
double Sum(const TList& list) {
    double sum = 0;
    for (const auto& entry : list.data()) sum += static_cast<double>(entry.amount());
    return sum;
}

// A player who starts the game at seven each evening, plays a number of rounds, and claims everything.
class DailyPlayer {
public:
    // The new traffic handler keeps the console's own handler and calls it first, so the console
    // still hears everything. It captures this, so the player must stay where it was constructed.
    DailyPlayer(std::uint64_t seed, int rounds) : _console(seed), _rounds(rounds) {
        auto& rooms = _console.server.Part<practice::Rooms>();
        rooms.bots = 8;
        rooms.rigging.isPlain = false;
        _console.server.onTraffic = [this, hear = _console.server.onTraffic](const practice::Traffic& traffic) {
            hear(traffic);
            if (traffic.kind == practice::Traffic::Response) RecordAnswer(traffic);
        };
        // The first day starts at this hour. PlayDay keeps to it by sleeping until exactly 24
        // hours after its own start.
        _console.Sleep(SevenOClock);
    }

    // Plays one evening, then sleeps until the next. StartDay needs the player and the purse that
    // are set here, and shopping comes last, so that it can spend what the whole evening has
    // earned.
    void PlayDay() {
        const double start = _console.Now();
        _console.Enter(1);
        // Fetched again after each login. Before the first one the pointer is null, and
        // RecordAnswer ignores the answers.
        _player = &_console.OnServer();
        // Everything that the player owns at this point becomes the baseline. Without it, the
        // possessions at the first login would be counted as income.
        _purse = CountPossessions();
        SendRequest(pellavo::BulletinBoardTriggerRequest());
        _console.Pass(1);
        StartDay();
        for (int round = 0; round < _rounds; ++round) {
            PlayRound();
            ClaimEverything();
        }
        Shop();
        _console.Leave();
        // If the evening began at 68,400 and took 5,000 seconds, this sleeps for 81,400 seconds,
        // so the start doesn't drift from day to day.
        _console.Sleep(start + Day - _console.Now());
    }

    // Returns the level, the coins (as the number of rounds that they pay for), the credits and the gems.
    std::array<double, 4> Stand() {
        // Needs a player, so PlayDay must have run at least once.
        return {static_cast<double>(practice::LevelOf(*_player)), CoinsInRounds(),
            static_cast<double>(Held("bingoCredits")), static_cast<double>(Held("gems"))};
    }

    // What the player has earned from each source, as the number of rounds that this pays for. The price of cards is
    // subtracted from what rounds pay.
    std::array<double, Spent + 1> income{};
    // The lowest stock of coins seen by RecordIncome, in rounds. It starts very high so that the
    // first real value replaces it.
    double fewestCoins = 1e9;
    // How many letters of the type "deposit" OpenLetters has come across. The test takes one as a
    // sign that the player ran out of coins.
    int timesHelped = 0;

private:
    // What the player owns: coins, and everything else as the number of rounds that it pays for. Coins are kept apart,
    // since a round costs more of them in higher tiers.
    struct Purse {
        // Both are totals, not changes. RecordIncome compares two purses, and converts coins to
        // rounds only then.
        double coins = 0, goods = 0;
    };

    std::int64_t Held(const std::string& item) { return practice::Held(*_player, item); }
    // The coins that one round is taken to cost. Tier 0 counts as tier 1, which also keeps the
    // divisions by this value from dividing by zero. In tier 3, 12,000 coins are worth 12,000 /
    // 3,000 = 4 rounds.
    double RoundsWorth() { return 1000.0 * std::max(practice::LevelTierOf(*_player), 1); }
    double CoinsInRounds() { return static_cast<double>(Held("coins")) / RoundsWorth(); }

    // Weighs goods by fixed rates: 10 credits, 2 gems and a silver chest are 2 + 2 + 4 = 8 rounds.
    // Anything that is neither in the table nor a power-up, such as a car or a key, adds nothing,
    // so gaining or using it doesn't show as income.
    Purse CountPossessions() {
        static constexpr std::pair<const char*, double> Goods[] = {{"bingoCredits", 0.2}, {"gems", 1},
            {"chests/oak", 0.8}, {"chests/copper", 1.7}, {"chests/silver", 4}, {"chests/golden", 10},
            {"chests/velvet", 21}};
        Purse purse{.coins = static_cast<double>(Held("coins"))};
        for (const auto& [item, rounds] : Goods) purse.goods += rounds * static_cast<double>(Held(item));
        for (int kind = 1; kind <= practice::KindsOfPowerUps; ++kind)
            purse.goods += 0.2 * static_cast<double>(Held("powerups/" + std::to_string(kind)));
        return purse;
    }

    // Counts all changes to the player's possessions since the last call as income from this source.
    void RecordIncome(Source source) {
        // The new purse becomes the baseline of the next call, so nothing is counted twice, and a
        // second call without changes adds 0. Whoever calls first after a change decides its
        // source, so each activity must record its income before another begins.
        const Purse before = std::exchange(_purse, CountPossessions());
        // Coins are divided by the price in the current tier. In tier 2, losing 2,000 coins and
        // gaining a gem gives -1 + 1 = 0.
        income[source] += (_purse.coins - before.coins) / RoundsWorth() + _purse.goods - before.goods;
        fewestCoins = std::min(fewestCoins, CoinsInRounds());
    }

    // Called for each answer of the server. Counts everything that the answer has changed as income from rounds, except
    // for the rewards of levels, which are income from levels.
    void RecordAnswer(const practice::Traffic& answer) {
        // Answers arrive while the console logs in for the first time, before PlayDay has set the
        // player.
        if (!_player) return;
        // This also sets the baseline anew, so that the level rewards below can be moved out of an
        // amount that already contains them.
        RecordIncome(Rounds);
        if (answer.name != "GameSummary") return;
        pellavo::GameSummaryResponse summary;
        summary.ParseFromString(answer.payload);
        const auto& now = summary.finaluserstate();
        // Moves the worth of the items from rounds to levels, so the total stays the same. The
        // rates must match those of CountPossessions, or a part of the rewards would stay with the
        // wrong source. In tier 2, 2,000 coins, 10 credits and a gem move 1 + 2 + 1 = 4 rounds.
        const auto move = [&](const pellavo::Items& items) {
            const auto& money = items.container().currencies();
            const double worth = Sum(money.coins()) / RoundsWorth() + Sum(money.bingocredits()) / 5 +
                                 Sum(money.gems()) + Sum(items.container().artifacts().powerups()) / 5;
            income[Levels] += worth;
            income[Rounds] -= worth;
        };
        for (const auto& level : summary.levels()) {
            // Levels up to the previous one are skipped. Milestones are checked separately for
            // each listed level, since they depend on the player's experience points and not on
            // the level's number.
            if (level.id() > now.level().previous()) move(level.items());
            for (const auto& milestone : level.milestones())
                if (milestone.active() && milestone.xp() <= now.xp()) move(milestone.items());
        }
    }

    // Sends the request. Returns an empty answer if the server refuses.
    std::string SendRequest(const google::protobuf::Message& request) {
        // The command is the message's name without its ending: ShopPurchaseRequest becomes
        // "ShopPurchase". This works just for messages whose names end in "Request" and for which
        // the server has a handler.
        std::string command = request.GetDescriptor()->name();
        command.resize(command.size() - std::string_view("Request").size());
        try {
            return (*practice::Handlers::FindCommand(command))(*_player, practice::Encode(request));
        } catch (const practice::Refusal&) {
            // Refusals are expected, because many callers claim things without checking whether
            // they are available. Other exceptions are not caught and fail the test. Loops that
            // repeat a request take the empty answer as their end.
            return {};
        }
    }
    // After a refusal this parses an empty text, which gives a message with default values.
    // Callers then see empty lists, zero numbers and absent fields, and need no check of their
    // own.
    template <class Answer>
    Answer Ask(const google::protobuf::Message& request) {
        Answer answer;
        answer.ParseFromString(SendRequest(request));
        return answer;
    }

    // A room qualifies if it is paid in coins, isn't the tutorial, has a number below 100, and
    // needs no achievement and no higher level than the player has.
    bool IsOpen(int roomId) {
        const auto rules = practice::FindRoom(roomId);
        if (!rules || !rules->isPaidInCoins || rules->isTutorial) return false;
        const auto& rooms = practice::Catalogue().c_continent_room();
        return std::ranges::any_of(rooms, [&](const auto& room) {
            return room.id() == roomId && roomId < 100 && room.unlock_level_id() <= practice::LevelOf(*_player) &&
                   room.unlock_achievement_id() == 0;
        });
    }

    // Returns a room that still has souvenirs to find. If there is none, returns a room with a minigame, and a
    // different one each day.
    int ChooseRoom() {
        // Takes the first such room in the order of the catalogue, so the player stays with it
        // until its achievements are no longer in reach.
        for (const auto& room : practice::Catalogue().c_continent_room())
            if (IsOpen(room.id()) && !practice::AchievementInReach(*_player, room.id()).empty()) return room.id();
        std::vector<int> rooms;
        for (const auto& minigame : practice::Catalogue().squareminigames())
            std::ranges::copy_if(
                minigame.roomids(), std::back_inserter(rooms), [this](int room) { return IsOpen(room); });
        // Uses the number of whole days that have passed: on day 9 with four rooms in the list,
        // this is index 9 % 4 = 1. The list must not be empty, so at least one room with a
        // minigame has to be open to the player.
        return rooms[static_cast<std::size_t>(_console.Now() / Day) % rooms.size()];
    }

    // Plays one round with the highest sensible stake. The room must be entered before its data is
    // read, and the stake set before the round starts.
    void PlayRound() {
        int ball = 0;
        // The subscription is held by a local variable, so it ends with the round, and the count
        // of balls starts at 0 in the next one.
        const auto called = _console.Feature<BallsLineFeature>()->OnBallAppeared.Subscribe([&](const BallsLineData&) {
            if (++ball % BallsToCharge == 0) UsePowerUp();
        });
        const int roomId = ChooseRoom();
        _console.Enter(roomId);
        auto& room = *_console.Feature<RoomFeature>()->Data();
        const practice::RoomRules rules = *practice::FindRoom(roomId);
        const int tier = practice::LevelTierOf(*_player);
        // Starts from the player's tier or the highest one of the room, whichever is lower, and
        // goes down from there. In tier 3 with 2,500 coins, the four cards may cost 2,500 at most,
        // not 3,000. The search stops at tier 1 even if that costs more than the player has.
        room.ShadowTier = std::min(tier, rules.highestTier);
        // Take a lower stake if the room is more expensive than others, or if the player has too few coins.
        const auto most = std::min<std::int64_t>(Held("coins"), 1000 * tier);
        while (room.ShadowTier > 1 && rules.Price(room.ShadowTier, Cards) > most) --room.ShadowTier;
        _console.PlayRound(roomId, Cards);
    }

    // Uses the next power-up that the server accepts. The position is kept in _powerUp between
    // calls and rounds, so the kinds take turns instead of the first one being used up.
    void UsePowerUp() {
        static constexpr const char* PowerUps[] = {"UsePowerupDaub", "UsePowerupDoublePayout", "UsePowerupCoins",
            "UsePowerupHouses", "UsePowerupDoubleDaub", "UsePowerupDoubleXP", "UsePowerupBingoCredits",
            "UsePowerupNitro", "UsePowerupInstantBingo"};
        // Here i counts the attempts and isn't the index. After nine refusals each kind has been
        // tried once, and the method gives up without recording anything.
        for (std::size_t i = 0; i < std::size(PowerUps); ++i) {
            try {
                (*practice::Handlers::FindCommand(PowerUps[_powerUp++ % std::size(PowerUps)]))(*_player, "");
                // Recorded at once, because otherwise the next answer of the server would subtract
                // the used power-up from the income of rounds.
                return RecordIncome(Spent);
            } catch (const practice::Refusal&) {
            }
        }
    }

    // Does what players do once a day.
    void StartDay() {
        SendRequest(pellavo::DailyClaimClaimVcRequest());
        SendRequest(pellavo::DailyClaimClaimSpinRequest());
        SendRequest(pellavo::DailyClaimClaimDailyRequest());
        // Must come before the presents and claims below, whose income belongs to other sources.
        RecordIncome(Daily);
        const auto friends = Ask<pellavo::BuddyFetchResponse>(pellavo::BuddyFetchRequest()).buddies();
        // One request for each kind of present, addressed to the first five friends. With eight
        // friends, the last three get none.
        for (const char* const kind : {"coin", "bingoCredit", "powerUpRank"}) {
            pellavo::MailboxSendRequest present;
            present.set_type("gift");
            present.set_gifttype(kind);
            for (const auto& buddy : friends)
                if (present.receiverids_size() < 5) present.add_receiverids(buddy.id());
            SendRequest(present);
        }
        // Takes what is already waiting, such as letters, before the first round of the evening.
        ClaimEverything();
    }

    // Does what players do after each round.
    void ClaimEverything() {
        while (!SendRequest(pellavo::GoldenSpinClaimRequest()).empty()) RecordIncome(Daily);
        // Each of these steps ends by recording its own income, so that nothing is left over for
        // the source of the next step. Chests come last, so those won in the steps before are
        // opened right away.
        OpenLetters();
        ClaimQuestRewards();
        ClaimSeasonRewards();
        PlayGames();
        FillAlbum();
        OpenChestsAndTrade();
    }

    // Works on a copy of the list, because claiming a letter can change the post box while the
    // loop runs.
    void OpenLetters() {
        const auto letters = _player->Recall<practice::PostBox>().letters();
        for (const auto& letter : letters) {
            pellavo::MailboxClaimRequest request;
            request.add_payload()->set_id(letter.id());
            request.mutable_payload(0)->set_action("accept");
            // Bulletins stay in the post box and are not claimed.
            if (letter.type() == "bulletin") continue;
            SendRequest(request);
            timesHelped += letter.type() == "deposit";
            // Recorded after each letter, because the type of the letter decides the source. The
            // ending is compared without its first letter, so it fits names with either
            // "tournamentReward" or "TournamentReward" at the end.
            RecordIncome(letter.type().ends_with("ournamentReward")                                       ? Games
                         : letter.type().starts_with("globalC") || letter.type() == "megaRewardCompleted" ? Album
                                                                                                          : People);
        }
        // Asks for the gifts 1 to 3 without looking whether they are available. A refusal changes
        // nothing.
        for (int kind = 1; kind <= 3; ++kind) {
            pellavo::GiftCenterClaimRequest thanks;
            thanks.set_gift_id(kind);
            SendRequest(thanks);
        }
        RecordIncome(People);
    }

    void ClaimQuestRewards() {
        // A reward is claimed if the progress has reached its maximum and the row isn't marked as
        // completed yet.
        const auto achievements = Ask<pellavo::AccomplishmentFetchResponse>(pellavo::AccomplishmentFetchRequest());
        for (const auto& category : achievements.accomplishmentcategories())
            for (const auto& row : category.accomplishments()) {
                pellavo::AccomplishmentClaimRequest claim;
                claim.set_questid(row.quest().id());
                if (!row.completed() && row.quest().currentprogress() >= row.quest().maxprogress()) SendRequest(claim);
            }
        // Without this call, the rewards of achievements would be counted as income from quests
        // below.
        RecordIncome(People);
        for (const char* const board : {"daily", "cooldown"}) {
            pellavo::QuestFetchRequest fetch;
            fetch.set_questboardtype(board);
            const auto quests = Ask<pellavo::QuestFetchResponse>(fetch).quests();
            for (const auto& quest : quests) {
                pellavo::QuestCompleteRequest claim;
                claim.set_playerquestid(quest.playerquestid());
                // Compares with "at least", since progress may be reported beyond the goal.
                if (quest.currentprogress() >= quest.maxprogress()) SendRequest(claim);
            }
        }
        RecordIncome(Quests);
    }

    void ClaimSeasonRewards() {
        const auto season = Ask<pellavo::HighwayPassIntroResponse>(pellavo::HighwayPassIntroRequest());
        // Goes through all levels reached so far, and not just the newest, because several can be
        // gained between two calls. If the season can't be fetched, the current level is 0 and the
        // loop doesn't run.
        for (int level = 1; level <= season.userhighwaypass().currentlevel(); ++level) {
            // The map of claimed levels uses the number as text for its key, so level 7 is looked
            // up as "7".
            if (season.userhighwaypass().claimedlevels().contains(std::to_string(level))) continue;
            pellavo::HighwayPassClaimRewardsRequest claim;
            claim.set_highwaypassid(season.highwaypass().id());
            // One request for each level, so a refusal of one doesn't hold back the others.
            claim.add_claimlevels()->set_level(level);
            claim.mutable_claimlevels(0)->set_isfreeclaim(true);
            SendRequest(claim);
        }
        RecordIncome(Season);
    }

    void PlayGames() {
        for (const auto& minigame : practice::Catalogue().squareminigames())
            for (const auto& reward : minigame.rewards()) PlayMinigameStep(minigame.id(), reward.id());
        // Repeats the request until an answer brings no items. A refusal looks the same here,
        // because Ask turns it into an empty answer.
        for (const auto& race : practice::Catalogue().cardminigames()) {
            pellavo::CardMinigameProgressRequest burn;
            burn.set_cardminigame(race.id());
            while (Ask<pellavo::CardMinigameProgressResponse>(burn).items_size() > 0) {
            }
        }
        // Spends the keys on the chests 2, 3, 4, 5, 1, 2 and so on. The limit of 20 attempts ends
        // the loop if keys remain that the server doesn't accept.
        for (int chest = 1; Held("treasureIslandKeys") > 0 && chest <= 20; ++chest) {
            pellavo::TreasureIslandUnlockChestRequest unlock;
            unlock.set_chestid(chest % 5 + 1);
            SendRequest(unlock);
        }
        SendRequest(pellavo::TreasureIslandClaimBonusChestRequest());
        // The offers come from a single answer. Those that cost something are passed over.
        const auto train = Ask<pellavo::RollingSaleGetResponse>(pellavo::RollingSaleGetRequest()).rollingsale();
        for (const auto& parcel : train.availableoffers()) {
            pellavo::RollingSaleClaimFreeOfferRequest take;
            take.set_offerid(parcel.id());
            if (parcel.isfree()) SendRequest(take);
        }
        RecordIncome(Games);
    }

    // Claims one reward of a minigame. If the answer opens a smaller game, that is played to its
    // end here, since its prize has to be claimed with the session's id. After a refusal neither
    // game is present.
    void PlayMinigameStep(const std::string& minigame, const std::string& reward) {
        pellavo::SquareMinigameRewardClaimRequest start;
        start.set_squareminigame(minigame);
        start.set_reward(reward);
        const auto game = Ask<pellavo::SquareMinigameRewardClaimResponse>(start);
        if (game.has_abstractminigame()) {
            // Assumes a player who opens seven drawers before the time is up, so the claim names
            // the drawers 1 to 7.
            constexpr int DrawersInTime = 7;
            pellavo::AbstractMinigameClaimRequest drawers;
            drawers.set_sessionid(game.abstractminigame().sessionid());
            for (int drawer = 1; drawer <= DrawersInTime; ++drawer) drawers.add_rewardids(drawer);
            SendRequest(drawers);
        }
        if (game.has_riskminigame()) {
            // Assumes a player who climbs four steps and then takes the prize. The claim is sent
            // even if a step was refused.
            constexpr int BraveSteps = 4;
            pellavo::RiskMinigameRollRequest climb;
            climb.set_sessionid(game.riskminigame().sessionid());
            for (int step = 0; step < BraveSteps; ++step) SendRequest(climb);
            pellavo::RiskMinigameClaimRequest claim;
            claim.set_sessionid(climb.sessionid());
            SendRequest(claim);
        }
    }

    // Wildcards are exchanged before the trades, each for the first card that it offers. That list
    // must have at least one entry.
    void FillAlbum() {
        const auto album = Ask<pellavo::GlobalCollectionsFetchResponse>(pellavo::GlobalCollectionsFetchRequest());
        for (const auto& wildcard : album.activatedwildcards()) {
            pellavo::WildcardClaimRequest claim;
            claim.set_uid(wildcard.uid());
            claim.set_globalcollectible(wildcard.globalcollectibles(0));
            SendRequest(claim);
        }
        // Offers spare cards until their ranks add up to the chest's price. Counting from 1 keeps
        // one copy of each card: four copies of a card of rank 4 leave three to spare, and for a
        // price of 10 all three are taken, because 4 + 4 = 8 is too little and 12 is enough.
        for (const auto& chest : album.tradeshop().chests()) {
            pellavo::TradeShopClaimChestRequest trade;
            trade.set_chest(chest.chest());
            int stars = 0;
            for (const auto& book : album.globalcollectionalbums())
                for (const auto& set : book.globalcollections())
                    for (const auto& card : set.globalcollectibles())
                        for (int i = 1; i < card.count() && !book.excludefromtradeshop(); ++i) {
                            // Leaves just the innermost loop. The outer loops go on but add
                            // nothing, because the price stays reached.
                            if (stars >= chest.priceinduplicateranks()) break;
                            stars += card.rank();
                            trade.add_globalcollectibles(card.hri());
                        }
            if (chest.canclaim()) SendRequest(trade);
        }
        RecordIncome(Album);
    }

    // Opens chests, takes free spins of the wheels, and trades doubles of souvenirs.
    void OpenChestsAndTrade() {
        // Comes before the chests, so that a chest from this claim can be opened below.
        SendRequest(pellavo::TimedClaimClaimRequest());
        for (const char* const wheel : {"low", "high"}) {
            pellavo::WheelSpinRequest spin;
            spin.set_wheeltype(wheel);
            while (Held(std::string("wheels/") + wheel) > 0) SendRequest(spin);
        }
        // Opens chests of one kind until the server refuses or answers with nothing.
        for (const auto& chest : practice::Catalogue().chests()) {
            pellavo::ChestUnlockRequest unlock;
            unlock.set_chest(chest.hri());
            while (!SendRequest(unlock).empty()) {
            }
        }
        for (const auto& collection : practice::Catalogue().c_collection())
            for (const auto& [set, pieces] : practice::TiersOf(collection.id())) {
                // Asks for a trade of each set without checking for doubles. Sets that have none
                // to trade are left as they are if the server refuses.
                pellavo::CollectibleTradeAllRequest trade;
                trade.set_collection_id(collection.id());
                trade.set_rolling_group_id(set);
                SendRequest(trade);
            }
        // An opened chest loses its own worth in the purse, and its contents add theirs. The
        // difference is counted here, together with what the wheels and trades paid.
        RecordIncome(Rounds);
    }

    // Buys power-ups when they run out, and other things when the player has plenty.
    void Shop() {
        std::int64_t powerUps = 0;
        for (int kind = 1; kind <= practice::KindsOfPowerUps; ++kind)
            powerUps += Held("powerups/" + std::to_string(kind));
        if (powerUps < 40) Buy("power_ups_forty");
        if (Held("bingoCredits") > 120) Buy("hour_of_double_chests");
        // Uses whole numbers: with 219 credits, (219 - 120) / 33 buys three chests, and 120
        // credits are kept. Below 120 the result is zero or negative, and the loop doesn't run.
        // The credits are read after the purchase above, so its price is already gone.
        for (auto chests = (Held("bingoCredits") - 120) / 33; chests > 0; --chests) Buy("silver_chest");
        // Until the player has all cars, keep enough gems for the most expensive one, and spend only the rest on
        // chests.
        static constexpr const char* Cars[] = {"pocket_roadster", "sunday_coupe", "velvet_comet", "golden_encore"};
        for (const char* const car : Cars) Buy(car);
        // Evaluated after the attempts to buy, so a car bought just now already counts. With 400
        // gems, a player who still saves buys (400 - 320) / 18 = 4 chests, and one who has all the
        // cars buys 22.
        const bool isSaving =
            std::ranges::any_of(Cars, [&](const char* car) { return Held(std::string("carAvatars/") + car) == 0; });
        for (auto chests = (Held("gems") - (isSaving ? 320 : 0)) / 18; chests > 0; --chests) Buy("golden_chest");
        // Rounds' worth of coins that are set aside for cards. With coins for 150 rounds, (150 -
        // 60) / 42 is about 2.1, so two chests are bought.
        constexpr double ForCards = 60;
        const std::string dearest = "velvet_chest_" + std::to_string(practice::LevelTierOf(*_player));
        for (auto chests = (CoinsInRounds() - ForCards) / 42; chests >= 1; --chests) Buy(dearest.c_str());
        // Keeps purchases out of the sources that the test reports, since they would otherwise
        // lower the next one to be recorded.
        RecordIncome(Spent);
    }

    // Pays with the game's own currency. If the server refuses, for example because the player has
    // too little, nothing is reported.
    void Buy(const char* pack) {
        pellavo::ShopPurchaseRequest request;
        request.set_shoppackid(pack);
        request.set_usevc(true);
        SendRequest(request);
    }

    ConsolePlayer _console;
    const int _rounds;
    practice::Player* _player = nullptr;
    // What the player owned when income was last recorded, or at the start of the day.
    Purse _purse;
    // Grows without being reset. UsePowerUp takes the remainder to find the kind.
    std::size_t _powerUp = 0;
};

// Players neither run out of coins nor have far too many, and every source pays something.
TEST(MonthTest, DailyPlayersKeepEnoughCoins) {
    // Without the variable, one player plays 7 days with 12 rounds each. With it, ten players do
    // so with 12 rounds a day and ten more with 48. A value that isn't a number counts as 1 day.
    const char* const wanted = std::getenv("PELLAVO_DAYS");
    const int days = wanted ? std::max(std::atoi(wanted), 1) : 7, players = wanted ? 10 : 1;
    for (const int rounds : wanted ? std::vector{12, 48} : std::vector{12}) {
        // An average for one player and one day. Its size leaves out Spent, so purchases don't
        // appear in the sum or the percentages.
        std::array<double, Spent> income{};
        std::map<int, std::array<double, 4>> stands;
        for (int seed = 1; seed <= players; ++seed) {
            DailyPlayer visitor(static_cast<std::uint64_t>(seed), rounds);
            for (int day = 1; day <= days; ++day) {
                visitor.PlayDay();
                const auto stand = visitor.Stand();
                // The map creates a missing day with zeros, so the shares of all players can
                // simply be added.
                for (std::size_t i = 0; i < stand.size(); ++i) stands[day][i] += stand[i] / players;
            }
            for (int source = 0; source < Spent; ++source) {
                income[source] += visitor.income[source] / players / days;
                // Required from seven days on, because some sources need not pay anything in a
                // shorter run.
                EXPECT_TRUE(visitor.income[source] > 0 || days < 7) << "no income from " << Names[source];
            }
            EXPECT_EQ(visitor.timesHelped, 0) << "player " << seed << " ran out of coins";
            // This looks at the lowest point of the whole run, while the upper limit below is
            // checked once, after the last day's shopping.
            EXPECT_GT(visitor.fewestCoins, 4) << "rounds, player " << seed;
            EXPECT_LT(visitor.Stand()[1], 130) << "rounds, player " << seed;
        }
        if (!wanted) continue;
        // Days that weren't played are skipped: a run of 3 days prints the days 1 and 3, and a run
        // of 30 prints 1, 7 and 30.
        for (const int day : {1, 7, days})
            if (day <= days)
                std::printf("%d rounds a day, day %d: level %.0f; coins in rounds %.0f, credits %.0f, gems %.0f\n",
                    rounds, day, stands[day][0], stands[day][1], stands[day][2], stands[day][3]);
        const double sum = std::accumulate(income.begin(), income.end(), 0.0);
        for (int source = 0; source < Spent; ++source)
            std::printf("%s %.0f%%, ", Names[source], 100 * income[source] / sum);
        std::printf("together worth %.0f rounds a day\n", sum);
    }
}

}  // namespace
}  // namespace Engine
