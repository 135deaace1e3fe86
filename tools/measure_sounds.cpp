// measure_sounds FOLDER [FAMILY] NAME…: prints what tools/listen shows about these sounds, and writes each one into the
// folder as a WAV file.
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdio>
#include <filesystem>
#include <map>
#include <numbers>
#include <string>
#include <vector>

#include "stage/assets/assets.h"
#include "stage/core/stage.h"
#include "stage/sound/audio_clip.h"
#include "stage/system/files.h"

namespace {

using Samples = std::vector<float>;
// Rate is held as a double, so that times and frequencies divided by it keep their fractions.
constexpr double Rate = stage::AudioClip::Rate, Pi = std::numbers::pi;

// A second-order recursive filter: each output mixes the input, the two inputs before it and the
// two outputs before it. The coefficients must already be divided so that the one for the current
// output is 1. The history starts at zero in every call, so one filter can be used for several
// sounds, and each is treated as if silence came before it.
struct Filter {
    double b0, b1, b2, a1, a2;
    Samples operator()(const Samples& in) const {
        Samples out(in.size());
        double x1 = 0, x2 = 0, y1 = 0, y2 = 0;
        for (std::size_t i = 0; i < in.size(); ++i) {
            const double y = b0 * in[i] + b1 * x1 + b2 * x2 - a1 * y1 - a2 * y2;
            // The older value must take over the newer one before that is replaced, which
            // std::exchange does in one step. The feedback stays in double; only the stored output
            // is rounded to float.
            x2 = std::exchange(x1, in[i]), y2 = std::exchange(y1, y), out[i] = static_cast<float>(y);
        }
        return out;
    }
};

// The tangent corrects for the way a digital filter bends frequencies, so that the cutoff falls at
// `hertz`, which must be below half of Rate. The first three coefficients add up to 0 (1 - 2 + 1),
// so a constant offset in the samples is removed. `q` is the gain at the cutoff itself.
Filter HighPass(double hertz, double q) {
    const double k = std::tan(Pi * hertz / Rate), n = 1 + k / q + k * k;
    return {1 / n, -2 / n, 1 / n, 2 * (k * k - 1) / n, (1 - k / q + k * k) / n};
}

// Weights each frequency by how loud it sounds to the ear (ITU-R BS.1770).
Samples AsHeard(const Samples& in) {
    // The shelf leaves the lowest frequencies as they are and raises the highest by the factor
    // `high`: 20 * log10(1.58486) is about 4 dB.
    const double k = std::tan(Pi * 1681.97 / Rate), q = 0.70718, high = 1.58486, mid = 1.25872, n = 1 + k / q + k * k;
    const Filter shelf{(high + mid * k / q + k * k) / n, 2 * (k * k - high) / n, (high - mid * k / q + k * k) / n,
        2 * (k * k - 1) / n, (1 - k / q + k * k) / n};
    return HighPass(38.1, 0.5)(shelf(in));
}

// Returns what is left of the sound on a small loudspeaker, which plays nothing below 500 Hz.
Samples OnPhone(const Samples& in) {
    // With b2 and a2 at 0, Filter becomes a first-order high-pass. Together with the second-order
    // one before it, the sound is 3 dB weaker at 500 Hz and about 18 dB weaker at 250 Hz.
    const double k = std::tan(Pi * 500 / Rate);
    return Filter{1 / (1 + k), -1 / (1 + k), 0, (k - 1) / (1 + k), 0}(HighPass(500, 1)(in));
}

// Returns the loudness in LUFS. With `isAverage`, measures the whole sound without its quiet parts. Without it,
// measures the loudest 0.4 seconds.
double Loudness(const Samples& in, bool isAverage) {
    const Samples heard = AsHeard(in);
    constexpr int Window = static_cast<int>(0.4 * Rate), Step = Window / 8;
    std::vector<double> powers;
    // Windows overlap by seven eighths and start half a window before the sound, so its beginning
    // is also measured in the middle of a window. Any sound that isn't empty gives at least one
    // window, however short it is.
    for (int start = -Window / 2; start < static_cast<int>(heard.size()) - Window / 2; start += Step) {
        double sum = 0;
        for (int i = std::max(start, 0); i < std::min<int>(start + Window, static_cast<int>(heard.size())); ++i)
            sum += heard[i] * heard[i];
        // Divides by the full window even where it reaches past the sound, so the part outside
        // counts as silence. A steady sound that fills a quarter of the window measures 6 dB
        // lower.
        powers.push_back(sum / Window);
    }
    // The tiny starting count makes the result 0, not a division by zero, when no window is louder
    // than `least`.
    const auto average = [&](double least) {
        double sum = 0, count = 1e-9;
        for (const double power : powers)
            if (power > least) sum += power, ++count;
        return sum / count;
    };
    // The inner call averages all windows that aren't nearly silent. The outer one leaves out
    // those more than 10 dB below that average. Powers of 0.01, 0.01 and 0.0001 average 0.0067, so
    // the limit is 0.00067, the last one drops out, and the result is 0.01.
    const double power = isAverage ? average(average(1e-7) / 10) : *std::max_element(powers.begin(), powers.end());
    // The small addend keeps the logarithm finite: silence gives about -120.7, and a power of 0.01
    // gives about -20.7.
    return -0.691 + 10 * std::log10(power + 1e-12);
}

// Returns the strongest note in a part of the sound, between C3 and B7. `from` and `to` are in seconds.
std::string Note(const Samples& in, double from, double to) {
    static const char* const names[] = {"C", "C#", "D", "D#", "E", "F", "F#", "G", "G#", "A", "A#", "B"};
    const auto first = static_cast<std::size_t>(from * Rate),
               last = std::min(in.size(), static_cast<std::size_t>(to * Rate));
    double best = 0;
    int found = 48;
    for (int key = 48; key < 108; ++key) {
        double real = 0, imaginary = 0;
        for (std::size_t i = first; i < last; ++i) {
            // Key 69 is the A at 440 Hz, and twelve keys make an octave, so key 60 is about 261.6
            // Hz. The sound is compared with both a cosine and a sine, because the sum of their
            // squares doesn't depend on where in its swing the note begins.
            const double turn = 2 * Pi * 440 * std::exp2((key - 69) / 12.0) * static_cast<double>(i) / Rate;
            real += in[i] * std::cos(turn), imaginary += in[i] * std::sin(turn);
        }
        // Only a strictly greater power replaces the best one, so a silent or empty part keeps key
        // 48 and is shown as C3.
        if (const double power = real * real + imaginary * imaginary; power > best) best = power, found = key;
    }
    // Key 69 gives 69 % 12 = 9, which is A, and 69 / 12 - 1 = 4, so the result is A4.
    return names[found % 12] + std::to_string(found / 12 - 1);
}

void Write(const std::filesystem::path& file, const std::vector<std::int16_t>& samples) {
    const auto size = static_cast<std::uint32_t>(samples.size() * 2), rate = static_cast<std::uint32_t>(Rate);
    // These eleven words are written as they lie in memory, so the header is right only on a
    // little-endian machine. `36 + size` counts what follows the first two words: nine words of 4
    // bytes, then the samples at 2 bytes each.
    const std::uint32_t head[] = {
        0x46464952, 36 + size, 0x45564157, 0x20746d66, 16, 0x00010001, rate, rate * 2, 0x00100002, 0x61746164, size};
    std::string bytes(reinterpret_cast<const char*>(head), sizeof head);
    stage::WriteFile(file, bytes.append(reinterpret_cast<const char*>(samples.data()), size));
}

}  // namespace

int main(int count, char** arguments) {
    struct Family {
        double loudness, longest;
    };
    const std::map<std::string, Family> families{{"touch", {-26, 0.4}}, {"answer", {-22, 1.2}}, {"row", {-25, 1.2}},
        {"reward", {-17, 2.8}}, {"refusal", {-22, 1}}, {"music", {-22, 999}}, {"voice", {-16, 2.5}}};
    stage::Stage stage({.data = std::filesystem::temp_directory_path() / "pellavo-listen"});
    const Family* family = nullptr;
    std::printf("%-34s| s     | peak  | LUFS  | phone | ends at -20 dB | notes     | to fix\n", "");
    for (int i = 2; i < count; ++i) {
        const std::string name = arguments[i];
        // A family applies to all names after it, until the next family. Names before the first
        // family get only the general checks. Because this test comes first, a sound with the same
        // name as a family can't be measured.
        if (const auto wanted = families.find(name); wanted != families.end()) {
            family = &wanted->second;
            continue;
        }
        std::shared_ptr<const stage::AudioClip> clip;
        for (const char* folder : {"sounds/", "sounds/lobby/", "sounds/popups/", "sounds/round/", "voices/"})
            if (!clip) clip = stage.Get<stage::Assets>().Load<stage::AudioClip>(folder + name);
        if (!clip) {
            std::printf("%-34s| there is no such sound\n", name.c_str());
            continue;
        }
        Samples samples(clip->Samples()->begin(), clip->Samples()->end());
        for (float& sample : samples) sample /= stage::AudioClip::Loudest;
        // The name decides this, not the family given on the command line. Music is measured over
        // its whole length and may lose more on a phone.
        const bool isMusic = name.starts_with("music_");
        const double loudness = Loudness(samples, isMusic), lost = loudness - Loudness(OnPhone(samples), isMusic);
        // Starting above zero keeps the logarithm below finite: a silent sound has a peak of -120
        // dB.
        float peak = 1e-6f;
        for (const float sample : samples) peak = std::max(peak, std::abs(sample));
        // Drops the tail that stays below a tenth of the peak, which is 20 dB under it. At least
        // one sample remains, so the heard length is never zero for a sound that has samples.
        std::size_t end = samples.size();
        while (end > 1 && std::abs(samples[end - 1]) < peak / 10) --end;
        const double heard = static_cast<double>(end) / Rate, decibels = 20 * std::log10(peak);
        // Limiting both parts to half of the heard length keeps them from overlapping: for 0.1 s,
        // the first note comes from 0 to 0.05 s and the last from 0.05 to 0.1 s.
        const std::string first = Note(samples, 0, std::min(0.12, heard / 2)),
                          last = Note(samples, std::max(heard - 0.15, heard / 2), heard);
        std::string mend;
        const auto say = [&](bool isWrong, const std::string& what) {
            if (isWrong) mend += (mend.empty() ? "" : "; ") + what;
        };
        char text[80];
        if (family) {
            // Turns a difference in decibels into a factor. A sound at -20 LUFS in a family at -26
            // gives 10^(-6 / 20), shown as 0.50. The advice is printed only if the difference is
            // more than 2.
            std::snprintf(text, sizeof text, "multiply volumes by %.2f for %.0f LUFS",
                std::pow(10, (family->loudness - loudness) / 20), family->loudness);
            say(std::abs(family->loudness - loudness) > 2, text);
            say(heard > family->longest, "too long");
        }
        say(decibels > -2, "peaks too high");
        say(lost > (isMusic ? 6 : 4.5), "too quiet on a phone: add more above 500 Hz");
        say(!isMusic && (std::abs(samples.front()) > 0.01f || std::abs(samples.back()) > 0.01f),
            "clicks at its beginning or end");
        std::printf("%-34s| %5.2f | %5.1f | %5.1f | %5.1f | %5.2f s        | %-3s > %-3s | %s\n", name.c_str(),
            clip->Length(), decibels, loudness, -lost, heard, first.c_str(), last.c_str(), mend.c_str());
        Write(std::filesystem::path(arguments[1]) / (name + ".wav"), *clip->Samples());
    }
}
