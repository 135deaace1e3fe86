// Checks that each folder includes only files from the floors below it, as docs/architecture.md explains.
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <regex>

#include "stage/system/files.h"

namespace Engine {
namespace {

// All folders, from the lowest floor to the highest. A folder may include its own files, and those of the folders
// before it in this list.
constexpr std::string_view Floors[] = {
    // What any online game needs.
    "stage",
    "framework",

    // The content, the server, and what players are and own.
    "game/catalogue",
    "game/session",
    "game/inventory",
    "game/player",
    "game/mail",
    "game/payments",
    "game/boosters",
    "game/loyalty",

    // The rules of a round, and features that others build on.
    "game/round",
    "game/guide",
    "game/wheel",
    "game/slots",
    "game/daubers",
    "game/cars",
    "game/friends",
    "game/tournaments",
    "game/lobby",
    "game/chests",
    "game/collections",
    "game/minigames",
    "game/sagas",
    "game/race",
    "game/stamps",
    "game/shop",

    // Screens that combine many things.
    "game/garage",
    "game/inbox",
    "game/album",
    "game/island",
    "game/season",
    "game/quests",
    "game/offers",
    "game/daily",
    "game/profile",
    "game/happy_hours",
    "game/recovery",
    "game/chat",
    "game/room",
    "game/round_end",
    "game/lobby_screen",
    "game/settings",
    "game/tools",

    // The startup code, which uses all other folders.
    "game/shell",
};

// Returns the floor of a file in one of these folders. Files elsewhere, such as game/main.cpp, are above all floors.
std::ptrdiff_t FloorOf(std::string_view file) {
    const auto contains = [&](std::string_view folder) {
        return file.starts_with(folder) && file.substr(folder.size()).starts_with('/');
    };
    return std::ranges::find_if(Floors, contains) - std::begin(Floors);
}

TEST(FloorsTest, FilesIncludeNothingFromHigherFloors) {
    const std::regex include(R"re(#include "((?:stage|framework|game)/[^"]+)")re");
    for (const char* part : {"stage", "framework", "game"})
        for (const auto& entry : std::filesystem::recursive_directory_iterator(part)) {
            if (!entry.is_regular_file()) continue;
            const std::string file = entry.path().string(), text = stage::ReadFile(file).value_or("");
            for (std::sregex_iterator found(text.begin(), text.end(), include), end; found != end; ++found)
                EXPECT_LE(FloorOf((*found)[1].str()), FloorOf(file))
                    << file << " includes " << (*found)[1] << ", which is on a higher floor. Move the code to the "
                    << "floor where it belongs. Or let the higher floor subscribe to an event, register what the lower "
                    << "one needs, or pass it in. docs/architecture.md explains the floors.";
        }
}

TEST(FloorsTest, EachFolderHasItsFloor) {
    for (const auto& entry : std::filesystem::directory_iterator("game")) {
        if (!entry.is_directory()) continue;
        EXPECT_LT(FloorOf(entry.path().string() + "/"), std::ssize(Floors))
            << entry.path() << " is missing in the list of floors at the top of this test.";
    }
}

TEST(FloorsTest, DocumentedFilesExist) {
    std::string files;
    for (const char* part : {"stage", "framework", "game", "practice", "protocol", "tests", "bench"})
        for (const auto& entry : std::filesystem::recursive_directory_iterator(part))
            files += "/" + entry.path().string() + "\n";
    std::string map;
    for (const auto& page : std::filesystem::directory_iterator("docs"))
        if (page.path().extension() == ".md") map += stage::ReadFile(page.path()).value_or("");
    const std::regex name(R"(`([\w/]+\.(?:h|cpp))`)");
    for (std::sregex_iterator found(map.begin(), map.end(), name), end; found != end; ++found)
        EXPECT_NE(files.find("/" + (*found)[1].str() + "\n"), files.npos) << (*found)[1];
}

}  // namespace
}  // namespace Engine
