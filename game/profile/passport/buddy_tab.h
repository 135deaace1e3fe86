// The first tab of somebody else's passport: his car, and what the player wants to do with him.
#pragma once

#include "framework/engine.h"
#include "game/profile/passport/profile_card.h"

namespace Engine {

class PassportBuddyProfileTabView final : public PassportBaseProfileTabView {
public:
    stage::Ref<stage::Text> _achievementPointsTxt, carNameTxt;
    stage::Ref<ExtendedButton> _block, _unblock, _addFriend, _unfriend;
    stage::Ref<stage::RectTransform> carContainer;

private:
    void OnDataInjected() override;

    STAGE_DESCRIBE(PassportBuddyProfileTabView, (PassportBaseProfileTabView), _achievementPointsTxt, carNameTxt, _block,
        _unblock, _addFriend, _unfriend, carContainer)
};

class PassportBuddyProfileTabController final
    : public BaseTabController<PassportBuddyProfileTabView, const PassportProfileData> {
public:
    // Once, before the tab is seen.
    void ShowPlayer(std::shared_ptr<const PassportProfileData> player);

private:
    void OnViewLoaded() override;
    void ShowCar();
    void ShowButtons();
    // The buttons follow what has become of it.
    ResultCallback AndShow(ResultCallback onAnswer);
    void Block();
};

}  // namespace Engine
