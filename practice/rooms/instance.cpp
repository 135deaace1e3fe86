/*
 * Runs a room's cycle of break, game and game end, and carries out the players' commands in
 * between. Each state sets a timer for the next one through InThisState, and a change of state
 * cancels it. The balls are drawn before the game, and the clock alone tells how many have been
 * called. Hands are tied to a game's number: `_game` is the current or last game, `_nextGame` the
 * one that cards are normally sold for. Commands that can finish a game or make everybody ready
 * end with EndGameIfDone or ShortenBreak, after they have changed the hands.
 */
#include "practice/rooms/instance.h"

#include <cmath>

#include "practice/clock.h"
#include "practice/company.h"
#include "practice/deeds.h"
#include "practice/features/island.h"
#include "practice/features/lost_rounds.h"
#include "practice/features/minigames.h"
#include "practice/features/race.h"
#include "practice/features/sagas.h"
#include "practice/handlers.h"
#include "practice/player.h"
#include "practice/rooms/bombs.h"
#include "practice/rooms/burst_points.h"
#include "practice/rooms/card_loot.h"
#include "practice/rooms/pregame_shop.h"
#include "practice/rooms/rehearsal.h"
#include "practice/rooms/rooms.h"
#include "practice/rooms/round_prices.h"
#include "practice/rooms/square_loot.h"
#include "practice/rooms/summary.h"
#include "practice/server.h"
#include "practice/surprises.h"
#include "practice/wallet.h"
#include "protocol/cmdDataBingo.pb.h"
#include "protocol/cmdDataDaub.pb.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataInstanceAboutToClose.pb.h"
#include "protocol/cmdDataInstanceBingoChange.pb.h"
#include "protocol/cmdDataInstanceInfoChange.pb.h"
#include "protocol/cmdDataInstanceStateChange.pb.h"
#include "protocol/cmdDataInstantBingo.pb.h"
#include "protocol/cmdDataJoinRoom.pb.h"
#include "protocol/cmdDataPlayerLeft.pb.h"
#include "protocol/cmdDataPregameShopPurchase.pb.h"
#include "protocol/cmdDataPurchaseAutoDaub.pb.h"

namespace practice {

namespace {

// For the first break in a newly used room, and for repeated breaks while nobody has bought cards.
constexpr double InterMissionSeconds = 20;
// The break after a game is longer than other breaks: players first watch their car drive past the prizes, and read
// what they have won.
constexpr double InterMissionAfterGame = 45;
constexpr double LastCallSeconds = 8;  // once all players are ready
// WaitForReels makes sure that a break lasts at least this much longer, within the limit of
// `_latestStart`.
constexpr double SecondsForReels = 10;
constexpr double GameEndSeconds = 3;
// Leaves players time to claim a bingo with the last ball.
constexpr double AfterLastBall = 2;
// In seconds. A ball that is due within this time already counts as called, in case the client's
// clock is slightly ahead.
constexpr double ClaimTolerance = 0.5;
// Cards for a running game are sold only until this many balls have been called.
constexpr int BallsToCatchUp = 6;
// The last balls at which a bingo still counts as early or quick.
constexpr int EarlyBalls = 15, QuickBalls = 25;

// One matching booster is enough. Several don't add up.
int PriceFor(Player& player, const RoomRules& rules, int tier, int cards) {
    const auto discounts = DiscountsFor(rules.id);
    const bool isCheaper = std::any_of(discounts.begin(), discounts.end(),
        [&](const std::string& discount) { return HasBooster(player, "room_discount", discount); });
    return isCheaper ? rules.DiscountedPrice(tier, cards) : rules.Price(tier, cards);
}

// The free centre counts, so the middle column needs only four numbers. Moved columns don't
// matter, since a number never leaves its column.
bool HasFullColumn(const Card& card, const std::set<int>& covered) {
    return std::ranges::any_of(card.card(), [&](const auto& column) {
        return std::ranges::all_of(
            column.numbers(), [&](int number) { return number == 0 || covered.contains(number); });
    });
}

// The pots are set up on the card in the hand, not on a copy. Adding a card can move the others in
// memory, so pointers to them don't outlast this call.
void LayDown(Hand& hand, const Card& card, const RoomRules& rules) {
    SetUpPots(hand.cards.emplace_back(PlayedCard{.card = card, .gaps = rules.gaps, .bonuses = BonusesOf(card)}));
}

}  // namespace

// The id joins the room's id and a running number: room 3 with number 17 becomes "3-17".
Instance::Instance(Rooms& rooms, const RoomRules& rules)
    : _rooms(rooms),
      _server(rooms.GetServer()),
      _rules(rules),
      _id(std::to_string(rules.id) + "-" + std::to_string(rooms.NewNumber())),
      _chance(_server.Random()),
      _nextGame(rooms.NewNumber()),
      _smallTalk(_server, [this](const SmallTalk::Line& line) { Say(line); }) {}

Instance::~Instance() = default;

// Compares the state's number, not the state: a break can be replaced by another break, and the
// first one's timer must not start the game then. The lock keeps the instance alive during the
// action, so actions may capture a plain `this`.
void Instance::InThisState(double seconds, std::function<void()> action) {
    _server.After(seconds, [weak = weak_from_this(), state = _stateNumber, action = std::move(action)] {
        const auto self = weak.lock();
        if (self && self->_stateNumber == state) action();
    });
}

// Sends later, so it needs its own copy: the caller's message is gone by then. New() makes a
// message of the same actual type. The loop runs over a copy of `_people`, in case the list
// changes meanwhile.
void Instance::PushToPlayers(const google::protobuf::Message& push) {
    const std::shared_ptr<google::protobuf::Message> copy(push.New());
    copy->CopyFrom(push);
    _server.After(0, [weak = weak_from_this(), copy] {
        if (const auto self = weak.lock())
            for (Player* const player : std::vector(self->_people)) player->PushInRoom(*copy);
    });
}

void Instance::Enter(State state) {
    // Keep the number of called balls before the state and `_since` change, because BallsDue can't
    // work it out afterwards. Claims and summaries after the game rely on it.
    if (_state == State::Game) _ballsCalled = BallsDue();
    _state = state;
    ++_stateNumber;
    _since = _server.Now();
}

// Sets the latest time at which the next game may start. BreakFor leaves that limit alone, so a
// break can be shortened and extended again without exceeding it.
void Instance::BeginBreak(double seconds) {
    _latestStart = _server.Now() + seconds;
    BreakFor(seconds);
}

void Instance::BreakFor(double seconds) {
    Enter(State::InterMission);
    _interMission = seconds;
    SendState();
    // If nobody is left, no new timer is set and the cycle stops. If nobody has bought cards,
    // another break follows instead of a game.
    InThisState(seconds, [this] {
        if (_people.empty()) return;
        const bool isSold = std::any_of(
            _people.begin(), _people.end(), [this](const Player* player) { return FindHand(player->Id(), _nextGame); });
        isSold ? StartGame() : BeginBreak(InterMissionSeconds);
    });
}

void Instance::StartGame() {
    // Must come before `_nextGame` changes. A game that starts without sold cards would otherwise
    // end at the first EndGameIfDone, as nobody has an open card.
    _isForced = std::none_of(
        _people.begin(), _people.end(), [this](const Player* player) { return FindHand(player->Id(), _nextGame); });
    // This turns the cards sold for the next game into cards of the current one, without touching
    // the hands. New sales get a fresh number.
    _game = std::exchange(_nextGame, _rooms.NewNumber());
    _bingos.clear();
    _balls = DrawBalls(_chance);
    // CardsOfPlayers looks for `_game`, so it must be set by now. A rigged draw comes last and has
    // the final say on the order.
    if (_rules.isTutorial) Rehearse(_balls, CardsOfPlayers());
    if (_rooms.rigging.draw) _rooms.rigging.draw(_balls);
    Enter(State::Game);
    BringBots();
    SendState();
    // The first ball comes right after the delay, so 75 balls take 74 intervals. With a delay of 5
    // seconds and 4 seconds per ball, the last one comes at 301 and the game ends at 303, unless
    // EndGameIfDone ends it earlier.
    const double lastBall = _rules.initialDelay + BallSeconds() * (static_cast<double>(_balls.size()) - 1);
    InThisState(lastBall + AfterLastBall, [this] { EndGame(); });
}

std::vector<Card> Instance::CardsOfPlayers() const {
    std::vector<Card> cards;
    for (const Hand& hand : _hands)
        if (hand.gameId == _game && !_bots.contains(hand.userId))
            for (const PlayedCard& played : hand.cards) cards.push_back(played.card);
    return cards;
}

// Entering the new state also cancels the timer that StartGame set for the last ball.
void Instance::EndGame() {
    Enter(State::GameEnd);
    SendState();
    InThisState(GameEndSeconds, [this] {
        CloseIfHourIsOver();
        BeginBreak(IsEverybodyReady() ? LastCallSeconds : InterMissionAfterGame);
    });
}

std::chrono::sys_time<std::chrono::hours> Instance::Hour() const {
    return std::chrono::floor<std::chrono::hours>(_server.UtcNow());
}

// Goes by the hour on the clock, not by the time since opening: an instance opened at 10:58 can
// close after a game that ends at 11:01. It stays open if cards for the next game are sold, so
// that they can be played.
void Instance::CloseIfHourIsOver() {
    const bool isSold = std::ranges::count(_hands, _nextGame, &Hand::gameId) > 0;
    if (_rules.isTutorial || isSold || Hour() == _openedIn) return;
    _rooms.Close(*this);
    PushToPlayers(pellavo::InstanceAboutToClose());
}

void Instance::EndGameIfDone() {
    if (_state != State::Game) return;
    // Cards of bots don't keep a game going: without an open card of a player, it ends. Forced
    // games are exempt, and end when the bingos or the balls run out.
    const bool isPlayed = _isForced || std::any_of(_people.begin(), _people.end(), [this](const Player* player) {
        const Hand* const hand = FindHand(player->Id(), _game);
        return hand && hand->HasOpenCard();
    });
    if (!isPlayed || _bingos.size() == BingosInAGame) EndGame();
}

int Instance::CountCards() const {
    std::size_t count = 0;
    for (const Hand& hand : _hands)
        if (hand.gameId == _game) count += hand.cards.size();
    return static_cast<int>(count);
}

void Instance::SendState() {
    pellavo::InstanceStateChange change;
    change.set_state(static_cast<int>(_state));
    change.set_game_id(_game);
    change.set_instance_id(_id);
    change.set_totalintermissiontime(static_cast<int>(_interMission));
    change.set_time_between_balls_in_mill(_rules.millisecondsBetweenBalls);
    change.set_bingos_left(BingosInAGame - static_cast<int>(_bingos.size()));
    // The client gets all balls at once, in order, and times them by the interval above.
    if (_state == State::Game) change.mutable_balls()->Add(_balls.begin(), _balls.end());
    for (const Hand& hand : _hands)
        if (hand.gameId == _game) change.add_in_game_user_ids(std::to_string(hand.userId));
    PushToPlayers(change);
}

// Several calls in a row lead to a single push. It reads the numbers only when it is sent, so it
// includes changes made after the first call.
void Instance::SendInfo() {
    if (std::exchange(_isInfoDue, true)) return;
    _server.After(0, [weak = weak_from_this()] {
        const auto self = weak.lock();
        if (!self) return;
        self->_isInfoDue = false;
        pellavo::InstanceInfoChange change;
        change.set_cards(self->CountCards());
        change.set_players(static_cast<int>(self->_people.size() + self->_bots.size()));
        change.set_bingos_left(BingosInAGame - static_cast<int>(self->_bingos.size()));
        self->PushToPlayers(change);
    });
}

// Join calls this before it adds the newcomer to `_people`, but the push runs later and finds them
// there. It stops at the newcomer, because whoever follows in the list joined afterwards and got
// this introduction in their own answer. The newcomer is only compared by address, never read.
void Instance::Introduce(const Player& newcomer, const pellavo::NewPlayerJoin& introduction) {
    _server.After(0, [weak = weak_from_this(), &newcomer, introduction] {
        const auto self = weak.lock();
        if (!self) return;
        // Send this to the new player, too. The number of this push lets them reconnect to the room.
        for (Player* const player : std::vector(self->_people)) {
            player->PushInRoom(introduction);
            if (player == &newcomer) return;
        }
    });
}

void Instance::Join(Player& player, pellavo::JoinRoomResponse& answer) {
    // Start the break before the answer is filled in, so that the player learns of the new state.
    if (!IsInUse()) {
        _openedIn = Hour();
        InviteBots(player);
        BeginBreak(InterMissionSeconds);
    }
    DescribeGame(answer);
    // The newcomer isn't in `_people` yet, hence the extra one. For the same reason, their
    // introduction is added to the list separately below.
    answer.set_players_count(static_cast<int>(_people.size() + _bots.size()) + 1);
    answer.set_istreasureislandenabled(!_rules.isTutorial && IsIslandThere(player));
    ListPlayers(*answer.mutable_leaderboard_info());
    const pellavo::NewPlayerJoin introduction = IntroducePlayer(player);
    (*answer.mutable_leaderboard_info()->mutable_users())[std::to_string(player.Id())] = introduction;

    // Only for the first player, so that further arrivals don't schedule it again.
    if (_people.empty() && !_bots.empty()) ScheduleBotReplacement();
    Introduce(player, introduction);
    // The callback holds a shared pointer, so the instance lives at least as long as the player
    // keeps the callback.
    player.JoinRoom([this, self = shared_from_this(), &player] { Leave(player); });
    _people.push_back(&player);
    SendInfo();
    Comment(SmallTalk::Occasion::Greeting, player.Id());
}

void Instance::DescribeGame(pellavo::JoinRoomResponse& answer) const {
    const double passed = _server.Now() - _since;
    const std::int64_t stamp = Now(_server);
    answer.set_instance_id(_id);
    answer.set_state(static_cast<int>(_state));
    answer.set_totalintermissiontime(static_cast<int>(_interMission));
    // The seconds that have passed, not those that are left.
    if (_state == State::InterMission) answer.set_intermissiontimer(static_cast<int>(std::lround(passed)));
    answer.set_server_timestamp(stamp);
    // In milliseconds: 2.5 seconds into the state, this is 2500 less than the server's timestamp.
    answer.set_started_at(stamp - std::llround(passed * 1000));
    answer.set_time_between_balls_in_mill(_rules.millisecondsBetweenBalls);
    if (_state == State::Game) answer.mutable_balls()->Add(_balls.begin(), _balls.end());
    answer.set_bingos_left(BingosInAGame - static_cast<int>(_bingos.size()));
    answer.set_cards_count(CountCards());
}

void Instance::ListPlayers(pellavo::JoinRoomResponse_LeaderBoardInfo& board) const {
    auto& users = *board.mutable_users();
    for (const auto& [userId, bot] : _bots) users[std::to_string(userId)] = bot;
    for (Player* const player : _people) users[std::to_string(player->Id())] = IntroducePlayer(*player);
    // Someone who joins during a game also sees the bingos so far, in order of rank.
    for (const Bingo& bingo : _bingos) {
        auto& entry = *board.add_bingos();
        entry.set_user_id(bingo.userId);
        entry.set_shadowtier(bingo.tier);
        DescribePayout(bingo, *entry.mutable_payout());
    }
}

void Instance::GiveUpGame(Player& player) {
    const Hand* const hand = FindPlayed(player);
    if (!hand) return;
    // Players who leave after the first ball lose the price of their cards. But after a lost connection, the command
    // may arrive late: players who haven't daubed anything may have left before the first ball.
    const bool mayBeLate = player.ConnectedAt() > hand->boughtAt &&
                           std::ranges::all_of(hand->cards, [](const auto& card) { return card.daubed.empty(); });
    if (BallsDue() > 0 && !mayBeLate) ForgetPrices(player, _game);
}

// Sends the prizes of a round that the player won't see the summary of. That applies to finished
// games, and to a running game if the player already has a bingo. Cards for the next game haven't
// been played, so they are left out, and their price stays noted.
void Instance::MailRound(Player& player, const Hand& hand) {
    const bool isOver = hand.gameId != _game || _state != State::Game;
    if (hand.gameId == _nextGame || _rules.isTutorial || (!isOver && hand.ranks.empty())) return;
    pellavo::GameSummaryResponse summary;
    SumUpForLater(player, _rules, hand, summary);
    MailSummary(player, _rules.id, summary);
    ForgetPrices(player, hand.gameId);
}

// The order matters: the mail needs the hands, while EndGameIfDone and ShortenBreak must see the
// room without this player. If everybody else is done or ready, the departure ends the game or
// shortens the break.
void Instance::Leave(Player& player) {
    for (const Hand& hand : _hands)
        if (hand.userId == player.Id()) MailRound(player, hand);
    std::erase(_people, &player);
    std::erase_if(_hands, [&](const Hand& hand) { return hand.userId == player.Id(); });
    pellavo::PlayerLeft left;
    left.set_user_id(player.Id());
    PushToPlayers(left);
    SendInfo();
    EndGameIfDone();
    ShortenBreak();
}

// With a delay of 5 seconds and 4 seconds per ball, the first ball is due at 5 and the second at
// 9. A tolerance of 0.5 makes the second due at 8.5, and a negative one makes balls due later.
// Outside a game, the stored number counts and the tolerance has no effect.
int Instance::BallsDue(double tolerance) const {
    if (_state != State::Game) return _ballsCalled;
    const double passed = _server.Now() - _since + tolerance - _rules.initialDelay;
    // Check for a negative time first: the conversion rounds towards zero, so just before the
    // first ball the result would already be 1.
    return passed < 0 ? 0 : std::min(static_cast<int>(passed / BallSeconds()) + 1, static_cast<int>(_balls.size()));
}

std::set<int> Instance::CalledNumbers(double tolerance) const {
    return {_balls.begin(), _balls.begin() + BallsDue(tolerance)};
}

// There is at most one hand per player and game, because SellCards refuses a second one. The
// pointer stays valid until that hand is removed.
Hand* Instance::FindHand(int userId, int gameId) {
    for (Hand& hand : _hands)
        if (hand.userId == userId && hand.gameId == gameId) return &hand;
    return nullptr;
}

void Instance::SellCards(
    Player& player, const pellavo::PurchaseCardsRequest& request, pellavo::PurchaseCardsResponse& answer) {
    const int count = request.num_of_cards(), tier = request.shadowtier();
    // If it is too late to catch up, the purchase isn't refused: the cards are for the next game,
    // and the answer says so.
    const bool canCatchUp = request.catchup() && _state == State::Game && BallsDue() <= BallsToCatchUp;
    const int gameId = canCatchUp ? _game : _nextGame;
    const bool isMeant = request.instance_id() == _id && _rules.IsForSale(tier, count);
    // Refuse before charging, so that a repeated request doesn't cost the player twice for the
    // same game.
    if (!isMeant || FindHand(player.Id(), gameId)) throw Refusal{};
    const char* const currency = _rules.isPaidInCoins ? "coins" : "bingoCredits";
    // The price is noted under the game's number, by which GiveUpGame, MailRound and Summarize
    // later forget it.
    NotePrice(player, gameId, Charge(player, {{currency, PriceFor(player, _rules, tier, count)}}));
    if (tier > 1) Count(player, "higher_stakes");

    std::vector<Card> cards;
    for (int i = 0; i < count; ++i) cards.push_back(DealCard(_rules.id, _chance));
    // Takes all cards together, since some prizes depend on which card is first or last and on how
    // many there are.
    practice::AddLoot(player, _rules.id, cards, _chance);
    if (_rules.isTutorial) AddSouvenirs(player, cards);
    // After all other changes to the cards and before they are copied, so that the hand and the
    // client get the same ones.
    if (_rooms.rigging.deal) _rooms.rigging.deal(cards);
    // A happy hour counts for the whole round if the cards were bought during it.
    Hand& hand = _hands.emplace_back(Hand{.userId = player.Id(),
        .gameId = gameId,
        .tier = tier,
        .boughtAt = _server.Now(),
        .learnsDouble = HasBooster(player, "double_xp"),
        .chargesFast = _rules.isAlwaysNitro,
        .findsTwinChests = HasBooster(player, "double_chests") || HasTwinChests(_rules.id)});
    for (const Card& card : cards) {
        LayDown(hand, card, _rules);
        *answer.add_cards() = card;
    }
    OfferExtras(_rules.id, hand, answer, _chance);
    if (!_rules.isTutorial) DealSquareLoot(player, _rules, hand, answer, _chance);
    for (const std::string& powerUp : PackPowerUps(player, hand)) answer.add_powerups(powerUp);
    answer.set_game_id(gameId);
    answer.set_cancatchball(canCatchUp);
    answer.set_instance_id(_id);
    answer.set_usercoins(Held(player, "coins"));
    answer.set_userbingocredits(static_cast<int>(Held(player, "bingoCredits")));
    SendInfo();
    Comment(SmallTalk::Occasion::Purchase, player.Id());
    // Only now, when the hand is complete: this purchase may be the last one that the others were
    // waiting for.
    ShortenBreak();
}

// Without the first check, an empty room would count as ready. Players whose shop is still open
// aren't ready, even if they have cards. Bots aren't asked.
bool Instance::IsEverybodyReady() {
    return !_people.empty() && std::all_of(_people.begin(), _people.end(), [this](const Player* player) {
        const Hand* const hand = FindHand(player->Id(), _nextGame);
        return hand && !IsShopOpen(_rules.id, *hand);
    });
}

// Never makes a break longer: with 30 seconds left it drops to 8, and with 6 left nothing happens.
// BreakFor enters the state anew, which cancels the old timer.
void Instance::ShortenBreak() {
    const double left = _interMission - (_server.Now() - _since);
    if (_state == State::InterMission && left > LastCallSeconds && IsEverybodyReady()) BreakFor(LastCallSeconds);
}

// Extends a break that was shortened, but not beyond its first limit. If a break of 45 seconds was
// cut to end at 28, a call at 26 moves the end to 36. With less than 10 seconds to the limit, the
// break lasts until the limit.
void Instance::WaitForReels() {
    const double left = _interMission - (_server.Now() - _since);
    const double wanted = std::min(SecondsForReels, _latestStart - _server.Now());
    if (_state == State::InterMission && wanted > left) BreakFor(wanted);
}

void Instance::Daub(Player& player, const pellavo::DaubRequest& request, pellavo::DaubResponse& answer) {
    // Also finds the hand after the game has ended, so late daubs still count. Without a hand, the
    // daubs are ignored and not refused.
    Hand* const hand = FindHand(player.Id(), _game);
    if (!hand) return;
    const std::set<int> called = CalledNumbers(ClaimTolerance);
    for (const auto& entry : request.cards())
        if (PlayedCard* const card = hand->FindCard(entry.card()))
            for (const int number : entry.daubs()) {
                // The number may have been covered for free before it is called, for example by a bomb.
                const bool isOpen = called.contains(number) || card->freed.contains(number);
                // A number that was daubed before is skipped, so sending it again doesn't set off
                // its bonus twice.
                if (!isOpen || !card->daubed.insert(number).second) continue;
                if (const auto confirmed = SetOff(*hand, entry.card(), card->SquareOf(number), _chance))
                    *answer.add_confirmeddaubs() = *confirmed;
            }
}

// Replaces all hands of the player, including one for the next game, with these cards in the
// current game. Nothing is charged.
void Instance::Deal(const Player& player, const std::vector<Card>& cards) {
    std::erase_if(_hands, [&](const Hand& hand) { return hand.userId == player.Id(); });
    Hand& hand = _hands.emplace_back(Hand{.userId = player.Id(), .gameId = _game, .boughtAt = _server.Now()});
    for (const Card& card : cards) LayDown(hand, card, _rules);
}

// Finds the hand only while the game runs. FindHand with `_game` also finds it in the break
// afterwards.
Hand* Instance::FindPlayed(const Player& player) {
    return _state == State::Game ? FindHand(player.Id(), _game) : nullptr;
}

// Cards for the next game come first, even if the player still has open ones in this game.
Hand* Instance::FindOpen(const Player& player) {
    if (Hand* const next = FindHand(player.Id(), _nextGame)) return next;
    Hand* const played = FindPlayed(player);
    return played && played->HasOpenCard() ? played : nullptr;
}

// Stays true after the game, until Summarize or Leave removes the hand.
bool Instance::HasOpenRound(const Player& player) { return FindHand(player.Id(), _game) != nullptr; }

// Both halves are split at the same ball without tolerance, so each ball is in exactly one of
// them.
Draw Instance::GetDraw() const { return {CalledNumbers(0), {_balls.begin() + BallsDue(), _balls.end()}}; }

// Accepts a bingo. If the client claims it again because the answer was lost, it gets the same answer.
template <class Answer>
void Instance::Accept(Player& player, Hand& hand, PlayedCard& card, Answer& answer) {
    // The lanterns are worked out once and kept with the card, so that a repeated claim reports
    // the same amount.
    if (!card.isClosed && !_rules.isTutorial) {
        const auto played = std::llround((_server.Now() - _since) * 1000);
        // Ignore balls of the last second: the player may have pressed "Bingo" before they were called.
        card.lanterns = LightLanterns(player, Now(_server) - played, BallsDue(-1));
    }
    if (const Lanterns& lit = card.lanterns; lit.amount > 0)
        (*answer.mutable_cardminigames())[lit.race].set_tokensguaranteed(lit.amount);
    // Win must come last. It can end the game, which resets `_since`, and the calculation above
    // needs the time since the first state change of this game.
    if (!card.isClosed) Win(hand, card);
}

void Instance::Judge(Player& player, const pellavo::BingoRequest& request, pellavo::BingoResponse& answer) {
    Hand* const hand = FindPlayed(player);
    PlayedCard* const card = hand ? hand->FindCard(ToNumber(request.card_num())) : nullptr;
    // An unknown card is refused. A claim that is merely wrong gets a normal answer without a
    // bingo, and the player can go on.
    if (!card) throw Refusal{};
    if (!card->isClosed) {
        if (_rooms.rigging.falseClaims > 0) {
            --_rooms.rigging.falseClaims;
            return;
        }
        const std::set<int> called = CalledNumbers(ClaimTolerance);
        // Goes by what the client has marked, as its latest daubs may not have arrived. Marks for
        // numbers that are neither called nor covered for free are dropped.
        std::set<int> covered;
        for (const int marked : request.marked_numbers())
            if (called.contains(marked) || card->freed.contains(marked)) covered.insert(marked);
        // Uses the card with its columns moved, since that is what the player sees.
        if (!HasBingo(card->Layout(), covered)) return;
        // Count the column now: the client sends the last daub only with the next ball.
        if (HasFullColumn(card->card, covered)) Count(player, "columns");
    }
    answer.set_is_bingo(true);
    Accept(player, *hand, *card, answer);
}

void Instance::JudgeInstantBingo(
    Player& player, const pellavo::InstantBingoRequest& request, pellavo::InstantBingoResponse& answer) {
    Hand* const hand = FindPlayed(player);
    PlayedCard* const card = hand ? hand->FindCard(request.card_num()) : nullptr;
    if (!card) throw Refusal{};
    const std::set<int> called = CalledNumbers(ClaimTolerance);
    // One such square is enough, whatever the patterns say. It needs to be called or covered for
    // free, but not daubed.
    const bool isWon = std::any_of(card->instantBingos.begin(), card->instantBingos.end(), [&](int square) {
        const int number = card->NumberAt(square);
        return called.contains(number) || card->freed.contains(number);
    });
    // A card that has already won passes without a new check, so that a repeated claim gets its
    // answer.
    if (!card->isClosed && !isWon) throw Refusal{};
    answer.set_bingos(1);
    Accept(player, *hand, *card, answer);
}

// Extras are for sale until the game begins.
void Instance::SellExtra(
    Player& player, const pellavo::PregameShopPurchaseRequest& request, pellavo::PregameShopPurchaseResponse& answer) {
    Hand* const hand = FindHand(player.Id(), _nextGame);
    if (!hand) throw Refusal{};
    // The namespace is needed: without it, the name would mean this method. The answer lists what
    // was paid, so the price can be noted only afterwards.
    practice::SellExtra(player, _rules.id, *hand, request, answer, _chance);
    NotePrice(player, _nextGame, answer.removeditems());
    ShortenBreak();
}

void Instance::SellAutoDaub(
    Player& player, const pellavo::PurchaseAutoDaubRequest& request, pellavo::PurchaseAutoDaubResponse& answer) {
    // The request names the game, so this works for the running game as well as the next one.
    Hand* const hand = FindHand(player.Id(), request.game_id());
    if (!hand || hand->hasAutoDaub) throw Refusal{};
    const int price = _rules.AutoDaubPrice(hand->tier, static_cast<int>(hand->cards.size()));
    NotePrice(player, hand->gameId, Charge(player, {{"coins", price}}));
    hand->hasAutoDaub = true;
    answer.set_paidcurrencyamount(price);
    answer.set_usercoins(Held(player, "coins"));
}

// Records a bingo for a player or a bot. The rank is read before the bingo is added, so the first
// one gets 1.
void Instance::Win(Hand& hand, PlayedCard& card) {
    card.isClosed = true;
    const int rank = static_cast<int>(_bingos.size()) + 1;
    hand.ranks.push_back(rank);
    if (Player* const player = _server.FindPlayer(hand.userId)) {
        Count(*player, "bingos");
        // A bingo at ball 12 counts as both early and quick.
        if (BallsDue() <= EarlyBalls) Count(*player, "early_bingos");
        if (BallsDue() <= QuickBalls) Count(*player, "quick_bingos");
        if (rank == 1) Count(*player, "first_places");
    }
    const Bingo& bingo = _bingos.emplace_back(Bingo{hand.userId, hand.tier, rank});

    pellavo::InstanceBingoChange change;
    change.set_game_id(_game);
    change.set_instance_id(_id);
    change.set_user_id(bingo.userId);
    change.set_bingos_left(BingosInAGame - rank);
    change.set_rank(rank);
    change.set_shadowtier(bingo.tier);
    DescribePayout(bingo, *change.mutable_payout());
    PushToPlayers(change);
    Comment(SmallTalk::Occasion::Bingo, bingo.userId);
    // Last, because the game can end here: the bingo must be in `_bingos` and the card closed by
    // then.
    EndGameIfDone();
}

// A template, because the list for newcomers and the push use different message types. The amounts
// depend only on tier and rank, and leave out what a hand adds, such as doubled pay.
template <class Payout>
void Instance::DescribePayout(const Bingo& bingo, Payout& payout) const {
    payout.set_coins(_rules.CoinsForBingo(bingo.tier, bingo.rank));
    payout.set_bingocredits(_rules.CreditsForBingo(bingo.tier, bingo.rank));
}

void Instance::Summarize(
    Player& player, const pellavo::GameSummaryRequest& request, pellavo::GameSummaryResponse& answer) {
    Hand* const hand = FindHand(player.Id(), request.gameid());
    // The hand is removed at the end, so a second request for the same game is refused and nothing
    // is granted twice.
    if (!hand || hand->gameId == _nextGame) throw Refusal{};
    // Count daubs that the client hasn't sent before. It is too late for them to set off bonuses.
    const std::set<int> called = hand->gameId == _game ? CalledNumbers(ClaimTolerance) : std::set<int>();
    for (const auto& [number, marked] : request.cards())
        if (PlayedCard* const card = hand->FindCard(ToNumber(number)))
            for (const int daubed : marked.marked_numbers())
                if (called.contains(daubed)) card->daubed.insert(daubed);
    if (_rooms.rigging.played) _rooms.rigging.played(*hand);

    SumUp(player, _rules, *hand, answer);
    // Grant everything now, even if the answer never reaches the client.
    *answer.mutable_finalitems() = Grant(player, answer.finalitems());
    if (!_rooms.rigging.isPlain && !_rules.isTutorial) {
        // Add surprises after granting the prizes. A surprise can double the reward for completing a set, which would
        // be useless for a set that this round has just completed.
        const auto& level = answer.finaluserstate().level();
        // Whether the summary already has news for the player: a new level, a minigame or
        // lanterns.
        const bool tellsEnough =
            level.current() != level.previous() || CanPlayMinigame(player, _rules.id) ||
            std::ranges::any_of(hand->cards, [](const auto& card) { return card.lanterns.amount > 0; });
        for (const auto& extra : {SurpriseAfterRound(player, _rules.id, tellsEnough), HappyHourFor(player)})
            answer.mutable_finalitems()->MergeFrom(Grant(player, extra));
    }
    DescribeFoundKeys(player, answer);

    ForgetPrices(player, hand->gameId);
    // Compares addresses, so exactly this hand goes. `hand` must not be used after this.
    _hands.remove_if([&](const Hand& other) { return &other == hand; });
    // If this was the last hand with an open card, the game needn't go on.
    EndGameIfDone();
}

}  // namespace practice
