/*
 * Checks sound from its description to the mixed output, without an audio device. Clips are read
 * from assets or JSON and generate their samples, an AudioSource follows the time of the Loop, and
 * the Speaker mixes what was added to it into a buffer that the tests pass in. Work in the
 * background is delivered by stepping the Loop, so a test has to step before it expects samples or
 * the next part of long music.
 */
#include <gtest/gtest.h>

#include "stage/assets/assets.h"
#include "stage/core/json.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/scene/object.h"
#include "stage/sound/audio_source.h"
#include "stage/sound/music.h"

namespace {

using namespace stage;

TEST(Sound, ClipsEndOnTimeWithoutADevice) {
    Stage stage{{.drivenClocks = true}};
    auto& source = Object::Create("radio").Add<AudioSource>();
    source.SetClip(std::make_shared<AudioClip>(1.0f));
    source.Play();
    // With driven clocks, time passes only by these steps. After 0.6 seconds the clip of one
    // second still plays, and after 1.2 it has ended.
    Get<Loop>().Step(0.6);
    EXPECT_NEAR(source.Position(), 0.6f, 1e-5f);
    Get<Loop>().Step(0.6);
    EXPECT_FALSE(source.IsPlaying());

    source.SetLoops(true);
    source.SetPitch(2);
    source.Play();
    // Three steps of 0.4 seconds at double speed cover 2.4 seconds of the clip. That is two full
    // rounds and 0.4 seconds of the third.
    for (int i = 0; i < 3; ++i) Get<Loop>().Step(0.4);
    EXPECT_TRUE(source.IsPlaying());
    EXPECT_NEAR(source.Position(), 0.4f, 1e-5f);
    source.Stop();
    EXPECT_FALSE(source.IsPlaying());
}

TEST(Sound, ShippedClipsHaveASuitableVolume) {
    Stage stage{{.drivenClocks = true}};
    const auto files = Get<Assets>().ListFolder("sounds")->FileNames();
    // Without this check, an empty folder would pass, since the loop would have nothing to test.
    ASSERT_GE(files.size(), 5u);
    for (const std::string& file : files) {
        const auto clip = Get<Assets>().Load<AudioClip>(AssetNameOf(file));
        ASSERT_TRUE(clip) << file;
        float loudest = 0;
        // The highest peak in either direction, scaled so that 1 stands for AudioClip::Loudest.
        for (const float sample : *clip->Samples()) loudest = std::max(loudest, std::abs(sample) / AudioClip::Loudest);
        EXPECT_GT(loudest, 0.05f) << file;
        EXPECT_LE(loudest, 0.95f) << file;
    }
}

TEST(Sound, EndlessVoicesAreLeftOut) {
    Stage stage{{.drivenClocks = true}};
    // Each entry is a piece of JSON that goes into the braces of a single voice below. The
    // lengths, starts or repeats are huge or negative.
    for (const char* voice : {
             R"("_notes": "C4", "_repeats": 2000000000)",
             R"("_notes": "C4:1e30")",
             R"("_notes": "C4:-5")",
             R"("_notes": "C4", "_release": 1e30)",
             R"("_notes": "C4", "_start": 1e30)",
             R"("_notes": "C4", "_start": -3)",
         }) {
        AudioClip clip;
        ReadContext context;
        FromJson(Json::parse(std::string(R"({ "_voices": [{ )") + voice + " }] }"), clip, context);
        // The voice must be reported exactly once and leave no samples, rather than fill the
        // memory or throw.
        EXPECT_EQ(context.Problems().size(), 1u) << voice;
        EXPECT_TRUE(clip.Samples()->empty()) << voice;
    }
}

TEST(Sound, SamplesAreGeneratedOnceInTheBackground) {
    Stage stage{{.drivenClocks = true}};
    // KeepPicturesPacked applies to sounds, too: the clip is loaded without its samples.
    Get<Assets>().KeepPicturesPacked(true);
    const auto clip = Get<Assets>().Load<AudioClip>("sounds/round/sfx_Game_bingo");
    ASSERT_TRUE(clip);
    EXPECT_EQ(clip->Name(), "sfx_Game_bingo");
    AudioClip::SampleData first, again;
    // The callback may run now or in a later frame. Here, the samples still have to be generated,
    // so it must not have run yet.
    AudioClip::WithSamples(clip, InAnyCase([&](const auto& samples) { first = samples; }));
    EXPECT_FALSE(first) << "the samples must arrive in a later frame";
    Get<Loop>().Step();
    ASSERT_TRUE(first);
    EXPECT_EQ(first->size(), static_cast<std::size_t>(clip->Length() * AudioClip::Rate));
    // No step follows, so the samples must be handed over at once. Otherwise, again would still be
    // empty and differ from first.
    AudioClip::WithSamples(clip, InAnyCase([&](const auto& samples) { again = samples; }));
    EXPECT_EQ(again, first);

    Get<Assets>().KeepPicturesPacked(false);
    AudioClip::SampleData atOnce;
    // A clip that was not loaded above, as the samples of the first one already exist. Asking for
    // the samples inside the callback must succeed in the same frame.
    Get<Assets>().LoadLater<AudioClip>("sounds/round/sfx_Game_PU_joker", InAnyCase([&](const auto& loaded) {
        AudioClip::WithSamples(loaded, InAnyCase([&](const auto& samples) { atOnce = samples; }));
    }));
    Get<Loop>().Step();
    EXPECT_TRUE(atOnce) << "the samples must arrive together with the clip";
}

TEST(Sound, SpeakerMixesSounds) {
    Stage stage{{.drivenClocks = true}};
    Speaker& speaker = Get<Speaker>();
    const auto add = [&](std::vector<std::int16_t> samples, float volume, bool loop) {
        auto sound = std::make_shared<Speaker::Sound>();
        sound->samples = std::make_shared<const std::vector<std::int16_t>>(std::move(samples));
        sound->volume = volume;
        sound->loop = loop;
        speaker.Add(sound);
    };
    // A sound in this state must add nothing to the output and must not disturb the others.
    speaker.Add(std::make_shared<Speaker::Sound>());  // still without samples
    add({16384, 16384}, 0.5f, false);
    add({3277, 6553, 9830}, 1, true);
    float output[4] = {};
    speaker.Mix(output, 4);
    // 16384 is half of the full range, and volume 0.5 makes it 0.25. The other sound adds 3277 /
    // 32768 = 0.1. From the third value on, the first sound has ended, and at the fourth the
    // looping one starts again with 0.1.
    EXPECT_NEAR(output[0], 0.35f, 1e-4f);
    EXPECT_NEAR(output[2], 0.3f, 1e-4f);
    EXPECT_NEAR(output[3], 0.1f, 1e-4f);
}

// When music repeats, its last note must still fade out while the first one begins. Between the parts that are
// generated one after the other, there must be no gap.
TEST(Sound, MusicIsGeneratedWhileItPlays) {
    Stage stage{{.drivenClocks = true}};
    const auto music = std::make_shared<AudioClip>();
    ReadContext context;
    // The notes of the bell last 5 + 9.7 + 9 = 23.7, exactly as long as the noise. Both voices
    // therefore repeat together, while the release of the last bell note reaches into the next
    // round.
    FromJson(Json::parse(R"({ "_isLoop": true, "_hall": 0.2, "_voices": [
        { "_wave": "Bell", "_notes": "C4:5 E4:9.7 G4:9", "_release": 1 },
        { "_wave": "Noise", "_notes": "C7:23.7", "_volume": 0.1 } ] })"),
        *music, context);
    // Music that is not long would not be worth generating in parts, and the test would check
    // nothing.
    ASSERT_TRUE(music->IsLong());
    const auto sound = std::make_shared<Speaker::Sound>();
    // The list is empty on purpose: what is heard must come from the music.
    sound->samples = std::make_shared<const std::vector<std::int16_t>>();
    sound->music = std::make_shared<Music>(music);
    sound->music->Prepare();
    sound->loop = true;
    Speaker& speaker = Get<Speaker>();
    speaker.Add(sound);

    // The whole music, generated in one go, is what the parts are compared with.
    const std::vector<std::int16_t>& whole = *music->Samples();
    // Plays one round and returns the index of the first wrong sample, or the size if there is
    // none. The speaker keeps its position, so the next call hears the following round.
    const auto differsAt = [&] {
        std::vector<float> heard(whole.size());
        for (std::size_t i = 0; i < heard.size(); i += AudioClip::Rate) {
            // The next samples are ready after a frame.
            Get<Loop>().Step();
            // The last part is usually shorter than the others, and must not be written past the
            // end of the buffer.
            speaker.Mix(&heard[i], std::min<std::size_t>(AudioClip::Rate, heard.size() - i));
        }
        // The speaker limits its output, so the expected samples have to go through SoftLimit as
        // well.
        for (std::size_t i = 0; i < heard.size(); ++i)
            if (std::abs(heard[i] - SoftLimit(whole[i] / AudioClip::Loudest)) > 1e-4f) return i;
        return whole.size();
    };
    EXPECT_EQ(differsAt(), whole.size());
    EXPECT_EQ(differsAt(), whole.size()) << "the second loop must sound the same";
    // Two full rounds are over, so the next sample would begin a third one.
    sound->loop = false;
    Get<Loop>().Step();
    float after = 0;
    speaker.Mix(&after, 1);
    EXPECT_TRUE(sound->isStopped) << "the music must stop at its end";
}

}  // namespace
