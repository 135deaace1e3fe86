/*
 * Passes a press of the Escape key to the registered listeners until one handles it. Initialize
 * subscribes Update to the frame updates only if the configuration allows it; otherwise listeners
 * can register but are never called. The list is kept sorted on insertion, so Update just walks it
 * from the front.
 */
#include "framework/core/back_handle_service.h"

#include "framework/core/mono_service.h"
#include "framework/logs/debugger.h"
#include "framework/logs/type_name.h"
#include "stage/core/stage.h"
#include "stage/widgets/input.h"

namespace Foundation {

STAGE_REGISTER(BackHandleServiceConfig);

void BackHandleService::Initialize() {
    const auto config = GetConfigResolver()->GetConfig<BackHandleServiceConfig>();
    if (!config || !config->IsEnabled) return;
    const auto allows = [&](PlatformType platform) {
        return std::ranges::count(config->AllowedPlatforms, platform) > 0;
    };
    if (!allows(PlatformType::All) && !allows(GetRuntimePlatform())) return;
    if (const auto mono = GetMonoService()) Keep(mono->OnUpdate.Subscribe([this](double) { Update(); }));
}

void BackHandleService::Register(std::shared_ptr<IBackHandleFeatureListener> listener, BackHandlePriority priority) {
    // Registering again moves the listener: its old entry is removed before the new one is
    // inserted.
    if (IsRegistered(*listener)) {
        Debugger::LogError("BackHandleService.Register: already registered such listener",
            "listener: " + FullName(typeid(*listener)) + " priority: " + stage::EnumName(priority));
        Unregister(*listener);
    }
    // Inserting before the first entry of equal priority puts newer listeners first: with API,
    // Popup A and FSM in the list, Popup B goes between API and A.
    const auto place = std::ranges::find_if(_data, [&](const Data& other) { return other.Priority >= priority; });
    _data.insert(place, {listener, listener.get(), priority});
}

void BackHandleService::Unregister(const IBackHandleFeatureListener& listener) {
    // Also clears out entries whose listeners no longer exist.
    std::erase_if(_data, [&](const Data& data) { return data.Identity == &listener || data.Listener.expired(); });
}

bool BackHandleService::IsRegistered(const IBackHandleFeatureListener& listener) const {
    return std::ranges::any_of(_data, [&](const Data& data) { return data.Identity == &listener; });
}

void BackHandleService::Update() {
    if (!stage::Get<stage::Input>().WasPressed(stage::Key::Escape)) return;
    // Loop over a copy: listeners may register and unregister while they are called.
    const auto asked = _data;
    for (const Data& data : asked) {
        const auto listener = data.Listener.lock();
        // The copy may still hold a listener that an earlier one has just unregistered, so check
        // the current list.
        if (listener && IsRegistered(*listener) && listener->OnBackButtonPressed() == BackHandleResult::Handled) return;
    }
}

}  // namespace Foundation
