#include "stage/assets/template.h"

#include <filesystem>
#include <fstream>

#include <gtest/gtest.h>

#include "stage/assets/assets.h"
#include "stage/core/log.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/scene/transform.h"

namespace {

using namespace stage;

struct Melody : Asset {
    std::string Title;
    std::vector<int> Notes;
    BOOST_DESCRIBE_CLASS(Melody, (Asset), (Title, Notes), (), ())
};
STAGE_REGISTER(Melody);

class Bell : public Component {
public:
    int Loudness = 1;
    Ref<Object> Rope;
    std::vector<Ref<Bell>> Others;
    std::shared_ptr<const Melody> Song;
    BOOST_DESCRIBE_CLASS(Bell, (Component), (Loudness, Rope, Others, Song), (), ())
};
STAGE_REGISTER(Bell);

// Files of its own, and what the log says about them.
class AssetsTest : public testing::Test {
protected:
    AssetsTest() : _stage({.drivenClocks = true, .assets = _folder}) {
        _listening = OnLogLine().Subscribe([this](const LogLine& line) { _log.push_back(line.text); });
    }
    ~AssetsTest() override { std::filesystem::remove_all(_folder); }

    void Write(const std::string& file, const std::string& content) {
        std::filesystem::create_directories((_folder / file).parent_path());
        std::ofstream(_folder / file) << content;
    }

    std::filesystem::path _folder = std::filesystem::temp_directory_path() / ("assets_test_" + std::to_string(getpid()));
    Stage _stage;
    std::vector<std::string> _log;
    Subscription _listening;
};

TEST_F(AssetsTest, TemplatesHoldTreesThatPointIntoThemselves) {
    Write("songs/evening.json", R"({ "class": "Melody", "Title": "Evening", "Notes": [3, 2, 1] })");
    Write("tower.json", R"({
        // A person writes this.
        "Bell": [{ "Loudness": 5, "Rope": "Low/Rope", "Others": ["Low", "High"] }, { "Loudness": 6, "Rope": "." }],
        "children": [
            { "name": "Low", "Bell": { "Rope": "Rope", "Song": "songs/evening" }, "children": [{ "name": "Rope" }] },
            { "name": "High", "active": false, "Bell": {}, "children": [{ "name": "Rope" }] }
        ]
    })");
    const auto tower = Get<Assets>().Load<Template>("tower");
    ASSERT_TRUE(tower);
    Object& copy = tower->Instantiate(nullptr, {10, 20}, 90);
    EXPECT_EQ(copy.Name(), "tower(Clone)");
    EXPECT_TRUE(IsSamePlace(copy.GetTransform().Position(), {10, 20}));

    const auto bells = copy.FindAll<Bell>();
    ASSERT_EQ(bells.size(), 2u);
    Object* low = copy.Child("Low");
    EXPECT_EQ(bells[0]->Rope, low->Child("Rope"));
    EXPECT_EQ(bells[0]->Others, (std::vector<Ref<Bell>>{low->Find<Bell>(), copy.Child("High")->Find<Bell>()}));
    EXPECT_EQ(bells[1]->Rope, &copy);
    EXPECT_EQ(low->Find<Bell>()->Rope, low->Child("Rope")) << "the nearest object of a name is meant";
    EXPECT_EQ(low->Find<Bell>()->Song->Title, "Evening");
    EXPECT_FALSE(copy.Child("High")->IsActive());
    EXPECT_TRUE(_log.empty()) << _log.front();
}

}  // namespace
