// A season of the pass: a road of levels with prizes in up to three lanes, and how far the player has come on it.
//
// A new season needs a HighwayPassSeasonConfig, such as assets/season/LanternSeason.json, and a line in
// practice/features/season.cpp.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "stage/assets/asset.h"
#include "stage/core/describe.h"
#include "stage/core/enum.h"

namespace pellavo {
class HighwayPassClaimRewardsRequest;
class HighwayPassClaimRewardsResponse;
class HighwayPassIntroResponse;
class HighwayPassIntroResponse_HighwayPass_Level;
class Items;
}  // namespace pellavo

namespace Engine {

class GameContentShopPack;

// The lanes of the road. The free lane is open to everybody. Each of the others needs a pass.
enum class HWPDLRewardLayer { None = 0, Free = 2, Golden = 4, Diamond = 8 };
BOOST_DESCRIBE_ENUM(HWPDLRewardLayer, None, Free, Golden, Diamond)

// The templates of a season's popups, and options for them.
class HighwayPassSeasonConfig final : public stage::Asset {
public:
    std::string EndSeasonPopup = "HighwayPassSeasonEndPopup";
    std::string MainPopup = "HighwayPassPopup";
    std::string PuchasePopup = "HighwayPassPurchasePopup";
    std::string InfoPopup = "HighwayPassInfoPopup";
    std::string PurchaseConfirmationPopup = "HwpPurchaseConfirmationPopup";
    std::string PurchaseDiamondConfirmationPopup = "HwpPurchaseConfirmationPopup";
    std::string PurchaseGiftPopup = "HwpPurchaseGiftPopup";
    std::string PurchaseDiamondGiftPopup = "HwpPurchaseGiftPopup";
    std::string IntroPopup = "HwpIntroPopup";
    // The popup that opens when the player reaches the last level while a lane is still for sale.
    std::string BuyLanesCRM = "HwpIntroPopup";
    // Whether the gifts that come with a pass have a popup of their own.
    bool ShowGiftPopup = false;
    // Whether the main popup has a third lane.
    bool IsDiamondLaneView = false;

    STAGE_DESCRIBE(HighwayPassSeasonConfig, (), EndSeasonPopup, MainPopup, PuchasePopup, InfoPopup,
        PurchaseConfirmationPopup, PurchaseDiamondConfirmationPopup, PurchaseGiftPopup, PurchaseDiamondGiftPopup,
        IntroPopup, BuyLanesCRM, ShowGiftPopup, IsDiamondLaneView)
};

class HighwayPassSeason final {
public:
    using Lane = HWPDLRewardLayer;
    static constexpr Lane Lanes[] = {Lane::Free, Lane::Golden, Lane::Diamond};

    // `startLevel` is the first level with prizes. The server has counted `pointsOnTheirWay` already, but they are
    // still flying to their counter: they are left out here, and added later by AddPoints.
    HighwayPassSeason(
        const pellavo::HighwayPassIntroResponse& intro, int startLevel = 1, std::int64_t pointsOnTheirWay = 0);
    ~HighwayPassSeason();

    // Null until it is loaded.
    std::shared_ptr<const HighwayPassSeasonConfig> Configuration;
    // The packs that sell the passes for the golden and the diamond lane. Null if the lane isn't for sale.
    const GameContentShopPack* GoldenShopPack = nullptr;
    const GameContentShopPack* DiamondShopPack = nullptr;

    const pellavo::HighwayPassIntroResponse& Intro() const { return *_intro; }
    const std::string& Id() const;
    const std::string& Name() const;
    // Milliseconds since 1970.
    std::int64_t EndsAt() const;

    // Progress

    int LevelsCount() const { return static_cast<int>(_levels.size()); }
    int CurrentLevel() const;
    bool CanIncrementCurrentLevel() const { return _startLevel + CurrentLevel() - 1 < LevelsCount(); }
    // The points that the player has earned since the current level began, and the points that the next level needs. On
    // the last level, points have no effect.
    std::int64_t PointsOnLevel() const;
    std::int64_t RequiredPoints() const;
    // How far the player is from the first level, in levels: 2.5 is halfway between the third and the fourth.
    float Distance() const;
    // Returns whether these points have brought the player to the last level.
    bool AddPoints(std::int64_t amount);

    // Lanes

    // Some seasons have no diamond lane.
    bool HasLane(Lane lane) const {
        return lane != Lane::Diamond || (DiamondShopPack && Configuration && Configuration->IsDiamondLaneView);
    }
    bool IsOpen(Lane lane) const;
    void Open(Lane lane);
    // The pack with the lane's pass. Null if the lane is open already, or not for sale.
    const GameContentShopPack* ForSale(Lane lane) const;
    bool HasPassForSale() const { return ForSale(Lane::Golden) || ForSale(Lane::Diamond); }

    // Prizes. `level` is a level's number, not its index.

    std::vector<int> Levels() const;
    const pellavo::Items& PrizeAt(int level, Lane lane) const;
    // A template that shows the prize in place of its icons. Usually empty.
    const std::string& PictureAt(int level, Lane lane) const;
    bool IsClaimed(int level, Lane lane) const;
    bool CanClaim(int level, Lane lane) const;
    bool HasAvailableRewards(int level) const;
    bool HasAvailableRewards() const;
    // Returns the sum of all prizes that can be claimed now.
    pellavo::Items GetAvailableRewards() const;

    pellavo::HighwayPassClaimRewardsRequest MakeClaimRequest(int level, Lane lane) const;
    // Returns a request for all prizes that aren't claimed yet, in all open lanes and up to the current level. Levels
    // without a prize may be included.
    pellavo::HighwayPassClaimRewardsRequest MakeClaimAllRequest() const;
    void AddClaimedRewards(const pellavo::HighwayPassClaimRewardsResponse& answer);
    static pellavo::Items ReceivedItems(const pellavo::HighwayPassClaimRewardsResponse& answer);

    // Returns how far the road is scrolled when it opens, from 0 to 1. Usually, this is the place of the first prizes
    // that are left to claim. If the player has finished at most `claimedLevelsStaticScroll` levels, it is the
    // beginning.
    float ScrollPosition(int claimedLevelsStaticScroll) const;

private:
    using Level = pellavo::HighwayPassIntroResponse_HighwayPass_Level;

    // Null if there is no such level.
    const Level* Find(int level) const;
    int FinishedLevels() const;

    const std::unique_ptr<pellavo::HighwayPassIntroResponse> _intro;
    // Sorted by their numbers.
    std::vector<const Level*> _levels;
    const int _startLevel;
};

}  // namespace Engine
