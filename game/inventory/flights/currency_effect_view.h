// What is seen of a flight: pictures that leave one after the other, stray a little, and sparkle where they land.
#pragma once

#include <functional>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "game/inventory/flights/effect_context.h"
#include "stage/assets/wired_event.h"
#include "stage/screen/canvas.h"
#include "stage/screen/particles.h"

namespace Engine {

class CurrencyAnimationEffectView final : public BaseView<> {
public:
    struct Callbacks {
        // The first one has landed. Counts for so many seconds, and calls back.
        std::function<void(float seconds, std::function<void()> done)> Count;
        // All have landed and are counted.
        std::function<void()> OnLanded;
        // The last sparkle is over, or the view has gone.
        std::function<void()> OnEnd;
    };
    // Settings that the context leaves out are the template's.
    void StartEffect(const EffectContext& context, Callbacks callbacks);

    // From the first start to the last landing.
    float Duration() const { return _effectDuration + _spawnDuration; }
    float EffectDuration() const { return _effectDuration; }
    // What stands in it flies along.
    const stage::Ref<stage::RectTransform>& CurrencyPrefabContainer() const { return _currencyPrefabContainer; }

    void OnLateUpdate() override;

private:
    void ApplySettings(const EffectContext& context);
    void Launch();
    void Fly();
    void Count();
    void Sparkle();
    // All that was started has ended.
    bool IsOver() const;
    void OnBaseMonoDestroy() override;

    stage::Ref<stage::CanvasGroup> _canvasGroup;
    // Those that fly. Everything below is in its rectangle's space.
    stage::Ref<stage::ParticleSystem> _currencyParticleSystem;
    stage::Ref<stage::ParticleSystem> _starsParticleSystem;
    stage::Ref<stage::ParticleSystem> _bubbleParticleSystem;
    // How often each runs through its pictures on its way.
    int _spriteAnimCycles = 3;
    float _spawnDuration = 0.5f;
    float _effectDuration = 2;
    float _dispersionMaximum = 2;
    stage::Curve _dispersionCurve{{0, 0}, {0.5f, 1}, {1, 0}};
    // Each takes its share of the way aside from between these.
    stage::Vector2 _particleOffsetRange{-1, 1};
    float _fadeOutAnimTime = 0.5f;
    float _endCanvasAlpha = 0;
    stage::Ref<stage::RectTransform> _currencyPrefabContainer;
    stage::WiredEvent<> _onFlyingAnimationFinished;

    Callbacks _callbacks;
    stage::Vector2 _origin, _destination;
    std::vector<float> _offsets;
    float _time = 0;
    bool _isPlaying = false;
    bool _fadesOut = false;
    // Of how many have left, and how many sparkles are still due.
    std::size_t _left = 0;
    std::int64_t _sparkles = 0, _sparkled = 0;
    bool _isCounting = false, _isCounted = false, _hasFlown = false, _hasLanded = false;

    STAGE_DESCRIBE(CurrencyAnimationEffectView, (BaseView<>), _canvasGroup, _currencyParticleSystem,
        _starsParticleSystem, _bubbleParticleSystem, _spriteAnimCycles, _spawnDuration, _effectDuration,
        _dispersionMaximum, _dispersionCurve, _particleOffsetRange, _fadeOutAnimTime, _endCanvasAlpha,
        _currencyPrefabContainer, _onFlyingAnimationFinished)
};

}  // namespace Engine
