// Makes large views in advance, so that a room opens immediately.
//
//     pool->InitPool<RoomView>("RoomUI");                            // loads the template
//     pool->PrepareView<CardBaseView>([…](const Result<>&) { … }, 4);  // fills the pool up to 4 views
//     auto card = pool->TryGetView<CardBaseView>(&grid);               // belongs to the caller
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/engine.h"
#include "stage/core/ref.h"
#include "stage/scene/object.h"

namespace Engine {

class ViewsPoolingFeature final : public BaseFeature {
public:
    template <class TView>
    void InitPool(const std::string& assetName) {
        InitPool(stage::TypeInfo::Of<TView>(), assetName);
    }
    // `amount` is the number of views to have ready, not to add. If several calls wait for the template, their amounts
    // are added up. Fails if the template can't be loaded in three attempts; the next call tries again.
    template <class TView>
    void PrepareView(ResultCallback onComplete, int amount) {
        PrepareView(stage::TypeInfo::Of<TView>(), std::move(onComplete), amount);
    }
    // Returns a view from the pool, or makes one if the pool is empty. Returns null while the template isn't loaded.
    template <class TView>
    stage::Ref<TView> TryGetView(stage::Object* parent = nullptr) {
        return dynamic_cast<TView*>(TryGetView(stage::TypeInfo::Of<TView>(), parent));
    }

private:
    struct Pool {
        std::string AssetName;
        stage::Ref<stage::Component> Source;
        std::vector<stage::Ref<stage::Component>> Views;
        // Callbacks that wait for the template, and how many views they need in all.
        std::vector<ResultCallback> Waiting;
        int Wanted = 0;
        bool IsLoading = false;
        int LoadRequestId = 0;
    };

    void Initialize() override;
    void OnDispose() override;
    void InitPool(const stage::TypeInfo& type, const std::string& assetName);
    void PrepareView(const stage::TypeInfo& type, ResultCallback onComplete, int amount);
    stage::Component* TryGetView(const stage::TypeInfo& type, stage::Object* parent);

    void Load(const stage::TypeInfo& type, int triesLeft);
    void CompleteLoad(const stage::TypeInfo& type, const Result<>& result);
    void TopUp(const stage::TypeInfo& type, int amount, ResultCallback onComplete);
    stage::Component* Make(const stage::TypeInfo& type, stage::Object* parent);

    std::map<const stage::TypeInfo*, Pool> _pools;
    // The parent of all views that are ready. It is inactive, so they do nothing yet.
    stage::Ref<stage::Object> _container;
};

}  // namespace Engine
