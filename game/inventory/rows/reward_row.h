// A line of a list that brings something, "inventory/RewardRow": its title, what is in it, and the button that claims
// it. It is as high as its rewards need.
//
//     row.Show(prize.title(), prize.items());
//     Keep(row.Button()->WhenPressed(*this, row.Rewards(), [this, id = prize.id()](RewardCallback done) {
//         GetFeature<PrizeFeature>()->Claim(id, std::move(done));
//     }));
#pragma once

#include <string>

#include "framework/engine.h"
#include "game/inventory/claim_button.h"
#include "game/inventory/rows/package_view.h"
#include "stage/screen/text.h"

namespace pellavo {
class Items;
}

namespace Engine {

class RewardRow final : public BaseEngineBehaviour {
public:
    // What he would get. Without a title the rewards stand alone.
    void Show(const std::string& title, const pellavo::Items& items);
    PackageView& Rewards() const { return *_rewards; }
    const stage::Ref<ClaimButton>& Button() const { return _button; }

private:
    stage::Ref<stage::Text> _title;
    stage::Ref<PackageView> _rewards;
    stage::Ref<ClaimButton> _button;

    STAGE_DESCRIBE(RewardRow, (BaseEngineBehaviour), _title, _rewards, _button)
};

}  // namespace Engine
