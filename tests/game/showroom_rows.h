// Example rows for lists, which you can copy: a player with a button, and a reward with the button that claims it.
#pragma once

#include <string>

#include "framework/ui/widgets/extended_button.h"
#include "game/inventory/claim_button.h"
#include "game/inventory/rows/package_view.h"
#include "game/player/profile_picture.h"
#include "stage/screen/text.h"

namespace pellavo {
class Items;
}

namespace Showroom {

using namespace Engine;

class PlayerRow final : public BaseEngineBehaviour {
public:
    // `note` may say in which room the player is. If it is empty, the name moves to the middle.
    void Show(const std::string& name, const std::string& note);
    const stage::Ref<ExtendedButton>& Button() const { return _button; }

private:
    stage::Ref<ProfilePictureView> _picture;
    stage::Ref<stage::Text> _name, _note;
    stage::Ref<ExtendedButton> _button;

    STAGE_DESCRIBE(PlayerRow, (BaseEngineBehaviour), _picture, _name, _note, _button)
};

// A row whose height fits its rewards.
class RewardRow final : public BaseEngineBehaviour {
public:
    void Show(const std::string& title, const pellavo::Items& items);
    PackageView& Rewards() const { return *_rewards; }
    const stage::Ref<ClaimButton>& Button() const { return _button; }

private:
    stage::Ref<stage::Text> _title;
    stage::Ref<PackageView> _rewards;
    stage::Ref<ClaimButton> _button;

    STAGE_DESCRIBE(RewardRow, (BaseEngineBehaviour), _title, _rewards, _button)
};

}  // namespace Showroom
