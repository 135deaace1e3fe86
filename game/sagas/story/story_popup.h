// The book of a track: a story, stop by stop, as far as the player has found its pieces.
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
    // The stop that shows.
    int SelectedEpisodeIndex;
};

class StoryPopupController final : public BasePopupController<StoryPopupView, StoryPopupData> {
    void OnPreLoadAssets(ResultCallback onComplete) override;
    void OnViewLoaded() override;
    void OnPostLoadAssets(ResultCallback onComplete) override { ShowEpisode(std::move(onComplete)); }

    const SagaEpisode& Episode() const;
    // The stop that he is at, also one that isn't open yet; or the story's last one.
    int LastEpisodeIndex() const;
    // Of all pieces of the story that he has.
    void FetchParagraphs(ResultCallback onComplete);
    void Go(int stops);
    void ShowEpisode(ResultCallback onReady = {});
    void ShowParagraphs();

    std::map<int, CollectibleDescriptionData> _collectibleDescriptions;
    std::shared_ptr<CollectionTypeController> _set;
    std::shared_ptr<BookController> _book;
};

}  // namespace Engine
