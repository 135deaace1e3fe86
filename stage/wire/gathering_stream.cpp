/*
 * Sends gathered data in pieces, one after another. Gather fills the open piece, and Send closes
 * it, writes it and goes on to the piece that was collected meanwhile.
 */
#include "stage/wire/gathering_stream.h"

#include <boost/asio/post.hpp>
#include <boost/asio/write.hpp>

namespace stage::wire {

void GatheringStream::Gather(std::string_view text, WhenSent whenSent) {
    auto moment = _gathered.lock();
    if (!moment) {
        _gathered = moment = std::make_shared<Moment>();
        // Posting delays the write until the current handler has returned, so that it can add
        // more.
        if (const auto leaving = _leaving.lock()) leaving->next = moment;
        else boost::asio::post(get_executor(), [this, moment] { Send(moment); });
    }
    _isSending = true;
    moment->text += text;
    if (whenSent) moment->whenSent.push_back(std::move(whenSent));
}

void GatheringStream::Send(std::shared_ptr<Moment> moment) {
    _gathered.reset();
    _leaving = moment;
    const auto text = boost::asio::buffer(moment->text);
    boost::asio::async_write(
        static_cast<boost::beast::tcp_stream&>(*this), text, [this, moment](Error error, std::size_t) {
            _leaving.reset();
            _isSending = moment->next != nullptr;
            // Start the next piece before the callbacks, so that data they add queues behind it.
            if (moment->next) Send(moment->next);
            for (const WhenSent& whenSent : moment->whenSent) whenSent(error);
        });
}

}  // namespace stage::wire
