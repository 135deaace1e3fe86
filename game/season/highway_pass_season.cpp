/*
 * Answers questions about the player's season from a private copy of the server's intro message,
 * and keeps that copy current. AddPoints, Open and AddClaimedRewards write to the user's part of
 * it, and the level, lane, prize and scroll methods read it back. A claim takes two steps:
 * MakeClaimRequest or MakeClaimAllRequest builds a message for the caller to send, and
 * AddClaimedRewards records the answer. Until then, the prizes still count as unclaimed.
 */
#include "game/season/highway_pass_season.h"

#include <algorithm>

#include "framework/logs/debugger.h"
#include "game/inventory/items_aggregator.h"
#include "protocol/bundles/items.h"
#include "protocol/cmdHighwayPassClaimRewards.pb.h"
#include "protocol/cmdHighwayPassIntro.pb.h"

namespace Engine {

STAGE_REGISTER(HighwayPassSeasonConfig);

namespace {

using Lane = HighwayPassSeason::Lane;
using Level = pellavo::HighwayPassIntroResponse_HighwayPass_Level;
using User = pellavo::HighwayPassIntroResponse_UserHighwayPass;
using Claimed = pellavo::HighwayPassIntroResponse_UserHighwayPass_ClaimedLevel;
using Claim = pellavo::HighwayPassClaimRewardsRequest_ClaimLevel;
using Received = pellavo::HighwayPassClaimRewardsResponse_ClaimedReward;

// The fields in the server's messages that describe one lane of the road.
struct LaneFields {
    Lane Name;
    const pellavo::Items& (Level::*Prize)() const;
    const pellavo::SharedAsset& (Level::*Picture)() const;
    // Null for the free lane, which is always open.
    bool (User::*IsOpen)() const;
    void (User::*SetOpen)(bool);
    bool (Claimed::*IsClaimed)() const;
    void (Claimed::*SetClaimed)(bool);
    void (Claim::*Ask)(bool);
    const pellavo::Items& (Received::*Items)() const;
};
// The server's names differ from the lanes' names: paid is golden, premium is diamond. A new lane
// needs a row here and an entry in Lanes, since requests loop over Lanes and answers over Fields.
constexpr LaneFields Fields[] = {
    {Lane::Free, &Level::freerewarditems, &Level::freerewardasset, nullptr, nullptr,
        &Claimed::isfreerewardpackageclaimed, &Claimed::set_isfreerewardpackageclaimed, &Claim::set_isfreeclaim,
        &Received::receivedfreeitems},
    {Lane::Golden, &Level::paidrewarditems, &Level::paidrewardasset, &User::ispurchased, &User::set_ispurchased,
        &Claimed::ispaidrewardpackageclaimed, &Claimed::set_ispaidrewardpackageclaimed, &Claim::set_ispaidclaim,
        &Received::receivedpaiditems},
    {Lane::Diamond, &Level::premiumrewarditems, &Level::premiumrewardasset, &User::ispremiumpurchased,
        &User::set_ispremiumpurchased, &Claimed::ispremiumrewardpackageclaimed,
        &Claimed::set_ispremiumrewardpackageclaimed, &Claim::set_ispremiumclaim, &Received::receivedpremiumitems},
};
// The lane must have a row in Fields. Lane::None has none, so it must not get here.
const LaneFields& FieldsOf(Lane lane) { return *std::ranges::find(Fields, lane, &LaneFields::Name); }

}  // namespace

HighwayPassSeason::HighwayPassSeason(
    const pellavo::HighwayPassIntroResponse& intro, int startLevel, std::int64_t pointsOnTheirWay)
    : _intro(std::make_unique<pellavo::HighwayPassIntroResponse>(intro)), _startLevel(startLevel) {
    // A protobuf map has no defined order, hence the sort below. The pointers stay valid because
    // they lead into the season's own copy, whose levels aren't changed afterwards.
    for (const auto& [key, level] : _intro->highwaypass().levels()) _levels.push_back(&level);
    std::ranges::sort(_levels, {}, &Level::level);
    if (pointsOnTheirWay == 0) return;
    User& user = *_intro->mutable_userhighwaypass();
    user.set_currentlevelpoints(user.currentlevelpoints() - pointsOnTheirWay);
    // Walks back over the levels that these points have opened. The level is lowered first, so
    // that RequiredPoints answers for the level being re-entered: level 3 with 20 points and 50 on
    // their way gives -30, and if level 2 needs 100, the player is put on level 2 with 70. At
    // _startLevel the points may stay negative, so that AddPoints can later bring them back to the
    // server's count.
    while (user.currentlevelpoints() < 0 && user.currentlevel() > _startLevel) {
        user.set_currentlevel(user.currentlevel() - 1);
        user.set_currentlevelpoints(user.currentlevelpoints() + RequiredPoints());
    }
}

// Defined here because the header only declares the message type, and unique_ptr needs the
// complete type to delete it.
HighwayPassSeason::~HighwayPassSeason() = default;

const std::string& HighwayPassSeason::Id() const { return _intro->highwaypass().id(); }
const std::string& HighwayPassSeason::Name() const { return _intro->highwaypass().description(); }
std::int64_t HighwayPassSeason::EndsAt() const { return _intro->highwaypass().daterange().to(); }

// Progress

int HighwayPassSeason::CurrentLevel() const { return _intro->userhighwaypass().currentlevel(); }
// The constructor can leave the stored points below zero. Callers see 0 then, while AddPoints goes
// on from the stored value.
std::int64_t HighwayPassSeason::PointsOnLevel() const {
    return std::max<std::int64_t>(_intro->userhighwaypass().currentlevelpoints(), 0);
}

const Level* HighwayPassSeason::Find(int level) const {
    const auto found = std::ranges::find(_levels, level, &Level::level);
    return found == _levels.end() ? nullptr : *found;
}

// The result is at least 1, because Distance and ShowProgress divide by it and each round of
// AddPoints has to use up points. A current level that isn't on the road is logged and treated
// like the last one.
std::int64_t HighwayPassSeason::RequiredPoints() const {
    if (_levels.empty()) return 1;
    const Level* const level = Find(CurrentLevel());
    if (!level)
        Debugger::LogError("UserHighwayPass.CurrentLevel, can't find level",
            "CurrentLevel " + std::to_string(CurrentLevel()) + ", Count " + std::to_string(LevelsCount()));
    return std::max<std::int64_t>((level ? level : _levels.back())->requiredpoints(), 1);
}

float HighwayPassSeason::Distance() const {
    const auto passed =
        std::ranges::count_if(_levels, [this](const Level* level) { return level->level() < CurrentLevel(); });
    const float part = static_cast<float>(PointsOnLevel()) / static_cast<float>(RequiredPoints());
    return static_cast<float>(passed) + (CanIncrementCurrentLevel() ? std::min(part, 1.0f) : 0);
}

// Can pass several levels at once and carries the rest over. With _startLevel 1 and three levels,
// a player on level 1 with 80 points gets 150 more: if levels 1 and 2 need 100 each, 230 points
// lead to level 3 with 30 left, and the result is true. Another call there returns false, because
// no level is gained.
bool HighwayPassSeason::AddPoints(std::int64_t amount) {
    User& user = *_intro->mutable_userhighwaypass();
    user.set_currentlevelpoints(user.currentlevelpoints() + amount);
    bool hasRisen = false;
    while (CanIncrementCurrentLevel() && user.currentlevelpoints() >= RequiredPoints()) {
        user.set_currentlevelpoints(user.currentlevelpoints() - RequiredPoints());
        user.set_currentlevel(user.currentlevel() + 1);
        hasRisen = true;
    }
    return hasRisen && !CanIncrementCurrentLevel();
}

// Lanes

bool HighwayPassSeason::IsOpen(Lane lane) const {
    const auto isOpen = FieldsOf(lane).IsOpen;
    return !isOpen || (_intro->userhighwaypass().*isOpen)();
}

void HighwayPassSeason::Open(Lane lane) {
    if (const auto setOpen = FieldsOf(lane).SetOpen) (_intro->mutable_userhighwaypass()->*setOpen)(true);
}

const GameContentShopPack* HighwayPassSeason::ForSale(Lane lane) const {
    return IsOpen(lane) || !HasLane(lane) ? nullptr : lane == Lane::Golden ? GoldenShopPack : DiamondShopPack;
}

// Prizes

std::vector<int> HighwayPassSeason::Levels() const {
    std::vector<int> numbers;
    for (const Level* const level : _levels) numbers.push_back(level->level());
    return numbers;
}

const pellavo::Items& HighwayPassSeason::PrizeAt(int level, Lane lane) const {
    const Level* const found = Find(level);
    return found ? (found->*FieldsOf(lane).Prize)() : pellavo::Items::default_instance();
}

const std::string& HighwayPassSeason::PictureAt(int level, Lane lane) const {
    const Level* const found = Find(level);
    return (found ? (found->*FieldsOf(lane).Picture)() : pellavo::SharedAsset::default_instance()).name();
}

bool HighwayPassSeason::IsClaimed(int level, Lane lane) const {
    const auto& claimed = _intro->userhighwaypass().claimedlevels();
    const auto found = claimed.find(std::to_string(level));
    return found != claimed.end() && (found->second.*FieldsOf(lane).IsClaimed)();
}

bool HighwayPassSeason::CanClaim(int level, Lane lane) const {
    return level <= CurrentLevel() && HasLane(lane) && IsOpen(lane) && !IsClaimed(level, lane) &&
           pellavo::Any(PrizeAt(level, lane));
}

bool HighwayPassSeason::HasAvailableRewards(int level) const {
    return std::ranges::any_of(Lanes, [&](Lane lane) { return CanClaim(level, lane); });
}

bool HighwayPassSeason::HasAvailableRewards() const {
    return std::ranges::any_of(_levels, [&](const Level* level) { return HasAvailableRewards(level->level()); });
}

pellavo::Items HighwayPassSeason::GetAvailableRewards() const {
    pellavo::Items all;
    for (const Level* const level : _levels)
        for (const Lane lane : Lanes)
            if (CanClaim(level->level(), lane)) all.MergeFrom(PrizeAt(level->level(), lane));
    // MergeFrom appends repeated fields and doesn't add up equal items, so the merged message goes
    // through the aggregator.
    return ItemsAggregator::Aggregate(all);
}

pellavo::HighwayPassClaimRewardsRequest HighwayPassSeason::MakeClaimRequest(int level, Lane lane) const {
    pellavo::HighwayPassClaimRewardsRequest request;
    request.set_highwaypassid(Id());
    Claim& claim = *request.add_claimlevels();
    claim.set_level(level);
    (claim.*FieldsOf(lane).Ask)(true);
    return request;
}

pellavo::HighwayPassClaimRewardsRequest HighwayPassSeason::MakeClaimAllRequest() const {
    pellavo::HighwayPassClaimRewardsRequest request;
    request.set_highwaypassid(Id());
    for (const Level* const level : _levels) {
        // Unlike CanClaim, this doesn't look at the prize, which is how levels without one get
        // into the request. Levels with no lane left are skipped before add_claimlevels, so that
        // no claim goes out without a lane.
        const auto isLeft = [&](Lane lane) { return IsOpen(lane) && !IsClaimed(level->level(), lane); };
        if (level->level() > CurrentLevel() || std::ranges::none_of(Lanes, isLeft)) continue;
        Claim& claim = *request.add_claimlevels();
        claim.set_level(level->level());
        for (const Lane lane : Lanes)
            if (isLeft(lane)) (claim.*FieldsOf(lane).Ask)(true);
    }
    return request;
}

void HighwayPassSeason::AddClaimedRewards(const pellavo::HighwayPassClaimRewardsResponse& answer) {
    for (const Received& received : answer.claimedrewards()) {
        // The key has to be the same text that IsClaimed looks up. A level without an entry gets
        // one, and lanes without items in the answer keep their old flag.
        auto& claimed = (*_intro->mutable_userhighwaypass()->mutable_claimedlevels())[std::to_string(received.level())];
        claimed.set_level(received.level());
        for (const LaneFields& lane : Fields)
            if (pellavo::Any((received.*lane.Items)())) (claimed.*lane.SetClaimed)(true);
    }
}

pellavo::Items HighwayPassSeason::ReceivedItems(const pellavo::HighwayPassClaimRewardsResponse& answer) {
    pellavo::Items all;
    for (const Received& received : answer.claimedrewards())
        for (const LaneFields& lane : Fields) all.MergeFrom((received.*lane.Items)());
    return all;
}

// Scrolling

// Counts the levels where the player has claimed the prizes of all open lanes, up to the first level without any
// claimed prize.
int HighwayPassSeason::FinishedLevels() const {
    int finished = 0;
    for (const Level* const level : _levels) {
        const bool isTouched = _intro->userhighwaypass().claimedlevels().contains(std::to_string(level->level()));
        // If only some of a level's prizes are claimed, stop there on a road with three lanes. On a road with two
        // lanes, leave out only that level.
        if (!isTouched || (Configuration->IsDiamondLaneView && HasAvailableRewards(level->level()))) break;
        // With three lanes, the check above has already ruled out prizes that are left. With two
        // lanes, suppose that levels 1 to 4 have an entry and level 5 has none, and that only the
        // prize of the open golden lane on level 2 is unclaimed: levels 1, 3 and 4 count, which
        // gives 3.
        if (Configuration->IsDiamondLaneView || (IsClaimed(level->level(), Lane::Free) &&
                                                    (!IsOpen(Lane::Golden) || IsClaimed(level->level(), Lane::Golden))))
            ++finished;
    }
    return finished;
}

float HighwayPassSeason::ScrollPosition(int claimedLevelsStaticScroll) const {
    const int finished = FinishedLevels();
    if (finished <= claimedLevelsStaticScroll) return 0;
    // With a limit of 0 or more, getting here means that the road has at least one level, so the
    // divisor isn't zero. 6 finished levels of 30 give 0.2, or about 0.207 with three lanes. All
    // 30 would give 1.033 there, hence the cut at 1.
    const float part = static_cast<float>(finished) / static_cast<float>(LevelsCount());
    return Configuration->IsDiamondLaneView ? std::min(part + part / 30, 1.0f) : part;
}

}  // namespace Engine
