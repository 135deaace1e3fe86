// Many small pictures that fly: confetti, sparks, coins on their way to the wallet. They fly on the game's clock, also
// when nobody looks, because rewards wait for the last one.
#pragma once

#include <span>
#include <vector>

#include "stage/motion/ease.h"
#include "stage/screen/graphic.h"
#include "stage/screen/texture.h"

namespace stage {

struct FloatRange {
    float Min = 0, Max = 0;
    STAGE_DESCRIBE(FloatRange, (), Min, Max)
};

class ParticleSystem final : public Graphic {
public:
    ParticleSystem();

    // Begins a new run; what flies already goes on.
    void Play();
    void Restart();
    void Clear();
    // So many at once, whether it plays or not.
    void Emit(int count);
    // More are to come, or some still fly.
    bool IsAlive() const { return _isPlaying || !_particles.empty(); }

    void SetEmitting(bool emits) { _emits = emits; }
    // Per second.
    float Rate() const { return _rate; }
    void SetStartLifetime(float seconds) { _startLifetime = {seconds, seconds}; }
    float StartDelay() const { return _startDelay; }
    void SetStartDelay(float seconds) { _startDelay = seconds; }

    // What they look like: one after the other in the course of a life, as often as the cycle count says. Without
    // cycles everybody keeps one of them.
    const std::vector<std::shared_ptr<const Sprite>>& Sprites() const { return _sprites; }
    void SetSprite(std::size_t index, std::shared_ptr<const Sprite> sprite);
    void SetCycleCount(int count) { _cycleCount = count; }
    // Their space and everything in it is drawn this much larger.
    float Scale() const { return _scale; }

    struct Particle {
        Vector2 position, velocity;
        float lifetime = 0, remaining = 0;
        float size = 0;
        float rotation = 0, spin = 0;
        Color color;
        std::size_t sprite = 0;
    };
    // Oldest first, in the rectangle's own space. May be written.
    std::span<Particle> Particles() { return _particles; }
    // As it is now, after what its life does to it.
    float SizeOf(const Particle& particle) const;

    void OnEnable() override;
    void OnUpdate() override;
    void Build(Mesh& mesh, float pixels) const override;

private:
    bool _playsAtStart = true;
    bool _loops = false;
    float _duration = 1;
    float _startDelay = 0;
    bool _emits = true;
    float _rate = 10;
    // At the beginning of each run.
    int _burst = 0;
    FloatRange _startLifetime{1, 1};
    FloatRange _startSpeed{100, 100};
    // Where they set out to: degrees, 0 to the right and 90 up.
    FloatRange _direction{0, 360};
    FloatRange _startSize{40, 40};
    FloatRange _startRotation;
    FloatRange _spin;
    // Anywhere in the rectangle instead of at its pivot.
    bool _startsAnywhere = false;
    Vector2 _gravity;
    // The share of speed that is lost in a second.
    float _drag = 0;
    Curve _sizeOverLife{{0, 1}};
    Curve _alphaOverLife{{0, 1}, {0.7f, 1}, {1, 0}};
    // Each takes one of them.
    std::vector<Color> _colors;
    std::vector<std::shared_ptr<const Sprite>> _sprites;
    int _cycleCount = 0;
    float _scale = 1;

    std::vector<Particle> _particles;
    bool _isPlaying = false;
    bool _hasBurst = false;
    float _time = 0;
    float _owed = 0;

    STAGE_DESCRIBE(ParticleSystem, (Graphic), Play, Restart, Clear, SetEmitting, _playsAtStart, _loops, _duration,
        _startDelay, _emits, _rate, _burst, _startLifetime, _startSpeed, _direction, _startSize, _startRotation, _spin,
        _startsAnywhere, _gravity, _drag, _sizeOverLife, _alphaOverLife, _colors, _sprites, _cycleCount, _scale)
};

}  // namespace stage
