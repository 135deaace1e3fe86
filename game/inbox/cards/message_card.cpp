/*
 * Contains what the rows of the inbox have in common, and the rows for system messages, buddy
 * requests and lost games. The view fills in its texts and adapts to its width, while
 * MessageController connects it with the message and handles dismissal and closing. The derived
 * controllers call the base OnViewLoaded first and then connect their own buttons. Close raises
 * OnMessageHide when the row starts to fade and OnClosed when it is gone, just before the
 * controller disposes of itself.
 */
#include "game/inbox/cards/message_card.h"

#include "framework/core/utilities.h"
#include "framework/states/fsm.h"
#include "framework/texts/player_texts.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/toaster_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/room.h"
#include "game/friends/buddy_feature.h"
#include "game/inbox/cards/message_view.h"
#include "game/mail/inbox_feature.h"
#include "game/player/blocked_user.h"
#include "game/session/server_countdown.h"
#include "game/session/state_ids.h"
#include "stage/screen/canvas.h"
#include "stage/widgets/layout.h"

namespace Engine {

namespace {

// The fade and the collapse of the row both take this long, so they end together.
constexpr float SecondsToClose = 0.2f;
constexpr float UsualRowHeight = 136;

}  // namespace

// The title and the description get the same words, so either can use the ones it needs. By
// default these are the sender's name and the purpose of the message, in this order.
void MessageView::SetWords(const std::vector<std::string>& words) {
    const std::vector<stage::FormatValue> values(words.begin(), words.end());
    _titleMessage->SetText(_title.GetFormattedString(values));
    _textMessage->SetText(_description.GetFormattedString(values));
}

void MessageView::OnRectResized() {
    // Do nothing unless the row has changed between wide and narrow. Its height also changes while it closes, but the
    // arrangement doesn't depend on the height.
    if (std::exchange(_wasNarrow, IsNarrow()) == IsNarrow()) return;
    for (const auto& part : _hiddenIfNarrow) part->SetActive(!IsNarrow());
    // Most rows have the same height. A row is as high as its content needs if it is narrow, or if its prizes may take
    // several lines.
    const bool isUsual = !IsNarrow() && (!_package || _senders);
    // With -1, the content decides. A wide row with a package gets the usual height only if it
    // shows senders as well; with a package alone it gets -1.
    GetObject().Find<stage::LayoutElement>()->SetPreferredSize({-1, isUsual ? UsualRowHeight : -1});
    OnResized.Raise();
}

// Holds the row at its present height even if its content changes. This lasts until OnRectResized
// sets the height anew, at the next change between wide and narrow.
void MessageView::KeepHeight() {
    GetObject().Find<stage::LayoutElement>()->SetPreferredSize({-1, GetRect()->Height()});
}

std::shared_ptr<InboxFeature> MessageController::Inbox() const { return GetFeature<InboxFeature>(); }

std::vector<std::string> MessageController::Words() const {
    return {NameUtils::ForLabel(Data()->senderName, std::string::npos), Inbox()->PurposeOf(*Data())};
}

void MessageController::OnViewLoaded() {
    const auto view = View();
    view->SetWords(Words());
    // The picture, the timer and the dismiss button are optional, so check each before using it.
    if (view->_profilePictureView) view->_profilePictureView->Show(Data()->Sender());
    if (view->_timer) CountDownTo(view->_timer, Data()->expiresAt);
    if (!view->_dismiss) return;
    Keep(view->_dismiss->WhenPressed([this](const ResultCallback& onAnswer) {
        Inbox()->Dismiss(
            {Data()->id}, WhileAlive([this, onAnswer = DisableUntilAnswered(onAnswer)](const Result<>& answer) {
                // Pass the answer on first, which also makes the row usable again. After a failure
                // the row stays, and the player can try once more.
                onAnswer(answer);
                if (answer.Success()) Close();
            }));
    }));
}

// Disables the row right away, not when the returned callback runs, so call this only when a
// request is being sent. The row stays disabled until the callback is called.
ResultCallback MessageController::DisableUntilAnswered(ResultCallback onAnswer) const {
    const stage::Ref<stage::CanvasGroup> whole = View()->GetObject().Find<stage::CanvasGroup>();
    whole->SetInteractable(false);
    return [whole, onAnswer = std::move(onAnswer)](const Result<>& answer) {
        // The row may have been destroyed while the request was under way. The answer is passed on
        // all the same.
        if (whole) whole->SetInteractable(true);
        onAnswer(answer);
    };
}

void MessageController::Close(double delay) {
    // A second call does nothing, so the events are raised once and only one animation runs.
    if (std::exchange(_isClosing, true)) return;
    OnMessageHide.Raise();
    // Ignore presses from now on: they would only cause an error message.
    const stage::Ref<stage::CanvasGroup> whole = View()->GetObject().Find<stage::CanvasGroup>();
    whole->SetCatchesPointer(false);
    Tweens().Register(stage::Tween::Fade(whole, 0, SecondsToClose).SetDelay(static_cast<float>(delay)));
    // Let the rows below move up.
    const stage::Vector2 size = View()->GetRect()->Size();
    const stage::Ref<stage::LayoutElement> element = View()->GetObject().Find<stage::LayoutElement>();
    // The height goes from its current value, for example 136, down to 0, while the width is kept.
    Tweens().Register(stage::Tween::Value(size.y, 0.f, SecondsToClose,
        [element, size](float height) {
            element->SetPreferredSize({size.x, height});
        })
                          .SetDelay(static_cast<float>(delay))
                          .SetTarget(View().Get())
                          .OnComplete([this] {
                              // Tell the listeners while the controller still exists.
                              OnClosed.Raise();
                              Dispose();
                          }));
}

void SystemMessageController::OnViewLoaded() {
    MessageController::OnViewLoaded();
    Keep(View()->_show->OnClick.Subscribe([this] {
        const auto inbox = Inbox();
        // Get the letter before closing the popup, because the row and its message may go with it.
        // The local variables remain valid until the end of the handler.
        const auto letter = inbox->TryGetSavedMessage(Data()->id);
        GetPopupService()->CloseCurrent();
        // If the letter isn't saved any more, the press only closes the popup.
        if (letter) inbox->ShowMessageAsAPopup(letter);
    }));
}

void BuddyMessageController::OnViewLoaded() {
    MessageController::OnViewLoaded();
    Keep(View()->_show->WhenPressed([this](const ResultCallback& onAnswer) { Answer("accept", onAnswer); }));
    Keep(View()->_block->WhenPressed([this](const ResultCallback& onAnswer) {
        // The callback holds the letter and the buddy feature themselves and doesn't use `this`,
        // since the answer may come after the row is gone.
        Answer(
            "block", [letter = SharedData(), buddies = GetFeature<BuddyFeature>(), onAnswer](const Result<>& answer) {
                onAnswer(answer);
                // Add the user to the blocked ones only after the block has succeeded, so that a
                // failed request changes nothing here.
                if (answer.Success())
                    buddies->AddBlockedUser(BlockedUser(
                        letter->senderFbuid, "", letter->senderName, letter->senderId, letter->profilePicture, ""));
            });
    }));
}

void BuddyMessageController::Answer(const std::string& action, const ResultCallback& onAnswer) {
    // Don't use WhileAlive: the answer must take effect even if the player closes the inbox in the meantime.
    Inbox()->ClaimRequest(
        Data()->id, action, InAnyCase([this, onAnswer = DisableUntilAnswered(onAnswer)](const Result<>& answer) {
            onAnswer(answer);
            // Only the closing of the row depends on whether it still exists. The caller has its
            // answer by now in either case.
            if (answer.Success() && !IsDisposed()) Close();
        }));
}

std::vector<std::string> LostGameMessageController::Words() const {
    // The room of an old game may be missing from the catalogue. The texts then get an empty name.
    const GameContentRoom* const room =
        GetFeature<GameContentFeature>()->GetGameContentModel().Rooms.Find(Data()->roomId);
    return {room ? room->Name : ""};
}

void LostGameMessageController::OnViewLoaded() {
    MessageController::OnViewLoaded();
    Keep(View()->_show->WhenPressed([this](const ResultCallback& onAnswer) { Claim(onAnswer); }));
}

void LostGameMessageController::Claim(const ResultCallback& onAnswer) {
    constexpr double SecondsOfRest = 2;
    // The claim is sent only from the lobby. Elsewhere the player gets a message instead, and
    // nothing is requested.
    if (Fsm()->CurrentState()->Is(StateId::Lobby))
        return Inbox()->ClaimRequest(
            Data()->id, "", InAnyCase([onAnswer, popups = GetPopupService(), this](const auto& claimed) {
                onAnswer(claimed);
                // Close all popups: the ride past the round's prizes starts only when none is open.
                if (claimed.Success() && !IsDisposed()) popups->CloseAllPopups(PopupCloseCommand::CloseIfActive);
            }));
    GetService<ToasterService>()->ShowResult(
        "ToasterInboxMessage", "End game summary can be claimed only in the lobby");
    // No request was sent, so give the button an empty answer, or it would wait for one that never
    // comes.
    onAnswer({});
    // Let the button be pressed again after two seconds. WhileAlive drops this if the row has gone
    // by then.
    GetTimerService()->StartTimer(
        SecondsOfRest, WhileAlive([this] { View()->_show->SetInteractable(true); }), TimeMode::RealTime);
}

// The three controllers share one view class, so it has parts that not all of them use: of these
// three, only the buddy request connects _block.
REGISTER_SCREEN(MessageView, SystemMessageController);
REGISTER_SCREEN(MessageView, BuddyMessageController);
REGISTER_SCREEN(MessageView, LostGameMessageController);

}  // namespace Engine
