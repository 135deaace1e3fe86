// A season of the pass: a road of levels with prizes in up to three lanes, and how far the player has come on it.
//
// It is a HighwayPassSeasonConfig, such as assets/season/LanternSeason.json, and a line in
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

// The lanes: everybody's, and those that a pass opens.
enum class HWPDLRewardLayer { None = 0, Free = 2, Golden = 4, Diamond = 8 };
BOOST_DESCRIBE_ENUM(HWPDLRewardLayer, None, Free, Golden, Diamond)

// Which templates show a season.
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
    // Comes when he has reached the last level, and a lane is still for sale.
    std::string BuyLanesCRM = "HwpIntroPopup";
    // A pass brings presents along, which are shown by themselves.
    bool ShowGiftPopup = false;
    // The main popup has three lanes.
    bool IsDiamondLaneView = false;

    STAGE_DESCRIBE(HighwayPassSeasonConfig, (), EndSeasonPopup, MainPopup, PuchasePopup, InfoPopup,
        PurchaseConfirmationPopup, PurchaseDiamondConfirmationPopup, PurchaseGiftPopup, PurchaseDiamondGiftPopup,
        IntroPopup, BuyLanesCRM, ShowGiftPopup, IsDiamondLaneView)
};

class HighwayPassSeason final {
public:
    using Lane = HWPDLRewardLayer;
    static constexpr Lane Lanes[] = {Lane::Free, Lane::Golden, Lane::Diamond};

    // `startLevel` is the first one that holds prizes. The server counts points as soon as it has granted them; those
    // that are still on their way to the player here come on top later.
    HighwayPassSeason(
        const pellavo::HighwayPassIntroResponse& intro, int startLevel = 1, std::int64_t pointsOnTheirWay = 0);
    ~HighwayPassSeason();

    // Nothing before it has been loaded.
    std::shared_ptr<const HighwayPassSeasonConfig> Configuration;
    // Nothing for a lane that is not for sale.
    const GameContentShopPack* GoldenShopPack = nullptr;
    const GameContentShopPack* DiamondShopPack = nullptr;

    const pellavo::HighwayPassIntroResponse& Intro() const { return *_intro; }
    const std::string& Id() const;
    const std::string& Name() const;
    // Milliseconds since 1970.
    std::int64_t EndsAt() const;

    // How far he has come

    int LevelsCount() const { return static_cast<int>(_levels.size()); }
    int CurrentLevel() const;
    bool CanIncrementCurrentLevel() const { return _startLevel + CurrentLevel() - 1 < LevelsCount(); }
    // Of those that the next level needs. On the last one they add up to nothing.
    std::int64_t PointsOnLevel() const;
    std::int64_t RequiredPoints() const;
    // In levels from the first one: 2.5 is half-way between the third and the fourth.
    float Distance() const;
    // Level by level. True when that has brought him to the last one.
    bool AddPoints(std::int64_t amount);

    // Lanes

    // The diamond one only where the season is made for it.
    bool HasLane(Lane lane) const {
        return lane != Lane::Diamond || (DiamondShopPack && Configuration && Configuration->IsDiamondLaneView);
    }
    bool IsOpen(Lane lane) const;
    void Open(Lane lane);
    // Nothing when he has it already, and when nobody sells it.
    const GameContentShopPack* ForSale(Lane lane) const;
    bool HasPassForSale() const { return ForSale(Lane::Golden) || ForSale(Lane::Diamond); }

    // Prizes. Levels are called by their numbers

    std::vector<int> Levels() const;
    const pellavo::Items& PrizeAt(int level, Lane lane) const;
    // A template that shows it in place of its icons. Mostly empty.
    const std::string& PictureAt(int level, Lane lane) const;
    bool IsClaimed(int level, Lane lane) const;
    bool CanClaim(int level, Lane lane) const;
    bool HasAvailableRewards(int level) const;
    bool HasAvailableRewards() const;
    // All that can be claimed, as it is shown.
    pellavo::Items GetAvailableRewards() const;

    pellavo::HighwayPassClaimRewardsRequest AskFor(int level, Lane lane) const;
    // Every open lane that is not claimed, whatever lies there. Empty when there is none.
    pellavo::HighwayPassClaimRewardsRequest AskForAll() const;
    void AddClaimedRewards(const pellavo::HighwayPassClaimRewardsResponse& answer);
    static pellavo::Items ReceivedItems(const pellavo::HighwayPassClaimRewardsResponse& answer);

    // Where the road opens, from 0 to 1: at what is left to claim. As long as no more than so many levels are done, at
    // its beginning.
    float ScrollPosition(int claimedLevelsStaticScroll) const;

private:
    using Level = pellavo::HighwayPassIntroResponse_HighwayPass_Level;

    // Nothing beyond the ends of the road.
    const Level* Find(int level) const;
    int FinishedLevels() const;

    const std::unique_ptr<pellavo::HighwayPassIntroResponse> _intro;
    // From the first to the last.
    std::vector<const Level*> _levels;
    const int _startLevel;
};

}  // namespace Engine
