// The image behind the lobby, rooms and sagas. It stays while the game moves between them, until the next image has
// loaded and covers it.
#pragma once

#include <functional>
#include <queue>
#include <string>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"

namespace Engine {

class ContinentBackgroundView;

struct ContinentBgData {
    int ContinentId = 0;
    // The room whose own background "RoomBg<ID>" is shown instead of the continent's, if there is one.
    int RoomId = -1;
    // The scenery to show if the room has no background of its own. If empty, the continent's background is shown.
    std::string RoomScenery;
    // The background of the saga that the player is visiting. Replaces all others if it exists. May be empty.
    std::string SagaBackground;
    // Whether the background fades in over the previous one.
    bool EnableTransition = false;
};

class ContinentBackgroundController final : public BaseViewController<ContinentBackgroundView, ContinentBgData> {
public:
    ContinentBackgroundController() { AutoViewTransition = false; }

    // Loads and shows a background, after all that were requested earlier. If the last request was for the same
    // background, calls back immediately, even if it is still loading.
    void LoadContinentAsset(const ContinentBgData& data, ResultCallback onComplete);

private:
    struct BgLoadRequest {
        ContinentBgData Data;
        std::string ConfigAssetName;
        std::string DefaultAssetName;
        ResultCallback OnComplete;
    };

    void OnInitialize(ResultCallback operationComplete) override {
        if (operationComplete) operationComplete({});
    }
    void OnViewLoaded() override {}

    void LoadAsset();
    void Show(ContinentBackgroundView& background, const BgLoadRequest& request);
    std::string ChosenName(const BgLoadRequest& request) const;

    // The background that was requested last. Empty if it could not be loaded.
    std::string _prevBgName;
    std::queue<BgLoadRequest> _bgLoadRequests;
    bool _isLoading = false;
};

}  // namespace Engine
