// Claims a reward: rests from the press until the answer, and lets what came fly from its rows to the counters.
//
//     Keep(View()->_claimButton->WhenPressed(
//         *this, *View()->_rewards,
//         [this](RewardCallback done) { GetFeature<QuestFeature>()->CompleteQuest(*Data(), std::move(done)); },
//         [this] { View()->Close(); }));
#pragma once

#include <functional>
#include <string>

#include "framework/ui/widgets/extended_button.h"
#include "game/inventory/pending_reward.h"

namespace Engine {

class ClaimButton final : public ExtendedButton {
public:
    using Claim = std::function<void(RewardCallback onAnswer)>;

    // `claim` calls back once. Without a reward the player is told that it did not work, and can try again. `onClaimed`
    // runs when all has landed, unless the controller has gone: then the reward is deposited where it is.
    stage::Subscription WhenPressed(
        ControllerBase& controller, PackageViewBase& rewards, Claim claim, std::function<void()> onClaimed = {});
    // Where no rows show the reward, it flies from the button.
    stage::Subscription WhenPressed(ControllerBase& controller, Claim claim, std::function<void()> onClaimed = {});

private:
    PackageViewBase& OwnRows();

    // The press is answered at once. Empty where the server's answer has a sound of its own.
    std::string _claimSound = "sfx_Claim_click";
    stage::Ref<PackageViewBase> _ownRows;

    STAGE_DESCRIBE(ClaimButton, (ExtendedButton), _claimSound)
};

}  // namespace Engine

namespace stage {
STAGE_COMPILED_ONCE(Engine::ClaimButton);
}
