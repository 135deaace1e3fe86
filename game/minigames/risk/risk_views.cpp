/*
 * Draws the mast: what each rung pays, which rungs are behind the player, and where climber and
 * rope are. Climbing and sliding share Move and differ only in time and easing.
 */
#include "game/minigames/risk/risk_views.h"

#include "framework/ui/shown.h"
#include "stage/motion/tween.h"

namespace Engine {

STAGE_REGISTER(RiskRungView);
STAGE_REGISTER(RiskTiersView);

void RiskRungView::Init(std::int64_t credits, std::int64_t megaTokens) {
    _credits->SetText(std::to_string(credits));
    SetShown(_mega, megaTokens > 0);
    if (_megaAmount) _megaAmount->SetText(std::to_string(megaTokens));
    SetReached(false, false);
}

void RiskRungView::SetReached(bool isHere, bool isPassed) {
    SetShown(_here, isHere);
    SetShown(_passed, isPassed);
}

void RiskTiersView::Move(int tier, float duration, stage::Ease ease) {
    // For tier 3, rungs 1 and 2 are passed and the climber is at rung 3. For tier 0, no rung is
    // marked.
    for (int i = 0; i < static_cast<int>(_rungs.size()); ++i)
        _rungs[static_cast<std::size_t>(i)]->SetReached(i + 1 == tier, i + 1 < tier);
    const auto& stand = tier > 0 ? RungOf(tier)->Stand() : _deck;
    // Keeping the world position leaves the climber in place on screen, so that the tween to {0,
    // 0} is visible as movement.
    _climber->GetObject().SetParent(&stand->GetObject(), stage::Reparent::KeepWorld);
    Tweens().Register(stage::Tween::MoveAnchored(_climber, {0, 0}, duration).SetEase(ease));
}

void RiskTiersView::Climb(int tier) { Move(tier, _climbTime, stage::Ease::OutBack); }
void RiskTiersView::Slide(int tier) { Move(tier, _slideTime, stage::Ease::InQuad); }

// Needs a tier of at least 1, because the deck has no rung.
void RiskTiersView::TieRope(int tier) {
    _rope->GetObject().Show();
    _rope->GetObject().SetParent(&RungOf(tier)->GetObject(), stage::Reparent::KeepLocal);
}

}  // namespace Engine
