// Plays videos on the screen. Each video has a channel, which mutes the music until the video is paused or the channel
// is disposed.
//
// A view uses two components: BeginVideoPlayDataComponent says what to play and where, EndVideoPlayDataComponent says
// what to end. If BeginVideoPlayDataComponent names no place, the video is shown in the template that the configuration
// names.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>

#include "framework/core/base_engine_behaviour.h"
#include "framework/core/base_service.h"
#include "framework/core/result.h"
#include "stage/assets/template.h"
#include "stage/scene/transform.h"
#include "stage/screen/image.h"
#include "stage/screen/video_player.h"

namespace Foundation {

struct QualityData {
    bool IsConfigured = false;
    int Height = 720;
    int Width = 1280;
    stage::VideoAspectRatio VideoAspectRatio = stage::VideoAspectRatio::FitOutside;
    STAGE_DESCRIBE(QualityData, (), IsConfigured, Height, Width, VideoAspectRatio)
};

struct MountData {
    bool IsConfigured = false;
    // The object that gets the VideoPlayer component.
    stage::Ref<stage::Transform> Root;
    stage::Ref<stage::Image> Image;
    STAGE_DESCRIBE(MountData, (), IsConfigured, Root, Image)
};

class DefaultVideoPlayerPrefab final : public BaseEngineBehaviour {
public:
    stage::Ref<stage::Image> Image;
    STAGE_DESCRIBE(DefaultVideoPlayerPrefab, (BaseEngineBehaviour), Image)
};

class VideoPlayConfig final : public BaseCommonServiceConfig {
public:
    // Returns the address of the folder with the videos, on the current environment's server.
    std::string VideosUrl() const;
    const std::shared_ptr<const stage::Template>& DefaultPrefab() const { return _defaultPrefab; }
    std::string FileExt = "mp4";
    Foundation::QualityData QualityData;

private:
    std::string _videosUrl;
    std::shared_ptr<const stage::Template> _defaultPrefab;
    STAGE_DESCRIBE(VideoPlayConfig, (BaseCommonServiceConfig), FileExt, QualityData, _videosUrl, _defaultPrefab)
};

class BaseVideoPlayComponent : public BaseEngineBehaviour {
public:
    bool IsUsedDefaultChannel() const { return _channelUniqueId.empty(); }
    std::string ChannelUniqueId() const;

private:
    std::string _channelUniqueId;
    STAGE_DESCRIBE(BaseVideoPlayComponent, (BaseEngineBehaviour), _channelUniqueId)
};

class BeginVideoPlayDataComponent final : public BaseVideoPlayComponent {
public:
    std::string FileName;
    std::string CustomFileExt;
    QualityData CustomQualityData;
    MountData CustomMountData;
    STAGE_DESCRIBE(BeginVideoPlayDataComponent, (BaseVideoPlayComponent), FileName, CustomFileExt, CustomQualityData,
        CustomMountData)
};

class EndVideoPlayDataComponent final : public BaseVideoPlayComponent {
    STAGE_DESCRIBE(EndVideoPlayDataComponent, (BaseVideoPlayComponent))
};

struct BeginVideoPlayData {
    std::string ChannelUniqueId;
    std::string Url;
    stage::Ref<stage::Transform> Root;
    stage::Ref<stage::Image> Image;
    QualityData Quality;
    // Called before the video starts. This function can still set Root and Image.
    std::function<void(BeginVideoPlayData&)> PrepareToPlayVideo;
};

struct EndVideoPlayData {
    std::string ChannelUniqueId;
    std::function<void()> OnAfterDispose;
};

class VideoChannel final : public stage::Disposable {
public:
    stage::Event<const std::string&> OnError;
    stage::Event<> OnLoopPointReached;

    VideoChannel(BeginVideoPlayData data, std::shared_ptr<SoundService> soundService);

    const std::string& ChannelUniqueId() const { return _channelUniqueId; }
    void Play();
    void Pause();
    // Continues from another position: 0 is the beginning, 1 is the end.
    void Rewind(float factor);
    void SetVolume(float volume) { _audio->SetVolume(volume); }

private:
    void OnDispose() override;
    void MuteMusic();

    const std::string _channelUniqueId;
    std::shared_ptr<SoundService> _soundService;
    stage::Ref<stage::VideoPlayer> _video;
    stage::Ref<stage::AudioSource> _audio;
    stage::Ref<stage::Image> _image;
    stage::Subscription _silence;
};

class IVideoPlayService {
public:
    virtual ~IVideoPlayService() = default;
    // Raised when a video has ended, with its channel.
    stage::Event<VideoChannel&> OnLoopPointReached;
    // Raised with the channel that failed. Null if the service itself reports the error.
    stage::Event<VideoChannel*, const std::string&> OnError;

    virtual void CreateVideoChannel(BeginVideoPlayData data, ResultCallback onComplete = {}) = 0;
    virtual void DisposeVideoChannel(const EndVideoPlayData& data, ResultCallback onComplete = {}) = 0;
    // Returns the channel with this id, or null.
    virtual std::shared_ptr<VideoChannel> GetChannel(const std::string& channelUniqueId) const = 0;
    virtual BeginVideoPlayData BuildBeginVideoPlayData(const BeginVideoPlayDataComponent& component) = 0;
    virtual EndVideoPlayData BuildEndVideoPlayData(const EndVideoPlayDataComponent& component) = 0;
};

class VideoPlayService final : public BaseService<VideoPlayConfig>, public IVideoPlayService {
public:
    void CreateVideoChannel(BeginVideoPlayData data, ResultCallback onComplete) override;
    void DisposeVideoChannel(const EndVideoPlayData& data, ResultCallback onComplete) override;
    std::shared_ptr<VideoChannel> GetChannel(const std::string& channelUniqueId) const override;
    BeginVideoPlayData BuildBeginVideoPlayData(const BeginVideoPlayDataComponent& component) override;
    EndVideoPlayData BuildEndVideoPlayData(const EndVideoPlayDataComponent& component) override;

private:
    void OnDispose() override;
    void BuildDefaultVideoPrefab(BeginVideoPlayData& data);
    void DestroyDefaultVideoPrefab();
    void Report(VideoChannel* channel, const std::string& report);

    std::map<std::string, std::shared_ptr<VideoChannel>> _channels;
    stage::Ref<stage::Object> _builtPrefab;
};

}  // namespace Foundation
