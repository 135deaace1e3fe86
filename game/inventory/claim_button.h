// A button that claims a reward, which then flies from its rows to the counters. It is disabled when pressed, and
// enabled again if the claim fails.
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

    // `claim` must call back once, with null if it has failed. An alert then tells the player, who can press the button
    // again. `onClaimed` runs when everything has landed, unless the controller has been disposed by then. The reward
    // is deposited in any case.
    stage::Subscription WhenPressed(
        ControllerBase& controller, PackageViewBase& rewards, Claim claim, std::function<void()> onClaimed = {});
    // Lets the reward fly from the button itself, for screens that don't show it as rows.
    stage::Subscription WhenPressed(ControllerBase& controller, Claim claim, std::function<void()> onClaimed = {});

private:
    PackageViewBase& OwnRows();

    // Played when the button is pressed, before the server answers. Empty if the answer has a sound of its own.
    std::string _claimSound = "sfx_Claim_click";
    stage::Ref<PackageViewBase> _ownRows;

    STAGE_DESCRIBE(ClaimButton, (ExtendedButton), _claimSound)
};

}  // namespace Engine

namespace stage {
STAGE_COMPILED_ONCE(Engine::ClaimButton);
}
