/*
 * Keeps the places that items fly to, raises counters during flights and chooses the controller
 * class for a kind of item. Targets are not stored in a list: each registration is a subscription
 * that adds its target when the event is raised, so a lookup finds only those still registered.
 * The feature holds the raised counters weakly while flights own them, and the last owner to let
 * go puts them all back.
 */
#include "game/inventory/flights/currency_targets.h"

#include "game/inventory/flights/currency_effects.h"
#include "game/inventory/item_kinds.h"
#include "stage/screen/canvas.h"

namespace Engine {

namespace {

constexpr const char* Layer = "System";
// The counter's sorting order while something flies to it. It is below the flying icons, whose canvas has order 410
// (inventory/flights/Flight.json).
constexpr int CounterOrder = 299;

}  // namespace

// A counter that is drawn above everything else while something flies to it. It keeps its parent, so that its
// neighbours don't move.
class CurrencyAnimationEffectFeature::RaisedCounter {
public:
    explicit RaisedCounter(const CurrencyTargetContext& target)
        : _place(target.TargetTransform), _button(target.CurrencyButtonView), _shown(target.ShownMeanwhile) {
        if (_shown) _shown->Show();
        if (_button) _button->SetEnabled(false);
        // Without a view there is nothing to raise, but the button and the extra object are still
        // handled.
        if (!target.ViewTransform) return;
        _canvas = &target.ViewTransform->GetObject().Add<stage::Canvas>();
        _canvas->SetSortingLayer(Layer);
        _canvas->SetSortingOrder(CounterOrder);
        _canvas->SetOverridesSorting(true);
    }
    // Tests each reference again, since the counter's screen may have closed during the flight.
    ~RaisedCounter() {
        if (_shown) _shown->Hide();
        if (_button) _button->SetEnabled(true);
        if (!_canvas) return;
        _canvas->SetOverridesSorting(false);
        _canvas->Destroy();
    }

    bool IsOf(const CurrencyTargetContext& target) const { return _place == target.TargetTransform; }

private:
    const stage::Ref<stage::Transform> _place;
    const stage::Ref<stage::Button> _button;
    const stage::Ref<stage::Object> _shown;
    stage::Ref<stage::Canvas> _canvas;
};

std::shared_ptr<void> CurrencyAnimationEffectFeature::RaiseCounter(const CurrencyTargetContext& target) {
    auto raised = _raisedCounters.lock();
    // A list never moves its elements. In a vector, growing would destroy the old copies, and
    // their destructors would lower counters that are still in use.
    if (!raised) _raisedCounters = raised = std::make_shared<std::list<RaisedCounter>>();
    // Two overlapping flights to the same place share one entry, so the counter gets one canvas
    // and is lowered once.
    if (std::ranges::none_of(*raised, [&](const RaisedCounter& counter) { return counter.IsOf(target); }))
        raised->emplace_back(target);
    return raised;
}

stage::Subscription CurrencyAnimationEffectFeature::RegisterCurrencyTarget(
    ItemType type, CurrencyTargetContext context) {
    return _targets[type].Subscribe([context = std::move(context)](Targets& all) { all.push_back(context); });
}

stage::Subscription CurrencyAnimationEffectFeature::RegisterCurrencyTarget(BoosterCallback callback) {
    return _boosterTargets.Subscribe(std::move(callback));
}

std::optional<CurrencyTargetContext> CurrencyAnimationEffectFeature::TryGetCurrencyTarget(ItemType type) const {
    const auto found = _targets.find(type);
    if (found == _targets.end()) return std::nullopt;
    Targets all;
    found->second.Raise(all);
    // Searches from the back: if three targets were added and the third is inactive, the second is
    // chosen.
    const auto newest = std::find_if(all.rbegin(), all.rend(), [](const CurrencyTargetContext& target) {
        return target.TargetTransform && target.TargetTransform->GetObject().IsActiveInHierarchy();
    });
    return newest == all.rend() ? std::nullopt : std::optional(*newest);
}

std::shared_ptr<CurrencyAnimationEffectController> CurrencyAnimationEffectFeature::MakeEffect(ItemType type) {
    const ItemKind* const kind = FindItemKind(type);
    // Callers must be ready for null, which stands for an unknown kind as well as one without an
    // effect.
    if (!kind || !kind->Effect) return nullptr;
    switch (type) {
        case ItemType::TimeBoost: return std::make_shared<TimedBoosterAnimEffectController>(*this, type, kind->Effect);
        case ItemType::Wheel: return std::make_shared<SpinAnimationEffectController>(*this, type, kind->Effect);
        case ItemType::CarAddon: return std::make_shared<CarAddonAnimationEffectController>(*this, type, kind->Effect);
        // Ranks of power-ups fly to the counter of the power-ups.
        case ItemType::PowerUpRank: type = ItemType::PowerUp; break;
        default: break;
    }
    // `kind` was looked up before the switch, so ranks of power-ups keep their own template
    // although their target type has changed.
    return std::make_shared<CurrencyAnimationEffectController>(*this, type, kind->Effect);
}

}  // namespace Engine
