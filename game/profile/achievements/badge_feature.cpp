/*
 * Holds the player's badges and notices when one rises to a higher tier. The first fetch only
 * fills the list; pushes and later fetches are compared with it in OnBadgesProgress. A rise stores
 * the badge's former state for a later animation and shows a toaster with the new tier.
 */
#include "game/profile/achievements/badge_feature.h"

#include <algorithm>

#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "framework/ui/popups/toaster_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/profile.h"
#include "game/profile/achievements/badge_views.h"
#include "protocol/cmdDataBadgeFetch.pb.h"
#include "protocol/cmdDataBadgeProgress.pb.h"

namespace Engine {

namespace {

// The pointer leads into the vector, so it is valid only until the vector grows or is cleared.
pellavo::SharedBadge* Find(std::vector<pellavo::SharedBadge>& badges, const std::string& id) {
    const auto found = std::ranges::find(badges, id, &pellavo::SharedBadge::id);
    return found == badges.end() ? nullptr : &*found;
}

}  // namespace

void BadgeFeature::Initialize() {
    Keep(GetSocketService()->Register<pellavo::BadgeProgress>([this](const auto& push) {
        _requestTracker.NoteChange();
        OnBadgesProgress(push.Data());
    }));
    Keep(GetSocketService()->OnConnected.Subscribe([this] {
        if (!_badges.empty()) FetchBadges({});
    }));
}

void BadgeFeature::FetchBadges(ResultCallback onComplete) {
    _requestTracker.Fetch<pellavo::BadgeFetchResponse>(
        *this, pellavo::BadgeFetchRequest(),
        [this](const auto& answer) {
            pellavo::BadgeProgress news;
            *news.mutable_progress() = answer.Data().badges();
            // With nothing to compare, the badges are taken over silently. Otherwise each badge
            // the player already had would be announced as new.
            if (_badges.empty()) _badges.assign(news.progress().begin(), news.progress().end());
            else OnBadgesProgress(news);
        },
        std::move(onComplete));
}

void BadgeFeature::OnBadgesProgress(const pellavo::BadgeProgress& push) {
    for (const auto& progress : push.progress()) {
        pellavo::SharedBadge* const badge = Find(_badges, progress.id());
        // Badges that weren't in the first answer are ignored.
        if (!badge) continue;
        if (progress.tier() > badge->tier()) {
            // If the player hasn't seen the badge's previous change of tier yet, show only the latest one.
            if (pellavo::SharedBadge* const pending = Find(_pendingAnimations, badge->id())) {
                *pending = *badge;
            } else {
                // Copied before the merge below, so the copy keeps the former tier. When a badge
                // goes from 2 to 3, the pending entry says 2. If it then reaches 4 unseen, the
                // entry is overwritten with 3.
                _pendingAnimations.push_back(*badge);
                OnPendingBadgeAnimationAdded.Raise();
            }
            // Announces the pushed data, because the stored badge still has its old tier here.
            Announce(progress);
        }
        // Fields that the push doesn't contain stay as they are.
        badge->MergeFrom(progress);
    }
}

void BadgeFeature::Announce(const pellavo::SharedBadge& badge) const {
    const GameContentBadge* const known = TryGetBadge(badge.id());
    if (!known) return Debugger::Log("[Feature][Badge] Couldn't find badge with id: " + badge.id());
    // The name of the asset and the tier are copied into the callback, so it doesn't depend on the
    // push when it runs.
    GetService<ToasterService>()->ShowToaster<BadgeToasterView>("BadgeToasterNotification", known->Name,
        [asset = known->AssetName, tier = badge.tier()](BadgeToasterView& toaster) { toaster.SetBadge(asset, tier); });
}

const GameContentBadge* BadgeFeature::TryGetBadge(const std::string& badgeId) const {
    return GetFeature<GameContentFeature>()->GetGameContentModel().Badges.Find(badgeId);
}

}  // namespace Engine
