// Builds cars from their parts. Keeps the cars that screens have returned, so that the next screen can show them
// immediately. Screens use a CarAvatarController, which calls this class.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/engine.h"
#include "game/inventory/shared_asset.h"
#include "stage/assets/template.h"

namespace Engine {

class CarAvatarCosmetics;
class CarAvatarView;

class CarAvatarLoaderFeatureConfig final : public BaseFeatureConfig {
public:
    int MaxPoolSizePerCar = 10;
    STAGE_DESCRIBE(CarAvatarLoaderFeatureConfig, (BaseFeatureConfig), MaxPoolSizePerCar)
};

class CarAvatarLoaderFeature final : public BaseFeature {
public:
    using CarCallback = std::function<void(const stage::Ref<CarAvatarView>& car)>;

    // Creates a car, or reuses one. Calls back with null if the car can't be loaded, and not at all if StopLoader is
    // called for this owner first. The car is hidden at first. Return it with ReturnCarAvatarViewToPool when it is no
    // longer needed.
    void Instantiate(
        const void* owner, const CarAvatarCosmetics& cosmetics, CarCallback onComplete, bool isEffectsDisabled);
    // Cancels all requests of this owner.
    void StopLoader(const void* owner) {
        std::erase_if(_waiting, [&](const auto& id) { return id.second == owner; });
    }

    void ReturnCarAvatarViewToPool(const stage::Ref<CarAvatarView>& car);

    // Makes the car look like `cosmetics`. Parts that it already has aren't loaded again. A part that can't be loaded
    // is left out. If a slot is changed again before its part is loaded, only the later part appears.
    void ApplyCosmetics(const stage::Ref<CarAvatarView>& car, const CarAvatarCosmetics& cosmetics,
        bool isEffectsDisabled, std::function<void()> onComplete);

private:
    using TemplateCallback = SharedAsset<stage::Template>::Callback;

    void Initialize() override;
    void OnDispose() override;
    // Calls back with null if there is no such template.
    void LoadTemplate(const std::string& assetName, TemplateCallback onLoaded);
    stage::Ref<CarAvatarView> MakeCar(const std::string& assetName, const std::shared_ptr<const stage::Template>& car);
    std::string PartFor(const std::string& slotId, const CarAvatarCosmetics& cosmetics, bool isEffectsDisabled) const;

    std::size_t _maxPoolSize = 10;
    stage::Ref<stage::Object> _pool;
    // Unused cars, by the name of their template, which is also the name of the car's object.
    std::map<std::string, std::vector<stage::Ref<CarAvatarView>>> _cars;
    std::map<std::string, SharedAsset<stage::Template>> _templates;
    // The owners of the open requests, by the number of the request.
    std::map<int, const void*> _waiting;
    int _lastRequest = 0;
};

}  // namespace Engine
