// A row of a tournament's leaderboard, and the list, which may have thousands of rows.
#pragma once

#include <memory>
#include <utility>

#include "framework/engine.h"
#include "framework/ui/lists/pooled_list.h"
#include "game/inventory/rows/package_view.h"
#include "game/player/profile_picture.h"
#include "game/tournaments/tournament_data.h"
#include "stage/motion/tween.h"
#include "stage/screen/text.h"

namespace Engine {

class CarAvatarController;

// Shows one of the looks that the template lists, such as those for gold, silver and bronze.
class TournamentStateHolderView final : public BaseView<> {
    STAGE_DESCRIBE(TournamentStateHolderView, (BaseView<>))
};

class TournamentPlayerView final : public BaseView<const TournamentPlayerData> {
public:
    enum PlayerStates { StateMe, StateTop, StateRegular };
    enum RankStates { Rank1, Rank2, Rank3, RankOther };

private:
    void OnDataInjected() override;
    void OnBaseMonoDestroy() override;
    void ShowCar();
    void RemoveCar();

    stage::Ref<stage::Text> rankTxt, nameTxt, pointsTxt;
    stage::Ref<stage::RectTransform> carContainer;
    stage::Ref<ProfilePictureView> profilePicture;
    stage::Ref<PackageView> package;
    stage::Ref<TournamentStateHolderView> playerStates, rankStates;

    std::shared_ptr<CarAvatarController> _car;
    // The player and the prize that the row currently shows.
    int _userId = -1;
    std::pair<const pellavo::Items*, float> _reward;
    stage::Tween _wait;

    STAGE_DESCRIBE(TournamentPlayerView, (BaseView<const TournamentPlayerData>), rankTxt, nameTxt, pointsTxt,
        carContainer, profilePicture, package, playerStates, rankStates)
};

using TournamentPlayersPool = PooledLayoutController<const TournamentPlayerData, TournamentPlayerView>;
class TournamentPlayerListView final : public TournamentPlayersPool {
    STAGE_DESCRIBE(TournamentPlayerListView, (TournamentPlayersPool))
};

}  // namespace Engine
