#include "game/round_end/ride/ride_cars.h"

#include <vector>

#include "framework/texts/player_texts.h"
#include "game/cars/car_avatar.h"
#include "game/cars/garage_feature.h"
#include "game/player/user_state_feature.h"
#include "game/round/end_game_summary_feature.h"
#include "game/round/room_leader_board_feature.h"
#include "game/round_end/ride/ride_cars_view.h"
#include "game/round_end/ride/ride_speed.h"

namespace Engine {

REGISTER_SCREEN(OvertakenCarView, OvertakenCarController);
REGISTER_SCREEN(PolePositionView, PolePositionController);

namespace {

constexpr int LongestNameOnPodium = 14;

}  // namespace

void OvertakenCarController::OnViewLoaded() {
    // Show no other cars if the summary belongs to an earlier round: the leaderboard contains only the players of the
    // latest round.
    if (!GetFeature<EndGameSummaryFeature>()->Data().IsOfThisRound) return;
    const auto& board = GetFeature<RoomLeaderBoardFeature>()->Data();
    if (!board) return;
    // Find the players whose places are behind the player's best one. Leave out the player, and list other players with
    // several places in a row only once.
    std::vector<const pellavo::NewPlayerJoin*> behind;
    bool isBehind = false;
    for (const auto& [place, holder] : board->BingoPlaces) {
        const int id = holder.setting().user_id();
        if (id == GetFeature<UserStateFeature>()->GetUserId()) isBehind = true;
        else if (isBehind && (behind.empty() || behind.back()->setting().user_id() != id)) behind.push_back(&holder);
    }
    const auto show = [&](std::size_t place, const stage::Ref<stage::RectTransform>& container) {
        if (place >= behind.size()) return;
        const pellavo::NewPlayerJoin& player = *behind[place];
        if (!player.setting().has_cosmetics()) return;
        if (auto cosmetics = GetFeature<GarageFeature>()->FromSharedCosmetics(player.setting().cosmetics()))
            Create<CarAvatarController>()->Init(std::move(cosmetics), container,
                {.Animation = CarAvatarAnimation::street,
                    .Location = CarAvatarLocation::Street,
                    .Driver = PlayerPicture::Of(player)});
    };
    show(1, View()->firstOvertakenCar);
    show(0, View()->secondOvertakenCar);
}

void OvertakenCarController::PlayAnimation() {
    stage::RectTransform& cars = *View()->GetRect();
    const float way = cars.GetObject().Parent()->GetRect()->Width() + 2 * cars.Width();
    Tweens().Register(stage::Tween::MoveAnchoredX(
        &cars, cars.AnchoredPosition().x - way, RideSpeed::Of(*View()).Seconds(View()->_duration))
                          .SetEase(stage::Ease::Linear));
}

void PolePositionController::OnViewLoaded() {
    const auto* const holder = GetFeature<EndGameSummaryFeature>()->Data().IsOfThisRound
                                   ? GetFeature<RoomLeaderBoardFeature>()->HolderOf(View()->_place)
                                   : nullptr;
    View()->GetObject().SetActive(holder != nullptr);
    if (!holder) return;
    View()->playerNickname->SetText(NameUtils::ForLabel(holder->name(), LongestNameOnPodium));
    const bool isLocalPlayer = holder->setting().user_id() == GetFeature<UserStateFeature>()->GetUserId();
    View()->_isLocalPlayer->SetActive(isLocalPlayer);
    // Take the player's own car from the garage, not from the leader board.
    const auto garage = GetFeature<GarageFeature>();
    std::optional<CarAvatarCosmetics> cosmetics;
    if (holder->setting().has_cosmetics())
        cosmetics = isLocalPlayer ? garage->GetCurrentCarCosmetics()
                                  : garage->FromSharedCosmetics(holder->setting().cosmetics());
    View()->profilePictureView->GetObject().SetActive(!cosmetics);
    PlayerPicture face = PlayerPicture::Of(*holder);
    // Remove the id, so that a tap on the picture doesn't open the player's passport. That would interrupt the ride.
    face.UserId = 0;
    if (!cosmetics) return View()->profilePictureView->Show(std::move(face));
    Create<CarAvatarController>()->Init(std::move(cosmetics), View()->avatarContainer, {.Driver = std::move(face)});
}

}  // namespace Engine
