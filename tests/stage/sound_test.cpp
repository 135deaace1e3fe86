#include <gtest/gtest.h>

#include "stage/assets/assets.h"
#include "stage/core/json.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/scene/object.h"
#include "stage/sound/audio_source.h"

namespace {

using namespace stage;

TEST(Sound, ClipsEndOnTimeWithoutADevice) {
    Stage stage{{.drivenClocks = true}};
    auto& source = Object::Create("radio").Add<AudioSource>();
    source.SetClip(std::make_shared<AudioClip>(1.0f));
    source.Play();
    Get<Loop>().Step(0.6);
    EXPECT_NEAR(source.Position(), 0.6f, 1e-5f);
    Get<Loop>().Step(0.6);
    EXPECT_FALSE(source.IsPlaying());

    source.SetLoops(true);
    source.SetPitch(2);
    source.Play();
    for (int i = 0; i < 3; ++i) Get<Loop>().Step(0.4);
    EXPECT_TRUE(source.IsPlaying());
    EXPECT_NEAR(source.Position(), 0.4f, 1e-5f);
    source.PlayOnce(source.Clip());
    source.Stop();
    EXPECT_FALSE(source.IsPlaying());
}

TEST(Sound, ShippedClipsAreHeardAndNeverTooLoud) {
    Stage stage{{.drivenClocks = true}};
    const auto clips = Get<Assets>().LoadAll<AudioClip>("sounds");
    ASSERT_GE(clips.size(), 5u);
    for (const auto& clip : clips) {
        float loudest = 0;
        for (const float sample : *clip->Samples()) loudest = std::max(loudest, std::abs(sample) / AudioClip::Loudest);
        EXPECT_GT(loudest, 0.05f) << clip->Name();
        EXPECT_LE(loudest, 0.95f) << clip->Name();
    }
}

TEST(Sound, VoicesWithoutEndAreLeftOut) {
    Stage stage{{.drivenClocks = true}};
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
        EXPECT_EQ(context.Problems().size(), 1u) << voice;
        EXPECT_TRUE(clip.Samples()->empty()) << voice;
    }
}

TEST(Sound, LongPiecesAreMadeElsewhereAndOnlyOnce) {
    Stage stage{{.drivenClocks = true}};
    const auto music = Get<Assets>().Load<AudioClip>("sounds/music_Lobby_theme");
    ASSERT_TRUE(music);
    EXPECT_EQ(music->Name(), "music_Lobby_theme");
    AudioClip::SampleData first, again;
    AudioClip::WithSamples(music, [&](const auto& samples) { first = samples; });
    EXPECT_FALSE(first) << "the frame that asks does not wait";
    Get<Loop>().Step();
    ASSERT_TRUE(first);
    EXPECT_EQ(first->size(), static_cast<std::size_t>(music->Length() * AudioClip::Rate));
    AudioClip::WithSamples(music, [&](const auto& samples) { again = samples; });
    EXPECT_EQ(again, first);
}

TEST(Sound, TheSpeakerMixesAndForgets) {
    Stage stage{{.drivenClocks = true}};
    Speaker& speaker = Get<Speaker>();
    const auto add = [&](std::vector<std::int16_t> samples, float volume, bool loop) {
        auto sound = std::make_shared<Speaker::Sound>();
        sound->samples = std::make_shared<const std::vector<std::int16_t>>(std::move(samples));
        sound->volume = volume;
        sound->loop = loop;
        speaker.Add(sound);
    };
    speaker.Add(std::make_shared<Speaker::Sound>());  // still without samples
    add({16384, 16384}, 0.5f, false);
    add({3277, 6553, 9830}, 1, true);
    float output[4] = {};
    speaker.Mix(output, 4);
    EXPECT_NEAR(output[0], 0.35f, 1e-4f);
    EXPECT_NEAR(output[2], 0.3f, 1e-4f);
    EXPECT_NEAR(output[3], 0.1f, 1e-4f);
}

}  // namespace
