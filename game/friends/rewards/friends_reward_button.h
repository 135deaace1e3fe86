// The button that opens the popup about invited friends, with the number of rewards to claim there. Other popups
// contain it as "friends/rewards/Button".
#pragma once

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "framework/ui/widgets/extended_button.h"
#include "stage/screen/text.h"

namespace Engine {

class FriendsRewardButtonView final : public SubView<> {
public:
    stage::Ref<ExtendedButton> _friendRewardsButton;
    stage::Ref<stage::Object> _counterObject;
    stage::Ref<stage::Text> _count;
    STAGE_DESCRIBE(FriendsRewardButtonView, (SubView<>), _friendRewardsButton, _counterObject, _count)
};

}  // namespace Engine
