// A WebSocket over a real connection, for client and server. Include this only in .cpp files, because it takes a long
// time to compile.
#pragma once

#include <deque>
#include <functional>
#include <memory>

#include <boost/beast/core.hpp>
#include <boost/beast/websocket.hpp>

#include "stage/wire/gathering_stream.h"
#include "stage/wire/transport.h"

namespace stage::wire {

// Returns the header of a message that isn't masked.
std::string HeadOf(const Frame& frame);

// The connection behind a WebSocket. Its pending reads and writes keep it in memory until it has closed, or until the
// io_context is destroyed. The user of the socket holds only a BeastEnd, which does nothing once the connection has
// ended.
template <class Stream>
class BeastConnection final : public std::enable_shared_from_this<BeastConnection<Stream>> {
public:
    template <class... Args>
    explicit BeastConnection(Args&&... args) : stream(std::forward<Args>(args)...) {
        using Options = boost::beast::websocket::stream_base;
        constexpr std::size_t LargestMessage = 16 << 20;
        stream.read_message_max(LargestMessage);
        // Set time-outs only for opening and closing the connection: Socket.IO has pings of its own.
        stream.set_option(Options::timeout{std::chrono::seconds(30), Options::none(), false});
    }

    // Begins the client's WebSocket handshake. Call this once the client is connected.
    void StartHandshake(const std::string& host, const std::string& target);
    // Begins the next read before it calls the handler. Otherwise, an exception in the handler would end all reading.
    void Read();
    void Send(Frame frame);
    // Closes the connection when everything has been sent.
    void Close();
    void Fail(boost::system::error_code error);

    boost::beast::websocket::stream<Stream> stream;
    std::weak_ptr<WebSocket> end;
    // Runs the callbacks of the socket's user. By default, they run immediately. BeastClient sets a function that
    // delays them until it is polled.
    std::function<void(std::function<void()> event)> dispatch = [](const std::function<void()>& event) { event(); };
    // Whether this is the client's end, which has to mask its messages.
    bool isClient = false;

private:
    // Sends the frame that closes a WebSocket. Don't use the library's own function: it would also wait for the other
    // side's answer, and would fail if that side sends invalid frames.
    void SendCloseFrame();
    // Reads until the other side has closed the connection. If this side closed it before reading everything, the other
    // side might not receive the last messages from here.
    void ReadUntilClosed();
    void Write();

    boost::beast::flat_buffer _incoming;
    std::deque<Frame> _outgoing;
    bool _isClosing = false, _isLeaving = false;
};

template <class Stream>
void BeastConnection<Stream>::StartHandshake(const std::string& host, const std::string& target) {
    boost::beast::get_lowest_layer(stream).expires_never();
    stream.async_handshake(host, target, [self = this->shared_from_this()](boost::system::error_code error) {
        if (error) return self->Fail(error);
        self->Read();
        self->dispatch([self] {
            const auto user = self->end.lock();
            if (user && user->onOpen) user->onOpen();
        });
    });
}

template <class Stream>
void BeastConnection<Stream>::Read() {
    stream.async_read(_incoming, [self = this->shared_from_this()](boost::system::error_code error, std::size_t) {
        if (self->_isLeaving) return self->SendCloseFrame();
        if (error) return self->Fail(error);
        Frame frame{boost::beast::buffers_to_string(self->_incoming.data()), self->stream.got_binary()};
        self->_incoming.consume(self->_incoming.size());
        self->Read();
        self->dispatch([self, frame = std::move(frame)]() mutable {
            const auto user = self->end.lock();
            if (user && user->onMessage) user->onMessage(std::move(frame));
        });
    });
}

template <class Stream>
void BeastConnection<Stream>::Send(Frame frame) {
    if (isClient) {
        _outgoing.push_back(std::move(frame));
        if (_outgoing.size() == 1) Write();
        return;
    }
    // A server doesn't mask its messages, so they can be put together here. The library would send them one by one.
    auto& tcp = boost::beast::get_lowest_layer(stream);
    tcp.Gather(HeadOf(frame));
    tcp.Gather(frame.data, [self = this->shared_from_this()](boost::system::error_code error) {
        if (!error && self->_isClosing) self->Close();
    });
}

template <class Stream>
void BeastConnection<Stream>::Close() {
    _isClosing = true;
    auto& tcp = boost::beast::get_lowest_layer(stream);
    if (!_outgoing.empty() || tcp.IsSending()) return;
    if (!stream.is_open()) return tcp.close();
    // Cancel the pending read. Its handler then calls SendCloseFrame.
    _isLeaving = true;
    tcp.cancel();
}

template <class Stream>
void BeastConnection<Stream>::Fail(boost::system::error_code error) {
    boost::beast::get_lowest_layer(stream).close();
    dispatch([self = this->shared_from_this(), error] {
        const auto user = self->end.lock();
        if (!user) return;
        if (const auto handler = std::exchange(user->onClose, nullptr)) handler(error.message());
    });
}

template <class Stream>
void BeastConnection<Stream>::SendCloseFrame() {
    static constexpr std::string_view Masked("\x88\x82\0\0\0\0\x03\xe8", 8), Plain("\x88\x02\x03\xe8", 4);
    boost::asio::async_write(stream.next_layer(), boost::asio::buffer(isClient ? Masked : Plain),
        [self = this->shared_from_this()](boost::system::error_code, std::size_t) {
            auto& tcp = boost::beast::get_lowest_layer(self->stream);
            boost::system::error_code ignored;
            tcp.socket().shutdown(boost::asio::socket_base::shutdown_send, ignored);
            tcp.expires_after(std::chrono::seconds(30));
            self->ReadUntilClosed();
        });
}

template <class Stream>
void BeastConnection<Stream>::ReadUntilClosed() {
    _incoming.clear();
    auto& tcp = boost::beast::get_lowest_layer(stream);
    tcp.async_read_some(
        _incoming.prepare(4096), [self = this->shared_from_this()](boost::system::error_code error, std::size_t) {
            if (error) boost::beast::get_lowest_layer(self->stream).close();
            else self->ReadUntilClosed();
        });
}

template <class Stream>
void BeastConnection<Stream>::Write() {
    stream.binary(_outgoing.front().isBinary);
    stream.async_write(boost::asio::buffer(_outgoing.front().data),
        [self = this->shared_from_this()](boost::system::error_code error, std::size_t) {
            // Don't report the error: reading fails too, and reports it.
            if (error) return;
            self->_outgoing.pop_front();
            if (!self->_outgoing.empty()) return self->Write();
            if (self->_isClosing) self->Close();
        });
}

// Compile this only once, because that takes a long time.
extern template class BeastConnection<GatheringStream>;

// The object that the user of a WebSocket holds. Destroying it closes the connection.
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
