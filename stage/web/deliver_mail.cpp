/*
 * Sends one email by SMTP with libcurl, and blocks until the transfer has ended. DeliverMail hands
 * its arguments to TryToDeliver, which checks the header texts, builds the recipients, headers and
 * MIME parts, runs the transfer and returns the error text. curl keeps only pointers to the two
 * lists and the MIME tree, so they are freed after the transfer.
 */
#include <memory>

#include <curl/curl.h>

#include "stage/web/transfers.h"

namespace stage {

namespace {

constexpr long TimeoutSeconds = 120;

// Whether the text contains no line break. In a header, the text after a line break would be read as another header.
bool IsOneLine(const std::string& text) { return text.find_first_of("\r\n") == text.npos; }

std::string TryToDeliver(const MailServer& server, const Mail& mail) {
    // Checked before anything is allocated, so that the early return has nothing to free.
    bool isClean = IsOneLine(mail.subject) && IsOneLine(mail.from) && !mail.to.empty();
    for (const std::string& recipient : mail.to) isClean = isClean && IsOneLine(recipient);
    if (!isClean) return "The email has no recipient, or a line break in its subject or an address";

    const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> curl(curl_easy_init(), &curl_easy_cleanup);
    curl_slist *recipients = nullptr, *headers = nullptr;
    std::string to;
    for (const std::string& recipient : mail.to) {
        // Builds the addresses for the SMTP dialog and the visible "To" line together: "ann" and
        // "bob" give `<ann>` and `<bob>` here, and "ann, bob" in `to`. curl copies the string, so
        // a temporary is enough.
        recipients = curl_slist_append(recipients, ('<' + recipient + '>').c_str());
        to += (to.empty() ? "" : ", ") + recipient;
    }
    for (const std::string& header : {"From: " + mail.from, "To: " + to, "Subject: " + mail.subject})
        headers = curl_slist_append(headers, header.c_str());

    curl_mime* const letter = curl_mime_init(curl.get());
    curl_mimepart* part = curl_mime_addpart(letter);
    curl_mime_data(part, mail.body.data(), mail.body.size());
    curl_mime_type(part, mail.isHtml ? "text/html; charset=utf-8" : "text/plain; charset=utf-8");
    curl_mime_encoder(part, "quoted-printable");
    for (const auto& file : mail.attachments) {
        part = curl_mime_addpart(letter);
        // curl reads the file while it sends the mail, so the file must exist until then.
        curl_mime_filedata(part, file.c_str());
        curl_mime_encoder(part, "base64");
    }

    const std::string url = "smtp://" + server.host + ':' + std::to_string(server.port);
    curl_easy_setopt(curl.get(), CURLOPT_URL, url.c_str());
    curl_easy_setopt(curl.get(), CURLOPT_USE_SSL, static_cast<long>(CURLUSESSL_ALL));
    if (!server.authorities.empty()) curl_easy_setopt(curl.get(), CURLOPT_CAINFO, server.authorities.c_str());
    // Limits the whole transfer, including the connection and all attachments.
    curl_easy_setopt(curl.get(), CURLOPT_TIMEOUT, TimeoutSeconds);
    curl_easy_setopt(curl.get(), CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl.get(), CURLOPT_MAIL_FROM, ('<' + mail.from + '>').c_str());
    curl_easy_setopt(curl.get(), CURLOPT_MAIL_RCPT, recipients);
    curl_easy_setopt(curl.get(), CURLOPT_HTTPHEADER, headers);
    curl_easy_setopt(curl.get(), CURLOPT_MIMEPOST, letter);
    const CURLcode code = curl_easy_perform(curl.get());

    curl_mime_free(letter);
    curl_slist_free_all(headers);
    curl_slist_free_all(recipients);
    return code == CURLE_OK ? "" : curl_easy_strerror(code);
}

}  // namespace

// Overwrites `error` on success too, so an old text in it doesn't remain.
void DeliverMail(const MailServer& server, const Mail& mail, std::string& error) { error = TryToDeliver(server, mail); }

}  // namespace stage
