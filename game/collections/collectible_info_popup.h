// One thing of a set, looked at closely: where it turns up, and how to get another one. Arrows lead to its neighbours.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/collections/collection_data.h"

namespace Engine {

class CollectibleInfoPopupView;
class ConsumeAcePopupView;

struct CollectibleInfoData {
    std::shared_ptr<const CollectionData> Collection;
    // In the set.
    int CollectibleIndex = 0;

    const GameContentCollectible& Collectible() const {
        return *Collection->Set()[static_cast<std::size_t>(CollectibleIndex)];
    }
};

class CollectibleInfoPopupController final : public BasePopupController<CollectibleInfoPopupView, CollectibleInfoData> {
    void OnViewLoaded() override;
    void Go(int steps);
    void ShowCollectible();
    void ShowDescription();
    void ShowCount();
    std::int64_t Count() const;
    void OpenCollection();

    // Without one, friends can't be asked for it.
    bool _hasRequestLink = false;
    // Before he looked closer.
    bool _wasCompleted = false;
};

// An ace becomes this thing.
class ConsumeAcePopupController final : public BasePopupController<ConsumeAcePopupView, const GameContentCollectible> {
    void OnViewLoaded() override;
    void Claim(ResultCallback onAnswer);
};

}  // namespace Engine
