// Mails logs and other files to those who build the game.
#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <vector>

#include "framework/core/base_service.h"

namespace Engine {

class EmailServiceConfig final : public BaseServiceConfig {
public:
    std::string FromEmail;
    std::string SmtpHost;
    int SmtpPort = 587;
    // A file of certificates to trust in place of the system's.
    std::string Authorities;
    bool UseHTMLBody = true;
    bool IncludeAttachments = true;
    STAGE_DESCRIBE(EmailServiceConfig, (BaseServiceConfig), FromEmail, SmtpHost, SmtpPort, Authorities, UseHTMLBody,
        IncludeAttachments)
};

class EmailService final : public BaseService<EmailServiceConfig> {
public:
    using Files = std::vector<std::filesystem::path>;

    // Many files go out in several letters, one after the other. `onEnded` runs once, whether they went or not; what
    // went wrong is an error in the log.
    void SendEmail(std::vector<std::string> to, const std::string& subject, const std::string& body, const Files& files,
        std::function<void()> onEnded);

    // For each letter those that find room in it. What is too large for any is left out, and an error in the log.
    static std::vector<Files> SplitAttachmentsToMaxEmailSize(const Files& files);
};

}  // namespace Engine
