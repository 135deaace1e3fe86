#include "framework/assets/asset_folder_service.h"
#include "stage/assets/text_asset.h"
#include "tests/framework/client_fixture.h"

namespace Foundation {
namespace {

class GreetingView final : public stage::Component {
public:
    STAGE_DESCRIBE(GreetingView, (stage::Component))
};
STAGE_REGISTER(GreetingView);

TEST_F(ClientTest, AssetsArriveInALaterFrame) {
    const auto assets = Inject<IAssetBundlesService>(std::make_shared<AssetFolderService>());
    std::string journal;
    const stage::Ref<stage::Object> parent = &stage::Object::Create("parent");
    const auto shown = stage::InAnyCase([&](const Result<stage::Ref<GreetingView>>& view) {
        journal += view.Data() ? view.Data()->GetObject().Path() + " " : "no view ";
    });
    const auto read = stage::InAnyCase([&](const Result<stage::TextAsset>& text) {
        journal += text.Success() && text.HasData() ? "text " : "no text ";
    });
    EXPECT_EQ(assets->LoadAsset<GreetingView>("GreetingView", shown, {.Parent = parent.Get()}), 1);
    assets->LoadAsset<stage::TextAsset>("no such text", read, {.FallbackAsset = "EnvironmentConfig"});
    assets->LoadAsset<stage::TextAsset>("no such text", read);
    EXPECT_EQ(journal, "");
    Step();
    EXPECT_EQ(journal, "parent/GreetingView(Clone) text no text ") << "a view without a template is shown anyway";

    stage::Subscription once = _loop.At(stage::Phase::EndOfFrame).Subscribe([&] {
        once.End();
        assets->LoadAsset<GreetingView>("GreetingView", shown, {.Parent = parent.Get()});
        parent->Destroy();
    });
    Step();
    Step();
    EXPECT_TRUE(journal.ends_with("no view ")) << journal;

    journal.clear();
    assets->LoadAsset<GreetingView>("GreetingView", shown);
    assets->LoadAsset<stage::TextAsset>("EnvironmentConfig", read);
    assets->LoadAsset<stage::TextAsset>("no such text", read);
    assets->Dispose();
    Step();
    Step();
    EXPECT_EQ(journal, "") << "a disposed service must not call back";
}

}  // namespace
}  // namespace Foundation
