// Plays some evenings by default. Environment variables choose how many, and which ones:
//
//     PELLAVO_EVENINGS=10000 build/dev/bin/game_tests --gtest_filter='Evenings.*'      # this many, on all cores
//     PELLAVO_EVENINGS=10000 taskset -c 0,1 …                                          # on these cores
//     PELLAVO_EVENINGS_BEFORE=10000 PELLAVO_EVENINGS=500 …                             # 500 after the first 10000
//     PELLAVO_KILLS=200 build/dev/bin/game_tests --gtest_filter='Evenings.*'           # kills the game this many times
//     PELLAVO_EVENING=17 build/dev/bin/game_tests --gtest_filter='Evenings.*'          # a single one, with a full log
#include <sched.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <cstdlib>
#include <filesystem>
#include <iostream>
#include <set>
#include <sstream>

#include "stage/core/log.h"
#include "stage/system/files.h"
#include "tests/game/evening.h"
#include "tests/game/evening_reader.h"

namespace Engine {
namespace {

// Each group is a test of its own, so that all cores are used.
constexpr int Groups = 20;
constexpr int EveningsInGroup = 2;

std::uint64_t ReadNumber(const char* variable) {
    const char* const value = std::getenv(variable);
    return value ? std::strtoull(value, nullptr, 10) : 0;
}

std::string PlayQuietly(std::uint64_t seed, double minutes = 20) {
    stage::SetConsoleLog(false);
    std::weak_ptr<const void> features;
    std::string complaints;
    {
        Evening evening(seed);
        complaints = evening.Play(minutes);
        if (Client::BaseInstance()) features = Game::GetService<FeatureResolver>();
    }
    // A single screen that holds a reference to itself keeps all screens and the catalogue in memory.
    if (!features.expired()) complaints += "objects of the game are still in memory after it was closed\n";
    stage::SetConsoleLog(true);
    return complaints;
}

void LogTraffic(Evening& evening) {
    auto& onTraffic = evening.game.server.onTraffic;
    onTraffic = [hear = onTraffic](const practice::Traffic& traffic) {
        stage::Log("[Server] " + practice::ToText(traffic));
        hear(traffic);
    };
}

class SomeEvenings : public testing::TestWithParam<int> {};

TEST_P(SomeEvenings, FinishWithoutComplaints) {
    if (ReadNumber("PELLAVO_EVENINGS") || ReadNumber("PELLAVO_EVENING")) GTEST_SKIP();
    for (int i = 0; i < EveningsInGroup; ++i)
        EXPECT_EQ(PlayQuietly(static_cast<std::uint64_t>(GetParam() + 1 + i * Groups)), "");
}

INSTANTIATE_TEST_SUITE_P(Group, SomeEvenings, testing::Range(0, Groups));

TEST(Evenings, SameSeedRepeatsExactly) {
    stage::SetConsoleLog(false);
    const auto play = [] {
        Evening evening(3);
        evening.Play(5);
        return evening.Diary();
    };
    const std::string diary = play();
    EXPECT_EQ(diary, play());
    stage::SetConsoleLog(true);
}

TEST(Evenings, SurviveKills) {
    constexpr int KillsInEvening = 10;
    const std::filesystem::path players = testing::TempDir() + "pellavo-players-" + std::to_string(::getpid());
    const std::uint64_t wanted = ReadNumber("PELLAVO_EVENING"), first = std::max<std::uint64_t>(wanted, 1);
    const std::uint64_t last =
        wanted ? wanted : std::max<std::uint64_t>(ReadNumber("PELLAVO_KILLS") / KillsInEvening, 1);
    stage::SetConsoleLog(wanted != 0);
    for (std::uint64_t seed = first; seed <= last; ++seed) {
        std::filesystem::remove(players);
        Evening evening(seed, players);
        if (wanted) LogTraffic(evening);
        EXPECT_EQ(evening.PlayAmongKills(KillsInEvening), "");
    }
    std::filesystem::remove(players);
    std::filesystem::remove(players.string() + ".lock");
    stage::SetConsoleLog(true);
}

TEST(Evenings, PlaysRequestedEvening) {
    const std::uint64_t seed = ReadNumber("PELLAVO_EVENING");
    if (!seed) GTEST_SKIP();
    Evening evening(seed);
    LogTraffic(evening);
    EXPECT_EQ(evening.Play(), "");
}

void WriteSeen(const std::filesystem::path& file) {
    std::string names;
    for (const std::string& name : EveningReader::Seen()) names += name + '\n';
    stage::WriteFile(file, names);
}

// Uses a process for each core, since there can only be one game in a process. Each process writes down what was wrong,
// and which commands, pushes and popups have appeared.
TEST(Evenings, PlaysRequestedNumberOfEvenings) {
    const std::uint64_t count = ReadNumber("PELLAVO_EVENINGS");
    if (!count) GTEST_SKIP();
    const std::filesystem::path folder = testing::TempDir() + "pellavo-evenings-" + std::to_string(::getpid());
    std::filesystem::create_directories(folder);
    using Counter = std::atomic<std::uint64_t>;
    auto& played = *new (::mmap(nullptr, sizeof(Counter), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0))
                       Counter(ReadNumber("PELLAVO_EVENINGS_BEFORE"));
    const std::uint64_t last = played + count;
    const auto play = [&] {
        if (::fork() != 0) return;
        for (std::uint64_t seed = ++played; seed <= last; seed = ++played) {
            const std::filesystem::path report = folder / std::to_string(seed);
            // This text remains only if the game crashes in the middle of the evening. Otherwise, the result replaces
            // it.
            stage::WriteFile(report, "evening " + std::to_string(seed) + ": the game crashed");
            const std::string complaints = PlayQuietly(seed);
            complaints.empty() ? void(std::filesystem::remove(report)) : void(stage::WriteFile(report, complaints));
            WriteSeen(folder / ("met by " + std::to_string(::getpid())));
        }
        ::_exit(0);
    };
    cpu_set_t cores;
    ::sched_getaffinity(0, sizeof cores, &cores);
    for (int core = 0; core < CPU_COUNT(&cores); ++core) play();
    for (int status = 0; ::wait(&status) > 0;)
        if (status != 0) play();
    for (const auto& file : std::filesystem::directory_iterator(folder)) {
        const std::string text = stage::ReadFile(file.path()).value_or("");
        if (!file.path().filename().string().starts_with("met")) {
            ADD_FAILURE() << text;
            continue;
        }
        std::istringstream names(text);
        for (std::string name; std::getline(names, name);) EveningReader::NoteSeen(name);
    }
    std::filesystem::remove_all(folder);
    std::cout << "No evening has used these commands, pushes and popups:";
    for (const std::string& name : EveningReader::NeverSeen()) std::cout << ' ' << name;
    std::cout << '\n';
}

}  // namespace
}  // namespace Engine
