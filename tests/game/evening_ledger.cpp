#include "tests/game/evening_ledger.h"

#include <algorithm>
#include <string_view>

#include "game/round/room_data.h"
#include "practice/clock.h"
#include "practice/island.pb.h"
#include "practice/mail.pb.h"
#include "practice/player.h"
#include "practice/rooms/room_rules.h"
#include "practice/wallet.pb.h"
#include "protocol/bundles/items.h"
#include "protocol/cmdDataCollectibleTradeAll.pb.h"
#include "protocol/cmdDataInstanceStateChange.pb.h"
#include "protocol/cmdDataMailboxClaim.pb.h"
#include "protocol/cmdDataPurchaseCards.pb.h"
#include "protocol/cmdDataRollingSaleClaimFreeOffer.pb.h"
#include "protocol/cmdDataShopPurchase.pb.h"
#include "protocol/cmdDataTreasureIslandClaimBonusChest.pb.h"
#include "protocol/cmdDataTreasureIslandUnlockChest.pb.h"

namespace Engine {

namespace {

// The commands that take something from the player, and those that give something. Each entry applies to all commands
// that begin with it.
constexpr std::string_view Costs[] = {"AceClaim", "ChestUnlock", "GoldenSpinClaim", "PregameShopPurchase",
    "ShopPurchaseDauber", "UsePowerup", "WildcardClaim", "purchase_auto_daub"};
constexpr std::string_view Wins[] = {"AccomplishmentClaim", "AceClaim", "ChestUnlock", "CollectibleTradeAll",
    "DailyClaimClaim", "GameSummary", "GoldenSpinClaim", "HighwayPassClaimRewards", "InviterClaimSlot",
    "KinLeaderClaim", "QuestComplete", "TimedClaimClaim", "WildcardClaim"};

// Commands for prizes that can be claimed only once. The command for letters isn't in this list, because the letters of
// another account may have the same IDs.
constexpr std::string_view OnlyOnce[] = {"HighwayPassClaimRewards", "InviterClaimSlot", "KinLeaderClaim"};
// Seconds from a press until its command has arrived, however slow the network is.
constexpr double UntilAsked = 5;
// Seconds from an answer until the game has sent the commands that were waiting for it.
constexpr double UntilHeard = 9;

template <class T>
T Read(const practice::Traffic& traffic) {
    T message;
    message.ParseFromString(traffic.payload);
    return message;
}

using Held = std::map<std::string, std::int64_t>;

Held HeldBy(practice::Player& player) {
    const auto& wallet = player.Recall<practice::Wallet>();
    Held held(wallet.held().begin(), wallet.held().end());
    for (const auto& booster : wallet.boosters()) held[booster.id() + booster.variant()] = booster.expiresat();
    return held;
}

std::int64_t AmountOf(const Held& held, const std::string& item) {
    const auto found = held.find(item);
    return found == held.end() ? 0 : found->second;
}

// Whether the game claims the island's bonus chest before the island has ended on the server. With a slow connection,
// the game's clock may be a second ahead. The player gets the chest when the game repeats the claim.
bool IsTooEarly(practice::Player& player, const practice::Traffic& request) {
    return request.name == "TreasureIslandClaimBonusChest" &&
           player.Recall<practice::Island>().endsat() > practice::Now(player);
}

bool IsAnythingLess(const Held& now, const Held& before) {
    return std::ranges::any_of(before, [&](const auto& item) { return AmountOf(now, item.first) < item.second; });
}

// Whether there was nothing to trade. If the player opens a collection again before a trade is answered, the collection
// still shows the doubles that this trade has taken.
bool HadNothingToTrade(const practice::Traffic& answer) {
    if (answer.name != "CollectibleTradeAll") return false;
    const auto trades = Read<pellavo::CollectibleTradeAllResponse>(answer).trades();
    return !trades.empty() && std::ranges::none_of(trades, [](const auto& trade) { return trade.was_traded(); });
}

// Whether the server refused the command, or left any of the claimed letters in the inbox.
bool IsRefused(const std::string& request, const practice::Traffic& answer) {
    if (answer.errorCode != 0 || answer.name != "MailboxClaim") return answer.errorCode != 0;
    pellavo::MailboxClaimRequest claim;
    claim.ParseFromString(request);
    return Read<pellavo::MailboxClaimResponse>(answer).dismissed_size() < claim.payload_size();
}

// Whether the server turned down the request although its answer has no error code: the island may have sunk, or the
// train may have left. An answer to leave_room counts, too: if the game can't show a room that the player has just
// joined, it leaves the room and shows an alert.
bool IsTurnedDown(const practice::Traffic& answer) {
    return answer.name == "leave_room" ||
           (answer.name == "TreasureIslandUnlockChest" &&
               Read<pellavo::TreasureIslandUnlockChestResponse>(answer).error() != 0) ||
           (answer.name == "TreasureIslandClaimBonusChest" &&
               Read<pellavo::TreasureIslandClaimBonusChestResponse>(answer).error() != 0) ||
           (answer.name == "RollingSaleClaimFreeOffer" &&
               Read<pellavo::RollingSaleClaimFreeOfferResponse>(answer).error() != 0);
}

// Whether any of the letters that the player claims contains a gift.
bool HasGift(practice::Player& player, const pellavo::MailboxClaimRequest& request) {
    const auto& letters = player.Recall<practice::PostBox>().letters();
    return std::ranges::any_of(request.payload(), [&](const auto& claim) {
        const auto letter = std::ranges::find(letters, claim.id(), &pellavo::MailboxMessage::id);
        return letter != letters.end() && pellavo::Any(letter->package().items());
    });
}

}  // namespace

EveningLedger::Effect EveningLedger::EffectOf(practice::Player& player, const practice::Traffic& request) {
    if (request.name == "MailboxClaim") return {.brings = HasGift(player, Read<pellavo::MailboxClaimRequest>(request))};
    if (request.name == "purchase_cards") {
        const auto room = practice::FindRoom(Read<pellavo::PurchaseCardsRequest>(request).room_id());
        return {.costs = room && !room->isTutorial};
    }
    if (request.name == "ShopPurchase") {
        const auto purchase = Read<pellavo::ShopPurchaseRequest>(request);
        return {.costs = purchase.usevc() || purchase.usevoucher()};
    }
    const auto isAmong = [&](const auto& names) {
        return std::ranges::any_of(names, [&](std::string_view name) { return request.name.starts_with(name); });
    };
    return {.costs = isAmong(Costs), .brings = isAmong(Wins)};
}

void EveningLedger::ExpectPrize(Held prize) {
    // The game sends only one claim at a time. If an earlier claim may still be under way, the next command may belong
    // to that claim, so expect no prize.
    const double now = _server.Now();
    const bool isAlone = _unanswered.empty() && now > std::max(_answeredAt + UntilHeard, _expectedSince + UntilAsked);
    _expected = isAlone ? std::move(prize) : Held();
    _expectedSince = now;
}

void EveningLedger::Record(const practice::Traffic& traffic) {
    practice::Player* const player = _server.FindPlayer(traffic.userId);
    if (!player) return;
    if (traffic.kind == practice::Traffic::Request) _unanswered.insert(traffic.msgId);
    // Players who leave before the round get the price of their cards back in a letter, not at the next start.
    if (traffic.kind == practice::Traffic::Request && traffic.name == "leave_room") _unplayed.erase(traffic.userId);
    if (traffic.kind == practice::Traffic::Response && _unanswered.erase(traffic.msgId) > 0)
        _answeredAt = _server.Now();
    // Find the claim by its ID: if its answer was lost, the repeated one may arrive after the answers to later
    // commands.
    if (traffic.kind == practice::Traffic::Response)
        if (const auto claim = _claims.extract(traffic.msgId); claim && !IsRefused(claim.mapped(), traffic))
            _lastPaid = _server.Now();
    if (traffic.kind == practice::Traffic::Response && IsTurnedDown(traffic)) _lastTurnedDown = _server.Now();
    if (traffic.kind == practice::Traffic::Request) Begin(*player, traffic);
    if (traffic.kind == practice::Traffic::Response && _command && _command->id == traffic.msgId)
        End(*player, *std::exchange(_command, std::nullopt), traffic);
    if (traffic.kind != practice::Traffic::Push || traffic.name != "InstanceStateChange") return;
    const auto change = Read<pellavo::InstanceStateChange>(traffic);
    if (change.state() == static_cast<int>(ServerRoomState::Game))
        std::erase_if(_unplayed[traffic.userId], [&](const auto& cards) { return cards.first == change.game_id(); });
}

void EveningLedger::Begin(practice::Player& player, const practice::Traffic& request) {
    // The game has repeated the claim that the ledger is checking, so don't treat it as a new command.
    if (_command && _command->id == request.msgId && _command->effect.brings) return;
    _command.reset();
    if (request.name == "UserStateGetBefore") {
        // Requests that were open when the game was closed are never answered.
        _unanswered = {request.msgId};
        _expected.clear();
    }
    // If the game repeats a command, the server only repeats its answer.
    if (!_heard.insert(request.msgId).second) return;
    _command = Command{request.msgId, request.payload, EffectOf(player, request), HeldBy(player)};
    if (_command->effect.brings) _claims[request.msgId] = request.payload;
    // Ignore letters without a gift: the game itself may open one before the player's own claim arrives.
    const bool isClaim =
        _command->effect.brings || (request.name != "MailboxClaim" && request.name.find("Claim") != std::string::npos);
    if (isClaim && request.name != "GameSummary" && request.name != "DailyClaimFetch") {
        const Held expected = std::exchange(_expected, {});
        const bool isAsked = _server.Now() < _expectedSince + UntilAsked;
        if (isAsked && !IsTooEarly(player, request)) _command->expected = expected;
    }
    if (request.name == "UserStateGetBefore") _command->owed = std::exchange(_unplayed[request.userId], {});
}

void EveningLedger::End(practice::Player& player, const Command& command, const practice::Traffic& answer) {
    if (IsRefused(command.payload, answer)) {
        // If the game sends a refused command again, treat it as a new command.
        _heard.erase(answer.msgId);
        std::ranges::copy(command.owed, std::back_inserter(_unplayed[answer.userId]));
        return;
    }
    const Held now = HeldBy(player);
    // If the wallet was empty before, don't check the price: this may be the command that has filled a new player's
    // wallet.
    if (command.effect.costs && !command.before.empty() && !IsAnythingLess(now, command.before))
        _complain(answer.name + " cost nothing");
    if (command.effect.brings && !IsAnythingLess(command.before, now) && !HadNothingToTrade(answer))
        _complain(answer.name + " paid nothing");
    for (const auto& [item, amount] : command.expected)
        if (const std::int64_t came = AmountOf(now, item) - AmountOf(command.before, item); came < amount)
            _complain(answer.name + " should have paid " + std::to_string(amount) + " " + item + ", but paid " +
                      std::to_string(came));
    const bool isOnlyOnce = std::ranges::find(OnlyOnce, answer.name) != std::end(OnlyOnce);
    if (isOnlyOnce && IsAnythingLess(command.before, now) &&
        !_paid.insert(std::to_string(answer.userId) + answer.name + command.payload).second)
        _complain(answer.name + " paid its prize again");

    Held owed;
    // If the round went on without the player, a letter in the inbox contains its rewards, and the cards are not paid
    // back.
    if (player.Recall<practice::LostRounds>().summaries().empty())
        for (const auto& [game, price] : command.owed)
            for (const auto& [item, amount] : price) owed[item] += amount;
    for (const auto& [item, amount] : owed)
        if (AmountOf(now, item) < AmountOf(command.before, item) + amount)
            _complain("cards that were never played were not refunded: " + std::to_string(amount) + " " + item);

    Unplayed& unplayed = _unplayed[answer.userId];
    if (answer.name == "purchase_cards") {
        const auto cards = Read<pellavo::PurchaseCardsResponse>(answer);
        if (cards.cancatchball()) return;
        unplayed.push_back({cards.game_id(), {}});
    }
    const bool isForRound = answer.name == "purchase_cards" || answer.name == "PregameShopPurchase";
    if (!isForRound || unplayed.empty()) return;
    for (const std::string item : {"coins", "bingoCredits"})
        unplayed.back().second[item] += AmountOf(command.before, item) - AmountOf(now, item);
}

}  // namespace Engine
