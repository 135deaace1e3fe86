/*
 * Collects the features' handlers in one table, and translates between protobuf messages and the
 * bytes of requests and answers. Handlers objects fill the table when they are constructed; later,
 * a lookup by name gives the function to call, or null. Input that can't be parsed ends in a
 * Refusal. A page answers in the content type in which it was asked.
 */
#include "practice/handlers.h"

#include <google/protobuf/io/coded_stream.h>
#include <google/protobuf/io/zero_copy_stream_impl_lite.h>
#include <google/protobuf/util/json_util.h>

#include "practice/player.h"
#include "practice/server.h"

namespace practice {

namespace {

// Not one of the codes that make the client send a command again: the same bytes would fail again.
constexpr int BadRequest = 777;

// A local static exists from the first call on. Handlers objects in other source files register
// themselves before main, in no fixed order, so a global table might not be constructed yet.
std::map<std::string, Handler>& AllHandlers() {
    static std::map<std::string, Handler> table;
    return table;
}

// Also null if the name belongs to the other kind: FindPage("AceClaim") finds the entry, but it
// holds a CommandHandler.
template <class Answer>
const Answer* FindAnswer(const std::string& name) {
    const auto found = AllHandlers().find(name);
    return found == AllHandlers().end() ? nullptr : std::get_if<Answer>(&found->second.answer);
}

std::string ContentType(const stage::wire::Request& request) {
    const std::string type = stage::wire::FindHeader(request.headers, "Content-Type");
    return type.empty() ? "application/octet-stream" : type;
}

// A prefix is enough, so that "application/json; charset=utf-8" counts too.
bool IsJson(const std::string& contentType) { return contentType.starts_with("application/json"); }

}  // namespace

Handlers::Handlers(std::initializer_list<Handler> handlers) {
    for (const Handler& handler : handlers)
        if (!AllHandlers().emplace(handler.name, handler).second)
            throw std::logic_error("two handlers are registered for " + handler.name);
}

const CommandHandler* Handlers::FindCommand(const std::string& name) { return FindAnswer<CommandHandler>(name); }
const PageHandler* Handlers::FindPage(const std::string& path) { return FindAnswer<PageHandler>(path); }

void Decode(std::string_view bytes, google::protobuf::Message& message) {
    if (!message.ParseFromArray(bytes.data(), static_cast<int>(bytes.size()))) throw Refusal{BadRequest};
}

std::string Encode(const google::protobuf::Message& message) {
    std::string bytes;
    google::protobuf::io::StringOutputStream stream(&bytes);
    google::protobuf::io::CodedOutputStream output(&stream);
    // Otherwise, the entries of map fields could be written in a different order each time.
    output.SetSerializationDeterministic(true);
    message.SerializeToCodedStream(&output);
    // Without this, `bytes` could be returned with unused buffer space at its end, because the
    // stream's destructor runs only after the return.
    output.Trim();
    return bytes;
}

std::string EncodeForClient(const Server& server, const google::protobuf::Message& message) {
    if (!server.quirks.change) return Encode(message);
    const std::unique_ptr<google::protobuf::Message> told(message.New());
    told->CopyFrom(message);
    server.quirks.change(*told);
    return Encode(*told);
}

std::string EncodeForClient(const Player& player, const google::protobuf::Message& message) {
    return EncodeForClient(player.GetServer(), message);
}

void Decode(const stage::wire::Request& request, google::protobuf::Message& message) {
    // Accept only POST requests, so that no web page can use this server. Browsers add an Origin header to all POST
    // requests, but not to all GET requests, and the listener refuses requests with this header.
    if (request.method != "POST") throw Refusal{BadRequest};
    if (!IsJson(ContentType(request))) return Decode(request.body, message);
    google::protobuf::util::JsonParseOptions options;
    options.ignore_unknown_fields = true;
    if (!google::protobuf::util::JsonStringToMessage(request.body, &message, options).ok()) throw Refusal{BadRequest};
}

Player* FindAsker(Server& server, const stage::wire::Request& request) {
    constexpr std::string_view kind = "Bearer ";
    const std::string key = stage::wire::FindHeader(request.headers, "Authorization");
    return key.starts_with(kind) ? server.FindByJwt(key.substr(kind.size())) : nullptr;
}

stage::wire::Answer MakeAnswer(
    const Server& server, const stage::wire::Request& request, const google::protobuf::Message& message) {
    const std::string contentType = ContentType(request);
    stage::wire::Answer answer{.headers = {{"Content-Type", contentType}}};
    if (!IsJson(contentType)) {
        answer.body = EncodeForClient(server, message);
    } else if (!google::protobuf::util::MessageToJsonString(message, &answer.body).ok()) {
        answer.status = 500;
    }
    return answer;
}

}  // namespace practice
