// A long piece of music. Its samples are made while it plays, a few seconds in advance, because the game may be busy.
#pragma once

#include <memory>
#include <mutex>

#include "stage/sound/audio_clip.h"

namespace stage {

class Loop;
class Performance;

class Music : public std::enable_shared_from_this<Music> {
public:
    explicit Music(std::shared_ptr<const AudioClip> clip);
    ~Music();

    // Makes the first samples on another thread. After that, Next requests the following ones.
    void Prepare();
    // Returns the next samples, or null if they aren't ready. Called from the sound device's thread.
    AudioClip::SampleData Next();
    // Whether Next has returned the last samples. After them, the piece begins again.
    bool IsAtEnd() const { return _isAtEnd; }

private:
    void Make();

    Loop& _loop;
    std::shared_ptr<const AudioClip> _clip;
    std::unique_ptr<Performance> _performance;
    bool _isAtEnd = false;

    std::mutex _mutex;
    AudioClip::SampleData _next;
    bool _isNextLast = false;
};

}  // namespace stage
