/*
 * Runs the profile tab of the player's own passport. On loading, it describes the player from the
 * local features, fills the card, and subscribes to changes so that edits made in other popups
 * appear at once. The buttons hand over to the edit profile feature, except for the visibility,
 * which is changed in place and taken back if the server refuses. Badges that have risen are
 * counted on the tab's button until the tab is shown, which animates them and clears the count.
 */
#include "game/profile/passport/profile_tab.h"

#include "framework/states/fsm.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "game/daubers/dauber_feature.h"
#include "game/guide/tooltip_feature.h"
#include "game/player/user_level_feature.h"
#include "game/player/user_state_feature.h"
#include "game/profile/achievements/badge_feature.h"
#include "game/profile/edit_profile_feature.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace Engine {

REGISTER_SCREEN(PassportProfileTabView, PassportProfileTabController);

void PassportProfileTabController::OnViewLoaded() {
    InjectData(std::make_shared<const PassportProfileData>(Describe()));
    // Must follow InjectData, which shows the picture in the data. Describe leaves that one empty,
    // so it would replace the player's own.
    View()->ProfilePicture()->ShowOwn();
    FollowChanges();
    const auto profile = GetFeature<EditProfileFeature>();
    Keep(View()->_profileAvatarBtn->OnClick.Subscribe([profile] { profile->ShowAvatarSelectionPopup(); }));
    Keep(View()->_editProfileBtn->OnClick.Subscribe([this, profile] {
        // A guide asks the player to press this button: mark that guide as completed. Stop the other guides, because
        // they point at this page. They are shown when the player opens the passport again.
        const auto guides = GetFeature<TooltipFeature>();
        guides->MarkGuideCompleted("newlobby_passport2");
        guides->ForcefullyStop({"newlobby_passport3", "newlobby_passport5"});
        profile->ShowEditProfileNestedPopup();
    }));
    Keep(View()->_countryBtn->OnClick.Subscribe([profile] { profile->ShowFlagSelectionPopup(); }));
    Keep(View()->ProfileVisibilityButton()->Button()->OnClick.Subscribe([this] { ChangeVisibility(); }));
    ShowGuides();
}

// The nickname and country come from the edit profile feature, the same one whose changes
// FollowChanges listens to, so the first values and the later ones have one source.
PassportProfileData PassportProfileTabController::Describe() const {
    const auto& player = GetFeature<UserStateFeature>()->UserStateBefore().base_info();
    const auto profile = GetFeature<EditProfileFeature>();
    return {.UserId = player.id(),
        .Name = profile->Nickname(),
        .Xp = GetFeature<UserLevelFeature>()->UserExp(),
        .ProfileVisibility = static_cast<PassportViewPermission>(player.passport_view_permission_id()),
        .CountryId = profile->CountryId(),
        .DauberId = player.dauber_id(),
        .DauberColorId = player.dauber_color_id()};
}

// Each change updates just its own part of the card, so the data injected at the start goes out of
// date and must not be read for current values.
void PassportProfileTabController::FollowChanges() {
    const auto profile = GetFeature<EditProfileFeature>();
    Keep(profile->OnNicknameChanged.Subscribe([this](const std::string& name) { View()->SetNickname(name); }));
    Keep(profile->OnCountryChanged.Subscribe([this](int countryId) { View()->SetCountry(countryId); }));
    const auto daubers = GetFeature<DauberFeature>();
    Keep(daubers->OnDauberUpdated.Subscribe(
        [this, daubers] { View()->SetDauber(daubers->GetCurrentDaub(), daubers->GetCurrentDaubColor()); }));
    Keep(GetFeature<BadgeFeature>()->OnPendingBadgeAnimationAdded.Subscribe([this] { CountRisenBadges(); }));
    // The event reports only badges added from now on. This counts those already waiting.
    CountRisenBadges();
}

void PassportProfileTabController::CountRisenBadges() {
    View()->TabButton()->SetCount(std::ssize(GetFeature<BadgeFeature>()->PendingBadgeAnimations()));
}

// Shows the new choice without waiting for the server. The player can change it again in the meantime.
void PassportProfileTabController::ChangeVisibility() {
    const auto button = View()->ProfileVisibilityButton();
    // Pressing the button steps through the choices in the order of its states.
    const PassportViewPermission chosen = button->Next();
    button->Select(chosen);
    GetFeature<PassportFeature>()->UpdateProfileVisibility(
        chosen, WhileAlive([this, button, chosen](const Result<>& answer) {
            if (answer.Success()) return;
            GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
            // Takes back only the choice that failed. If the player has pressed again since, the
            // button shows a newer choice, whose own answer will decide. Otherwise it returns to
            // the stored permission, which changes only when the server accepts a choice.
            if (button->Current() == chosen)
                button->Select(
                    static_cast<PassportViewPermission>(GetFeature<UserStateFeature>()->GetPassportViewPermission()));
        }));
}

void PassportProfileTabController::ShowTab() {
    BaseTabController::ShowTab();
    const auto badges = GetFeature<BadgeFeature>();
    // The pending list gives the former tiers, so it must be read before it is cleared. The result
    // holds the views and their target tiers, and does not need the list afterwards.
    auto rising = View()->ShowBadges(badges->GetBadges(), badges->PendingBadgeAnimations());
    badges->ClearPendingAnimations();
    // Counts again after clearing, since the event reports only additions. This takes the number
    // off the tab's button.
    CountRisenBadges();
    // The animation starts from the former tiers that ShowBadges has just put into the views.
    if (!rising.empty()) Create<BadgeAnimationController>()->Init(std::move(rising), View()->GetObject());
}

void PassportProfileTabController::ShowGuides() {
    const bool isInLobby = Fsm()->CurrentState()->Is(StateId::Lobby);
    // Whether the player is in the lobby is found out once and passed along with every guide.
    const auto guide = [&](const char* id, int priority, std::vector<stage::Ref<stage::RectTransform>> elements) {
        GetFeature<TooltipFeature>()->ShowTooltip(
            {.TooltipId = id, .Priority = priority, .HighlightedElements = std::move(elements)}, isInLobby);
    };
    // Highlights nothing. The priorities fall from 9 to 7 in the order of the guides, and the
    // popup's own guide for the collections tab follows with 4.
    guide("newlobby_passport1", 9, {});
    guide("newlobby_passport2", 8, {View()->_editProfileBtn->GetRect()});
    guide("newlobby_passport3", 7, {View()->BadgeHolder()->GetRect()});
}

// Stops the guides started by ShowGuides, two of which highlight parts of this view. The popup
// stops its own guide itself.
void PassportProfileTabController::OnChildrenDisposed() {
    GetFeature<TooltipFeature>()->ForcefullyStop({"newlobby_passport1", "newlobby_passport2", "newlobby_passport3"});
}

}  // namespace Engine
