#include "game/shell/steps.h"

#include "framework/core/feature_resolver.h"
#include "framework/core/operations_queue.h"
#include "game/catalogue/game_content_feature.h"
#include "game/guide/tooltip_feature.h"
#include "game/player/level_tier_feature.h"
#include "game/player/user_level_feature.h"
#include "game/player/user_state_feature.h"
#include "game/shell/login_feature.h"
#include "game/shell/server_time_service.h"
#include "protocol/cmdDataLogin.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace Engine {

namespace {

template <class T>
std::shared_ptr<T> Find(const ServiceResolver& services) {
    if constexpr (std::derived_from<T, IFeatureService>) return services.Require<FeatureResolver>()->Require<T>();
    else return services.Require<T>();
}

// Starts when all before it has ended.
template <class T, class Callback>
Step Then(std::string name, void (T::*operation)(Callback)) {
    return {.Name = std::move(name), .Run = [operation](const ServiceResolver& services, ResultCallback done) {
                (Find<T>(services).get()->*operation)(std::move(done));
            }};
}

// Starts the operation and goes on.
template <class T, class... Args>
auto Unawaited(void (T::*operation)(Args...)) {
    return [operation](const ServiceResolver& services, const ResultCallback& done) {
        (Find<T>(services).get()->*operation)(std::decay_t<Args>()...);
        done({});
    };
}

template <class Run>
    requires std::invocable<Run, const ServiceResolver&, ResultCallback>
Step Then(std::string name, Run run) {
    return {.Name = std::move(name), .Run = std::move(run)};
}

void DownloadGameContent(const ServiceResolver& services, ResultCallback done) {
    const auto& version = Find<LoginFeature>(services)->LoginData()->gamecontentversion();
    Find<GameContentFeature>(services)->DownloadGameContent(version, std::move(done));
}

void UpdateInventory(const ServiceResolver& services, const ResultCallback& done) {
    const auto state = Find<UserStateFeature>(services);
    const auto tooltips = Find<TooltipFeature>(services);
    // Only a new player is handed his first coins in the lobby.
    const bool isSkipped = tooltips->SkipLobbyTutorial();
    const bool isGiven = tooltips->CheckShowTooltip("newlobby_welcome_gift");
    state->UpdateInventoryService(isSkipped || state->UserStateBefore().base_info().xp() != 0 || !isGiven);
    done({});
}

void InitUserLevel(const ServiceResolver& services, const ResultCallback& done) {
    Find<UserLevelFeature>(services)->Init(Find<UserStateFeature>(services)->UserStateBefore().base_info().xp());
    done({});
}

}  // namespace

const Steps LoadContent{
    Then("DownloadGameContent", DownloadGameContent),
};

const Steps SocketInitialization{
    Then("GetUserStateBefore", &UserStateFeature::GetUserStateBefore),
    Then("UpdateInventory", UpdateInventory),
};

const Steps InitializePreFeatures{
    Then("InitUserLevel", InitUserLevel),
    Then("InitLevelTiers", &LevelTierFeature::Init),
    Then("FetchServerTime", &ServerTimeService::FetchServerTime),
};

const Steps FetchFeatures{
    Then("GetUserStateAfter", Unawaited(&UserStateFeature::GetUserStateAfter)),
};

void AddSteps(OperationsQueue queue, const Steps& steps, const std::shared_ptr<ServiceResolver>& services) {
    // Each is a branch of its own, so that the log knows it by name.
    for (const Step& step : steps)
        queue.Branch(step.Name, step.IsParallel)
            .Then([&step, services](ResultCallback done) { step.Run(*services, std::move(done)); })
            .Finally();
}

}  // namespace Engine
