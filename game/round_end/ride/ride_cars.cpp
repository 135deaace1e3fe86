#include "game/round_end/ride/ride_cars.h"

#include "framework/texts/player_texts.h"
#include "game/garage/car_avatar.h"
#include "game/garage/garage_feature.h"
#include "game/player/user_state_feature.h"
#include "game/round_end/end_game_summary_feature.h"
#include "game/round_end/ride/ride_cars_view.h"
#include "game/round_end/ride/ride_speed.h"
#include "game/round_end/room_leader_board_feature.h"

namespace Engine {

REGISTER_SCREEN(OvertakenCarView, OvertakenCarController);
REGISTER_SCREEN(PolePositionView, PolePositionController);

namespace {

constexpr int LongestName = 14;

// Nothing where nobody came in, and for a summary of another round.
const pellavo::NewPlayerJoin* FindHolder(const RoomLeaderBoardFeature& board, const EndGameSummaryFeature& summary,
                                         int place) {
    if (!board.Data() || !summary.Data().IsOfThisRound) return nullptr;
    const auto holder = board.Data()->BingoPlaces.find(place);
    return holder == board.Data()->BingoPlaces.end() ? nullptr : &holder->second;
}

}  // namespace

void OvertakenCarController::OnViewLoaded() {
    const auto board = GetFeature<RoomLeaderBoardFeature>();
    const auto best = board->TryGetUserPlace();
    if (!best) return;
    const auto show = [&](int place, const stage::Ref<stage::RectTransform>& container) {
        const auto* holder = FindHolder(*board, *GetFeature<EndGameSummaryFeature>(), place);
        if (!holder || !holder->setting().has_cosmetics()) return;
        if (auto cosmetics = GetFeature<GarageFeature>()->FromSharedCosmetics(holder->setting().cosmetics()))
            Create<CarAvatarController>()->Init(std::move(cosmetics), container,
                                                {.Animation = CarAvatarAnimation::street,
                                                 .Location = CarAvatarLocation::Street,
                                                 .Driver = PlayerPicture::Of(*holder)});
    };
    show(*best + 2, View()->firstOvertakenCar);
    show(*best + 1, View()->secondOvertakenCar);
}

void OvertakenCarController::PlayAnimation() {
    stage::RectTransform& cars = *View()->GetRect();
    const float way = cars.GetObject().Parent()->GetRect()->Width() + 2 * cars.Width();
    Tweens().Register(stage::Tween::MoveAnchoredX(&cars, cars.AnchoredPosition().x - way,
                                                  RideSpeed::Of(*View()).Seconds(View()->_duration)));
}

void PolePositionController::OnViewLoaded() {
    const auto* holder =
        FindHolder(*GetFeature<RoomLeaderBoardFeature>(), *GetFeature<EndGameSummaryFeature>(), View()->_place);
    View()->GetObject().SetActive(holder != nullptr);
    if (!holder) return;
    View()->playerNickname->SetText(NameUtils::ForLabel(holder->name(), LongestName));
    const bool isLocalPlayer = holder->setting().user_id() == GetFeature<UserStateFeature>()->GetUserId();
    View()->_isLocalPlayer->SetActive(isLocalPlayer);
    // The player knows his own car best.
    const auto garage = GetFeature<GarageFeature>();
    std::optional<CarAvatarCosmetics> cosmetics;
    if (holder->setting().has_cosmetics())
        cosmetics = isLocalPlayer ? garage->GetCurrentCarCosmetics()
                                  : garage->FromSharedCosmetics(holder->setting().cosmetics());
    View()->profilePictureView->GetObject().SetActive(!cosmetics);
    PlayerPicture himself = PlayerPicture::Of(*holder);
    // The ride is no moment for his passport.
    himself.UserId = 0;
    if (!cosmetics) return View()->profilePictureView->Show(std::move(himself));
    Create<CarAvatarController>()->Init(std::move(cosmetics), View()->avatarContainer, {.Driver = std::move(himself)});
}

}  // namespace Engine
