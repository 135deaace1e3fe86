/*
 * Passes the client's log messages and the player's id to the crash reporting of Firebase. Nothing
 * reaches the SDK until FirebaseAppService reports that it is usable. OnFirebaseReady then
 * subscribes to the logs, if the configuration asks for it, and applies an id that was set
 * earlier.
 */
#include "framework/platform/crash_reports.h"

#include "framework/logs/debugger.h"
#include "framework/logs/logger_service.h"
#include "framework/platform/firebase_app_service.h"
#include "stage/system/format.h"

namespace Foundation {

STAGE_REGISTER(FirebaseCrashlyticsConfig);

namespace {

// Returns the parts of the message that aren't empty, one per line. Returns an empty string if there is only a
// category.
std::string ToText(const LogMessage& log) {
    // The category alone says nothing about a fault, so the subscriber gets an empty text and
    // skips the message.
    if (log.Text.empty() && log.Stack.empty() && log.MetaData.empty()) return {};
    std::string text;
    // The text "Boom" with the category "Net" gives the lines "Boom" and "[category] Net".
    for (const auto& [name, part] : {std::pair("", log.Text), std::pair("[meta] ", log.MetaData),
             std::pair("[category] ", log.Category), std::pair("[stack] ", log.Stack)})
        if (!part.empty()) (text += name).append(part) += '\n';
    return text;
}

}  // namespace

void FirebaseCrashlyticsService::Initialize() {
    _firebaseAppService = GetService<FirebaseAppService>();
    if (!_firebaseAppService) return Debugger::LogError("[Service][Crashlytics] FirebaseAppService not found");
    _firebaseAppService->Initialize(WhileAlive([this](bool isUsable) { OnFirebaseReady(isUsable); }));
}

void FirebaseCrashlyticsService::OnFirebaseReady(bool isUsable) {
    if (!isUsable)
        return Debugger::LogError("[Service][Crashlytics] Initialization failed — FirebaseApp unavailable or invalid.",
            stage::Format("Status={0}", _firebaseAppService->Status()));
    if (GetConfig().SendClientLogs) RegisterLogs();
    // Catches up on an id that SetCrashlyticsUserId could only remember because Firebase wasn't
    // ready.
    ApplyUserId();
}

void FirebaseCrashlyticsService::RegisterLogs() {
    const auto logger = GetService<LoggerService>();
    if (!logger) return;
    Keep(logger->OnLogReceivedEvent.Subscribe(
        [this](const LogMessage& log) { _firebaseAppService->Sdk().Log(std::string(log.Text) + '\n'); }));
    // Errors and exceptions are logged with their stack and metadata, other messages above with
    // their text alone.
    for (auto* const faults : {&logger->OnLogErrorReceivedEvent, &logger->OnLogExceptionReceivedEvent})
        Keep(faults->Subscribe([this](const LogMessage& log) {
            if (const std::string text = ToText(log); !text.empty()) _firebaseAppService->Sdk().Log(text);
        }));
}

void FirebaseCrashlyticsService::SetCrashlyticsUserId(const std::string& userId) {
    // Stored before the check, so that an early call isn't lost.
    _identifier = userId;
    if (_firebaseAppService && _firebaseAppService->IsInitialized()) ApplyUserId();
}

void FirebaseCrashlyticsService::ApplyUserId() const {
    if (HasUserId()) _firebaseAppService->Sdk().SetUserId(_identifier);
}

}  // namespace Foundation
