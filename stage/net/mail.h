// Letters to people, handed to a mail server. Only over a connection that nobody else can read.
#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <vector>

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
    // A file of certificates to trust in place of the system's.
    std::string authorities;
};

// The sending is done off the main thread. `onSent` runs on it, with what went wrong, or nothing when it was accepted.
void SendMail(const MailServer& server, Mail mail, std::function<void(const std::string& error)> onSent);

}  // namespace stage
