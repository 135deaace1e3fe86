// Letters, and the mailboxes that they lie in: one for each type, and one for each kind of present.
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
    // "coin", for presents.
    std::string giftType;
    // Of bulletins: how they are shown, by which screen, and which feature they are about.
    std::string displayTarget, assetName, featureType;
    int senderId = 0;
    std::string senderName, senderFbuid, profilePicture;
    int senderLevel = 0;
    std::string body;
    // What the hall calls letters of this kind, for reports.
    std::string hri;
    // Milliseconds since 1970, by the server's clock.
    std::int64_t expiresAt = 0;
    int roomId = 0;
    std::int16_t displayOrder = 0;
    int purchaseCount = 0;

    // Everything, as the server wrote it: package, tournament, stamp card, …
    std::shared_ptr<const pellavo::MailboxMessage> Record;

    // What the bulletin's screen is filled with. Nothing for a letter without a screen of its own.
    std::shared_ptr<const Foundation::ContextData> Context() const;
    bool HasItems() const;
    PlayerPicture Sender() const;
    // For logs.
    std::string ToString() const;
};

struct Mailbox {
    using List = std::vector<std::shared_ptr<MailMessage>>;

    std::string Type, GiftType;
    // Names the next page. Empty when there is none.
    std::string Next;
    // By their order; those that are equal as they came.
    List Messages;

    void AddMessage(std::shared_ptr<MailMessage> message);
};

}  // namespace Engine
