/*
 * Turns a mail request into the server's message and leaves the answer to the caller's callback.
 */
#include "game/inbox/inbox_feature.h"

#include "framework/core/socket_service.h"
#include "protocol/cmdDataMailboxSend.pb.h"

namespace Engine {

void InboxFeature::SendRequest(const MailRequest& mail, ResultCallback onMessageSent) {
    pellavo::MailboxSendRequest request;
    request.set_type(mail.Type);
    request.set_collectibleid(mail.CollectibleId);
    // One request carries all receivers, so there is one answer for the whole group.
    request.mutable_receiverids()->Add(mail.Receivers.begin(), mail.Receivers.end());
    GetSocketService()->Emit<pellavo::MailboxSendResponse>(request, std::move(onMessageSent));
}

}  // namespace Engine
