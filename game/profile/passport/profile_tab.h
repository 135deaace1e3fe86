// The first tab of the player's own passport, where the profile can be edited.
#pragma once

#include "framework/engine.h"
#include "game/profile/passport/profile_card.h"

namespace Engine {

class PassportProfileTabView final : public PassportBaseProfileTabView {
public:
    stage::Ref<stage::Button> _profileAvatarBtn, _editProfileBtn, _countryBtn;

    STAGE_DESCRIBE(
        PassportProfileTabView, (PassportBaseProfileTabView), _profileAvatarBtn, _editProfileBtn, _countryBtn)
};

class PassportProfileTabController final : public BaseTabController<PassportProfileTabView, const PassportProfileData> {
public:
    void ShowTab() override;

private:
    void OnViewLoaded() override;
    void OnChildrenDisposed() override;
    PassportProfileData Describe() const;
    void FollowChanges();
    void ShowGuides();
    void ChangeVisibility();
    void CountRisenBadges();
};

}  // namespace Engine
