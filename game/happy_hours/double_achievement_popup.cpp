/*
 * Builds a card for each active double achievement that leads to a room or a saga, and lets the
 * player move between the cards with arrows or swipes. OnViewLoaded connects the buttons, adds the
 * cards and only then spreads them, because the choice of the front card needs the filled list.
 * The controller owns the list and the selected index, while the transition component moves the
 * rectangles it was given, so after any removal it has to get the new list through SpreadCards.
 * When a countdown ends, the ended cards are removed, and the popup closes if none is left.
 */
#include "game/happy_hours/double_achievement_popup.h"

#include "framework/ui/into_image.h"
#include "framework/ui/lists/copies.h"
#include "framework/ui/widgets/extended_button.h"
#include "framework/ui/widgets/timer_text.h"
#include "game/catalogue/collection.h"
#include "game/catalogue/room.h"
#include "game/collections/collectible_item_feature.h"
#include "game/collections/collection_feature.h"
#include "game/happy_hours/double_achievement_feature.h"
#include "game/happy_hours/double_achievement_transition.h"
#include "game/round/room_config.h"
#include "game/round/room_feature.h"
#include "game/sagas/saga.h"
#include "game/sagas/saga_feature.h"
#include "stage/screen/image.h"
#include "stage/widgets/idle_animations.h"
#include "stage/widgets/pointer.h"

namespace Engine {

class DoubleAchievementView final : public BaseView<> {
public:
    // `titlePicture` shows the name of the room as an image. If there is no such image, `title` shows the name as text.
    stage::Ref<stage::Image> icon, titlePicture;
    stage::Ref<stage::Text> title, completeTierTxt;
    stage::Ref<TimerText> timer;
    stage::Ref<ExtendedButton> button;

    STAGE_DESCRIBE(DoubleAchievementView, (BaseView<>), icon, titlePicture, title, completeTierTxt, timer, button)
};
STAGE_REGISTER(DoubleAchievementView);

class DoubleAchievementPopup final : public BasePopupView<>, public stage::DragHandler {
public:
    // Raised when the player swipes: with 1 to show the next card, or with -1 for the previous one. The cards are lined
    // up from right to left.
    stage::Event<int> OnScroll;

    // The card from which the others are copied.
    stage::Ref<DoubleAchievementView> doubleAchievementTemplate;
    // Moves the cards and decides whether a scroll is possible. The controller changes its own
    // index only if this agrees.
    stage::Ref<DoubleAchievementTransition> transition;
    stage::Ref<stage::Button> _arrowLeftBtn, _arrowRightBtn, _closeButton;
    // The images on the arrow buttons, which keep moving outwards and back.
    std::vector<stage::Ref<stage::RectTransform>> _arrows;
    // How far an arrow image moves, and the seconds for one way. Out and back takes twice as long,
    // so 2 seconds with the default of 1.
    float _arrowAnimOffsetX = 30, _arrowAnimLen = 1;

private:
    // Decides on the direction once, when the drag begins, so a swipe moves by one card however
    // long it is. From x = 100 to x = 130 the way is 30, which raises 1. A purely vertical drag
    // has a way of 0 and raises nothing.
    void OnDragBegin(const stage::PointerEvent& event) override {
        const float way = event.position.x - event.pressPosition.x;
        if (way != 0) OnScroll.Raise(way > 0 ? 1 : -1);
    }
    // Empty because the swipe has already been handled when the drag began.
    void OnDrag(const stage::PointerEvent&) override {}

    STAGE_DESCRIBE(DoubleAchievementPopup, (BasePopupView<>), doubleAchievementTemplate, transition, _arrowLeftBtn,
        _arrowRightBtn, _closeButton, _arrows, _arrowAnimOffsetX, _arrowAnimLen)
};
REGISTER_SCREEN(DoubleAchievementPopup, DoubleAchievementPopupController);

void DoubleAchievementPopupController::OnViewLoaded() {
    const auto view = View();
    // The template is only there to be copied and must not show up as a card itself.
    view->doubleAchievementTemplate->GetObject().Hide();
    Keep(view->_closeButton->OnClick.Subscribe([this] { View()->Close(); }));
    // The left arrow adds 1 to the index because the next card lies to the left of the current
    // one.
    Keep(view->_arrowLeftBtn->OnClick.Subscribe([this] { Scroll(1); }));
    Keep(view->_arrowRightBtn->OnClick.Subscribe([this] { Scroll(-1); }));
    Keep(view->OnScroll.Subscribe([this](int direction) { Scroll(direction); }));
    for (const auto& arrow : view->_arrows)
        Tweens().Register(
            stage::PauseWhenIdle(stage::Tween::MoveAnchoredX(arrow, -view->_arrowAnimOffsetX, view->_arrowAnimLen)
                                     .SetEase(stage::Ease::InOutSine)
                                     .SetLoops(stage::Tween::Endless, stage::LoopType::Yoyo)));
    AddCards();
    // Stop here without cards: SpreadCards would otherwise select index -1.
    if (_cards.empty()) return View()->Close();
    // If no card belongs to the wanted achievement, the search ends behind the last card. With 3
    // cards that gives index 3, which SpreadCards lowers to 2.
    const auto wanted =
        std::ranges::find(_cards, _achievementId, [](const Card& card) { return card.Booster->Variant; });
    SpreadCards(static_cast<int>(wanted - _cards.begin()));
}

// Appends the cards in the order in which the boosters come, so the list stays sorted by
// expiration even if some are skipped.
void DoubleAchievementPopupController::AddCards() {
    const auto collections = GetFeature<CollectionFeature>();
    const auto sagas = GetFeature<SagaFeature>();
    for (const auto& booster :
        GetFeature<DoubleAchievementFeature>()->TBDoubleAchievement().GetAllActiveSortedByExpiration()) {
        const auto* const collection = collections->TryGetCollection(booster->Variant);
        if (!collection) continue;
        const GameContentSaga* const saga = sagas->TryGetSagaByCollection(collection->Id);
        // Skip a collection without a room or a saga: its button would lead nowhere.
        if (!saga && !collection->Room) continue;
        const auto card = ShowCopy(*View()->doubleAchievementTemplate);
        GetFeature<CollectibleItemFeature>()->LoadCollectionIcon(*collection, IntoImage(card->icon));
        // A collection of a saga may have no room, so ask for the look of the room only if there
        // is no saga.
        const auto picture = saga ? nullptr : collections->LookOfRoom(*collection)->HeaderSpriteRow;
        card->titlePicture->GetObject().SetActive(picture != nullptr);
        card->titlePicture->SetSprite(picture);
        // Leave the text empty if the picture already shows the name, or the name would appear
        // twice.
        card->title->SetText(picture ? "" : saga ? saga->Title : collection->Room->Name);
        // For a room at tier 3 of a collection called Garden, the card says "Complete set 3 of
        // Garden for double coins and credits."
        const std::string set =
            saga
                ? sagas->GetEpisodeName(booster->Variant) + " in " + sagas->GetStoryName(booster->Variant)
                : "set " + std::to_string(collections->GetCollectionTier(booster->Variant)) + " of " + collection->Name;
        card->completeTierTxt->SetText("Complete " + set + " for double coins and credits.");
        // Without a saga, the room can't be null here, because collections with neither were
        // skipped above.
        Keep(card->button->OnClick.Subscribe([this, collection, isOfSaga = saga != nullptr] {
            View()->Close();
            if (isOfSaga) GetFeature<SagaFeature>()->ShowSaga(collection->Id);
            else GetFeature<RoomFeature>()->ForceJoinRoom(collection->Room->Id);
        }));
        // The countdown is on the heap, so its address stays the same when the vector grows or
        // loses other cards.
        _cards.push_back({booster, card, std::make_unique<BoosterCountdown>()});
        _cards.back().Time->Show(booster, card->timer, WhileAlive([this] { RemoveEndedCards(); }));
    }
}

// Checks all cards, not just the one whose countdown has called, so cards that end together go in
// one pass.
void DoubleAchievementPopupController::RemoveEndedCards() {
    std::erase_if(_cards, [](const Card& card) {
        if (card.Booster->IsActive()) return false;
        // Erasing the entry only drops the reference to the view, so the object on the screen is
        // destroyed explicitly.
        if (card.View) card.View->GetObject().Destroy();
        return true;
    });
    if (_cards.empty()) return View()->Close();
    // This keeps the place, not the card. If card 0 of 4 ends while card 2 is in front, the former
    // card 3 moves to index 2 and comes to the front.
    SpreadCards(_selectedCardIndex);
}

void DoubleAchievementPopupController::SpreadCards(int selectedCardIndex) {
    _selectedCardIndex = std::min(selectedCardIndex, static_cast<int>(_cards.size()) - 1);
    DoubleAchievementTransition::Cards cards;
    // Collect the rectangles again each time, because the transition keeps a list of its own and
    // doesn't notice changes in _cards.
    for (const Card& card : _cards) cards.push_back(card.View->GetRect());
    View()->transition->Initialize(std::move(cards), _selectedCardIndex);
    ShowArrows();
}

void DoubleAchievementPopupController::Scroll(int direction) {
    // The transition refuses an index beyond either end, or a scroll during a movement. The index
    // then stays as it is, so it can't drift away from the card that is in front.
    if (!View()->transition->Scroll(_selectedCardIndex + direction)) return;
    _selectedCardIndex += direction;
    ShowArrows();
}

// With 3 cards, index 0 shows only the left arrow, index 1 shows both and index 2 only the right
// one. A single card has no arrows.
void DoubleAchievementPopupController::ShowArrows() {
    View()->_arrowLeftBtn->GetObject().SetActive(_selectedCardIndex + 1 < std::ssize(_cards));
    View()->_arrowRightBtn->GetObject().SetActive(_selectedCardIndex > 0);
}

}  // namespace Engine
