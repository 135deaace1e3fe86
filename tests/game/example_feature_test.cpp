// The feature that docs/architecture.md shows. It stands here so that what a newcomer copies from there works.
#include "framework/core/base_feature.h"
#include "framework/core/feature_resolver.h"
#include "framework/core/socket_service.h"
#include "protocol/cmdDataGiftAccepted.pb.h"
#include "protocol/cmdDataSimulateGiftAcceptedMock.pb.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

class GiftThanksFeature final : public BaseFeature {
public:
    stage::Event<int> OnThanked;
    int ThanksCount() const { return _thanksCount; }

    // The callback runs once, also when the server refuses.
    void Give(int giftId, ResultCallback onComplete) const;

private:
    void Initialize() override;

    int _thanksCount = 0;
};

void GiftThanksFeature::Initialize() {
    Keep(GetSocketService()->Register<pellavo::GiftAccepted>([this](const auto& push) {
        ++_thanksCount;
        OnThanked.Raise(push.Data().giftid());
    }));
}

void GiftThanksFeature::Give(int giftId, ResultCallback onComplete) const {
    pellavo::SimulateGiftAcceptedMockRequest request;
    request.set_giftid(giftId);
    GetSocketService()->Emit<pellavo::SimulateGiftAcceptedMockResponse>(request, std::move(onComplete));
}

TEST(ExampleFeatureTest, WhoGivesIsThanked) {
    Game game;
    game.EnterLobby();
    const Client& client = *Client::BaseInstance();
    const auto features = Game::GetService<FeatureResolver>();
    features->Add<GiftThanksFeature>();
    const auto gifts = features->Require<GiftThanksFeature>();
    gifts->Init(*client.GetServiceResolver(), *features, *client.GetConfigResolver());

    bool isGiven = false;
    gifts->Give(7, [&](const Result<>& result) { isGiven = result.Success(); });
    game.WaitUntil([&] { return gifts->ThanksCount() == 1; }, "the friend's thanks");
    EXPECT_TRUE(isGiven);
}

}  // namespace
}  // namespace Engine
