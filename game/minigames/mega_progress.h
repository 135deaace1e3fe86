// The player's progress towards the next mega reward. It is part of the popups of games and rewards, and hidden if
// there is no mega reward.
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
    // A text such as "3 to go".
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
