/*
 * Builds the list of named values about the device and the player that analytics events can carry.
 * Each entry pairs a key with a function that reads the value when it is called, so the list can
 * be built once, before the features have started, and later events still get current values.
 * Every reading passes through ToValue, which reduces it to a bool, a 64-bit integer or a string.
 * The device's entries come first, then the player's, then one for each kind of power-up.
 */
#include "game/shell/analytics_members.h"

#include "framework/core/feature_resolver.h"
#include "framework/core/time_utils.h"
#include "framework/net/client_version.h"
#include "framework/platform/device_service.h"
#include "framework/platform/facebook_service.h"
#include "framework/platform/links/apps_flyer_service.h"
#include "game/inventory/currency_features.h"
#include "game/inventory/items_by_id.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/loyalty/loyalty_feature.h"
#include "game/player/level_tier_feature.h"
#include "game/player/user_level_feature.h"
#include "game/round/balls_line_feature.h"
#include "game/round/card_purchase_feature.h"
#include "game/session/login_feature.h"
#include "stage/core/stage.h"
#include "stage/system/device.h"

namespace Engine {

namespace {

// AnalyticsMembers counts from 1 up to and including this number, so the keys run from "pu1" to
// "pu11".
constexpr int KindsOfPowerUps = 11;

template <class T>
AnalyticsValue ToValue(const T& value) {
    // Test for bool first: it is an integral type, too, and would otherwise be reported as 0 or 1.
    // What is neither becomes a string, so a type that std::string can't be built from, such as
    // double, doesn't compile.
    if constexpr (std::same_as<T, bool>) return value;
    else if constexpr (std::integral<T>) return static_cast<std::int64_t>(value);
    else return std::string(value);
}

// Creates a value that is read from `owner`, a service or a feature. There is no value once the owner is gone.
template <class TOwner, class TRead>
AnalyticsMember Member(std::string key, const std::shared_ptr<TOwner>& owner, TRead read) {
    // Holding the owner weakly keeps this list from prolonging its life; the lock keeps it alive
    // until the value has been read. With std::invoke, `read` can be a member function or a lambda
    // that takes the owner, and both are used below.
    return {std::move(key), [owner = std::weak_ptr(owner), read]() -> std::optional<AnalyticsValue> {
                const auto alive = owner.lock();
                if (!alive) return std::nullopt;
                return ToValue(std::invoke(read, *alive));
            }};
}

// For values that have no owner to watch. The function always gives a value, so whatever `read`
// refers to has to outlive the list.
template <class TRead>
AnalyticsMember Member(std::string key, TRead read) {
    return {std::move(key), [read]() -> std::optional<AnalyticsValue> { return ToValue(read()); }};
}

std::vector<AnalyticsMember> DeviceMembers(const ServiceResolver& services) {
    const auto service = services.Require<DeviceService>();
    // The lambdas below capture this with [&] and run long after this function has returned. That
    // works because they refer to the Device object itself and not to this local name. A local
    // copy of the device would break them.
    const stage::Device& device = stage::Get<stage::Device>();
    // Memory values are read anew for each event. The unused memory is the difference of two such
    // readings: 500 reserved and 320 used give 180.
    return {
        Member("app_seed", service, &DeviceService::AppSeed),
        Member("global_app_seed", &DeviceService::GlobalAppSeed),
        Member("local_player_id", service,
            [](const DeviceService& of) { return of.GetLocalPlayerID(stage::EnumName(of.GetPlatformType())); }),
        Member("platform_type", service, [](const DeviceService& of) { return stage::EnumName(of.GetPlatformType()); }),
        Member("client_version", &ClientVersionUtils::Version),
        Member("os_type", service, &DeviceService::OsType),
        Member("prob_new", service, &DeviceService::ProbablyNew),
        // Report the model instead: many devices are named after a person.
        Member("device_name", [&] { return device.Model(); }),
        Member("device_model", [&] { return device.Model(); }),
        Member("os_version", [&] { return device.OperatingSystem(); }),
        Member("processor_type", [&] { return device.ProcessorType(); }),
        Member("processor_count", [&] { return device.ProcessorCount(); }),
        Member("processor_frequency", [&] { return device.ProcessorMegahertz(); }),
        Member("system_memory_size", [&] { return device.MemoryMegabytes(); }),
        Member("graphics_device_vendor", [&] { return device.GraphicsVendor(); }),
        Member("graphics_memory_size", [&] { return device.GraphicsMemoryMegabytes(); }),
        Member("support_etc2_texture", [&] { return device.HasGraphicsExtension("GL_ARB_ES3_compatibility"); }),
        Member(
            "support_astc_texture", [&] { return device.HasGraphicsExtension("GL_KHR_texture_compression_astc_ldr"); }),
        Member("total_allocated_memory", [&] { return device.UsedMemory(); }),
        Member("total_reserved_memory", [&] { return device.ReservedMemory(); }),
        Member("total_unused_reserved_memory", [&] { return device.ReservedMemory() - device.UsedMemory(); }),
        // This engine has no garbage collector, and no allocator for temporary memory.
        Member("mono_heap_size", [] { return 0; }),
        Member("mono_used_size", [] { return 0; }),
        Member("temp_allocator_size", [] { return 0; }),
        Member("timestamp", [] { return TimeUtils::GenerateRelativeTimestamp(); }),
    };
}

}  // namespace

// Call this when all features, including those of the items, are registered: Require is used for
// each owner. They needn't have started, because nothing is read here.
std::vector<AnalyticsMember> AnalyticsMembers(const ServiceResolver& services) {
    const auto features = services.Require<FeatureResolver>();
    const auto login = features->Require<LoginFeature>();
    const auto lobby = features->Require<LobbyRoomFeature>();
    std::vector<AnalyticsMember> members = DeviceMembers(services);
    // The elements of an initializer list are const, so they are copied into the vector.
    for (const AnalyticsMember& member : std::initializer_list<AnalyticsMember>{
             Member("user_id", login, &LoginFeature::UserId),
             Member("is_system_user", login, &LoginFeature::IsSystemUser),
             Member("user_level", features->Require<UserLevelFeature>(), &UserLevelFeature::Userlevel),
             Member("user_level_tier", features->Require<LevelTierFeature>(), &LevelTierFeature::CurrentTierId),
             Member("loyalty_tier", features->Require<LoyaltyFeature>(),
                 [](const LoyaltyFeature& of) { return of.CurrentStatusData().Level; }),
             Member("coins", features->Require<CoinFeature>(), &CoinFeature::Amount),
             Member("gems", features->Require<GemsFeature>(), &GemsFeature::Amount),
             Member("bc", features->Require<BingoCreditFeature>(), &BingoCreditFeature::Amount),
             Member("room_id", lobby, &LobbyRoomFeature::RoomId),
             Member("instance_id", lobby, &LobbyRoomFeature::InstanceId),
             Member("card_count", features->Require<CardPurchaseFeature>(), &CardPurchaseFeature::LastCount),
             Member("catchup", features->Require<BallsLineFeature>(), &BallsLineFeature::CanCatchUp),
             Member("fbuid", services.Require<FacebookService>(), &FacebookService::Fbuid),
             Member("af_id", services.Require<AppsFlyerService>(), &AppsFlyerService::AppsFlyerId),
         })
        members.push_back(member);
    // For kind 3, the key is "pu3" and the amount is that of item "3". The kinds start at 1, so 0
    // is left out.
    for (int kind = 1; kind <= KindsOfPowerUps; ++kind) {
        const std::string number = std::to_string(kind);
        // Captures the number by value, because the variable ends with this pass of the loop while
        // the function is called later.
        members.push_back(Member("pu" + number, features->Require<PowerUpItemFeature>(),
            [number](const PowerUpItemFeature& of) { return of.GetAmount(number); }));
    }
    return members;
}

}  // namespace Engine
