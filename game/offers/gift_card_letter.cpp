/*
 * Words the inbox row of a gift card and lets its button open the letter as a popup.
 */
#include "game/offers/gift_card_letter.h"

#include "framework/texts/player_texts.h"
#include "game/inbox/cards/message_view.h"
#include "game/mail/inbox_feature.h"

namespace Engine {

REGISTER_SCREEN(MessageView, PVBucksMessageController);

std::vector<std::string> PVBucksMessageController::Words() const {
    // Only the type "pvBucksGift" names a sender. Other types get the text for the player's own
    // card.
    const std::string sender = NameUtils::ForLabel(Data()->senderName, std::string::npos);
    return {Data()->type == "pvBucksGift" ? sender + " sent you a gift card" : "Your gift card is here"};
}

void PVBucksMessageController::OnViewLoaded() {
    MessageController::OnViewLoaded();
    Keep(View()->_show->WhenPressed([this](const ResultCallback& onAnswer) {
        // Looked up again at the press, since the letter may have left the inbox after the row was
        // built.
        if (const auto letter = Inbox()->TryGetSavedMessage(Data()->id))
            Inbox()->ShowMessageAsAPopup(letter, 0, onAnswer);
        else onAnswer(Result<>::Failure("the gift card is no longer in the inbox"));
    }));
}

}  // namespace Engine
