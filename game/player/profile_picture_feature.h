// Loads the profile pictures of players: uploaded photos, balls of the catalogue, or pictures of social network
// accounts. Screens don't need this class: they contain a "player/Picture", which uses it.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/engine.h"
#include "framework/platform/facebook_service.h"
#include "framework/ui/widgets/sprite_holder.h"
#include "game/inventory/item_feature.h"
#include "game/inventory/shared_asset.h"
#include "stage/screen/texture.h"

namespace Engine {

struct PlayerPicture;

class ProfilePictureFeatureConfig final : public BaseFeatureConfig {
public:
    // A sleeping ball, for players without a picture.
    std::shared_ptr<const stage::Sprite> DefaultImage;
    FacebookProfilePictureResolution MaxAllowedResolution = FacebookProfilePictureResolution::High;

    // The folder of the uploaded pictures on the server, with a final slash.
    std::string ProfileImagesBucketUrl() const;

private:
    std::string _profileImagesBucketUrl;

    STAGE_DESCRIBE(
        ProfilePictureFeatureConfig, (BaseFeatureConfig), DefaultImage, MaxAllowedResolution, _profileImagesBucketUrl)
};

class ProfilePictureFeature final : public BaseFeature {
public:
    using Sprite = std::shared_ptr<const stage::Sprite>;
    // Receives a profile picture. Photos have already been cut to a circle.
    using Callback = std::function<void(const Sprite& picture)>;

    // Raised with the player's id when a profile picture is pressed.
    stage::Event<int> OnPressed;

    // May first call `onTemporary` with a picture to show while the real one loads. Then calls `onFinal` once, with the
    // default picture if there is no other.
    void FetchProfilePicture(const PlayerPicture& player, const Callback& onTemporary, Callback onFinal,
        FacebookProfilePictureResolution resolution);

    // Loads a ball of the catalogue. The result has no data if the catalogue doesn't contain the id.
    void GetAvatarById(const std::string& pictureId, SpriteCallback onComplete);
    Sprite EmptyProfilePicture() const;

private:
    struct Upload {
        // Null until loaded. The default picture if loading fails.
        Sprite Picture;
        // The callbacks that wait for the picture while it loads.
        std::vector<Callback> Waiting;
    };

    void Initialize() override;
    void FetchUpload(const std::string& fileName, Callback onFinal);
    void FetchFromNetwork(const std::string& fbuid, const Callback& onTemporary, Callback onFinal,
        FacebookProfilePictureResolution resolution);

    std::shared_ptr<const ProfilePictureFeatureConfig> _config;
    SharedAsset<SpriteHolder> _avatars{"PlayerAvatarsSprites"};
    // The uploaded pictures of the players in one room, by file name. Emptied when the player joins another room.
    std::map<std::string, std::shared_ptr<Upload>> _uploads;
    std::string _lastPlayedInstanceId;
};

}  // namespace Engine
