#include "framework/core/tweens_collection.h"

namespace Foundation {

stage::Tween TweensCollection::Register(const stage::Tween& tween, bool completeOnKill) {
    // Remove tweens that have ended. Otherwise, the list would grow forever if its owner kept adding new ones.
    if (_data.size() == _data.capacity()) std::erase_if(_data, [](const Data& data) { return !data.Tween.IsActive(); });
    _data.push_back({tween, completeOnKill});
    return tween;
}

bool TweensCollection::HaveAnyActiveTweens() const {
    return std::any_of(_data.begin(), _data.end(), [](const Data& data) { return data.Tween.IsActive(); });
}

bool TweensCollection::HaveAnyEndingTweens() const {
    return std::any_of(
        _data.begin(), _data.end(), [](const Data& data) { return data.Tween.IsActive() && !data.Tween.IsEndless(); });
}

void TweensCollection::KillAllTweens() {
    // When a tween is completed, its callback may start a new tween. Stop the new tween without completing it.
    // Otherwise, its callback might start yet another one, and so on forever.
    for (const Data& data : std::exchange(_data, {}))
        data.Tween.Kill(data.CompleteOnKill ? stage::TweenEnd::Complete : stage::TweenEnd::Stop);
    for (const Data& data : std::exchange(_data, {})) data.Tween.Kill();
}

void TweensCollection::KillTweensForTarget(const stage::Ref<stage::Entity>& target) {
    std::vector<Data> killed;
    std::erase_if(_data, [&](const Data& data) {
        if (!data.Tween.IsActive()) return true;
        if (!(data.Tween.Target() == target)) return false;
        killed.push_back(data);
        return true;
    });
    for (const Data& data : killed)
        data.Tween.Kill(data.CompleteOnKill ? stage::TweenEnd::Complete : stage::TweenEnd::Stop);
}

}  // namespace Foundation
