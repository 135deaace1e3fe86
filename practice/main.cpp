// The practice server as a program. ./play starts it before the game.
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <string>
#include <string_view>
#include <thread>

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include "practice/catalogue.h"
#include "practice/clock.h"
#include "practice/features/maintenance.h"
#include "practice/option.h"
#include "practice/server.h"
#include "stage/core/log.h"
#include "stage/system/boot_time.h"
#include "stage/system/files.h"
#include "stage/system/numbers.h"
#include "stage/wire/listener.h"

namespace {

constexpr std::string_view Help = R"(practice_server [options]
  --port N         listens on this port, only for this machine; 7529 by default, and 0 for any free port
  --players FILE   saves players in FILE.sqlite
  --assets FOLDER  offers newer assets from this folder, which build/dev/bin/pack_assets has written
  --follow FILE    ends when no program holds a lock on this file any more; ./play uses this
  --level N        lifts players below level N to it when they sign in
  --clock DATE     sets the server's clock, in UTC: 2027-01-10T23:50 is ten minutes before a season ends
  --flag NAME      switches an experiment on, such as lobby_bottom_bar_v2; can be given several times
  --system         treats all players as staff, who can see which players are bots
  --trust          lets players sign in with an account's number alone, for development
  --update         asks players who sign in to update the game
  --traffic        prints a line about each message to and from games
)";
constexpr std::string_view HelpOnSignals = R"(
kill -HUP restarts the server as soon as players have finished their rounds. They return to where they were.
kill -USR1 announces maintenance. It begins after two minutes, and takes one minute.
)";

struct Arguments {
    int port = 7529;
    bool showsTraffic = false;
    // The open file on which running games hold a lock, see --follow. -1 if there is none.
    int players = -1;
    std::filesystem::path assets;
    practice::Options server{.bots = 8, .hasTutorial = true};
};

std::filesystem::path PlayersFile() {
    const char* const data = std::getenv("XDG_DATA_HOME");
    const char* const home = std::getenv("HOME");
    const std::filesystem::path folder =
        data && *data == '/' ? std::filesystem::path(data) : std::filesystem::path(home ? home : ".") / ".local/share";
    return folder / "pellavo/practice-players";
}

bool ReadNumber(std::string_view text, int& number) {
    const auto read = stage::ReadNumber(text);
    if (read) number = *read;
    return read && number >= 0;
}

bool ReadClock(std::string_view text, practice::UtcTime& time) {
    std::tm date{};
    const char* const end = ::strptime(text.data(), "%Y-%m-%dT%H:%M", &date);
    if (!end || *end) return false;
    time = practice::UtcTime(std::chrono::seconds(::timegm(&date)));
    return true;
}

// Returns the first option that is unknown, or has no valid value. Null if all of them are valid.
const char* Read(int count, char** texts, Arguments& arguments) {
    for (int i = 1; i < count; ++i) {
        const std::string_view name = texts[i];
        const std::string_view value = i + 1 < count ? texts[i + 1] : "";
        if (name == "--port") {
            if (!ReadNumber(value, arguments.port) || arguments.port > 65535) return texts[i];
            ++i;
        } else if (name == "--players" && !value.empty()) {
            arguments.server.formerFile = value;
            ++i;
        } else if (name == "--assets" && std::filesystem::is_directory(value)) {
            arguments.assets = value;
            ++i;
        } else if (name == "--level" && ReadNumber(value, arguments.server.level)) {
            ++i;
        } else if (name == "--clock" && ReadClock(value, arguments.server.start)) {
            ++i;
        } else if (name == "--flag" && !value.empty()) {
            arguments.server.flags.emplace(value);
            ++i;
        } else if (name == "--follow" && !value.empty()) {
            arguments.players = ::open(value.data(), O_RDONLY | O_CLOEXEC);
            if (arguments.players < 0) return texts[i];
            ++i;
        } else if (name == "--system") {
            arguments.server.isSystem = true;
        } else if (name == "--trust") {
            arguments.server.trustsUserId = true;
        } else if (name == "--update") {
            arguments.server.demandsUpdate = true;
        } else if (name == "--traffic") {
            arguments.showsTraffic = true;
        } else if (const auto* const option = practice::Option::Find(name)) {
            if (option->TakesValue() && value.empty()) return texts[i];
            arguments.server.more.push_back(std::string(name));
            if (option->TakesValue()) arguments.server.more.back() += " " + std::string(value), ++i;
        } else {
            return texts[i];
        }
    }
    return nullptr;
}

std::map<std::string, std::string> ReadFolder(const std::filesystem::path& folder) {
    std::map<std::string, std::string> files;
    for (const auto& entry : std::filesystem::directory_iterator(folder))
        if (entry.is_regular_file())
            files.emplace(entry.path().filename().string(), stage::ReadFile(entry.path()).value_or(""));
    return files;
}

volatile std::sig_atomic_t isInterrupted = 0, isToRestart = 0, wantsMaintenance = 0;

void ListenToSignals() {
    std::signal(SIGHUP, [](int) { isToRestart = 1; });
    std::signal(SIGINT, [](int) { isInterrupted = 1; });
    std::signal(SIGTERM, [](int) { isInterrupted = 1; });
    std::signal(SIGUSR1, [](int) { wantsMaintenance = 1; });
}

// Runs the server until it is interrupted, or until no game holds a lock on the file `players` any more.
void Serve(practice::Server& server, stage::wire::Listener& listener, int players) {
    // Catch up in steps of this many seconds after the machine has been asleep, so that absent players time out as
    // usual.
    constexpr double Step = 10;
    const double start = stage::SecondsSinceBoot();
    while (!isInterrupted) {
        if (isToRestart) isToRestart = 0, server.AnnounceRestart();
        listener.Poll(server);
        const double now = stage::SecondsSinceBoot() - start;
        while (server.Now() + Step < now) server.Poll(server.Now() + Step);
        server.Poll(now);
        if (wantsMaintenance) wantsMaintenance = 0, server.Part<practice::Maintenance>().Announce();
        // Poll again, to send immediately what the server has just written.
        listener.Poll(server);
        if (players >= 0 && ::flock(players, LOCK_EX | LOCK_NB) == 0) break;
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
}

}  // namespace

int main(int count, char** texts) try {
    using namespace std::chrono;
    Arguments arguments;
    arguments.server.formerFile = PlayersFile();
    arguments.server.start = std::max<practice::UtcTime>(floor<milliseconds>(system_clock::now()), practice::LostClock);
    // Assume that the players are in this machine's time zone.
    const std::time_t now = system_clock::to_time_t(arguments.server.start);
    if (std::tm local{}; ::localtime_r(&now, &local)) arguments.server.zone = minutes(local.tm_gmtoff / 60);
    const std::string_view first = count > 1 ? texts[1] : "";
    const bool wantsHelp = first == "--help" || first == "-h";
    const char* const invalid = wantsHelp ? nullptr : Read(count, texts, arguments);
    if (invalid) std::fprintf(stderr, "practice_server: %s is unknown, or has no valid value\n\n", invalid);
    if (wantsHelp || invalid) {
        const std::string help = std::string(Help) + practice::Option::Help() + std::string(HelpOnSignals);
        std::fputs(help.c_str(), wantsHelp ? stdout : stderr);
        return wantsHelp ? 0 : 2;
    }
    arguments.server.file = arguments.server.formerFile.string() + ".sqlite";
    // Detach from the terminal. Otherwise, closing the terminal or pressing Ctrl+C would end the server while another
    // game still needs it.
    if (arguments.players >= 0) ::setsid(), std::signal(SIGPIPE, SIG_IGN);
    ListenToSignals();

    try {
        practice::Catalogue();
    } catch (const std::exception& error) {
        std::fprintf(stderr, "practice_server: %s. Build the game, then start the server in the project's folder.\n",
            error.what());
        return 1;
    }

    // Open the port first: the server copies the players from an older version's file when it is created below. If a
    // server of that version is still running, the port is taken, and we stop here instead of copying a file that still
    // changes.
    std::unique_ptr<stage::wire::Listener> listener;
    try {
        listener = std::make_unique<stage::wire::Listener>(arguments.port);
    } catch (const std::exception&) {
        std::fprintf(
            stderr, "practice_server: can't listen on port %d. Is another practice server running?\n", arguments.port);
        return 1;
    }
    practice::Server server(arguments.server);
    if (!arguments.assets.empty()) server.Publish(ReadFolder(arguments.assets));
    server.onReport = [](const std::string& report) { stage::Log("[Practice] " + report); };
    if (arguments.showsTraffic)
        server.onTraffic = [](const practice::Traffic& traffic) { std::puts(practice::ToText(traffic).c_str()); };
    server.SetAddress("http://127.0.0.1:" + std::to_string(listener->Port()));
    std::printf("The practice server listens on %s\n", server.Address().c_str());
    std::fflush(stdout);
    Serve(server, *listener, arguments.players);
    server.ClearRooms();
} catch (const std::exception& error) {
    // For example, the players' file can't be read.
    std::fprintf(stderr, "practice_server: %s\n", error.what());
    return 1;
}
