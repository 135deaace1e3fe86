// The lobby tile that opens the stamp card.
#include "framework/ui/view_controller.h"
#include "game/lobby/lobby_tile.h"
#include "game/stamps/stamp_card_feature.h"
#include "protocol/sharedPunchcard.pb.h"

namespace Engine {

class StampCardButtonView final : public SubView<> {
public:
    stage::Ref<LobbyTile> _tile;
    stage::Ref<stage::Text> _count;
    STAGE_DESCRIBE(StampCardButtonView, (SubView<>), _tile, _count)
};

// Keeps the tile in step with the feature. Each event leads to the same Refresh, which reads the
// whole state anew, so it doesn't matter which one comes first or how often.
class StampCardButtonController final : public BaseViewController<StampCardButtonView> {
    void OnViewLoaded() override {
        const auto stamps = GetFeature<StampCardFeature>();
        Keep(stamps->OnEnable.Subscribe([this] { Refresh(); }));
        Keep(stamps->OnStampFinished.Subscribe([this] { Refresh(); }));
        // The number in the event isn't needed, because Refresh takes the count from the card.
        Keep(stamps->OnStampsCountUpdated.Subscribe([this](int) { Refresh(); }));
        Keep(View()->_tile->OnPress().Subscribe([stamps] { stamps->OpenStampPopup(); }));
        // The events report only later changes, so the present state has to be shown here.
        Refresh();
    }

    void Refresh() {
        const auto stamps = GetFeature<StampCardFeature>();
        View()->_tile->SetShown(stamps->IsEnabled());
        // A hidden tile keeps its old count and countdown; both are set again by the Refresh that
        // shows it.
        if (!stamps->IsEnabled()) return;
        const pellavo::Punchcard& card = stamps->Card();
        View()->_count->SetText(
            std::to_string(card.currentpunchcount()) + "/" + std::to_string(card.punchcountrequired()));
        View()->_tile->CountDownTo(card.endsat());
    }
};
REGISTER_SCREEN(StampCardButtonView, StampCardButtonController);

}  // namespace Engine
