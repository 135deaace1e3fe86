/*
 * Displays a player's picture and turns a press on it into an event with the player's id. Show and
 * ShowOwn store whom to display in _player, and Load requests the sprite from
 * ProfilePictureFeature. An answer is applied only if _player still equals the player it was
 * requested for, so late answers for an earlier one are dropped.
 */
#include "game/player/profile_picture.h"

#include "game/player/profile_picture_feature.h"
#include "game/player/user_state_feature.h"
#include "protocol/cmdDataNewPlayerJoin.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace Engine {

STAGE_REGISTER(ProfilePictureView);

PlayerPicture PlayerPicture::Of(const pellavo::NewPlayerJoin& player) {
    return {.PictureId = player.profilepicture(),
        .Fbuid = player.fbuid(),
        .FileName = player.profile_image_name(),
        .UserId = player.setting().user_id()};
}

void ProfilePictureView::Show(PlayerPicture player) {
    // Stops following the local player's picture; otherwise a later change of it would replace
    // this player.
    _ownPicture = {};
    // The exchange returns the old player, which is compared with the new one. The same player is
    // loaded again only if no sprite is set yet, so refreshing a list with equal data requests
    // nothing.
    if (std::exchange(_player, std::move(player)) != _player || !_picture->GetSprite()) Load();
}

void ProfilePictureView::ShowOwn() {
    // Leaves UserId at 0, so Load disables the button on the player's own picture.
    const auto show = [this](const std::string& pictureId) {
        _player = {
            .PictureId = pictureId, .Fbuid = GetFeature<UserStateFeature>()->UserStateBefore().base_info().fbuid()};
        Load();
    };
    show(GetFeature<UserStateFeature>()->UserStateBefore().base_info().profilepicture());
    _ownPicture = GetFeature<UserStateFeature>()->OnProfilePictureChanged.Subscribe(show);
}

void ProfilePictureView::Load() {
    // If there is no passport to open, disable the button on the picture, so that a button behind it receives the
    // press.
    _button->GetObject().SetActive(_player.UserId != 0);
    // One subscription is enough for all later loads, because the handler reads _player at the
    // time of the press.
    if (!_press.IsActive())
        _press = _button->OnClick.Subscribe(
            [this] { GetFeature<ProfilePictureFeature>()->OnPressed.Raise(_player.UserId); });

    // The answer may come after the view is gone, hence the Ref and its check instead of a bare
    // this.
    const auto show = [view = stage::Ref<ProfilePictureView>(this), player = _player](const auto& picture) {
        if (view && view->_player == player) view->_picture->SetSprite(picture);
    };
    constexpr float SmallPicture = 128;
    using Resolution = FacebookProfilePictureResolution;
    GetFeature<ProfilePictureFeature>()->FetchProfilePicture(
        _player, show, show, GetRect()->Width() > SmallPicture ? Resolution::High : Resolution::Normal);
}

// The handlers of both subscriptions capture this, so they are released before the view goes away.
void ProfilePictureView::OnBaseMonoDestroy() {
    _ownPicture = {};
    _press = {};
    BaseView::OnBaseMonoDestroy();
}

}  // namespace Engine

namespace stage {

STAGE_COMPILE(Engine::ProfilePictureView);

}  // namespace stage
