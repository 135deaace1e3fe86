// The celebration of a complete set: curtains close over the shelf, and its collectibles fly into a ring around the
// host. A jigsaw is shown in a golden frame instead.
#pragma once

#include <functional>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/collections/collection_data.h"

namespace Engine {

class CollectionAchievementView;
class CollectionTypeView;

class CollectionAchievementController final
    : public BaseViewController<CollectionAchievementView, const CollectionData> {
public:
    // The collectibles fly from their places in `set`. If that is null because the set is still loading, the host is
    // shown alone. Calls back when it is time to show the prize.
    void Play(stage::Ref<const CollectionTypeView> set, std::function<void()> onComplete);

private:
    void OnViewLoaded() override {}
};

}  // namespace Engine
