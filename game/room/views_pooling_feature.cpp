/*
 * Keeps one loaded template for each view type and clones it ahead of need. InitPool must come
 * first, as it creates the pool and starts the load. PrepareView then either tops up the pool at
 * once or queues its callback until CompleteLoad answers it. TryGetView hands over a ready view,
 * or clones one on the spot. All steps share the pool entry, which is looked up by the address of
 * the type's TypeInfo.
 */
#include "game/room/views_pooling_feature.h"

#include "framework/assets/asset_bundles_service.h"
#include "framework/core/timer_service.h"
#include "framework/logs/debugger.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"

namespace Engine {

namespace {

// Counts the first attempt too: Load runs with 3, 2 and 1 tries left, with two waits between them.
constexpr int Tries = 3;
constexpr double SecondsBetweenTries = 1;

}  // namespace

void ViewsPoolingFeature::Initialize() {
    _container = &stage::Object::Create("ViewsPool");
    _container->Hide();
    _container->SetPersistent(true);
}

void ViewsPoolingFeature::OnDispose() {
    // Views that were handed out have another parent by now, so they aren't under this container.
    if (_container) _container->Destroy();
    const auto assets = GetAssetBundlesService();
    // Empty the map before releasing the templates. The asset service may already be gone at this
    // point, so it is checked first.
    for (auto& [type, pool] : std::exchange(_pools, {}))
        if (assets && pool.LoadRequestId > 0) assets->ReleaseUnManagedAsset(pool.LoadRequestId);
}

void ViewsPoolingFeature::InitPool(const stage::TypeInfo& type, const std::string& assetName) {
    if (_pools.contains(&type))
        return Debugger::LogError("[Feature][Pooling] Pool was already initialized!", "Type: " + type.Name());
    _pools[&type].AssetName = assetName;
    Load(type, Tries);
}

void ViewsPoolingFeature::Load(const stage::TypeInfo& type, int triesLeft) {
    Pool& pool = _pools[&type];
    // Stays true during the waits between attempts, so that PrepareView only adds to the queue and
    // doesn't start a second load.
    pool.IsLoading = true;
    const auto assets = GetAssetBundlesService();
    // A repeated attempt gives back the request of the previous one before its id is overwritten.
    // Otherwise that request could no longer be released.
    if (pool.LoadRequestId > 0) assets->ReleaseUnManagedAsset(pool.LoadRequestId);
    pool.LoadRequestId = assets->LoadAsset(type, pool.AssetName,
        WhileAlive([this, &type, triesLeft](const Result<>&, stage::Component* source) {
            _pools[&type].Source = source;
            if (source || triesLeft <= 1)
                return CompleteLoad(type, source ? Result<>()
                                                 : Result<>::Failure("The template " + _pools[&type].AssetName +
                                                                     " could not be loaded, or lacks its view"));
            GetTimerService()->StartTimer(SecondsBetweenTries,
                WhileAlive([this, &type, triesLeft] { Load(type, triesLeft - 1); }), TimeMode::RealTime);
        }),
        {.Managed = false, .Instantiate = false, .ViewType = &type});
}

void ViewsPoolingFeature::CompleteLoad(const stage::TypeInfo& type, const Result<>& result) {
    Pool& pool = _pools[&type];
    pool.IsLoading = false;
    // Take the callbacks out of the pool before calling them. One that calls PrepareView again
    // then joins a new queue, and doesn't change the list that is being walked.
    const auto answer = [waiting = std::exchange(pool.Waiting, {})](const Result<>& outcome) {
        for (const auto& callback : waiting) callback(outcome);
    };
    // If calls for 4 and 2 views were waiting, this is 6, and all of them are answered once 6
    // views are ready. After InitPool alone it is 0, so nothing is made.
    const int wanted = std::exchange(pool.Wanted, 0);
    if (result.Success()) return TopUp(type, wanted, answer);
    Debugger::LogError("[Feature][Pooling] " + result.ToString(), "Type: " + type.Name());
    answer(result);
}

void ViewsPoolingFeature::PrepareView(const stage::TypeInfo& type, ResultCallback onComplete, int amount) {
    const auto found = _pools.find(&type);
    if (found == _pools.end()) {
        Debugger::LogError("[Feature][Pooling] View pool  was never initialized!", "Type: " + type.Name());
        return onComplete(Result<>::Failure("No pool for " + type.Name()));
    }
    Pool& pool = found->second;
    if (pool.Source) return TopUp(type, amount, std::move(onComplete));
    pool.Wanted += amount;
    pool.Waiting.push_back(std::move(onComplete));
    if (!pool.IsLoading) Load(type, Tries);
}

// Makes one view in each frame: a single card already takes a large part of a frame.
void ViewsPoolingFeature::TopUp(const stage::TypeInfo& type, int amount, ResultCallback onComplete) {
    const auto isFull = [this, &type, amount] { return static_cast<int>(_pools[&type].Views.size()) >= amount; };
    // This also ends the chain of frames. If the pool is already full, the callback runs at once,
    // before TopUp returns.
    if (isFull()) return onComplete({});
    stage::Get<stage::Loop>().BetweenFrames(
        WhileAlive([this, &type, amount, isFull, onComplete = std::move(onComplete)] {
            // Check again, because another top-up may have filled the pool since the last frame.
            // With 1 view ready and 4 wanted, three frames each add one.
            if (!isFull()) _pools[&type].Views.emplace_back(Make(type, _container.Get()));
            TopUp(type, amount, onComplete);
        }));
}

// Needs a loaded template: Source is dereferenced without a check, so callers must make sure of
// it.
stage::Component* ViewsPoolingFeature::Make(const stage::TypeInfo& type, stage::Object* parent) {
    return _pools[&type].Source->GetObject().Clone(parent).Find(type);
}

stage::Component* ViewsPoolingFeature::TryGetView(const stage::TypeInfo& type, stage::Object* parent) {
    const auto found = _pools.find(&type);
    if (found == _pools.end() || !found->second.Source) {
        Debugger::LogError(
            "[Feature][Pooling] View pool was not prepared! Please use Prepare method before trying to get a view",
            "Type: " + type.Name());
        return nullptr;
    }
    auto& views = found->second.Views;
    // An empty pool costs the caller a full clone in this frame, made directly under the parent.
    if (views.empty()) return Make(type, parent);
    stage::Component* const view = views.back().Get();
    views.pop_back();
    view->GetObject().SetParent(parent, stage::Reparent::KeepLocal);
    return view;
}

}  // namespace Engine
