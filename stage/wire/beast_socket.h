// A WebSocket on real sockets, for both ends. Heavy: for sources only.
#pragma once

#include <deque>
#include <memory>

#include <boost/beast/core.hpp>
#include <boost/beast/websocket.hpp>

#include "stage/wire/transport.h"

namespace stage::wire {

// Lives as long as something is on its way: the reading that never stops holds it, its user does not. So it ends with
// the io_context, and whoever still has a BeastEnd then holds an empty shell.
template <class Stream>
class BeastConnection final : public std::enable_shared_from_this<BeastConnection<Stream>> {
public:
    template <class... Args>
    explicit BeastConnection(Args&&... args) : stream(std::forward<Args>(args)...) {
        using Options = boost::beast::websocket::stream_base;
        constexpr std::size_t LargestMessage = 16 << 20;
        stream.read_message_max(LargestMessage);
        // Socket.IO has pings of its own, so only the greeting and the good-bye are timed here.
        stream.set_option(Options::timeout{std::chrono::seconds(30), Options::none(), false});
    }

    // Reads on before it tells, so that a handler that throws ends nothing.
    void Read() {
        stream.async_read(_incoming, [self = this->shared_from_this()](boost::system::error_code error, std::size_t) {
            if (error) return self->Fail(error);
            Frame frame{boost::beast::buffers_to_string(self->_incoming.data()), self->stream.got_binary()};
            self->_incoming.consume(self->_incoming.size());
            self->Read();
            const auto user = self->end.lock();
            if (user && user->onMessage) user->onMessage(std::move(frame));
        });
    }

    void Send(Frame frame) {
        _outgoing.push_back(std::move(frame));
        if (_outgoing.size() == 1) Write();
    }

    // Says good-bye after everything else was said.
    void Close() {
        _isClosing = true;
        if (!_outgoing.empty()) return;
        if (!stream.is_open()) return boost::beast::get_lowest_layer(stream).close();
        stream.async_close(boost::beast::websocket::close_code::normal,
                           [self = this->shared_from_this()](boost::system::error_code) {});
    }

    void Fail(boost::system::error_code error) {
        boost::beast::get_lowest_layer(stream).close();
        const auto user = end.lock();
        if (!user) return;
        if (const auto handler = std::exchange(user->onClose, nullptr)) handler(error.message());
    }

    boost::beast::websocket::stream<Stream> stream;
    std::weak_ptr<WebSocket> end;

private:
    void Write() {
        stream.binary(_outgoing.front().isBinary);
        stream.async_write(boost::asio::buffer(_outgoing.front().data),
                           [self = this->shared_from_this()](boost::system::error_code error, std::size_t) {
                               // Reading fails too, and tells.
                               if (error) return;
                               self->_outgoing.pop_front();
                               if (!self->_outgoing.empty()) return self->Write();
                               if (self->_isClosing) self->Close();
                           });
    }

    boost::beast::flat_buffer _incoming;
    std::deque<Frame> _outgoing;
    bool _isClosing = false;
};

// What the user of a WebSocket holds.
template <class Stream>
class BeastEnd final : public WebSocket {
public:
    explicit BeastEnd(const std::shared_ptr<BeastConnection<Stream>>& connection) : _connection(connection) {}
    ~BeastEnd() override {
        if (const auto connection = _connection.lock()) connection->Close();
    }
    void Send(Frame frame) override {
        if (const auto connection = _connection.lock()) connection->Send(std::move(frame));
    }

private:
    const std::weak_ptr<BeastConnection<Stream>> _connection;
};

}  // namespace stage::wire
