/*
 * Picks the id of this installation from several sources in turn: the saved id, the cached
 * advertising id, one freshly read from the platform and finally a random GUID. GetOrCreate saves
 * its choice, so a later start that can load it returns at once and doesn't call the platform's
 * source.
 */
#include "framework/platform/persistent_device_id.h"

#include "framework/logs/debugger.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/system/protected_storage.h"
#include "stage/system/random.h"

namespace Foundation {

namespace {

constexpr const char* DeviceIdKey = "PersistentDeviceId";
constexpr const char* AdvertisingIdKey = "AppSetIdCache";
constexpr std::string_view AllZerosGuid = "00000000-0000-0000-0000-000000000000";

}  // namespace

// The all-zero GUID has the right format, but platforms report it when the advertising id is
// withheld. Accepting it would give many installations the same id.
bool PersistentDeviceIdProvider::IsValidId(std::string_view id) { return stage::IsGuid(id) && id != AllZerosGuid; }

std::string PersistentDeviceIdProvider::GetOrCreate() const {
    auto& storage = stage::Get<stage::ProtectedStorage>();
    if (std::string id = storage.Load(DeviceIdKey); IsValidId(id)) return id;

    std::string id = TryGetAdvertisingId();
    if (!IsValidId(id)) id = stage::Get<stage::Random>().NewGuid();
    // After a failed save the id still serves this session, but the next start may arrive at
    // another one.
    if (!storage.Save(DeviceIdKey, id)) Debugger::LogError("[Provider][PersistentDeviceId] Save() failed.");
    return id;
}

std::string PersistentDeviceIdProvider::TryGetAdvertisingId() const {
    auto& storage = stage::Get<stage::ProtectedStorage>();
    if (std::string cached = storage.Load(AdvertisingIdKey); IsValidId(cached)) return cached;
    if (!_advertisingId) return {};

    // Use a shared string, because the worker may still write to it after this function has returned. A late result is
    // ignored.
    const auto fresh = std::make_shared<std::string>();
    const bool isInTime = stage::Get<stage::Loop>().WaitForWorker(
        stage::InAnyCase([source = _advertisingId, fresh] { *fresh = source(); }));
    if (!isInTime) {
        Debugger::LogError(
            "[Provider][PersistentDeviceId] the advertising id was not read in time; the game starts without it");
        return {};
    }
    if (IsValidId(*fresh)) storage.Save(AdvertisingIdKey, *fresh);
    // May still be empty or invalid; GetOrCreate checks it and then makes a random GUID.
    return *fresh;
}

}  // namespace Foundation
