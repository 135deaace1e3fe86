// Missing services, features and data are reported by name, and a disposed controller gets no more callbacks.
#include "framework/assets/asset_folder_service.h"
#include "framework/core/base_feature.h"
#include "framework/core/feature_resolver.h"
#include "framework/core/operations_queue.h"
#include "framework/core/socket_service.h"
#include "framework/net/http_service.h"
#include "framework/platform/device_service.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/view_controller.h"
#include "protocol/cmdDataAlive.pb.h"
#include "stage/assets/text_asset.h"
#include "tests/framework/practice_fixture.h"

namespace Foundation {
namespace {

class Album final : public BaseFeature {};

// A screen that sends a command, loads an asset, posts a request, and starts a timer and a queue. Its controller counts
// the callbacks.
class HastyView final : public BaseView<std::string> {
    STAGE_DESCRIBE(HastyView, (BaseView<std::string>))
};
class HastyController final : public BaseViewController<HastyView, std::string> {
public:
    using BaseViewController::GetFeature;
    using BaseViewController::GetService;
    static inline int Answers = 0;

    void Ask(ISocketService& socket) {
        const auto count = [this](const auto&...) {
            ++Answers;
            _heard = true;
        };
        socket.Emit<pellavo::AliveResponse>(pellavo::AliveRequest(), WhileAlive(count));
        GetAssetBundlesService()->LoadAsset<stage::TextAsset>("nothing", WhileAlive(count));
        GetHTTPService()->Post<pellavo::AliveResponse>(
            "http://practice/alive", pellavo::AliveRequest(), WhileAlive(count));
        GetTimerService()->StartTimer(0.1, WhileAlive(count));
        CreateOperationQueue()
            .Then([](ResultCallback done) { done({}); })
            .WaitMS(100)
            .Then([count](ResultCallback done) { count(), done({}); })
            .Finally(count)
            .Run("Hasty");
    }

private:
    void OnViewLoaded() override {}
    bool _heard = false;
};
REGISTER_SCREEN(HastyView, HastyController);

class LookupsTest : public PracticeTest {
protected:
    LookupsTest() {
        _socket->MapEvent("AliveResponse", "Alive");
        Inject<IAssetBundlesService>(std::make_shared<AssetFolderService>());
        Inject<IHttpService>(std::make_shared<HTTPService>());
        Inject<FeatureResolver>(std::make_shared<FeatureResolver>());
        _factory = Inject<IControllerFactory>(std::make_shared<ControllerFactory>());
    }

    std::shared_ptr<IControllerFactory> _factory;
};

TEST_F(LookupsTest, MissingServicesAreReportedByName) {
    const auto hasty = _factory->Create<HastyController>();
    EXPECT_FALSE(hasty->GetService<DeviceService>());
    EXPECT_FALSE(hasty->GetFeature<Album>());
    EXPECT_FALSE(hasty->Data());
    const std::map<std::string, std::function<void()>> uses{
        {"DeviceService", [&] { hasty->GetService<DeviceService>()->SetCurrentPlatform({}); }},
        {"Album", [&] { hasty->GetFeature<Album>()->Dispose(); }},
        {"get their data after OnViewLoaded", [&] { hasty->Data()->clear(); }},
    };
    for (const auto& [name, use] : uses) {
        try {
            use();
            ADD_FAILURE() << name;
        } catch (const std::exception& problem) {
            EXPECT_NE(std::string(problem.what()).find(name), std::string::npos) << problem.what();
        }
    }
}

// `Ask` starts operations with six callbacks. All of them must be called, but none if the controller is disposed first.
TEST_F(LookupsTest, DisposedControllerGetsNoCallbacks) {
    Connect();
    for (const bool isDisposedEarly : {false, true}) {
        auto controller = _factory->Create<HastyController>();
        controller->Initialize();
        Step();
        controller->Ask(*_socket);
        if (isDisposedEarly) controller->Dispose();
        Step(0.1, 50);
        EXPECT_EQ(std::exchange(HastyController::Answers, 0), isDisposedEarly ? 0 : 6);
        controller->Dispose();
        const std::weak_ptr watch(std::exchange(controller, nullptr));
        Step();
        EXPECT_TRUE(watch.expired()) << "the controller must be released";
    }
}

}  // namespace
}  // namespace Foundation
