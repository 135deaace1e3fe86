// Popups for letters that open by themselves. They show who has sent the letter and what it contains. Their templates
// differ in texts and images.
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

// A message with nothing to claim. It opens at every start until the player has pressed "Got it".
class SupportMessagePopupController final : public LetterPopupController {
    void OnViewLoaded() override;
};

// Closing this popup in any way claims what the letter contains. Its template has no close button.
class PrizePopupController : public LetterPopupController {
protected:
    void OnBackPressedInternal() override;

private:
    void OnRefused(const RewardCallback& onAnswer) override;
};

// Shows the player's place in a tournament. Most places win nothing, and the popup then only tells the player the
// result.
class TournamentRewardPopupController final : public PrizePopupController {
    void OnViewLoaded() override;
    void OnBackPressedInternal() override;
    std::vector<std::string> Words() const override;
};

// A round that the player left before its end. Its rewards are shown on a ride home.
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
