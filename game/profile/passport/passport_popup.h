// The popup with the player's own passport, and the one with another player's passport. The second opens on top of
// other popups.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/widgets/tabs.h"
#include "game/profile/passport/passport_profile_data.h"

namespace Engine {

class PassportBuddyPopupView;
class PassportPopupView;

class PassportPopupController final
    : public BaseTabViewController<PassportPopupView, NoModel, BasePopupController<PassportPopupView>> {
    std::string DefaultAssetName() const override { return "PassportPopup"; }
    void OnViewLoaded() override;
    void OnPreClose() override;
};

class PassportBuddyPopupController final
    : public BaseTabViewController<PassportBuddyPopupView, const PassportProfileData,
          BasePopupController<PassportBuddyPopupView, const PassportProfileData>> {
    std::string DefaultAssetName() const override { return "PassportBuddyPopup"; }
    void OnViewLoaded() override;
    bool ShowsCollections() const;
};

}  // namespace Engine
