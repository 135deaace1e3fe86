/*
 * Finds the sprite for a player's picture in one of three sources: an uploaded file, a ball from
 * the catalogue or a photo from the social network. FetchProfilePicture chooses the source and may
 * answer twice, first with a temporary picture and then with the final one. Uploads are cached by
 * file name in _uploads, where callbacks wait on the entry so that one download serves them all;
 * joining another room instance empties this cache. When loading fails, the caller gets the empty
 * picture instead of an error.
 */
#include "game/player/profile_picture_feature.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "framework/net/bootstrap_loader.h"
#include "framework/net/http_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/profile.h"
#include "game/player/profile_picture.h"
#include "game/player/user_state_feature.h"
#include "protocol/cmdDataJoinRoom.pb.h"
#include "stage/screen/theme.h"

namespace Engine {

STAGE_REGISTER(ProfilePictureFeatureConfig);

namespace {

// Players without an account in the social network have this id or an empty one.
constexpr const char* NoFbuid = "null";

// Checks a file name, which comes from another player's data, before it becomes part of a URL.
bool IsFileName(const std::string& name) {
    // A ".." could lead the URL out of the bucket's folder, and control characters don't belong in
    // one. The cast matters where char is signed: bytes of UTF-8 letters would be negative there
    // and count as control characters.
    return !name.empty() && name.find("..") == std::string::npos &&
           std::none_of(name.begin(), name.end(), [](char sign) { return static_cast<unsigned char>(sign) < ' '; });
}

// Cuts the largest possible circle out of the middle of a photo.
std::shared_ptr<const stage::Sprite> CropToCircle(const stage::Texture& photo) {
    const int size = std::min(photo.Width(), photo.Height());
    // Centres the square: a photo of 200 by 100 gives size 100, left 50 and top 0.
    const int left = (photo.Width() - size) / 2, top = (photo.Height() - size) / 2;
    const auto round = std::make_shared<stage::Texture>(size, size);
    const auto from = photo.Pixels();
    const auto to = round->Write();
    const float radius = static_cast<float>(size) / 2;
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            // Source rows are as long as the photo is wide, while target rows have only size
            // pixels, so the two indexes use different widths.
            stage::Pixel pixel = from[static_cast<std::size_t>((top + y) * photo.Width() + left + x)];
            // Measured from the middle of the pixel, hence the added 0.5.
            const float distance =
                std::hypot(static_cast<float>(x) + 0.5f - radius, static_cast<float>(y) + 0.5f - radius);
            // Gives the circle a soft edge one pixel wide. With a radius of 50, a distance of 49.5
            // gives 1, 50 gives 0.5, and 50.5 or more gives 0.
            const float inside = std::clamp(radius - distance + 0.5f, 0.0f, 1.0f);
            // Multiplied rather than replaced, so that transparent parts of the photo stay
            // transparent.
            pixel.a = static_cast<std::uint8_t>(static_cast<float>(pixel.a) * inside);
            to[static_cast<std::size_t>(y * size + x)] = pixel;
        }
    return std::make_shared<stage::Sprite>(round);
}

}  // namespace

std::string ProfilePictureFeatureConfig::ProfileImagesBucketUrl() const {
    return BootstrapLoader::RebaseToAssets(_profileImagesBucketUrl);
}

void ProfilePictureFeature::Initialize() {
    _config = GetConfig<ProfilePictureFeatureConfig>();
    Keep(GetSocketService()->Register<pellavo::JoinRoomResponse>([this](const auto& answer) {
        // A failed join or a return to the same instance keeps the cached uploads.
        if (answer.Failed() || answer.Data().instance_id() == _lastPlayedInstanceId) return;
        _lastPlayedInstanceId = answer.Data().instance_id();
        _uploads.clear();
    }));
}

ProfilePictureFeature::Sprite ProfilePictureFeature::EmptyProfilePicture() const {
    // The theme's shape stands in if the config has no default image.
    return _config->DefaultImage ? _config->DefaultImage : stage::Theme::Current().Shape("ball-n");
}

void ProfilePictureFeature::FetchProfilePicture(const PlayerPicture& player, const Callback& onTemporary,
    Callback onFinal, FacebookProfilePictureResolution resolution) {
    if (IsFileName(player.FileName)) {
        const auto upload = _uploads.find(player.FileName);
        // A picture that is already loaded skips the temporary answer, so the view doesn't flash
        // the empty one. This has to come before FetchUpload, which may call onFinal immediately.
        if (upload == _uploads.end() || !upload->second->Picture) onTemporary(EmptyProfilePicture());
        FetchUpload(player.FileName, std::move(onFinal));
    } else if (!player.PictureId.empty()) {
        // This source gives no temporary answer: until the ball arrives, the caller keeps whatever
        // it was showing.
        GetAvatarById(player.PictureId, WhileAlive([this, onFinal = std::move(onFinal)](const auto& ball) {
            onFinal(ball.HasData() ? ball.SharedData() : EmptyProfilePicture());
        }));
    } else if (player.Fbuid.empty() || player.Fbuid == NoFbuid) {
        onFinal(EmptyProfilePicture());
    } else {
        FetchFromNetwork(player.Fbuid, onTemporary, std::move(onFinal), resolution);
    }
}

void ProfilePictureFeature::GetAvatarById(const std::string& pictureId, SpriteCallback onComplete) {
    _avatars.Load(*GetAssetBundlesService(), WhileAlive([this, pictureId, onComplete = std::move(onComplete)](
                                                            const std::shared_ptr<const SpriteHolder>& avatars) {
        if (!avatars) return onComplete(Result<stage::Sprite>::Failure("PlayerAvatarsSprites could not be loaded"));
        // An id that the catalogue lacks is not reported as a failure but as a result with a null
        // sprite, so callers must check for data.
        const auto* const picture =
            GetFeature<GameContentFeature>()->GetGameContentModel().ProfilePictures.Find(pictureId);
        onComplete(Result<stage::Sprite>(picture ? avatars->GetSprite(picture->FileName) : nullptr));
    }));
}

void ProfilePictureFeature::FetchUpload(const std::string& fileName, Callback onFinal) {
    // Creates a null entry for a new file name, which the next line fills.
    auto& upload = _uploads[fileName];
    if (!upload) upload = std::make_shared<Upload>();
    if (upload->Picture) return onFinal(upload->Picture);
    upload->Waiting.push_back(std::move(onFinal));
    // Only the first waiting callback starts a download. If three rows ask for the same file while
    // it loads, there is one request and three callbacks.
    if (upload->Waiting.size() > 1) return;
    // Capture `upload`: its callbacks must run even if the player enters another room, which empties `_uploads`.
    const auto show = [this, fileName, upload](const Result<std::string>& file) {
        stage::Texture photo;
        const bool isPicture = file.Success() && photo.Decode(std::as_bytes(std::span(file.Data())));
        if (!isPicture) Debugger::Log("Failed to load profile image by name: ", fileName + "\n" + file.ToString());
        // A failure is cached as well: the empty picture is stored, and the file isn't requested
        // again until the cache is emptied.
        upload->Picture = isPicture ? CropToCircle(photo) : EmptyProfilePicture();
        // The picture is stored and the list taken out before any callback runs. A callback that
        // asks for the same file again is thus answered at once and can't change the list during
        // the loop.
        for (const Callback& callback : std::exchange(upload->Waiting, {})) callback(upload->Picture);
    };
    GetHTTPService()->GetBytes(
        _config->ProfileImagesBucketUrl() + fileName, WhileAlive(show), {}, RequestPriority::Low);
}

// For other players the config limits the requested resolution. Using std::min for this relies on
// the enumerators being ordered from low to high resolution.
void ProfilePictureFeature::FetchFromNetwork(const std::string& fbuid, const Callback& onTemporary, Callback onFinal,
    FacebookProfilePictureResolution resolution) {
    const auto facebook = GetService<FacebookService>();
    // The player's own picture is always loaded in high resolution.
    resolution = GetFeature<UserStateFeature>()->IsLocalUser(fbuid)
                     ? FacebookProfilePictureResolution::High
                     : std::min(resolution, _config->MaxAllowedResolution);
    // Shows a photo that is already cached while the one in the wanted resolution is requested.
    const auto known = facebook->GetAnyCachedProfilePicture(fbuid);
    onTemporary(known ? CropToCircle(*known) : EmptyProfilePicture());
    facebook->GetProfilePicture(
        fbuid, resolution, WhileAlive([this, onFinal = std::move(onFinal)](const FacebookService::Picture& photo) {
            // Without a photo, the empty picture also replaces a cached one shown as the temporary
            // answer.
            onFinal(photo ? CropToCircle(*photo) : EmptyProfilePicture());
        }));
}

}  // namespace Engine
