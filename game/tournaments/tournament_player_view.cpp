#include "game/tournaments/tournament_player_view.h"

#include "framework/texts/currency_utils.h"
#include "framework/texts/player_texts.h"
#include "framework/ui/controller_factory.h"
#include "game/cars/car_avatar.h"
#include "game/cars/garage_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "protocol/cmdDataTournament.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

STAGE_REGISTER(TournamentStateHolderView);
STAGE_REGISTER(TournamentPlayerView);
STAGE_REGISTER(TournamentPlayerListView);

namespace {

constexpr std::size_t LongestNameInTournament = 18;
constexpr int Podium = 3;
// Seconds that a row shows the same player before it loads their car. This way, no cars are loaded while the player
// scrolls fast.
constexpr float SecondsToCar = 0.15f;

// Leaves out the user id, so that the picture isn't a button.
PlayerPicture PictureOf(const pellavo::TournamentPlayer& player) {
    return {.PictureId = player.profilepicture(), .Fbuid = player.fbuid()};
}

}  // namespace

void TournamentPlayerView::OnDataInjected() {
    const TournamentPlayerData& data = *Data();
    const pellavo::TournamentPlayer& player = *data.Player;
    const bool isTop = data.Rank <= Podium;
    playerStates->SetState(data.IsMe ? StateMe : isTop ? StateTop : StateRegular);
    rankStates->SetState(isTop ? data.Rank - 1 : RankOther);
    rankTxt->SetText(std::to_string(data.Rank));
    nameTxt->SetText(NameUtils::ForLabel(player.name(), LongestNameInTournament));
    pointsTxt->SetText(CurrencyUtils::InFull(data.Score));
    const std::pair reward(data.Reward, data.Multiplier);
    if (std::exchange(_reward, reward) != reward)
        GetService<InventoryBingoService>()->Display(RewardOf(data), *package);
    if (std::exchange(_userId, player.userid()) == player.userid()) return;
    // The leaderboard may contain an old picture and an old car of the player.
    if (data.IsMe) profilePicture->ShowOwn();
    else profilePicture->Show(PictureOf(player));
    RemoveCar();
    if (player.has_cosmetics())
        _wait = stage::Tween::Sequence().Wait(SecondsToCar).SetTarget(this).OnComplete([this] { ShowCar(); });
}

void TournamentPlayerView::ShowCar() {
    const pellavo::TournamentPlayer& player = *Data()->Player;
    const auto garage = GetFeature<GarageFeature>();
    const bool isMe = Data()->IsMe;
    const auto cosmetics = isMe ? garage->GetCurrentCarCosmetics() : garage->FromSharedCosmetics(player.cosmetics());
    if (!cosmetics) return;
    _car = GetControllerFactory()->Create<CarAvatarController>();
    _car->Init(cosmetics, carContainer,
        {.Location = CarAvatarLocation::Small, .Driver = isMe ? std::optional<PlayerPicture>() : PictureOf(player)});
}

void TournamentPlayerView::RemoveCar() {
    _wait.Kill();
    if (_car) std::exchange(_car, nullptr)->Dispose();
}

void TournamentPlayerView::OnBaseMonoDestroy() {
    RemoveCar();
    BaseView::OnBaseMonoDestroy();
}

}  // namespace Engine
