/*
 * Runs the album page for one collection: its cards, its progress and its prize. `Show` fills the
 * page and can be called again for another collection, reusing the card views. Buttons for going
 * back and turning only raise events, so the owner decides what is shown next. When a card is
 * added, `Refresh` updates just the stamp and the progress text, since the card views listen for
 * themselves.
 */
#include "game/album/collection_page.h"

#include "framework/ui/lists/copies.h"
#include "framework/ui/popups/popup_service.h"
#include "game/album/global_collection_feature.h"
#include "game/album/prize_car.h"
#include "game/catalogue/car.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/game_content_model.h"
#include "game/garage/car_popups.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"

namespace Engine {

REGISTER_SCREEN(GlobalCollectionCollectionView, GlobalCollectionCollectionController);

void GlobalCollectionCollectionController::OnViewLoaded() {
    const auto view = View();
    Keep(view->_backButton->OnClick.Subscribe([this] { OnBack.Raise(); }));
    Keep(view->_leftButton->OnClick.Subscribe([this] { Turn(_shown->Previous()); }));
    Keep(view->_rightButton->OnClick.Subscribe([this] { Turn(_shown->Next()); }));
    // The car is looked up at the time of the press, so the button suits whichever collection is
    // shown. Only the first car of the prize is previewed, and nothing opens if the catalogue
    // doesn't know it.
    Keep(view->_carAvatarInfoButton->OnClick.Subscribe([this] {
        const auto cars = EntriesOf<pellavo::Item>(_shown->Reward, ItemType::CarAvatar);
        const auto& known = GetFeature<GameContentFeature>()->GetGameContentModel().CarAvatars;
        const auto* const car = cars.empty() ? nullptr : known.Find(cars.front().id());
        if (!car) return;
        GetControllerFactory()->Create<CarPreviewPopupController>()->Init(*car);
    }));
    const auto feature = GetFeature<GlobalCollectionFeature>();
    Keep(feature->OnCollectibleAdded.Subscribe([this](const std::string&) { Refresh(); }));
    // Draws the whole page again, because a restarted album affects more than the progress text.
    Keep(feature->OnReplayAlbumPurchased.Subscribe([this](const GlobalCollectionAlbumModel&) {
        if (_shown) Show(_shown);
    }));
}

void GlobalCollectionCollectionController::Turn(GlobalCollectionModel& next) {
    // The new pointer shares ownership with `_shown` but points to the neighbour, so it keeps the
    // same album alive.
    OnTurn.Raise(AlbumCollectionPtr(_shown, &next));
}

void GlobalCollectionCollectionController::Show(const AlbumCollectionPtr& collection) {
    const auto view = View();
    _shown = collection;
    view->_icon->Show(collection);
    view->_albumNameText->SetText(collection->Album().Name);
    const bool hasNeighbours = collection->Album().Collections.size() > 1;
    view->_leftButton->GetObject().SetActive(hasNeighbours);
    view->_rightButton->GetObject().SetActive(hasNeighbours);

    // Remember how many copies exist already, because those have their press handlers. Going from
    // 9 cards to 12 subscribes only the copies 9, 10 and 11.
    const std::size_t had = view->Collectibles.size();
    ShowCopies(view->_collectible, view->Collectibles, collection->Collectibles.size());
    for (std::size_t i = 0; i < view->Collectibles.size(); ++i) {
        const auto& card = view->Collectibles[i];
        card->Show(AlbumCollectiblePtr(collection, &collection->Collectibles[i]));
        // The handler asks the view for its card when pressed. One subscription therefore stays
        // right after the view is given a card of another collection.
        if (i >= had)
            Keep(card->Button()->OnClick.Subscribe(
                [this, card] { GetFeature<GlobalCollectionFeature>()->ShowCollectiblePopup(card->Collectible()); }));
    }
    ShowReward();
    // Mark the cards as seen. On this page they still say "New", but the stamps no longer count them as new.
    GetFeature<GlobalCollectionFeature>()->UpdateCollectionViewed(*collection);
    Refresh();
}

void GlobalCollectionCollectionController::Refresh() {
    // A card may be added before the first `Show`.
    if (!_shown) return;
    View()->_icon->Refresh();
    const int total = _shown->Total(), missing = total - _shown->Count();
    // Include the word "cards": the stamp above may end with a countdown, and a number alone would look like a time.
    const std::string cards = std::to_string(missing) + (missing == 1 ? " card to go" : " cards to go");
    // With 9 cards in all, 8 found gives "1 card to go" and 9 found gives "Complete!". An empty
    // collection shows no text, or it would count as complete.
    View()->_toGo->SetText(total == 0 ? "" : missing == 0 ? "Complete!" : cards);
}

void GlobalCollectionCollectionController::ShowReward() {
    const auto view = View();
    // `Show` can run many times, so dispose of the previous car before a new one is made. `_car`
    // is already null when `Dispose` runs.
    if (_car) std::exchange(_car, nullptr)->Dispose();
    // Work on a copy, so that taking out the car leaves the collection's own reward unchanged for
    // the next visit and for the info button.
    pellavo::Items reward = _shown->Reward;
    const auto cosmetics = ExtractCar(reward, *GetFeature<GarageFeature>());
    view->_carAvatarContainer->GetObject().SetActive(cosmetics.has_value());
    view->_carAvatarInfoButton->GetObject().SetActive(cosmetics.has_value());
    if (cosmetics) {
        _car = Create<CarAvatarController>();
        _car->Init(cosmetics, view->_carAvatarContainer);
    }
    GetService<InventoryBingoService>()->Display(reward, *view->_reward);
}

}  // namespace Engine
