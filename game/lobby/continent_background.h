// The picture behind lobby, room and saga. It stays while the game moves between them, and fades over to the next one.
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
    // Above 0: the room's own background, where there is one, or else its scenery.
    int RoomId = -1;
    std::string RoomScenery;
    // Comes in slowly, over the one before.
    bool EnableTransition = false;
};

class ContinentBackgroundController final : public BaseViewController<ContinentBackgroundView, ContinentBgData> {
public:
    ContinentBackgroundController() { AutoViewTransition = false; }

    // At once when it is shown already. Requests are served one by one.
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

    // Of the latest request that has not failed.
    std::string _prevBgName;
    std::queue<BgLoadRequest> _bgLoadRequests;
    bool _isLoading = false;
};

}  // namespace Engine
