// The visible part of a flight: icons that start one after another, swing a little to the side, and sparkle where they
// land.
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
        // Called when the first icon has landed. Must count up for `seconds`, then call `done`.
        std::function<void(float seconds, std::function<void()> done)> Count;
        // Called when all icons have landed and the count is finished.
        std::function<void()> OnLanded;
        // Called when all effects have ended, or when the view is destroyed.
        std::function<void()> OnEnd;
    };
    // Settings that are missing from the context are taken from the template.
    void StartEffect(const EffectContext& context, Callbacks callbacks);

    // Seconds from the start of the first icon to the last sparkle.
    float Duration() const { return _effectDuration + _spawnDuration; }
    float EffectDuration() const { return _effectDuration; }
    // Objects that are put into this container fly with the icons.
    const stage::Ref<stage::RectTransform>& CurrencyPrefabContainer() const { return _currencyPrefabContainer; }

    void OnLateUpdate() override;

private:
    void ApplySettings(const EffectContext& context);
    void Launch();
    void Fly();
    void Count();
    void Sparkle();
    // Whether everything has landed and all its effects have ended.
    bool IsOver() const;
    void OnBaseMonoDestroy() override;

    stage::Ref<stage::CanvasGroup> _canvasGroup;
    // The icons that fly. All positions and distances below are in the coordinates of this particle system's rectangle.
    stage::Ref<stage::ParticleSystem> _currencyParticleSystem;
    stage::Ref<stage::ParticleSystem> _starsParticleSystem;
    stage::Ref<stage::ParticleSystem> _bubbleParticleSystem;
    // How many times a second each icon's animation repeats.
    int _spriteAnimCycles = 3;
    float _spawnDuration = 0.5f;
    float _effectDuration = 2;
    float _dispersionMaximum = 2;
    stage::Curve _dispersionCurve{{0, 0}, {0.5f, 1}, {1, 0}};
    // How far the icons swing to the side: each icon uses a random factor between x and y.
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
    // The number of icons that have started, the number of sparkles wanted, and the number of sparkles already played.
    std::size_t _left = 0;
    std::int64_t _sparkles = 0, _sparkled = 0;
    bool _isCounting = false, _isCounted = false, _hasFlown = false, _hasLanded = false;

    STAGE_DESCRIBE(CurrencyAnimationEffectView, (BaseView<>), _canvasGroup, _currencyParticleSystem,
        _starsParticleSystem, _bubbleParticleSystem, _spriteAnimCycles, _spawnDuration, _effectDuration,
        _dispersionMaximum, _dispersionCurve, _particleOffsetRange, _fadeOutAnimTime, _endCanvasAlpha,
        _currencyPrefabContainer, _onFlyingAnimationFinished)
};

}  // namespace Engine
