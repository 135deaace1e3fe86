// The client's log. Code of the client should use this class instead of the engine's functions.
//
// A message should begin with two tags, the layer and the area: "[Feature][Room] OnCardPurchased: no card in the
// answer". It should be the same in every call; ids, counts and server texts go into the metadata.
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
    // Logs the current exception. Call this in a catch block.
    static void LogException(std::string_view metaData = {}, std::string_view category = {});
    static void Assert(
        std::string_view message, bool condition, std::string_view metaData = {}, std::string_view category = {});

    // Whether messages are also written to the engine's log. If so, the log service reads errors there, and no longer
    // gets their metadata and category as separate values.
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

    // Resets the settings and removes all subscribers, because the client restarts in the same process.
    static void Reset();

private:
    static inline bool _isEnableLogs = false;
};

}  // namespace Foundation
