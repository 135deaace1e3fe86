// Which platform, which kind of device, which install: what sign-in, analytics and the shop tell the server.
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
    // Where newer games come from. A path is one on this run's server.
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

// The device as it was when this was made.
class DeviceInfo {
public:
    DeviceInfo();

    // "1.4.12"
    const std::string& ClientVersion() const { return _clientVersion; }
    float DiagonalSizeInches() const { return _diagonalSizeInches; }
    bool IsTablet() const { return _isTablet; }
    Device GetDeviceType() const { return _isTablet ? Device::Tablet : Device::Smartphone; }
    // Asks the player to rate the game. There is no shop here that could.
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

    // Tells this start of the client from all others.
    const std::string AppSeed;
    // The same for all clients of one run of the program.
    static const std::string& GlobalAppSeed();

    PlatformType CurrentPlatform() const { return _currentPlatform; }
    void SetCurrentPlatform(PlatformType platform) { _currentPlatform = platform; }
    PlatformAppType GetPlatformType() const;
    static PlatformAppType GetPlatformType(PlatformType platformType, ConfigResolver& configResolver);

    const DeviceInfo& Info() const { return _info; }
    const PersistentDeviceIdProvider& GetPersistentDeviceIdProvider() const { return _persistentDeviceIdProvider; }
    // "Linux"
    std::string OsType() const;
    // The first run after the install.
    bool ProbablyNew() const { return _probablyNew; }
    // Made once and kept, so it names the version and platform of the first run.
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
