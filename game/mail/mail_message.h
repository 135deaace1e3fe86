// Letters, and the mailboxes that contain them. Each type of letter has a mailbox, and so has each kind of gift.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "game/player/profile_picture.h"

namespace pellavo {
class MailboxMessage;
}
namespace Foundation {
class ContextData;
}

namespace Engine {

struct MailMessage {
    MailMessage();
    explicit MailMessage(const pellavo::MailboxMessage& record);

    std::string id, type;
    // The kind of a gift, such as "coin".
    std::string giftType;
    // Only set for bulletins: how they are shown, the template of their screen, and the feature that they are about.
    std::string displayTarget, assetName, featureType;
    int senderId = 0;
    std::string senderName, senderFbuid, profilePicture;
    int senderLevel = 0;
    std::string body;
    // The name of this letter. Sales with the same name are listed only once.
    std::string hri;
    // Milliseconds since 1970, by the server's clock.
    std::int64_t expiresAt = 0;
    int roomId = 0;
    std::int16_t displayOrder = 0;
    int purchaseCount = 0;

    // The complete letter from the server. It also has what only some letters need, such as a package or a stamp card.
    std::shared_ptr<const pellavo::MailboxMessage> Record;

    // Returns the values that the bulletin's screen shows. Null if the letter has no screen of its own.
    std::shared_ptr<const Foundation::ContextData> Context() const;
    bool HasItems() const;
    PlayerPicture Sender() const;
    // Returns a summary for logs.
    std::string ToString() const;
};

struct Mailbox {
    using List = std::vector<std::shared_ptr<MailMessage>>;

    std::string Type, GiftType;
    // The key of the next page. Empty if there is none.
    std::string Next;
    // The letters in this mailbox, sorted by display order, then by arrival.
    List Messages;

    void AddMessage(std::shared_ptr<MailMessage> message);
};

}  // namespace Engine
