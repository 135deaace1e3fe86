// Opens every door and every page of the showroom, including new ones.
#include "framework/ui/popups/popup_service.h"
#include "stage/widgets/button.h"
#include "tests/framework/showroom_fixture.h"

namespace Showroom {
namespace {

class ShowroomPagesTest : public ShowroomTest {
protected:
    // Returns the captions of the buttons in the same row as the button with this caption.
    std::vector<std::string> Beside(const std::string& words) {
        std::vector<std::string> captions;
        const stage::Object& row = *Find(words)->GetObject().FindInParents<stage::Button>()->GetObject().Parent();
        for (const auto* const caption : row.FindAllInChildren<stage::Text>())
            if (caption->VisibleText() != words) captions.push_back(caption->VisibleText());
        return captions;
    }

    const stage::Subscription _errors = stage::OnLogLine().Subscribe([](const stage::LogLine& line) {
        if (line.type != stage::LogType::Log) ADD_FAILURE() << line.text;
    });
};

TEST_F(ShowroomPagesTest, EachExampleOpens) {
    const auto popups = _client->GetServiceResolver()->Require<Foundation::IPopupService>();
    Press("Examples");
    const auto pages = Beside("Hall");
    ASSERT_FALSE(pages.empty());
    for (const std::string& page : pages) {
        SCOPED_TRACE(page);
        Press(page);
        EXPECT_TRUE(popups->IsActiveAnyPopup());
        SavePictures("page-" + page);
        PressBack();
        ASSERT_FALSE(popups->IsActiveAnyPopup());
    }
}

// Each door has its own test, because some doors open the whole game, and there is no way back from it.
class ShowroomDoorsTest : public ShowroomPagesTest, public testing::WithParamInterface<std::string> {};

TEST_P(ShowroomDoorsTest, Opens) {
    constexpr double UntilSignedIn = 10;
    Press(GetParam(), UntilSignedIn);
    EXPECT_FALSE(Sees("Garden")) << "the showroom is still in its hall";
    EXPECT_TRUE(Sees("Hall") || stage::Get<stage::Scene>().Root().Descendant("Rides")) << "the place has no buttons";
    SavePictures("door-" + GetParam());
}

INSTANTIATE_TEST_SUITE_P(Each, ShowroomDoorsTest, testing::ValuesIn(Door::Names()));

}  // namespace
}  // namespace Showroom
