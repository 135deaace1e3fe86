// What libcurl does for the game. It brings 25 libraries along, so it is a part of its own that comes with the first
// web request or letter: in every start it would cost a hundredth of a second and 7 MB.
#pragma once

#include <memory>
#include <string>

#include "stage/net/mail.h"
#include "stage/wire/transport.h"

namespace stage {

class WebTransfers {
public:
    virtual ~WebTransfers() = default;
    // To an address that is in order. It ends when the caller lets go of it, and tells `exchange` until then.
    virtual std::shared_ptr<void> Send(wire::Request request, wire::Exchange& exchange) = 0;
    virtual void Poll() = 0;
};

// What the part's library has. `authorities` names a file of certificates to trust in place of the system's.
extern "C" WebTransfers* OpenWebTransfers(const std::string& authorities);
// Returns when the server has answered. `error` stays empty when it accepted the letter.
extern "C" void DeliverMail(const MailServer& server, const Mail& mail, std::string& error);

}  // namespace stage
