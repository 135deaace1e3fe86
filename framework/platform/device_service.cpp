/*
 * Collects facts about the device, the platform and the installation, and reacts when memory runs
 * low. DeviceInfo is computed once, when the service is constructed, and doesn't follow later
 * changes of the window. Initialize then reads and updates two stored values, the mark of an
 * earlier start and the player's id, and subscribes to the low memory event. The id contains the
 * platform's name, so a different platform has to be set before Initialize to have an effect on a
 * new id.
 */
#include "framework/platform/device_service.h"

#include <cmath>

#include "framework/core/ab_testing_service.h"
#include "framework/core/analytics_service.h"
#include "framework/logs/debugger.h"
#include "framework/net/bootstrap_loader.h"
#include "framework/net/client_version.h"
#include "framework/texts/timer_formatter.h"
#include "stage/assets/assets.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/system/dates.h"
#include "stage/system/device.h"
#include "stage/system/format.h"
#include "stage/system/preferences.h"
#include "stage/system/random.h"

namespace Foundation {

STAGE_REGISTER(DeviceServiceConfig);
STAGE_REGISTER(WebglBaseConfig);

namespace {

constexpr const char* PROBABLY_NEW_KEY = "probably_new";
constexpr const char* LOCAL_PLAYER_ID = "local_player_ID_v2";
// The comparison is strict: a diagonal of exactly 6.5 inches is still a phone.
constexpr float SmallestTabletInches = 6.5f;

// An id of this run of the program. It stays the same when the client restarts.
struct GlobalSeed {
    explicit GlobalSeed(stage::Stage& stage) : value(stage.Get<stage::Random>().NewGuid()) {}
    const std::string value;
};

}  // namespace

// Converts each side to inches and applies Pythagoras. For example, 1200 x 900 pixels at 150 dots
// per inch are 8 x 6 inches, so the diagonal is 10.
float DeviceInfo::DiagonalInInches(stage::Vector2 pixels, float dotsPerInch) {
    return std::hypot(pixels.x / dotsPerInch, pixels.y / dotsPerInch);
}

bool DeviceInfo::CheckTablet(stage::Vector2 pixels, float diagonalInches) {
    const int longer = static_cast<int>(std::max(pixels.x, pixels.y)),
              shorter = static_cast<int>(std::min(pixels.x, pixels.y));
    // The integer division drops the fraction, so "ratio < 2" means that the longer side is less
    // than twice the shorter one: 1920 x 1080 gives 1 and can be a tablet, 2400 x 1080 gives 2 and
    // can't. A side of 0 gives ratio 0 instead of a division by zero, and then the diagonal alone
    // decides.
    const int ratio = shorter == 0 ? 0 : longer / shorter;
    return diagonalInches > SmallestTabletInches && ratio < 2;
}

DeviceInfo::DeviceInfo() {
    const auto& device = stage::Get<stage::Device>();
    _clientVersion = stage::Device::Version();
    // The diagonal belongs to the whole display, not to the window, so making the window smaller
    // doesn't turn a large screen into a phone.
    _diagonalSizeInches = DiagonalInInches(device.DisplaySize(), device.DotsPerInch());
    // Use the shape of the window. With the shape of the display, an ultrawide monitor would count as a phone.
    _isTablet = CheckTablet(device.ScreenSize(), _diagonalSizeInches);
}

DeviceService::DeviceService() : AppSeed(stage::Get<stage::Random>().NewGuid()) {}

// The stage holds this seed outside the service, so a newly created DeviceService gets another
// AppSeed but still returns the same value here.
const std::string& DeviceService::GlobalAppSeed() { return stage::Get<GlobalSeed>().value; }

void DeviceService::Initialize() {
    SetProbablyNew();
    // Called only to create and store the id if there is none yet. The result isn't needed here.
    GetLocalPlayerID(stage::EnumName(GetPlatformType()));
    auto& device = stage::Get<stage::Device>();
    // If the option is off, the device's current setting is left alone rather than set to false.
    if (GetConfig().BlockScreenSleep) device.SetNeverSleeps(true);
    Keep(device.OnLowMemory.Subscribe([this] { OnLowMemory(); }));
}

void DeviceService::SetProbablyNew() {
    auto& preferences = stage::Get<stage::Preferences>();
    // The answer is kept in the field because the stored value changes to 1 just below. It
    // therefore stays true for the rest of this session, while the next Initialize reads 1 and
    // gets false.
    _probablyNew = preferences.GetInt(PROBABLY_NEW_KEY) == 0;
    if (!_probablyNew) return;
    preferences.SetInt(PROBABLY_NEW_KEY, 1);
    preferences.Save();
}

PlatformAppType DeviceService::GetPlatformType() const {
    // Without a config resolver the platform can't be determined, and a player's id created then
    // contains the name of Unknown.
    return GetConfigResolver() ? GetPlatformType(_currentPlatform, *GetConfigResolver()) : PlatformAppType::Unknown;
}

PlatformAppType DeviceService::GetPlatformType(PlatformType platformType, ConfigResolver& configResolver) {
    switch (platformType) {
        case PlatformType::Android: return PlatformAppType::Android;
        case PlatformType::iOS: return PlatformAppType::iOS;
        case PlatformType::WebGL: {
            const auto config = configResolver.GetConfig<WebglBaseConfig>();
            // A missing config counts as Facebook, just like one with isWebapp off.
            return config && config->isWebapp ? PlatformAppType::Webapp : PlatformAppType::Facebook;
        }
        case PlatformType::All:
        case PlatformType::Unknown: break;
    }
    return PlatformAppType::Unknown;
}

std::string DeviceService::OsType() const {
    const std::string& text = stage::Get<stage::Device>().OperatingSystem();
    // Cuts at the first space, so "Linux 6.1" gives "Linux". Without a space, find returns npos
    // and the whole text is kept.
    return text.substr(0, text.find(' '));
}

std::string DeviceService::GetLocalPlayerID(const std::string& platformTypeName) {
    auto& preferences = stage::Get<stage::Preferences>();
    // A stored id wins over the argument, so platformTypeName matters only when the id is created.
    if (std::string known = preferences.GetString(LOCAL_PLAYER_ID); !known.empty()) return known;
    // The id ends with the ticks of the local time, not of UTC: the local clock's reading is put
    // into a UtcTime below without being converted back.
    const stage::LocalTime now = stage::ToLocalTime(stage::Get<stage::Clock>().UtcNow());
    std::string id =
        stage::Format("{0}_{1}_{2}_{3}", stage::Get<stage::Random>().NewGuid(), ClientVersionUtils::Version(),
            platformTypeName, stage::TicksSinceYearOne(stage::UtcTime(now.time_since_epoch())));
    preferences.SetString(LOCAL_PLAYER_ID, id);
    preferences.Save();
    return id;
}

void DeviceService::OpenAppStore(const ResultCallback& callback) {
    auto& device = stage::Get<stage::Device>();
    if (_currentPlatform == PlatformType::Android)
        device.OpenAddress(BootstrapLoader::RebaseToLogin(GetConfig().playMarketLink));
    if (_currentPlatform == PlatformType::iOS)
        device.OpenAddress(BootstrapLoader::RebaseToLogin(GetConfig().appStoreLink));
    // Called on every platform, even if no page was opened, and without waiting for the player to
    // return.
    if (callback) callback({});
}

void DeviceService::EmitSystemInfoAnalytics() {
    if (const auto analytics = GetAnalyticsService()) analytics->Emit(EventName::system_info, EventCategory::completed);
}

void DeviceService::OnLowMemory() {
    const auto flags = GetService<ABTestingService>();
    // Each reaction is switched on by either the config or an experiment's flag. Without the A/B
    // testing service, the config alone decides.
    const auto isOn = [&](const char* flag) { return flags && flags->FlagEnabled(flag); };
    // The report comes before the unloading, so the memory use in it is that at the time of the
    // alert.
    if (GetConfig().SendLowMemory || isOn("send_low_memory_error")) SendLowMemoryError();
    if (GetConfig().UnloadUnusedAssetsAfterLowMemory || isOn("unload_unused_assets_after_low_memory"))
        stage::Get<stage::Assets>().UnloadUnused();
}

void DeviceService::SendLowMemoryError() const {
    const auto& device = stage::Get<stage::Device>();
    // Whole seconds: 125.9 becomes 125. The report contains them both as readable text and as a
    // plain number.
    const auto seconds = static_cast<std::int64_t>(stage::Get<stage::Clock>().RealTime());
    TimerFormatter formatter;
    formatter.AutoTrim = true;
    formatter.UseSuffix = true;
    Debugger::LogError("Low memory alert!",
        stage::Format("Time since start: {0}\nTotal Allocated Memory: {1}\nSystem Memory Size: {2}\ntime: {3}",
            formatter.FormatTime(static_cast<double>(seconds)), device.UsedMemory(), device.MemoryMegabytes(),
            seconds));
}

}  // namespace Foundation
