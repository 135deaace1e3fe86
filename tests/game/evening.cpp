#include "tests/game/evening.h"

#include "framework/core/socket_service.h"
#include "framework/states/fsm.h"
#include "framework/ui/popups/popup_scheduler.h"
#include "framework/ui/popups/popup_view.h"
#include "game/catalogue/collection.h"
#include "game/collections/collection_feature.h"
#include "game/daily/daily_claim_feature.h"
#include "game/guide/tooltip_feature.h"
#include "game/guide/tutorial_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/minigames/square_minigame_feature.h"
#include "game/round/balls_line_feature.h"
#include "game/round/room_feature.h"
#include "game/sagas/saga_feature.h"
#include "game/session/login_feature.h"
#include "practice/wallet.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/scene/scene.h"
#include "stage/screen/canvas.h"
#include "stage/screen/surface.h"
#include "stage/system/preferences.h"
#include "stage/widgets/input_field.h"
#include "tests/game/foreign_server.h"

namespace Engine {

namespace {

// The seconds between two looks at the screen.
constexpr double Glance = 0.3;
constexpr double PatienceWithButtons = 5, PatienceAtFirst = 1;
// Seconds. A whole round may have to end first.
constexpr double LongestWaitUntilIdle = 600;
// The longest time that rewards take to reach their counters, for example after the spin of a wheel.
constexpr double LongestFlight = 10;
// The longest time, in seconds, until the game sends a lost command again.
constexpr double UntilSentAgain = 12;
constexpr double LongestWayIntoRound = 800;

// Buttons of the lobby, and the popups that they may open. Once a player has seen one of these buttons in the lobby, it
// must not disappear.
constexpr struct {
    std::string_view Button, View;
    // Whether every player has this button after the tutorial.
    bool IsForAll = true;
} WaysFromLobby[] = {{"Player", "PassportPopupView"}, {"Inbox", "InboxPopupView"}, {"Friends", "InboxPopupView"},
    {"Friends", "FriendsPopupView"}, {"Shop", "ShopPopupView"}, {"Coins", "ShopPopupView"},
    {"Settings", "SettingsView"}, {"Board", "QuestBoardView", false}, {"Albums", "GlobalCollectionPopupView", false},
    {"MyCar", "GaragePopupView", false}, {"DailyRewards", "DailyClaimPopupView", false}};

bool IsThere(std::string_view button) {
    bool isThere = false;
    stage::Get<stage::Scene>().Root().ForEach([&](stage::Object& object) {
        const auto* const part = object.Name() == button ? object.Find<stage::Selectable>() : nullptr;
        isThere |= part && object.IsActiveInHierarchy() && part->CanBeUsed() && stage::GroupStateOf(object).alpha > 0;
    });
    return isThere;
}

bool HasOpened(std::string_view button) {
    const auto popups = stage::Get<stage::Scene>().Root().FindAllInChildren<PopupViewBase>();
    return std::ranges::any_of(WaysFromLobby, [&](const auto& way) {
        return way.Button == button &&
               std::ranges::any_of(popups, [&](const auto* popup) { return popup->GetType().Name() == way.View; });
    });
}

std::vector<Activity>& AllActivities() {
    static std::vector<Activity> activities;
    return activities;
}
std::vector<Comparison>& AllComparisons() {
    static std::vector<Comparison> comparisons;
    return comparisons;
}

// Whether a minigame isn't finished yet. If it begins too late, it waits for the end of the round, and grants its
// prizes only then.
bool IsMinigameWaiting() {
    const auto& minigame = Game::GetFeature<SquareMinigameFeature>()->ActiveMinigame();
    return minigame && minigame->IsMinigameWorking();
}

// Whether something that the player has bought or won during a round still has to be shown after the round.
bool IsParcelWaiting() {
    return dynamic_cast<const PopupService&>(*Game::GetService<IPopupService>()).IsAnyWaitingWhileBusy();
}

// Whether the player still has to receive the chests of a finished saga stop. They arrive on the saga's road, or at the
// latest in the lobby.
bool AreChestsWaiting() {
    return !Game::GetService<ClientFSM>()->CurrentState()->Is(StateId::Lobby) &&
           Game::GetFeature<SagaFeature>()->NextCelebration();
}

// Sorts by name. Otherwise, each evening would depend on the order in which the source files are linked.
template <class T>
void AddSorted(std::vector<T>& all, std::initializer_list<T> added) {
    all.insert(all.end(), added);
    std::sort(
        all.begin(), all.end(), [](const T& left, const T& right) { return std::string_view(left.Name) < right.Name; });
}

std::string LastLines(const std::string& text, std::size_t count) {
    std::size_t start = text.size();
    for (std::size_t lines = 0; start > 0; --start)
        if (text[start - 1] == '\n' && ++lines > count) break;
    return text.substr(start);
}

bool IsClientReady() {
    const Client* const client = Client::BaseInstance();
    return client && client->GetServiceResolver()->Has<InventoryBingoService>();
}

// Whether there is an alert in front of everything else, for example about a lost connection.
bool IsAlerted() { return stage::Get<stage::Scene>().Root().Child("UI Blocker of SystemAlertController") != nullptr; }

// Returns a time ten minutes before midnight. With some seeds, a season ends at that midnight, too.
practice::UtcTime ShortlyBeforeMidnight(std::uint64_t seed) {
    using std::chrono::January;
    const std::chrono::sys_days day = seed % 10 == 0 ? January / 12 / 2025 : January / 1 / 2025;
    return day + std::chrono::hours{23} + std::chrono::minutes{50};
}

// Returns a time ten minutes before a race ends: the cup, the pier or the lantern race, depending on the seed.
practice::UtcTime ShortlyBeforeEndOfRace(std::uint64_t seed) {
    using std::chrono::January;
    constexpr std::pair<unsigned, int> DaysAndMinutes[] = {{1, 100}, {8, 70}, {15, 40}};
    const auto& [day, minutes] = DaysAndMinutes[seed / 3 % std::size(DaysAndMinutes)];
    return std::chrono::sys_days{January / day / 2025} + std::chrono::minutes{minutes};
}

bool IsWeekend(std::uint64_t seed) { return seed % 7 == 3; }

practice::UtcTime StartOf(std::uint64_t seed) {
    using std::chrono::January;
    if (IsWeekend(seed)) return std::chrono::sys_days{January / 11 / 2025} + std::chrono::hours{10};
    if (seed % 5 == 0) return ShortlyBeforeMidnight(seed);
    return seed % 3 == 1 ? ShortlyBeforeEndOfRace(seed) : practice::Options().start;
}

int LevelOf(std::uint64_t seed) {
    constexpr int Levels[] = {1, 60, 20};
    return Levels[seed % std::size(Levels)];
}

// Whether a popup keeps the player from doing anything else. The popup at the end of a round is a state of its own, and
// does not count.
bool IsCovered() {
    return !IsIn(StateId::EndGame) && IsClientReady() && Game::GetService<IPopupService>()->IsActiveAnyPopup();
}

// Returns the server's options, which vary from evening to evening.
std::vector<std::string> OptionsFor(std::uint64_t seed) {
    constexpr const char* Occasions[] = {"--inbox-friends", "--newer-room 2", "--race race", "--race cup",
        "--race pier", "--sale night_fair", "--sale parcel_day", "--sale train", "--letters", "--old-parts 12",
        "--points 5000", "--season-level 18", "--refuse-name Guest"};
    const std::string occasion = Occasions[seed / 3 % std::size(Occasions)];
    std::vector<std::string> options{
        "--medals", "--closing-room 7", "--day " + std::to_string(seed % 28 + 1), occasion};
    // Bingo cards can carry the tokens of the race or those of the island, but not both.
    if (!occasion.starts_with("--race")) options.push_back("--island");
    return options;
}

bool IsWithForeignServer(std::uint64_t seed) { return seed % 8 == 5 || std::getenv("PELLAVO_STRANGER"); }

void Prepare(Game& game) {
    if (IsWithForeignServer(game.seed)) game.server.quirks = ForeignServer::Of(game.seed / 8);
    // Other tests keep the popup for the weekend's saga from opening. Let it open here.
    if (IsWeekend(game.seed)) stage::Get<stage::Preferences>().Delete("WeekendRaceTimeStamp");
    const bool isUpright = game.seed % 5 == 2;
    if (isUpright) stage::Get<stage::Surface>().Resize(1080, 2400);
}

bool IsInRoomWhile(RoomSubState state) {
    return IsIn(StateId::Room) && Game::GetFeature<RoomFeature>()->CurrentRoomSubState() == state;
}
bool IsInRound() { return IsInRoomWhile(RoomSubState::Game); }

// Whether a set that the player has completed during a round still has to be celebrated after the round.
bool IsSetWaiting() {
    const auto sets = Game::GetFeature<CollectionFeature>();
    const auto isWhole = [&](const auto* set) { return sets->IsCollectionCompleteStored(set->Id); };
    return IsInRound() && std::ranges::any_of(sets->Collections(), isWhole);
}

// Sets the flag to true, and back to false when this object is destroyed, even if an exception ends the comparison.
class Comparing {
public:
    explicit Comparing(bool& flag) : _flag(flag) { _flag = true; }
    Comparing(const Comparing&) = delete;
    ~Comparing() { _flag = false; }

private:
    bool& _flag;
};

}  // namespace

Activities::Activities(std::initializer_list<Activity> activities) { AddSorted(AllActivities(), activities); }
Comparisons::Comparisons(std::initializer_list<Comparison> comparisons) { AddSorted(AllComparisons(), comparisons); }
const std::vector<Comparison>& Comparisons::All() { return AllComparisons(); }

std::string Amounts::CompareWith(const Amounts& right) const {
    if (!_amounts || !right._amounts) return {};
    std::map<std::string, std::pair<std::int64_t, std::int64_t>> both;
    for (const auto& [name, amount] : *_amounts) both[name].first = amount;
    for (const auto& [name, amount] : *right._amounts) both[name].second = amount;
    std::string differences;
    for (const auto& [name, amounts] : both)
        if (amounts.first != amounts.second)
            differences += (differences.empty() ? "" : ", ") + name + " " + std::to_string(amounts.first) + ", not " +
                           std::to_string(amounts.second);
    return differences;
}

Evening::Evening(std::uint64_t seed, std::filesystem::path players)
    : game(Prepare, "assets",
          {.file = std::move(players),
              .start = StartOf(seed),
              .seed = seed,
              .bots = seed % 4 == 3 ? 5 : 0,
              .level = LevelOf(seed),
              .hasTutorial = seed % 2 == 0,
              .flags = seed % 6 == 0 ? std::set<std::string>{"kube"} : std::set<std::string>(),
              .more = OptionsFor(seed)}),
      _chance(seed),
      _log(stage::OnLogLine().Subscribe([this](const stage::LogLine& line) {
          // Exceptions about missing files are no fault: the test makes files go missing.
          const bool isMissingFile = line.text.find("DebugDelivery") != std::string::npos;
          if (line.type == stage::LogType::Exception && !isMissingFile) Complain("an exception: " + line.text);
      })),
      _trouble(game, seed, [this](const std::string& what) { Note("  trouble: " + what); }),
      _ledger(game.server, [this](const auto& what) { Complain(what); }),
      _reader(game, _ledger, [this](const auto& what) { ComplainOfScreen(what); }) {
    game.server.onTraffic = [this, hear = game.server.onTraffic](const practice::Traffic& traffic) {
        OnTraffic(traffic);
        hear(traffic);
    };
    // In each evening, the player does some things up to four times as often as usual, and others up to four times less
    // often.
    for (std::size_t i = 0; i < AllActivities().size(); ++i)
        _moods.push_back(std::exp2(std::uniform_real_distribution(-2.0, 2.0)(_chance)));
    game.skipsIdleFrames = true;
    // Don't check here whether buttons charge and grant what they show: on a slow network, it isn't clear which button
    // has caused a command. EveningReader checks claims in its own way.
    game.onBrokenPromise = [](const std::string&) {};
    _players = 1;
}

void Evening::OnTraffic(const practice::Traffic& traffic) {
    if (traffic.kind == practice::Traffic::Request || traffic.kind == practice::Traffic::Push)
        EveningReader::NoteSeen(traffic.name);
    if (traffic.kind == practice::Traffic::Request) _lastRequest = traffic.name;
    if (traffic.kind == practice::Traffic::Request && traffic.name == "UserStateGetBefore" && game.seed % 4 < 2 &&
        _rich.insert(traffic.userId).second) {
        // In the tutorial, players have no aces yet.
        const bool isLearning = game.seed % 6 == 0;
        practice::Grant(*game.server.FindPlayer(traffic.userId),
            {{"coins", 300'000}, {"bingoCredits", 500}, {"gems", 2000}, {"aces", isLearning ? 0 : 3},
                {"voucherCents", 1500}, {"globalCollectibles/ships_biscuit", 60}, {"globalCollectibles/fog_bell", 4},
                {"collectibles/101101", 12}, {"minigameTokens/lantern", 450}, {"minigameTokens/luggage_label", 60}});
    }
    _ledger.Record(traffic);
}

void Evening::Note(const std::string& what) {
    char time[16];
    std::snprintf(time, sizeof time, "%7.2f ", game.network->Now());
    _diary += time + what + '\n';
    stage::Log("[Evening] " + what);
}

void Evening::Complain(const std::string& what) {
    constexpr std::size_t LastActivities = 15;
    // Report only the first fault, because it causes the others.
    if (!_complaints.empty()) return;
    _complaints = "evening " + std::to_string(game.seed) + ": " + what + "\n" + LastLines(_diary, LastActivities);
    Note("COMPLAINT: " + what);
}

void Evening::ComplainOfScreen(const std::string& what) {
    if (!_complaints.empty()) return;
    game.TakePicture("evening-" + std::to_string(game.seed));
    Complain(what + ": " + game.ReadScreen());
}

std::string Evening::Play(double minutes) {
    try {
        _trouble.Begin();
        while (game.network->Now() < minutes * 60 && _complaints.empty()) {
            PlayStep();
            if (_trouble.IsGameToClose(Glance)) StartAgain();
        }
        if (_complaints.empty()) Compare();
        if (_complaints.empty()) EnterRound();
    } catch (const std::exception& error) {
        Complain(error.what());
    }
    return _complaints;
}

std::string Evening::PlayAmongKills(int kills) {
    constexpr int KillsForOneOfServer = 4;
    constexpr double Moment = 20, WholeRound = 240;
    _players = 3;
    try {
        for (int kill = 1; kill <= kills && _complaints.empty(); ++kill) {
            if (kill % KillsForOneOfServer == 0) {
                PlayFor(Between(0, 60));
                Note("the server is killed");
                game.network->Restart();
            }
            PlayFor(std::uniform_real_distribution(0.0, Sometimes(0.5) ? Moment : WholeRound)(_chance));
            Kill(Between(0, _players - 1));
        }
        for (int player = 0; player < _players && _complaints.empty(); ++player) {
            Kill(player);
            Compare();
            // After a restart, the server only knows what is in its file.
            game.network->Restart();
            if (_complaints.empty()) Compare();
        }
    } catch (const std::exception& error) {
        Complain(error.what());
    }
    return _complaints;
}

void Evening::PlayFor(double seconds) {
    struct TimeIsUp {};
    game.afterFrame = [this, end = game.network->Now() + seconds] {
        if (game.network->Now() >= end) throw TimeIsUp();
    };
    try {
        while (_complaints.empty()) PlayStep();
    } catch (const TimeIsUp&) {
    }
    game.afterFrame = nullptr;
}

void Evening::Kill(int nextPlayer) {
    Note("the game is killed, and player " + std::to_string(nextPlayer) + " goes on");
    _roomPlayer.reset();
    _isAfterRound = _wasInRoom = false;
    game.Kill(nextPlayer);
    _trouble.OnNewStart();
    _reader.OnNewStart();
}

void Evening::StartAgain(const std::string& link) {
    // Compare before the restart: the restarted game loads all data again, which would hide a difference.
    if (Sometimes(0.5)) Compare();
    Restart(link);
}

void Evening::Restart(const std::string& link) {
    Note("closes the game and starts it again" + (link.empty() ? link : " by " + link));
    _roomPlayer.reset();
    _isAfterRound = _wasInRoom = false;
    game.StartAgain(link);
    _trouble.OnNewStart();
    _reader.OnNewStart();
}

void Evening::PlayStep() {
    game.Pass(Glance);
    if (!IsClientReady()) return;
    PlayRound();
    DoSomething(Glance);
    if (!IsClientReady()) return;
    // Compare after the player has been in a room, too: they may have bought something there without playing a round.
    _isAfterRound |= IsIn(StateId::EndGame);
    _wasInRoom |= IsIn(StateId::Room);
    const bool isOnTheWay = !IsIn(StateId::Lobby) && !(IsIn(StateId::Room) && _isAfterRound);
    if (isOnTheWay || !(_isAfterRound || _wasInRoom)) return;
    _isAfterRound = _wasInRoom = false;
    Compare();
}

void Evening::DoSomething(double seconds) {
    // The last press in the round may have restarted the game.
    if (!IsClientReady()) return;
    constexpr double GlancesAMinute = 60;
    const bool isCovered = IsCovered();
    if (isCovered && Sometimes(GlancesAMinute * seconds / 60)) return PressAnything();
    if (const Activity* const wish = isCovered ? nullptr : std::exchange(_wish, nullptr); wish && IsIn(wish->Where))
        return Do(*wish);
    // The player prefers things that they have not done yet.
    constexpr double Curiosity = 4;
    const std::size_t count = AllActivities().size(), first = _chance() % count;
    for (std::size_t i = first; i < first + count; ++i) {
        const Activity& activity = AllActivities()[i % count];
        const double often = _moods[i % count] * activity.TimesAMinute * (_done.contains(&activity) ? 1 : Curiosity);
        if (IsIn(activity.Where) && Sometimes(std::min(often * seconds / 60, 1.0))) return Do(activity);
    }
    // An alert or the popup at the end of a round may be waiting for an answer. If so, press something after about
    // three seconds.
    constexpr double AnswersAMinute = 20;
    const bool isAsked = _isInWay || IsAlerted() || Game::GetService<IPopupService>()->IsActiveAnyPopup();
    if (isAsked && Sometimes(AnswersAMinute * seconds / 60)) PressAnything();
}

void Evening::Do(const Activity& activity) {
    Note(activity.Name);
    _begun = &activity;
    activity.Do(*this);
    _begun = nullptr;
    if (_wish != &activity) _done.insert(&activity);
}

void Evening::PlayRound() {
    if (!IsInRound()) return _roomPlayer.reset();
    if (!_roomPlayer) {
        _roomPlayer.emplace(game, static_cast<std::uint32_t>(_chance()));
        _playedBall = -1;
    }
    // Look at the cards only once for each ball, because this takes longer than everything else.
    const auto balls = Game::GetFeature<BallsLineFeature>()->Data();
    const int ball = balls ? balls->CurrentBallIndex : -1;
    if (ball == _playedBall || !_roomPlayer->PlayOn()) return;
    _playedBall = ball;
    const std::string faults = _roomPlayer->TakeFaults();
    // Complain only if the screen is wrong for several balls in a row: its files may arrive late.
    constexpr int BallsUntilFilesAreThere = 5;
    _faultyBalls = faults.empty() ? 0 : _faultyBalls + 1;
    if (_faultyBalls > BallsUntilFilesAreThere) ComplainOfScreen(faults);
}

bool Evening::Press(const std::string& name) {
    // The first button of an activity is either there or not, so don't wait long for it. If a popup covers it, try the
    // activity again later.
    const Activity* const begun = std::exchange(_begun, nullptr);
    const double patience = begun ? PatienceAtFirst : PatienceWithButtons;
    for (const double end = game.network->Now() + patience; game.network->Now() < end; game.Pass(Glance)) {
        if (Tap([&] { return game.TryPress(name); })) {
            _isInWay = false;
            return true;
        }
        if (begun && IsCovered()) {
            _wish = begun;
            break;
        }
        // A guide may be explaining something.
        game.TryPress("GoOn");
    }
    _isInWay = true;
    _begun = begun;
    return false;
}

// Sometimes a second finger touches something else in the same frame, or the same finger taps again a tenth of a second
// later.
bool Evening::Tap(const std::function<bool()>& tap) {
    constexpr double TwoFingers = 0.03, Twice = 0.1;
    constexpr int SecondFinger = 3;
    auto& input = stage::Get<stage::Input>();
    const auto others = Sometimes(TwoFingers) ? FindUsable() : std::vector<const stage::Object*>();
    const stage::Object* const other = others.empty() ? nullptr : others[_chance() % others.size()];
    const stage::Vector2 place = other ? EveningReader::MiddleOf(*other) : stage::Vector2{};
    if (other) Note("  and " + other->Name());
    if (other) input.FeedTouch(SecondFinger, stage::TouchPhase::Began, place);
    const bool isTapped = tap();
    if (other) input.FeedTouch(SecondFinger, stage::TouchPhase::Ended, place);
    if (!isTapped || !Sometimes(Twice)) return isTapped;
    Note("  twice");
    game.Pass(0.07);
    input.FeedTouch(1, stage::TouchPhase::Began, _reader.LastTouch());
    game.Pass(0.03);
    input.FeedTouch(1, stage::TouchPhase::Ended, _reader.LastTouch());
    game.Pass(0.03);
    return true;
}

std::vector<const stage::Object*> Evening::FindUsable() const {
    std::vector<const stage::Object*> usable;
    stage::Get<stage::Scene>().Root().ForEach([&](stage::Object& object) {
        const auto* const part = object.IsActiveInHierarchy() ? object.Find<stage::Selectable>() : nullptr;
        if (part && part->CanBeUsed() && game.CanPress(object)) usable.push_back(&object);
    });
    return usable;
}

void Evening::PressAnything() {
    std::vector<const stage::Object*> buttons = FindUsable(), inPopups;
    std::ranges::copy_if(buttons, std::back_inserter(inPopups),
        [](const auto* button) { return button->template FindInParents<PopupViewBase>() != nullptr; });
    // If there is a popup, usually press one of its buttons. Now and then press any button: the bars of the lobby may
    // be visible above the popup.
    if (!inPopups.empty() && Sometimes(0.8)) buttons = inPopups;
    _isInWay = false;
    // A press outside an open menu closes it.
    if (inPopups.empty() && Sometimes(0.3)) return PressBeside();
    if (buttons.empty()) return Note("finds nothing to press");
    const auto any = [&] { return buttons[_chance() % buttons.size()]; };
    const stage::Object *chosen = any(), *const other = any();
    if (_pressed[other->Name()] < _pressed[chosen->Name()]) chosen = other;
    // If there are many buttons, or if the player knows the chosen one well, they may go back instead.
    constexpr std::size_t Many = 4;
    constexpr int Enough = 3;
    if (!inPopups.empty() && (inPopups.size() > Many || _pressed[chosen->Name()] >= Enough) && Sometimes(0.3))
        return GoBack();
    Note("presses " + chosen->Name());
    ++_pressed[chosen->Name()];
    const bool isWriting = chosen->Find<stage::InputField>() != nullptr;
    Tap([&] { return game.TryPress(*chosen); });
    if (!isWriting) return;
    constexpr const char* Texts[] = {"Ada", "ada@example.org", "Good luck, all", "<b>\\ {0}", "7"};
    stage::Get<stage::Input>().FeedText(OneOf(Texts));
    game.Pass(0.1);
}

void Evening::PressBeside() {
    Note("presses outside everything");
    constexpr int Finger = 1;
    const stage::Vector2 edge{2, static_cast<float>(stage::Get<stage::Surface>().Height()) / 2};
    stage::Get<stage::Input>().FeedTouch(Finger, stage::TouchPhase::Began, edge);
    game.Pass(Glance);
    stage::Get<stage::Input>().FeedTouch(Finger, stage::TouchPhase::Ended, edge);
}

void Evening::GoBack() {
    Note("goes back");
    stage::Get<stage::Input>().FeedKey(stage::Key::Escape, true);
    game.Pass(Glance);
    stage::Get<stage::Input>().FeedKey(stage::Key::Escape, false);
}

bool Evening::WaitUntilIdle() {
    const double start = game.network->Now();
    double lastStir = start;
    while (game.network->Now() < start + LongestWaitUntilIdle) {
        game.Pass(Glance);
        if (!IsClientReady()) continue;
        const bool isCalm = (IsIn(StateId::Lobby) || IsIn(StateId::Room)) && !IsAlerted() &&
                            !Game::GetService<IPopupService>()->IsActiveAnyPopup() && !IsParcelWaiting() &&
                            !AreChestsWaiting() && !Game::GetFeature<TooltipFeature>()->IsTooltipPlaying() &&
                            !IsMinigameWaiting() && !IsSetWaiting() &&
                            Game::GetService<ISocketService>()->ConnectionStatus() == SocketConnectionStatus::Connected;
        if (!isCalm) {
            // Go on with the round: a guide may be waiting until the player daubs a square.
            PlayRound();
            DoSomething(Glance);
            // After half of the longest waiting time, go back more often. Otherwise, one popup or one stop of a saga
            // might lead to the next forever. In a saga, press "Back", because the back key doesn't leave it.
            if (game.network->Now() > start + LongestWaitUntilIdle / 2 && Sometimes(0.3))
                IsIn(StateId::Saga) && game.TryPress("Back") ? void() : GoBack();
            lastStir = game.network->Now();
        } else if (!_trouble.IsAnythingInTransit() &&
                   game.network->Now() >
                       std::max({lastStir, start + UntilSentAgain, _trouble.LastAnswer() + UntilSentAgain}) +
                           LongestFlight) {
            // By now, all rewards have reached their counters.
            return true;
        }
    }
    return false;
}

void Evening::Compare() {
    // The player goes on playing while a comparison waits for the network, and may start a second one. Ignore the
    // second one.
    if (_isComparing) return;
    const Comparing comparing(_isComparing);
    Note("compares the game with the server");
    const bool isTroubled = _trouble.IsOn();
    _trouble.End();
    CompareWithServer();
    if (_trouble.IsAnythingMissed() && _complaints.empty()) {
        Restart();
        CompareWithServer();
    }
    if (isTroubled) _trouble.Begin();
}

void Evening::CompareWithServer() {
    if (!WaitUntilIdle()) return ComplainOfScreen("the game never becomes idle");
    for (const Comparison& comparison : AllComparisons()) {
        if (_trouble.MayHaveMissed(comparison.Pushes)) continue;
        const std::string differences = comparison.Here().CompareWith(comparison.OnServer(game.OnServer()));
        if (!differences.empty()) Complain(std::string(comparison.Name) + " differ from the server's: " + differences);
    }
    if (!_complaints.empty()) return;
    if (IsIn(StateId::Lobby)) CheckLobbyButtons();
    else CheckWheel();
}

void Evening::CheckLobbyButtons() {
    // Each account has its own list of lobby buttons, because another account may not have these buttons yet.
    std::set<std::string>& habits = _habits[Game::GetFeature<LoginFeature>()->UserId()];
    std::set<std::string> missing;
    const bool isLearning = Game::GetFeature<TutorialFeature>()->IsTutorialUILock();
    for (const auto& [name, view, isForAll] : WaysFromLobby) {
        const std::string button(name);
        // Players without a daily wheel only see this button when there are coins to claim.
        if (button == "DailyRewards" && Game::GetFeature<DailyClaimFeature>()->DailyWheel().Spins.empty()) continue;
        const bool isThere = IsThere(button);
        if (isThere || (isForAll && !isLearning)) habits.insert(button);
        if (!isThere && habits.contains(button)) missing.insert(button);
    }
    const std::set<std::string>& choice = missing.empty() ? habits : missing;
    if (choice.empty()) return;
    const std::string button = *std::next(choice.begin(), Between(0, static_cast<int>(choice.size()) - 1));
    if (PressUntilItWorks(button, [&] { return HasOpened(button); })) GoBack();
}

void Evening::CheckWheel() {
    // The tab of the wheel is disabled during the tutorial.
    if (Game::GetFeature<TutorialFeature>()->IsTutorialUILock()) return;
    const auto spins = [&] { return _lastRequest == "WheelSpin" || IsCovered(); };
    const bool isOpen = IsInRoomWhile(RoomSubState::PurchaseCards) &&
                        PressUntilItWorks("WheelTab", [this] { return game.Shows("Spin"); });
    // The button is disabled if the player doesn't have enough credits.
    if (isOpen && IsThere("Spin")) PressUntilItWorks("Spin", spins);
}

bool Evening::PressUntilItWorks(const std::string& button, const std::function<bool()>& works) {
    // The game requests lost data again after a minute.
    constexpr double Longest = 80, UntilItWorks = 5;
    Note("keeps trying " + button);
    const auto place = Game::GetService<ClientFSM>()->CurrentState();
    for (const double end = game.network->Now() + Longest; game.network->Now() < end; game.Pass(Glance)) {
        // Give up if a restart, an alert, another screen or a round has interrupted the player.
        if (!IsClientReady() || IsAlerted() || Game::GetService<ClientFSM>()->CurrentState() != place || IsInRound())
            return false;
        if (IsCovered()) Sometimes(0.5) ? GoBack() : PressAnything();
        // A guide may be explaining something, or an input field may be active.
        else if (!game.TryPress(button)) game.TryPress("GoOn") || game.TryPress("Close") ? void() : PressBeside();
        else
            for (const double late = game.network->Now() + UntilItWorks; game.network->Now() < late; game.Pass(Glance))
                if (works()) return true;
    }
    ComplainOfScreen(button + (IsThere(button) ? " does nothing" : " has disappeared"));
    return false;
}

void Evening::EnterRound() {
    Note("wants to play a last round");
    _trouble.End();
    // Go to a room and buy cards. Do hardly anything else.
    for (std::size_t i = 0; i < AllActivities().size(); ++i) {
        const std::string_view name = AllActivities()[i].Name;
        if (name == "goes to a room" || name == "buys cards") _moods[i] = 10;
        else if (AllActivities()[i].Where == StateId::Lobby || name == "has played enough") _moods[i] = 0.1;
    }
    for (const double end = game.network->Now() + LongestWayIntoRound; game.network->Now() < end; PlayStep()) {
        if (!IsClientReady()) continue;
        if (IsInRound()) return;
        // Each popup may lead to another one, so go back now and then.
        if (Game::GetService<IPopupService>()->IsActiveAnyPopup() && Sometimes(0.05)) GoBack();
    }
    ComplainOfScreen("the player can't get into a round");
}

}  // namespace Engine
