// The small theatre stage at the top of the popups that show the player's loyalty status. It has a curtain for the
// player's tier and one for the next tier. Between them is the progress bar: a rod, with a ring for each milestone.
#pragma once

#include <memory>
#include <vector>

#include "framework/core/base_engine_behaviour.h"
#include "framework/engine.h"
#include "game/loyalty/loyalty_data.h"
#include "game/loyalty/loyalty_feature_assets.h"
#include "stage/motion/tween.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"

namespace Engine {

struct LoyaltyProgress;

class LoyaltyRing final : public BaseEngineBehaviour {
public:
    void Name(LoyaltyMilestoneType type);
    void Show(LoyaltyMilestoneState state);

private:
    stage::Ref<stage::Object> _achieved, _exhausted, _safetyPointName;
    STAGE_DESCRIBE(LoyaltyRing, (BaseEngineBehaviour), _achieved, _exhausted, _safetyPointName)
};

class LoyaltyFrame final : public BaseEngineBehaviour {
public:
    // Shows the player's tier and the next one, and moves the progress bar from `progress.From` to `progress.To`
    // points.
    void Show(const LoyaltyProgress& progress);
    // Raises the curtain of the tier below, and lets the curtain of this tier fall.
    void ChangeCurtain(int level);

private:
    void AddRings(const LoyaltyTierData& tier, const LoyaltyRange& range);
    void AddGoal();
    void ShowPoints(const LoyaltyTierData& tier, const LoyaltyRange& range, int points, bool isExhausted);

    std::shared_ptr<const LoyaltyFeatureAssets> _loyaltyFeatureAssets;
    stage::Ref<stage::Image> _currentIcon, _nextIcon;
    stage::Ref<stage::Text> _currentName, _nextName;
    stage::Ref<stage::Image> _rod;
    stage::Ref<stage::Text> _label;
    // The parent of the rings. Its first child is copied for each milestone of the tier. In the highest tier, it is the
    // only ring.
    stage::Ref<stage::Object> _rings;
    // Seconds.
    float _duration = 0.8f;

    std::vector<stage::Ref<LoyaltyRing>> _shown;

    STAGE_DESCRIBE(LoyaltyFrame, (BaseEngineBehaviour), _loyaltyFeatureAssets, _currentIcon, _nextIcon, _currentName,
        _nextName, _rod, _label, _rings, _duration)
};

}  // namespace Engine
