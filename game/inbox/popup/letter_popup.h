// Letters that open by themselves: an envelope, who writes, what is in it. Their templates differ in words and
// pictures.
#pragma once

#include "framework/ui/popups/popup_controller.h"
#include "game/inbox/mail_message.h"
#include "game/inventory/pending_reward.h"

namespace Engine {

class LetterPopupView;
class VideoPopupView;

class LetterPopupController : public BasePopupController<LetterPopupView, const MailMessage> {
protected:
    void OnViewLoaded() override;
    void OnPressedBeside() override { OnBackPressedInternal(); }
    // What the sentence of its template is about: {0}, …
    virtual std::vector<std::string> Words() const;
    // He may try again.
    virtual void OnRefused(const RewardCallback& onAnswer) { onAnswer({}); }
    // He has read it.
    void DismissAndClose();

private:
    void PopupStateChanged() override;
    void Claim(const RewardCallback& onAnswer);
};

// It says something, and brings nothing. It comes again until he has got it.
class SupportMessagePopupController final : public LetterPopupController {
    void OnViewLoaded() override;
};

// Whichever way the player closes it, he gets what is in it. Its template has no cross.
class PrizePopupController : public LetterPopupController {
protected:
    void OnBackPressedInternal() override;

private:
    void OnRefused(const RewardCallback& onAnswer) override;
};

// The place shows large. Most places win nothing: then there is only something to read.
class TournamentRewardPopupController final : public PrizePopupController {
    void OnViewLoaded() override;
    void OnBackPressedInternal() override;
    std::vector<std::string> Words() const override;
};

// A round's rewards wait on the street.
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
