#include "stage/motion/tweens.h"

#include "stage/core/clock.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/motion/tween_node.h"
#include "stage/scene/object.h"

namespace stage {

Tweens::Tweens(Stage& stage)
    : _clock(stage.Get<Clock>()),
      _time(_clock.Time()),
      _subscription(stage.Get<Loop>().At(Phase::Tweens).Subscribe([this] { Step(); })) {}

Tweens::~Tweens() {
    // Release all callbacks: one that holds its own tween would keep it in memory.
    for (const auto& node : std::exchange(_running, {})) node->Release();
}

void Tweens::Add(std::shared_ptr<detail::TweenNode> node) {
    node->BornFrame = _clock.FrameCount();
    _running.push_back(std::move(node));
}

void Tweens::Step() {
    const double seconds = _clock.Time() - _time;
    _time = _clock.Time();
    // Leave out tweens that callbacks add: they wait for the next frame.
    for (std::size_t i = 0, count = _running.size(); i < count; ++i) {
        detail::TweenNode& node = *_running[i];
        if (node.IsPaused || node.IsNested) continue;
        const bool isNew = node.BornFrame == _clock.FrameCount();
        node.Advance(isNew ? 0 : seconds);
    }
    Sweep();
}

void Tweens::Sweep() {
    // Destroy ended tweens last: their callbacks may own objects whose destructors start or end other tweens.
    std::vector<std::shared_ptr<detail::TweenNode>> over;
    std::size_t kept = 0;
    for (auto& node : _running) {
        if (node->IsNested || !node->IsActive()) over.push_back(std::move(node));
        else if (&node != &_running[kept]) _running[kept++] = std::move(node);
        else ++kept;
    }
    _running.resize(kept);
    for (const auto& node : over)
        if (!node->IsNested) node->Release();
}

bool Tweens::HasEndingTween() const {
    return std::any_of(_running.begin(), _running.end(),
        [](const auto& node) { return node->IsActive() && !node->IsPaused && !node->IsEndless(); });
}

void Tweens::KillAll(const Entity& target, TweenEnd end) {
    const auto belongs = [&](const Entity* entity) {
        if (entity == &target) return true;
        const auto* component = dynamic_cast<const Component*>(entity);
        return component && &component->GetObject() == &target;
    };
    for (std::size_t i = 0, count = _running.size(); i < count; ++i) {
        const auto node = _running[i];
        if (node->IsActive() && belongs(node->Target.Get())) node->Kill(end);
    }
}

}  // namespace stage
