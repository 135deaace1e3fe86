/*
 * Flies a few particles along a curve from one place to another, while a counter runs and sparkles
 * play at the destination. StartEffect prepares everything, and OnLateUpdate then advances one
 * shared clock, from which the steps for launching, flying, counting and sparkling work out what
 * is due. OnLanded runs once the particles have flown and the counter has finished. OnEnd follows
 * when the sparkles and the fade are over too, or when the view is destroyed earlier.
 */
#include "game/inventory/flights/currency_effect_view.h"

#include "framework/logs/debugger.h"
#include "framework/ui/shown.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/system/random.h"

namespace Engine {

STAGE_REGISTER(CurrencyAnimationEffectView);

namespace {

constexpr std::int64_t MostThatFly = 10;

}  // namespace

void CurrencyAnimationEffectView::StartEffect(const EffectContext& context, Callbacks callbacks) {
    // Must come first: the offsets, lifetime and cycles below depend on these settings.
    ApplySettings(context);
    _callbacks = std::move(callbacks);
    stage::RectTransform& space = *_currencyParticleSystem->GetRect();
    // Both ends are converted to the particle system's local space, in which Fly sets the
    // positions.
    _origin = space.PointToLocal(context.Origin->Position()).XY();
    _destination = space.PointToLocal(context.Destination->Position()).XY();

    // An amount of 25 gives 10 particles but 25 sparkles. A negative amount gives none of either.
    _offsets.resize(static_cast<std::size_t>(std::clamp<std::int64_t>(context.ParticleAmount, 0, MostThatFly)));
    for (float& offset : _offsets)
        offset = stage::Get<stage::Random>().Range(_particleOffsetRange.x, _particleOffsetRange.y);
    _sparkles = std::max<std::int64_t>(context.ParticleAmount, 0);
    _fadesOut = context.DisplayFadeOutAnim && _canvasGroup;

    // Launch emits each particle itself, at the moment it is due.
    _currencyParticleSystem->SetEmitting(false);
    _currencyParticleSystem->SetStartLifetime(_effectDuration);
    // The setting is in cycles per second: 3 cycles over 0.8 seconds make 2.4, rounded to 2.
    _currencyParticleSystem->SetCycleCount(
        static_cast<int>(std::nearbyint(_effectDuration * static_cast<float>(_spriteAnimCycles))));
    if (context.CustomSprite) _currencyParticleSystem->SetSprite(0, context.CustomSprite);
    for (const auto& sparkles : {_starsParticleSystem, _bubbleParticleSystem})
        if (sparkles) sparkles->GetTransform().SetPosition(context.Destination->Position());
    _isPlaying = true;
}

void CurrencyAnimationEffectView::ApplySettings(const EffectContext& context) {
    // An empty curve, or a value of zero, leaves the view's own setting in place.
    if (!context.DispersionCurve.IsEmpty()) _dispersionCurve = context.DispersionCurve;
    if (context.SpawnDuration > 0) _spawnDuration = context.SpawnDuration;
    if (context.EffectDuration > 0) _effectDuration = context.EffectDuration;
    if (context.ParticleOffset.SquaredLength() > 0.001f) _particleOffsetRange = context.ParticleOffset;
    if (_spawnDuration <= _effectDuration) return;
    Debugger::LogError(
        "[View][CurrencyAnimation] Wrong Effect settings! Spawn duration can't be bigger than effect duration!",
        GetObject().Name());
    // With an effect of 1 second, a spawn duration of 2 becomes 0.95.
    _spawnDuration = 0.95f * _effectDuration;
}

void CurrencyAnimationEffectView::OnLateUpdate() {
    if (!_isPlaying) return;
    _time += stage::Get<stage::Clock>().DeltaTime();
    Launch();
    Fly();
    Count();
    Sparkle();
    if (!_hasLanded && _hasFlown && _isCounted) {
        _hasLanded = true;
        // The callback is taken out before it is called, so it can't run twice.
        if (const auto onLanded = std::exchange(_callbacks.OnLanded, {})) onLanded();
    }
    if (!IsOver()) return;
    _isPlaying = false;
    if (const auto onEnd = std::exchange(_callbacks.OnEnd, {})) onEnd();
}

void CurrencyAnimationEffectView::Launch() {
    const auto count = static_cast<float>(_offsets.size());
    // With 10 particles and a spawn duration of 0.5, one is due every 0.05 seconds, from 0 to
    // 0.45. After a long frame, the loop launches all that are overdue.
    while (_left < _offsets.size() && _time * count >= _spawnDuration * static_cast<float>(_left)) {
        _currencyParticleSystem->Emit(1);
        ++_left;
    }
}

void CurrencyAnimationEffectView::Fly() {
    const auto particles = _currencyParticleSystem->Particles();
    const stage::Vector2 way = _destination - _origin;
    const float length = way.Length();
    // A unit vector at right angles to the way, or zero if both ends coincide, which avoids a
    // division by zero.
    stage::Vector2 aside = length > 0.00001f ? stage::Vector2{-way.y, way.x} * (1 / length) : stage::Vector2{};
    // Swing out towards the middle of the screen: on the other side, the particles might leave it.
    const stage::Vector2 halfway = (_origin + _destination) * 0.5f;
    // From (0, 200) to (200, 0), `aside` is about (0.71, 0.71) and halfway is (100, 100). The
    // product is positive, so the vector is turned round.
    if (aside.x * halfway.x + aside.y * halfway.y > 0) aside = aside * -1;
    // All particles live equally long, so those still alive are the last ones launched. With 7
    // launched and 4 alive, they use offsets 3 to 6.
    const std::size_t first = _left - particles.size();
    for (std::size_t i = 0; i < particles.size(); ++i) {
        auto& particle = particles[i];
        const float age = 1 - particle.remaining / particle.lifetime;
        particle.position =
            _origin + way * age + aside * (_dispersionCurve.Evaluate(age) * _dispersionMaximum * _offsets[first + i]);
        // Each particle overwrites this position, so the container follows the last one in the
        // list.
        if (_currencyPrefabContainer)
            _currencyPrefabContainer->SetPosition(
                _currencyParticleSystem->GetTransform().PointToWorld(particle.position));
    }
    SetShown(_currencyPrefabContainer, !particles.empty());
    _currencyParticleSystem->MarkChanged();
    if (_hasFlown || _left < _offsets.size() || !particles.empty()) return;
    _hasFlown = true;
    _onFlyingAnimationFinished.Raise();
}

void CurrencyAnimationEffectView::Count() {
    // The first particle starts at 0 and lives for the effect's duration, so counting begins as it
    // arrives.
    if (_isCounting || _time < _effectDuration) return;
    _isCounting = true;
    const auto count = std::exchange(_callbacks.Count, {});
    if (!count) {
        // Without a counter there is nothing to wait for, and the landing must not be held up.
        _isCounted = true;
        return;
    }
    // The counter may finish after the view is gone, hence the check.
    count(_spawnDuration, [self = stage::Ref<CurrencyAnimationEffectView>(this)] {
        if (self) self->_isCounted = true;
    });
}

// Sparkles once for each particle that was requested, even if fewer of them fly.
void CurrencyAnimationEffectView::Sparkle() {
    const float gap = _sparkles > 0 ? _spawnDuration / static_cast<float>(_sparkles) : 0;
    // With 25 sparkles and a spawn duration of 0.5, they follow every 0.02 seconds after the
    // effect's duration.
    for (; _sparkled < _sparkles && _time >= _effectDuration + gap * static_cast<float>(_sparkled + 1); ++_sparkled)
        for (const auto& sparkles : {_starsParticleSystem, _bubbleParticleSystem})
            if (sparkles) sparkles->Play();
    if (_fadesOut && _time > Duration())
        _canvasGroup->SetAlpha(
            stage::Lerp(1, _endCanvasAlpha, std::min((_time - Duration()) / std::max(_fadeOutAnimTime, 0.001f), 1.0f)));
}

bool CurrencyAnimationEffectView::IsOver() const {
    // Only the stars are waited for, not the bubbles.
    return _hasLanded && _sparkled == _sparkles && (!_starsParticleSystem || !_starsParticleSystem->IsAlive()) &&
           (!_fadesOut || _time >= Duration() + _fadeOutAnimTime);
}

void CurrencyAnimationEffectView::OnBaseMonoDestroy() {
    _isPlaying = false;
    // Whoever waits for the end is told even if the effect is cut short. After a normal end the
    // callback is already empty.
    if (const auto onEnd = std::exchange(_callbacks.OnEnd, {})) onEnd();
    BaseView::OnBaseMonoDestroy();
}

}  // namespace Engine
