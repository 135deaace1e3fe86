// One room in which people play together: sells cards, runs the games, judges claims, and tells everybody.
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
    // Somebody is here, or a game still runs.
    bool IsInUse() const { return !_people.empty() || _state != State::InterMission; }

    void Join(Player& player, pellavo::JoinRoomResponse& answer);
    // He leaves a game that is under way, by his own choice.
    void GiveUpGame(Player& player);
    void Leave(Player& player);
    // All of these refuse what makes no sense, before anything has changed.
    void SellCards(
        Player& player, const pellavo::PurchaseCardsRequest& request, pellavo::PurchaseCardsResponse& answer);
    void Daub(Player& player, const pellavo::DaubRequest& request, pellavo::DaubResponse& answer);
    void Judge(Player& player, const pellavo::BingoRequest& request, pellavo::BingoResponse& answer);
    // For a square that wins at once, if it has been called or freed.
    void JudgeInstantBingo(
        Player& player, const pellavo::InstantBingoRequest& request, pellavo::InstantBingoResponse& answer);
    void SellExtra(Player& player, const pellavo::PregameShopPurchaseRequest& request,
        pellavo::PregameShopPurchaseResponse& answer);
    void SellAutoDaub(
        Player& player, const pellavo::PurchaseAutoDaubRequest& request, pellavo::PurchaseAutoDaubResponse& answer);
    void Summarize(Player& player, const pellavo::GameSummaryRequest& request, pellavo::GameSummaryResponse& answer);
    // Somebody looks at the slot machine.
    void WaitForReels();
    // To everybody here, the speaker too.
    void Chat(Player& player, const std::string& line);

    // The cards that he plays with now. Nothing while no game runs that he has cards for.
    Hand* FindPlayed(const Player& player);
    // Those that he plays or will play with.
    Hand* FindOpen(const Player& player);
    // His round has begun, and he has not heard what became of it.
    bool HasOpenRound(const Player& player);
    Draw GetDraw() const;
    Chance& GetChance() { return _chance; }

    // For tests: now, and whether or not anybody has cards.
    void StartGame();
    // And with these, though he has not bought them.
    void Deal(const Player& player, const std::vector<Card>& cards);

private:
    enum class State { InterMission = 2, Game, GameEnd };

    struct Bingo {
        int userId, tier, rank;
    };

    void Enter(State state);
    // It may become shorter, and then longer again, but never longer than this.
    void BeginBreak(double seconds);
    void BreakFor(double seconds);
    void EndGame();
    void EndGameIfDone();
    // After the last round of an hour everybody moves on into a new instance, unless somebody has cards for the next
    // one here. This one ends with the last who leaves it.
    void CloseIfHourIsOver();
    std::chrono::sys_time<std::chrono::hours> Hour() const;
    // Nothing happens once the state has changed.
    void InThisState(double seconds, std::function<void()> action);
    // After the answer to the command that is being carried out.
    void Tell(const google::protobuf::Message& push);
    void TellState();
    // Once in a moment, however many come and buy in it.
    void TellInfo();
    // Who comes later has read of him in his list.
    void Introduce(const Player& newcomer, const pellavo::NewPlayerJoin& introduction);
    // Each has cards for the next game, and nothing left to choose.
    bool IsEverybodyReady();
    void HurryUp();

    // So many have been called by now, or a little later.
    int BallsDue(double tolerance = 0) const;
    std::set<int> CalledNumbers(double tolerance) const;
    Hand* FindHand(int userId, int gameId);
    void Win(Hand& hand, PlayedCard& card);
    template <class Answer>
    void Accept(Player& player, Hand& hand, PlayedCard& card, Answer& answer);
    // He goes before his round was summed up. What he has won follows him, and so does all of a round that is over.
    void MailRound(Player& player, const Hand& hand);
    template <class Payout>
    void TellPayout(const Bingo& bingo, Payout& payout) const;
    int CountCards() const;
    std::vector<Card> CardsOfPeople() const;
    double BallSeconds() const { return _rules.millisecondsBetweenBalls / 1000.0; }

    void DescribeGame(pellavo::JoinRoomResponse& answer) const;
    void ListPlayers(pellavo::JoinRoomResponse_LeaderBoardInfo& board) const;

    // The regulars, and what is said; see instance_company.cpp. They come for the first player.
    void InviteBots(Player& player);
    void BringBot(int userId);
    // Between games, whose time is up goes, and somebody else comes.
    void ChangeCompany();
    void ChangeCompanyLater();
    // With cards for the game that begins.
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
    // The one that runs or ran last, and the one for which cards are sold.
    int _game = 0, _nextGame;
    bool _isForced = false;
    std::vector<int> _balls;
    int _ballsCalled = 0;  // when the game ended
    std::vector<Bingo> _bingos;

    // As they came.
    std::vector<Player*> _people;
    bool _isInfoDue = false;
    std::map<int, pellavo::NewPlayerJoin> _bots;
    SmallTalk _smallTalk;
    std::list<Hand> _hands;
};

}  // namespace practice
