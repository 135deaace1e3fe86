// Plays a film into a texture. The pictures follow game time, so that the film ends on time even without a window or a
// sound device, and on a slow machine.
#pragma once

#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "stage/core/event.h"
#include "stage/film/film.h"
#include "stage/scene/component.h"
#include "stage/screen/texture.h"
#include "stage/sound/audio_source.h"

namespace stage {

class WebRequest;

class VideoPlayer final : public Component {
public:
    Event<> OnSeekCompleted;
    // Raised with the reason if the film can't be downloaded or opened.
    Event<const std::string&> OnError;
    Event<> OnEndReached;

    VideoPlayer();
    ~VideoPlayer() override;

    void SetUrl(std::string url) { _url = std::move(url); }
    const std::string& Url() const { return _url; }
    // Sets the texture in which the film appears. SetAspectRatio decides how the film fits into it.
    void SetTarget(std::shared_ptr<Texture> target) { _target = std::move(target); }
    void SetAspectRatio(VideoAspectRatio ratio) { _ratio = ratio; }
    // Sets the source that plays the film's sound.
    void SetAudio(Ref<AudioSource> audio) { _audio = audio; }

    // Downloads the film. Play does this too, and starts as soon as possible.
    void Prepare();
    void Play();
    void Pause();
    bool IsPlaying() const { return _isPlaying; }
    void Seek(double seconds);
    // Seconds.
    double Position() const { return _position; }
    double Length() const { return _length; }
    void SetSpeed(float speed);

    void OnEnable() override;
    void OnUpdate() override;
    void OnDisable() override;

private:
    struct Picture {
        double time = 0;
        std::vector<Pixel> pixels;
    };
    struct Reading;

    void OnFetched();
    void Fail(const std::string& error);
    // Reads the next pictures on another thread.
    void ReadOn();
    void Take(Reading& reading);
    void ShowPicture();
    void PlaySound();

    std::string _url;
    std::shared_ptr<Texture> _target;
    VideoAspectRatio _ratio = VideoAspectRatio::FitOutside;
    Ref<AudioSource> _audio;
    float _speed = 1;

    std::unique_ptr<WebRequest> _request;
    std::shared_ptr<Film> _film;
    AudioClip::SampleData _sound;
    std::deque<Picture> _pictures;
    double _length = 0;
    double _position = 0;
    bool _isPlaying = false;
    bool _isReading = false;
    bool _isAtEnd = false;
    bool _mustSeek = false;
    // What the film is waiting for: its first picture, or the picture after a seek. The film is paused until that
    // picture has been read.
    enum class Awaited { Nothing, Beginning, Seek };
    Awaited _awaited = Awaited::Beginning;

    STAGE_DESCRIBE(VideoPlayer, (Component), Play, Pause, _url)
};

}  // namespace stage
