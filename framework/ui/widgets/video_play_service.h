// Films on the screen. Each plays in a channel of its own; while one does, the music is silent.
//
// A view says what to play, and where, with two components: BeginVideoPlayDataComponent and EndVideoPlayDataComponent.
// Without a place of its own a film gets the player that the configuration names.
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
    // The object that gets the player.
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
    // On the server of the environment.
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
    // Runs before the channel looks at Root and Image.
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
    // To a part of its length, from 0 to 1. Plays on from there.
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
    // With the channel whose film has ended.
    stage::Event<VideoChannel&> OnLoopPointReached;
    // With the channel, unless the service itself reports it.
    stage::Event<VideoChannel*, const std::string&> OnError;

    virtual void CreateVideoChannel(BeginVideoPlayData data, ResultCallback onComplete = {}) = 0;
    virtual void DisposeVideoChannel(const EndVideoPlayData& data, ResultCallback onComplete = {}) = 0;
    // Nothing for an unknown one.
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
