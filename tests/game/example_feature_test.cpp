// Tests the examples in the documentation, because newcomers copy them. CMake takes the files in game/gifts/ from
// docs/architecture.md. The templates are in docs/templates.md.
#include <regex>

#include "game/gifts/gift_thanks_feature.h"
#include "stage/assets/template.h"
#include "stage/system/files.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

// Runs the documented gift feature in a real game, and parses the documented templates. The
// feature is added once the game is in the lobby, so the test calls Init itself before giving a
// gift.
TEST(ExampleFeatureTest, DocumentedFeatureShowsItsPopup) {
    Game game;
    game.EnterLobby();
    const Client& client = *Client::BaseInstance();
    const auto features = Game::GetService<FeatureResolver>();
    features->Add<GiftThanksFeature>();
    const auto gifts = features->Require<GiftThanksFeature>();
    gifts->Init(*client.GetServiceResolver(), *features, *client.GetConfigResolver());

    bool isGiven = false;
    gifts->Give(7, [&](const Result<>& result) { isGiven = result.Success(); });
    game.WaitFor("Your gift number 7 has arrived.");
    EXPECT_TRUE(isGiven);
    game.Press("Thanks");
}

TEST(ExampleTemplatesTest, DocumentedTemplatesCanBeParsed) {
    Game game;
    const std::string manual = stage::ReadFile("docs/templates.md").value_or("");
    // The first group is the template's path without "assets/" and ".json", the second its text up
    // to the next backtick.
    const std::regex example("```json\n// assets/([^\n]+).json\n([^`]+)```");
    int count = 0;
    for (std::sregex_iterator found(manual.begin(), manual.end(), example), end; found != end; ++found, ++count)
        EXPECT_TRUE(stage::ParseTemplate((*found)[2], (*found)[1]));
    // Without this count, the test would pass if the manual couldn't be read or no example
    // matched. Update it when adding templates.
    EXPECT_EQ(count, 2);
    EXPECT_EQ(game.TakeErrors(), std::vector<std::string>());
}

}  // namespace
}  // namespace Engine
