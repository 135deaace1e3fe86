// A film in memory. Use VideoPlayer to play one: it loads the decoder only when the first film is played, because
// loading it takes a tenth of a second and 20 MB.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include <boost/describe/enum.hpp>

namespace stage {

// How a film fits into an area with different proportions.
enum class VideoAspectRatio { NoScaling, FitVertically, FitHorizontally, FitInside, FitOutside, Stretch };
BOOST_DESCRIBE_ENUM(VideoAspectRatio, NoScaling, FitVertically, FitHorizontally, FitInside, FitOutside, Stretch)

// A film. Only one thread at a time may use it. Times are in seconds.
class Film {
public:
    static constexpr double End = -1;

    virtual ~Film() = default;
    virtual double Length() const = 0;
    // Skips all frames that have ended before `from`, and reads the next one, as RGBA rows from the top. Returns the
    // time at which this frame appears, or End.
    virtual double ReadPicture(double from, std::uint8_t* pixels, int width, int height, VideoAspectRatio ratio) = 0;
    // Moves to another position. Call this before ReadPicture if the next frame is an earlier one, or a much later one.
    virtual void Seek(double seconds) = 0;
    // Reads all of the sound into one channel. Empty for a silent film.
    virtual std::vector<std::int16_t> ReadSound(int samplesPerSecond) = 0;
};

// Opens a film. Null if it can't be read; `error` then says why. The decoder's library provides this function.
extern "C" Film* OpenFilm(std::string bytes, std::string& error);

}  // namespace stage
