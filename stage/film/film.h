// A film in memory. Whoever plays one asks VideoPlayer, which loads the decoder with the first film: in every start it
// would cost a tenth of a second and 20 MB.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include <boost/describe/enum.hpp>

namespace stage {

// How a film fills a picture of another shape.
enum class VideoAspectRatio { NoScaling, FitVertically, FitHorizontally, FitInside, FitOutside, Stretch };
BOOST_DESCRIBE_ENUM(VideoAspectRatio, NoScaling, FitVertically, FitHorizontally, FitInside, FitOutside, Stretch)

// Used by one thread at a time. Times are in seconds.
class Film {
public:
    static constexpr double End = -1;

    virtual ~Film() = default;
    virtual double Length() const = 0;
    // The first picture that still shows at `from`, as RGBA rows from the top. Returns when it begins to show, or End.
    virtual double ReadPicture(double from, std::uint8_t* pixels, int width, int height, VideoAspectRatio ratio) = 0;
    // Before going back, or far ahead.
    virtual void Seek(double seconds) = 0;
    // All of it, in one channel. Empty for a silent film.
    virtual std::vector<std::int16_t> ReadSound(int samplesPerSecond) = 0;
};

// What the decoder's library has. Nothing when the bytes are no film that it knows; `error` then says why.
extern "C" Film* OpenFilm(std::string bytes, std::string& error);

}  // namespace stage
