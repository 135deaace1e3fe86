// Puts cars together, and keeps those that screens have given back: the next one that shows such a car has it at once.
// Screens have a CarAvatarController, which asks here.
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

    // Calls back once, with nothing when the car itself can't be loaded, and not at all once the owner has stopped it.
    // Whoever gets the car gives it back in the end. It is hidden, and belongs to nobody's screen yet.
    void Instantiate(
        const void* owner, const CarAvatarCosmetics& cosmetics, CarCallback onComplete, bool isEffectsDisabled);
    // All that this owner waits for.
    void StopLoader(const void* owner) {
        std::erase_if(_waiting, [&](const auto& id) { return id.second == owner; });
    }

    void ReturnCarAvatarViewToPool(const stage::Ref<CarAvatarView>& car);

    // Changes what is different. Parts that can't be loaded are missing alone, and of two for one slot the later shows.
    void Dress(const stage::Ref<CarAvatarView>& car, const CarAvatarCosmetics& cosmetics, bool isEffectsDisabled,
        std::function<void()> onComplete);

private:
    using TemplateCallback = SharedAsset<stage::Template>::Callback;

    void Initialize() override;
    void OnDispose() override;
    // Nothing for what does not exist.
    void LoadTemplate(const std::string& assetName, TemplateCallback onLoaded);
    stage::Ref<CarAvatarView> MakeCar(const std::string& assetName, const std::shared_ptr<const stage::Template>& car);
    std::string PartFor(const std::string& slotId, const CarAvatarCosmetics& cosmetics, bool isEffectsDisabled) const;

    std::size_t _maxPoolSize = 10;
    stage::Ref<stage::Object> _pool;
    // Each car is named after its template.
    std::map<std::string, std::vector<stage::Ref<CarAvatarView>>> _cars;
    std::map<std::string, SharedAsset<stage::Template>> _templates;
    // Who waits, by the number of the request.
    std::map<int, const void*> _waiting;
    int _lastRequest = 0;
};

}  // namespace Engine
