/*
 * Plays Firebase through the practice server. Events and checks are sent as messages, while Log
 * only adds to the notes of the crash recorder. These notes reach the server at a later start,
 * when the constructor finds the crash file and sends it. Tokens and opened notifications are
 * passed on to listeners through two events.
 */
#include "framework/platform/partners/practice_firebase_sdk.h"

#include "framework/platform/partners/crash_recorder.h"
#include "stage/core/json.h"
#include "stage/core/stage.h"
#include "stage/system/device.h"
#include "stage/system/files.h"
#include "stage/system/folders.h"

namespace Foundation {

using stage::Json;

namespace {

std::filesystem::path CrashFile() { return stage::Get<stage::Folders>().Logs() / "crash.txt"; }

}  // namespace

PracticeFirebaseSdk::PracticeFirebaseSdk(std::string address) : _connection(std::move(address)) {
    // Read the old report before recording starts, because a new crash overwrites the same file.
    SendEarlierCrash();
    // Don't record crashes in tests: no later start would report them.
    if (!stage::Stage::Current().Options().drivenClocks) StartCrashRecorder(CrashFile());
}

void PracticeFirebaseSdk::SendEarlierCrash() {
    if (const auto crash = stage::ReadFile(CrashFile()))
        _connection.SendMessage("/firebase/crash", *crash, [](const Json& answer) {
            // The file is removed only after an answer. If the server can't be reached, the report
            // is sent again at the next start.
            if (!answer.is_null()) std::filesystem::remove(CrashFile());
        });
}

void PracticeFirebaseSdk::CheckAndFixDependencies(std::function<void(DependencyStatus status)> onChecked) {
    _connection.SendMessage("/firebase/check", Json::object(), [onChecked = std::move(onChecked)](const Json& answer) {
        // The content of the answer doesn't matter: anything but null means that the server is
        // there.
        onChecked(answer.is_null() ? DependencyStatus::UnavailableOther : DependencyStatus::Available);
    });
}

std::optional<FirebaseApp> PracticeFirebaseSdk::DefaultInstance() const {
    return FirebaseApp{.Name = "[DEFAULT]", .ProjectId = "pellavo-practice", .AppId = "practice"};
}

void PracticeFirebaseSdk::Log(const std::string& text) { NoteForCrash(text); }

void PracticeFirebaseSdk::LogEvent(const std::string& name, const Parameters& parameters) {
    Json values = Json::object();
    for (const auto& [key, value] : parameters)
        std::visit([&, &member = key](const auto& plain) { values[member] = plain; }, value);
    _connection.SendMessage("/firebase/event", {{"name", name}, {"parameters", values}});
}

stage::Subscription PracticeFirebaseSdk::OnTokenReceived(std::function<void(const std::string& token)> listener) {
    // Each new listener causes another request, and its answer is raised for all listeners, so
    // earlier ones can receive the token again.
    _connection.SendMessage(
        "/firebase/token", {{"device", stage::Get<stage::Device>().Id()}}, [this](const Json& answer) {
            if (answer.is_string()) _onTokenReceived.Raise(answer.get<std::string>());
        });
    return _onTokenReceived.Subscribe(std::move(listener));
}

stage::Subscription PracticeFirebaseSdk::OnMessageReceived(
    std::function<void(const FirebaseMessage& message)> listener) {
    // Only the first call after a notification finds the link. The message is raised even if the
    // server doesn't answer, since the player has opened the notification anyway.
    if (const auto link = TakeOpenedLink("notification"))
        _connection.SendMessage("/firebase/opened", *link,
            [this, message = FirebaseMessage{true, link->get<std::map<std::string, std::string>>()}](
                const Json&) { _onMessageReceived.Raise(message); });
    return _onMessageReceived.Subscribe(std::move(listener));
}

}  // namespace Foundation
