// Plays a film into a texture. Pictures follow the game's clock, so that it ends on time with and without a window, a
// sound device or a fast machine.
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
    // There is nothing to play.
    Event<const std::string&> OnError;
    Event<> OnEndReached;

    VideoPlayer();
    ~VideoPlayer() override;

    void SetUrl(std::string url) { _url = std::move(url); }
    const std::string& Url() const { return _url; }
    // Where the film appears, as large as the texture is.
    void SetTarget(std::shared_ptr<Texture> target) { _target = std::move(target); }
    void SetAspectRatio(VideoAspectRatio ratio) { _ratio = ratio; }
    // What plays its sound.
    void SetAudio(Ref<AudioSource> audio) { _audio = audio; }

    // Fetches the film. Play does so too, and begins as soon as it can.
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
    // Another thread reads the pictures that come next.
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
    std::shared_ptr<Film> _reel;
    AudioClip::SampleData _sound;
    std::deque<Picture> _pictures;
    double _length = 0;
    double _position = 0;
    bool _isPlaying = false;
    bool _isReading = false;
    bool _isAtEnd = false;
    bool _mustSeek = false;
    // What the next picture completes. Until then time stands still.
    enum class Awaited { Nothing, Beginning, Seek };
    Awaited _awaited = Awaited::Beginning;

    STAGE_DESCRIBE(VideoPlayer, (Component), Play, Pause, _url)
};

}  // namespace stage
