// Films that are downloaded, decoded and played.
#include "framework/net/bootstrap_loader.h"
#include "framework/ui/sound_service.h"
#include "framework/ui/widgets/video_play_service.h"
#include "stage/assets/template.h"
#include "stage/film/film.h"
#include "stage/scene/scene.h"
#include "stage/screen/canvas.h"
#include "stage/system/optional_libraries.h"
#include "tests/framework/practice_fixture.h"

namespace Foundation {
namespace {

// Plays films from their description to their end, mostly through the service. Describe puts a
// film's settings on a new object, the service turns them into play data and a channel, and Wait
// runs the frames in which the film loads and advances. Ends and errors are appended to one
// string, _told, so a test checks their order and number along with their words. One test calls
// the decoder library directly instead.
class VideoTest : public PracticeTest {
protected:
    VideoTest() {
        stage::Get<BootstrapLoader>().SetShippedDocument(
            R"({ "payload": { "development": { "assets": "http://practice" } } })");
        stage::Get<BootstrapLoader>().Ready([] {});
        _films = Inject<IVideoPlayService>(std::make_shared<VideoPlayService>());
        _listening += _films->OnLoopPointReached.Subscribe(
            [this](VideoChannel& film) { _told += film.ChannelUniqueId() + " ended "; });
        _listening +=
            _films->OnError.Subscribe([this](VideoChannel*, const std::string& report) { _told += report + " "; });
    }
    // Creates a description of a film with these fields, on an object that can show it.
    const BeginVideoPlayDataComponent& Describe(const std::string& fields) {
        // The fields are pasted into the JSON as they are, so they must be the inside of an
        // object, without a comma at the end.
        return *stage::ParseTemplate(
            R"({ "Canvas": {}, "Image": {}, "BeginVideoPlayDataComponent": { )" + fields + " } }", "film")
                    ->Instantiate()
                    .Find<BeginVideoPlayDataComponent>();
    }
    // Runs 25 frames for each second. The count is rounded: 3.5 seconds give 87.5, so 88 frames.
    void Wait(double seconds) { Step(0.04, static_cast<int>(std::lround(seconds * 25))); }

    std::shared_ptr<VideoPlayService> _films;
    std::string _told;
    // Declared last and so destroyed first, before the string that the handlers append to.
    stage::Subscriptions _listening;
};

// The object itself is both root and image here, so the tests find the player, the sound and the
// picture on it. There is no comma at either end; callers add it.
constexpr const char* Mounted = R"("CustomMountData": { "IsConfigured": true, "Root": ".", "Image": "." })";

TEST_F(VideoTest, VideoPlaysAndEndsOnTime) {
    const auto& place = Describe(
        std::string(R"("_channelUniqueId": "intro", "FileName": "welcome", "CustomFileExt": " ", )") + Mounted);
    _films->CreateVideoChannel(_films->BuildBeginVideoPlayData(place), {});
    const auto& image = *place.Find<stage::Image>();
    const auto shown = [&] { return image.ShownSprite()->Texture()->Pixels()[720 * 640 / 2]; };
    EXPECT_EQ(shown(), (stage::Pixel{0, 0, 0, 255}));
    Wait(1);
    const auto early = shown();
    EXPECT_NE(early, (stage::Pixel{0, 0, 0, 255}));
    EXPECT_TRUE(place.Find<stage::AudioSource>()->IsPlaying());
    Wait(3.5);
    EXPECT_EQ(_told, "");
    // The film still runs after 4.52 seconds and has ended after 5.52, which brackets its length.
    Wait(1);
    EXPECT_EQ(_told, "intro ended ");

    const auto film = _films->GetChannel("intro");
    // A fraction of the length, not seconds: about half a second is left, and the 0.2 + 0.6
    // seconds of playing around the pause are enough to end it again.
    film->Rewind(0.9f);
    Wait(0.2);
    film->Pause();
    Wait(2);
    EXPECT_EQ(_told, "intro ended ") << "a paused video must not advance";
    film->Play();
    Wait(0.6);
    EXPECT_EQ(_told, "intro ended intro ended ");

    _told.clear();
    Result<> result;
    // A second channel with the same id must fail in both ways, through the callback and through
    // OnError.
    _films->CreateVideoChannel(_films->BuildBeginVideoPlayData(place), [&](const Result<>& r) { result = r; });
    EXPECT_TRUE(result.Failed());
    EXPECT_EQ(std::exchange(_told, ""), "can't create new channel intro - it already exists ");
    _films->DisposeVideoChannel({.ChannelUniqueId = "intro"}, {});
    Step();
    EXPECT_FALSE(place.Find<stage::VideoPlayer>());
    EXPECT_FALSE(image.ShownSprite());
    _films->DisposeVideoChannel({.ChannelUniqueId = "intro"}, {});
    EXPECT_EQ(_told, "can't dispose channel intro - it doesn't exist ");
}

TEST_F(VideoTest, InvalidVideosAreReported) {
    for (const char* file :
        {R"("FileName": "nowhere")", R"("FileName": "../config/ClientConfig", "CustomFileExt": "json")"}) {
        const auto& place = Describe(std::string(file) + R"(, "_channelUniqueId": "broken", )" + Mounted);
        _films->CreateVideoChannel(_films->BuildBeginVideoPlayData(place), {});
        Wait(1);
        EXPECT_NE(std::exchange(_told, ""), "") << file;
        // Both rounds use the same id. Without this, the second one could pass just because the
        // channel already exists.
        _films->DisposeVideoChannel({.ChannelUniqueId = "broken"}, {});
    }
}

// A file that pretends to be a film must not make the decoder open other files or addresses.
TEST_F(VideoTest, VideosCantOpenOtherFiles) {
    std::string error;
    // The function is looked up by name at run time, and decltype takes its signature from the
    // declaration.
    const auto open = stage::FindInLibrary<decltype(stage::OpenFilm)>("film_decoder.so", "OpenFilm", error);
    ASSERT_TRUE(open) << error;
    EXPECT_FALSE(open("ffconcat version 1.0\nfile assets/videos/welcome.mp4", error));
    EXPECT_NE(error, "");
}

TEST_F(VideoTest, VideoWithoutMountCreatesItsOwnImage) {
    const auto& film = Describe(R"("FileName": "welcome")");
    _films->CreateVideoChannel(_films->BuildBeginVideoPlayData(film), {});
    Wait(0.2);
    EXPECT_TRUE(stage::Get<stage::Scene>().Root().Descendant("Picture"));
    // Neither the start nor the end names a channel, so the defaults of both must lead to the same
    // one.
    auto& end = stage::Object::Create("end").Add<EndVideoPlayDataComponent>();
    _films->DisposeVideoChannel(_films->BuildEndVideoPlayData(end), {});
    Step();
    EXPECT_FALSE(stage::Get<stage::Scene>().Root().Descendant("Picture"));
    EXPECT_EQ(_told, "");
}

}  // namespace
}  // namespace Foundation
