// The popup for one collectible of a set: where to find it, and how to get another copy. Arrows switch to the previous
// and the next collectible.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/collections/collection_data.h"

namespace Engine {

class CollectibleInfoPopupView;
class ConsumeAcePopupView;

struct CollectibleInfoData {
    std::shared_ptr<const CollectionData> Collection;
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

    // Whether the server has sent a link with which the player can ask friends for the collectible.
    bool _hasRequestLink = false;
    // Whether a set of this collection was already waiting to be celebrated when the popup opened.
    bool _wasCompleted = false;
};

// Asks the player to confirm that they want to exchange an ace for this collectible.
class ConsumeAcePopupController final : public BasePopupController<ConsumeAcePopupView, const GameContentCollectible> {
    void OnViewLoaded() override;
    void Claim(ResultCallback onAnswer);
};

}  // namespace Engine
