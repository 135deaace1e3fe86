/*
 * Fills the settings popup and connects its controls to the features behind them. Once the view is
 * loaded, the controller sets up sound, game and account in turn: it shows the current values,
 * then subscribes to changes, which go to SettingsFeature, the sound service or RoomScreenFeature.
 * It keeps no copy of a setting. Subscriptions are handed to Keep, and Bind skips controls that
 * the view doesn't have. Full screen can also change from outside the popup, so that state is read
 * again and again while the popup is open.
 */
#include "game/settings/settings_popup.h"

#include "framework/assets/asset_delivery.h"
#include "framework/core/mono_service.h"
#include "framework/platform/device_service.h"
#include "framework/platform/facebook_service.h"
#include "framework/ui/shown.h"
#include "framework/ui/sound_service.h"
#include "framework/ui/widgets/slider_button.h"
#include "game/loyalty/loyalty_feature.h"
#include "game/room/room_screen_feature.h"
#include "game/session/login_feature.h"
#include "game/settings/settings_feature.h"
#include "stage/core/stage.h"
#include "stage/screen/text.h"
#include "stage/system/format.h"
#include "stage/system/preferences.h"
#include "stage/widgets/button.h"
#include "stage/widgets/double_tap.h"
#include "stage/widgets/toggle.h"

namespace Engine {

// A toggle that switches between two themes for the rooms.
class SettingsRoomThemeToggle final : public BaseView<> {
public:
    stage::Ref<stage::Toggle> _toggle;
    // Both positions name a theme, so switching off is a choice of its own and not the lack of
    // one.
    std::string _roomThemeNameToggleOn, _roomThemeNameToggleOff;
    STAGE_DESCRIBE(SettingsRoomThemeToggle, (BaseView<>), _toggle, _roomThemeNameToggleOn, _roomThemeNameToggleOff)
};
STAGE_REGISTER(SettingsRoomThemeToggle);

// Presses of the buttons for sign-in, sign-out, account deletion and support need no code here: the buttons' templates
// name their actions.
class SettingsView final : public BasePopupView<> {
public:
    // _voiceGender is on for the male voice and off for the female one.
    stage::Ref<stage::Toggle> _sound, _music, _voice, _voiceGender;
    stage::Ref<SliderButton> _musicVolumeBtn, _sfxVolumeBtn, _voiceVolumeBtn;
    // Seconds.
    float _musicVolumChangeTime = 0.2f;

    stage::Ref<stage::Toggle> _notificationsMobile, _winnersDriveBy, _oneRow;
    std::vector<stage::Ref<SettingsRoomThemeToggle>> _roomThemeToggles;
    // Shown only on phones and tablets.
    stage::Ref<stage::Object> _mobilePart;
    stage::Ref<stage::Button> _fullscreen;
    // ShowFullScreen shows exactly one of these two at a time.
    stage::Ref<stage::Object> _fullscreenActive, _fullscreenUnactive;

    stage::Ref<stage::Text> _userId;
    stage::Ref<stage::Button> _homePage, _backToLobby;
    stage::Ref<stage::Text> _supportBtnText;
    // ShowAccount picks the second text for players with premium support.
    std::string _support = "Support", _vipSupport = "VIP Support";
    stage::Ref<stage::Object> _logout, _loginFacebook, _deleteAccount;

    STAGE_DESCRIBE(SettingsView, (BasePopupView<>), _sound, _music, _voice, _voiceGender, _musicVolumeBtn,
        _sfxVolumeBtn, _voiceVolumeBtn, _musicVolumChangeTime, _notificationsMobile, _winnersDriveBy, _oneRow,
        _roomThemeToggles, _mobilePart, _fullscreen, _fullscreenActive, _fullscreenUnactive, _userId, _homePage,
        _backToLobby, _supportBtnText, _support, _vipSupport, _logout, _loginFacebook, _deleteAccount)
};
REGISTER_SCREEN(SettingsView, SettingsPopupController);

namespace {

// Shows the current value before it subscribes, so that `onChange` isn't called for it.
stage::Subscription Bind(const stage::Ref<stage::Toggle>& toggle, bool isOn, std::function<void(bool)> onChange) {
    // An absent toggle gives an empty subscription, so callers can pass the result to Keep without
    // a check of their own.
    if (!toggle) return {};
    toggle->SetOnSilently(isOn);
    return toggle->OnValueChanged.Subscribe(std::move(onChange));
}

// The value goes in before the subscription, so `onChange` isn't called for it, whether or not
// InjectSliderValue raises the event.
stage::Subscription Bind(const stage::Ref<SliderButton>& slider, float value, std::function<void(float)> onChange) {
    if (!slider) return {};
    slider->InjectSliderValue(value);
    return slider->OnValueChanged.Subscribe(std::move(onChange));
}

// A button has no value to show, so this overload only subscribes.
stage::Subscription Bind(const stage::Ref<stage::Button>& button, std::function<void()> onClick) {
    return button ? button->OnClick.Subscribe(std::move(onClick)) : stage::Subscription();
}

bool IsMobile(PlatformType platform) { return platform == PlatformType::Android || platform == PlatformType::iOS; }

}  // namespace

void SettingsPopupController::OnViewLoaded() {
    ShowSound();
    ShowGame();
    ShowAccount();
}

// Save only now: a slider reports many values while it is dragged.
void SettingsPopupController::OnPreClose() { stage::Get<stage::Preferences>().Save(); }

void SettingsPopupController::ShowSound() {
    const auto settings = GetFeature<SettingsFeature>();
    const auto sounds = GetSoundService();
    const AudioSwitchSettings switches = sounds->GetAudioSwitchSettings();
    // The switches go through SettingsFeature, which also reports them. The volume sliders below
    // call the sound service directly, so the many values of a drag don't each become a settings
    // event.
    Keep(Bind(View()->_sound, switches.IsSoundOn, [settings](bool isOn) { settings->SwitchSound(isOn); }));
    Keep(Bind(View()->_music, switches.IsMusicOn, [settings](bool isOn) { settings->SwitchMusic(isOn); }));
    Keep(Bind(View()->_voice, switches.IsVoiceOn, [settings](bool isOn) { settings->SwitchVoice(isOn); }));
    Keep(Bind(View()->_voiceGender, switches.IsVoiceMale, [settings](bool isMale) { settings->SwitchGender(isMale); }));
    // The fade time is copied once, when the popup is set up: 0.2 seconds unless the view says
    // otherwise. Only music takes one; effects and voices change without it.
    Keep(Bind(View()->_musicVolumeBtn, sounds->MusicUserModifier(),
        [sounds, fade = View()->_musicVolumChangeTime](float volume) { sounds->ChangeMusicVolume(volume, fade); }));
    Keep(Bind(
        View()->_sfxVolumeBtn, sounds->SfxUserModifier(), [sounds](float volume) { sounds->ChangeSfxVolume(volume); }));
    Keep(Bind(View()->_voiceVolumeBtn, sounds->VoiceUserModifier(),
        [sounds](float volume) { sounds->ChangeVoiceVolume(volume); }));
}

void SettingsPopupController::ShowGame() {
    const auto settings = GetFeature<SettingsFeature>();
    // This only shows or hides the part. The controls below are bound on every platform.
    SetShown(View()->_mobilePart, IsMobile(GetService<DeviceService>()->CurrentPlatform()));
    // One toggle stands for two stored settings and shows on only if both are on. For example, 1
    // and 0 shows off; switching it on then stores 1 for both.
    Keep(Bind(View()->_notificationsMobile,
        settings->IsNotificationsEnabled() && settings->IsBuddyNotificationsEnabled(),
        [settings](bool isOn) { settings->SwitchNotifications(isOn); }));
    Keep(Bind(View()->_oneRow, settings->IsOneRowOn(), [settings](bool isOn) { settings->OnOneRow(isOn); }));
    Keep(Bind(View()->_winnersDriveBy, settings->IsDriveByOn(), [settings](bool isOn) { settings->OnDriveBy(isOn); }));
    const auto screens = GetFeature<RoomScreenFeature>();
    // Each entry compares the one chosen theme with its own name for "on". If the chosen theme is
    // neither of its two names, the toggle shows off, although its name for "off" isn't chosen
    // either.
    for (const auto& theme : View()->_roomThemeToggles)
        Keep(Bind(
            theme->_toggle, screens->ChosenRoomTheme() == theme->_roomThemeNameToggleOn, [screens, theme](bool isOn) {
                screens->SetRoomTheme(isOn ? theme->_roomThemeNameToggleOn : theme->_roomThemeNameToggleOff);
            }));

    Keep(Bind(View()->_fullscreen, [settings] {
        settings->FullScreenMode();
        // Ignore the second press of a double tap: it would undo the first, or press another button that is there now.
        stage::Get<stage::DoubleTap>().NoteNewFront();
    }));
    // FullScreenMode raises this right after it has changed the window, so the marks follow a
    // press at once and don't wait for the next slow update.
    Keep(settings->FullScreenChanged.Subscribe([this] { ShowFullScreen(); }));
    // Check regularly: the player can also change to full screen and back with the window's own buttons.
    Keep(GetMonoService()->OnSlowUpdate.Subscribe([this](double) { ShowFullScreen(); }));
    ShowFullScreen();
}

// Reads the window anew on each call and changes nothing but the two marks, so it can be called as
// often as needed.
void SettingsPopupController::ShowFullScreen() {
    const bool isFull = GetFeature<SettingsFeature>()->IsFullScreen();
    SetShown(View()->_fullscreenActive, isFull);
    SetShown(View()->_fullscreenUnactive, !isFull);
}

void SettingsPopupController::ShowAccount() {
    const auto settings = GetFeature<SettingsFeature>();
    const auto login = GetFeature<LoginFeature>();

    const int buildId = settings->GetConfigResolver()->GetClientConfig().BuildID;
    // The cast gives null if the asset service is of another type. The assets' build number is
    // then shown as 0.
    const auto assets = std::dynamic_pointer_cast<AssetBundlesService>(GetAssetBundlesService());
    // Staff accounts also see the build number of the assets.
    const char* const line = login->IsSystemUser() ? "User: {0} Version: {1} {2}-{3}" : "User: {0} Version: {1}-{2}";
    // Both lines get the same four values; the shorter one has no {3} and so leaves out the
    // assets' number. With user 7, version 1.2, build 30 and assets 45, staff see "User: 7
    // Version: 1.2 30-45" and others see "User: 7 Version: 1.2-30".
    if (View()->_userId)
        View()->_userId->SetText(
            stage::Format(line, login->UserId(), GetService<DeviceService>()->Info().ClientVersion(), buildId,
                assets ? assets->BundleManifestBuildId() : 0));
    Keep(Bind(View()->_homePage, [settings] { settings->OpenHomePage(); }));
    Keep(Bind(View()->_backToLobby, [settings] { settings->BackToLobby(); }));
    if (View()->_supportBtnText)
        View()->_supportBtnText->SetText(
            GetFeature<LoyaltyFeature>()->PremiumSupport() ? View()->_vipSupport : View()->_support);

    SetShown(View()->_deleteAccount, settings->MayDeleteAccount());
    // Sign-out and sign-in are never shown together. Both are hidden if the player isn't signed in
    // with Facebook and Facebook isn't available.
    SetShown(View()->_logout, login->IsFacebookLogin());
    SetShown(View()->_loginFacebook, !login->IsFacebookLogin() && GetService<FacebookService>()->IsAvailable());
}

}  // namespace Engine
