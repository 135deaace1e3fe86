/*
 * Takes services and features through a whole client life: injection, initialization, running and
 * quitting. The small classes write into one global journal as they start and end, or throw on
 * purpose, and the test compares the journal and the logged errors after each phase. Services must
 * be initialized before the features, which look them up in their own `Initialize`.
 */
#include "framework/core/base_feature.h"
#include "framework/core/feature_resolver.h"
#include "framework/core/operations_queue.h"
#include "tests/framework/client_fixture.h"

namespace Foundation {
namespace {

// Global because the classes below are created without arguments. `StartTest` clears it before
// each test.
std::string journal;

class SwitchedOffConfig final : public BaseServiceConfig {
public:
    STAGE_DESCRIBE(SwitchedOffConfig, (BaseServiceConfig))
};
// Registered as a type but never given to the resolver, so the service that needs it must report
// an error and stay off.
class ForgottenConfig final : public BaseCommonServiceConfig {
public:
    STAGE_DESCRIBE(ForgottenConfig, (BaseCommonServiceConfig))
};
STAGE_REGISTER(ForgottenConfig);

class Baker final : public BaseService<> {
    void Initialize() override { journal += "bakes "; }
    void OnDispose() override { journal += "closes "; }
};
// Fails at both ends: its `OnDispose` is still called on quitting although `Initialize` has
// thrown.
class BrokenOven final : public BaseService<> {
    void Initialize() override { throw std::runtime_error("no gas"); }
    void OnDispose() override { throw std::runtime_error("still hot"); }
};
class SwitchedOff final : public BaseService<SwitchedOffConfig> {
    void Initialize() override { journal += "never "; }
};
class Forgotten final : public BaseService<ForgottenConfig> {
    void Initialize() override { journal += "never "; }
};
class IShop {
public:
    virtual ~IShop() = default;
};
class Shop final : public BaseService<>, public IShop {
    // "opens" proves that another service can already be looked up while the services are being
    // initialized.
    void Initialize() override { journal += GetService<Baker>() ? "opens " : "starves "; }
    void OnDispose() override { journal += "shuts "; }
};

class BreadFeature final : public BaseFeature {
    void Initialize() override { journal += "bread "; }
    void OnDispose() override { throw std::runtime_error("crumbs everywhere"); }
};
class StaleFeature final : public BaseFeature {
    void Initialize() override { throw std::runtime_error("too old"); }
};
class CakeFeature final : public BaseFeature {
    void Initialize() override {
        journal += GetFeature<BreadFeature>() && GetService<IShop>() ? "cake " : "hunger ";
        // The queue is a temporary and has to live on by itself for the second it waits.
        // `IsDisposed` shows whether the feature ended in the meantime.
        OperationsQueue()
            .WaitMS(1000)
            .Then([this](ResultCallback done) {
                journal += IsDisposed() ? "burnt " : "baked ";
                done({});
            })
            .Run("Bake cake");
    }
    void OnDispose() override { journal += "eaten "; }
};

class StartTest : public ClientTest {
protected:
    StartTest() { journal.clear(); }
};

TEST_F(StartTest, FailingServicesDontStopTheStart) {
    SwitchedOffConfig off;
    off.KillSwitch = true;
    // The kill switch has to be set before the services are initialized, since it is what keeps
    // `SwitchedOff` from starting.
    _client.GetConfigResolver()->SetConfig(off);

    const auto features = Services().Inject<FeatureResolver>(std::make_shared<FeatureResolver>());
    Services().Inject<BrokenOven>(std::make_shared<BrokenOven>());
    const auto switchedOff = Services().Inject<SwitchedOff>(std::make_shared<SwitchedOff>());
    Services().Inject<Forgotten>(std::make_shared<Forgotten>());
    Services().Inject<Baker>(std::make_shared<Baker>());
    Services().Inject<IShop>(std::make_shared<Shop>());

    EXPECT_EQ(Services().Resolve<Baker>(), nullptr) << "services aren't available before they are initialized";
    EXPECT_EQ(TakeErrors(),
        std::vector<std::string>{
            "[Service][Resolver] _servicesInitialized == false\nFoundation::(anonymous namespace)::Baker"});

    Services().InitializeServices();
    // The second call must change nothing: each name and each error below appears once.
    Services().InitializeServices();
    EXPECT_EQ(journal, "bakes opens ");
    EXPECT_EQ(
        TakeErrors(), (std::vector<std::string>{"Exception trying to initialize service: BrokenOven\nMessage: no gas",
                          "[Service][Base] Failed getting config for: ForgottenConfig"}));
    // A switched-off service isn't connected to the resolver at all.
    EXPECT_EQ(switchedOff->GetServiceResolver(), nullptr);
    EXPECT_EQ(Services().Resolve<Shop>(), nullptr) << "it is registered under its interface only";
    // `Resolve` answers null for an unknown type, whereas `Require` throws.
    EXPECT_THROW(Services().Require<Shop>(), std::runtime_error);

    // A second service of the same type is refused with an error, and isn't started.
    journal.clear();
    TakeErrors();
    Services().Inject<Baker>(std::make_shared<Baker>());
    EXPECT_EQ(journal, "");
    EXPECT_EQ(TakeErrors().size(), 1u);

    features->Inject(std::make_shared<BreadFeature>());
    // Stands between two working features, to show that "cake" is still reached. Its one exception
    // is logged twice, with and without the feature's name.
    features->Inject(std::make_shared<StaleFeature>());
    features->Inject(std::make_shared<CakeFeature>());
    features->InitFeatures();
    EXPECT_EQ(journal, "bread cake ");
    EXPECT_EQ(TakeErrors(),
        (std::vector<std::string>{"Exception trying to add feature: StaleFeature\nMessage: too old", "too old"}));

    journal.clear();
    // Half of the 1000 ms wait, so nothing is baked yet.
    Step(0.5);
    EXPECT_EQ(journal, "");
    Step(0.5);
    EXPECT_EQ(journal, "baked ");

    journal.clear();
    _client.QuitApplication();
    // Both exceptions on the way out are logged, and the remaining features and services still
    // end. The services close in the order in which they were injected.
    EXPECT_EQ(journal, "eaten closes shuts ") << "features end before services";
    EXPECT_EQ(TakeErrors(), (std::vector<std::string>{"crumbs everywhere", "still hot"}));
    EXPECT_EQ(Services().Resolve<Baker>(), nullptr);
}

}  // namespace
}  // namespace Foundation
