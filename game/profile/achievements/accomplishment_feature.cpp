/*
 * Keeps the player's achievements in step with the server. The first fetch builds the categories;
 * later fetches and pushes both end in OnAccomplishmentsProgress, which changes the same objects
 * in place, so screens may hold on to them. Objects are found by the id of their current stage,
 * and a claim replaces that stage. Progress that arrives early for a later stage therefore waits
 * in _progressOfUnknownStages until the claim is answered. After a change, the claimable count on
 * the passport button is set before listeners are told.
 */
#include "game/profile/achievements/accomplishment_feature.h"

#include <algorithm>

#include "framework/core/socket_service.h"
#include "framework/ui/popups/toaster_service.h"
#include "game/friends/buddy_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/trade_feature.h"
#include "game/player/user_level_feature.h"
#include "game/player/user_state_feature.h"
#include "game/session/bingo_actions.h"
#include "game/session/button_counts.h"
#include "protocol/cmdDataAccomplishmentClaim.pb.h"
#include "protocol/cmdDataAccomplishmentProgress.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace Engine {

void AccomplishmentFeature::Initialize() {
    Keep(GetSocketService()->Register<pellavo::AccomplishmentProgress>([this](const auto& push) {
        _requestTracker.NoteChange();
        OnAccomplishmentsProgress(push.Data());
    }));
    Keep(GetSocketService()->OnConnected.Subscribe([this] {
        // Progress may have been missed while the socket was down. Before the first successful
        // fetch there is nothing to bring up to date.
        if (_fetched) FetchAccomplishments({});
    }));
}

void AccomplishmentFeature::FetchAccomplishments(ResultCallback onComplete) {
    pellavo::AccomplishmentFetchRequest request;
    request.set_isbycategory(true);
    _requestTracker.Fetch<pellavo::AccomplishmentFetchResponse>(
        *this, request, [this](const auto& answer) { OnFetched(answer.SharedData()); }, std::move(onComplete));
}

void AccomplishmentFeature::OnFetched(std::shared_ptr<const pellavo::AccomplishmentFetchResponse> answer) {
    // The exchange stores the new answer and yields the previous one, which is null only the first
    // time. So the categories are built once, while Rank and the friends' leaderboard use the
    // latest answer.
    if (std::exchange(_fetched, std::move(answer))) return ApplyFetchedProgress();
    _categories.clear();
    for (const auto& category : _fetched->accomplishmentcategories()) _categories.emplace_back(category);
    std::ranges::stable_sort(_categories, {}, &AccomplishmentCategoryData::DisplayOrder);
    CountClaimable();
}

// Updates the progress in the existing objects, and doesn't replace them, because open screens show them.
void AccomplishmentFeature::ApplyFetchedProgress() {
    // Shaped like a push, so that a stage completed in the meantime is announced and unknown
    // stages are remembered, just as with live progress.
    pellavo::AccomplishmentProgress missed;
    for (const auto& category : _fetched->accomplishmentcategories())
        for (const auto& accomplishment : category.accomplishments()) {
            auto& progress = *missed.add_progress();
            progress.set_questid(accomplishment.quest().id());
            progress.set_count(accomplishment.quest().currentprogress());
        }
    OnAccomplishmentsProgress(missed);
}

void AccomplishmentFeature::OnAccomplishmentsProgress(const pellavo::AccomplishmentProgress& push) {
    for (const auto& progress : push.progress()) {
        const auto accomplishment = Find(progress.questid());
        // Store the progress of an unknown stage. It may be the next stage of an achievement that is being claimed.
        if (!accomplishment) _progressOfUnknownStages[progress.questid()] = progress.count();
        else if (accomplishment->SetProgress(progress.count()))
            GetService<ToasterService>()->ShowToaster("ToasterAchievement", accomplishment->Quest().title());
    }
    // Done once, after the whole push has been applied, so listeners see the final state.
    CountClaimable();
    OnAccomplishmentsProgressed.Raise();
}

void AccomplishmentFeature::ClaimAccomplishment(const std::string& questId, RewardCallback onComplete) {
    // The callback is handed over first. If Begin returns false, this call sends no request.
    if (!_claims.Begin(questId, std::move(onComplete))) return;
    pellavo::AccomplishmentClaimRequest request;
    request.set_questid(questId);
    GetFeature<TradeFeature>()->Claim<pellavo::AccomplishmentClaimResponse>(
        request, WhileAlive([this, questId](const auto& answer, const auto& reward) {
            if (reward) {
                _requestTracker.NoteChange();
                if (const auto claimed = Find(questId)) {
                    claimed->GoToNextStage(answer.Data().has_nextstage() ? &answer.Data().nextstage() : nullptr);
                    // The claimed object now carries the next stage's id, so this takes out what
                    // was stored under that id. The higher count wins: if the answer says 3 and an
                    // earlier push said 5, the stage gets 5. A lower count is dropped.
                    const auto news = _progressOfUnknownStages.extract(claimed->Quest().id());
                    if (news && news.mapped() > claimed->Quest().currentprogress()) claimed->SetProgress(news.mapped());
                }
                CountClaimable();
                OnAccomplishmentClaimed.Raise();
            }
            // Runs after a failure too, or the claim would stay open. After a success it comes
            // last, when the next stage is already in place.
            _claims.End(questId, reward);
        }));
}

// Compares only current stages. Once a stage has been claimed and replaced, its id no longer finds
// the achievement, and the result is null.
std::shared_ptr<AccomplishmentData> AccomplishmentFeature::Find(const std::string& questId) const {
    for (const auto& category : _categories)
        for (const auto& accomplishment : category.Accomplishments)
            if (accomplishment->Quest().id() == questId) return accomplishment;
    return nullptr;
}

void AccomplishmentFeature::CountClaimable() {
    GetFeature<ButtonCounts>()->Set(BingoActions::ShowPassportPopup, *this, SumClaimableAccomplishments());
}

std::int64_t AccomplishmentFeature::MyScore() const {
    // The points are an inventory balance, not a sum over the achievements here.
    return GetService<InventoryBingoService>()->GetAmount(ItemType::AccomplishmentPoints)->GetAmount();
}

std::int64_t AccomplishmentFeature::SumCompletedStages() const {
    std::int64_t sum = 0;
    for (const auto& category : _categories) sum += category.SumCompletedStages();
    return sum;
}

std::int64_t AccomplishmentFeature::SumClaimableAccomplishments() const {
    std::int64_t sum = 0;
    for (const auto& category : _categories) sum += category.SumClaimableAccomplishments();
    return sum;
}

std::vector<FriendLeaderboardData> AccomplishmentFeature::GetFriendsLeaderboard() const {
    // Empty until the first fetch. Afterwards the list of players is as old as the latest fetch,
    // while the player's own score is read now.
    if (!_fetched) return {};
    const auto& player = GetFeature<UserStateFeature>()->UserStateBefore().base_info();
    return RankFriends(*_fetched,
        {.Score = MyScore(),
            .UserId = player.id(),
            .Level = GetFeature<UserLevelFeature>()->Userlevel(),
            .Name = player.name(),
            .ProfilePicture = player.profilepicture(),
            .Fbuid = player.fbuid()},
        [buddies = GetFeature<BuddyFeature>()](int userId) { return buddies->TryGetBuddy(userId); });
}

}  // namespace Engine
