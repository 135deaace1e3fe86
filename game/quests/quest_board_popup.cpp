/*
 * Shows the quest board, keeps its cards in step with QuestFeature, and asks before a quest is
 * given up. The controller gathers the quests of both boards into one ordered list, then hides,
 * adds or refreshes cards to match; this runs on opening, when quests are completed and when a
 * card is claimed. Cards load in their own time and find their place once loaded. A timer may
 * close the board when the daily quests end, while the view handles layout, paging and the
 * countdown.
 */
#include "game/quests/quest_board_popup.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "framework/assets/asset_bundles_service.h"
#include "framework/core/timer_service.h"
#include "framework/texts/text_formatter.h"
#include "framework/ui/popups/popup_view.h"
#include "framework/ui/transitions.h"
#include "framework/ui/widgets/extended_button.h"
#include "framework/ui/widgets/timer_text.h"
#include "game/quests/quest_card.h"
#include "game/quests/quest_card_view.h"
#include "game/quests/quest_feature.h"
#include "game/session/server_countdown.h"
#include "game/session/server_time_service.h"
#include "stage/core/stage.h"
#include "stage/motion/tween.h"
#include "stage/screen/surface.h"
#include "stage/screen/text.h"
#include "stage/widgets/layout.h"
#include "stage/widgets/scroll_view.h"

namespace Engine {

using stage::Tween;

class QuestBoardView final : public BasePopupView<> {
public:
    float AppearDelay() const { return _appearDelay; }
    stage::Object& Container() const { return _scrollContainer->GetObject(); }
    void ShowUnavailableMessage(bool isShown) { _unavailableMessage->SetActive(isShown); }

    // An end of 0 means that there is nothing to count down to, and hides the title as well.
    void CountDown(std::int64_t endsAt) {
        _boardTimerTitle->SetActive(endsAt > 0);
        CountDownTo(_boardTimer, endsAt);
    }

    void OnEnable() override {
        // Drop the subscriptions of an earlier enabling first. Otherwise one click on an arrow
        // would be handled twice after the view has been disabled and enabled again.
        _moves.End();
        _moves += _leftScroll->OnClick.Subscribe([this] { MoveScroll(-MaxCardsOnScreen); });
        _moves += _rightScroll->OnClick.Subscribe([this] { MoveScroll(MaxCardsOnScreen); });
        _moves += _scrollRect->OnValueChanged.Subscribe([this](stage::Vector2) { HandleScroll(); });
        _moves += stage::Get<stage::Surface>().OnResized.Subscribe([this] { HandleScroll(); });
        // Set up the axes and arrows now, as no scroll or resize may come before the player looks
        // at the board.
        HandleScroll();
    }

private:
    static constexpr int MaxCardsOnScreen = 5;

    // On an upright screen the cards are one below the other. On other screens they are side by side: in the middle
    // while there is room for all, and otherwise in pages.
    void HandleScroll() {
        const bool isUpright = stage::Get<stage::Surface>().IsUpright();
        const float furthest = Furthest();
        // For example, cards 1200 wide in a viewport of 1000 leave 200 to scroll, so they are
        // paged. Cards 900 wide give -100 and stay in the middle.
        const bool isPaged = !isUpright && furthest > _scrollTolerance;
        _scrollRect->SetAxes(!isUpright && isPaged, isUpright);
        // Store the new state before the scroll position is set below. If that reports a change
        // and calls this method again, the cards no longer count as newly paged and the position
        // isn't reset a second time.
        const bool wasPaged = std::exchange(_isPaged, isPaged);
        // Pages are laid out from the left edge, a row that fits from its centre.
        if (!isUpright) _scrollContainer->SetPivot({isPaged ? 0 : 0.5f, 0.5f});
        // Remove the offset left over from scrolling, which would hold the row off centre.
        if (!isUpright && !isPaged) _scrollContainer->SetAnchoredPosition({0, 0});
        // Start at the first card when the cards no longer fit on one page.
        if (isPaged && !wasPaged) _scrollRect->SetHorizontalPosition(0);
        // Read after the possible reset above, so that the arrows match the final position. At the
        // first card the left arrow is hidden, at the last the right one.
        const float position = _scrollRect->NormalizedPosition().x;
        _leftScroll->GetObject().SetActive(isPaged && position > _scrollTolerance);
        _rightScroll->GetObject().SetActive(isPaged && position < 1 - _scrollTolerance);
    }

    float Furthest() const { return _scrollContainer->Width() - _scrollRect->Viewport().Width(); }

    // Turns the page by animating the scroll position, which runs from 0 to 1, while PageScroll
    // works with distances. With a step of 200 and 700 to scroll, five cards on from 0 would be
    // 1000; that is limited to 700, which gives 1.
    void MoveScroll(int cards) {
        constexpr float Duration = 1;
        const float furthest = Furthest();
        // Without cards there is no first child to measure, and without a distance to scroll the
        // division below would fail.
        if (_scrollContainer->GetObject().ChildCount() == 0 || furthest <= 0) return;
        const float step = _scrollContainer->GetObject().Child(0)->GetRect()->Width() +
                           _scrollContainer->GetObject().Find<stage::LineLayout>()->Spacing();
        const float from = _scrollRect->NormalizedPosition().x;
        const float to = PageScroll(from * furthest, step, furthest, cards) / furthest;
        // Stop the previous move, or two animations would pull at the position after quick clicks.
        // The new one starts from wherever the cards are now.
        _scrolling.Kill();
        _scrolling = Tweens().Register(Tween::Value(from, to, Duration, [this](float position) {
            _scrollRect->SetHorizontalPosition(position);
        }).SetTarget(this));
    }

    stage::Ref<stage::ScrollView> _scrollRect;
    stage::Ref<stage::RectTransform> _scrollContainer;
    stage::Ref<stage::Object> _unavailableMessage, _boardTimerTitle;
    stage::Ref<TimerText> _boardTimer;
    stage::Ref<ExtendedButton> _leftScroll, _rightScroll;
    // Seconds between the appearance of one card and the next.
    float _appearDelay = 0.1f;
    // Scroll distances below this count as 0.
    float _scrollTolerance = 0.01f;
    bool _isPaged = false;
    stage::Subscriptions _moves;
    stage::Tween _scrolling;

    STAGE_DESCRIBE(QuestBoardView, (BasePopupView<>), _scrollRect, _scrollContainer, _unavailableMessage,
        _boardTimerTitle, _boardTimer, _leftScroll, _rightScroll, _appearDelay, _scrollTolerance)
};
REGISTER_SCREEN(QuestBoardView, QuestBoardPopupController);

class ForfeitQuestView final : public BasePopupView<const ForfeitQuestion> {
public:
    stage::Ref<ExtendedButton> _forfeit, _dontForfeit;
    stage::Ref<stage::Text> _question;
    TextFormatter _questionFormatter;
    STAGE_DESCRIBE(
        ForfeitQuestView, (BasePopupView<const ForfeitQuestion>), _forfeit, _dontForfeit, _question, _questionFormatter)
};
REGISTER_SCREEN(ForfeitQuestView, ForfeitQuestPopupController);

// Rounds to a whole card before limiting the result. From 230 with a step of 200, five cards on is
// 1230, or 6.15 steps, which becomes 1200; if the row ends at 1100, the result is 1100. Five cards
// back gives -800 and so 0. The step must not be 0, and the furthest distance must not be
// negative.
float PageScroll(float scrolled, float step, float furthest, int cards) {
    const float target = scrolled + static_cast<float>(cards) * step;
    return std::clamp(std::round(target / step) * step, 0.0f, furthest);
}

void QuestBoardPopupController::OnViewLoaded() {
    const auto quests = GetFeature<QuestFeature>();
    // Comes before UpdateCards, which would otherwise find a different end and start the watch
    // itself.
    WatchEnd();
    Keep(quests->OnQuestsCompleted.Subscribe([this](bool) { UpdateCards(); }));
    UpdateCards();
}

void QuestBoardPopupController::WatchEnd() {
    _endsAt = GetFeature<QuestFeature>()->DailyBoard().EndsAt;
    // Count down to the arrival of new quests, which is a little after the old ones end.
    View()->CountDown(_endsAt > 0 ? _endsAt + QuestFeature::TimeGapMs : 0);
    // Stop the old timer even if the new board has no end; it would still fire for the board
    // before.
    if (_timer) std::exchange(_timer, nullptr)->StopTimer();
    if (_endsAt == 0) return;
    const auto left = std::chrono::duration_cast<std::chrono::milliseconds>(
        GetService<ServerTimeService>()->TimeLeft(_endsAt + QuestFeature::TimeGapMs));
    // The timer runs to the same moment as the visible countdown. If that moment has passed, say
    // by 300 ms, it is started with 0 and not with -300.
    _timer = GetTimerService()->StartTimerMs(
        std::max<std::int64_t>(left.count(), 0), WhileAlive([this] { CloseAtItsEnd(); }), TimeMode::RealTime);
}

// Called when the daily quests have ended. Closes the board, unless the repeatable quests go on or the first of them is
// on cooldown.
void QuestBoardPopupController::CloseAtItsEnd() {
    const QuestBoardModel& repeatable = GetFeature<QuestFeature>()->CooldownBoard();
    const std::int64_t now = GetService<ServerTimeService>()->Timestamp();
    // An end of 0 counts as over. The list is checked for being empty first, because reading the
    // front of an empty one isn't allowed.
    if (repeatable.EndsAt <= now && (repeatable.Quests.empty() || !repeatable.Quests.front()->IsOnCooldown(now)))
        View()->Close();
}

void QuestBoardPopupController::OnPreClose() {
    // Stop the timer so that it doesn't try to close a board that is already closing.
    if (_timer) std::exchange(_timer, nullptr)->StopTimer();
}

// Rebuilds the list of quests, then compares the cards with it. Hiding a card can lead to
// RemoveCard, which changes _cards, so the loop that hides cards goes over a copy.
void QuestBoardPopupController::UpdateCards() {
    const auto quests = GetFeature<QuestFeature>();
    // If a new daily board has arrived, count down to the end of that board.
    if (quests->DailyBoard().EndsAt != _endsAt) WatchEnd();
    const std::int64_t now = GetService<ServerTimeService>()->Timestamp();
    // True if an earlier call found quests. Cards added from then on are shown at once; those of
    // the first filling appear one after the other.
    const bool isLate = !_quests.empty();
    _quests.clear();
    // The repeatable board comes first, and this order decides where AddCard puts the cards. A
    // quest whose asset doesn't exist is left out and gets no card.
    for (const QuestBoardModel* const board : {&quests->CooldownBoard(), &quests->DailyBoard()})
        for (const QuestPtr& quest : board->Quests)
            if (HasCard(*quest, now) && GetAssetBundlesService()->AssetExists(quest->Message.asset().name()))
                _quests.push_back(quest);

    // Keep the card that the player is claiming until the animation of its reward has ended.
    for (const auto& card : std::vector(_cards))
        if (!card->IsClaiming() && (card->IsCooldownOver() || !std::ranges::count(_quests, card->SharedData())))
            card->Hide();
    float delay = 0;
    for (const QuestPtr& quest : _quests) {
        // A card that is hiding doesn't count. So a quest that stays on the board, but whose card
        // was hidden because its cooldown is over, gets a fresh card.
        const auto card = std::ranges::find_if(
            _cards, [&](const auto& other) { return other->SharedData() == quest && !other->IsHiding(); });
        // The delay grows just for added cards: with steps of 0.1, three new ones get 0, 0.1 and
        // 0.2. Cards that aren't loaded yet, or are being claimed, aren't refreshed.
        if (card == _cards.end()) AddCard(quest, std::exchange(delay, delay + View()->AppearDelay()), isLate);
        else if ((*card)->ViewLoaded() && !(*card)->IsClaiming()) (*card)->Refresh();
    }
    ShowForfeitButtons();
    // While old cards are still hiding the message waits; RemoveCard shows it once the last one is
    // gone.
    View()->ShowUnavailableMessage(_quests.empty() && _cards.empty());
}

void QuestBoardPopupController::AddCard(const QuestPtr& quest, float delay, bool isLate) {
    const auto card = Create<QuestCardController>(quest);
    _cards.push_back(card);
    card->SetConfigAssetName(quest->Message.asset().name());
    // The handlers get a plain pointer. A shared one, held by a handler of the card's own signal,
    // could keep the card alive after RemoveCard.
    QuestCardController* const added = card.get();
    Keep(card->OnLoaded.Subscribe([this, added, quest, delay, isLate] {
        // Find the card's place by the order of the quests: cards that belong behind this one may have loaded before
        // it.
        const auto placeOf = [&](const QuestPtr& other) { return std::ranges::find(_quests, other) - _quests.begin(); };
        // Takes the place after the last loaded card that belongs in front. With the quests A, B
        // and C, and A and C loaded at 0 and 1, B gets 1 and moves C to 2. A quest that has left
        // the list counts as coming after those in it.
        std::size_t place = 0;
        for (const auto& other : _cards)
            if (other.get() != added && other->ViewLoaded() && placeOf(other->SharedData()) < placeOf(quest))
                place = std::max(place, other->View()->GetObject().SiblingIndex() + 1);
        QuestCardView& view = *added->View();
        // Set the parent first: the index counts among the children of the container.
        view.GetObject().SetParent(&View()->Container(), stage::Reparent::KeepLocal);
        view.GetObject().SetSiblingIndex(place);
        isLate ? view.Show() : view.Appear(delay);
        // The buttons are set just on loaded cards, so this one was skipped until now.
        ShowForfeitButtons();
    }));
    Keep(card->OnClaimed.Subscribe([this] { UpdateCards(); }));
    Keep(card->OnHidden.Subscribe([this, added] { RemoveCard(*added); }));
    // Start loading last, so that the handlers above are in place even if the card loads
    // immediately.
    card->Initialize();
}

void QuestBoardPopupController::RemoveCard(const QuestCardController& card) {
    // This may release the last owner of the card, so the reference must not be used afterwards.
    std::erase_if(_cards, [&](const auto& other) { return other.get() == &card; });
    View()->ShowUnavailableMessage(_cards.empty());
}

void QuestBoardPopupController::ShowForfeitButtons() {
    const bool isAllowed = GetFeature<QuestFeature>()->CanForfeit();
    // Buttons start after one second, in the order in which the cards were created. Cards without
    // a button don't use up a delay: with steps of 0.1, the first two buttons get 1 and 1.1.
    float delay = 1;
    for (const auto& card : _cards) {
        if (!card->ViewLoaded()) continue;
        const bool isShown = isAllowed && card->Data()->Message.forfeitable() && !card->Data()->IsComplete();
        card->View()->ShowForfeitButton(isShown, isShown ? std::exchange(delay, delay + View()->AppearDelay()) : 0);
    }
}

void ForfeitQuestPopupController::OnViewLoaded() {
    // The question is optional in the layout. Where it exists, the quest's title is put into its
    // text.
    if (View()->_question) View()->_question->SetText(View()->_questionFormatter.GetFormattedString({Data()->Quest}));
    Keep(View()->_forfeit->OnClick.Subscribe([this] {
        // The callback may be empty; then the popup just closes.
        if (Data()->OnForfeitQuest) Data()->OnForfeitQuest();
        View()->Close();
    }));
    Keep(View()->_dontForfeit->OnClick.Subscribe([this] { View()->Close(); }));
}

}  // namespace Engine
