// The lobby tile that opens the piggy bank.
#include "framework/ui/view_controller.h"
#include "game/lobby/lobby_tile.h"
#include "game/offers/piggy_bank_feature.h"

namespace Engine {

class PiggyBankBtnView final : public SubView<> {
public:
    stage::Ref<LobbyTile> _tile;
    stage::Ref<stage::Object> _fullPicture;
    STAGE_DESCRIBE(PiggyBankBtnView, (SubView<>), _tile, _fullPicture)
};

// Keeps no state of its own: each change redraws the tile from the feature's data.
class PiggyBankBtnController final : public BaseViewController<PiggyBankBtnView> {
    void OnViewLoaded() override {
        const auto feature = GetFeature<PiggyBankFeature>();
        Keep(feature->OnChanged.Subscribe([this] { Refresh(); }));
        Keep(View()->_tile->OnPress().Subscribe([feature] { feature->ShowClaimPopup(); }));
        // The event tells only of later changes, so draw the state that is already there.
        Refresh();
    }

    void Refresh() {
        const PiggyBankData& box = GetFeature<PiggyBankFeature>()->Data();
        View()->_tile->SetShown(box.IsActive);
        // The picture and the countdown may stay outdated while the tile is hidden, as both are
        // set again when it is shown.
        if (!box.IsActive) return;
        View()->_fullPicture->SetActive(box.IsCreditsFull());
        View()->_tile->CountDownTo(box.EndsAt);
        // Cancelling matters after a purchase, when a full box is followed by one that isn't full.
        if (box.IsCreditsFull()) View()->_tile->RequestAttention(AttentionReason::FullPiggyBank, "Full");
        else View()->_tile->CancelAttention();
    }
};
REGISTER_SCREEN(PiggyBankBtnView, PiggyBankBtnController);

}  // namespace Engine
