// Everything that the game does with libcurl. libcurl needs many other libraries, so this is a library of its own,
// which is loaded with the first web request or email. Loading it at each start would take a hundredth of a second and
// 7 MB.
#pragma once

#include <memory>
#include <string>

#include "stage/net/mail.h"
#include "stage/wire/transport.h"

namespace stage {

class WebTransfers {
public:
    virtual ~WebTransfers() = default;
    // Sends a request to a valid address, and reports to `exchange`. Destroying the result ends the transfer.
    virtual std::shared_ptr<void> Send(wire::Request request, wire::Exchange& exchange) = 0;
    virtual void Poll() = 0;
};

// Returns a new WebTransfers. `authorities` names a file of certificates that are trusted instead of the system's.
extern "C" WebTransfers* OpenWebTransfers(const std::string& authorities);
// Sends an email, and returns when the mail server has answered. `error` stays empty if the server has accepted the
// email.
extern "C" void DeliverMail(const MailServer& server, const Mail& mail, std::string& error);

}  // namespace stage
