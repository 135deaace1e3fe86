// Plays the game in a window, with a practice server beside it. No frame may take more than 16 ms, or 33 ms for the
// very first one. At rest, the game may use at most 10 % of a core. A returning player must reach the lobby within 1 s,
// and until then the game may use at most 2.5 times as much memory as a bare window.
//
// Needs a display, and no other practice server on this machine:
//
//     xvfb-run build/release/bin/game_bench --benchmark_filter=Window      // all parts
//     xvfb-run build/release/bin/game_bench --benchmark_filter=Window/Round
//
// On a busy machine, look only at the figures named "busy": they leave out the time when other programs used the core.
// Those named "own" also leave out the work that a graphics card would do. For each slow frame, prints its start and
// end for `perf script --time`. Record with `perf record -k CLOCK_MONOTONIC`.
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <cstdio>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <map>
#include <stdexcept>
#include <thread>

#include <SDL.h>
#include <benchmark/benchmark.h>
#include <malloc.h>

#include "bench/game/software_driver.h"
#include "framework/ui/popups/popup_service.h"
#include "game/chests/chest_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/pending_reward.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/round/room_feature.h"
#include "practice/wallet.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/core/loop.h"
#include "stage/system/files.h"
#include "stage/wire/listener.h"
#include "tests/game/game.h"
#include "tests/game/real_time.h"
#include "tests/game/room_player.h"

namespace Engine {
namespace {

using Clock = std::chrono::steady_clock;

double SecondsOf(clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

// Returns how many memory pages the main thread has touched for the first time. Many new pages can explain a slow
// frame, especially on a virtual machine.
long TouchedPages() {
    rusage usage{};
    ::getrusage(RUSAGE_THREAD, &usage);
    return usage.ru_minflt;
}

double SecondsSince(Clock::time_point start) { return std::chrono::duration<double>(Clock::now() - start).count(); }

// A program that runs in a process of its own. It is ended when the benchmark ends.
class Program {
public:
    explicit Program(const std::function<void()>& run) : _id(::fork()) {
        if (_id != 0) return;
        ::prctl(PR_SET_PDEATHSIG, SIGKILL);
        run();
        ::_exit(1);
    }
    // Runs a program from the benchmark's own folder. Its log is written into the file `words`.
    explicit Program(const std::filesystem::path& name, const std::filesystem::path& words = "/dev/null",
        const char* option = nullptr)
        : Program([&] {
              const auto path = std::filesystem::read_symlink("/proc/self/exe").replace_filename(name);
              if (std::freopen(words.c_str(), "w", stderr)) ::execl(path.c_str(), path.c_str(), option, nullptr);
          }) {}
    ~Program() { End(); }
    Program(const Program&) = delete;

    // Returns the processor time that all threads of the program have used, in seconds.
    double BusySeconds() const {
        clockid_t clock{};
        return ::clock_getcpuclockid(_id, &clock) == 0 ? SecondsOf(clock) : 0;
    }
    // Returns the most memory that the program has used so far, in megabytes.
    double Memory() const {
        const std::string status = stage::ReadFile("/proc/" + std::to_string(_id) + "/status").value_or("");
        const std::size_t place = status.find("VmHWM:");
        return place == std::string::npos ? 0 : std::atof(&status[place + 6]) / 1024;
    }
    // Waits until the program has ended. Returns the most memory that it has used, in megabytes.
    double MemoryOfAll() {
        double memory = 0;
        for (; _id != 0 && ::waitpid(_id, nullptr, WNOHANG) == 0; ::usleep(1000))
            if (const double now = Memory(); now > 0) memory = now;
        _id = 0;
        return memory;
    }
    void Wait() { ::waitpid(std::exchange(_id, 0), nullptr, 0); }
    void End() {
        if (_id == 0) return;
        ::kill(_id, SIGTERM);
        ::waitpid(std::exchange(_id, 0), nullptr, 0);
    }

private:
    pid_t _id = 0;
};

practice::Options AsInTests() {
    return {.start = std::chrono::floor<std::chrono::milliseconds>(std::chrono::system_clock::now()),
        .seed = 1,
        .more = {"--day 0"}};
}

// Returns options for a server on which every feature is open and has something to show.
practice::Options WithEverything() {
    practice::Options options = AsInTests();
    options.level = 60;
    options.more.insert(options.more.end(), {"--season-level 8", "--island", "--race cup"});
    return options;
}

void Serve(practice::Options options, double haste) {
    constexpr int Port = 7529;
    practice::Server server(std::move(options));
    stage::wire::Listener listener(Port);
    server.SetAddress("http://127.0.0.1:" + std::to_string(Port));
    for (const auto start = Clock::now();; std::this_thread::sleep_for(std::chrono::milliseconds(2))) {
        server.Poll(SecondsSince(start) * haste);
        listener.Poll(server);
    }
}

using Figures = std::map<std::string, double>;

// A game loop that runs at the usual rate and remembers its slowest frame.
class PacedFrames {
public:
    void Run(double seconds) {
        const auto start = Clock::now();
        auto& loop = stage::Get<stage::Loop>();
        do {
            const auto begin = Clock::now();
            // Do what Loop::Run does while the game is hidden.
            if (loop.IsHidden()) {
                loop.At(stage::Phase::Input).Raise();
                std::this_thread::sleep_for(std::chrono::milliseconds(50));
                _last = Clock::now();
                continue;
            }
            const double busyBefore = SecondsOf(CLOCK_THREAD_CPUTIME_ID), driverBefore = SecondsOfSoftwareDriver();
            const long pagesBefore = TouchedPages();
            loop.Step(std::min(std::chrono::duration<double>(begin - _last).count(), 0.1));
            _last = begin;
            const double busy = SecondsOf(CLOCK_THREAD_CPUTIME_ID) - busyBefore;
            const double own = busy - (SecondsOfSoftwareDriver() - driverBefore);
            if (busy > LongestFrame) {
                const double end = SecondsOf(CLOCK_MONOTONIC);
                std::fprintf(stderr, "%.0f ms, own %.0f, with %ld new pages: %.6f,%.6f\n", busy * 1000, own * 1000,
                    TouchedPages() - pagesBefore, end - SecondsSince(begin), end);
            }
            _slowest = std::max(_slowest, SecondsSince(begin));
            _busiest = std::max(_busiest, busy);
            _longestOwn = std::max(_longestOwn, own);
            std::this_thread::sleep_until(begin + std::chrono::microseconds(16'667));
        } while (SecondsSince(start) < seconds);
    }
    // Writes the times of the slowest frames into `figures`, and resets them.
    void Note(Figures& figures, const std::string& part) {
        figures[part + ", ms"] = std::exchange(_slowest, 0) * 1000;
        figures[part + ", busy ms"] = std::exchange(_busiest, 0) * 1000;
        figures[part + ", own ms"] = std::exchange(_longestOwn, 0) * 1000;
    }
    void Forget() { _slowest = _busiest = _longestOwn = 0; }

private:
    static constexpr double LongestFrame = 0.016;

    Clock::time_point _last = Clock::now();
    double _slowest = 0, _busiest = 0, _longestOwn = 0;
};

void PlayRound(Game& game) {
    const auto room = Game::GetFeature<RoomFeature>();
    const auto isPlaying = [&] { return IsIn(StateId::Room) && room->CurrentRoomSubState() == RoomSubState::Game; };
    while (isPlaying()) {
        const RoomPlayer::Screen screen = RoomPlayer::Look();
        for (const auto& [place, square] : screen.Squares)
            if (!square.IsCovered && square.Number == std::to_string(screen.NewestBall)) game.TryPress(*square.Object);
        for (const auto& [card, sign] : screen.BingoButtons)
            if (sign.CanBePressed) game.TryPress(*sign.Object);
        game.Pass(0.5);
    }
}

void OpenChest(Game& game) {
    const pellavo::Items loot =
        practice::MakeItems({{"coins", 12'000}, {"bingoCredits", 40}, {"gems", 6}, {"aces", 1}, {"powerups/2", 3}});
    bool isOver = false;
    Game::GetFeature<ChestFeature>()->ShowPopup(
        "chest4", Game::GetService<InventoryBingoService>()->Grant(loot), [&] { isOver = true; });
    while (!isOver) {
        game.Pass(0.5);
        if (game.Shows("TapText")) game.TryPress("Tap");
    }
    game.Pass(1);
}

// Returns how much processor time all threads of the game use, in percent of a core.
double BusyShare(PacedFrames& frames, double seconds) {
    const auto start = Clock::now();
    const double busy = SecondsOf(CLOCK_PROCESS_CPUTIME_ID);
    frames.Run(seconds);
    return (SecondsOf(CLOCK_PROCESS_CPUTIME_ID) - busy) / SecondsSince(start) * 100;
}

void TellWindow(std::uint8_t event) {
    SDL_Event message{};
    message.window = {.type = SDL_WINDOWEVENT, .windowID = 1, .event = event};
    SDL_PushEvent(&message);
}

// A new data folder for all programs that this benchmark starts.
class Device {
public:
    Device() {
        std::filesystem::create_directories(_folder);
        setenv("XDG_DATA_HOME", _folder.c_str(), 1);
    }
    ~Device() { std::filesystem::remove_all(_folder); }
    const std::filesystem::path& Folder() const { return _folder; }

private:
    const std::filesystem::path _folder =
        std::filesystem::temp_directory_path() / ("pellavo-window-" + std::to_string(getpid()));
};

void Start(PacedFrames& frames, Figures& figures) {
    Game game({}, "assets", AsInTests());
    frames.Note(figures, "1 first picture");
    game.Pass(3);
    frames.Note(figures, "2 sign-in");
    game.EnterLobby(4);
    frames.Note(figures, "3 to the lobby");
}

void Lobby(PacedFrames& frames, Figures& figures) {
    Game game({}, "assets", AsInTests());
    game.EnterLobby(4);
    frames.Forget();
    for (const char* const arrow : {"RightArrow", "RightArrow", "LeftArrow", "LeftArrow"}) {
        game.Press(arrow);
        game.Pass(0.6);
    }
    frames.Note(figures, "4 cards");
    for (const int continent : {2, 3, 4, 5, 1}) {
        Game::GetFeature<LobbyRoomFeature>()->SetContinentActionButton(continent);
        game.Pass(2);
    }
    frames.Note(figures, "5 continents");
    OpenChest(game);
    frames.Note(figures, "6 chest");
}

void Popups(PacedFrames& frames, Figures& figures) {
    Game game({}, "assets", AsInTests());
    game.EnterLobby(4);
    const auto popups = Game::GetService<IPopupService>();
    const auto close = [&] {
        while (popups->IsActiveAnyPopup() || popups->IsLoadingAnyPopup()) {
            popups->CloseAllPopups(PopupCloseCommand::Close);
            game.Pass(1);
        }
    };
    for (const char* const door :
        {"Albums", "MyCar", "SeasonPass", "Shop", "Board", "Friends", "Inbox", "Race", "Island"}) {
        close();
        frames.Forget();
        game.Press(door);
        game.Pass(2.5);
        frames.Note(figures, std::string("g ") + door);
    }
}

void Rest(PacedFrames& frames, Figures& figures) {
    Game game({}, "assets", AsInTests());
    // Wait until the sign-in screen has stopped glowing.
    game.Pass(20);
    figures["a sign-in at rest, %"] = BusyShare(frames, 5);
    game.EnterLobby();
    // Wait until the lobby's tiles have stopped hopping.
    game.Pass(40);
    figures["b lobby at rest, %"] = BusyShare(frames, 10);
    TellWindow(SDL_WINDOWEVENT_FOCUS_LOST);
    game.Pass(2);
    figures["c in the background, %"] = BusyShare(frames, 5);
    TellWindow(SDL_WINDOWEVENT_HIDDEN);
    game.Pass(1);
    figures["d hidden, %"] = BusyShare(frames, 5);
}

void Round(PacedFrames& frames, Figures& figures) {
    Game game({}, "assets", AsInTests());
    game.EnterLobby(4);
    frames.Forget();
    game.Press("Play");
    RoomPlayer(game, 1).Buy(4);
    frames.Note(figures, "7 to the cards");
    game.WaitUntil(
        [] { return Game::GetFeature<RoomFeature>()->CurrentRoomSubState() == RoomSubState::Game; }, "a round");
    game.Pass(1);
    frames.Note(figures, "8 round begins");
    PlayRound(game);
    frames.Note(figures, "9 round");
    game.Pass(2);
    frames.Note(figures, "10 ride begins");
    RoomPlayer(game, 1).ClaimRewards();
    frames.Note(figures, "11 ride");
}

void KnownPlayer(PacedFrames&, Figures& figures) {
    Game({}, "assets", AsInTests()).EnterLobby();
    const std::filesystem::path words = std::filesystem::path(std::getenv("XDG_DATA_HOME")) / "words";
    const auto start = Clock::now();
    // Only with this option does the game log when it reaches the lobby.
    Program game("pellavo", words, "--developer");
    while (stage::ReadFile(words).value_or("").find("Lobby initialized") == std::string::npos) {
        if (SecondsSince(start) > 60) throw std::runtime_error("a known player does not reach the lobby");
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    figures["e known player, ms"] = SecondsSince(start) * 1000;
    figures["e known player, busy ms"] = game.BusySeconds() * 1000;
    std::this_thread::sleep_for(std::chrono::seconds(2));
    const double most = game.Memory(), bare = Program("bare_window").MemoryOfAll();
    figures["f most memory, MB"] = most;
    figures["f bare window, MB"] = bare;
    figures["f times the memory"] = most / bare;
}

// Runs `play` in a new process, so that the game starts as it does for a player.
void Window(benchmark::State& state, void (*play)(PacedFrames&, Figures&), practice::Options (*options)() = AsInTests,
    double haste = 1) {
    const Device device;
    const std::filesystem::path notes = device.Folder() / "figures";
    for (auto _ : state) {
        const Program server([&] { Serve(options(), haste); });
        Program([&] {
            // Use the settings of game/main.cpp.
            mallopt(M_MMAP_THRESHOLD, 256 * 1024);
            mallopt(M_TRIM_THRESHOLD, 4 * 1024 * 1024);
            PacedFrames frames;
            RealTime::Run = [&](double seconds) { frames.Run(seconds); };
            Figures figures;
            play(frames, figures);
            std::ofstream file(notes);
            for (const auto& [name, value] : figures) file << value << ' ' << name << '\n';
        }).Wait();
    }
    std::ifstream file(notes);
    std::string name;
    for (double value = 0; file >> value && std::getline(file >> std::ws, name);) state.counters[name] = value;
    if (state.counters.empty()) state.SkipWithError("the game has written no figures");
}
BENCHMARK_CAPTURE(Window, Start, Start)->Unit(benchmark::kSecond)->Iterations(1);
BENCHMARK_CAPTURE(Window, Lobby, Lobby)->Unit(benchmark::kSecond)->Iterations(1);
BENCHMARK_CAPTURE(Window, FullStart, Start, WithEverything)->Unit(benchmark::kSecond)->Iterations(1);
BENCHMARK_CAPTURE(Window, FullLobby, Lobby, WithEverything)->Unit(benchmark::kSecond)->Iterations(1);
BENCHMARK_CAPTURE(Window, Popups, Popups, WithEverything)->Unit(benchmark::kSecond)->Iterations(1);
BENCHMARK_CAPTURE(Window, Rest, Rest)->Unit(benchmark::kSecond)->Iterations(1);
// The server runs three times as fast as usual, and calls a ball every second.
BENCHMARK_CAPTURE(Window, Round, Round, AsInTests, 3)->Unit(benchmark::kSecond)->Iterations(1);
BENCHMARK_CAPTURE(Window, KnownPlayer, KnownPlayer)->Unit(benchmark::kSecond)->Iterations(1);

}  // namespace
}  // namespace Engine
