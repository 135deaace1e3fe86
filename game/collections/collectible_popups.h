// One collectible: when the player has found it, when he wants to know more, and when he gives an ace for it.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/catalogue/collection.h"

namespace Engine {

class AchievedCollectiblePopupView;
class CollectibleInfoPopupView;
class ConsumeAcePopupView;

class AchievedCollectiblePopupController final
    : public BasePopupController<AchievedCollectiblePopupView, const GameContentCollectible> {
    void OnViewLoaded() override;
};

class CollectibleInfoPopupController final
    : public BasePopupController<CollectibleInfoPopupView, const GameContentCollectible> {
    void OnViewLoaded() override;
    void ShowCount();
    void Trade();
};

class ConsumeAcePopupController final : public BasePopupController<ConsumeAcePopupView, const GameContentCollectible> {
    void OnViewLoaded() override;
    void Claim();
};

}  // namespace Engine
