/*
 * Moves particles through their lives and draws each one as a textured quad. OnUpdate first ages
 * and moves the existing particles, then emits new ones according to the run's clock, so a new
 * particle keeps its starting place until the next update. Play resets only that clock, and Clear
 * removes only the particles. Build reads the particles without changing them and works out
 * picture, size and transparency from their age.
 */
#include "stage/screen/particles.h"

#include <numbers>

#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/scene/transform.h"
#include "stage/screen/picture_pages.h"
#include "stage/system/random.h"

namespace stage {

STAGE_REGISTER(ParticleSystem);

namespace {

float Pick(FloatRange range) { return range.Min == range.Max ? range.Min : Get<Random>().Range(range.Min, range.Max); }

Vector2 Way(float degrees) {
    const float angle = degrees * std::numbers::pi_v<float> / 180;
    return {std::cos(angle), std::sin(angle)};
}

}  // namespace

ParticleSystem::ParticleSystem() { SetCatchesPointer(false); }

void ParticleSystem::OnEnable() {
    Graphic::OnEnable();
    if (_playsAtStart) Play();
}

void ParticleSystem::Play() {
    _isPlaying = true;
    _hasBurst = false;
    // Negative time is the delay: nothing is emitted until _time reaches 0.
    _time = -_startDelay;
    _owed = 0;
}

void ParticleSystem::Clear() {
    _particles.clear();
    MarkChanged();
}

void ParticleSystem::Restart() {
    Clear();
    Play();
}

void ParticleSystem::SetSprite(std::size_t index, std::shared_ptr<const Sprite> sprite) {
    if (index >= _sprites.size()) _sprites.resize(index + 1);
    _sprites[index] = std::move(sprite);
}

float ParticleSystem::SizeOf(const Particle& particle) const {
    return particle.size * _sizeOverLife.Evaluate(1 - particle.remaining / particle.lifetime);
}

void ParticleSystem::OnUpdate() {
    const float seconds = Get<Clock>().DeltaTime();
    // OnUpdate goes on until the last particle is gone. That update still marks the graphic as
    // changed, so the last quad disappears too.
    if (!IsAlive()) return;
    // The power makes the loss independent of the frame rate: with a drag of 0.5, two steps of
    // half a second keep 0.707 each, together 0.5. The clamp prevents a negative base, which would
    // give NaN.
    const float keeps = std::pow(std::clamp(1 - _drag, 0.0f, 1.0f), seconds);
    for (Particle& particle : _particles) {
        particle.remaining -= seconds;
        particle.velocity = (particle.velocity + _gravity * seconds) * keeps;
        particle.position += particle.velocity * seconds;
        particle.rotation += particle.spin * seconds;
    }
    std::erase_if(_particles, [](const Particle& particle) { return particle.remaining <= 0; });

    if (_isPlaying) {
        // Time before the start doesn't count. If a step of 0.3 goes from -0.1 to 0.2, a rate of
        // 10 owes 2 particles, not 3.
        const float before = std::max(_time, 0.0f);
        _time += seconds;
        if (_time >= 0 && _emits) {
            if (!std::exchange(_hasBurst, true)) Emit(_burst);
            // A run that doesn't loop owes nothing past its end. A looping one counts the whole
            // step, and the fmod below carries the excess into the next loop.
            _owed += _rate * ((_loops ? _time : std::min(_time, _duration)) - before);
            // Add a little: because of rounding errors, the number of particles may be just below a whole number.
            const int due = static_cast<int>(_owed + 0.001f);
            // The rest stays owed for later updates. It can be slightly below 0 after the added
            // margin, which evens out the total.
            _owed -= static_cast<float>(due);
            Emit(due);
        }
        if (_time >= _duration) {
            _isPlaying = _loops;
            // The lower limit keeps fmod from dividing by zero when the duration is 0.
            _time = std::fmod(_time, std::max(_duration, 0.001f));
            _hasBurst = false;
        }
    }
    MarkChanged();
}

void ParticleSystem::Emit(int count) {
    Random& random = Get<Random>();
    const Rect room = GetRect() ? GetRect()->LocalRect() : Rect{};
    for (int i = 0; i < count; ++i) {
        Particle particle;
        // The lifetime must be above 0, because the age is computed by dividing by it.
        particle.lifetime = particle.remaining = std::max(0.001f, Pick(_startLifetime));
        if (_startsAnywhere) particle.position = room.Min() + room.Size() * Vector2{random.Value(), random.Value()};
        particle.velocity = Way(Pick(_direction)) * Pick(_startSpeed);
        particle.size = Pick(_startSize);
        particle.rotation = Pick(_startRotation);
        particle.spin = Pick(_spin);
        const auto oneOf = [&](std::size_t size) {
            return static_cast<std::size_t>(random.Range(0, static_cast<int>(size)));
        };
        if (!_colors.empty()) particle.color = _colors[oneOf(_colors.size())];
        if (!_sprites.empty()) particle.sprite = oneOf(_sprites.size());
        _particles.push_back(particle);
    }
}

void ParticleSystem::Build(Mesh& mesh, float pixels) const {
    const auto& white = Get<PicturePages>().White();
    for (const Particle& particle : _particles) {
        const float age = 1 - particle.remaining / particle.lifetime;
        const float size = SizeOf(particle) * _scale;
        if (size <= 0) continue;
        std::size_t shown = particle.sprite;
        // With 2 cycles of 4 pictures, age 0.3 gives 2.4, so picture 2. Age 0.6 gives 4.8, and the
        // remainder of 4 brings back picture 0.
        if (_cycleCount > 0 && !_sprites.empty())
            shown =
                static_cast<std::size_t>(age * static_cast<float>(_cycleCount) * static_cast<float>(_sprites.size())) %
                _sprites.size();
        // Without a sprite, the particle is a plain square. All its corners use the same point of
        // the white picture, so no neighbouring pixels show.
        Sprite::Piece piece{white.page, Rect::FromCorners(white.part.Center(), white.part.Center())};
        Vector2 shape{1, 1};
        if (const auto sprite = shown < _sprites.size() ? _sprites[shown] : nullptr) {
            const float longest = std::max(sprite->Size().x, sprite->Size().y);
            if (longest <= 0) continue;
            piece = sprite->PieceFor(pixels * size / longest);
            // The longest side without the bleed gets the length `size`. A sprite of 100 by 50
            // with a bleed of 1 gives a shape of 1.02 by 0.52.
            shape = (sprite->Size() + Vector2{2, 2} * sprite->Bleed()) * (1 / longest);
        }
        if (!piece.texture || piece.texture->Width() == 0) continue;
        mesh.Use(piece.texture);

        Color color = particle.color * ShownColor();
        color.a *= _alphaOverLife.Evaluate(age);
        const Vector2 right = Way(particle.rotation) * (shape.x * size / 2),
                      up = Way(particle.rotation + 90) * (shape.y * size / 2);
        const Vector2 center = particle.position * _scale, texture = piece.texture->Size();
        const float u0 = piece.part.x / texture.x, u1 = piece.part.Max().x / texture.x;
        // v0 is the upper edge and v1 the lower one, since `part` counts from the bottom and
        // vertices count from the top.
        const float v0 = 1 - piece.part.Max().y / texture.y, v1 = 1 - piece.part.y / texture.y;
        const Pixel pixel = ToPixel(color);
        mesh.AddQuad({{center - right - up, pixel, {u0, v1}}, {center - right + up, pixel, {u0, v0}},
            {center + right + up, pixel, {u1, v0}}, {center + right - up, pixel, {u1, v1}}});
    }
}

}  // namespace stage
