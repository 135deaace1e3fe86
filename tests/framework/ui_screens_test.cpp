// Controllers and their views: loading, data, parts, transitions, ends.
#include "framework/core/asset_folder_service.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/transitions.h"
#include "framework/ui/view_controller.h"
#include "stage/screen/text.h"
#include "stage/widgets/button.h"
#include "tests/framework/client_fixture.h"

namespace Foundation {

struct Gift {
    std::string From;
};

class GiftView final : public BaseView<const Gift> {
public:
    stage::Ref<stage::Text> _title;
    stage::Ref<stage::Button> _openButton;

private:
    void OnDataInjected() override { _title->SetText("A gift from " + Data()->From); }
    BOOST_DESCRIBE_CLASS(GiftView, (BaseView<const Gift>), (_title, _openButton), (), ())
};

class GiftController final : public BaseViewController<GiftView, const Gift> {
public:
    int Opened = 0;

private:
    void OnViewLoaded() override {
        Keep(View()->_openButton->OnClick.Subscribe([this] { ++Opened; }));
    }
};

REGISTER_SCREEN(GiftView, GiftController);

class ScreensTest : public ClientTest {
protected:
    ScreensTest() {
        Inject<IAssetBundlesService>(std::make_shared<AssetFolderService>());
        Inject<FeatureResolver>(std::make_shared<FeatureResolver>());
        Inject<IControllerFactory>(std::make_shared<ControllerFactory>());
    }
    IControllerFactory& Factory() { return *Services().Resolve<IControllerFactory>(); }
};

TEST_F(ScreensTest, AScreenNeedsAViewAControllerAndOneRegistration) {
    const auto gift = Factory().Create<GiftController>(Gift{"Ann"});
    std::vector<bool> ready;
    gift->Initialize([&](const Result<>& result) { ready.push_back(result.Success()); });
    Step();
    EXPECT_EQ(ready, std::vector{true});
    ASSERT_TRUE(gift->View());
    EXPECT_EQ(gift->View()->_title->GetText(), "A gift from Ann");
    EXPECT_EQ(TakeErrors(), std::vector<std::string>());
}

}  // namespace Foundation
