/*
 * Runs web requests on one libcurl multi handle that all transfers of a client share. Send creates
 * a Transfer, which sets up its own easy handle and joins the multi handle; the data then moves
 * while Poll runs. During this, curl calls back into the Transfer, which collects the headers and
 * body and updates the progress in the Exchange. Poll then calls End on finished transfers, which
 * passes the answer or failure to the Exchange's handler. Dropping the pointer that Send returned
 * cancels the transfer without calling a handler.
 */
#include "stage/web/transfers.h"

#include <curl/curl.h>

namespace stage {

namespace {

// In bytes: 256 * 1,048,576 = 268,435,456. A body of exactly this size is still accepted.
constexpr std::size_t LargestAnswer = 256u << 20;

std::string Describe(CURLcode code) {
    switch (code) {
        case CURLE_COULDNT_RESOLVE_HOST: return "Cannot resolve destination host";
        case CURLE_COULDNT_CONNECT: return "Cannot connect to destination host";
        case CURLE_PEER_FAILED_VERIFICATION: return "The certificate of the destination host is not trusted";
        case CURLE_FILESIZE_EXCEEDED: return "The answer is too large";
        default: return curl_easy_strerror(code);
    }
}

// Separates answers that can't be used from failures to get one. Codes that aren't listed, such as
// a timeout, count as a missing connection in End.
bool IsBadAnswer(CURLcode code) {
    switch (code) {
        case CURLE_BAD_CONTENT_ENCODING:
        case CURLE_FILESIZE_EXCEEDED:
        case CURLE_TOO_MANY_REDIRECTS:
        case CURLE_WEIRD_SERVER_REPLY:
        case CURLE_WRITE_ERROR: return true;
        default: return false;
    }
}

// Owns the easy handle and the header list. It must stay at one address, because curl stores
// `this` and a pointer to the body of `_request`.
class Transfer final : public std::enable_shared_from_this<Transfer> {
public:
    Transfer(
        std::shared_ptr<void> multi, wire::Request request, wire::Exchange& exchange, const std::string& authorities)
        : _multi(std::move(multi)), _easy(curl_easy_init()), _request(std::move(request)), _exchange(exchange) {
        for (const auto& [name, value] : _request.headers)
            // The semicolon is curl's way to send an empty value.
            AddHeader(value.empty() ? name + ';' : name + ": " + value);
        // A name without a value keeps curl from sending this header. With it, curl would wait a second before it sends
        // a large body to a server that doesn't know the header.
        AddHeader("Expect:");

        Set(CURLOPT_URL, _request.url.c_str());
        // This and the next option limit the first address and redirections separately. Without
        // the second, a redirection could lead to other protocols, such as FTP.
        Set(CURLOPT_PROTOCOLS_STR, "http,https");
        Set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
        Set(CURLOPT_FOLLOWLOCATION, 1L);
        // One more redirection ends the transfer with CURLE_TOO_MANY_REDIRECTS, which is reported
        // as a bad answer.
        Set(CURLOPT_MAXREDIRS, 10L);
        Set(CURLOPT_ACCEPT_ENCODING, "");
        Set(CURLOPT_HTTPHEADER, _headers);
        Set(CURLOPT_NOSIGNAL, 1L);
        Set(CURLOPT_QUICK_EXIT, 1L);
        if (!authorities.empty()) Set(CURLOPT_CAINFO, authorities.c_str());
        SetBody();

        // Poll gets only the easy handle from curl, and finds the Transfer through this pointer.
        Set(CURLOPT_PRIVATE, this);
        Set(CURLOPT_HEADERDATA, this);
        // The plus sign turns the lambda into a plain function pointer. It is needed because
        // curl_easy_setopt takes variable arguments and wouldn't convert the lambda itself.
        Set(
            CURLOPT_HEADERFUNCTION, +[](char* text, std::size_t size, std::size_t count, void* self) {
                static_cast<Transfer*>(self)->TakeHeader({text, size * count});
                return size * count;
            });
        Set(CURLOPT_WRITEDATA, this);
        Set(
            CURLOPT_WRITEFUNCTION, +[](char* data, std::size_t size, std::size_t count, void* self) {
                // Returning fewer bytes than curl has passed makes it stop with CURLE_WRITE_ERROR.
                return static_cast<Transfer*>(self)->TakeBody({data, size * count}) ? size * count : 0;
            });
        // Progress is off by default, and curl wouldn't call the function below.
        Set(CURLOPT_NOPROGRESS, 0L);
        Set(CURLOPT_XFERINFODATA, this);
        Set(
            CURLOPT_XFERINFOFUNCTION, +[](void* self, curl_off_t total, curl_off_t now, curl_off_t, curl_off_t) {
                static_cast<Transfer*>(self)->_exchange.received = static_cast<std::uint64_t>(now);
                // Stays 0 while the size of the answer is unknown.
                static_cast<Transfer*>(self)->_exchange.total = static_cast<std::uint64_t>(total);
                return 0;
            });
    }

    ~Transfer() {
        // The easy handle has to leave the multi handle before its cleanup. After End it has left
        // already, and removing it again does nothing. `_multi` is still valid here, because
        // members are released after this body.
        curl_multi_remove_handle(_multi.get(), _easy);
        curl_easy_cleanup(_easy);
        curl_slist_free_all(_headers);
    }

    void Start() { curl_multi_add_handle(_multi.get(), _easy); }

    void End(CURLcode code) {
        // Release the connection first, so that a request made by the handler can use it.
        curl_multi_remove_handle(_multi.get(), _easy);
        // This means that an HTTP answer has arrived, whatever its status: a 404 also goes to
        // `onAnswer`.
        if (code == CURLE_OK) {
            long status = 0;
            curl_easy_getinfo(_easy, CURLINFO_RESPONSE_CODE, &status);
            _answer.status = static_cast<int>(status);
            // Takes the handler out of the exchange before calling it, so that it runs at most
            // once and may itself set up the exchange anew.
            if (const auto handler = std::exchange(_exchange.onAnswer, nullptr)) handler(std::move(_answer));
            return;
        }
        // curl only knows that TakeBody has refused data, and reports a write error. Restore the
        // real reason.
        if (_isTooLarge) code = CURLE_FILESIZE_EXCEEDED;
        Fail(IsBadAnswer(code) ? wire::Failure::BadAnswer : wire::Failure::NoConnection, Describe(code));
    }

    void Fail(wire::Failure failure, const std::string& reason) {
        if (const auto handler = std::exchange(_exchange.onFailure, nullptr)) handler(failure, reason);
    }

private:
    // curl_easy_setopt can't check or convert its value, so T must be exactly the type that the
    // option expects. This is why numbers are passed as 1L or curl_off_t, not as int.
    template <class T>
    void Set(CURLoption option, T value) {
        curl_easy_setopt(_easy, option, value);
    }

    void AddHeader(const std::string& line) { _headers = curl_slist_append(_headers, line.c_str()); }

    // Chooses the method by what is sent. A "GET" without a body sets nothing, as it is curl's
    // default. A "PUT" with a body is set up like a POST, and then only the name of the method is
    // replaced. "HEAD" needs its own option, or curl would wait for a body that never comes.
    void SetBody() {
        const std::string& method = _request.method;
        if (method == "HEAD") return Set(CURLOPT_NOBODY, 1L);
        if (method == "POST" || !_request.body.empty()) {
            Set(CURLOPT_POST, 1L);
            Set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(_request.body.size()));
            // curl doesn't copy this data, but reads it from `_request` during the transfer. The
            // size is set separately, so the body may contain null bytes.
            Set(CURLOPT_POSTFIELDS, _request.body.data());
        }
        if (method != "GET" && method != "POST") Set(CURLOPT_CUSTOMREQUEST, method.c_str());
    }

    // Gets one line at a time, including the status line and the blank line at the end, which have
    // no header to store. "Content-Type: text/html\r\n" becomes the pair "Content-Type" and
    // "text/html". Repeated names stay separate entries in their order.
    void TakeHeader(std::string_view line) {
        // After a redirection, a new set of headers begins.
        if (line.starts_with("HTTP/")) _answer = {};
        const std::size_t colon = line.find(':');
        if (colon == line.npos) return;
        std::string_view value = line.substr(colon + 1);
        value.remove_prefix(std::min(value.find_first_not_of(" \t"), value.size()));
        // If nothing but white space is left, the search returns npos, and npos + 1 wraps around
        // to 0: the value becomes empty.
        value = value.substr(0, value.find_last_not_of(" \t\r\n") + 1);
        _answer.headers.emplace_back(line.substr(0, colon), value);
    }

    bool TakeBody(std::string_view data) {
        // Tests the size before appending, so the stored body never exceeds the limit.
        _isTooLarge = _answer.body.size() + data.size() > LargestAnswer;
        if (!_isTooLarge) _answer.body += data;
        return !_isTooLarge;
    }

    const std::shared_ptr<void> _multi;
    CURL* const _easy;
    const wire::Request _request;
    // Belongs to the caller, and must exist for as long as this transfer, since the progress
    // callback writes to it.
    wire::Exchange& _exchange;
    curl_slist* _headers = nullptr;
    wire::Answer _answer;
    bool _isTooLarge = false;
};

class Transfers final : public WebTransfers {
public:
    explicit Transfers(std::string authorities) : _authorities(std::move(authorities)) {}

    // The returned pointer is the only owner of the transfer. Although its type is void, releasing
    // it runs Transfer's destructor.
    std::shared_ptr<void> Send(wire::Request request, wire::Exchange& exchange) override {
        auto transfer = std::make_shared<Transfer>(_multi, std::move(request), exchange, _authorities);
        transfer->Start();
        return transfer;
    }

    // Does what is possible without waiting, so it has to be called repeatedly. Finished transfers
    // are collected first and ended afterwards, because End changes the multi handle and its
    // handlers may send new requests.
    void Poll() override {
        int running = 0;
        curl_multi_perform(_multi.get(), &running);
        std::vector<std::pair<std::weak_ptr<Transfer>, CURLcode>> ended;
        int left = 0;
        while (const CURLMsg* message = curl_multi_info_read(_multi.get(), &left)) {
            if (message->msg != CURLMSG_DONE) continue;
            Transfer* transfer = nullptr;
            curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
            ended.emplace_back(transfer->weak_from_this(), message->data.result);
        }
        // Check each transfer: a handler may destroy others that have ended too.
        for (const auto& [weak, code] : ended)
            if (const auto transfer = weak.lock()) transfer->End(code);
    }

private:
    // Shared, because transfers may exist for longer than this client.
    const std::shared_ptr<void> _multi{curl_multi_init(), &curl_multi_cleanup};
    const std::string _authorities;
};

}  // namespace

WebTransfers* OpenWebTransfers(const std::string& authorities) {
    // Being static, this runs once, at the first call, and before the constructor below creates a
    // multi handle.
    static const CURLcode started = curl_global_init(CURL_GLOBAL_DEFAULT);
    (void)started;
    return new Transfers(authorities);
}

}  // namespace stage
