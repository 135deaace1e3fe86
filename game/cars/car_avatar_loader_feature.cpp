/*
 * Builds a car in steps: its template is loaded, a pooled or new car is taken, its slots are
 * filled, and the caller gets it. Instantiate drives this through LoadTemplate, MakeCar and
 * ApplyCosmetics, and the entry in `_waiting` tells the later steps whether the request is still
 * open. A returned car keeps its parts in the pool, so ApplyCosmetics loads just those that
 * differ. Callbacks can run before the function that took them has returned.
 */
#include "game/cars/car_avatar_loader_feature.h"

#include "framework/logs/debugger.h"
#include "game/cars/car_avatar_view.h"
#include "game/catalogue/car.h"
#include "game/catalogue/car_avatar_cosmetics.h"

namespace Engine {

STAGE_REGISTER(CarAvatarLoaderFeatureConfig);

void CarAvatarLoaderFeature::Initialize() {
    // A negative setting would turn into a huge number as size_t. With 0, no returned car is kept.
    _maxPoolSize = static_cast<std::size_t>(std::max(GetConfig<CarAvatarLoaderFeatureConfig>()->MaxPoolSizePerCar, 0));
    _pool = &stage::Object::Create("CarAvatarsPool");
    _pool->Hide();
    _pool->SetPersistent(true);
}

void CarAvatarLoaderFeature::OnDispose() {
    _waiting.clear();
    _templates.clear();
    if (_pool) _pool->Destroy();
}

void CarAvatarLoaderFeature::LoadTemplate(const std::string& assetName, TemplateCallback onLoaded) {
    const auto assets = GetAssetBundlesService();
    if (assetName.empty() || !assets->AssetExists(assetName)) return onLoaded(nullptr);
    // `try_emplace` leaves an existing entry alone, so requests for the same template share one
    // SharedAsset.
    _templates.try_emplace(assetName, assetName).first->second.Load(*assets, std::move(onLoaded));
}

stage::Ref<CarAvatarView> CarAvatarLoaderFeature::MakeCar(
    const std::string& assetName, const std::shared_ptr<const stage::Template>& car) {
    auto& ready = _cars[assetName];
    while (!ready.empty()) {
        auto taken = ready.back();
        ready.pop_back();
        if (taken) return taken;
    }
    stage::Ref<CarAvatarView> made = stage::AssetAs<CarAvatarView>(car, true, _pool.Get());
    // ReturnCarAvatarViewToPool finds the car's list by this name, so the object must keep it.
    if (made) made->GetObject().SetName(assetName);
    return made;
}

void CarAvatarLoaderFeature::Instantiate(
    const void* owner, const CarAvatarCosmetics& cosmetics, CarCallback onComplete, bool isEffectsDisabled) {
    const int request = ++_lastRequest;
    _waiting[request] = owner;
    const std::string& assetName = cosmetics.Avatar->AssetName;
    // The lambda copies `assetName` and `cosmetics`, though both are references here, because
    // loading can outlast the caller's objects.
    LoadTemplate(assetName, WhileAlive([=, this](const std::shared_ptr<const stage::Template>& loaded) {
        if (!_waiting.contains(request)) return;
        const auto car = loaded ? MakeCar(assetName, loaded) : nullptr;
        if (!car) {
            _waiting.erase(request);
            Debugger::LogError("[Feature][CarAvatarLoader] OnCarAvatarViewLoaded failed to load asset", assetName);
            return onComplete({});
        }
        ApplyCosmetics(car, cosmetics, isEffectsDisabled, WhileAlive([=, this] {
            // If StopLoader has removed the request while parts were loading, `erase` returns 0,
            // and the finished car goes to the pool instead of the caller.
            if (_waiting.erase(request)) onComplete(car);
            else ReturnCarAvatarViewToPool(car);
        }));
    }));
}

void CarAvatarLoaderFeature::ReturnCarAvatarViewToPool(const stage::Ref<CarAvatarView>& car) {
    if (!car) return;
    auto& ready = _cars[car->GetObject().Name()];
    if (!_pool || ready.size() >= _maxPoolSize) return car->GetObject().Destroy();
    if (std::ranges::find(ready, car) != ready.end()) return;
    car->PlayAnimation(CarAvatarAnimation::none);
    car->EnableAddonMarkers(false);
    car->GetObject().SetParent(_pool.Get(), stage::Reparent::KeepLocal);
    ready.push_back(car);
}

std::string CarAvatarLoaderFeature::PartFor(
    const std::string& slotId, const CarAvatarCosmetics& cosmetics, bool isEffectsDisabled) const {
    if (slotId == CarAvatarSlot::ParticlesSlot && isEffectsDisabled) return {};
    if (const auto* const chosen = cosmetics.GetAddon(slotId)) return chosen->AssetName;
    if (slotId != CarAvatarSlot::WheelsSlot) return {};
    // Some paints have wheels of their own, which are visible unless the player has put other wheels on the car.
    const auto* const skin = cosmetics.GetAddon(CarAvatarSlot::SkinSlot);
    const std::string own = skin ? skin->AssetName + "_Wheels" : std::string();
    return !own.empty() && GetAssetBundlesService()->AssetExists(own) ? own : std::string();
}

void CarAvatarLoaderFeature::ApplyCosmetics(const stage::Ref<CarAvatarView>& car, const CarAvatarCosmetics& cosmetics,
    bool isEffectsDisabled, std::function<void()> onComplete) {
    // The number of parts that are still loading, plus 1 until this function has requested all of them. Without the 1,
    // `onComplete` could run after the first part.
    const auto left = std::make_shared<int>(1);
    // Example: if two slots change, `left` goes from 1 to 3. The two loads and the call at the end
    // of the function bring it back to 0. If nothing changes, `onComplete` runs before
    // ApplyCosmetics returns.
    const auto end = [left, onComplete = std::move(onComplete)] {
        if (--*left == 0) onComplete();
    };
    std::vector<std::string> slots;
    for (const CarViewAddonSlot& slot : car->Addons()) slots.push_back(slot.SlotId);
    for (const std::string& slotId : slots) {
        const std::string part = PartFor(slotId, cosmetics, isEffectsDisabled);
        if (!car->Expect(slotId, part)) continue;
        ++*left;
        LoadTemplate(part, [car, slotId, part, end](const std::shared_ptr<const stage::Template>& loaded) {
            // The car may be gone, or the slot may expect another part by now. This part is
            // dropped then, but `end` still has to count it, or `onComplete` would not run.
            if (car && car->Expects(slotId, part)) {
                const auto addon = stage::AssetAs<CarAddonView>(loaded, true, &car->GetObject());
                if (addon) car->AttachAddon(slotId, *addon);
                else car->ClearSlot(slotId);
            }
            end();
        });
    }
    end();
}

}  // namespace Engine
