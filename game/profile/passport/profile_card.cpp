/*
 * Turns a player's data into the card shown at the top of a passport. When data is injected, the
 * whole card except the badges is filled: level, progress and rank are all worked out from the XP,
 * and the rest is passed on to the setters, which can also be called later to change one part.
 * Badges are shown by a separate call, because the caller may have to animate those that have
 * risen. The visibility button only shows a choice and works out the next one; sending it is up to
 * its user.
 */
#include "game/profile/passport/profile_card.h"

#include <algorithm>

#include "framework/texts/currency_utils.h"
#include "framework/texts/player_texts.h"
#include "game/catalogue/profile.h"
#include "game/daubers/dauber_feature.h"
#include "game/player/level_tier_feature.h"
#include "game/player/user_level_feature.h"
#include "game/profile/achievements/badge_feature.h"
#include "stage/system/format.h"

namespace Engine {

STAGE_REGISTER(PassportProfileVisibilityButton);

namespace {

constexpr std::size_t LongestNameInPassport = 18;

}  // namespace

// Switches on the object of this choice and switches off the others. If no state has this id, all
// of them are off, but the id is still remembered.
void PassportProfileVisibilityButton::Select(PassportViewPermission id) {
    _currentId = id;
    for (const PassportButtonState& state : _buttonStates) state.Object->SetActive(state.id == id);
}

PassportViewPermission PassportProfileVisibilityButton::Next() const {
    // Without states there is no first one to return to, so the choice stays as it is.
    if (_buttonStates.empty()) return _currentId;
    const auto current = std::ranges::find(_buttonStates, _currentId, &PassportButtonState::id);
    // An unknown current choice stays at the end instead of stepping past it, and so leads to the
    // first state, just as the last one does. With states A, B and C, B gives C, and C gives A.
    const auto next = current == _buttonStates.end() ? current : current + 1;
    return next == _buttonStates.end() ? _buttonStates.front().id : next->id;
}

void PassportBaseProfileTabView::OnDataInjected() {
    const PassportProfileData& player = *Data();
    SetNickname(player.Name);
    SetCountry(player.CountryId);
    ProfilePictureView->Show(player.Picture);
    _profileVisibilityBtn->Select(player.ProfileVisibility);

    const auto levels = GetFeature<UserLevelFeature>();
    const int level = levels->GetUserLevel(player.Xp);
    const LevelProgress progress = levels->GetLevelProgress(player.Xp);
    _levelTxt->SetText("Level " + std::to_string(level));
    _levelProgress->SetFillAmount(progress.Share());
    // With 250 gained of 900 needed, this reads "250/900 XP". If nothing is needed for a next
    // level, the total XP is shown instead.
    _levelProgressTxt->SetText(progress.Needed > 0 ? stage::Format("{0}/{1} XP", CurrencyUtils::InFull(progress.Gained),
                                                         CurrencyUtils::InFull(progress.Needed))
                                                   : CurrencyUtils::InFull(player.Xp) + " XP");
    const LevelTierModel* const tier = GetFeature<LevelTierFeature>()->TryGetLevelTier(level);
    // A level without a tier is shown as rank 1 with no name.
    _userRankLevelTxt->SetText(std::to_string(tier ? tier->Id : 1));
    _userRankNameTxt->SetText(tier ? tier->Name : std::string());

    const auto daubers = GetFeature<DauberFeature>();
    SetDauber(daubers->GetDaubSprite(player.DauberId), daubers->GetDaubColor(player.DauberColorId));
}

void PassportBaseProfileTabView::SetNickname(const std::string& name) {
    _nameTxt->SetText(NameUtils::ForLabel(name, LongestNameInPassport));
}

void PassportBaseProfileTabView::SetCountry(int countryId) {
    // The flag is optional in the layout, unlike the other parts of the card.
    if (_countryPic) _countryPic->Show(countryId);
}

void PassportBaseProfileTabView::SetDauber(std::shared_ptr<const stage::Sprite> picture, stage::Color color) {
    _dauberImg->SetSprite(std::move(picture));
    _dauberImg->SetColor(color);
}

std::vector<BadgeAnimationContext> PassportBaseProfileTabView::ShowBadges(
    const std::vector<pellavo::SharedBadge>& badges, const std::vector<pellavo::SharedBadge>& risen) {
    std::vector<BadgeAnimationContext> rising;
    for (const pellavo::SharedBadge& badge : badges) {
        const GameContentBadge* const known = GetFeature<BadgeFeature>()->TryGetBadge(badge.id());
        const auto views = _badgeHolder->FindAllInChildren<BadgeView>();
        // An unknown badge matches no view. Past the check below, `known` is therefore never null.
        const auto found = std::ranges::find_if(
            views, [&](const BadgeView* view) { return known && view->GetObject().Name() == known->AssetName; });
        // A badge without a view is left out of the returned list too, so there is nothing to
        // animate for it.
        if (found == views.end()) continue;
        BadgeView* const view = *found;
        const auto before = std::ranges::find(risen, badge.id(), &pellavo::SharedBadge::id);
        // A badge now at tier 3 that is in `risen` with tier 2 starts at 2 and is returned with 3
        // as its target. The tooltip describes tier 3 from the start.
        view->Init(before == risen.end() ? badge.tier() : before->tier());
        view->InitTooltip(*known, badge);
        if (before != risen.end()) rising.push_back({view, badge.tier()});
    }
    return rising;
}

}  // namespace Engine
