// Information about the platform, the device and the installation.
#pragma once

#include <string>

#include "framework/core/base_service.h"
#include "framework/core/platform_type.h"
#include "framework/core/result.h"
#include "framework/platform/persistent_device_id.h"
#include "stage/core/geometry.h"

namespace Foundation {

class DeviceServiceConfig final : public BaseCommonServiceConfig {
public:
    bool BlockScreenSleep = true;
    // The pages that offer new versions of the game, for iOS and for Android. Only the paths matter: the server is that
    // of the current environment.
    std::string appStoreLink;
    std::string playMarketLink;
    bool SendLowMemory = false;
    bool UnloadUnusedAssetsAfterLowMemory = false;
    STAGE_DESCRIBE(DeviceServiceConfig, (BaseCommonServiceConfig), BlockScreenSleep, appStoreLink, playMarketLink,
        SendLowMemory, UnloadUnusedAssetsAfterLowMemory)
};

class WebglBaseConfig final : public BaseServiceConfig {
public:
    bool isWebapp = false;
    STAGE_DESCRIBE(WebglBaseConfig, (BaseServiceConfig), isWebapp)
};

enum class Device { Desktop, Smartphone, Tablet };
BOOST_DESCRIBE_ENUM(Device, Desktop, Smartphone, Tablet)

// Information about the device at the time when this object was created.
class DeviceInfo {
public:
    DeviceInfo();

    // Returns the version of the client, such as "1.4.12".
    const std::string& ClientVersion() const { return _clientVersion; }
    float DiagonalSizeInches() const { return _diagonalSizeInches; }
    bool IsTablet() const { return _isTablet; }
    Device GetDeviceType() const { return _isTablet ? Device::Tablet : Device::Smartphone; }
    // Would ask the player to rate the game. Does nothing, because there is no app store here.
    void OpenRateUsDialog() const {}

    static float DiagonalInInches(stage::Vector2 pixels, float dotsPerInch);
    static bool CheckTablet(stage::Vector2 pixels, float diagonalInches);

private:
    std::string _clientVersion;
    float _diagonalSizeInches = 0;
    bool _isTablet = false;
};

class DeviceService final : public BaseService<DeviceServiceConfig> {
public:
    DeviceService();

    // A random id that changes whenever the client starts or restarts.
    const std::string AppSeed;
    // Returns a random id of this run of the program. It stays the same when the client restarts.
    static const std::string& GlobalAppSeed();

    PlatformType CurrentPlatform() const { return _currentPlatform; }
    void SetCurrentPlatform(PlatformType platform) { _currentPlatform = platform; }
    PlatformAppType GetPlatformType() const;
    static PlatformAppType GetPlatformType(PlatformType platformType, ConfigResolver& configResolver);

    const DeviceInfo& Info() const { return _info; }
    const PersistentDeviceIdProvider& GetPersistentDeviceIdProvider() const { return _persistentDeviceIdProvider; }
    // Returns the name of the operating system, such as "Linux".
    std::string OsType() const;
    // Whether this is the first start after the installation.
    bool ProbablyNew() const { return _probablyNew; }
    // Returns the player's id on this device. It is created at the first start, and contains the version and platform
    // of that time.
    static std::string GetLocalPlayerID(const std::string& platformTypeName);

    void OpenAppStore(const ResultCallback& callback = {});
    void EmitSystemInfoAnalytics();

private:
    void Initialize() override;
    void SetProbablyNew();
    void OnLowMemory();
    void SendLowMemoryError() const;

    PlatformType _currentPlatform = GetRuntimePlatform();
    DeviceInfo _info;
    PersistentDeviceIdProvider _persistentDeviceIdProvider;
    bool _probablyNew = false;
};

}  // namespace Foundation
