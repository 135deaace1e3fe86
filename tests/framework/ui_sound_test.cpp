/*
 * Sends requests to the sound service, lets frames pass, and then reads the audio sources to see
 * what would be heard. The fixture injects the asset service before the sound service and then
 * takes the sources from the service's scene object. The first source serves as the voice and the
 * second as the music, while all others count as effects. Clips built by the tests can be played
 * directly, but sounds requested by name must be loaded first, so those tests step a few frames
 * before they look.
 */
#include "framework/ui/sound_service.h"

#include "framework/assets/asset_folder_service.h"
#include "stage/scene/scene.h"
#include "stage/sound/audio_source.h"
#include "tests/framework/client_fixture.h"

namespace Foundation {
namespace {

class SoundTest : public ClientTest {
protected:
    SoundTest() {
        Inject<IAssetBundlesService>(std::make_shared<AssetFolderService>());
        _sounds = Inject<SoundService>(std::make_shared<SoundService>());
        // The service's object must already be in the scene when it is injected, as it is searched
        // for without a step.
        _sources = stage::Get<stage::Scene>().Find("SoundService")->FindAll<stage::AudioSource>();
    }
    SoundService::Clip Clip(std::string name, float seconds) {
        auto clip = std::make_shared<stage::AudioClip>(seconds);
        // Tests recognize the current music by this name.
        clip->SetAssetName(std::move(name));
        return clip;
    }
    // Returns the number of effects that are playing.
    std::size_t Effects() {
        std::size_t playing = 0;
        // The sources are searched for on each call, so that ones added after the fixture was
        // built are counted too.
        for (auto* source : stage::Get<stage::Scene>().Find("SoundService")->FindAll<stage::AudioSource>())
            if (source != &Voice() && source != &Music() && source->IsPlaying()) ++playing;
        return playing;
    }
    // This and the next method depend on the order in which the sources are found.
    stage::AudioSource& Voice() { return *_sources[0]; }
    stage::AudioSource& Music() { return *_sources[1]; }

    std::shared_ptr<SoundService> _sounds;
    std::vector<stage::AudioSource*> _sources;
};

TEST_F(SoundTest, SameEffectPlaysOncePerFrame) {
    const auto ding = Clip("ding", 1), dong = Clip("dong", 1);
    _sounds->PlaySoundClip(ding);
    _sounds->PlaySoundClip(ding);
    EXPECT_EQ(Effects(), 1u) << "the same effect plays only once per frame";
    Step(0.1);
    // The last argument forbids overlapping with the same effect. The call below leaves it out,
    // and a second "ding" starts.
    _sounds->PlaySoundClip(ding, {}, 0, false);
    EXPECT_EQ(Effects(), 1u) << "the effect is still playing";
    _sounds->PlaySoundClip(ding);
    // This one is delayed by 0.2 seconds, so the count is 2 now and becomes 3 after 0.3 seconds,
    // when both dings still have time left.
    _sounds->PlaySoundClip(dong, {}, 0.2f);
    EXPECT_EQ(Effects(), 2u);
    Step(0.3);
    EXPECT_EQ(Effects(), 3u);
    Step(2);
    EXPECT_EQ(Effects(), 0u);
    _sounds->SetSoundEnabled(false);
    _sounds->LoadAndPlaySound("sfx_Game_daub_correct");
    Step(0.1, 3);
    EXPECT_EQ(Effects(), 0u);
    _sounds->SetSoundEnabled(true);
    _sounds->LoadAndPlaySound("sfx_Game_daub_correct");
    // A name that can't be found must add nothing, so just one effect is playing below.
    _sounds->LoadAndPlaySound("no such sound");
    Step(0.01, 3);
    EXPECT_EQ(Effects(), 1u);
}

TEST_F(SoundTest, DisabledServicePlaysNothing) {
    // This service is created but never injected, and must accept requests without playing them.
    const auto off = std::make_shared<SoundService>();
    off->LoadAndPlaySound("sfx_Game_daub_correct", 0.1f);
    Step(0.1, 3);
    EXPECT_EQ(Effects(), 0u);
}

TEST_F(SoundTest, MusicFadesToTheLatestRequest) {
    _sounds->PlayMusic(Clip("morning", 30));
    Step(0.1, 25);
    const float full = Music().Volume();
    EXPECT_GT(full, 0.5f);
    // The old music first fades out, so after 0.2 seconds the volume is lower. The next request
    // comes during that fade and replaces "noon".
    _sounds->PlayMusic(Clip("noon", 30));
    Step(0.1, 2);
    EXPECT_LT(Music().Volume(), full);
    _sounds->PlayMusic(Clip("night", 30));
    Step(0.1, 7);
    EXPECT_EQ(_sounds->GetCurrentMusicClip(), "night");
    {
        // The mute lasts as long as its holder. With two of them, the end of the inner scope must
        // not bring the music back.
        const auto first = _sounds->MuteMusic();
        {
            const auto second = _sounds->MuteMusic();
            EXPECT_TRUE(Music().IsMuted());
        }
        Step();
        EXPECT_TRUE(Music().IsMuted()) << "one holder still mutes the music";
    }
    Step();
    EXPECT_FALSE(Music().IsMuted());
}

TEST_F(SoundTest, MusicGetsQuieterForTheVoice) {
    _sounds->PlayMusic(Clip("harbour", 30));
    Step(0.1, 25);
    const float full = Music().Volume();
    _sounds->SetVoiceGender(true);
    _sounds->LoadAndPlayVoice("_voice_bingo");
    Step(0.1, 3);
    // Without a playing voice, the comparison below would say nothing, so the test stops here.
    ASSERT_TRUE(Voice().IsPlaying());
    EXPECT_LT(Music().Volume(), full);
    Step(0.1, 20);
    EXPECT_EQ(Music().Volume(), full);

    // The lowered volume applies at once. After the voice, the music must return to this level and
    // not to the full one.
    _sounds->SetLoweredMusicMode(true);
    const float lowered = Music().Volume();
    EXPECT_LT(lowered, full);
    _sounds->LoadAndPlayVoice("_voice_bingo");
    Step(0.1, 25);
    EXPECT_EQ(Music().Volume(), lowered) << "music stays lowered during a round";
}

TEST_F(SoundTest, PlayersVolumeScalesTheConfiguredOne) {
    const float full = Voice().Volume();
    _sounds->ChangeVoiceVolume(0.5f);
    EXPECT_EQ(Voice().Volume(), full / 2);
}

TEST_F(SoundTest, LatestMusicWinsOverSlowerLoading) {
    _sounds->PlayMusic(Clip("lobby", 30));
    Step(0.1, 25);
    const float full = Music().Volume();
    // A popup closes while its own music is still loading. Here, "music_Lobby_theme" stands for that music.
    _sounds->LoadAndPlayMusic("music_Lobby_theme");
    // The lobby's clip is already the current one, and this request must also cancel the one
    // before it, which would otherwise win when its loading ends.
    _sounds->LoadAndPlayMusic("lobby");
    Step(0.1, 10);
    EXPECT_EQ(_sounds->GetCurrentMusicClip(), "lobby");
    // Another popup closes while the lobby's music is still fading out.
    _sounds->PlayMusic(Clip("popup", 30));
    Step(0.1, 2);
    // The fade has run for only 0.2 seconds. It must be turned around, and the volume must come
    // back completely.
    _sounds->LoadAndPlayMusic("lobby");
    Step(0.1, 25);
    EXPECT_EQ(_sounds->GetCurrentMusicClip(), "lobby");
    EXPECT_EQ(Music().Volume(), full);
}

TEST_F(SoundTest, DisposedServicePlaysNoLateSounds) {
    _sounds->PlaySoundClip(Clip("late", 1), {}, 1);
    // One sound is still waiting for its delay and another is requested after disposal. The 2.5
    // seconds below are long enough for either to appear.
    _sounds->Dispose();
    _sounds->PlaySoundClip(Clip("later", 1));
    Step(0.5, 5);
    EXPECT_EQ(stage::Get<stage::Scene>().Find("SoundService"), nullptr);
    EXPECT_TRUE(TakeErrors().empty());
}

}  // namespace
}  // namespace Foundation
