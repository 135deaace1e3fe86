// The rows of the inbox. MailKind::SetCard registers a class and a template for each type of letter that the inbox
// lists.
#pragma once

#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/inventory/pending_reward.h"
#include "game/mail/mail_message.h"

namespace Engine {

class InboxFeature;
class MessageView;

class MessageController : public BaseViewController<MessageView, const MailMessage> {
public:
    // Raised when the row begins to close, because the letter is gone or could not be claimed.
    stage::Event<> OnMessageHide;
    stage::Event<> OnClosed;

    // Returns the ids of the letters that "Claim all" claims from this row. Empty if there is nothing to claim.
    virtual std::vector<std::string> ClaimableIds() const { return {}; }
    // Called when letters or limits have changed.
    virtual void Refresh() {}
    // Whether the row is claiming something. It must then stay open until the rewards have reached their counters.
    virtual bool IsBusy() const { return false; }
    void Close(double delay = 0);
    bool IsClosing() const { return _isClosing; }

protected:
    void OnViewLoaded() override;
    // Returns the values for the placeholders {0}, {1}, … in the template's texts.
    virtual std::vector<std::string> Words() const;
    std::shared_ptr<InboxFeature> Inbox() const;
    // Disables the whole row until the returned callback runs, so that the player can't give a second answer.
    ResultCallback DisableUntilAnswered(ResultCallback onAnswer) const;

private:
    bool _isClosing = false;
};

// A message from support. "Read" opens it.
class SystemMessageController final : public MessageController {
    void OnViewLoaded() override;
};

// A friend request. BuddyFeature adds the friend when the player accepts.
class BuddyMessageController final : public MessageController {
    void OnViewLoaded() override;
    void Answer(const std::string& action, const ResultCallback& onAnswer);
};

// A letter about a round that the player left before its end. Claiming it starts the ride, in which the player's car
// drives past the round's prizes. This is only possible from the lobby.
class LostGameMessageController final : public MessageController {
    void OnViewLoaded() override;
    std::vector<std::string> Words() const override;
    void Claim(const ResultCallback& onAnswer);
};

// A letter with a reward to claim.
class RewardMessageController : public MessageController {
public:
    std::vector<std::string> ClaimableIds() const override;
    bool IsBusy() const override { return _isClaiming; }

protected:
    void OnViewLoaded() override;
    // Returns a text such as "no. 4 of The Keeper's Shelf". `number` is 0 if the item isn't in the set.
    static std::string DescribePlace(std::ptrdiff_t number, const std::string& set);

private:
    void Claim(const RewardCallback& onAnswer);

    bool _isClaiming = false;
};

// The result of a tournament: the player's place, and the prize if there is one.
class TournamentMessageController final : public RewardMessageController {
    void OnViewLoaded() override;
    std::vector<std::string> Words() const override;
};

// A souvenir from a friend. To claim it, the player needs the level that opens its room, and must have reached its set
// in the collection.
class CollectibleMessageController final : public RewardMessageController {
    struct Place;

    void OnViewLoaded() override;
    std::vector<std::string> Words() const override;
    Place FindPlace() const;
};

}  // namespace Engine
