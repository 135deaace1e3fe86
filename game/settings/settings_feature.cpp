/*
 * Applies the player's settings and reports many of their changes as analytics events. Two
 * notification choices are kept here as numbers in the device's preferences; the other settings
 * are passed on to the sound service, the window or the feature that owns them, and the getters
 * here ask those same owners. Initialize loads the configuration first, then binds two actions,
 * fills in missing preferences and applies what the configuration demands. The popup is held only
 * weakly, so this class can find an open one without keeping a closed one alive.
 */
#include "game/settings/settings_feature.h"

#include "framework/core/ab_testing_service.h"
#include "framework/core/action_service.h"
#include "framework/net/bootstrap_loader.h"
#include "framework/platform/browser.h"
#include "framework/platform/device_service.h"
#include "framework/states/fsm.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/toaster_service.h"
#include "framework/ui/sound_service.h"
#include "game/friends/share_feature.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/room/hud/leader_board_car_feature.h"
#include "game/room/hud/room_popups.h"
#include "game/round/board_feature.h"
#include "game/round/room_data.h"
#include "game/round/room_feature.h"
#include "game/session/bingo_actions.h"
#include "game/session/bingo_analytics.h"
#include "game/session/state_ids.h"
#include "game/settings/settings_popup.h"
#include "stage/core/stage.h"
#include "stage/screen/window.h"
#include "stage/system/preferences.h"

namespace Engine {

STAGE_REGISTER(SettingsConfig);

namespace {

constexpr const char* ENABLE_NOTIFICATIONS = "enable_notifications";
constexpr const char* BUDDY_NOTIFICATIONS = "buddy_notifications";

// Asks for the key and not for its value, so that a stored 0 counts as a choice and isn't replaced
// by the default at the next start.
bool IsStored(const char* key) { return stage::Get<stage::Preferences>().Has(key); }

// Writes 1 or 0 and saves at once. SwitchNotifications therefore saves twice, once for each key.
void Store(const char* key, bool isOn) {
    auto& preferences = stage::Get<stage::Preferences>();
    preferences.SetInt(key, isOn ? 1 : 0);
    preferences.Save();
}

}  // namespace

std::string SettingsConfig::HomePage() const { return BootstrapLoader::RebaseToLogin(_homePage); }

void SettingsFeature::Initialize() {
    _config = GetConfig<SettingsConfig>();
    const auto actions = GetService<IActionService>();
    actions->BindAction(BingoActions::ShowSettingsMenu, [this](const ResultCallback& done) { ShowSettingsMenu(done); });
    // This action only stores the choice. Unlike SwitchNotifications, it sends no event and leaves
    // the toaster and the buddy notifications as they are.
    actions->BindAction(BingoActions::ToggleNotifications, [this](bool isOn, ResultCallback done) {
        EnableNotifications(isOn);
        done({});
    });

    if (!IsStored(ENABLE_NOTIFICATIONS)) EnableNotifications(true);
    // SetBuddyNotifications also emits an event, so a first start reports this default. The
    // popup's toggle needs both values to be on, so after a first start, with 1 and 0 stored, it
    // shows off.
    if (!IsStored(BUDDY_NOTIFICATIONS)) SetBuddyNotifications(false);
    // Read this after the defaults above are stored: on a first start, there is no value before
    // that.
    GetService<ToasterService>()->EnableNotification = IsNotificationsEnabled();
    // A flag that is true brings back a sound that the player had switched off, and reports it; if
    // the sound is already on, nothing is sent. A flag that is false leaves the player's choice
    // alone.
    if (_config->MusicAlwaysOn) SwitchMusic(true);
    if (_config->SfxAlwaysOn) SwitchSound(true);
    if (_config->VoiceAlwaysOn) SwitchVoice(true);
}

void SettingsFeature::OnDispose() { TryCloseSettingsPopup(); }

void SettingsFeature::ShowSettingsMenu(const ResultCallback& onComplete) {
    // The weak pointer can still lock after the popup has closed, as long as something else holds
    // the controller, so the state is checked as well.
    if (const auto open = _settingsPopupController.lock(); open && open->State() != PopupState::Closed) {
        if (onComplete) onComplete({});
        return;
    }
    const auto popup = Create<SettingsPopupController>();
    _settingsPopupController = popup;
    GetPopupService()->Show(popup, PopupDisplayMode::Regular, onComplete,
        PopupOptions{.AllowedStates = {StateId::Lobby, StateId::Saga, StateId::Room}});
}

void SettingsFeature::TryCloseSettingsPopup() {
    // Forget the popup before closing it, so that a call back into this method during Close finds
    // nothing left to close. The popup service is asked for only if the popup is still alive.
    const auto open = _settingsPopupController.lock();
    _settingsPopupController.reset();
    if (const auto popups = open ? GetPopupService() : nullptr) popups->Close(open->Id());
}

void SettingsFeature::SwitchSound(bool isOn) {
    const auto sounds = GetSoundService();
    // Without this check, setting the same value again would report a change that didn't happen.
    // Initialize relies on it at each start.
    if (sounds->GetAudioSwitchSettings().IsSoundOn == isOn) return;
    sounds->SetSoundEnabled(isOn);
    EmitAnalytics("sfx", isOn);
}

void SettingsFeature::SwitchMusic(bool isOn) {
    const auto sounds = GetSoundService();
    if (sounds->GetAudioSwitchSettings().IsMusicOn == isOn) return;
    sounds->SetMusicEnabled(isOn);
    EmitAnalytics("music", isOn);
}

void SettingsFeature::SwitchVoice(bool isOn) {
    const auto sounds = GetSoundService();
    if (sounds->GetAudioSwitchSettings().IsVoiceOn == isOn) return;
    sounds->SetVoiceEnabled(isOn);
    EmitAnalytics("narrator", isOn);
}

// Has no check for an unchanged value, so each call is reported. The event shares the type
// "narrator" with SwitchVoice: its active field still says whether the voice is on, and the extra
// gender field, "m" or "f", tells the two apart.
void SettingsFeature::SwitchGender(bool isMale) {
    const auto sounds = GetSoundService();
    sounds->SetVoiceGender(isMale);
    EmitAnalytics("narrator", sounds->GetAudioSwitchSettings().IsVoiceOn, isMale ? "m" : "f");
}

bool SettingsFeature::IsNotificationsEnabled() const {
    return stage::Get<stage::Preferences>().GetInt(ENABLE_NOTIFICATIONS) != 0;
}
void SettingsFeature::EnableNotifications(bool isOn) { Store(ENABLE_NOTIFICATIONS, isOn); }

bool SettingsFeature::IsBuddyNotificationsEnabled() const {
    // Only 1 counts as on here, and so does a missing key. Initialize stores 0 for a missing key,
    // so this default matters only before that.
    return stage::Get<stage::Preferences>().GetInt(BUDDY_NOTIFICATIONS, 1) == 1;
}
void SettingsFeature::SetBuddyNotifications(bool isOn) {
    Store(BUDDY_NOTIFICATIONS, isOn);
    EmitAnalytics("buddy notifications", isOn);
}

// For false, both keys become 0, the toaster is switched off, and two events go out:
// "notifications" and "buddy notifications". The toaster has its own flag, which must be set
// besides the preferences.
void SettingsFeature::SwitchNotifications(bool isOn) {
    EnableNotifications(isOn);
    EmitAnalytics("notifications", isOn);
    GetService<ToasterService>()->EnableNotification = isOn;
    SetBuddyNotifications(isOn);
}

bool SettingsFeature::IsOneRowOn() const { return GetFeature<BoardFeature>()->WantsOneRow(); }

void SettingsFeature::OnOneRow(bool isOn) {
    GetFeature<BoardFeature>()->SetOneRowSettings(isOn ? OneRowSettings::Enable : OneRowSettings::Disable);
    stage::Get<stage::Preferences>().Save();
    EmitAnalytics("mongol mode", isOn);  // the name of this setting in reports
}

bool SettingsFeature::IsDriveByOn() const { return GetFeature<LeaderBoardCarFeature>()->IsDriveByOn(); }
void SettingsFeature::OnDriveBy(bool isOn) {
    GetFeature<LeaderBoardCarFeature>()->SwitchDriveBy(isOn);
    EmitAnalytics("drive-by", isOn);
}

bool SettingsFeature::IsSharingEnabled() const { return GetFeature<ShareFeature>()->IsSharingEnabled(); }
void SettingsFeature::EnableSharing(bool isOn) { GetFeature<ShareFeature>()->EnableSharing(isOn); }

// The flag is needed in either case. With IsDebug false, Android gets false whatever the flag
// says; with IsDebug true, the flag alone decides, as it does on iOS.
bool SettingsFeature::MayDeleteAccount() const {
    const bool isOffered = GetService<DeviceService>()->CurrentPlatform() == PlatformType::iOS;
    return (isOffered || GetConfigResolver()->IsDebug()) &&
           GetService<ABTestingService>()->FlagEnabled("delete_account");
}

bool SettingsFeature::IsFullScreen() const { return stage::Get<stage::Window>().IsFullScreen(); }

// Starts from the window's present state, not from a remembered one, and reads it again for the
// event, so that the report tells what the window really did. Listeners are called before the
// event is sent.
void SettingsFeature::FullScreenMode() {
    auto& window = stage::Get<stage::Window>();
    window.SetFullScreen(!window.IsFullScreen());
    FullScreenChanged.Raise();
    EmitAnalytics("full-screen", window.IsFullScreen());
}

void SettingsFeature::OpenHomePage() { OpenURLUtils::OpenUrl(_config->HomePage()); }

void SettingsFeature::BackToLobby() {
    // The popup closes in every case, even if the player is then only asked whether to leave the
    // room.
    TryCloseSettingsPopup();
    // After a round, the player may still be in its room, even if they see another screen. GoToLobby leaves that room
    // first, so that they can enter another one.
    if (!GetService<ClientFSM>()->CurrentState()->Is(StateId::Room)) return GetFeature<LobbyRoomFeature>()->GoToLobby();
    const auto room = GetFeature<RoomFeature>();
    // In the room, only the Game substate asks first; from any other one, the player leaves at
    // once.
    if (room->CurrentRoomSubState() != RoomSubState::Game) return room->LeaveRoom();
    GetPopupService()->Show(Create<LeaveRoomConfirmationPopupController>(), {.AllowedStates = {StateId::Room}});
}

void SettingsFeature::EmitAnalytics(const std::string& type, bool isActive, const std::string& narratorGender) const {
    BingoAnalyticsService::Fields fields{{"type", type}, {"active", isActive}};
    // The field is left out if no gender is given. Only SwitchGender passes one.
    if (!narratorGender.empty()) fields.emplace("narrator_gender", narratorGender);
    GetService<BingoAnalyticsService>()->Emit(EventName::settings_change, EventCategory::completed, std::move(fields));
}

}  // namespace Engine
