/*
 * Sends files by email, spread over as many letters as the size limit requires. SendEmail prepares
 * all letters first and puts them into a shared state. SendNext then sends one, and its callback
 * sends the next, so that no two are under way at once. The callbacks keep the shared state alive,
 * so it doesn't depend on the service.
 */
#include "game/tools/email_service.h"

#include "framework/logs/debugger.h"
#include "stage/net/mail.h"

namespace Engine {

STAGE_REGISTER(EmailServiceConfig);

namespace {

// Bytes. The attachments of one email must stay below this.
constexpr std::uintmax_t MaxAttachmentsSize = 24 * 1024 * 1024;

struct Letters {
    stage::MailServer Server;
    // The emails that still have to be sent, in reverse order: the last one is sent first.
    std::vector<stage::Mail> Waiting;
    std::function<void()> OnEnded;
};

void SendNext(const std::shared_ptr<Letters>& letters) {
    // This is reached after the last letter, but also right away if no file was accepted, so that
    // the caller is told in both cases.
    if (letters->Waiting.empty()) return letters->OnEnded();
    stage::Mail mail = std::move(letters->Waiting.back());
    letters->Waiting.pop_back();
    stage::SendMail(letters->Server, std::move(mail), stage::InAnyCase([letters](const std::string& error) {
        if (error.empty()) return SendNext(letters);
        Debugger::LogError("EmailService: Email failed:" + error);
        letters->OnEnded();
    }));
}

}  // namespace

std::vector<EmailService::Files> EmailService::SplitAttachmentsToMaxEmailSize(const Files& files) {
    std::vector<Files> letters;
    // Start as if a letter were already full, so that the first accepted file, even an empty one,
    // opens a letter before `back()` is used.
    std::uintmax_t total = MaxAttachmentsSize;
    for (const auto& file : files) {
        std::error_code error;
        const std::uintmax_t size = std::filesystem::file_size(file, error);
        if (error || size >= MaxAttachmentsSize) {
            Debugger::LogError("EmailService: Add attachment failed for file: " + file.string() + ", " +
                               (error ? error.message() : "it is too large"));
            continue;
        }
        // Files of 10, 10 and 5 MB make two letters: the first file opens one, the second brings
        // it to 20, and the third would bring it to 25, so it opens another.
        if (total + size >= MaxAttachmentsSize) {
            letters.emplace_back();
            total = 0;
        }
        total += size;
        letters.back().push_back(file);
    }
    return letters;
}

void EmailService::SendEmail(std::vector<std::string> to, const std::string& subject, const std::string& body,
    const Files& files, std::function<void()> onEnded) {
    const EmailServiceConfig& config = GetConfig();
    const stage::Mail mail{
        .from = config.FromEmail, .to = std::move(to), .subject = subject, .body = body, .isHtml = config.UseHTMLBody};
    const auto letters = std::make_shared<Letters>();
    letters->Server = {config.SmtpHost, config.SmtpPort, config.Authorities};
    letters->OnEnded = std::move(onEnded);
    if (files.empty() || !config.IncludeAttachments) {
        letters->Waiting.push_back(mail);
    } else {
        const auto groups = SplitAttachmentsToMaxEmailSize(files);
        // Go from the last group to the first, because SendNext takes letters from the back. Three
        // groups are stored as 3/3, 2/3, 1/3 and sent as 1/3, 2/3, 3/3.
        for (std::size_t k = groups.size(); k > 0; --k) {
            stage::Mail& letter = letters->Waiting.emplace_back(mail);
            letter.subject = std::to_string(k) + "/" + std::to_string(groups.size()) + subject;
            letter.attachments = groups[k - 1];
        }
    }
    SendNext(letters);
}

}  // namespace Engine
