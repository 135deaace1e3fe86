/*
 * Passes calls for the social network to a token provider, and loads and caches profile pictures
 * itself. The provider exists only after Initialize. Before that, most calls answer their callback
 * with a failure or an empty result, so callers needn't check first. A picture request goes
 * through GetProfilePicture, OnGetProfilePicture and OnLoaded, which share one cache entry for
 * each user and size. If a size can't be loaded, the same path is taken for the next smaller one.
 */
#include "framework/platform/facebook_service.h"

#include "framework/logs/debugger.h"
#include "framework/net/http_service.h"
#include "stage/screen/texture.h"
#include "stage/system/format.h"

namespace Foundation {

namespace {

using Resolution = FacebookProfilePictureResolution;

// For example, user "42" with Normal gives "42#128".
std::string KeyOf(const std::string& fbuid, Resolution resolution) {
    return fbuid + "#" + std::to_string(static_cast<int>(resolution));
}

// Low maps to itself, so callers have to stop at Low. Otherwise, the request for Low would wait
// for itself.
Resolution SmallerThan(Resolution resolution) {
    return resolution == Resolution::High ? Resolution::Normal : Resolution::Low;
}

}  // namespace

void FacebookService::Initialize() {
    // The provider calls shared_from_this, so a shared_ptr has to own it. It keeps a reference to
    // the config, which must live at least as long as the provider.
    _provider = std::make_shared<FacebookEngineSdkTokenProvider>(_sdk, GetConfig(), GetServiceResolver());
}

void FacebookService::DisposeOwned() {
    // Callbacks that still wait for a picture are dropped without being called. Textures that
    // others hold stay alive.
    _cachedProfilePictures.clear();
    BaseService::DisposeOwned();
}

// typeid compares the actual class behind the interface pointer. MissingFacebookSdk is the
// constructor's default and stands for a client without the social network.
bool FacebookService::IsAvailable() const { return _provider && typeid(*_sdk) != typeid(MissingFacebookSdk); }

void FacebookService::InitializeFacebookSDK(ResultCallback callback) {
    // The callback is required here, unlike in the methods below, which accept an empty one.
    _provider ? _provider->Initialize(std::move(callback))
              : callback(Result<>::Failure("the Facebook service was not initialized, or has ended"));
}

void FacebookService::Login(
    FacebookTokenProvider::TokenCallback onTokenReceived, std::vector<std::string> permissionsList) {
    if (_provider) _provider->UpdateLoginCredentials(std::move(onTokenReceived), std::move(permissionsList));
    else if (onTokenReceived) onTokenReceived(false);
}

void FacebookService::Logout() {
    if (_provider) _provider->Logout();
}

void FacebookService::Share(const FacebookShare& share, std::function<void(bool)> callback) {
    if (!_provider || !IsShareEnabled()) {
        if (callback) callback(false);
        return;
    }
    // Emitted before the player has answered, so the event doesn't tell whether the content was
    // really shared.
    if (const auto analytics = GetAnalyticsService())
        analytics->Emit(EventName::fb_share, EventCategory::completed,
            {{"story_link", share.ContentURL}, {"story_title", share.Title}, {"story_description", share.Description}});
    _provider->Share(share, std::move(callback));
}

void FacebookService::FacebookGameRequest(
    const std::string& message, const std::string& title, FacebookTokenProvider::AppRequestCallback onComplete) {
    if (_provider) _provider->AppRequest(message, title, std::move(onComplete));
    else if (onComplete) onComplete({}, {});
}

void FacebookService::Purchase(
    const std::string& productId, const std::string& requestId, IFacebookSdk::Callback onComplete) {
    if (_provider) _provider->Pay(productId, requestId, std::move(onComplete));
    else if (onComplete) onComplete({.Error = "the Facebook service was not initialized, or has ended"});
}

void FacebookService::GetProfilePicture(const std::string& fbuid, Resolution resolution, PictureCallback onComplete) {
    // Creates the entry if there is none. An entry without a texture is either loading or has
    // failed. After a failure nobody waits, so the next call tries to load again.
    ProfilePicture& cached = _cachedProfilePictures[KeyOf(fbuid, resolution)];
    if (cached.Texture) return onComplete(cached.Texture);
    cached.Waiting.push_back(std::move(onComplete));
    // Only the first waiting caller starts a download, and the others share its result. Every path
    // from here must therefore end in OnLoaded for this key, or all later callers would wait
    // forever.
    if (cached.Waiting.size() > 1) return;

    const auto http = GetHTTPService();
    if (!http) return OnLoaded(KeyOf(fbuid, resolution), nullptr);
    HTTPRequestConfig config = http->GetBasicConfig();
    config.PrintError = false;
    config.HttpDataFormat = HTTPDataFormats::RawData;
    // The size is used twice, so Normal asks for width=128&height=128.
    const std::string address = stage::Format(
        "{0}/{1}/picture?width={2}&height={2}", GetConfig().GraphUrl, fbuid, static_cast<int>(resolution));
    http->GetBytes(address, WhileAlive([this, fbuid, resolution](const Result<std::string>& answer) {
        OnGetProfilePicture(fbuid, resolution, answer);
    }),
        config, RequestPriority::Low);
}

void FacebookService::OnGetProfilePicture(
    const std::string& fbuid, Resolution resolution, const Result<std::string>& answer) {
    const std::string key = KeyOf(fbuid, resolution);
    const auto picture = std::make_shared<stage::Texture>();
    // Bytes that can't be decoded as a picture count as a failed download, too. Data is read only
    // after Success.
    if (answer.Success() && picture->Decode(std::as_bytes(std::span(answer.Data())))) return OnLoaded(key, picture);

    Debugger::Log("[Service][Facebook] OnGetProfilePicture failed ", stage::Format("{0}, {1}", answer.ToString(), key));
    if (resolution == Resolution::Low) return OnLoaded(key, nullptr);
    // The smaller picture is also stored under the larger key. If 256 fails and 128 loads,
    // "42#256" and "42#128" share one texture, and later requests for High get it at once. A null
    // result has to arrive here as well, to release those who wait for the larger size.
    GetProfilePicture(
        fbuid, SmallerThan(resolution), InAnyCase([this, key](const Picture& smaller) { OnLoaded(key, smaller); }));
}

void FacebookService::OnLoaded(const std::string& key, const Picture& picture) {
    ProfilePicture& cached = _cachedProfilePictures[key];
    cached.Texture = picture;
    // The list is emptied before the callbacks run, so a callback can ask for the same picture
    // again without changing the list that is being walked through.
    for (const PictureCallback& callback : std::exchange(cached.Waiting, {})) callback(picture);
}

FacebookService::Picture FacebookService::GetAnyCachedProfilePicture(const std::string& fbuid) const {
    for (const Resolution resolution : {Resolution::High, Resolution::Normal, Resolution::Low}) {
        // Uses find, because operator[] would add an entry and can't be used in a const method.
        const auto cached = _cachedProfilePictures.find(KeyOf(fbuid, resolution));
        if (cached != _cachedProfilePictures.end() && cached->second.Texture) return cached->second.Texture;
    }
    return nullptr;
}

}  // namespace Foundation
