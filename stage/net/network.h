// The device's network. Everything that arrives is passed on at the start of a frame, on the main thread.
#pragma once

#include <memory>

#include "stage/core/enum.h"
#include "stage/core/event.h"
#include "stage/wire/transport.h"

namespace stage {

class Clock;
class Stage;

// Web requests are logged if their result has this level or a worse one.
enum class WebLogLevel { All, Information, Warning, Error, Exception, None };
BOOST_DESCRIBE_ENUM(WebLogLevel, All, Information, Warning, Error, Exception, None)

class Network {
public:
    explicit Network(Stage& stage);

    // Returns the connection to the network. It consists of real sockets, unless Use has replaced them, for example
    // with a network in memory for a test.
    wire::Transport& Transport();
    void Use(std::shared_ptr<wire::Transport> transport) { _transport = std::move(transport); }

    // Whether the device is connected to a network. The servers may still be unreachable.
    bool IsReachable() { return Transport().IsReachable(); }

    WebLogLevel LogLevel() const { return _logLevel; }
    void SetLogLevel(WebLogLevel level) { _logLevel = level; }

    // Raised in each frame, after the data that has arrived was passed on. Requests and connections then check their
    // time-outs.
    Event<> OnPolled;

private:
    void Poll();

    Clock& _clock;
    std::shared_ptr<wire::Transport> _transport;
    Subscription _frame;
    WebLogLevel _logLevel = WebLogLevel::None;
};

}  // namespace stage
