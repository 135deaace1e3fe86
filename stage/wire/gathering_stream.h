// What WebSockets stand on. All that is written in one moment leaves in one piece: a server tells many people many
// things at once, and a system call for each of them would take longer than all else. Heavy: for sources only.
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
    // Holds whoever owns the stream.
    using WhenSent = std::function<void(Error error)>;

    using basic_stream::basic_stream;

    // Whole frames only: the library has something of its own to say in between.
    void Gather(std::string_view text, WhenSent whenSent = {});
    bool IsSending() const { return _isSending; }

    // For the library.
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
    // Held by what is on its way, so that nothing outlives the connection's end.
    std::weak_ptr<Moment> _leaving, _gathered;
};

template <class Handler>
void async_teardown(boost::beast::role_type role, GatheringStream& stream, Handler&& handler) {
    boost::beast::async_teardown(role, static_cast<boost::beast::tcp_stream&>(stream), std::forward<Handler>(handler));
}

}  // namespace stage::wire
