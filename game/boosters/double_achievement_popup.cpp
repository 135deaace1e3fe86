/*
 * Shows a card for each active double achievement whose collection has a room. OnViewLoaded
 * connects the buttons, lets AddCards fill `_cards` in order of expiry, and then moves the strip
 * to the requested card. The countdown of each card calls RemoveEndedCards, which drops what has
 * ended and closes the popup when nothing remains. The strip's ElementsCount has to follow the
 * size of `_cards`, because the arrows compare the strip's index with that size.
 */
#include "game/boosters/double_achievement_popup.h"

#include "framework/ui/into_image.h"
#include "framework/ui/lists/copies.h"
#include "framework/ui/widgets/extended_button.h"
#include "framework/ui/widgets/timer_text.h"
#include "game/boosters/double_achievement_feature.h"
#include "game/catalogue/collection.h"
#include "game/catalogue/room.h"
#include "game/chests/scroll_rect_snap.h"
#include "game/collectibles/collectible_item_feature.h"
#include "game/collections/collection_feature.h"
#include "game/round/room_feature.h"
#include "stage/screen/image.h"

namespace Engine {

class DoubleAchievementView final : public BaseView<> {
public:
    stage::Ref<stage::Image> icon;
    stage::Ref<stage::Text> title, completeTierTxt;
    stage::Ref<TimerText> timer;
    stage::Ref<ExtendedButton> button;

    STAGE_DESCRIBE(DoubleAchievementView, (BaseView<>), icon, title, completeTierTxt, timer, button)
};
STAGE_REGISTER(DoubleAchievementView);

class DoubleAchievementPopup final : public BasePopupView<> {
public:
    // What the others are copied from.
    stage::Ref<DoubleAchievementView> doubleAchievementTemplate;
    stage::Ref<ScrollRectSnap> _cards;
    stage::Ref<stage::Button> _arrowLeftBtn, _arrowRightBtn, _closeButton;

    STAGE_DESCRIBE(DoubleAchievementPopup, (BasePopupView<>), doubleAchievementTemplate, _cards, _arrowLeftBtn,
                   _arrowRightBtn, _closeButton)
};
REGISTER_SCREEN(DoubleAchievementPopup, DoubleAchievementPopupController);

void DoubleAchievementPopupController::OnViewLoaded() {
    const auto view = View();
    view->doubleAchievementTemplate->GetObject().Hide();
    Keep(view->_closeButton->OnClick.Subscribe([this] { View()->Close(); }));
    Keep(view->_arrowLeftBtn->OnClick.Subscribe([this] { View()->_cards->SlideLeft(); }));
    Keep(view->_arrowRightBtn->OnClick.Subscribe([this] { View()->_cards->SlideRight(); }));
    Keep(view->_cards->OnSnapped.Subscribe([this](int) { ShowArrows(); }));
    AddCards();
    // The boosters may have ended since the popup was requested, or none may have a room. The
    // index below also needs at least one card.
    if (_cards.empty()) return View()->Close();
    const auto wanted =
        std::ranges::find(_cards, _achievementId, [](const Card& card) { return card.Booster->Variant; });
    view->_cards->ElementsCount = static_cast<int>(_cards.size());
    // If the requested achievement has no card, `wanted` is the end of the list and the last card
    // is shown: with 3 cards, the distance 3 is cut to index 2.
    view->_cards->JumpTo(static_cast<int>(
        std::min<std::ptrdiff_t>(wanted - _cards.begin(), static_cast<std::ptrdiff_t>(_cards.size()) - 1)));
}

void DoubleAchievementPopupController::AddCards() {
    const auto collections = GetFeature<CollectionFeature>();
    for (const auto& booster :
         GetFeature<DoubleAchievementFeature>()->TBDoubleAchievement().GetAllActiveSortedByExpiration()) {
        const auto* const collection = collections->TryGetCollection(booster->Variant);
        // Nobody can go there.
        if (!collection || !collection->Room) continue;
        const auto card = ShowCopy(*View()->doubleAchievementTemplate);
        GetFeature<CollectibleItemFeature>()->LoadCollectionIcon(*collection, IntoImage(card->icon));
        card->title->SetText(collection->Room->Name);
        card->completeTierTxt->SetText("Complete set " +
                                       std::to_string(collections->GetCollectionTier(booster->Variant)) + " of " +
                                       collection->Name + ": its reward counts twice.");
        Keep(card->button->OnClick.Subscribe([this, room = collection->Room] {
            View()->Close();
            GetFeature<RoomFeature>()->ForceJoinRoom(room->Id);
        }));
        // The countdown is held by pointer, so it keeps its address when the vector grows or
        // closes a gap.
        _cards.push_back({booster, collection->Room, card, std::make_unique<BoosterCountdown>()});
        _cards.back().Time->Show(booster, card->timer, WhileAlive([this] { RemoveEndedCards(); }));
    }
}

// One countdown is enough to sweep the whole list, so cards that end together leave together.
void DoubleAchievementPopupController::RemoveEndedCards() {
    std::erase_if(_cards, [](const Card& card) {
        // This is also false when the charges are used up, even if there is time left.
        if (card.Booster->IsActive()) return false;
        if (card.View) card.View->GetObject().Destroy();
        return true;
    });
    if (_cards.empty()) return View()->Close();
    View()->_cards->ElementsCount = static_cast<int>(_cards.size());
    // Keeps the index within the shorter list: at index 2 of 3 cards, losing one leads to index 1.
    View()->_cards->JumpTo(std::min(View()->_cards->GetCurrentIndex(), static_cast<int>(_cards.size()) - 1));
}

// The first card has no left arrow and the last has no right one, so a single card has neither.
void DoubleAchievementPopupController::ShowArrows() {
    const int index = View()->_cards->GetCurrentIndex();
    View()->_arrowLeftBtn->GetObject().SetActive(index > 0);
    View()->_arrowRightBtn->GetObject().SetActive(index + 1 < static_cast<int>(_cards.size()));
}

}  // namespace Engine
