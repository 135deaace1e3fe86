// Finds what somebody shows of himself: a picture that he has uploaded, a ball of the catalogue, or his picture in the
// social network. Screens need not ask it: they have a "player/Picture".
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
    // A ball asleep, for whoever shows nothing.
    std::shared_ptr<const stage::Sprite> DefaultImage;
    FacebookProfilePictureResolution MaxAllowedResolution = FacebookProfilePictureResolution::High;

    // Where uploaded pictures lie, by their file names.
    std::string ProfileImagesBucketUrl() const;

private:
    std::string _profileImagesBucketUrl;

    STAGE_DESCRIBE(
        ProfilePictureFeatureConfig, (BaseFeatureConfig), DefaultImage, MaxAllowedResolution, _profileImagesBucketUrl)
};

class ProfilePictureFeature final : public BaseFeature {
public:
    using Sprite = std::shared_ptr<const stage::Sprite>;
    // A photo is cut round.
    using Callback = std::function<void(const Sprite& picture)>;

    // Somebody's face was pressed, with his id.
    stage::Event<int> OnPressed;

    // `onTemporary` gets something to show until the picture has come, unless that is there at once. `onFinal` runs
    // once: with the default picture where there is no other.
    void FetchProfilePicture(const PlayerPicture& player, const Callback& onTemporary, Callback onFinal,
        FacebookProfilePictureResolution resolution);

    // A ball of the catalogue. Nothing for an id that it does not know.
    void GetAvatarById(const std::string& pictureId, SpriteCallback onComplete);
    Sprite EmptyProfilePicture() const;

private:
    struct Upload {
        // The default picture when there is none.
        Sprite Picture;
        // Empty unless it is on its way.
        std::vector<Callback> Waiting;
    };

    void Initialize() override;
    void FetchUpload(const std::string& fileName, Callback onFinal);
    void FetchFromNetwork(const std::string& fbuid, const Callback& onTemporary, Callback onFinal,
        FacebookProfilePictureResolution resolution);

    std::shared_ptr<const ProfilePictureFeatureConfig> _config;
    SharedAsset<SpriteHolder> _avatars{"PlayerAvatarsSprites"};
    // Those of one room: in the next one sit others.
    std::map<std::string, std::shared_ptr<Upload>> _uploads;
    std::string _lastPlayedInstanceId;
};

}  // namespace Engine
