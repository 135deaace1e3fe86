// Shows a story as a book, stop by stop. Each jigsaw piece that the player has adds a part of the text.
#pragma once

#include <map>
#include <memory>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/collections/collectible_item_feature.h"
#include "game/sagas/saga_data.h"

namespace Engine {

class BookController;
class CollectionTypeController;
class StoryPopupView;

struct StoryPopupData {
    StoryPopupData(const GameContentSagaTrack& sagaTrack, const SagaTrackStory& story, int selectedEpisodeIndex)
        : SagaTrack(&sagaTrack), Story(&story), SelectedEpisodeIndex(selectedEpisodeIndex) {}

    const GameContentSagaTrack* SagaTrack;
    const SagaTrackStory* Story;
    // The index of the stop that is shown.
    int SelectedEpisodeIndex;
};

class StoryPopupController final : public BasePopupController<StoryPopupView, StoryPopupData> {
    void OnPreLoadAssets(ResultCallback onComplete) override;
    void OnViewLoaded() override;
    void OnPostLoadAssets(ResultCallback onComplete) override { ShowEpisode(std::move(onComplete)); }

    const SagaEpisode& Episode() const;
    // Returns the index of the player's current stop, which may not be available yet. If that stop is in another story,
    // returns the index of this story's last stop.
    int LastEpisodeIndex() const;
    // Fetches the texts of all pieces of this story that the player has.
    void FetchParagraphs(ResultCallback onComplete);
    void Go(int stops);
    void ShowEpisode(ResultCallback onReady = {});
    void ShowParagraphs();

    std::map<int, CollectibleDescriptionData> _collectibleDescriptions;
    std::shared_ptr<CollectionTypeController> _set;
    std::shared_ptr<BookController> _book;
};

}  // namespace Engine
