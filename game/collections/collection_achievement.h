// The feast for a whole set: curtains close over the shelf, and its things fly into a ring around the host. A jigsaw
// hangs there in a golden frame.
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
    // They come from where they stand in `set`; while that is still loading, the host is there alone. Calls back when
    // there is time for the prize.
    void Play(stage::Ref<const CollectionTypeView> set, std::function<void()> onComplete);

private:
    void OnViewLoaded() override {}
};

}  // namespace Engine
