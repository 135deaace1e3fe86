// The film decoder, in a library of its own.
#include "stage/film/film.h"

#include <algorithm>
#include <cmath>
#include <cstring>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/opt.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

namespace stage {
namespace {

// The most that libav asks Track::Read for at once through its buffer: 65536 bytes.
constexpr int BufferSize = 1 << 16;
// Compared with the longer side, in pixels: 8192 x 4320 passes, and 8193 x 100 is refused.
constexpr int LargestSide = 8192;

// The message is written into the local array, and returning it as a string copies it out in time.
std::string ErrorText(int error) {
    char text[AV_ERROR_MAX_STRING_SIZE];
    return av_make_error_string(text, sizeof text, error);
}

// One stream of the film, decoded from memory.
class Track {
public:
    // The demuxer is closed before the I/O context that it reads through. It doesn't free a
    // context supplied from outside, so that is done here. The buffer is taken from _io because
    // libav may have replaced the one allocated in Open. Null members are fine, so a Track whose
    // Open failed halfway can be destroyed too.
    ~Track() {
        av_packet_free(&_packet);
        av_frame_free(&_frame);
        avcodec_free_context(&_codec);
        avformat_close_input(&_format);
        if (_io) av_freep(&_io->buffer);
        avio_context_free(&_io);
    }

    // Opens the stream of this type. Returns 0, or a libav error code.
    int Open(std::shared_ptr<const std::string> bytes, AVMediaType type) {
        _bytes = std::move(bytes);
        // libav keeps `this` for the callbacks, so a Track must stay at its address once it is
        // open.
        _io = avio_alloc_context(static_cast<unsigned char*>(av_malloc(BufferSize)), BufferSize, 0, this, &Track::Read,
            nullptr, &Track::Move);
        _format = avformat_alloc_context();
        _format->pb = _io;
        // Don't let a film open any addresses or files: playlists, for example, could refer to them.
        _format->protocol_whitelist = av_strdup("");
        // On failure libav frees the context and sets _format to null, so the destructor doesn't
        // free it twice.
        if (const int error = avformat_open_input(&_format, nullptr, nullptr, nullptr); error < 0) return error;
        if (const int error = avformat_find_stream_info(_format, nullptr); error < 0) return error;
        const AVCodec* decoder = nullptr;
        // Negative if the film has no stream of this type, as when ReadSound opens a silent film.
        const int index = av_find_best_stream(_format, type, -1, -1, &decoder, 0);
        if (index < 0) return index;
        _stream = _format->streams[index];
        // Lets the demuxer drop the packets of other streams early. Next still checks the index of
        // each packet.
        for (unsigned i = 0; i < _format->nb_streams; ++i)
            if (_format->streams[i] != _stream) _format->streams[i]->discard = AVDISCARD_ALL;
        _codec = avcodec_alloc_context3(decoder);
        if (const int error = avcodec_parameters_to_context(_codec, _stream->codecpar); error < 0) return error;
        _packet = av_packet_alloc();
        _frame = av_frame_alloc();
        return avcodec_open2(_codec, decoder, nullptr);
    }

    // Decodes the next frame and skips damaged parts. The result is valid until the next call. Null at the end of the
    // film, or if the decoder fails.
    const AVFrame* Next() {
        // Asks the decoder for a frame before feeding it, because one packet may yield several
        // frames or none. EAGAIN means that it needs another packet; any other error, including
        // the end after draining, ends the film.
        while (true) {
            const int received = avcodec_receive_frame(_codec, _frame);
            if (received >= 0) return _frame;
            if (received != AVERROR(EAGAIN)) return nullptr;
            const int read = av_read_frame(_format, _packet);
            const bool isOurs = read >= 0 && _packet->stream_index == _stream->index;
            // A null packet starts draining: the decoder hands out the frames it held back for
            // reordering, then reports the end. Errors from sending are ignored, so a damaged
            // packet is simply followed by the next one.
            if (read < 0) avcodec_send_packet(_codec, nullptr);
            else if (isOurs) avcodec_send_packet(_codec, _packet);
            // Packets of other streams have to be released too, before the next read reuses
            // _packet.
            av_packet_unref(_packet);
        }
    }

    void Seek(double seconds) {
        // Converts seconds to ticks of the stream. With a time base of 1/90000 and a start of
        // 9000, 2 seconds become 9000 + 180000 = 189000. The flag picks a keyframe at or before
        // that point, so Next may first return earlier frames, which ReadPicture skips.
        av_seek_frame(_format, _stream->index, Start() + std::llround(seconds / av_q2d(_stream->time_base)),
            AVSEEK_FLAG_BACKWARD);
        // Drops frames and references from the old position. This also ends draining, so a film
        // can be rewound after its end.
        avcodec_flush_buffers(_codec);
    }

    // The reverse of Seek: tick 189000 with a start of 9000 is 2 seconds. Films whose timestamps
    // don't begin at 0 still start at time 0.
    double TimeOf(const AVFrame& frame) const {
        return static_cast<double>(frame.best_effort_timestamp - Start()) * av_q2d(_stream->time_base);
    }
    // The container counts its duration in microseconds: 2500000 is 2.5 seconds.
    double Length() const { return static_cast<double>(_format->duration) / AV_TIME_BASE; }
    // Returns how long each frame is shown, in seconds.
    double Pace() const {
        const double rate = av_q2d(av_guess_frame_rate(_format, _stream, nullptr));
        // The rate is 0 if libav can't guess it; 25 frames per second are assumed then.
        return rate > 0 ? 1 / rate : 0.04;
    }
    const AVCodecContext& Codec() const { return *_codec; }

private:
    std::int64_t Start() const { return _stream->start_time == AV_NOPTS_VALUE ? 0 : _stream->start_time; }

    // Copies at most what is left. Move keeps _place within the bytes, so the subtraction can't
    // wrap around. The end has to be reported as AVERROR_EOF, not as 0 bytes.
    static int Read(void* self, std::uint8_t* to, int size) {
        auto& track = *static_cast<Track*>(self);
        const std::size_t count = std::min(static_cast<std::size_t>(size), track._bytes->size() - track._place);
        if (count == 0) return AVERROR_EOF;
        std::memcpy(to, track._bytes->data() + track._place, count);
        track._place += count;
        return static_cast<int>(count);
    }
    // AVSEEK_SIZE only asks for the size and moves nothing. Other targets are clamped: in 1000
    // bytes, -100 from the end gives 900, and 50 past the end gives 1000, where the next Read
    // reports the end.
    static std::int64_t Move(void* self, std::int64_t offset, int whence) {
        auto& track = *static_cast<Track*>(self);
        const auto size = static_cast<std::int64_t>(track._bytes->size());
        if (whence & AVSEEK_SIZE) return size;
        const std::int64_t from = whence == SEEK_CUR   ? static_cast<std::int64_t>(track._place)
                                  : whence == SEEK_END ? size
                                                       : 0;
        track._place = static_cast<std::size_t>(std::clamp<std::int64_t>(from + offset, 0, size));
        return static_cast<std::int64_t>(track._place);
    }

    // Shared by the film and its tracks, so the bytes exist once while each Track has its own
    // _place.
    std::shared_ptr<const std::string> _bytes;
    std::size_t _place = 0;
    AVIOContext* _io = nullptr;
    AVFormatContext* _format = nullptr;
    AVStream* _stream = nullptr;
    AVCodecContext* _codec = nullptr;
    AVPacket* _packet = nullptr;
    AVFrame* _frame = nullptr;
};

// Keeps one Track open for the pictures. ReadSound opens another for itself, so reading the sound
// doesn't disturb the position of the pictures.
class DecodedFilm final : public Film {
public:
    ~DecodedFilm() override { sws_freeContext(_scaler); }

    std::string Open(std::string bytes) {
        _bytes = std::make_shared<const std::string>(std::move(bytes));
        if (const int error = _pictures.Open(_bytes, AVMEDIA_TYPE_VIDEO); error < 0) return ErrorText(error);
        const AVCodecContext& codec = _pictures.Codec();
        const bool isPicture =
            std::min(codec.width, codec.height) > 0 && std::max(codec.width, codec.height) <= LargestSide;
        return isPicture ? "" : "its images are too large, or have no size";
    }

    double Length() const override { return _pictures.Length(); }
    void Seek(double seconds) override { _pictures.Seek(seconds); }

    double ReadPicture(double from, std::uint8_t* pixels, int width, int height, VideoAspectRatio ratio) override {
        while (const AVFrame* frame = _pictures.Next()) {
            const double time = _pictures.TimeOf(*frame);
            // Skips a frame that is over by `from`. At 25 frames per second and `from` 1.01, the
            // frame at 0.96 ends at 1.00 and is skipped; the one at 1.00 is drawn. Skipped frames
            // are decoded, but not scaled.
            if (time + _pictures.Pace() <= from) continue;
            Draw(*frame, pixels, width, height, ratio);
            return time;
        }
        return End;
    }

    std::vector<std::int16_t> ReadSound(int samplesPerSecond) override {
        std::vector<std::int16_t> samples;
        Track track;
        if (track.Open(_bytes, AVMEDIA_TYPE_AUDIO) < 0) return samples;
        const AVCodecContext& codec = track.Codec();
        AVChannelLayout mono = AV_CHANNEL_LAYOUT_MONO, own = codec.ch_layout;
        SwrContext* converter = nullptr;
        if (swr_alloc_set_opts2(&converter, &mono, AV_SAMPLE_FMT_S16, samplesPerSecond, &own, codec.sample_fmt,
                codec.sample_rate, 0, nullptr) >= 0 &&
            swr_init(converter) >= 0) {
            const AVFrame* frame = nullptr;
            // Runs once more after the last frame, with null input, to fetch the samples that the
            // converter held back while resampling.
            do {
                frame = track.Next();
                const std::size_t end = samples.size();
                // An upper limit, not the exact count. The vector grows by this much and is then
                // cut to what was written: with room for 1100 and 1024 converted, 76 are removed
                // again.
                const int room = swr_get_out_samples(converter, frame ? frame->nb_samples : 0);
                if (room < 0) break;
                samples.resize(end + static_cast<std::size_t>(room));
                // Taken after the resize, which may move the samples.
                auto* to = reinterpret_cast<std::uint8_t*>(samples.data() + end);
                const int count = swr_convert(converter, &to, room,
                    frame ? const_cast<const std::uint8_t**>(frame->extended_data) : nullptr,
                    frame ? frame->nb_samples : 0);
                samples.resize(end + static_cast<std::size_t>(std::max(count, 0)));
            } while (frame);
        }
        swr_free(&converter);
        return samples;
    }

private:
    // Draws a frame. Cuts off the parts that don't fit, and fills the space around a small film with black.
    void Draw(const AVFrame& frame, std::uint8_t* pixels, int width, int height, VideoAspectRatio ratio) {
        // Scaling 1600 x 900 into 800 x 800 gives 0.5 across and 0.889 down. FitInside uses 0.5
        // and shows 800 x 450 between bars; FitOutside uses 0.889, which would be 1422 wide, so
        // the sides are cut off.
        const double across = static_cast<double>(width) / frame.width,
                     down = static_cast<double>(height) / frame.height;
        double scaleX = across, scaleY = down;
        switch (ratio) {
            case VideoAspectRatio::NoScaling: scaleX = scaleY = 1; break;
            case VideoAspectRatio::FitVertically: scaleX = down; break;
            case VideoAspectRatio::FitHorizontally: scaleY = across; break;
            case VideoAspectRatio::FitInside: scaleX = scaleY = std::min(across, down); break;
            case VideoAspectRatio::FitOutside: scaleX = scaleY = std::max(across, down); break;
            case VideoAspectRatio::Stretch: break;
        }
        const int shownWidth = std::min(width, static_cast<int>(std::lround(frame.width * scaleX)));
        const int shownHeight = std::min(height, static_cast<int>(std::lround(frame.height * scaleY)));
        if (shownWidth < 1 || shownHeight < 1) return;
        // Use an even number of pixels, because colours are stored for pairs of them.
        const auto cut = [](int size, double shown, double scale) {
            const int used = std::min(size, std::max(2, static_cast<int>(std::lround(shown / scale)) & ~1));
            return std::pair{((size - used) / 2) & ~1, used};
        };
        const auto [left, usedWidth] = cut(frame.width, shownWidth, scaleX);
        const auto [top, usedHeight] = cut(frame.height, shownHeight, scaleY);
        const auto format = static_cast<AVPixelFormat>(frame.format);
        // Reuses the scaler while sizes and format stay the same; otherwise the old one is freed
        // and replaced.
        _scaler = sws_getCachedContext(_scaler, usedWidth, usedHeight, format, shownWidth, shownHeight, AV_PIX_FMT_RGBA,
            SWS_BILINEAR, nullptr, nullptr, nullptr);
        if (!_scaler) return;
        const bool coversAll = shownWidth == width && shownHeight == height;
        // The scaler writes only the shown rectangle, so the bars must be filled separately.
        if (!coversAll)
            for (int i = 0; i < width * height; ++i) std::memcpy(pixels + 4 * i, "\0\0\0\xFF", 4);

        // The clone shares the pixels but has its own crop fields and pointers, so the decoder's
        // frame stays as it is.
        AVFrame* part = av_frame_clone(&frame);
        part->crop_left = static_cast<std::size_t>(left);
        part->crop_top = static_cast<std::size_t>(top);
        part->crop_right = static_cast<std::size_t>(frame.width - left - usedWidth);
        part->crop_bottom = static_cast<std::size_t>(frame.height - top - usedHeight);
        // Moves the plane pointers to the cropped corner. Without the flag, libav may round the
        // left edge for alignment and shift the picture.
        av_frame_apply_cropping(part, AV_FRAME_CROP_UNALIGNED);
        // Centres the picture: 450 rows in 800 start at row 175. The stride is a whole target row,
        // so the side bars are stepped over.
        std::uint8_t* const to = pixels + 4 * ((height - shownHeight) / 2 * width + (width - shownWidth) / 2);
        const int stride = 4 * width;
        sws_scale(_scaler, part->data, part->linesize, 0, usedHeight, &to, &stride);
        av_frame_free(&part);
    }

    std::shared_ptr<const std::string> _bytes;
    Track _pictures;
    SwsContext* _scaler = nullptr;
};

}  // namespace

// The unmangled name lets a loader look the function up. The caller owns the returned film; a film
// that failed to open is destroyed here.
extern "C" Film* OpenFilm(std::string bytes, std::string& error) {
    av_log_set_level(AV_LOG_FATAL);
    auto film = std::make_unique<DecodedFilm>();
    error = film->Open(std::move(bytes));
    return error.empty() ? film.release() : nullptr;
}

}  // namespace stage
