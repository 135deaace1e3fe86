// Checks that the layers of the code are as docs/architecture.md describes them.
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <regex>

#include "stage/system/files.h"

namespace Engine {
namespace {

// Each folder may include those before it. Above them are the features, which may include each other, and the shell is
// at the top.
constexpr std::string_view LowerLayers[] = {
    "stage/", "framework/", "game/catalogue/", "game/session/", "game/inventory/", "game/player/", "game/mail/"};

// Returns the position of the file's folder in LowerLayers, so stage/ gives 0 and game/mail/ gives
// 6. For other files find_if returns the end, which makes 7, the number that the features share.
// The shell and game/main.cpp match no folder either, and get 8.
std::ptrdiff_t LayerOf(const std::string& file) {
    const auto ground =
        std::ranges::find_if(LowerLayers, [&](std::string_view folder) { return file.starts_with(folder); });
    const bool isRoof = file.starts_with("game/shell/") || file == "game/main.cpp";
    return ground - std::begin(LowerLayers) + (isRoof ? 1 : 0);
}

TEST(CodeLayers, FilesIncludeNoHigherLayer) {
    // Captures only quoted paths that begin with one of these three folders, so system headers and
    // paths such as "content/gcMain.pb.h" are left out.
    const std::regex include(R"re(#include "((?:stage|framework|game)/[^"]+)")re");
    std::vector<std::string> wrong;
    for (const char* part : {"stage", "framework", "game"})
        for (const auto& entry : std::filesystem::recursive_directory_iterator(part)) {
            // The paths are relative to the working directory, so they begin with "stage/" and the
            // like, as LayerOf expects. An entry that can't be read counts as empty.
            const std::string file = entry.path().string(), text = stage::ReadFile(file).value_or("");
            for (std::sregex_iterator found(text.begin(), text.end(), include), end; found != end; ++found)
                if (LayerOf((*found)[1]) > LayerOf(file)) wrong.push_back(file + " includes " + (*found)[1].str());
        }
    EXPECT_EQ(wrong, std::vector<std::string>());
}

TEST(CodeLayers, DocumentedFilesExist) {
    // With a slash before each path and a line break after it, a page may leave out leading
    // folders but can't cut a name: files.h finds stage/system/files.h, while iles.h finds
    // nothing.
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
