/*
 * Runs the client and a practice server on one clock and plays rounds without screens. Pass drives
 * it all: it runs the player's due plans, steps the loop, in which the server is polled, and
 * replaces the client if a restart was asked for. PlayRound enters a room and lets Listen
 * subscribe to the client's events. These plan daubs and claims through After, and FinishRound
 * brings the result that PlayRound waits for. A restart destroys the client with its features, so
 * the plans and the conditions of PassUntil fetch their features anew. Broken rules go to
 * `complaints`.
 */
#include "tests/game/console_player.h"

#include "framework/net/bootstrap_loader.h"
#include "framework/states/fsm.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/round/balls_line_feature.h"
#include "game/round/bingo_feature.h"
#include "game/round/board_feature.h"
#include "game/round/card_purchase_feature.h"
#include "game/round/daub_feature.h"
#include "game/round/room_feature.h"
#include "game/session/login_feature.h"
#include "game/session/state_ids.h"
#include "game/shell/initialize_connection_state.h"
#include "practice/player.h"
#include "practice/rooms/room_rules.h"
#include "practice/rooms/rooms.h"
#include "practice/wallet.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataInstanceStateChange.pb.h"
#include "stage/core/clock.h"
#include "stage/core/loop.h"
#include "stage/net/network.h"
#include "stage/widgets/input.h"
#include "tests/game/practice_servers.h"

namespace Engine {

namespace {

constexpr double FrameSeconds = 0.1;
constexpr double PatienceOfConsole = 600;

// A game state that shows no screen.
class BareState final : public FSMState {
    void OnStateEnter(ResultCallback onComplete) override { onComplete({}); }
};

// Signs the player in as a guest, and tries again until that works.
class SignInState final : public FSMState {
    void OnStateEnter(ResultCallback onComplete) override {
        // The state counts as entered before the login starts, because the answer to the login
        // asks for the next transition.
        onComplete({});
        SignIn();
    }
    void SignIn() {
        // There is no limit on the tries: each failure starts a timer of one second, which calls
        // SignIn again.
        GetFeature<LoginFeature>()->Login(LoginMethod::Guest, [this](const auto& answer) {
            if (answer.Success()) GetService<ClientFSM>()->PerformTransition(StateTransitionId::ToInitializeConnection);
            else GetTimerService()->StartTimer(1, stage::InAnyCase([this] { SignIn(); }));
        });
    }
};

class ConsoleClient final : public GameClient {
public:
    using GameClient::GameClient;

private:
    // The path is ServerConnection, InitializeConnection, Lobby, Room. Only InitializeConnection
    // uses the game's own state; the others are the bare ones from above. IsInLobby asks for the
    // step from InitializeConnection to Lobby.
    void AddStates() override {
        using enum StateTransitionId;
        ClientFSM& fsm = *GetServiceResolver()->Require<ClientFSM>();
        fsm.AddState(StateId::ServerConnection, std::make_shared<SignInState>(), {.IsFallback = true})
            .AddTransition(ToInitializeConnection, StateId::InitializeConnection);
        fsm.AddState(StateId::InitializeConnection, std::make_shared<InitializeConnectionState>())
            .AddTransition(ToLobby, StateId::Lobby);
        fsm.AddState(StateId::Lobby, std::make_shared<BareState>(), {.IsFallback = true})
            .AddTransition(ToCardsPurchasing, StateId::Room);
        // Room also leads to itself, since Enter may ask for another room while one is still
        // active.
        fsm.AddState(StateId::Room, std::make_shared<BareState>())
            .AddTransition(ToLobby, StateId::Lobby)
            .AddTransition(ToCardsPurchasing, StateId::Room);
        fsm.SetInitialState(StateId::ServerConnection);
    }
};

std::string Join(const std::vector<int>& numbers) {
    std::string all;
    for (const int number : numbers) all += (all.empty() ? "" : " ") + std::to_string(number);
    return all;
}

}  // namespace

// What the player remembers during a round.
struct ConsolePlayer::Round {
    // Stays 0 until a purchase succeeds. PlayRound takes any other value as the sign that the
    // cards are bought.
    int gameId = 0;
    int cards = 0;
    int daubs = 0;
    std::vector<int> ranks;
    // The cards with a bingo claim that the server hasn't answered yet.
    std::multiset<int> claimed;
    // FinishRound sets this once. Daubs and claims that were planned earlier then do nothing.
    bool isOver = false;
    bool isPatient = false;
    bool isWalkingAway = false;
    std::string end;
    stage::Subscriptions listeners;
};

ConsolePlayer::ConsolePlayer(std::uint64_t seed, stage::wire::Faults faults, std::vector<std::string> serverOptions)
    : server({.seed = seed, .more = std::move(serverOptions)}),
      network(std::make_shared<stage::wire::MemoryNetwork>(seed, faults)),
      _random(seed) {
    network->Listen("practice", server);
    // Leave out the tokens on bingo cards, and the rewards for complete sets: without screens, they can't be collected.
    server.Part<practice::Rooms>().rigging.isPlain = true;
    // Records when the server began each game, for the check in Listen that no ball comes too
    // early. If the same state is pushed again, `emplace` keeps the first time.
    server.onTraffic = [this](const practice::Traffic& traffic) {
        if (traffic.kind != practice::Traffic::Push || traffic.name != "InstanceStateChange") return;
        pellavo::InstanceStateChange change;
        change.ParseFromString(traffic.payload);
        if (change.state() == static_cast<int>(ServerRoomState::Game))
            _gameStarts.emplace(change.game_id(), traffic.time);
    };
    // The stage must exist before the lines below ask it for its network, loop and loader.
    _stage.emplace(stage::StageOptions{.drivenClocks = true, .seed = seed});
    _subscriptions += stage::OnLogLine().Subscribe([this](const stage::LogLine& line) {
        if (line.type != stage::LogType::Log) _errors.push_back(line.text);
    });
    stage::Get<stage::Network>().Use(network);
    // The server gets the client's clock, so the times in its traffic can be compared with Now().
    _subscriptions += stage::Get<stage::Loop>().At(stage::Phase::Arrivals).Subscribe([this] { server.Poll(Now()); });
    stage::Get<BootstrapLoader>().SetShippedDocument(PracticeServers);
    Start();
}

// The client goes first, while the stage that it uses still exists. The subscriptions capture
// `this` and have to end before the members that they use are destroyed.
ConsolePlayer::~ConsolePlayer() {
    Stop();
    stage::Get<stage::Loop>().Quit();
    _subscriptions.End();
}

double ConsolePlayer::Now() const { return stage::Get<stage::Clock>().RealTime(); }
void ConsolePlayer::Complain(const std::string& what) { complaints.push_back(std::to_string(Now()) + " " + what); }
practice::Player& ConsolePlayer::OnServer() { return *server.FindPlayer(Feature<LoginFeature>()->UserId()); }

void ConsolePlayer::Start() {
    // The client asks for a restart from within its own code. Destroying it there would pull it
    // away under the caller, so this only sets a flag, and Pass restarts the client after the
    // frame.
    _client = std::make_unique<ConsoleClient>([this] { _wantsRestart = true; });
    stage::Get<BootstrapLoader>().Ready([client = _client.get()] { client->Start(); });
}

void ConsolePlayer::Stop() {
    // The plans use the client's features, so none may outlive the client.
    _plans.clear();
    if (_client) _client->QuitApplication();
    _client.reset();
}

void ConsolePlayer::Pass(double seconds) {
    // Plans run before the step, in order of time. Each is taken out of the map before it runs,
    // because it may add new plans with After. The last step may go past the end: Pass(0.25) takes
    // three steps of 0.1.
    for (const double end = Now() + seconds; Now() < end;) {
        while (!_plans.empty() && _plans.begin()->first <= Now()) _plans.extract(_plans.begin()).mapped()();
        stage::Get<stage::Loop>().Step(FrameSeconds);
        // After a forced disconnect, the game asks the player to restart it.
        if (Service<ISocketService>()->ForcedDisconnect()) _wantsRestart = true;
        // Several requests in one frame lead to one restart. The loop then goes on with the new
        // client for the rest of the time.
        if (!std::exchange(_wantsRestart, false)) continue;
        ++restarts;
        Stop();
        Start();
    }
}

void ConsolePlayer::Sleep(double seconds) {
    Stop();
    // The whole time passes in one step without a client, and so without plans. `restarts` doesn't
    // count this start.
    stage::Get<stage::Loop>().Step(seconds);
    Start();
}

void ConsolePlayer::PassUntil(const std::function<bool()>& isTrue, const std::string& what) {
    // The condition is checked first, so no time passes if it already holds. It may be asked
    // before and after a restart, and must not keep pointers to features of the old client.
    for (const double end = Now() + PatienceOfConsole; !isTrue(); Pass(FrameSeconds))
        if (Now() > end) throw std::runtime_error("timed out waiting for " + what);
}

void ConsolePlayer::Enter(int roomId) {
    double nextTry = 0;
    PassUntil(
        [&] {
            const auto room = Feature<RoomFeature>();
            if (room->IsActiveRoom() && room->Data()->RoomId == roomId) return true;
            if (Now() < nextTry || !(IsInLobby() || room->IsActiveRoom())) return false;
            // The request may get lost on a faulty network, so it is repeated every 5 seconds
            // until the player is in the room.
            nextTry = Now() + 5;
            room->ForceJoinRoom(roomId);
            return false;
        },
        "room " + std::to_string(roomId));
}

// Asking has an effect: a client that waits in InitializeConnection is sent on to the lobby. That
// call still returns false, since `state` is the old state, and a later call finds the lobby.
bool ConsolePlayer::IsInLobby() const {
    const auto fsm = Service<ClientFSM>();
    const auto state = fsm->CurrentState();
    if (!state || state->BlockTransitions()) return false;
    if (state->Is(StateId::InitializeConnection)) fsm->PerformTransition(StateTransitionId::ToLobby);
    return state->Is(StateId::Lobby);
}

void ConsolePlayer::Leave() {
    Feature<RoomFeature>()->LeaveRoom();
    PassUntil([this] { return !Feature<RoomFeature>()->IsActiveRoom(); }, "the player to leave the room");
}

std::string ConsolePlayer::PlayRound(int roomId, int cards) {
    const auto round = std::make_shared<Round>(Round{.isPatient = cards > 0});
    const int startsBefore = restarts;
    // After a restart, a room may be active again, but the round is lost. That's why the restarts
    // are compared, too.
    const auto isHere = [&] { return restarts == startsBefore && Feature<RoomFeature>()->IsActiveRoom(); };
    Enter(roomId);
    // Subscribe after entering, as Enter may have replaced the client, and before the purchase,
    // whose event sets the game ID.
    Listen(round);
    double nextTry = 0;
    PassUntil(
        [&] {
            if (!isHere() || round->gameId) return true;
            if (Now() < nextTry || Feature<CardPurchaseFeature>()->IsPurchasingCards()) return false;
            nextTry = Now() + Between(1, 6);
            Feature<CardPurchaseFeature>()->PurchaseCards(cards ? cards : 1 + static_cast<int>(_random() % 4));
            return false;
        },
        "bingo cards");
    PassUntil([&] { return !isHere() || !round->end.empty(); }, "the round to end");
    if (round->end.empty()) round->end = "the client restarted";
    // The answer to a claim may still be on its way.
    PassUntil([&] { return !isHere() || round->claimed.empty(); }, "the last bingo claim to be answered");
    // The handlers hold the round and would otherwise go on reacting during the next one.
    round->listeners.End();
    return "room " + std::to_string(roomId) + ": " + std::to_string(round->cards) + " cards, " +
           std::to_string(round->daubs) + " daubs, places [" + Join(round->ranks) + "], " + round->end;
}

void ConsolePlayer::Listen(const RoundPtr& round) {
    const auto room = Feature<RoomFeature>();
    const auto bingo = Feature<BingoFeature>();
    const auto balls = Feature<BallsLineFeature>();
    round->listeners +=
        Feature<CardPurchaseFeature>()->OnCardsPurchaseCompleted.Subscribe([this, round](const auto&, RoomData* data) {
            // Without data, the game ID stays 0, and PlayRound tries to buy again.
            if (!data) return;
            round->gameId = data->BoughtGameId;
            round->cards = data->SelectedCardsNumber;
            round->isWalkingAway = !round->isPatient && Chance(0.08);
            // If the round ends before this time, FinishRound still makes this player leave
            // instead of asking for the summary.
            if (round->isWalkingAway) After(Between(5, 150), [this, round] { FinishRound(round); });
            CompareBalances("the purchase");
        });
    round->listeners += room->OnChangeStateCompleted.Subscribe([this, round](RoomData& data) {
        const bool isPlayed = round->gameId && data.CurrentGameId == round->gameId;
        // Several events can end a round: this one, the last ball and a bingo on all cards.
        // FinishRound only acts on the first.
        if (isPlayed && data.ServerRoomState != ServerRoomState::Game) FinishRound(round);
    });
    round->listeners += balls->OnBallsLineCompleted.Subscribe([this, round] { FinishRound(round); });
    round->listeners +=
        bingo->OnAllCardsAchievedBingo.Subscribe([this, round](const BingoData&) { FinishRound(round); });
    round->listeners += balls->OnBallAppeared.Subscribe([this, round, room](const BallsLineData& line) {
        const int gameId = room->Data()->CurrentGameId;
        // For example, if a game began at 100 s with an initial delay of 5000 ms and 4000 ms
        // between balls, the ball with index 3 would be due at 100 + 5 + 12 = 117 s.
        const double due = _gameStarts[gameId] + static_cast<double>(room->Data()->InitialDelayInMs) / 1000 +
                           line.CurrentBallIndex * practice::MillisecondsBetweenBalls / 1000.0;
        if (gameId && Now() + stage::FrameTolerance < due) Complain("a ball came too early");
        if (gameId && gameId == round->gameId) LookAtCards(round);
    });
    const auto endClaim = [this, round](int card) {
        const auto claim = round->claimed.find(card);
        if (claim == round->claimed.end())
            return Complain("card " + std::to_string(card) + " got two answers to one claim");
        round->claimed.erase(claim);
    };
    round->listeners += bingo->OnBingoAchieved.Subscribe([round, endClaim](int card, int rank) {
        endClaim(card);
        round->ranks.push_back(rank);
    });
    round->listeners += bingo->OnBingoRequestFailed.Subscribe(endClaim);
    round->listeners += bingo->OnBingoCheckFailed.Subscribe([this, endClaim](int card) {
        endClaim(card);
        Complain("the server rejected a valid bingo of card " + std::to_string(card));
    });
}

// The game disconnects players who don't touch the screen for a quarter of an hour.
void ConsolePlayer::KeepAwake() {
    auto& input = stage::Get<stage::Input>();
    input.FeedTouch(1, stage::TouchPhase::Began, {});
    input.FeedTouch(1, stage::TouchPhase::Ended, {});
}

// The player needs a moment for each square. Now and then, they overlook a square until the next ball.
void ConsolePlayer::LookAtCards(const RoundPtr& round) {
    KeepAwake();
    const auto daubs = Feature<DaubFeature>();
    for (const auto& [card, data] : Feature<BoardFeature>()->Data()->Cards())
        for (const auto& [position, square] : data->ShuffledSquares()) {
            if (!daubs->CanDaub(card, position) || Chance(0.1)) continue;
            // The names from the loops refer to the board's data, which may change before the plan
            // runs. So the plan gets copies.
            After(Between(0.3, 2.5), [this, round, card = card, position = position, number = square->Number] {
                const auto daubs = Feature<DaubFeature>();
                // Check again: during the delay the round may have ended, or a plan from an
                // earlier ball may have daubed the square.
                if (round->isOver || !daubs->CanDaub(card, position)) return;
                daubs->DaubSquare(card, position, number);
                ++round->daubs;
                if (Feature<BingoFeature>()->AvailablePatterns(card).Successful)
                    After(Between(0.2, 1.5), [this, round, card] { LookForBingo(round, card); });
            });
        }
    if (Chance(0.02)) LookForBingo(round, 1);
}

void ConsolePlayer::LookForBingo(const RoundPtr& round, int card) {
    const auto bingo = Feature<BingoFeature>();
    const auto board = Feature<BoardFeature>();
    if (round->isOver || !board->CheckActive(card)) return;
    // Note the claim before sending it. If the answer came during the call, endClaim would
    // otherwise complain about an answer without a claim.
    round->claimed.insert(card);
    if (bingo->TryRequestBingo(card).Successful) return;
    round->claimed.erase(card);
    board->SetCoolDown(card);
}

void ConsolePlayer::FinishRound(const RoundPtr& round) {
    if (std::exchange(round->isOver, true)) return;
    const auto room = Feature<RoomFeature>();
    if (round->isWalkingAway) {
        room->LeaveRoom([this, round](const Result<>& left) {
            round->end = left.Success() ? "walked away" : "could not leave";
            Service<ClientFSM>()->PerformTransition(StateTransitionId::ToLobby);
        });
        return;
    }
    pellavo::GameSummaryRequest request;
    request.set_gameid(round->gameId);
    const auto daubs = Feature<DaubFeature>();
    // The keys are the card numbers as text. Read the cache before it is cleared below, or the
    // summary would lack the daubs.
    for (const auto& [card, numbers] : daubs->DaubsCache())
        (*request.mutable_cards())[std::to_string(card)].mutable_marked_numbers()->Add(numbers.begin(), numbers.end());
    daubs->ClearDaubsCache();
    Service<ISocketService>()->Emit<pellavo::GameSummaryResponse>(
        request, stage::InAnyCase([this, round](const auto& summary) {
            round->end = summary.Success() ? std::to_string(summary.Data().deltas().xp()) + " xp" : "no summary";
            // If the summary is lost, the game only learns of the rewards at its next start.
            if (summary.Failed()) return;
            // The client has to add the rewards before the balances are compared, since the server
            // already counts them.
            Service<InventoryBingoService>()->Grant(summary.Data().finalitems());
            CompareBalances("the summary");
        }));
}

void ConsolePlayer::CompareBalances(const char* when) {
    const std::pair<ItemType, const char*> kinds[] = {
        {ItemType::Coins, "coins"}, {ItemType::BingoCredits, "bingoCredits"}};
    for (const auto& [type, name] : kinds) {
        const auto own = Service<InventoryBingoService>()->GetAmount(type)->GetAmount();
        const auto known = practice::Held(OnServer(), name);
        if (own != known)
            Complain(std::string("after ") + when + " the game shows " + std::to_string(own) + " " + name +
                     ", but the server has " + std::to_string(known));
    }
}

}  // namespace Engine
