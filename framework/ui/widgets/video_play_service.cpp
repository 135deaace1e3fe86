/*
 * Plays videos on images in the scene, with one channel for each id. A component's settings become
 * BeginVideoPlayData, from which VideoPlayService creates a VideoChannel; this adds a player and
 * an audio source to the root, draws into a texture on the image and starts at once. The service
 * passes on the channel's end and error events. A channel keeps its id until DisposeVideoChannel
 * or the disposal of the service ends it.
 */
#include "framework/ui/widgets/video_play_service.h"

#include "framework/logs/debugger.h"
#include "framework/net/bootstrap_loader.h"
#include "framework/ui/sound_service.h"

namespace Foundation {

STAGE_REGISTER(VideoPlayConfig);
STAGE_REGISTER(DefaultVideoPlayerPrefab);
STAGE_REGISTER(BeginVideoPlayDataComponent);
STAGE_REGISTER(EndVideoPlayDataComponent);

std::string VideoPlayConfig::VideosUrl() const { return BootstrapLoader::RebaseToAssets(_videosUrl); }

std::string BaseVideoPlayComponent::ChannelUniqueId() const {
    // Components on the default channel share one id, so a second video there is refused until the
    // first is disposed.
    return IsUsedDefaultChannel() ? "default-prefab-channel-id" : _channelUniqueId;
}

VideoChannel::VideoChannel(BeginVideoPlayData data, std::shared_ptr<SoundService> soundService)
    : _channelUniqueId(std::move(data.ChannelUniqueId)), _soundService(std::move(soundService)) {
    // This may fill in Root and Image, so it has to run before they are read below. The channel's
    // id has already been moved out of the data.
    if (data.PrepareToPlayVideo) data.PrepareToPlayVideo(data);
    const auto texture =
        std::make_shared<stage::Texture>(data.Quality.Width, data.Quality.Height, stage::Pixel{0, 0, 0, 255});
    _image = data.Image;
    _image->SetOverrideSprite(std::make_shared<const stage::Sprite>(texture));
    _video = &data.Root->GetObject().Add<stage::VideoPlayer>();
    _audio = &data.Root->GetObject().Add<stage::AudioSource>();
    _video->SetUrl(std::move(data.Url));
    _video->SetTarget(texture);
    _video->SetAspectRatio(data.Quality.VideoAspectRatio);
    _video->SetAudio(_audio);
    Keep(_video->OnSeekCompleted.Subscribe([this] { Play(); }));
    Keep(_video->OnEndReached.Subscribe([this] { OnLoopPointReached.Raise(); }));
    Keep(_video->OnError.Subscribe([this](const std::string& report) {
        // Pausing also ends the silence, so the music isn't held back by a video that failed.
        Pause();
        OnError.Raise(report);
    }));
    Play();
}

void VideoChannel::MuteMusic() {
    // The mute lasts as long as _silence is held; Pause and OnDispose end it.
    if (_soundService) _silence = _soundService->MuteMusic();
}

void VideoChannel::Play() {
    MuteMusic();
    if (_video) _video->Play();
}

void VideoChannel::Pause() {
    _silence.End();
    if (_video) _video->Pause();
}

void VideoChannel::Rewind(float factor) {
    // The factor is a part of the length: 0.25 seeks to the first quarter. The video waits until
    // OnSeekCompleted calls Play, so rewinding also resumes a paused video.
    MuteMusic();
    _video->Pause();
    _video->Seek(_video->Length() * static_cast<double>(factor));
}

void VideoChannel::OnDispose() {
    if (_image) _image->SetOverrideSprite(nullptr);
    if (_video) _video->Destroy();
    if (_audio) _audio->Destroy();
    _silence.End();
}

void VideoPlayService::CreateVideoChannel(BeginVideoPlayData data, ResultCallback onComplete) {
    // An empty callback is replaced, so that the code below can call it without checks.
    if (!onComplete) onComplete = [](const Result<>&) {};
    if (_channels.contains(data.ChannelUniqueId)) {
        const std::string report = "can't create new channel " + data.ChannelUniqueId + " - it already exists";
        Report(nullptr, report);
        return onComplete(Result<>::Failure(report));
    }
    // Copied because the next line moves the data away.
    const std::string id = data.ChannelUniqueId;
    const auto channel = std::make_shared<VideoChannel>(std::move(data), GetSoundService());
    // Added only once the constructor has returned. If preparing the screen throws, the id stays
    // free.
    _channels.emplace(id, channel);
    VideoChannel& playing = *channel;
    // Both subscriptions end with the channel.
    Keep(playing.OnLoopPointReached.Subscribe([this, &playing] { OnLoopPointReached.Raise(playing); }));
    Keep(playing.OnError.Subscribe([this, &playing](const std::string& report) { Report(&playing, report); }));
    onComplete({});
}

void VideoPlayService::DisposeVideoChannel(const EndVideoPlayData& data, ResultCallback onComplete) {
    if (!onComplete) onComplete = [](const Result<>&) {};
    // The channel leaves the map before it is disposed, so the callbacks below can already create
    // a new one with the same id.
    const auto ended = _channels.extract(data.ChannelUniqueId);
    if (ended.empty()) {
        const std::string report = "can't dispose channel " + data.ChannelUniqueId + " - it doesn't exist";
        Report(nullptr, report);
        return onComplete(Result<>::Failure(report));
    }
    // Disposing comes before OnAfterDispose, because the channel still resets its image, and the
    // callback may destroy the object that holds it.
    ended.mapped()->Dispose();
    if (data.OnAfterDispose) data.OnAfterDispose();
    onComplete({});
}

std::shared_ptr<VideoChannel> VideoPlayService::GetChannel(const std::string& channelUniqueId) const {
    const auto found = _channels.find(channelUniqueId);
    return found == _channels.end() ? nullptr : found->second;
}

BeginVideoPlayData VideoPlayService::BuildBeginVideoPlayData(const BeginVideoPlayDataComponent& component) {
    const VideoPlayConfig& config = GetConfig();
    // An extension of nothing but spaces counts as not set. Extensions are written without the
    // dot: "intro" and "webm" give "/intro.webm" after the base address.
    const bool hasExtension = component.CustomFileExt.find_first_not_of(' ') != std::string::npos;
    BeginVideoPlayData data;
    data.ChannelUniqueId = component.ChannelUniqueId();
    data.Url =
        config.VideosUrl() + "/" + component.FileName + "." + (hasExtension ? component.CustomFileExt : config.FileExt);
    data.Quality = component.CustomQualityData.IsConfigured ? component.CustomQualityData : config.QualityData;
    if (component.CustomMountData.IsConfigured) {
        data.Root = component.CustomMountData.Root;
        data.Image = component.CustomMountData.Image;
    } else {
        // The default player is built only when a channel is constructed, so data that is never
        // used, or refused for its id, doesn't create one.
        data.PrepareToPlayVideo = [this](BeginVideoPlayData& prepared) { BuildDefaultVideoPrefab(prepared); };
    }
    return data;
}

EndVideoPlayData VideoPlayService::BuildEndVideoPlayData(const EndVideoPlayDataComponent& component) {
    EndVideoPlayData data{.ChannelUniqueId = component.ChannelUniqueId()};
    if (component.IsUsedDefaultChannel()) data.OnAfterDispose = [this] { DestroyDefaultVideoPrefab(); };
    return data;
}

void VideoPlayService::BuildDefaultVideoPrefab(BeginVideoPlayData& data) {
    Debugger::Assert("[Service][VideoPlay] the previous video still uses the default player", !_builtPrefab);
    // There is one default player at a time, so an earlier one is destroyed before its pointer is
    // overwritten.
    DestroyDefaultVideoPrefab();
    if (!GetConfig().DefaultPrefab())
        throw std::runtime_error("VideoPlayConfig has no DefaultPrefab to show videos on");
    _builtPrefab = &GetConfig().DefaultPrefab()->Instantiate();
    data.Root = &_builtPrefab->GetTransform();
    const stage::Ref<DefaultVideoPlayerPrefab> screen = _builtPrefab->Find<DefaultVideoPlayerPrefab>();
    data.Image = screen->Image;
}

void VideoPlayService::DestroyDefaultVideoPrefab() {
    if (_builtPrefab) _builtPrefab->Destroy();
    _builtPrefab = nullptr;
}

// The channel is null if the failure is about an id and not about a playing video.
void VideoPlayService::Report(VideoChannel* channel, const std::string& report) {
    Debugger::LogError("VideoChannel error: " + report);
    OnError.Raise(channel, report);
}

void VideoPlayService::OnDispose() {
    // The channels go first, since they may still reset an image on the default player. The map is
    // emptied beforehand, so the loop isn't disturbed if disposing a channel leads back to the
    // service.
    for (const auto& [id, channel] : std::exchange(_channels, {})) channel->Dispose();
    DestroyDefaultVideoPrefab();
}

}  // namespace Foundation
