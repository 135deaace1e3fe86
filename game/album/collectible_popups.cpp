#include "game/album/collectible_popups.h"

#include "framework/texts/text_formatter.h"
#include "framework/ui/sound_service.h"
#include "game/album/collectible_card.h"
#include "game/album/global_collection_feature.h"
#include "game/session/server_countdown.h"

namespace Engine {

class GlobalCollectionCollectiblePopupView final : public BasePopupView<GlobalCollectionCollectibleModel> {
public:
    stage::Ref<GlobalCollectionCollectibleView> _collectibleView;
    // Hidden unless the player has doubles that can be sent now.
    stage::Ref<ExtendedButton> _sendBtn;
    // The time until this card can no longer be sent. Hidden unless the card can only be sent during certain hours.
    stage::Ref<TimerText> _sendableFor;
    // Says how to win a trophy that the player doesn't have, or that the card can't be sent now.
    stage::Ref<stage::Object> _description;
    stage::Ref<stage::Text> _descriptionText;
    stage::Ref<ExtendedButton> _playBtn, _disabledPlayBtn;
    // The buttons for finding a missing card in chests.
    stage::Ref<stage::Object> _chests;

    STAGE_DESCRIBE(GlobalCollectionCollectiblePopupView, (BasePopupView<GlobalCollectionCollectibleModel>),
        _collectibleView, _sendBtn, _sendableFor, _description, _descriptionText, _playBtn, _disabledPlayBtn, _chests)
};
REGISTER_SCREEN(GlobalCollectionCollectiblePopupView, GlobalCollectionCollectiblePopupController);

void GlobalCollectionCollectiblePopupController::OnViewLoaded() {
    const auto view = View();
    if (!Data()) return;
    GetSoundService()->LoadAndPlaySound("sfx_Generic_card_flip");
    const auto feature = GetFeature<GlobalCollectionFeature>();
    Keep(feature->OnCollectibleAdded.Subscribe([this](const std::string&) { ShowCard(); }));
    Keep(view->_sendBtn->OnClick.Subscribe([this, feature] { feature->SendGlobalCollectibleToFriend(SharedData()); }));
    ShowCard();
}

// Updates everything, because the hours in which the card can be sent may have begun or ended since the last time.
void GlobalCollectionCollectiblePopupController::ShowCard() {
    View()->_collectibleView->Show(SharedData());
    ShowTrophy();
    ShowButtons();
}

void GlobalCollectionCollectiblePopupController::ShowButtons() {
    const bool isNow = !Data()->IsEvent() && GetFeature<GlobalCollectionFeature>()->IsNowTradable(*Data());
    const bool canSend = Data()->Count > 1 && (Data()->Sendable || isNow);
    View()->_sendBtn->GetObject().SetActive(canSend);
    View()->_chests->SetActive(Data()->Count == 0 && !Data()->IsTrophy);
    // If the popup says how a trophy is won, there is no space for the countdown.
    const bool isTimed = isNow && !View()->_description->IsActive();
    CountDownTo(View()->_sendableFor, isTimed ? Data()->TradableAt->To : 0, WhileAlive([this] { ShowCard(); }));
}

void GlobalCollectionCollectiblePopupController::ShowTrophy() {
    const auto view = View();
    const bool isSought = Data()->IsTrophy && Data()->Count == 0;
    const char* const isKept =
        Data()->Count > 0 ? "You can't send this one now." : "Friends can't send you this one now.";
    view->_descriptionText->SetText(isSought ? Data()->Description : isKept);
    view->_description->SetActive(isSought || view->_collectibleView->IsUnsendable());
    _play = OfferTrophyRoom(isSought ? Data()->GotoRoom : 0, *view->_playBtn, *view->_disabledPlayBtn);
}

class GlobalCollectibleFoundPopupView final : public BasePopupView<GlobalCollectionCollectibleModel> {
public:
    stage::Ref<GlobalCollectionCollectibleView> _collectible;
    stage::Ref<ExtendedButton> _claimButton;

    STAGE_DESCRIBE(
        GlobalCollectibleFoundPopupView, (BasePopupView<GlobalCollectionCollectibleModel>), _collectible, _claimButton)
};
REGISTER_SCREEN(GlobalCollectibleFoundPopupView, GlobalCollectibleFoundPopupController);

void GlobalCollectibleFoundPopupController::OnViewLoaded() {
    if (!Data()) return;
    View()->_collectible->Show(SharedData(), GlobalCollectibleDisplayType::Reward);
    Keep(View()->_claimButton->OnClick.Subscribe([this] { View()->Close(); }));
}

}  // namespace Engine
