// Turns the notes of a clip into samples, from its beginning to its end, and then from the beginning again.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "stage/sound/audio_clip.h"
#include "stage/sound/instruments.h"

namespace stage {

struct Note {
    // Hertz; 0 is silence.
    float from = 0, to = 0;
    float beats = 1;
};
std::vector<Note> ReadNotes(std::string_view text);

class Performance {
public:
    explicit Performance(const AudioClip& clip);
    ~Performance();

    // Returns the samples for this many seconds, or fewer if the clip ends sooner.
    std::vector<std::int16_t> Next(float seconds);
    bool IsAtEnd() const { return _place == _end; }

private:
    struct PlayedNote;

    std::vector<PlayedNote> _notes;
    std::size_t _longestNote = 0, _place = 0, _end = 0;
    // The samples of notes that began before `_place` and are still sounding.
    std::vector<float> _sounding;
    float _reverbLevel = 0;
    Reverb _reverb;
};

}  // namespace stage
