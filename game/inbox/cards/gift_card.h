// The row for all gifts of one kind. It shows who sent them, what the player gets for claiming them, and how many gifts
// of this kind the player has accepted today.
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
    // Returns one gift from each friend.
    Mailbox::List Senders() const;
    // Returns as many gifts as the player can still accept today.
    Mailbox::List Claimable() const;
    void Claim(const RewardCallback& onAnswer);

    bool _isClaiming = false;
};

}  // namespace Engine
