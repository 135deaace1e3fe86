// All presents of one kind share a row: who sent them, how many may still be taken today, and what they hold together.
#pragma once

#include "game/inbox/cards/message_card.h"
#include "game/inventory/item_type.h"

namespace Engine {

class GiftMessageController final : public MessageController {
public:
    std::vector<std::string> ClaimableIds() const override;
    void Refresh() override;
    bool IsBusy() const override { return _isClaiming; }

private:
    void OnViewLoaded() override;
    const Mailbox::List& Presents() const;
    // One present of each friend.
    Mailbox::List Senders() const;
    // As many as the day still allows.
    Mailbox::List Claimable() const;
    void Claim(const RewardCallback& onAnswer);

    bool _isClaiming = false;
};

}  // namespace Engine
