/*
 * Posts JSON to the practice server and hands the parsed answer to the caller, and gives out the
 * link that opened the game. Each running request is kept in _requests until it ends.
 */
#include "framework/platform/partners/practice_connection.h"

#include "stage/core/json.h"
#include "stage/core/stage.h"
#include "stage/net/web_request.h"
#include "stage/system/device.h"
#include "stage/wire/address.h"

namespace Foundation {

namespace {

constexpr double AnswerSeconds = 10;

// The link that opened the game. It is kept when the client restarts.
struct OpenedLink {
    explicit OpenedLink(stage::Stage& stage) : Address(stage.Get<stage::Device>().OpenedLink()) {}
    std::string Address;
};

}  // namespace

PracticeConnection::~PracticeConnection() = default;

void PracticeConnection::SendMessage(
    const std::string& path, const stage::Json& message, std::function<void(const stage::Json& answer)> onAnswer) {
    const auto request = std::make_shared<stage::WebRequest>(_address + path, "POST");
    request->SetBody(stage::JsonText(message), "application/json");
    request->SetTimeout(AnswerSeconds);
    _requests.insert(request);
    // The callback holds only a weak pointer, because a shared one would make the request own
    // itself.
    request->Send(stage::InAnyCase([this, key = std::weak_ptr(request), onAnswer = std::move(onAnswer)] {
        // This keeps the request alive after it is erased, since its result and data are still
        // read below.
        const auto ended = key.lock();
        _requests.erase(ended);
        const bool isAnswered = ended->Result() == stage::WebResult::Success;
        // Malformed text is discarded without an exception, and reaches the caller as null, like a
        // failed request.
        const stage::Json answer = isAnswered ? stage::Json::parse(ended->Data(), nullptr, false) : stage::Json();
        if (onAnswer) onAnswer(answer.is_discarded() ? stage::Json() : answer);
    }));
}

std::optional<stage::Json> TakeOpenedLink(std::string_view kind) {
    std::string& address = stage::Get<OpenedLink>().Address;
    const std::string beginning = "pellavo://" + std::string(kind) + "?";
    // A link of another kind stays in place for the caller that asks for that kind.
    if (!address.starts_with(beginning)) return std::nullopt;
    stage::Json parameters = stage::Json::object();
    for (const auto& [name, value] : stage::wire::ParseQuery(address.substr(beginning.size())))
        parameters[name] = value;
    address.clear();
    return parameters;
}

}  // namespace Foundation
