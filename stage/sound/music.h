// A long piece, made while it plays: what follows is ready when it is needed, though the game may be busy.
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

    // Another thread begins with what follows. Next does that too.
    void Prepare();
    // The samples that follow, or none while they aren't ready. The sound device's thread asks.
    AudioClip::SampleData Next();
    // Those that Next gave were the last ones, and the first ones follow.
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
