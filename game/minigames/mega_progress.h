// How near the player is to the next mega reward. Games and their rewards have it as a part; without a mega reward it
// is not seen.
#pragma once

#include <memory>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "framework/ui/widgets/progress_view.h"
#include "game/inventory/rows/package_view.h"

namespace Engine {

class MinigameMegaTokenDataController;

class MinigameMegatokenProgressView final : public SubView<> {
public:
    stage::Ref<ImageProgressView> progressView;
    stage::Ref<PackageView> tierPrize;
    stage::Ref<stage::Image> _token;
    // "3 to go".
    stage::Ref<stage::Text> _toGo;

    STAGE_DESCRIBE(MinigameMegatokenProgressView, (SubView<>), progressView, tierPrize, _token, _toGo)
};

class MinigameMegatokenProgressController final : public BaseViewController<MinigameMegatokenProgressView> {
    void OnViewLoaded() override;
    void Update();

    std::shared_ptr<MinigameMegaTokenDataController> _megaTokens;
    int _shownTier = -1;
};

}  // namespace Engine
