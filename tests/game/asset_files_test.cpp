// Checks that drawings and sounds are where the build and the game look for them.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <nlohmann/json.hpp>
#include <set>

#include "game/tools/files_validator_config.h"

namespace Engine {
namespace {

namespace fs = std::filesystem;

// Paths are relative, so the test must run from the top folder of the project. A listed folder
// that doesn't exist makes its iterator throw, which fails the test.
TEST(AssetFiles, FilesHaveUniqueNamesInApprovedFolders) {
    const FilesValidatorConfig rules;
    const auto liesIn = [](const std::string& file, const std::vector<std::string>& folders) {
        // The slash keeps a sibling with a longer name out: "assets/icons" covers
        // "assets/icons/a.svg" but not "assets/icons-old/a.svg".
        return std::ranges::any_of(folders, [&](const std::string& folder) { return file.starts_with(folder + "/"); });
    };
    const auto isOneOf = [](const fs::path& file, const std::vector<std::string>& types) {
        // The types are compared without their dot. has_extension must come first, because
        // substr(1) throws on an empty string.
        return file.has_extension() && std::ranges::count(types, file.extension().string().substr(1)) > 0;
    };
    std::set<std::string> names;
    std::vector<std::string> wrong;
    for (const char* const part :
        {"assets", "bench", "content", "docs", "framework", "game", "practice", "protocol", "stage", "tests", "tools"})
        for (fs::recursive_directory_iterator entry(part), end; entry != end; ++entry) {
            // This must happen before the iterator moves on, or it would already have entered the
            // folder.
            if (entry->path().filename() == "node_modules") entry.disable_recursion_pending();
            const std::string file = entry->path().string();
            if (!entry->is_regular_file() || isOneOf(file, rules.TypesToExcludeInDuplicationCheck)) continue;
            if (isOneOf(file, rules.AssetTypes) && !liesIn(file, rules.ApprovedPathFolders)) wrong.push_back(file);
            // The key is the folder plus the name without its extension, so x.png and x.svg
            // collide in one folder but not in two.
            if (liesIn(file, rules.LibsToIncludeInDuplicationCheck) &&
                !names.insert(entry->path().parent_path() / entry->path().stem()).second)
                wrong.push_back(file + " has another one's name");
        }
    EXPECT_EQ(wrong, std::vector<std::string>());
}

// If a room's image for portrait screens is missing, the room has no background there, and nothing is logged.
TEST(AssetFiles, RoomsHaveLandscapeAndPortraitBackgrounds) {
    std::vector<std::string> missing;
    for (const auto& room : fs::directory_iterator("assets/lobby/rooms")) {
        std::ifstream file(room.path());
        // The last two arguments let parse throw on broken JSON and skip comments in it.
        const auto look = nlohmann::json::parse(file, nullptr, true, true);
        for (const char* const screen : {"", "-upright"}) {
            // A room without Scenery yields "assets/.svg", so it is reported too instead of being
            // passed over.
            const std::string drawing = "assets/" + look.value("Scenery", "") + screen + ".svg";
            if (!fs::exists(drawing)) missing.push_back(room.path().stem().string() + " has no " + drawing);
        }
    }
    EXPECT_EQ(missing, std::vector<std::string>());
}

// docs/words.md tells people who design screens what each icon stands for.
TEST(AssetFiles, EachIconIsDocumentedOnce) {
    std::ifstream file("docs/words.md");
    const std::string words(std::istreambuf_iterator<char>(file), {});
    std::vector<std::string> wrong;
    for (const auto& icon : fs::directory_iterator("assets/icons")) {
        const std::string name = "`icons/" + icon.path().stem().string() + "`";
        // The backticks belong to the name, so `icons/coin` isn't found inside `icons/coin-gold`.
        // The second search starts one character later to find a repetition.
        const std::size_t place = words.find(name);
        if (place == words.npos || words.find(name, place + 1) != words.npos) wrong.push_back(name);
    }
    EXPECT_EQ(wrong, std::vector<std::string>()) << "docs/words.md must name each of them exactly once";
}

}  // namespace
}  // namespace Engine
