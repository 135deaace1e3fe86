// The TCP stream that WebSockets use. It collects everything that is written at the same moment, and sends it in one
// piece. If a server made a system call for each message, these calls would take longer than all its other work.
// Include this only in .cpp files, because it takes a long time to compile.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include <boost/beast/core/buffers_to_string.hpp>
#include <boost/beast/core/tcp_stream.hpp>
#include <boost/beast/websocket/teardown.hpp>

namespace stage::wire {

class GatheringStream : public boost::beast::tcp_stream {
public:
    using Error = boost::system::error_code;
    // Called when the data has been sent. Has to keep the stream's owner in memory until then.
    using WhenSent = std::function<void(Error error)>;

    using basic_stream::basic_stream;

    // Adds data to the next piece that will be sent. Add a whole frame before returning to the event loop: after that,
    // the library may add frames of its own.
    void Gather(std::string_view text, WhenSent whenSent = {});
    bool IsSending() const { return _isSending; }

    // The library calls this to write. Adds the data to the next piece.
    template <class Buffers, class Handler>
    auto async_write_some(const Buffers& buffers, Handler&& handler) {
        return boost::asio::async_initiate<Handler, void(Error, std::size_t)>(
            [this](auto callback, const Buffers& written) {
                const std::string text = boost::beast::buffers_to_string(written);
                Gather(text, [kept = std::make_shared<decltype(callback)>(std::move(callback)), size = text.size()](
                                 Error error) { std::move (*kept)(error, error ? 0 : size); });
            },
            handler, buffers);
    }

private:
    struct Moment {
        std::string text;
        std::vector<WhenSent> whenSent;
        std::shared_ptr<Moment> next;
    };

    void Send(std::shared_ptr<Moment> moment);

    bool _isSending = false;
    // The piece that is being sent, and the next one. Only the pending operation keeps them in memory, so that they end
    // with the connection.
    std::weak_ptr<Moment> _leaving, _gathered;
};

template <class Handler>
void async_teardown(boost::beast::role_type role, GatheringStream& stream, Handler&& handler) {
    boost::beast::async_teardown(role, static_cast<boost::beast::tcp_stream&>(stream), std::forward<Handler>(handler));
}

}  // namespace stage::wire
