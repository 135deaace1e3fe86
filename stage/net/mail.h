// Sends emails through a mail server, and only over an encrypted connection.
#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "stage/core/late_callback.h"

namespace stage {

struct Mail {
    std::string from;
    std::vector<std::string> to;
    std::string subject;
    std::string body;
    bool isHtml = true;
    std::vector<std::filesystem::path> attachments;
};

struct MailServer {
    std::string host;
    int port = 587;
    // The name of a file with certificates that are trusted instead of the system's.
    std::string authorities;
};

// Sends the email on another thread, then calls `onSent` on the main thread with an error message. The message is empty
// if the server has accepted the email.
void SendMail(const MailServer& server, Mail mail, LateCallback<const std::string&> onSent);

}  // namespace stage
