// The front through which all code of the client logs.
//
// A message begins with two tags, the layer and the area: "[Feature][Room] OnCardPurchased: no card in the answer".
// It stays the same from call to call; ids, counts and server texts go into the metadata.
#pragma once

#include <string>
#include <string_view>

#include "framework/engine.h"
#include "stage/core/event.h"

namespace Foundation {

class Debugger {
public:
    static void Log(std::string_view message, std::string_view metaData = {});
    static void LogError(std::string_view message, std::string_view metaData = {}, std::string_view category = {});
    // For catch blocks: logs what was just thrown.
    static void LogException(std::string_view metaData = {}, std::string_view category = {});
    static void Assert(
        std::string_view message, bool condition, std::string_view metaData = {}, std::string_view category = {});

    // On: everything goes to the engine's log, from where the log service picks it up. Off: errors reach the log
    // service only, with metadata and category kept apart.
    static bool IsEnableLogs() { return _isEnableLogs; }
    static void SetEnableLogs(bool enabled) { _isEnableLogs = enabled; }

    // Raised on the main thread only. Other threads always log through the engine.
    static inline stage::Event<std::string_view /*message*/, std::string_view /*metaData*/> OnLogReceived;
    static inline stage::Event<std::string_view /*message*/, std::string_view /*metaData*/,
        std::string_view /*category*/>
        OnErrorReceived;
    static inline stage::Event<std::string_view /*exception*/, std::string_view /*metaData*/,
        std::string_view /*category*/>
        OnExceptionReceived;

    static std::string CombineLogMeta(std::string_view message, std::string_view metaData);

    // Forgets settings and listeners: the client starts anew inside the same process.
    static void Reset();

private:
    static inline bool _isEnableLogs = false;
};

}  // namespace Foundation
