// A line of a list that brings something: its title, what is in it, and the button that claims it. It is as high as its
// rewards need, in "inventory/RewardRow".
#pragma once

#include <string>

#include "framework/engine.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/inventory/rows/package_view.h"

namespace pellavo {
class Items;
}

namespace Engine {

class RewardRow final : public BaseEngineBehaviour {
public:
    // What he would get. Once it is granted, its PendingReward is shown in Rewards, and flies from there.
    void Show(const std::string& title, const pellavo::Items& items);
    PackageView& Rewards() const { return *_rewards; }
    const stage::Ref<ExtendedButton>& Button() const { return _button; }

private:
    stage::Ref<stage::Text> _title;
    stage::Ref<PackageView> _rewards;
    stage::Ref<ExtendedButton> _button;

    STAGE_DESCRIBE(RewardRow, (BaseEngineBehaviour), _title, _rewards, _button)
};

}  // namespace Engine
