/*
 * Fills three popups about one collectible: the news that it was found, its details, and the
 * question whether to give an ace for it. The views only hold widgets and are defined here, so
 * code that includes just the header can't touch their fields. Each controller does its setup in
 * OnViewLoaded and hands the nested CollectibleView to a GenericCollectibleController. The details
 * popup opens the ace popup on top of itself. Trades and claims follow one pattern: lock the
 * button, send the request through a feature, then react to the result in a callback.
 */
#include "game/collections/collectible_popups.h"

#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "framework/ui/sound_service.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/collections/collectible_item_feature.h"
#include "game/collections/collection_feature.h"
#include "game/collections/generic_collectible.h"
#include "game/inventory/currency_features.h"
#include "stage/screen/text.h"

namespace Engine {

using CollectiblePopupView = BasePopupView<const GameContentCollectible>;

class AchievedCollectiblePopupView final : public CollectiblePopupView {
public:
    stage::Ref<CollectibleView> _collectible;
    stage::Ref<stage::Text> _name, _collection;
    stage::Ref<ExtendedButton> _goOnButton;

    STAGE_DESCRIBE(AchievedCollectiblePopupView, (CollectiblePopupView), _collectible, _name, _collection, _goOnButton)
};
REGISTER_SCREEN(AchievedCollectiblePopupView, AchievedCollectiblePopupController);

class CollectibleInfoPopupView final : public CollectiblePopupView {
public:
    stage::Ref<CollectibleView> _collectible;
    stage::Ref<stage::Text> _title, _description, _count;
    stage::Ref<ExtendedButton> _tradeButton, _aceButton;

    STAGE_DESCRIBE(CollectibleInfoPopupView, (CollectiblePopupView), _collectible, _title, _description, _count,
                   _tradeButton, _aceButton)
};
REGISTER_SCREEN(CollectibleInfoPopupView, CollectibleInfoPopupController);

class ConsumeAcePopupView final : public CollectiblePopupView {
public:
    stage::Ref<CollectibleView> _collectible;
    stage::Ref<stage::Text> _question, _aces;
    stage::Ref<ExtendedButton> _useButton;

    STAGE_DESCRIBE(ConsumeAcePopupView, (CollectiblePopupView), _collectible, _question, _aces, _useButton)
};
REGISTER_SCREEN(ConsumeAcePopupView, ConsumeAcePopupController);

void AchievedCollectiblePopupController::OnViewLoaded() {
    Keep(View()->_goOnButton->OnClick.Subscribe([this] { View()->Close(); }));
    GetSoundService()->LoadAndPlaySound("sfx_congratulations_popups");
    Create<GenericCollectibleController>(*Data(), *View()->_collectible);
    View()->_name->SetText(Data()->Name);
    // The collection can be null, and then this text stays as the view was loaded with it.
    if (const auto* const collection = GetFeature<CollectibleItemFeature>()->TryGetCollectibleCollection(Data()->Id))
        View()->_collection->SetText("A new piece of " + collection->Name);
}

void CollectibleInfoPopupController::OnViewLoaded() {
    const auto collectibles = GetFeature<CollectibleItemFeature>();
    Keep(View()->_tradeButton->OnClick.Subscribe([this] { Trade(); }));
    // The details popup stays alive below the ace popup, so its subscription to OnCollectibleAdded
    // goes on working meanwhile.
    Keep(View()->_aceButton->OnClick.Subscribe([this] {
        GetPopupService()->Show(GetControllerFactory()->Create<ConsumeAcePopupController>(*Data()),
                                PopupDisplayMode::OnTopShowPrevious);
    }));
    // The id is ignored, so ShowCount runs for other collectibles too. It can be repeated freely,
    // because it works out everything anew from the current totals.
    Keep(collectibles->OnCollectibleAdded.Subscribe([this](int) { ShowCount(); }));
    Create<GenericCollectibleController>(*Data(), *View()->_collectible);
    View()->_title->SetText(Data()->Name);
    // The description arrives through a callback. Until then the field is blank instead of showing
    // the text from the layout.
    View()->_description->SetText("");
    collectibles->GetCollectibleDescriptions(
        {Data()->Id}, WhileAlive([this](const Result<std::map<int, CollectibleDescriptionData>>& descriptions) {
            View()->_description->SetText(descriptions.Data().at(Data()->Id).Description);
        }));
    ShowCount();
}

// Sets the text and both buttons together, because the number of copies can change all three.
void CollectibleInfoPopupController::ShowCount() {
    const std::int64_t count = GetFeature<CollectibleItemFeature>()->UserCollectibles()[Data()->Id];
    View()->_count->SetText(count == 0   ? "You have none yet."
                            : count == 1 ? "You have one."
                                         : "You have " + std::to_string(count) + ".");
    View()->_tradeButton->GetObject().SetActive(GetFeature<CollectionFeature>()->CanTradeUp(*Data()));
    // With 0 copies the button is shown if aces are enabled. From the first copy on it is hidden.
    View()->_aceButton->GetObject().SetActive(count == 0 && GetFeature<AceFeature>()->IsFeatureEnabled());
}

void CollectibleInfoPopupController::Trade() {
    // Locked until the answer comes, so that a second tap can't send another trade meanwhile.
    View()->_tradeButton->SetInteractable(false);
    GetFeature<CollectibleItemFeature>()->TradeUpCollectible(
        Data()->Id, WhileAlive([this](const Result<TradeUpResponseData>& traded) {
            // Unlocked before the result is checked, so that a failed trade can be tried again.
            // The count isn't touched here: ShowCount does that when OnCollectibleAdded fires.
            View()->_tradeButton->SetInteractable(true);
            if (traded.Success()) GetSoundService()->LoadAndPlaySound("sfx_Generic_card_flip");
            else GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
        }));
}

void ConsumeAcePopupController::OnViewLoaded() {
    // Read once. The amount isn't followed while the popup is open, and a finished claim closes it
    // anyway.
    const std::int64_t aces = GetFeature<AceFeature>()->Amount();
    Keep(View()->_useButton->OnClick.Subscribe([this] { Claim(); }));
    Create<GenericCollectibleController>(*Data(), *View()->_collectible);
    View()->_question->SetText("An ace stands for any piece that you are missing. Shall it be the " + Data()->Name +
                               "?");
    View()->_aces->SetText(aces == 0   ? "You have none. Good chests hold them."
                           : aces == 1 ? "You have one ace."
                                       : "You have " + std::to_string(aces) + " aces.");
    View()->_useButton->SetInteractable(aces > 0);
}

void ConsumeAcePopupController::Claim() {
    View()->_useButton->SetInteractable(false);
    GetFeature<AceFeature>()->ClaimAceRequest(Data()->Id, WhileAlive([this](const Result<>& claimed) {
                                                  if (claimed.Success())
                                                      GetSoundService()->LoadAndPlaySound("sfx_congratulations_popups");
                                                  else GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
                                                  // Closes after a failure as well, which is why the
                                                  // button locked above is not unlocked again.
                                                  View()->Close();
                                              }));
}

}  // namespace Engine
