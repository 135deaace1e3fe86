/*
 * Fills the tier display from a LoyaltyProgress and animates it. Show sets icons and names, places
 * the rings, and passes the points to ShowPoints, first directly and then from a tween. ShowPoints
 * relies on _shown, which AddRings fills with one ring per milestone, in the order of the tier's
 * Shields. Call Show once for a frame, because AddRings adds rings without removing earlier ones.
 * Call ChangeCurtain after Show, because both set the current icon.
 */
#include "game/loyalty/loyalty_frame.h"

#include <algorithm>

#include "framework/texts/currency_utils.h"
#include "game/loyalty/loyalty_popups.h"
#include "stage/scene/object.h"
#include "stage/scene/transform.h"

namespace Engine {

STAGE_REGISTER(LoyaltyRing);
STAGE_REGISTER(LoyaltyFrame);

void LoyaltyRing::Name(LoyaltyMilestoneType type) {
    // Only a safety point shows its name. Other types hide it.
    _safetyPointName->SetActive(type == LoyaltyMilestoneType::SafetyPoint);
}

void LoyaltyRing::Show(LoyaltyMilestoneState state) {
    // An exhausted milestone has also been achieved, so that state turns on both objects.
    _achieved->SetActive(state != LoyaltyMilestoneState::NotAchieved);
    _exhausted->SetActive(state == LoyaltyMilestoneState::Exhausted);
}

void LoyaltyFrame::Show(const LoyaltyProgress& progress) {
    const LoyaltyData& programme = *progress.Programme;
    const LoyaltyTierData& tier = progress.Tier();
    const LoyaltyTierData& next = programme.TierAfter(tier);
    _currentIcon->SetSprite(LoyaltyFeatureAssets::GetTierIconByLevel(_loyaltyFeatureAssets, tier.Level));
    _currentName->SetText(tier.Name);
    // The addresses are compared, so this relies on TierAfter returning the same tier object if
    // there is no higher one.
    const bool hasNext = &next != &tier;
    _nextIcon->GetObject().SetActive(hasNext);
    _nextName->GetObject().SetActive(hasNext);
    _nextIcon->SetSprite(LoyaltyFeatureAssets::GetTierIconByLevel(_loyaltyFeatureAssets, next.Level));
    _nextName->SetText(next.Name);

    const LoyaltyRange range = RangeOf(programme, tier, progress.To);
    hasNext ? AddRings(tier, range) : AddGoal();
    // The tier and the range are copied, because the tween calls this after Show has returned.
    const auto show = [this, tier, range, isExhausted = progress.IsExhausted](
                          std::int32_t points) { ShowPoints(tier, range, points, isExhausted); };
    // Keep the points within the range of the bar: the player may have more than the last milestone needs.
    const int from = std::clamp(progress.From, range.Min, range.Max),
              to = std::clamp(progress.To, range.Min, range.Max);
    // Set the start at once: the tween only begins after its delay.
    show(from);
    if (from != to) stage::Tween::Value(from, to, _duration, show).SetDelay(0.4f).SetTarget(this);
}

void LoyaltyFrame::AddRings(const LoyaltyTierData& tier, const LoyaltyRange& range) {
    stage::Object* const ring = _rings->Child(0);
    if (!ring) return;
    ring->Hide();
    for (const LoyaltyMilestoneData& shield : tier.Shields) {
        stage::Object& copy = ring->Clone(_rings.Get());
        const float place = range.PartOf(shield.Points);
        copy.GetRect()->SetAnchors({place, 0.5f}, {place, 0.5f});
        // Hide a milestone at the very start of the tier, because it would cover the tier's icon.
        copy.SetActive(range.Min < shield.Points);
        // Hidden rings are added too, so that an index in _shown is also the index of the
        // milestone in Shields.
        _shown.emplace_back(copy.Find<LoyaltyRing>())->Name(shield.Type);
    }
}

// Moves the ring to the end of the bar, for the next milestone. Used in the highest tier.
void LoyaltyFrame::AddGoal() {
    auto* const ring = _rings->FindInChildren<LoyaltyRing>();
    if (!ring) return;
    ring->GetRect()->SetAnchors({1, 0.5f}, {1, 0.5f});
    ring->Name(LoyaltyMilestoneType::StatusShieldReset);
    // This ring isn't in _shown, so ShowPoints doesn't change its state, even when the bar is
    // full.
    ring->Show(LoyaltyMilestoneState::NotAchieved);
}

void LoyaltyFrame::ShowPoints(const LoyaltyTierData& tier, const LoyaltyRange& range, int points, bool isExhausted) {
    _rod->SetFillAmount(range.PartOf(points));
    // Both numbers count from the start of the range: 150 points in a range from 100 to 300 give
    // "50/200".
    _label->SetText(
        CurrencyUtils::InFull(std::max(points - range.Min, 0)) + "/" + CurrencyUtils::InFull(range.Max - range.Min));
    for (std::size_t i = 0; i < _shown.size(); ++i) _shown[i]->Show(tier.StateOf(i, points, isExhausted));
}

void LoyaltyFrame::ChangeCurtain(int level) {
    constexpr float Half = 0.3f;
    const auto own = LoyaltyFeatureAssets::GetTierIconByLevel(_loyaltyFeatureAssets, level);
    // Level 0 has no tier below, so it starts with its own icon.
    _currentIcon->SetSprite(LoyaltyFeatureAssets::GetTierIconByLevel(_loyaltyFeatureAssets, std::max(level - 1, 0)));
    // The icon is squeezed to no height, changed while it can't be seen, and stretched again. With
    // the wait, this takes 0.9 seconds.
    stage::Tween::Sequence()
        .Wait(Half)
        .Append(stage::Tween::Scale(_currentIcon, {1, 0, 1}, Half).SetEase(stage::Ease::InQuad))
        .Call([this, own] { _currentIcon->SetSprite(own); })
        .Append(stage::Tween::Scale(_currentIcon, {1, 1, 1}, Half).SetEase(stage::Ease::OutBack))
        .SetTarget(this);
}

}  // namespace Engine
