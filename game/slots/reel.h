// A reel of the slot machine: three symbols that move down behind a window. The server decides at which symbols the
// reel stops.
//
// A reel moves in steps so short that no symbol is skipped, however long a frame takes. assets/slots/SlotMachine.json
// says how long each movement takes.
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

// How the last reel builds up suspense.
enum class AnticipationMethods { None = 0, Delay = 1, Slow = 2, WinSnap = 4, LoseSnap = 8 };
constexpr AnticipationMethods operator|(AnticipationMethods a, AnticipationMethods b) {
    return static_cast<AnticipationMethods>(static_cast<int>(a) | static_cast<int>(b));
}
constexpr bool Has(AnticipationMethods all, AnticipationMethods one) {
    return (static_cast<int>(all) & static_cast<int>(one)) != 0;
}

// How a reel stops. The curve maps the share of the time that has passed to the share of the distance that the reel has
// moved, both from 0 to 1.
struct SnapConfig {
    stage::Curve DecelerationCurve;
    float DecelerationTime = 2;

    STAGE_DESCRIBE(SnapConfig, (), DecelerationCurve, DecelerationTime)
};

// The settings of all reels of a machine. Times are in seconds, lengths in units of the layout.
struct ReelConfig {
    static constexpr int SymbolsPerReel = 3;

    stage::Curve AccelerationCurve;
    float AccelerationTime = 0.25f;
    float MaxVelocity = 2600;
    // How much later each reel starts and stops than the one to its left.
    float DelayBeforeAcceleration = 0.2f, DelayedBeforeDeceleration = 0.2f;
    // How long a reel runs at full speed before it may stop.
    float MaxVelocityEnduranceBeforeBeginStop = 0.2f;
    stage::Curve AdjustVelocityToBeginDecelerationCurve;
    float AdjustVelocityToBeginDecelerationTime = 0.15f;
    SnapConfig Stop;
    // The distance from one symbol to the next.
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

// The pictures of the symbols, by the names that the server uses.
class SpritesConfig {
public:
    using Picture = std::shared_ptr<const stage::Sprite>;
    struct NamedSprite {
        std::string Name;
        Picture Sprite;
        STAGE_DESCRIBE(NamedSprite, (), Name, Sprite)
    };

    Picture GetRandomSymbolSprite() const;
    // Null if there is no such symbol.
    Picture TryGetSymbolSprite(const std::string& name) const;

private:
    std::vector<NamedSprite> _namedSprites;
    STAGE_DESCRIBE(SpritesConfig, (), _namedSprites)
};

// The symbols that a reel has shown and will show: random ones, and at the end those that the server has chosen.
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
    // Begins to stop the reel after `delay` seconds. `finalSprites` are the symbols at which it stops, from bottom to
    // top.
    void BeginStop(std::vector<SpritesConfig::Picture> finalSprites, float delay, AnticipationMethods methods);
    // Moves the reel, in steps so short that no symbol is skipped.
    void Advance(float seconds);
    void EnableSymbols(bool areShown, float fadeTime);

    // Returns the symbols that the reel shows, from the bottom to the top.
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
    // Moves the symbols, downwards if `offset` is negative. A symbol that leaves the window comes back at the other
    // end.
    void Translate(float offset);
    void Place(stage::Image& symbol, float height) const;
    void CompleteStop();
    const SnapConfig& Snap() const;
    // The speed at which the reel begins to stop.
    float BeginDecelerationVelocity() const;

    // The images of the symbols, from the bottom to the top.
    std::vector<stage::Ref<stage::Image>> _symbols;
    // How a symbol is moved aside and squashed, depending on its distance from the middle.
    stage::Curve _xOffsetCurve, _yScaleCurve;
    float _xOffsetValue = 0, _yScaleValue = 1;

    const ReelConfig* _reelConfig = nullptr;
    const AnticipationConfig* _anticipationConfig = nullptr;
    const SpritesConfig* _sprites = nullptr;
    SpriteStack _spriteStack;
    State _state = State::Hold;
    AnticipationMethods _anticipationMethods = AnticipationMethods::None;
    // Seconds since the current state began. In the delayed states, seconds until the state ends.
    float _timer = 0;
    float _timeAtFullSpeed = 0;
    float _decelerationPath = 0, _covered = 0;
    std::vector<stage::Tween> _fades;

    STAGE_DESCRIBE(Reel, (BaseEngineBehaviour), _symbols, _xOffsetCurve, _yScaleCurve, _xOffsetValue, _yScaleValue)
};

}  // namespace Engine
