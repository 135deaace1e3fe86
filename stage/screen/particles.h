// Many small pictures that fly: confetti, sparks, coins on their way to the wallet. They fly in game time, even without
// a window, because a reward isn't complete until its last coin has arrived.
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

    // Starts a new run. Particles that are already flying aren't removed.
    void Play();
    void Restart();
    void Clear();
    // Emits this many particles immediately, even if the system isn't playing.
    void Emit(int count);
    // Whether the system is playing, or some particles are still flying.
    bool IsAlive() const { return _isPlaying || !_particles.empty(); }

    void SetEmitting(bool emits) { _emits = emits; }
    // Particles per second.
    float Rate() const { return _rate; }
    void SetStartLifetime(float seconds) { _startLifetime = {seconds, seconds}; }
    float StartDelay() const { return _startDelay; }
    void SetStartDelay(float seconds) { _startDelay = seconds; }

    // The pictures of the particles. If there is a cycle count, each particle shows all pictures in turn, this many
    // times in its life. Otherwise, each particle keeps one random picture.
    const std::vector<std::shared_ptr<const Sprite>>& Sprites() const { return _sprites; }
    void SetSprite(std::size_t index, std::shared_ptr<const Sprite> sprite);
    void SetCycleCount(int count) { _cycleCount = count; }
    // By how much the particles, and the distances between them, are enlarged.
    float Scale() const { return _scale; }

    struct Particle {
        Vector2 position, velocity;
        float lifetime = 0, remaining = 0;
        float size = 0;
        float rotation = 0, spin = 0;
        Color color;
        std::size_t sprite = 0;
    };
    // All particles, oldest first. Their positions are in the space of the rectangle, before they are multiplied by
    // Scale. The caller may change the particles.
    std::span<Particle> Particles() { return _particles; }
    // The size of a particle at its current age, before it is multiplied by Scale.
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
    // How many particles are emitted at the beginning of each run. If the system loops, this happens in each loop.
    int _burst = 0;
    FloatRange _startLifetime{1, 1};
    FloatRange _startSpeed{100, 100};
    // The direction in which particles start, in degrees. 0 is to the right, 90 is up.
    FloatRange _direction{0, 360};
    FloatRange _startSize{40, 40};
    FloatRange _startRotation;
    FloatRange _spin;
    // Whether particles start anywhere in the rectangle. Otherwise they start at its pivot.
    bool _startsAnywhere = false;
    Vector2 _gravity;
    // The fraction of the speed that is lost in a second.
    float _drag = 0;
    Curve _sizeOverLife{{0, 1}};
    Curve _alphaOverLife{{0, 1}, {0.7f, 1}, {1, 0}};
    // The colours of the particles. Each particle gets one of them at random.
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
