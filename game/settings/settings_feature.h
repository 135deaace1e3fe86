// The player's own choices: what he hears, what the game tells him, and how a round looks. They last beyond a run.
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
    // Switched on again at every start.
    bool MusicAlwaysOn = false;
    bool SfxAlwaysOn = false;
    bool VoiceAlwaysOn = false;

    // On this run's server.
    std::string HomePage() const;

private:
    std::string _homePage;

    STAGE_DESCRIBE(SettingsConfig, (BaseFeatureConfig), MusicAlwaysOn, SfxAlwaysOn, VoiceAlwaysOn, _homePage)
};

class SettingsFeature final : public BaseFeature {
public:
    stage::Event<> FullScreenChanged;

    // One at a time.
    void ShowSettingsMenu(const ResultCallback& onComplete = {});
    void TryCloseSettingsPopup();

    // A value that is set already changes nothing.
    void SwitchSound(bool isOn);
    void SwitchMusic(bool isOn);
    void SwitchVoice(bool isOn);
    void SwitchGender(bool isMale);

    bool IsNotificationsEnabled() const;
    void EnableNotifications(bool isOn);
    bool IsBuddyNotificationsEnabled() const;
    // Both kinds, and the notes that drop in while he plays.
    void SwitchNotifications(bool isOn);

    // Three or four cards at once, or one after the other.
    bool IsOneRowOn() const;
    void OnOneRow(bool isOn);

    // Whether cars stand in the ranks; from the next room on.
    bool IsDriveByOn() const;
    void OnDriveBy(bool isOn);

    bool IsSharingEnabled() const;
    void EnableSharing(bool isOn);

    bool MayDeleteAccount() const;

    bool IsFullScreen() const;
    void FullScreenMode();
    void OpenHomePage();
    // Asks first when a round would be lost.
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
