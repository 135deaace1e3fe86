/*
 * Shows one mail message in a popup that suits its kind. The letter popups share one view: the
 * base controller fills in the text and the items and connects the claim button, and the others
 * add their own words, buttons and reactions to a refused claim. Claims and dismissals go through
 * InboxFeature. Video messages have a separate view and only open and close a video channel.
 */
#include "game/inbox/popup/letter_popup.h"

#include "framework/core/utilities.h"
#include "framework/texts/text_formatter.h"
#include "framework/ui/sound_service.h"
#include "framework/ui/widgets/video_play_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/room.h"
#include "game/inventory/claim_button.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/items_aggregator.h"
#include "game/inventory/rows/package_view.h"
#include "game/mail/inbox_feature.h"
#include "game/session/state_ids.h"
#include "protocol/sharedMailboxMessage.pb.h"
#include "stage/screen/text.h"

namespace Engine {

// Shared by all letter controllers, so a template may lack parts that its controller doesn't use.
class LetterPopupView final : public BasePopupView<const MailMessage> {
public:
    stage::Ref<stage::Text> _messageDescription;
    TextFormatter _description;
    stage::Ref<PackageView> _items;
    stage::Ref<ClaimButton> _claim;
    stage::Ref<ExtendedButton> _gotIt;
    // For a tournament: the place, such as "2nd", and the medals for the first, second, third and any other place.
    stage::Ref<stage::Text> _place;
    std::vector<stage::Ref<stage::Object>> _placeStates;

    STAGE_DESCRIBE(LetterPopupView, (BasePopupView<const MailMessage>), _messageDescription, _description, _items,
        _claim, _gotIt, _place, _placeStates)
};

void LetterPopupController::PopupStateChanged() {
    // Relies on the order of PopupState: the comparison holds for this state and all later ones.
    if (State() >= PopupState::FinishedLoadingAssets) GetFeature<InboxFeature>()->EmitPopupAnalytics(*Data());
}

// The words for the placeholders in the description, so their order matters: the sender, then the
// purpose. Popups with a different text supply their own list.
std::vector<std::string> LetterPopupController::Words() const {
    return {Data()->senderName, GetFeature<InboxFeature>()->PurposeOf(*Data())};
}

void LetterPopupController::OnViewLoaded() {
    GetSoundService()->LoadAndPlaySound("sfx_letter_opens");
    const auto view = View();
    const std::vector<std::string> words = Words();
    view->_messageDescription->SetText(
        view->_description.GetFormattedString(std::vector<stage::FormatValue>(words.begin(), words.end())));
    // A letter without a place for items has no claim to connect either. Controllers that extend
    // this method still continue with their own buttons after this return.
    if (!view->_items) return;
    view->_items->GetObject().SetActive(Data()->HasItems());
    GetService<InventoryBingoService>()->Display(
        ItemsAggregator::Aggregate(Data()->Record->package().items()), *view->_items);
    Keep(view->_claim->WhenPressed(
        *this, *view->_items, [this](const RewardCallback& onAnswer) { Claim(onAnswer); },
        [this] { View()->Close(); }));
}

void LetterPopupController::Claim(const RewardCallback& onAnswer) {
    // Capturing `this` is safe, because `onAnswer` keeps the popup alive.
    GetFeature<InboxFeature>()->ClaimRequest(Data()->id, "", [this, onAnswer](const Result<ClaimedMail>& claimed) {
        // Only the reward decides: an answer without one counts as refused. OnRefused also gets
        // onAnswer, so that each kind of popup can choose how the claim ends.
        if (const auto reward = claimed.Data().Reward) onAnswer(reward);
        else OnRefused(onAnswer);
    });
}

void LetterPopupController::DismissAndClose() {
    GetFeature<InboxFeature>()->Dismiss({Data()->id});
    View()->Close();
}

// Back claims the prize, as if the player had pressed the button, instead of closing the popup.
// While the button is disabled, back does nothing, so it can't start another claim.
void PrizePopupController::OnBackPressedInternal() {
    if (View()->_claim->IsInteractable()) View()->_claim->OnClick.Raise();
}

void PrizePopupController::OnRefused(const RewardCallback&) {
    GetFeature<InboxFeature>()->ShowWherePrizeIs(*Data());
    // The player may have closed the popup before the answer came. They are still told where the
    // prize is, but there is no view left to close.
    if (!IsDisposed()) View()->Close();
}

void SupportMessagePopupController::OnViewLoaded() {
    LetterPopupController::OnViewLoaded();
    Keep(View()->_gotIt->OnClick.Subscribe([this] { DismissAndClose(); }));
}

std::vector<std::string> TournamentRewardPopupController::Words() const {
    return {DisplayWithSuffix(Data()->Record->tournament().playerrank())};
}

void TournamentRewardPopupController::OnViewLoaded() {
    LetterPopupController::OnViewLoaded();
    const auto view = View();
    const int place = Data()->Record->tournament().playerrank();
    view->_place->SetText(DisplayWithSuffix(place));
    const std::size_t states = view->_placeStates.size();
    // Places count from 1 and medals from 0, and the last medal stands for all other places. With
    // 4 medals, place 2 gives index 1, and place 9 gives min(9, 4) - 1 = 3. A place below 1 also
    // gets the last medal; without that check, place 0 would wrap around to a huge index and no
    // medal would show.
    const std::size_t state = place < 1 ? states - 1 : std::min(static_cast<std::size_t>(place), states) - 1;
    for (std::size_t i = 0; i < states; ++i) view->_placeStates[i]->SetActive(i == state);
    // Exactly one of the two buttons is visible: claim if there are items, otherwise the one that
    // dismisses the letter. OnBackPressedInternal makes the same choice, so keep the two
    // conditions alike.
    view->_claim->GetObject().SetActive(Data()->HasItems());
    view->_gotIt->GetObject().SetActive(!Data()->HasItems());
    Keep(view->_gotIt->OnClick.Subscribe([this] { DismissAndClose(); }));
}

void TournamentRewardPopupController::OnBackPressedInternal() {
    if (Data()->HasItems()) PrizePopupController::OnBackPressedInternal();
    else View()->_gotIt->OnClick.Raise();
}

std::vector<std::string> LostGamePopupController::Words() const {
    const GameContentRoom* const room =
        GetFeature<GameContentFeature>()->GetGameContentModel().Rooms.Find(Data()->roomId);
    // The room may not be in the game content. The text is then shown with an empty name.
    return {room ? room->Name : ""};
}

void LostGamePopupController::OnViewLoaded() {
    LetterPopupController::OnViewLoaded();
    // Unlike in the other letters, this button claims the message instead of dismissing it. The
    // popup waits for the answer and then closes, whether the claim succeeded or not.
    Keep(View()->_gotIt->WhenPressed([this](const ResultCallback& onAnswer) {
        GetFeature<InboxFeature>()->ClaimRequest(Data()->id, "", WhileAlive([this, onAnswer](const auto& claimed) {
            // After a failure, the player is told where the prize is, and onAnswer isn't called.
            if (claimed.Success()) onAnswer(claimed);
            else GetFeature<InboxFeature>()->ShowWherePrizeIs(*Data());
            View()->Close();
        }));
    }));
}

class VideoPopupView final : public BasePopupView<const MailMessage> {
public:
    stage::Ref<BeginVideoPlayDataComponent> _startVideoComponent;
    stage::Ref<EndVideoPlayDataComponent> _endVideoComponent;
    STAGE_DESCRIBE(VideoPopupView, (BasePopupView<const MailMessage>), _startVideoComponent, _endVideoComponent)
};

void VideoPopupController::PopupStateChanged() {
    if (State() >= PopupState::FinishedLoadingAssets) GetFeature<InboxFeature>()->EmitPopupAnalytics(*Data());
}

void VideoPopupController::OnViewLoaded() {
    const auto films = GetService<IVideoPlayService>();
    // OnPreClose disposes of this channel, so the two calls must stay paired.
    films->CreateVideoChannel(films->BuildBeginVideoPlayData(*View()->_startVideoComponent));
}

void VideoPopupController::OnPreClose() {
    // The popup can close before its view has loaded. OnViewLoaded hasn't created a channel then,
    // and there is no component to read the end data from.
    if (!View()) return;
    const auto films = GetService<IVideoPlayService>();
    films->DisposeVideoChannel(films->BuildEndVideoPlayData(*View()->_endVideoComponent));
}

REGISTER_SCREEN(LetterPopupView, LetterPopupController);
REGISTER_SCREEN(LetterPopupView, PrizePopupController);
REGISTER_SCREEN(LetterPopupView, SupportMessagePopupController);
REGISTER_SCREEN(LetterPopupView, TournamentRewardPopupController);
REGISTER_SCREEN(LetterPopupView, LostGamePopupController);
REGISTER_SCREEN(VideoPopupView, VideoPopupController);

// Options for a letter that may appear only in the lobby. The priority is narrowed to 16 bits, so
// it must lie between -32768 and 32767.
PopupOptions LetterInLobby(int priority) {
    return {.AllowedStates = {StateId::Lobby},
        .Priority = static_cast<std::int16_t>(priority),
        .CloseReaction = PopupCloseReaction::None};
}

}  // namespace Engine
