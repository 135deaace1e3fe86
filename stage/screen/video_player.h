// Stands in for films until there is a decoder: ready at once, black, and silent about everything.
#pragma once

#include <memory>
#include <string>

#include "stage/core/event.h"
#include "stage/scene/component.h"
#include "stage/screen/texture.h"

namespace stage {

class VideoPlayer final : public Component {
public:
    Event<> OnSeekCompleted;
    Event<const std::string&> OnError;
    Event<> OnEndReached;

    void SetUrl(std::string url) { _url = std::move(url); }
    const std::string& Url() const { return _url; }
    // Where the film appears.
    void SetTarget(std::shared_ptr<Texture> target) { _target = std::move(target); }

    void Prepare();
    bool IsPrepared() const { return _isPrepared; }
    void Play();
    void Pause() { _isPlaying = false; }
    bool IsPlaying() const { return _isPlaying; }
    void Seek(double) {}
    double Length() const { return 0; }
    void SetSpeed(float) {}

private:
    std::string _url;
    std::shared_ptr<Texture> _target;
    bool _isPrepared = false;
    bool _isPlaying = false;

    BOOST_DESCRIBE_CLASS(VideoPlayer, (Component), (Play, Pause), (), (_url))
};

}  // namespace stage
