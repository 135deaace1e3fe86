// The running tweens of one owner, so that they end with it.
//
//     _tweens.Register(Tween::Fade(_group, 0, 0.3f));
#pragma once

#include <vector>

#include "framework/engine.h"
#include "stage/motion/tween.h"

namespace Foundation {

class TweensCollection {
public:
    // `completeOnKill`: one that is killed jumps to its end and reports it. Otherwise it just stops.
    stage::Tween Register(const stage::Tween& tween, bool completeOnKill = false);

    bool HaveAnyActiveTweens() const;
    // The same without those that go on for ever.
    bool HaveAnyEndingTweens() const;
    void KillAllTweens();
    // Those that were made for this object or component.
    void KillTweensForTarget(const stage::Ref<stage::Entity>& target);

private:
    struct Data {
        stage::Tween Tween;
        bool CompleteOnKill;
    };

    std::vector<Data> _data;
};

}  // namespace Foundation
