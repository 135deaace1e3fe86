/*
 * Plays a film by game time: OnUpdate moves _position on, and both the pictures and the sound
 * follow it. Prepare downloads the file and OnFetched opens it on another thread. ReadOn then
 * reads pictures in small batches, which Take puts into the queue that ShowPicture empties into
 * the target. _isReading lets just one batch be read at a time, and while _awaited isn't Nothing,
 * OnUpdate leaves the position alone.
 */
#include "stage/screen/video_player.h"

#include "stage/core/clock.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/net/web_request.h"
#include "stage/system/optional_libraries.h"

namespace stage {

STAGE_REGISTER(VideoPlayer);

namespace {

// This many pictures are read at a time, before they are due, so that a slow one doesn't delay the film.
constexpr std::size_t PicturesAhead = 4;

}  // namespace

// A task for another thread: reads the next pictures of the film.
struct VideoPlayer::Reading {
    std::shared_ptr<Film> film;
    int width = 0, height = 0;
    VideoAspectRatio ratio;
    double from = 0;
    bool seeks = false;
    std::vector<Picture> pictures;
    bool isAtEnd = false;

    void Run() {
        if (seeks) film->Seek(from);
        while (pictures.size() < PicturesAhead && !isAtEnd) {
            Picture picture;
            picture.pixels.resize(static_cast<std::size_t>(width) * static_cast<std::size_t>(height));
            picture.time =
                film->ReadPicture(from, reinterpret_cast<std::uint8_t*>(picture.pixels.data()), width, height, ratio);
            // The read that reports the end adds no picture, so a batch may hold fewer than four,
            // or none.
            isAtEnd = picture.time == Film::End;
            if (!isAtEnd) pictures.push_back(std::move(picture));
        }
    }
};

VideoPlayer::VideoPlayer() = default;
VideoPlayer::~VideoPlayer() = default;

void VideoPlayer::Prepare() {
    if (_film || _request) return;
    _request = std::make_unique<WebRequest>(_url);
    _request->Send(WhileAlive([this] { OnFetched(); }));
}

void VideoPlayer::OnFetched() {
    // Taking the request out of the member lets Prepare download again after a failure.
    const auto request = std::move(_request);
    if (request->Result() != WebResult::Success) return Fail(request->Error());
    struct Opening {
        std::string bytes, error;
        std::shared_ptr<Film> film;
        std::vector<std::int16_t> sound;
    };
    const auto opening = std::make_shared<Opening>();
    opening->bytes = request->Data();
    Get<Loop>().InBackground(InAnyCase([opening] {
        if (const auto open = FindInLibrary<decltype(OpenFilm)>("film_decoder.so", "OpenFilm", opening->error))
            opening->film.reset(open(std::move(opening->bytes), opening->error));
        if (opening->film) opening->sound = opening->film->ReadSound(AudioClip::Rate);
    }),
        WhileAlive([this, opening] {
            if (!opening->film) return Fail(opening->error);
            _film = opening->film;
            _length = opening->film->Length();
            if (!opening->sound.empty())
                _sound = std::make_shared<const std::vector<std::int16_t>>(std::move(opening->sound));
            ReadOn();
        }));
}

void VideoPlayer::Fail(const std::string& error) {
    // Otherwise, the first check in Play would turn down another attempt.
    _isPlaying = false;
    OnError.Raise(std::string(error));
}

void VideoPlayer::ReadOn() {
    // With three pictures waiting, another four are read, so the queue holds seven at most.
    if (_isReading || _isAtEnd || !_film || !_target || _pictures.size() >= PicturesAhead) return;
    _isReading = true;
    const auto reading = std::make_shared<Reading>();
    reading->film = _film;
    reading->width = _target->Width();
    reading->height = _target->Height();
    reading->ratio = _ratio;
    reading->from = _position;
    // Because the flag is cleared here, Take finds it set only if Seek was called after this batch
    // started.
    reading->seeks = std::exchange(_mustSeek, false);
    Get<Loop>().InBackground(InAnyCase([reading] { reading->Run(); }), WhileAlive([this, reading] { Take(*reading); }));
}

void VideoPlayer::Take(Reading& reading) {
    _isReading = false;
    // If Seek has been called in the meantime, ignore these pictures and read those at the new position.
    if (_mustSeek) return ReadOn();
    _isAtEnd = reading.isAtEnd;
    for (Picture& picture : reading.pictures) _pictures.push_back(std::move(picture));
    // Even an empty batch ends the waiting, so that a seek to the very end completes. Several
    // seeks during one read raise OnSeekCompleted once.
    const Awaited reached = std::exchange(_awaited, Awaited::Nothing);
    if (reached == Awaited::Nothing) return;
    ShowPicture();
    if (_isPlaying) PlaySound();
    if (reached == Awaited::Seek) OnSeekCompleted.Raise();
}

// With pictures at 1.00, 1.04 and 1.08 and the position at 1.05, the first is dropped, the second
// shown and the third kept.
void VideoPlayer::ShowPicture() {
    // If several pictures are due, show only the last one.
    while (_pictures.size() > 1 && _pictures[1].time <= _position) _pictures.pop_front();
    if (_pictures.empty() || _pictures.front().time > _position + FrameTolerance) return;
    std::vector<Pixel>& pixels = _pictures.front().pixels;
    // The target may have been replaced since the picture was read. If the number of pixels
    // differs, the picture is dropped, as copying it could write past the end.
    if (_target && pixels.size() == _target->Pixels().size())
        std::copy(pixels.begin(), pixels.end(), _target->Write().begin());
    _pictures.pop_front();
}

void VideoPlayer::Play() {
    if (_isPlaying) return;
    _isPlaying = true;
    // Without a film, the sound has to wait: Take starts it with the first pictures, because
    // _isPlaying is already set.
    if (!_film) Prepare();
    else if (_awaited == Awaited::Nothing) PlaySound();
}

void VideoPlayer::Pause() {
    _isPlaying = false;
    if (_audio) _audio->Stop();
}

void VideoPlayer::Seek(double seconds) {
    _position = std::clamp(seconds, 0.0, _length);
    _pictures.clear();
    _mustSeek = true;
    _isAtEnd = false;
    if (_film) _awaited = Awaited::Seek;
    if (_audio) _audio->Stop();
    ReadOn();
}

void VideoPlayer::SetSpeed(float speed) {
    _speed = speed;
    if (_audio) _audio->SetPitch(speed);
}

void VideoPlayer::PlaySound() {
    if (!_audio || !_sound) return;
    // The index of the first sample is the position times the rate. The limit keeps it within the
    // sound, so past its end the clip is empty.
    const auto begin = std::min(static_cast<std::size_t>(_position * AudioClip::Rate), _sound->size());
    _audio->SetClip(std::make_shared<const AudioClip>(
        std::vector<std::int16_t>(_sound->begin() + static_cast<std::ptrdiff_t>(begin), _sound->end())));
    _audio->SetPitch(_speed);
    _audio->Play();
}

void VideoPlayer::OnEnable() {
    if (_isPlaying && _awaited == Awaited::Nothing) PlaySound();
}

void VideoPlayer::OnDisable() {
    // _isPlaying stays set, so that OnEnable can resume the sound at the current position.
    if (_audio) _audio->Stop();
}

void VideoPlayer::OnUpdate() {
    if (!_isPlaying || _awaited != Awaited::Nothing) return;
    _position += Get<Clock>().DeltaTime() * static_cast<double>(_speed);
    ShowPicture();
    ReadOn();
    if (_position < _length) return;
    // Pause first, so that a listener that seeks back and calls Play isn't stopped again
    // afterwards.
    Pause();
    OnEndReached.Raise();
}

}  // namespace stage
