// Letters as they stand in the list, one below the other. Which class and which template a type has, mail_kinds.cpp
// says.
#pragma once

#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/inbox/mail_message.h"
#include "game/inventory/pending_reward.h"

namespace Engine {

class InboxFeature;
class MessageView;

class MessageController : public BaseViewController<MessageView, const MailMessage> {
public:
    // The letter has gone, and the row closes.
    stage::Event<> OnMessageHide;
    stage::Event<> OnClosed;

    // What "Claim all" takes along. Empty while there is nothing to claim.
    virtual std::vector<std::string> ClaimableIds() const { return {}; }
    // Something has changed: letters, limits.
    virtual void Refresh() {}
    // It closes by itself when it has flown what it brought.
    virtual bool IsBusy() const { return false; }
    void Close(double delay = 0);
    bool IsClosing() const { return _isClosing; }

protected:
    void OnViewLoaded() override;
    // What the sentences of its template are about: {0}, {1}, …
    virtual std::vector<std::string> Words() const;
    std::shared_ptr<InboxFeature> Inbox() const;
    // He has given one answer: until it has been taken or refused, the row has no other button.
    ResultCallback Rest(ResultCallback onAnswer) const;

private:
    bool _isClosing = false;
};

// News from the hall. "Read" opens it.
class SystemMessageController final : public MessageController {
    void OnViewLoaded() override;
};

// Somebody would like to be friends. The server tells of the new friend by itself.
class BuddyMessageController final : public MessageController {
    void OnViewLoaded() override;
    void Answer(const std::string& action, const ResultCallback& onAnswer);
};

// A round that the player did not see the end of. Its rewards wait on the street, so he has to be in the lobby.
class LostGameMessageController final : public MessageController {
    void OnViewLoaded() override;
    std::vector<std::string> Words() const override;
    void Claim(const ResultCallback& onAnswer);
};

// Money for the shop, from a friend or by a code.
class PVBucksMessageController final : public MessageController {
    void OnViewLoaded() override;
    std::vector<std::string> Words() const override;
};

// Whatever has something in it.
class RewardMessageController : public MessageController {
public:
    std::vector<std::string> ClaimableIds() const override;
    bool IsBusy() const override { return _isClaiming; }

protected:
    void OnViewLoaded() override;

private:
    void Claim(const RewardCallback& onAnswer);

    bool _isClaiming = false;
};

// Most places win nothing.
class TournamentMessageController final : public RewardMessageController {
    void OnViewLoaded() override;
    std::vector<std::string> Words() const override;
};

// From a friend. It can be taken once the player has come as far as the set that it belongs to.
class CollectibleMessageController final : public RewardMessageController {
    struct Place;

    void OnViewLoaded() override;
    std::vector<std::string> Words() const override;
    Place FindPlace() const;
};

// A double for the album, from a friend.
class GlobalCollectibleMessageController final : public RewardMessageController {
    void OnViewLoaded() override;
    std::vector<std::string> Words() const override;
};

}  // namespace Engine
