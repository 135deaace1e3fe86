/*
 * Opens passports on request, either through the bound action or when a profile picture is
 * pressed. Both ways load the dauber configurations first, because the card asks for a sprite and
 * a colour as soon as it gets its data. The player's own popup then opens without data and gathers
 * it itself, while another player's passport is fetched from the server, turned into a
 * PassportProfileData and handed to its popup. The feature also sends the player's choice of who
 * may see the passport, and keeps the countries drawn for bots.
 */
#include "game/profile/passport/passport_feature.h"

#include "framework/core/action_service.h"
#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "game/daubers/dauber_feature.h"
#include "game/player/profile_picture_feature.h"
#include "game/player/user_state_feature.h"
#include "game/profile/passport/passport_popup.h"
#include "game/profile/passport/passport_profile_data.h"
#include "game/round/room_leader_board_feature.h"
#include "game/session/bingo_actions.h"
#include "protocol/cmdDataPassportFetch.pb.h"
#include "protocol/cmdDataPassportUpdatePermissionView.pb.h"
#include "stage/core/stage.h"
#include "stage/system/random.h"

namespace Engine {

namespace {

// CountryOfBot picks from these by index and takes the bound from the array's size, so entries can
// be added or removed without other changes.
constexpr int AvailableBotsCountries[] = {2, 7, 11, 13, 17, 14, 18, 21, 23, 32, 39, 47, 50, 52, 52, 56, 57, 58, 60, 65,
    66, 69, 71, 76, 78, 80, 103, 104, 106, 111, 110, 115, 134, 142, 180, 190, 198, 202, 234, 226, 231};
// One out of this many bots has no country.
constexpr int BotsForOneWithoutCountry = 5;

// Copies the answer, so that the popup does not depend on the message after the callback has
// returned.
PassportProfileData ToProfile(const pellavo::PassportFetchResponse& passport) {
    PassportProfileData data{
        .UserId = passport.userid(),
        .Name = passport.displayname(),
        .Xp = passport.xp(),
        .ProfileVisibility = static_cast<PassportViewPermission>(passport.passportviewpermissionid()),
        .CountryId = passport.countryid(),
        .AchievementPoints = passport.accomplishmentpoints(),
        .DauberId = passport.dauberid(),
        .DauberColorId = passport.daubercolorid(),
        .Picture = {.PictureId = passport.profilepicture(),
            .Fbuid = passport.fbuid(),
            .FileName = passport.profilepicturefilename()},
        .Badges = {passport.badges().begin(), passport.badges().end()},
        .Cosmetics = passport.cosmetics(),
    };
    // The dictionary is filled through Set, one id and amount at a time, so it cannot be part of
    // the initializer above.
    for (const auto& collectible : passport.collectibles())
        data.Collectibles.Set(collectible.collectibleid(), collectible.amount());
    return data;
}

}  // namespace

void PassportFeature::Initialize() {
    GetService<IActionService>()->BindAction(
        BingoActions::ShowPassportPopup, [this](ResultCallback done) { ShowPassport(std::move(done)); });
    // The pressed picture may be the player's own. ShowFriendPassport sorts that out, so no check
    // is needed here.
    Keep(GetFeature<ProfilePictureFeature>()->OnPressed.Subscribe([this](int userId) { ShowFriendPassport(userId); }));
}

void PassportFeature::ShowPassport(ResultCallback onComplete) {
    GetFeature<DauberFeature>()->LoadConfigurations(WhileAlive([this, onComplete = std::move(onComplete)](
                                                                   const Result<>& loaded) {
        // On success the popup service takes over onComplete, which may be empty. On failure no
        // popup opens, so the callback is called below with the failed result.
        if (loaded.Success())
            return GetPopupService()->Show(Create<PassportPopupController>(), PopupDisplayMode::Regular, onComplete);
        GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
        if (onComplete) onComplete(loaded);
    }));
}

void PassportFeature::ShowFriendPassport(int userId, ResultCallback onComplete) {
    // This comes before the loading flag is looked at, so the player's own passport opens even
    // while another one is loading, and does not set the flag.
    if (userId == GetFeature<UserStateFeature>()->GetUserId()) return ShowPassport(std::move(onComplete));
    // Sets the flag and reads its former value in one step. A call that is dropped here does not
    // call its onComplete.
    if (std::exchange(_isShowingFriend, true)) return;
    OperationsQueue()
        .Do([this](ResultCallback done) { GetFeature<DauberFeature>()->LoadConfigurations(std::move(done)); })
        .Then([this, userId](ResultCallback done) { FetchAndShow(userId, std::move(done)); })
        .Finally(WhileAlive([this, userId, onComplete = std::move(onComplete)](const Result<>& result) {
            // Cleared on success and failure alike, otherwise no other passport could be opened
            // again. It comes before onComplete, so that the callback may open the next one.
            _isShowingFriend = false;
            if (result.Failed()) {
                Debugger::Log("[Feature][Passport] Could not show Passport", "user: " + std::to_string(userId));
                GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
            }
            if (onComplete) onComplete(result);
        }))
        .Run("Load Buddy Passport");
}

void PassportFeature::FetchAndShow(int userId, ResultCallback onComplete) {
    pellavo::PassportFetchRequest request;
    request.set_userid(userId);
    GetSocketService()->Emit<pellavo::PassportFetchResponse>(
        request, WhileAlive([this, onComplete = std::move(onComplete)](const auto& answer) {
            // Shows no alert here: the failure goes to the Finally step of ShowFriendPassport,
            // which logs it and alerts the player. The callback is called without a check, so
            // callers must pass one.
            if (answer.Failed()) return onComplete(answer);
            PassportProfileData data = ToProfile(answer.Data());
            // Replaces the country from the answer. This has to happen before the data is moved
            // into the controller.
            if (GetFeature<RoomLeaderBoardFeature>()->ShouldShowUserAsBot(data.UserId))
                data.CountryId = CountryOfBot(data.UserId);
            GetPopupService()->Show(
                Create<PassportBuddyPopupController>(std::move(data)), PopupDisplayMode::OnTopShowPrevious, onComplete);
        }));
}

int PassportFeature::CountryOfBot(int userId) {
    // Adds the bot with country 0, which stands for no country, unless it is already known. A
    // known bot keeps its entry, even if that is 0, and nothing is drawn again.
    const auto [seen, isNew] = _seenBotsCountries.try_emplace(userId, 0);
    auto& random = stage::Get<stage::Random>();
    // With 5, a draw of 0 leaves the new bot without a country, and draws of 1 to 4 go on to pick
    // one, so four in five get a country.
    if (isNew && random.Range(0, BotsForOneWithoutCountry) != 0)
        seen->second = AvailableBotsCountries[random.Range(0, static_cast<int>(std::size(AvailableBotsCountries)))];
    return seen->second;
}

void PassportFeature::UpdateProfileVisibility(PassportViewPermission permission, ResultCallback onComplete) {
    pellavo::PassportUpdatePermissionViewRequest request;
    request.set_code(static_cast<int>(permission));
    _choices.Emit<pellavo::PassportUpdatePermissionViewResponse>(
        *this, request, [this, permission, onComplete = std::move(onComplete)](const Result<>& answer) {
            // The stored permission changes only once the server has accepted it. The profile tab
            // relies on this when it returns to the stored value after a failure. It is set before
            // onComplete, so the callback already sees the new value.
            if (answer.Success())
                GetFeature<UserStateFeature>()->SetPassportViewPermission(static_cast<int>(permission));
            if (onComplete) onComplete(answer);
        });
}

}  // namespace Engine
