/*
 * Shows badges, their tooltips and toasters, and the animation in which newly risen badges fly to
 * their places. BadgeAnimationController starts the badges one after another on a single
 * BadgeAnimationView. When a badge lands, that view tells the real BadgeView to take on the new
 * tier. The tooltip keeps two flags, so that the press that opens it doesn't close it as well.
 */
#include "game/profile/achievements/badge_views.h"

#include "framework/assets/asset_bundles_service.h"
#include "framework/core/scene_utils.h"
#include "framework/ui/sound_service.h"
#include "game/catalogue/profile.h"
#include "protocol/sharedBadge.pb.h"

namespace Engine {

STAGE_REGISTER(BadgeTooltipView);
STAGE_REGISTER(BadgeView);
STAGE_REGISTER(BadgeToasterView);

void BadgeTooltipView::Init(const std::string& description, const pellavo::SharedBadge& badge) {
    // At tier 2 with 40 of 100 points the tooltip names tier 3 as the next. With 100 of 100 it
    // counts as complete and names none.
    const bool isComplete = badge.points() >= badge.pointstonexttier();
    SetState(isComplete ? Complete : InProgress);
    _description->SetText(description);
    _progress->SetProgress(static_cast<float>(badge.points()), static_cast<float>(badge.pointstonexttier()));
    _nextTierText->SetText(isComplete ? "" : std::to_string(badge.tier() + 1));
}

void BadgeTooltipView::ShowTooltip() {
    // A second call while the tooltip is showing closes it, so the badge works as a switch.
    if (_isShowing) return HideTooltip();
    _isShowing = _isOpening = true;
    GetObject().Show();
    // Ignore presses until the tooltip is open. Otherwise the press that opens it would also hide it.
    In([this] { _isOpening = false; });
}

void BadgeTooltipView::HideTooltip() {
    // Clears the flag and does nothing if it was already clear, so the closing animation isn't
    // started twice.
    if (!std::exchange(_isShowing, false)) return;
    Out([this] {
        // If the tooltip was opened again while it was closing, the flag is set again and it must
        // stay visible.
        if (!_isShowing && !IsDestroyed()) GetObject().Hide();
    });
}

void BadgeTooltipView::OnUpdate() {
    // A press anywhere closes the tooltip, not just one on the badge.
    if (_isShowing && !_isOpening && HasAnyInputBegan()) HideTooltip();
}

void BadgeView::Init(int tier) {
    SetState(tier == 0 ? NotAvailable : Available);
    // The number appears from tier 2 on. Tier 1 shows the plain badge, and tier 0 the state for a
    // badge not yet earned.
    _tier->SetActive(tier > 1);
    _tierText->SetText(std::to_string(tier));
}

void BadgeView::InitTooltip(const GameContentBadge& known, const pellavo::SharedBadge& badge) {
    if (_badgeTooltip) _badgeTooltip->Init(known.Description, badge);
}

void BadgeView::AnimateGain(int newTier) {
    Init(newTier);
    GetSoundService()->LoadAndPlaySound("sfx_Badge_rises");
    Grow(0.3f, 0.5f);
}

void BadgeView::OnPointerDown(const stage::PointerEvent&) {
    if (_badgeTooltip) _badgeTooltip->ShowTooltip();
}

void BadgeView::OnPointerEnter(const stage::PointerEvent&) {
    // Hovering doesn't interrupt a movement under way, such as the larger one of AnimateGain.
    if (!_growing) Grow(0.1f, 0.4f);
}

void BadgeView::Grow(float by, float seconds) {
    // Finish the former punch first, which brings the scale back to rest. Otherwise the new one
    // would start from a stretched badge and leave it so.
    _growing.Kill(stage::TweenEnd::Complete);
    _growing = Tweens().Register(stage::Tween::PunchScale(this, {by, by, 0}, seconds, 4));
}

void BadgeToasterView::SetBadge(const std::string& assetName, int tier) {
    // Captures only the tier and not the toaster, which may be gone by the time the asset has
    // loaded.
    const auto show = [tier](const Result<stage::Ref<BadgeView>>& badge) {
        if (badge.Success() && badge.Data()) badge.Data()->Init(tier);
    };
    GetAssetBundlesService()->LoadAsset<BadgeView>(
        assetName, stage::InAnyCase(show), {.Parent = _badgeContainer.Get()});
}

class BadgeAnimationView final : public BaseView<> {
public:
    // Seconds from the start of one badge to the start of the next. It must be longer than a whole
    // run, because the badges share one container. With the default durations a run takes at most
    // 1.3 seconds.
    float DelayBetweenAnimations = 2;

    // Shows the badge large, then lets it fly to its place.
    void AnimateBadgeGain(const BadgeAnimationContext& badge) {
        if (!badge.View) return;
        const auto sprite = badge.View->BadgeIcon()->GetSprite();
        _badge->SetSprite(sprite);
        _badgeHighlight->SetSprite(sprite);
        _badgeContainer->Show();
        stage::Transform& flying = _badgeContainer->GetTransform();
        // Start invisible, at the origin of this view.
        flying.SetLocalPosition({});
        flying.SetLocalScale({0, 0, 1});
        // The passport may still be growing, and this view with it. So use the place of the badge in this view.
        const stage::Vector3 place = GetTransform().PointToLocal(badge.View->BadgeIcon()->GetTransform().Position());
        // The scale at which the flying badge matches the one in its place: 0.25 if that one is 60
        // wide and this one 240.
        const float size = badge.View->BadgeIcon()->GetRect()->Width() / _badge->GetRect()->Width();
        // The fade below ends at 0, so remember the highlight's opacity and restore it for the
        // next badge.
        const float light = _badgeHighlight->GetColor().a;
        Tweens().Register(
            stage::Tween::Sequence()
                .Append(stage::Tween::Scale(flying, 1, _appearDuration).SetEase(stage::Ease::OutBack))
                .Join(stage::Tween::Fade(_badgeHighlight, 0, _appearDuration * 2).SetEase(stage::Ease::OutQuad))
                .Append(stage::Tween::MoveLocal(flying, place, _flyDuration).SetEase(_flyEase))
                .Join(stage::Tween::Scale(flying, size, _flyDuration).SetEase(stage::Ease::InQuad))
                .Call([this, badge, light] {
                    _badgeContainer->Hide();
                    _badgeHighlight->SetAlpha(light);
                    // The view is checked again, since it may have gone during the flight. Until
                    // this moment it hasn't been told of the new tier.
                    if (badge.View) badge.View->AnimateGain(badge.Tier);
                }));
    }

private:
    stage::Ref<stage::Object> _badgeContainer;
    stage::Ref<stage::Image> _badge, _badgeHighlight;
    float _appearDuration = 0.35f, _flyDuration = 0.6f;
    stage::Ease _flyEase = stage::Ease::InBack;

    STAGE_DESCRIBE(BadgeAnimationView, (BaseView<>), DelayBetweenAnimations, _badgeContainer, _badge, _badgeHighlight,
        _appearDuration, _flyDuration, _flyEase)
};
REGISTER_SCREEN(BadgeAnimationView, BadgeAnimationController);

void BadgeAnimationController::Init(std::vector<BadgeAnimationContext> badges, stage::Object& place) {
    _badges = std::move(badges);
    _place = &place;
    // Must come last, because OnViewLoaded reads both the badges and the place.
    Initialize();
}

void BadgeAnimationController::OnViewLoaded() {
    if (_place) View()->GetObject().SetParent(_place.Get(), stage::Reparent::KeepLocal);
    // With a delay of 2 seconds, three badges start at 0, 2 and 4, and the view leaves at 6. So
    // the last badge has time to land too. Without badges the view leaves at once.
    float begin = 0;
    for (const BadgeAnimationContext& badge : _badges) {
        Tweens().Register(
            stage::Tween::Sequence().Wait(begin).Call([this, badge] { View()->AnimateBadgeGain(badge); }));
        begin += View()->DelayBetweenAnimations;
    }
    Tweens().Register(stage::Tween::Sequence().Wait(begin).Call([this] { Out([this] { Dispose(); }); }));
}

}  // namespace Engine
