// The game's access to the social network: signing in, sharing, inviting, paying, and players' profile pictures.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "framework/core/base_service.h"
#include "framework/platform/facebook_token_provider.h"

namespace stage {
class Texture;
}

namespace Foundation {

// The width and height of a profile picture, in pixels.
enum class FacebookProfilePictureResolution { Low = 64, Normal = 128, High = 256 };
BOOST_DESCRIBE_ENUM(FacebookProfilePictureResolution, Low, Normal, High)

class FacebookService final : public BaseService<FacebookConfig> {
public:
    using Resolution = FacebookProfilePictureResolution;
    using Picture = std::shared_ptr<const stage::Texture>;
    using PictureCallback = std::function<void(const Picture&)>;

    explicit FacebookService(std::shared_ptr<IFacebookSdk> sdk = std::make_shared<MissingFacebookSdk>())
        : _sdk(std::move(sdk)) {}

    // Has to be called before anything else.
    void InitializeFacebookSDK(ResultCallback callback);
    // Whether this client can connect to the social network. If not, players can't choose it to sign in.
    bool IsAvailable() const;

    bool IsLoggedIn() const { return _provider && _provider->IsLoggedIn(); }
    std::string Fbuid() const { return _provider ? _provider->Fbuid() : std::string(); }
    std::string AccessToken() const { return _provider ? _provider->AccessTokenVal() : std::string(); }
    std::string AuthToken() const { return _provider ? _provider->AuthToken() : std::string(); }
    void Login(FacebookTokenProvider::TokenCallback onTokenReceived, std::vector<std::string> permissionsList = {});
    void Logout();

    bool IsShareEnabled() const { return GetConfig().IsShareEnabled; }
    const std::string& ShareLink() const { return GetConfig().ShareLink; }
    // Lets the player share the content. Passes true if the player has shared it, and false if not, or if sharing is
    // disabled.
    void Share(const FacebookShare& share, std::function<void(bool)> callback);
    void FacebookGameRequest(
        const std::string& message, const std::string& title, FacebookTokenProvider::AppRequestCallback onComplete);
    void Purchase(const std::string& productId, const std::string& requestId, IFacebookSdk::Callback onComplete);

    // Loads a profile picture. If there is none of this size, tries smaller ones. Passes null if there is none at all.
    void GetProfilePicture(const std::string& fbuid, Resolution resolution, PictureCallback onComplete);
    // Returns the largest profile picture of this user that has been loaded so far, or null.
    Picture GetAnyCachedProfilePicture(const std::string& fbuid) const;

private:
    struct ProfilePicture {
        Picture Texture;
        // The callbacks that wait for the picture while it is loading.
        std::vector<PictureCallback> Waiting;
    };

    void Initialize() override;
    void DisposeOwned() override;
    void OnGetProfilePicture(const std::string& fbuid, Resolution resolution, const Result<std::string>& answer);
    void OnLoaded(const std::string& key, const Picture& picture);

    const std::shared_ptr<IFacebookSdk> _sdk;
    std::shared_ptr<FacebookTokenProvider> _provider;
    std::map<std::string, ProfilePicture> _cachedProfilePictures;
};

}  // namespace Foundation
