/*
 * Fills the popup for a new collectible and handles its claim button. When the view has loaded,
 * the controller shows the collectible, its name and a line about its collection, and decides
 * whether to offer the share toggle. Claiming shares the collectible if the player left that
 * toggle on, then closes the popup.
 */
#include "game/collections/achieved_collectible_popup.h"

#include "framework/ui/sound_service.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/collections/collectible_item_feature.h"
#include "game/collections/collection_feature.h"
#include "game/collections/generic_collectible.h"
#include "game/friends/share_feature.h"
#include "game/guide/tutorial_feature.h"
#include "stage/widgets/toggle.h"

namespace Engine {

class AchievedCollectiblePopupView final : public BasePopupView<const GameContentCollectible> {
public:
    stage::Ref<CollectibleView> _collectible;
    stage::Ref<stage::Text> _collectibleName, _collectionNameTxt;
    stage::Ref<stage::Toggle> _shareTgl;
    stage::Ref<ExtendedButton> _claimBtn;

    STAGE_DESCRIBE(AchievedCollectiblePopupView, (BasePopupView<const GameContentCollectible>), _collectible,
        _collectibleName, _collectionNameTxt, _shareTgl, _claimBtn)
};
REGISTER_SCREEN(AchievedCollectiblePopupView, AchievedCollectiblePopupController);

void AchievedCollectiblePopupController::OnViewLoaded() {
    const auto view = View();
    // Keep ties the subscription to this controller, because the lambda uses `this`.
    Keep(view->_claimBtn->OnClick.Subscribe([this] { Claim(); }));
    GetSoundService()->LoadAndPlaySound("sfx_congratulations_popups");
    Create<GenericCollectibleController>(*Data(), *view->_collectible);
    view->_collectibleName->SetText(Data()->Name);
    view->_collectionNameTxt->SetText(WhereItBelongs());
    const auto* const collection = GetFeature<CollectibleItemFeature>()->TryGetCollectibleCollection(Data()->Id);
    // The collection may be null, so it has to be tested first. The toggle appears only if the
    // collection allows sharing, the tutorial is completed and stories are on offer.
    view->_shareTgl->GetObject().SetActive(collection && collection->FbStoryShareEnabled &&
                                           GetFeature<TutorialFeature>()->IsTutorialCompleted() &&
                                           GetFeature<ShareFeature>()->OffersStories());
}

// Prefers the collection's story for this tier. Otherwise it names the collection, and adds the
// set only if there is more than one: a collection "Rome" with several sets gives "A new souvenir
// from Rome, set 2", and with one set "A new souvenir from Rome". Without a collection the line is
// empty.
std::string AchievedCollectiblePopupController::WhereItBelongs() const {
    const auto* const collection = GetFeature<CollectibleItemFeature>()->TryGetCollectibleCollection(Data()->Id);
    if (!collection) return {};
    const std::string tier = std::to_string(Data()->RollingGroupId);
    if (const auto story = GetFeature<CollectionFeature>()->StoryOf(*collection, tier))
        return "A new part of " + *story;
    return "A new souvenir from " + collection->Name + (collection->Collectibles.Size() > 1 ? ", set " + tier : "");
}

void AchievedCollectiblePopupController::Claim() {
    // A hidden toggle can still be on, so check that the player could see it before sharing.
    if (View()->_shareTgl->GetObject().IsActiveInHierarchy() && View()->_shareTgl->IsOn())
        GetFeature<ShareFeature>()->ShareFacebook("collectible", "share", std::to_string(Data()->Id));
    GetSoundService()->LoadAndPlaySound("sfx_Claim_click");
    View()->Close();
}

}  // namespace Engine
