// The player's settings: sound, notifications, and how a round looks. They are stored on this device.
#pragma once

#include <memory>
#include <string>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/engine.h"

namespace Engine {

class SettingsPopupController;

class SettingsConfig final : public BaseFeatureConfig {
public:
    // Whether music, sound effects and voices are switched on again at each start of the game.
    bool MusicAlwaysOn = false;
    bool SfxAlwaysOn = false;
    bool VoiceAlwaysOn = false;

    // The address of the home page, on the server of the current environment.
    std::string HomePage() const;

private:
    std::string _homePage;

    STAGE_DESCRIBE(SettingsConfig, (BaseFeatureConfig), MusicAlwaysOn, SfxAlwaysOn, VoiceAlwaysOn, _homePage)
};

class SettingsFeature final : public BaseFeature {
public:
    stage::Event<> FullScreenChanged;

    // If the settings are already open, only calls back.
    void ShowSettingsMenu(const ResultCallback& onComplete = {});
    void TryCloseSettingsPopup();

    // SwitchSound, SwitchMusic and SwitchVoice do nothing if the value stays the same.
    void SwitchSound(bool isOn);
    void SwitchMusic(bool isOn);
    void SwitchVoice(bool isOn);
    void SwitchGender(bool isMale);

    bool IsNotificationsEnabled() const;
    void EnableNotifications(bool isOn);
    bool IsBuddyNotificationsEnabled() const;
    // Switches all notifications on or off, including most of the short notes that appear during the game.
    void SwitchNotifications(bool isOn);

    // Whether a phone held sideways shows three or four bingo cards side by side, instead of two at a time.
    bool IsOneRowOn() const;
    void OnOneRow(bool isOn);

    // Whether the list of winners shows their cars. A change takes effect the next time a room opens, for example after
    // a round.
    bool IsDriveByOn() const;
    void OnDriveBy(bool isOn);

    bool IsSharingEnabled() const;
    void EnableSharing(bool isOn);

    bool MayDeleteAccount() const;

    bool IsFullScreen() const;
    void FullScreenMode();
    void OpenHomePage();
    // During a round, asks for confirmation first.
    void BackToLobby();

private:
    void Initialize() override;
    void OnDispose() override;
    void SetBuddyNotifications(bool isOn);
    void EmitAnalytics(const std::string& type, bool isActive, const std::string& narratorGender = {}) const;

    std::shared_ptr<const SettingsConfig> _config;
    std::weak_ptr<SettingsPopupController> _settingsPopupController;
};

}  // namespace Engine
