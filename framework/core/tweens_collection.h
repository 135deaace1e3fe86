// The tweens of one owner, which can stop them all when it ends.
//
//     _tweens.Register(Tween::Fade(_group, 0, 0.3f));
#pragma once

#include <vector>

#include "framework/engine.h"
#include "stage/motion/tween.h"

namespace Foundation {

class TweensCollection {
public:
    // Adds a tween. With `completeOnKill`, KillAllTweens moves the tween to its end and calls its callbacks. Otherwise,
    // the tween just stops.
    stage::Tween Register(const stage::Tween& tween, bool completeOnKill = false);

    bool HaveAnyActiveTweens() const;
    // Whether any tween is running, not counting those that repeat forever.
    bool HaveAnyEndingTweens() const;
    void KillAllTweens();
    // Kills the tweens that were made for this object or component.
    void KillTweensForTarget(const stage::Ref<stage::Entity>& target);

private:
    struct Data {
        stage::Tween Tween;
        bool CompleteOnKill;
    };

    std::vector<Data> _data;
};

}  // namespace Foundation
