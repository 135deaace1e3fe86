/*
 * Shows one collectible of a set in a popup, lets the player step through the set, and offers the
 * ways to get or give away copies. ShowCollectible() redraws everything after the index has
 * changed, while ShowCount() redraws what depends on counts, aces, the request link and completed
 * sets, so a changed count doesn't need a full redraw. ShowDescription() gets its text through a
 * callback and then calls ShowCount() again, because the answer also decides whether the request
 * button may appear. Both ace buttons open a second popup, which asks for confirmation and sends
 * the claim.
 */
#include "game/collections/collectible_info_popup.h"

#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/sound_service.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/catalogue/collection.h"
#include "game/collections/collection_feature.h"
#include "game/collections/collection_type_view.h"
#include "game/friends/share_feature.h"
#include "game/inventory/currency_features.h"
#include "game/inventory/inventory_bingo_service.h"
#include "stage/screen/text.h"
#include "stage/system/text.h"

namespace Engine {

// Holds the widgets and no logic: the controller below sets the texts and decides which widgets
// are visible.
class CollectibleInfoPopupView final : public BasePopupView<CollectibleInfoData> {
public:
    stage::Ref<CollectibleCellView> _thing;
    stage::Ref<stage::Text> _titleText, _tierTxt, _descriptionTxt, _count;
    // Visible only if the collectible's ObtainableInMuseum is exactly 1.
    stage::Ref<stage::Object> _museumGo;
    // Shown instead of the description until the player has the collectible, because the description may give away a
    // part of a story.
    stage::Ref<stage::Object> _defaultTextGo;
    stage::Ref<ExtendedButton> _leftArrow, _rightArrow;
    stage::Ref<ExtendedButton> _requestBtn, _sendBtn, _tradeUpButton;
    // An ace is an item that players can exchange for a collectible. `_aceButton` offers this if the player doesn't
    // have this collectible, `_wastedAceButton` if they do. `_wastedAceButton` isn't green, because another copy would
    // waste an ace.
    stage::Ref<ExtendedButton> _aceButton, _wastedAceButton;

    STAGE_DESCRIBE(CollectibleInfoPopupView, (BasePopupView<CollectibleInfoData>), _thing, _titleText, _tierTxt,
        _descriptionTxt, _count, _museumGo, _defaultTextGo, _leftArrow, _rightArrow, _requestBtn, _sendBtn,
        _tradeUpButton, _aceButton, _wastedAceButton)
};
REGISTER_SCREEN(CollectibleInfoPopupView, CollectibleInfoPopupController);

class ConsumeAcePopupView final : public BasePopupView<const GameContentCollectible> {
public:
    stage::Ref<CollectibleView> _collectible;
    stage::Ref<stage::Text> _question, _aces;
    stage::Ref<ExtendedButton> _consumeBtn, _cancelBtn;

    STAGE_DESCRIBE(ConsumeAcePopupView, (BasePopupView<const GameContentCollectible>), _collectible, _question, _aces,
        _consumeBtn, _cancelBtn)
};
REGISTER_SCREEN(ConsumeAcePopupView, ConsumeAcePopupController);

// Subscribes to the buttons and events, then draws for the first time. Without data or a
// collection it returns at once: nothing is subscribed, so the other methods, which dereference
// both unchecked, aren't reached.
void CollectibleInfoPopupController::OnViewLoaded() {
    const auto view = View();
    if (!Data() || !Data()->Collection) return;
    Keep(view->_leftArrow->OnClick.Subscribe([this] { Go(-1); }));
    Keep(view->_rightArrow->OnClick.Subscribe([this] { Go(1); }));
    // The player can send all copies except the last one.
    Keep(view->_sendBtn->OnClick.Subscribe([this] {
        // Count() is read at the moment of the click, so the limit follows gains and losses while
        // the popup is open: with 3 copies it is 2. ShowCount() hides this button below 2 copies,
        // which keeps the limit at 1 or more.
        GetFeature<CollectibleItemFeature>()->SendCollectibleToFriend(Data()->Collectible().Id, Count() - 1, {});
    }));
    Keep(view->_tradeUpButton->OnClick.Subscribe([this] { OpenCollection(); }));
    Keep(GetFeature<CollectionFeature>()->OnCollectionFromSagaTradeUpBtnClosed.Subscribe([this] { View()->Close(); }));
    Keep(view->_requestBtn->OnClick.Subscribe([this] {
        GetFeature<ShareFeature>()->ShareFacebook("collectible", "share", std::to_string(Data()->Collectible().Id));
    }));
    for (const auto& button : {view->_aceButton, view->_wastedAceButton})
        Keep(button->OnClick.Subscribe([this] {
            GetPopupService()->Show(GetControllerFactory()->Create<ConsumeAcePopupController>(Data()->Collectible()),
                PopupDisplayMode::OnTopShowPrevious);
        }));
    // Raised for any collectible, not just the one shown. Another piece can change whether an ace
    // may be used, so the count part is redrawn for each id. The description is fetched again only
    // for this collectible, since Deposit() forgets it when the first copy arrives.
    Keep(GetFeature<CollectibleItemFeature>()->OnCollectibleAdded.Subscribe([this](int id) {
        ShowCount();
        if (id == Data()->Collectible().Id) ShowDescription();
    }));
    Keep(GetService<InventoryBingoService>()->Subscribe(ItemType::Ace, [this](const auto&) { ShowCount(); }));
    const auto collections = GetFeature<CollectionFeature>();
    // Must be read before ShowCollectible(), because ShowCount() compares it with the current
    // value. If it were still false then, a set that was already complete on opening would count
    // as newly completed, and the trade button would be hidden.
    _wasCompleted = collections->IsCollectionCompleteStored(Data()->Collection->Collection->Id);
    Keep(collections->OnSetCompleted.Subscribe([this](const CompletedSet&) { ShowCount(); }));
    ShowCollectible();
}

// Steps that would leave the set are ignored, so CollectibleIndex stays a valid place for
// Collectible(): in a set of 5, a step of 1 from index 4 gives 5 and changes nothing. std::ssize()
// is signed, so comparing it with an int involves no conversion to unsigned.
void CollectibleInfoPopupController::Go(int steps) {
    const int place = Data()->CollectibleIndex + steps;
    if (place < 0 || place >= std::ssize(Data()->Collection->Set())) return;
    Data()->CollectibleIndex = place;
    ShowCollectible();
}

void CollectibleInfoPopupController::ShowCollectible() {
    const auto view = View();
    const CollectionData& collection = *Data()->Collection;
    const GameContentCollectible& collectible = Data()->Collectible();
    Create<GenericCollectibleController>(collectible, *view->_thing->_collectible);
    // The index starts at 0, but the cell is given the place counted from 1.
    view->_thing->Show(collectible, Data()->CollectibleIndex + 1);
    view->_titleText->SetText(collectible.Name);
    view->_museumGo->SetActive(collectible.ObtainableInMuseum == 1);
    view->_leftArrow->GetObject().SetActive(Data()->CollectibleIndex > 0);
    view->_rightArrow->GetObject().SetActive(Data()->CollectibleIndex + 1 < std::ssize(collection.Set()));
    // A collection with a single set has nothing to tell apart, so its tier isn't named, and
    // neither is that of a saga. Otherwise tier 2 reads "Set 2".
    const bool isOnlySet = collection.Collection->Collectibles.Size() < 2;
    view->_tierTxt->SetText(isOnlySet || collection.IsSaga() ? "" : "Set " + std::to_string(collection.Tier));
    // This comes before ShowCount(), because it clears _hasRequestLink. Otherwise the request
    // button could appear for this collectible because of the previous one's link.
    ShowDescription();
    ShowCount();
}

// Asks for the whole set and not just the collectible shown. The feature keeps the answers, so
// stepping to a neighbour can do without another request. The text is emptied first, so that the
// previous description doesn't stay visible during the wait.
void CollectibleInfoPopupController::ShowDescription() {
    View()->_descriptionTxt->SetText("");
    _hasRequestLink = false;
    std::vector<int> ids;
    for (const GameContentCollectible* collectible : Data()->Collection->Set()) ids.push_back(collectible->Id);
    GetFeature<CollectibleItemFeature>()->GetCollectibleDescriptions(
        ids, WhileAlive([this](const Result<std::map<int, CollectibleDescriptionData>>& descriptions) {
            // The player may have moved on before the answer arrives, so the collectible is looked
            // up now and not captured. at() finds it, because the whole set was asked for and
            // GetCollectibleDescriptions() fills in an entry, if need be an empty one, for each
            // id.
            const CollectibleDescriptionData& told = descriptions.Data().at(Data()->Collectible().Id);
            View()->_descriptionTxt->SetText(stage::ToUpper(told.Description));
            _hasRequestLink = !told.FbRequestUrl.empty();
            ShowCount();
        }));
}

// For the player's own collection the count comes from the feature, where Deposit() updates it.
// For another player's it comes from the counts stored in the collection data.
std::int64_t CollectibleInfoPopupController::Count() const {
    const CollectionData& collection = *Data()->Collection;
    const auto& owned = collection.IsMyCollection ? GetFeature<CollectibleItemFeature>()->UserCollectibles()
                                                  : collection.UserCollectibles;
    return owned[Data()->Collectible().Id];
}

void CollectibleInfoPopupController::ShowCount() {
    const auto view = View();
    const CollectionData& data = *Data()->Collection;
    const GameContentCollection& collection = *data.Collection;
    const GameContentCollectible& collectible = Data()->Collectible();
    const std::int64_t count = Count();
    view->_thing->SetCount(count);
    // Counts are never below 0, so exactly one of these two is visible.
    view->_descriptionTxt->GetObject().SetActive(count > 0);
    view->_defaultTextGo->SetActive(count == 0);
    const std::string have = data.IsMyCollection ? "You have " : "This player has ";
    view->_count->SetText(count == 0   ? have + "none yet."
                          : count == 1 ? have + "one."
                                       : have + std::to_string(count) + ".");

    const auto aces = GetFeature<AceFeature>();
    // Sending and asking both need the player's own collection and a collectible that isn't
    // exclusive. The two buttons exclude each other: sending takes at least 2 copies, asking takes
    // none, and with exactly 1 neither is offered.
    const bool maySend = data.IsMyCollection && !collectible.IsExclusive;
    view->_sendBtn->GetObject().SetActive(maySend && collection.SendToFriendEnabled && count > 1);
    view->_requestBtn->GetObject().SetActive(maySend && count == 0 && _hasRequestLink &&
                                             collection.FbStoryRequestEnabled && collection.FbStoryShareEnabled &&
                                             GetFeature<ShareFeature>()->IsFacebookShareEnabled());
    // Hide the trade button when an ace has just completed the set: there is nothing left to trade for.
    const bool isNewlyWhole =
        !_wasCompleted && GetFeature<CollectionFeature>()->IsCollectionCompleteStored(collection.Id);
    view->_tradeUpButton->GetObject().SetActive(data.MayTrade() && data.LeadsToCollection && !isNewlyWhole);
    const bool hasAces = aces->IsFeatureEnabled();
    // If aces are enabled, the count alone picks the button. Whether it can be pressed is decided
    // below: in another player's collection it stays visible but can't be pressed.
    view->_aceButton->GetObject().SetActive(hasAces && count == 0);
    view->_wastedAceButton->GetObject().SetActive(hasAces && count > 0);
    const bool canUse = data.IsMyCollection && aces->Amount() > 0 &&
                        CanUseAce(collection, GetFeature<CollectibleItemFeature>()->UserCollectibles(), collectible);
    for (const auto& button : {view->_aceButton, view->_wastedAceButton}) button->SetInteractable(canUse);
}

void CollectibleInfoPopupController::OpenCollection() {
    const CollectionData& data = *Data()->Collection;
    GetFeature<CollectionFeature>()->ShowCollectionPopup(data.Collection->Id, {}, data.Tier, true);
}

void ConsumeAcePopupController::OnViewLoaded() {
    // Read once, so the text keeps this number for as long as the popup is open.
    const std::int64_t aces = GetFeature<AceFeature>()->Amount();
    Keep(View()->_consumeBtn->WhenPressed([this](ResultCallback onAnswer) { Claim(std::move(onAnswer)); }));
    Keep(View()->_cancelBtn->OnClick.Subscribe([this] { View()->Close(); }));
    Create<GenericCollectibleController>(*Data(), *View()->_collectible);
    View()->_question->SetText("An ace can be any souvenir. Use it for <b>" + Data()->Name + "</b>?");
    View()->_aces->SetText(aces == 1 ? "You have one ace." : "You have " + std::to_string(aces) + " aces.");
}

void ConsumeAcePopupController::Claim(ResultCallback onAnswer) {
    // Read before the request. Once the claim is answered, the new copy may already be counted,
    // and a first copy would then get the sound for an extra one.
    const bool isNew = GetFeature<CollectibleItemFeature>()->UserCollectibles()[Data()->Id] == 0;
    GetFeature<AceFeature>()->ClaimAceRequest(
        Data()->Id, WhileAlive([this, isNew, onAnswer = std::move(onAnswer)](const Result<>& claimed) {
            // The button gets its answer before Close(), while its view is still open. A failed
            // claim closes the popup as well, but plays no sound.
            onAnswer(claimed);
            if (claimed.Success())
                GetSoundService()->LoadAndPlaySound(isNew ? "sfx_Collectible_gain_new" : "sfx_Collectible_gain_extra");
            View()->Close();
        }));
}

}  // namespace Engine
