// The popup for a stop on a saga's road. It shows the stop's jigsaw, the prize, and the button that opens the room.
// With two arrows, the player can look at the other stops of the story that they have reached.
#pragma once

#include <memory>
#include <optional>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/boosters/booster_countdown.h"
#include "game/collections/collection_feature.h"
#include "game/sagas/saga_data.h"

namespace Engine {

class CollectionTypeController;
class EpisodePopupView;

class EpisodePopupController final : public BasePopupController<EpisodePopupView, EpisodeData> {
    std::string DefaultAssetName() const override { return "EpisodeCollectionPopup"; }
    void OnPreLoadAssets(ResultCallback onComplete) override;
    void OnViewLoaded() override;
    void OnPostLoadAssets(ResultCallback onComplete) override { ShowEpisode(std::move(onComplete)); }
    void OnPreClose() override { _heldPrizes.End(); }
    void OnChildrenDisposed() override { _time.Stop(); }

    const SagaEpisode& Episode() const;
    bool IsOnRoad() const;
    void Go(int stops);
    void ShowEpisode(ResultCallback onReady = {});
    void ShowPrize();
    void ShowButtons();

    void Play();
    // Celebrates the jigsaw that is shown if it has just been completed, for example by a trade.
    void Celebrate();
    void Claim();

    int _selectedEpisodeIndex = 0;
    std::shared_ptr<CollectionTypeController> _set;
    // The jigsaw that is being celebrated.
    std::optional<CompletedSet> _completed;
    stage::Subscription _heldPrizes;
    BoosterCountdown _time;
};

}  // namespace Engine
