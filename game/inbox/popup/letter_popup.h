// Popups that show a single letter: who has sent it, and what it contains. They usually open by themselves when the
// letter arrives. Their templates differ in texts and images.
#pragma once

#include "framework/ui/popups/popup_controller.h"
#include "game/inventory/pending_reward.h"
#include "game/mail/mail_message.h"

namespace Engine {

class LetterPopupView;
class VideoPopupView;

// Returns options for the popup of a letter that opens only in the lobby.
PopupOptions LetterInLobby(int priority);

class LetterPopupController : public BasePopupController<LetterPopupView, const MailMessage> {
protected:
    void OnViewLoaded() override;
    void OnPressedBeside() override { OnBackPressedInternal(); }
    // Returns the values for the placeholders {0}, … in the template's text.
    virtual std::vector<std::string> Words() const;
    // Called when the claim has failed. The player can try again, unless this is overridden.
    virtual void OnRefused(const RewardCallback& onAnswer) { onAnswer({}); }
    // Deletes the letter, which the player has read, and closes the popup.
    void DismissAndClose();

private:
    void PopupStateChanged() override;
    void Claim(const RewardCallback& onAnswer);
};

// A message with nothing to claim. It opens at every start until the player presses "Got it", or deletes it in the
// inbox.
class SupportMessagePopupController final : public LetterPopupController {
    void OnViewLoaded() override;
};

// A popup without a close button. The back button and a press outside the popup do the same as the claim button.
class PrizePopupController : public LetterPopupController {
protected:
    void OnBackPressedInternal() override;

private:
    void OnRefused(const RewardCallback& onAnswer) override;
};

// Shows the player's place in a tournament, and the prize if there is one.
class TournamentRewardPopupController final : public PrizePopupController {
    void OnViewLoaded() override;
    void OnBackPressedInternal() override;
    std::vector<std::string> Words() const override;
};

// A letter about a round that the player left before its end. Claiming it starts the ride, in which the player's car
// drives past the round's prizes.
class LostGamePopupController final : public LetterPopupController {
    void OnViewLoaded() override;
    std::vector<std::string> Words() const override;
};

class VideoPopupController final : public BasePopupController<VideoPopupView, const MailMessage> {
    void PopupStateChanged() override;
    void OnViewLoaded() override;
    void OnPreClose() override;
};

}  // namespace Engine
