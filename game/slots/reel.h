// A reel of the slot machine: three symbols that run down behind its window, and come to rest on what the server wants.
//
// It moves in steps so short that no symbol is missed, however long a frame takes. All its times stand in
// assets/slots/SlotMachine.json.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "framework/core/base_engine_behaviour.h"
#include "framework/engine.h"
#include "stage/motion/ease.h"
#include "stage/motion/tween.h"
#include "stage/screen/image.h"

namespace Engine {

// What makes the last reel exciting.
enum class AnticipationMethods { None = 0, Delay = 1, Slow = 2, WinSnap = 4, LoseSnap = 8 };
constexpr AnticipationMethods operator|(AnticipationMethods a, AnticipationMethods b) {
    return static_cast<AnticipationMethods>(static_cast<int>(a) | static_cast<int>(b));
}
constexpr bool Has(AnticipationMethods all, AnticipationMethods one) {
    return (static_cast<int>(all) & static_cast<int>(one)) != 0;
}

// How a reel comes to rest: the part of the last way that it has covered after a part of the time.
struct SnapConfig {
    stage::Curve DecelerationCurve;
    float DecelerationTime = 2;

    STAGE_DESCRIBE(SnapConfig, (), DecelerationCurve, DecelerationTime)
};

// Shared by the reels of a machine. In seconds, and in units of their layout.
struct ReelConfig {
    static constexpr int SymbolsPerReel = 3;

    stage::Curve AccelerationCurve;
    float AccelerationTime = 0.25f;
    float MaxVelocity = 2600;
    // For each reel to the left.
    float DelayBeforeAcceleration = 0.2f, DelayedBeforeDeceleration = 0.2f;
    // At full speed, before it may stop.
    float MaxVelocityEnduranceBeforeBeginStop = 0.2f;
    stage::Curve AdjustVelocityToBeginDecelerationCurve;
    float AdjustVelocityToBeginDecelerationTime = 0.15f;
    SnapConfig Stop;
    // Between two symbols.
    float VerticalDistance = 146;
    float SubFrameTime = 0.01f;

    float HighTeleportMark() const { return 1.5f * VerticalDistance; }
    float LowTeleportMark() const { return -HighTeleportMark(); }
    float TeleportOffset() const { return 2 * HighTeleportMark(); }

    STAGE_DESCRIBE(ReelConfig, (), AccelerationCurve, AccelerationTime, MaxVelocity, DelayBeforeAcceleration,
        DelayedBeforeDeceleration, MaxVelocityEnduranceBeforeBeginStop, AdjustVelocityToBeginDecelerationCurve,
        AdjustVelocityToBeginDecelerationTime, Stop, VerticalDistance, SubFrameTime)
};

struct AnticipationConfig {
    float ExtraDelayedBeforeDeceleration = 2;
    stage::Curve SlowdownCurve;
    float SlowdownTime = 2;
    SnapConfig LoseSnap, WinSnap;

    STAGE_DESCRIBE(
        AnticipationConfig, (), ExtraDelayedBeforeDeceleration, SlowdownCurve, SlowdownTime, LoseSnap, WinSnap)
};

// The pictures of the symbols, as the server calls them.
class SpritesConfig {
public:
    using Picture = std::shared_ptr<const stage::Sprite>;
    struct NamedSprite {
        std::string Name;
        Picture Sprite;
        STAGE_DESCRIBE(NamedSprite, (), Name, Sprite)
    };

    Picture GetRandomSymbolSprite() const;
    // Nothing for an unknown one.
    Picture TryGetSymbolSprite(const std::string& name) const;

private:
    std::vector<NamedSprite> _namedSprites;
    STAGE_DESCRIBE(SpritesConfig, (), _namedSprites)
};

// What a reel has shown and will show: any symbols, and in the end those that were wanted.
class SpriteStack {
public:
    using Picture = SpritesConfig::Picture;

    void Reset(const SpritesConfig& sprites, std::vector<Picture> shown);
    Picture GetNextSprite();
    Picture GetPreviousSprite();
    void PrepareToFinalMode(std::vector<Picture> finalSprites) { _finalSprites = std::move(finalSprites); }
    void SetFinalMode();

private:
    const SpritesConfig* _sprites = nullptr;
    std::vector<Picture> _stack, _finalSprites;
    std::size_t _current = 0;
};

class Reel final : public BaseEngineBehaviour {
public:
    void Initialize(const ReelConfig& config, const SpritesConfig& sprites, const AnticipationConfig& anticipation,
        float symbolSize);

    bool CanBeginSpin() const { return _state == State::Hold; }
    bool CanBeginStop() const;
    void BeginSpin(float delay);
    // From the bottom to the top.
    void BeginStop(std::vector<SpritesConfig::Picture> finalSprites, float delay, AnticipationMethods methods);
    // Cut into steps so short that no symbol is missed.
    void Advance(float seconds);
    void EnableSymbols(bool areShown, float fadeTime);

    // From the bottom to the top.
    std::vector<SpritesConfig::Picture> Shown() const;

private:
    enum class State {
        Hold,
        DelayedStart,
        Accelerate,
        DelayedStop,
        AdjustVelocityToDeceleration,
        FindBestPositionToBeginDeceleration,
        Decelerate
    };

    void Step(float seconds);
    // By so much, and down when it is negative. Whoever leaves the window comes back at its other end.
    void Translate(float offset);
    void Place(stage::Image& symbol, float height) const;
    void CompleteStop();
    const SnapConfig& Snap() const;
    // At which a stop begins.
    float BeginDecelerationVelocity() const;

    // From the bottom to the top.
    std::vector<stage::Ref<stage::Image>> _symbols;
    // By its distance from the middle, a symbol stands aside and is squashed.
    stage::Curve _xOffsetCurve, _yScaleCurve;
    float _xOffsetValue = 0, _yScaleValue = 1;

    const ReelConfig* _reelConfig = nullptr;
    const AnticipationConfig* _anticipationConfig = nullptr;
    const SpritesConfig* _sprites = nullptr;
    SpriteStack _spriteStack;
    State _state = State::Hold;
    AnticipationMethods _anticipationMethods = AnticipationMethods::None;
    // Since the state began, or until it ends.
    float _timer = 0;
    float _timeAtFullSpeed = 0;
    float _decelerationPath = 0, _covered = 0;
    std::vector<stage::Tween> _fades;

    STAGE_DESCRIBE(Reel, (BaseEngineBehaviour), _symbols, _xOffsetCurve, _yScaleCurve, _xOffsetValue, _yScaleValue)
};

}  // namespace Engine
