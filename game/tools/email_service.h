// Mails logs and other files to the developers.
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
    // The path of a file with certificates to trust instead of the system's.
    std::string Authorities;
    bool UseHTMLBody = true;
    bool IncludeAttachments = true;
    STAGE_DESCRIBE(EmailServiceConfig, (BaseServiceConfig), FromEmail, SmtpHost, SmtpPort, Authorities, UseHTMLBody,
        IncludeAttachments)
};

class EmailService final : public BaseService<EmailServiceConfig> {
public:
    using Files = std::vector<std::filesystem::path>;

    // Sends several emails, one after the other, if the files are too large for one. Sends none if each file is too
    // large by itself. Stops at the first failure, which is logged as an error. Calls `onEnded` once in any case.
    void SendEmail(std::vector<std::string> to, const std::string& subject, const std::string& body, const Files& files,
        std::function<void()> onEnded);

    // Returns the files for each email. A file that is too large for any is left out and logged as an error.
    static std::vector<Files> SplitAttachmentsToMaxEmailSize(const Files& files);
};

}  // namespace Engine
