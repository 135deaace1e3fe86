// The device's way out. Whatever arrives is handed on at the start of a frame, on the main thread.
#pragma once

#include <memory>

#include "stage/core/enum.h"
#include "stage/core/event.h"
#include "stage/wire/transport.h"

namespace stage {

class Clock;
class Stage;

// Which ends of web requests are written down: those of this kind, and worse ones.
enum class WebLogLevel { All, Information, Warning, Error, Exception, None };
BOOST_DESCRIBE_ENUM(WebLogLevel, All, Information, Warning, Error, Exception, None)

class Network {
public:
    explicit Network(Stage& stage);

    // Real sockets, until a test puts a network in memory in their place.
    wire::Transport& Transport();
    void Use(std::shared_ptr<wire::Transport> transport) { _transport = std::move(transport); }

    // Whether the device has a network at all, which says nothing about the servers behind it.
    bool IsReachable() { return Transport().IsReachable(); }

    WebLogLevel LogLevel() const { return _logLevel; }
    void SetLogLevel(WebLogLevel level) { _logLevel = level; }

    // After everything of this frame has arrived: time-outs are due now.
    Event<> OnPolled;

private:
    void Poll();

    Clock& _clock;
    std::shared_ptr<wire::Transport> _transport;
    Subscription _frame;
    WebLogLevel _logLevel = WebLogLevel::None;
};

}  // namespace stage
