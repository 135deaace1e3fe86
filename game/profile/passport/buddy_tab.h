// The first tab of another player's passport: their car, and buttons to befriend or block them.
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
    // Call this once, before the tab is visible.
    void ShowPlayer(std::shared_ptr<const PassportProfileData> player);

private:
    void OnViewLoaded() override;
    void ShowCar();
    void ShowButtons();
    // Returns a callback that also updates the buttons.
    ResultCallback ThenUpdateButtons(ResultCallback onAnswer);
    void Block();
};

}  // namespace Engine
