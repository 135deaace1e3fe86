/*
 * Lets the player exchange a wildcard for one of the cards that it offers. OnViewLoaded looks up
 * the offered cards in the album and lays them out as a fan. Choose remembers one and shows it
 * alone, ChooseAgain goes back to the fan, and Claim sends the remembered card to
 * GlobalCollectionFeature. If the claim succeeds, the card flies off before the popup closes. A
 * separate button shows the number of wildcards and asks the feature to claim them; it shares no
 * state with the popup except through that feature.
 */
#include "game/album/wildcard_popup.h"

#include "framework/ui/lists/copies.h"
#include "framework/ui/sound_service.h"
#include "framework/ui/widgets/extended_button.h"
#include "framework/ui/widgets/progress_view.h"
#include "game/album/card_fan.h"
#include "game/album/collectible_card.h"
#include "game/album/global_collection_feature.h"
#include "game/guide/tooltip_feature.h"
#include "game/inventory/flights/currency_effects.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/rows/package_view.h"
#include "stage/assets/assets.h"
#include "stage/core/stage.h"
#include "stage/motion/tween.h"

namespace Engine {

// A wildcard that comes out of a chest.
class GlobalCollectionWildcardCardView final : public BaseView<> {
    STAGE_DESCRIBE(GlobalCollectionWildcardCardView, (BaseView<>))
};
STAGE_REGISTER(GlobalCollectionWildcardCardView);

// One of the cards to choose from, with the progress of its set.
class GlobalCollectibleWildcardItemView final : public BaseView<> {
public:
    stage::Ref<GlobalCollectionCollectibleView> _collectibleView;
    stage::Ref<stage::RectTransform> _container;
    stage::Ref<ExtendedButton> _collectButton;
    stage::Ref<stage::Text> _collectionTitle;
    stage::Ref<stage::Object> _completeTheSet;
    stage::Ref<ImageProgressView> _progress;
    stage::Ref<PackageView> _reward;

    void Show(const AlbumCollectiblePtr& collectible) {
        const GlobalCollectionModel& collection = collectible->Collection();
        _collectibleView->Show(collectible, GlobalCollectibleDisplayType::Reward);
        _collectionTitle->SetText(collection.Name);
        // This is the progress without the offered card.
        _progress->SetProgress(static_cast<float>(collection.Count()), static_cast<float>(collection.Total()));
        // True only if this card is the one that is missing. In a set of 9 with 8 collected, a new
        // card completes it, but a card that the player already has doesn't.
        _completeTheSet->SetActive(collectible->Count == 0 && collection.Total() - collection.Count() == 1);
    }

    STAGE_DESCRIBE(GlobalCollectibleWildcardItemView, (BaseView<>), _collectibleView, _container, _collectButton,
        _collectionTitle, _completeTheSet, _progress, _reward)
};
STAGE_REGISTER(GlobalCollectibleWildcardItemView);

class GlobalCollectionWildcardPopupView final : public BasePopupView<const pellavo::ItemActivatedWildcard> {
public:
    // The view that is copied for each choice, and the card that the player has chosen.
    stage::Ref<GlobalCollectibleWildcardItemView> _choice;
    stage::Ref<GlobalCollectionCollectibleView> _selectedCollectible;
    // Choose and ChooseAgain swap these two: the fan, and the chosen card.
    stage::Ref<stage::Object> _choices, _selected;
    stage::Ref<ExtendedButton> _confirmBtn, _cancelBtn;
    // The difference between neighbouring cards: the angle in degrees, and the height in units.
    float _radiusStep = 5, _heightStep = 20;
    // Seconds.
    float _selectedAnimationDuration = 0.35f;

    // Filled by ShowCopies, with one view for each offered card that the album knows.
    std::vector<stage::Ref<GlobalCollectibleWildcardItemView>> Items;

    STAGE_DESCRIBE(GlobalCollectionWildcardPopupView, (BasePopupView<const pellavo::ItemActivatedWildcard>), _choice,
        _selectedCollectible, _choices, _selected, _confirmBtn, _cancelBtn, _radiusStep, _heightStep,
        _selectedAnimationDuration)
};
REGISTER_SCREEN(GlobalCollectionWildcardPopupView, GlobalCollectionWildcardPopupController);

void GlobalCollectionWildcardPopupController::OnViewLoaded() {
    const auto view = View();
    view->_selected->Hide();
    std::vector<AlbumCollectiblePtr> offered;
    // Names that the album doesn't know are skipped, so the fan may have fewer cards than the
    // message: 3 names with one unknown give 2 cards. Without data there are no choices at all.
    if (Data())
        for (const std::string& hri : Data()->globalcollectibles())
            if (auto collectible = GetFeature<GlobalCollectionFeature>()->TryGetCollectible(hri))
                offered.push_back(std::move(collectible));
    ShowCopies(view->_choice, view->Items, offered.size());
    for (std::size_t i = 0; i < offered.size(); ++i) {
        const auto& item = view->Items[i];
        // Uses the number of cards found, not the number in the message, so that a skipped card
        // leaves no gap in the fan.
        const FanPlace place =
            PlaceInFan(static_cast<int>(i), static_cast<int>(offered.size()), view->_radiusStep, view->_heightStep);
        item->Show(offered[i]);
        const GlobalCollectionModel& collection = offered[i]->Collection();
        // A completed set has no prize left to win, so none is filled in.
        if (!collection.IsCompleted) GetService<InventoryBingoService>()->Display(collection.Reward, *item->_reward);
        // Only the card itself is turned, while the whole container moves down. The sign is
        // reversed because Drop counts downwards: a Drop of 20 gives a y of -20.
        item->_collectibleView->GetRect()->SetRotation(place.Angle);
        item->_container->SetAnchoredPosition({0, -place.Drop});
        // The handler keeps its own pointer to the card, because `offered` is gone when this
        // method returns.
        Keep(item->_collectButton->OnClick.Subscribe([this, collectible = offered[i]] { Choose(collectible); }));
    }
    Keep(view->_confirmBtn->WhenPressed([this](const ResultCallback& onAnswer) { Claim(onAnswer); }));
    Keep(view->_cancelBtn->OnClick.Subscribe([this] { ChooseAgain(); }));
    GetFeature<TooltipFeature>()->ShowTooltip({.TooltipId = "gc_wildcard"});
}

void GlobalCollectionWildcardPopupController::OnChildrenDisposed() {
    // Stops the tooltip that OnViewLoaded has started, so that it doesn't stay behind without its
    // popup.
    GetFeature<TooltipFeature>()->ForcefullyStop({"gc_wildcard"});
}

// Remembers the card for Claim, and can run again after ChooseAgain with another card.
void GlobalCollectionWildcardPopupController::Choose(const AlbumCollectiblePtr& collectible) {
    const auto view = View();
    _selected = collectible;
    GetSoundService()->LoadAndPlaySound("sfx_Generic_card_flip");
    view->_choices->Hide();
    view->_selected->Show();
    view->_selectedCollectible->Show(collectible, GlobalCollectibleDisplayType::Reward);
    // Starts at 0.6 each time, because an earlier choice has left the scale at 1. OutBack grows
    // slightly beyond 1 and then settles there.
    view->_selectedCollectible->GetRect()->SetLocalScale({0.6f, 0.6f, 1});
    Tweens().Register(stage::Tween::Scale(view->_selectedCollectible, 1, view->_selectedAnimationDuration)
                          .SetEase(stage::Ease::OutBack));
}

// The remembered card stays in `_selected`, but the next Choose replaces it before it can be
// claimed.
void GlobalCollectionWildcardPopupController::ChooseAgain() {
    View()->_selected->Hide();
    View()->_choices->Show();
}

// Needs a card from Choose and the popup's data, since it uses both without checking for null.
void GlobalCollectionWildcardPopupController::Claim(const ResultCallback& onAnswer) {
    // Blocks the way back while the server answers. The callback reads `_selected` again for the
    // flying picture, which has to be the card that was claimed.
    View()->_cancelBtn->SetInteractable(false);
    const auto claimed = WhileAlive([this, onAnswer](const Result<>& answer) {
        // Passes on the answer in both cases, before the popup may close, because the confirm
        // button has handed over this callback and waits for it.
        onAnswer(answer);
        // If the server refuses, just close the popup: the album still offers the wildcard.
        if (answer.Failed()) return View()->Close();
        View()->_cancelBtn->GetObject().Hide();
        const auto flight = GetFeature<CurrencyAnimationEffectFeature>()->MakeEffect(ItemType::GlobalCollectible);
        // Used both when there is no flight and at the end of one. It is wrapped because the
        // flight ends later, when the popup may already be gone.
        const std::function<void()> close = WhileAlive([this] { View()->Close(); });
        if (!flight) return close();
        // A single particle starts at the chosen card, so the popup has to stay open until
        // OnComplete. The picture's name is built from the card's: "abc" gives "collectibles/abc".
        flight->StartEffect({.ParticleAmount = 1,
            .CurrencyAmount = 1,
            .Origin = View()->_selectedCollectible->GetRect(),
            .CustomSprite = stage::Get<stage::Assets>().FindLoaded<stage::Sprite>("collectibles/" + _selected->Hri),
            .OnComplete = close});
    });
    GetFeature<GlobalCollectionFeature>()->ClaimWildCard(Data()->uid(), _selected->Hri, claimed);
}

// The button for wildcards that the player hasn't used yet.
class GlobalCollectionWildcardButtonView final : public SubView<> {
public:
    stage::Ref<ExtendedButton> _button;
    stage::Ref<stage::Text> _count;
    STAGE_DESCRIBE(GlobalCollectionWildcardButtonView, (SubView<>), _button, _count)
};

// The count is read from the feature on each refresh and not stored here, so the button can't fall
// out of step with it.
class GlobalCollectionWildcardButtonController final : public BaseViewController<GlobalCollectionWildcardButtonView> {
    void OnViewLoaded() override {
        const auto feature = GetFeature<GlobalCollectionFeature>();
        Keep(feature->OnWildcardsChanged.Subscribe([this] { Refresh(); }));
        Keep(View()->_button->OnClick.Subscribe([feature] { feature->ClaimActivatedWildcards(); }));
        // The event only reports later changes, so the first state has to be drawn here.
        Refresh();
    }
    void Refresh() {
        const auto count = GetFeature<GlobalCollectionFeature>()->GetWildcardsCount();
        // With 2 wildcards the button appears and shows "2". With none it is hidden, and comes
        // back at the next change that brings one.
        View()->_button->GetObject().SetActive(count > 0);
        View()->_count->SetText(std::to_string(count));
    }
};
REGISTER_SCREEN(GlobalCollectionWildcardButtonView, GlobalCollectionWildcardButtonController);

}  // namespace Engine
