// An instance of a room, in which players and bots play together. It sells cards, runs the games, checks the bingos
// that players claim, and notifies all players.
#pragma once

#include <chrono>
#include <functional>
#include <list>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "practice/rooms/hand.h"
#include "practice/rooms/power_ups.h"
#include "practice/rooms/room_rules.h"
#include "practice/rooms/small_talk.h"

namespace google::protobuf {
class Message;
}
namespace pellavo {
class BingoRequest;
class BingoResponse;
class DaubRequest;
class DaubResponse;
class GameSummaryRequest;
class GameSummaryResponse;
class InstantBingoRequest;
class InstantBingoResponse;
class JoinRoomResponse;
class JoinRoomResponse_LeaderBoardInfo;
class NewPlayerJoin;
class PregameShopPurchaseRequest;
class PregameShopPurchaseResponse;
class PurchaseAutoDaubRequest;
class PurchaseAutoDaubResponse;
class PurchaseCardsRequest;
}  // namespace pellavo

namespace practice {

class Player;
class Rooms;
class Server;

class Instance final : public std::enable_shared_from_this<Instance> {
public:
    Instance(Rooms& rooms, const RoomRules& rules);
    ~Instance();

    const std::string& Id() const { return _id; }
    const RoomRules& Rules() const { return _rules; }
    // Whether there are players here, or a game is still running.
    bool IsInUse() const { return !_people.empty() || _state != State::InterMission; }

    void Join(Player& player, pellavo::JoinRoomResponse& answer);
    // Call this when a player chooses to leave during a game. The price of the cards is lost if the player leaves after
    // the first ball.
    void GiveUpGame(Player& player);
    void Leave(Player& player);
    // The functions from SellCards to Summarize check a request before they change anything.
    void SellCards(
        Player& player, const pellavo::PurchaseCardsRequest& request, pellavo::PurchaseCardsResponse& answer);
    void Daub(Player& player, const pellavo::DaubRequest& request, pellavo::DaubResponse& answer);
    void Judge(Player& player, const pellavo::BingoRequest& request, pellavo::BingoResponse& answer);
    // Accepts a bingo for a square that wins immediately. Its number must have been called, or covered for free.
    void JudgeInstantBingo(
        Player& player, const pellavo::InstantBingoRequest& request, pellavo::InstantBingoResponse& answer);
    void SellExtra(Player& player, const pellavo::PregameShopPurchaseRequest& request,
        pellavo::PregameShopPurchaseResponse& answer);
    void SellAutoDaub(
        Player& player, const pellavo::PurchaseAutoDaubRequest& request, pellavo::PurchaseAutoDaubResponse& answer);
    void Summarize(Player& player, const pellavo::GameSummaryRequest& request, pellavo::GameSummaryResponse& answer);
    // Call this when a player has used the slot machine: the next game waits until the reels have stopped.
    void WaitForReels();
    // Sends a line to all players here, including the one who wrote it.
    void Chat(Player& player, const std::string& line);

    // The player's cards in the running game. Null if there is no game, or the player has no cards for it.
    Hand* FindPlayed(const Player& player);
    // The player's cards for the next game or, if there are none, in the running game. Null if there are none in either
    // game, or if all cards in the running game have won.
    Hand* FindOpen(const Player& player);
    // Whether the player has cards from the latest game that has begun, and hasn't requested its summary yet.
    bool HasOpenRound(const Player& player);
    Draw GetDraw() const;
    Chance& GetChance() { return _chance; }

    // Starts the next game now, even if no player has cards for it.
    void StartGame();
    // For tests: gives the player these cards in the running game.
    void Deal(const Player& player, const std::vector<Card>& cards);

private:
    enum class State { InterMission = 2, Game, GameEnd };

    struct Bingo {
        int userId, tier, rank;
    };

    void Enter(State state);
    // Begins a break of this length between two games. ShortenBreak can end it earlier. WaitForReels can then lengthen
    // it again, but not beyond `seconds`.
    void BeginBreak(double seconds);
    void BreakFor(double seconds);
    void EndGame();
    void EndGameIfDone();
    // Closes this instance after the last game of an hour, unless a player has cards for the next game. Tells all
    // players to move to a new instance. The closed one is removed when the last player has left.
    void CloseIfHourIsOver();
    std::chrono::sys_time<std::chrono::hours> Hour() const;
    // Calls `action` after this many seconds, unless the state has changed by then.
    void InThisState(double seconds, std::function<void()> action);
    // Sends a push to all players here, after the answer to the running command.
    void PushToPlayers(const google::protobuf::Message& push);
    void SendState();
    // Sends how many players and cards there are. Changes that happen together cause a single push.
    void SendInfo();
    // Introduces a new player to the players in the room. Players who join later get a list of everybody.
    void Introduce(const Player& newcomer, const pellavo::NewPlayerJoin& introduction);
    // Whether all players have cards for the next game, and nothing left to buy for it.
    bool IsEverybodyReady();
    void ShortenBreak();

    // How many balls have been called by now, or will have been called in `tolerance` seconds.
    int BallsDue(double tolerance = 0) const;
    std::set<int> CalledNumbers(double tolerance) const;
    Hand* FindHand(int userId, int gameId);
    void Win(Hand& hand, PlayedCard& card);
    template <class Answer>
    void Accept(Player& player, Hand& hand, PlayedCard& card, Answer& answer);
    // Call this for each round of a player who leaves. Sends its summary by letter if the round is over, or if the
    // player has had a bingo in it. The tutorial's rounds have no letter.
    void MailRound(Player& player, const Hand& hand);
    template <class Payout>
    void DescribePayout(const Bingo& bingo, Payout& payout) const;
    int CountCards() const;
    std::vector<Card> CardsOfPlayers() const;
    double BallSeconds() const { return _rules.millisecondsBetweenBalls / 1000.0; }

    void DescribeGame(pellavo::JoinRoomResponse& answer) const;
    void ListPlayers(pellavo::JoinRoomResponse_LeaderBoardInfo& board) const;

    // Bots and chat, see instance_company.cpp. The bots come when the first player joins.
    void InviteBots(Player& player);
    void BringBot(int userId);
    // Between two games, replaces a bot whose time here is up.
    void ReplaceBot();
    void ScheduleBotReplacement();
    // Gives the bots cards for the game that begins.
    void BringBots();
    void LetBotPlay(int userId, std::size_t card);
    void Comment(SmallTalk::Occasion occasion, int userId);
    void Say(const SmallTalk::Line& line);
    void Speak(const pellavo::NewPlayerJoin& speaker, int level, const std::string& line);

    Rooms& _rooms;
    Server& _server;
    const RoomRules _rules;
    const std::string _id;
    Chance _chance;

    std::chrono::sys_time<std::chrono::hours> _openedIn;
    State _state = State::InterMission;
    int _stateNumber = 0;
    double _since = 0;
    double _interMission = 0;
    double _latestStart = 0;
    // The current or latest game, and the next one, for which cards are sold.
    int _game = 0, _nextGame;
    bool _isForced = false;
    std::vector<int> _balls;
    int _ballsCalled = 0;  // when the game ended
    std::vector<Bingo> _bingos;

    // The players here, in the order in which they came.
    std::vector<Player*> _people;
    bool _isInfoDue = false;
    std::map<int, pellavo::NewPlayerJoin> _bots;
    SmallTalk _smallTalk;
    std::list<Hand> _hands;
};

}  // namespace practice
