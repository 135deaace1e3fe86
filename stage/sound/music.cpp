#include "stage/sound/music.h"

#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/sound/performance.h"

namespace stage {

namespace {

// How many seconds of samples are made in advance. Other work can delay the next samples by this much without a gap in
// the music.
constexpr float SecondsAhead = 3;

}  // namespace

Music::Music(std::shared_ptr<const AudioClip> clip) : _loop(Get<Loop>()), _clip(std::move(clip)) {}
Music::~Music() = default;

void Music::Prepare() {
    _loop.InBackground(InAnyCase([self = shared_from_this()] { self->Make(); }));
}

void Music::Make() {
    if (!_performance) _performance = std::make_unique<Performance>(*_clip);
    auto samples = std::make_shared<const std::vector<std::int16_t>>(_performance->Next(SecondsAhead));
    std::lock_guard lock(_mutex);
    _next = std::move(samples);
    _isNextLast = _performance->IsAtEnd();
}

AudioClip::SampleData Music::Next() {
    AudioClip::SampleData next;
    {
        std::lock_guard lock(_mutex);
        if (!_next) return nullptr;
        next.swap(_next);
        _isAtEnd = _isNextLast;
    }
    Prepare();
    return next;
}

}  // namespace stage
