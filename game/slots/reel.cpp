/*
 * Turns a reel by moving its pictures down and putting each one back on top with a new symbol when
 * it leaves at the bottom. BeginSpin and BeginStop choose the state, and Advance carries it on in
 * small steps until the reel holds still. Initialize has to come first, and the objects passed to
 * it must outlive the reel, which keeps pointers to them. Translate moves the pictures, and Place
 * bends their path. SpriteStack remembers the symbols, so that a reel that swings back shows the
 * same ones again.
 */
#include "game/slots/reel.h"

#include <algorithm>
#include <cmath>

#include "stage/core/stage.h"
#include "stage/scene/transform.h"
#include "stage/system/random.h"

namespace Engine {

STAGE_REGISTER(Reel);

namespace {

// The index of the symbol that rests at height 0. Those with a lower index are below it.
constexpr std::size_t Middle = 1;
// A movement counts as finished once this share of its time has passed.
constexpr float Almost = 0.999f;

// The progress from 0 to 1: 0.3 of 1.2 gives 0.25, and 1.5 of 1.2 gives 1.
float PartOf(float time, float whole) { return std::clamp(time / whole, 0.0f, 1.0f); }

}  // namespace

SpritesConfig::Picture SpritesConfig::GetRandomSymbolSprite() const {
    if (_namedSprites.empty()) return nullptr;
    const auto count = static_cast<std::int32_t>(_namedSprites.size());
    return _namedSprites[static_cast<std::size_t>(stage::Get<stage::Random>().Range(0, count))].Sprite;
}

SpritesConfig::Picture SpritesConfig::TryGetSymbolSprite(const std::string& name) const {
    const auto found = std::ranges::find(_namedSprites, name, &NamedSprite::Name);
    return found == _namedSprites.end() ? nullptr : found->Sprite;
}

void SpriteStack::Reset(const SpritesConfig& sprites, std::vector<Picture> shown) {
    _sprites = &sprites;
    _stack = std::move(shown);
    // The list goes from bottom to top, so its last symbol is the top one.
    _current = _stack.size() - 1;
}

SpriteStack::Picture SpriteStack::GetNextSprite() {
    // Draw a random symbol only at the end of the list. After a swing back, the symbols that
    // follow in the list come again.
    if (++_current == _stack.size()) _stack.push_back(_sprites->GetRandomSymbolSprite());
    return _stack[_current];
}

// Goes one symbol back, for a reel that turns backwards. Returns the earlier symbol that becomes visible again.
SpriteStack::Picture SpriteStack::GetPreviousSprite() {
    // Say that a reel has three symbols and the list is A B C D E, with C D E visible. One step
    // back makes D the top one and returns B, two places below it. At the beginning of the list,
    // the first symbol is repeated.
    if (_current > 0) --_current;
    const std::size_t below = ReelConfig::SymbolsPerReel - 1;
    return _stack[_current < below ? 0 : _current - below];
}

void SpriteStack::SetFinalMode() {
    // The chosen symbols go to the end of the list, so those already visible don't change.
    _stack.insert(_stack.end(), _finalSprites.begin(), _finalSprites.end());
    _finalSprites.clear();
}

void Reel::Initialize(
    const ReelConfig& config, const SpritesConfig& sprites, const AnticipationConfig& anticipation, float symbolSize) {
    _reelConfig = &config;
    _sprites = &sprites;
    _anticipationConfig = &anticipation;
    _state = State::Hold;
    for (std::size_t i = 0; i < _symbols.size(); ++i) {
        _symbols[i]->GetRect()->SetSize({symbolSize, symbolSize});
        _symbols[i]->SetSprite(sprites.GetRandomSymbolSprite());
        // The cast comes before the subtraction, because 0 - 1 would wrap around in std::size_t.
        // The three heights are one distance below the middle, 0, and one distance above.
        Place(*_symbols[i], (static_cast<float>(i) - Middle) * config.VerticalDistance);
    }
}

std::vector<SpritesConfig::Picture> Reel::Shown() const {
    std::vector<SpritesConfig::Picture> shown;
    for (const auto& symbol : _symbols) shown.push_back(symbol->GetSprite());
    return shown;
}

bool Reel::CanBeginStop() const {
    return _state == State::Accelerate && _timeAtFullSpeed >= _reelConfig->MaxVelocityEnduranceBeforeBeginStop;
}

void Reel::BeginSpin(float delay) {
    _spriteStack.Reset(*_sprites, Shown());
    _anticipationMethods = AnticipationMethods::None;
    _timeAtFullSpeed = 0;
    _state = delay > 0 ? State::DelayedStart : State::Accelerate;
    // _timer counts down in the two delayed states and up in the others that use it, so without a
    // delay it has to begin at 0.
    _timer = delay > 0 ? delay : 0;
}

// Call this when CanBeginStop is true, because the reel moves on from full speed. The final
// symbols don't appear until it has found a position to decelerate from.
void Reel::BeginStop(std::vector<SpritesConfig::Picture> finalSprites, float delay, AnticipationMethods methods) {
    _anticipationMethods = methods;
    _spriteStack.PrepareToFinalMode(std::move(finalSprites));
    if (Has(methods, AnticipationMethods::Delay)) delay += _anticipationConfig->ExtraDelayedBeforeDeceleration;
    _state = delay > 0 ? State::DelayedStop : State::AdjustVelocityToDeceleration;
    _timer = delay > 0 ? delay : 0;
}

void Reel::Advance(float seconds) {
    // Avoid 0, which the configuration may contain: the loop would never end.
    const float longest = std::max(_reelConfig->SubFrameTime, 0.001f);
    // Translate sends at most one symbol round in each call, so a long frame is cut up. With a
    // SubFrameTime of 0.02, 0.05 seconds become steps of 0.02, 0.02 and 0.01.
    for (; seconds > 0 && _state != State::Hold; seconds -= longest) Step(std::min(seconds, longest));
}

void Reel::Step(float seconds) {
    const ReelConfig& config = *_reelConfig;
    switch (_state) {
        case State::Hold: return;
        case State::DelayedStart:
            if ((_timer -= seconds) > 0) return;
            _timer = 0;
            _state = State::Accelerate;
            return;
        case State::Accelerate: {
            _timer += seconds;
            const float part = config.AccelerationCurve.Evaluate(PartOf(_timer, config.AccelerationTime));
            // Only time at full speed counts for CanBeginStop. The curve may rise above 1, but the
            // speed is capped.
            if (part >= 1) _timeAtFullSpeed += seconds;
            return Translate(-config.MaxVelocity * std::min(part, 1.0f) * seconds);
        }
        case State::DelayedStop:
            Translate(-config.MaxVelocity * seconds);
            if ((_timer -= seconds) > 0) return;
            _timer = 0;
            _state = State::AdjustVelocityToDeceleration;
            return;
        case State::AdjustVelocityToDeceleration: {
            const bool isSlow = Has(_anticipationMethods, AnticipationMethods::Slow);
            const stage::Curve& curve =
                isSlow ? _anticipationConfig->SlowdownCurve : config.AdjustVelocityToBeginDecelerationCurve;
            _timer += seconds;
            const float time = PartOf(
                _timer, isSlow ? _anticipationConfig->SlowdownTime : config.AdjustVelocityToBeginDecelerationTime);
            const float part = std::clamp(curve.Evaluate(time), 0.0f, 1.0f);
            // Between speeds of 2000 and 800, a part of 0.5 gives 1400. The minus sign means down.
            Translate(-std::lerp(config.MaxVelocity, BeginDecelerationVelocity(), part) * seconds);
            if (time >= Almost) _state = State::FindBestPositionToBeginDeceleration;
            return;
        }
        case State::FindBestPositionToBeginDeceleration: {
            // Hold on to the picture itself, because Translate may rotate _symbols and put another
            // one at this index.
            const stage::Image* const middle = _symbols[Middle].Get();
            const float before = middle->GetRect()->AnchoredPosition().y;
            Translate(-BeginDecelerationVelocity() * seconds);
            const float after = middle->GetRect()->AnchoredPosition().y;
            // Go on until this symbol crosses the centre on its way down.
            if (before < 0 || after > 0) return;
            // From now on only the symbols that the server has chosen appear.
            _spriteStack.SetFinalMode();
            // With an offset of 600 and the symbol at -4, the path is 596. That takes the symbol
            // to -600, and its jump to the top brings it back to exactly 0.
            _decelerationPath = config.TeleportOffset() + after;
            _covered = 0;
            _timer = 0;
            _state = State::Decelerate;
            return;
        }
        case State::Decelerate: {
            _timer += seconds;
            const float time = PartOf(_timer, Snap().DecelerationTime);
            const float covered = _decelerationPath * Snap().DecelerationCurve.Evaluate(time);
            // Moves by the difference from the last step. If the curve goes past 1 and returns,
            // the difference is positive and the reel swings back up.
            Translate(std::exchange(_covered, covered) - covered);
            if (time >= Almost) CompleteStop();
            return;
        }
    }
}

void Reel::Translate(float offset) {
    const ReelConfig& config = *_reelConfig;
    for (const auto& symbol : _symbols) Place(*symbol, symbol->GetRect()->AnchoredPosition().y + offset);
    const auto heightOf = [](const auto& symbol) { return symbol->GetRect()->AnchoredPosition().y; };
    // The symbols are sorted from bottom to top, so the first is the one to leave below and the
    // last the one to leave above. Rotating keeps them sorted.
    if (heightOf(_symbols.front()) <= config.LowTeleportMark()) {
        std::ranges::rotate(_symbols, _symbols.begin() + 1);
        Place(*_symbols.back(), heightOf(_symbols.back()) + config.TeleportOffset());
        _symbols.back()->SetSprite(_spriteStack.GetNextSprite());
    } else if (heightOf(_symbols.back()) > config.HighTeleportMark()) {
        std::ranges::rotate(_symbols, _symbols.end() - 1);
        Place(*_symbols.front(), heightOf(_symbols.front()) - config.TeleportOffset());
        _symbols.front()->SetSprite(_spriteStack.GetPreviousSprite());
    }
}

void Reel::Place(stage::Image& symbol, float height) const {
    // This is 0 in the middle and 1 at half the offset or further: with an offset of 600, a height
    // of 150 gives 0.5. The curves turn it into a sideways shift and a vertical scale.
    const float away = PartOf(2 * std::abs(height), _reelConfig->TeleportOffset());
    symbol.GetRect()->SetAnchoredPosition(
        {_xOffsetValue * std::clamp(_xOffsetCurve.Evaluate(away), 0.0f, 1.0f), height});
    symbol.GetTransform().SetLocalScale(
        {1, 1 + (_yScaleValue - 1) * std::clamp(_yScaleCurve.Evaluate(away), 0.0f, 1.0f), 1});
}

void Reel::CompleteStop() {
    for (std::size_t i = 0; i < _symbols.size(); ++i)
        Place(*_symbols[i], (static_cast<float>(i) - Middle) * _reelConfig->VerticalDistance);
    _state = State::Hold;
}

const SnapConfig& Reel::Snap() const {
    // If both flags are set, the snap for a win is used.
    if (Has(_anticipationMethods, AnticipationMethods::WinSnap)) return _anticipationConfig->WinSnap;
    if (Has(_anticipationMethods, AnticipationMethods::LoseSnap)) return _anticipationConfig->LoseSnap;
    return _reelConfig->Stop;
}

float Reel::BeginDecelerationVelocity() const {
    constexpr float Beginning = 0.05f;
    // The speed with which the deceleration curve begins, so that the reel goes into it without a
    // jerk. If the curve rises by 0.1 in its first 0.05, the slope is 2. With an offset of 600 and
    // 1.5 seconds, that makes 800 per second.
    const stage::Curve& curve = Snap().DecelerationCurve;
    return (curve.Evaluate(Beginning) - curve.Evaluate(0)) / Beginning * _reelConfig->TeleportOffset() /
           Snap().DecelerationTime;
}

void Reel::EnableSymbols(bool areShown, float fadeTime) {
    // End the earlier fades, or they would go on changing the same symbols along with the new
    // ones.
    for (const stage::Tween& fade : std::exchange(_fades, {})) fade.Kill();
    for (const auto& symbol : _symbols) _fades.push_back(stage::Tween::Fade(symbol, areShown ? 1.0f : 0.0f, fadeTime));
}

}  // namespace Engine
