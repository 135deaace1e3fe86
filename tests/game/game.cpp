#include "tests/game/game.h"

#include <cstdlib>

#include "framework/net/bootstrap_loader.h"
#include "framework/states/fsm.h"
#include "framework/texts/localization_service.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/rows/item_pair.h"
#include "game/session/login_feature.h"
#include "practice/features/season.h"
#include "stage/assets/assets.h"
#include "stage/assets/template.h"
#include "stage/core/clock.h"
#include "stage/core/loop.h"
#include "stage/motion/tweens.h"
#include "stage/net/network.h"
#include "stage/scene/scene.h"
#include "stage/scene/transform.h"
#include "stage/screen/canvas.h"
#include "stage/screen/image.h"
#include "stage/screen/painter.h"
#include "stage/screen/picture.h"
#include "stage/screen/surface.h"
#include "stage/screen/text.h"
#include "stage/screen/window.h"
#include "stage/system/preferences.h"
#include "stage/widgets/button.h"
#include "stage/widgets/double_tap.h"
#include "stage/widgets/input.h"
#include "stage/widgets/last_taps.h"
#include "stage/widgets/pointer.h"
#include "stage/widgets/toggle.h"
#include "tests/game/crossing_texts.h"
#include "tests/game/practice_servers.h"
#include "tests/game/promises.h"
#include "tests/game/reading.h"
#include "tests/game/real_time.h"
#include "tests/game/unfilled.h"

namespace Engine {

namespace {

constexpr double UsualFrame = 1.0 / 30;
constexpr double LongestFrame = 0.25;
constexpr double LongestWait = 120;
constexpr const char* LongAfterAllTests = "7000000000000000000";

std::filesystem::path FreshFolder() {
    std::string name = (std::filesystem::temp_directory_path() / "pellavo-test-XXXXXX").string();
    if (!::mkdtemp(name.data())) throw std::runtime_error("can't create a folder for the test's files");
    return name;
}

// Returns the first visible object for which `isMeant` returns true. Null if there is none.
stage::Object* Find(
    const std::function<bool(const stage::Object&)>& isMeant, stage::Object& top = stage::Get<stage::Scene>().Root()) {
    if (!top.IsActive()) return nullptr;
    if (isMeant(top) && IsSeen(top)) return &top;
    for (std::size_t i = 0; i < top.ChildCount(); ++i)
        if (stage::Object* const found = Find(isMeant, *top.Child(i))) return found;
    return nullptr;
}

// Whether the object has this name in its template. The game adds an ending to the name of a copy, and a number in
// front of the name of a popup.
bool IsCalled(const stage::Object& object, const std::string& name) {
    const std::string& own = object.Name();
    return own == name || own == name + "(Clone)" || (own.starts_with("#Popup Id:") && own.ends_with("  " + name));
}

// Returns the middle of the object on the screen.
stage::Vector2 PlaceOf(const stage::Object& object) {
    const stage::RectTransform* const rect = object.GetRect();
    return stage::Camera::WorldToScreen(
        rect ? rect->PointToWorld(rect->LocalRect().Center()) : object.GetTransform().Position());
}

// Returns the nearest image behind the object. Null if there is none, or if there is a scrolling list between them.
const stage::RectTransform* BackgroundOf(const stage::Object& object) {
    for (const stage::Object* sign = object.Parent(); sign && !sign->Find<stage::Mask>(); sign = sign->Parent())
        if (const auto* const image = sign->Find<stage::Image>();
            image && image->GetSprite() && image->GetColor().a > 0)
            return sign->GetRect();
    return nullptr;
}

// Whether the icon of a reward sticks out of the image behind it.
bool IsIconWiderThanBackground(const ItemPair& pair) {
    constexpr float Tolerance = 4;
    const stage::RectTransform* const sign = BackgroundOf(pair.GetObject());
    if (!sign || !pair.Icon()) return false;
    const stage::Rect bounds = pair.Icon()->GetRect()->BoundsIn(*sign), room = sign->LocalRect();
    return bounds.x < room.x - Tolerance || bounds.Max().x > room.Max().x + Tolerance ||
           bounds.y < room.y - Tolerance || bounds.Max().y > room.Max().y + Tolerance;
}

// Whether the text of a switch is wider than the switch. Something beside the switch may then cover the end of the
// text, and receive the presses there.
bool RunsOverItsToggle(const stage::Text& words) {
    constexpr float Tolerance = 4;
    const stage::Object* const toggle = words.GetObject().Parent();
    if (!toggle || !toggle->Find<stage::Toggle>()) return false;
    return words.GetRect()->BoundsIn(*toggle->GetRect()).Max().x > toggle->GetRect()->LocalRect().Max().x + Tolerance;
}

// Returns the object that a finger would touch at this point. Null outside the screen.
const stage::Object* TouchedAt(stage::Vector2 place) {
    const bool isOnScreen = stage::Rect::FromCorners({}, stage::Get<stage::Surface>().Size()).Contains(place);
    return isOnScreen ? stage::Get<stage::Pointers>().ObjectAt(place) : nullptr;
}

bool Contains(const stage::Object& top, const stage::Object* object) {
    while (object && object != &top) object = object->Parent();
    return object != nullptr;
}

// Whether something covers the lower edge of a button, so that a finger there would press something else. Does not
// count buttons that are out of reach anyway, such as below another popup.
bool IsPartlyCovered(const stage::Object& button) {
    constexpr float ToTheEdge = 0.22f;
    const stage::RectTransform& rect = *button.GetRect();
    const stage::Vector2 size = rect.LocalRect().Size();
    const auto isReached = [&](float right, float up) {
        const stage::Vector2 point = rect.LocalRect().Center() + stage::Vector2{right * size.x, up * size.y};
        return Contains(button, TouchedAt(stage::Camera::WorldToScreen(rect.PointToWorld(point))));
    };
    return isReached(0, 0) && !(isReached(-ToTheEdge, -ToTheEdge) && isReached(ToTheEdge, -ToTheEdge));
}

// Complains about parts of the screen that nobody has filled in.
void CheckForGaps(const Game& game) {
    for (const std::string& fault : stage::Get<Unfilled>().Look()) {
        if (game.onBrokenPromise) game.onBrokenPromise(fault);
        else ADD_FAILURE() << fault;
    }
}

void LookAtScreen(const Game& game) {
    WriteDownScreen();
    CheckForGaps(game);
}

// Marks the daily rewards as taken and hides the parcel train, so that their popups don't open in the lobby. Changes
// nothing if the test sets "--day". With "--sale train", the train appears anyway.
practice::Options WithoutDailyPopups(practice::Options options) {
    const auto isDay = [](const std::string& option) { return option.starts_with("--day "); };
    if (std::ranges::none_of(options.more, isDay)) options.more.insert(options.more.end(), {"--day 0", "--no-train"});
    return options;
}

// Unless the test is about the season, marks its introduction as seen.
void SkipSeasonIntroduction(const practice::Server& server) {
    const auto isAboutRoad = [](const std::string& option) { return option.starts_with("--season-level "); };
    if (std::ranges::none_of(server.GetOptions().more, isAboutRoad))
        stage::Get<stage::Preferences>().SetString("HighwayPassId", practice::SeasonId(server));
}

}  // namespace

Game::Game(std::function<void(Game&)> prepare, std::filesystem::path assets, practice::Options options)
    : seed(options.seed.value_or(1)),
      server(WithoutDailyPopups(std::move(options))),
      _prepare(std::move(prepare)),
      _assets(std::move(assets)),
      _data(RealTime::Run ? std::filesystem::path() : FreshFolder()) {
    network->Listen("practice", proxy);
    Start();
}

Game::~Game() {
    LookAtScreen(*this);
    Stop();
    std::error_code none;
    if (!_data.empty()) std::filesystem::remove_all(_data, none);
}

void Game::Start(std::string link) {
    // Use a new seed for each start. With the same seed, the game would use the same command IDs again, and the server
    // remembers those.
    _stage.emplace(stage::StageOptions{.headless = !RealTime::Run,
        .drivenClocks = !RealTime::Run,
        .seed = (seed - 1) * 1000 + ++_starts,
        .assets = _assets,
        .data = DeviceFolder(),
        .openedLink = std::move(link)});
    stage::Get<stage::Assets>().KeepPicturesPacked(!RealTime::Run);
    _subscriptions += stage::OnLogLine().Subscribe([this](const stage::LogLine& line) {
        if (line.type != stage::LogType::Log) _errors.push_back(line.text);
    });
    if (!RealTime::Run) stage::Get<stage::Network>().Use(network);
    _subscriptions += stage::Get<stage::Loop>().At(stage::Phase::Arrivals).Subscribe([this] {
        // The game's clock restarts with each start, but the server's time goes on.
        const double now = _earlierStarts + stage::Get<stage::Clock>().RealTime();
        if (_earlierStarts > 0) network->Poll(now);
        server.Poll(now);
    });
    _promises = std::make_shared<Promises>(server, [this](const std::string& what) {
        if (onBrokenPromise) onBrokenPromise(what);
        else ADD_FAILURE() << what;
    });
    if (!RealTime::Run) stage::Get<BootstrapLoader>().SetShippedDocument(PracticeServers);
    if (_usedDevices.insert(_device).second) {
        SkipSeasonIntroduction(server);
        // Keep the quest board from opening by itself. A test that needs it can delete this preference.
        stage::Get<stage::Preferences>().SetString("questsLastDisplay", LongAfterAllTests);
        // Keep the popup for the weekend's saga from opening by itself, too.
        stage::Get<stage::Preferences>().SetString("WeekendRaceTimeStamp", LongAfterAllTests);
    }
    if (_prepare) _prepare(*this);
    stage::Get<stage::Window>();
    stage::Get<stage::Scene>().Load(stage::Get<stage::Assets>().Load<stage::Template>("scenes/first"));
    // The first frame only shows a picture of the hall. The client starts in the next one.
    Pass(2 * UsualFrame);
}

void Game::Stop() {
    _earlierStarts += stage::Get<stage::Clock>().RealTime();
    stage::Get<stage::Loop>().Quit();
    _promises.reset();
    _subscriptions.End();
    _stage.reset();
}

void Game::StartAgain(std::string link) {
    Stop();
    Start(std::move(link));
}

void Game::Kill(int nextDevice) {
    const std::filesystem::path device = DeviceFolder(), written = _data / "written";
    std::filesystem::copy(device, written, std::filesystem::copy_options::recursive);
    // A killed game neither sends nor writes anything more, but Stop does both. So disconnect the network, and restore
    // the files afterwards.
    network->SetReachable(false);
    Stop();
    network->SetReachable(true);
    std::filesystem::remove_all(device);
    std::filesystem::rename(written, device);
    _device = nextDevice;
    Start();
}

std::filesystem::path Game::DeviceFolder() const {
    return _data.empty() ? _data : _data / ("device " + std::to_string(_device));
}

void Game::RunFrame(double seconds) {
    RealTime::Run ? RealTime::Run(seconds) : stage::Get<stage::Loop>().Step(seconds);
    if (afterFrame) afterFrame();
}

void Game::Pass(double seconds) {
    for (double frame = 0, passed = 0; passed < seconds; passed += frame) {
        frame = std::min(FrameSeconds(), std::max(seconds - passed, UsualFrame));
        RunFrame(frame);
    }
    constexpr double LongerWait = 0.4;
    if (seconds > LongerWait) LookAtScreen(*this);
}

double Game::FrameSeconds() const {
    constexpr double AfterPress = 0.3;
    const bool isStill = skipsIdleFrames && stage::Get<stage::Clock>().RealTime() > _lastPress + AfterPress &&
                         !stage::Get<stage::Tweens>().HasEndingTween();
    return isStill ? LongestFrame : UsualFrame;
}

bool Game::Shows(const std::string& nameOrText) const {
    const bool isKey = nameOrText.starts_with("guide.") && Client::BaseInstance();
    const std::string words = isKey ? GetService<ILocalizationService>()->Translate(nameOrText) : nameOrText;
    return Find([&](const stage::Object& object) {
        const auto* text = object.Find<stage::Text>();
        return IsCalled(object, nameOrText) || (text && text->VisibleText().find(words) != std::string::npos);
    });
}

const stage::Object* Game::FindPressable(const std::string& name) const {
    if (const auto* const named =
            Find([&](const stage::Object& object) { return object.Name() == name && CanPress(object); }))
        return named;
    // If something with this name exists but is out of reach, wait for it. Don't press another button that has the name
    // as its text.
    if (Find([&](const stage::Object& object) { return object.Name() == name; })) return nullptr;
    return Find([&](const stage::Object& object) {
        const auto* const caption = object.Find<stage::Button>() ? object.FindInChildren<stage::Text>() : nullptr;
        return caption && caption->VisibleText() == name && CanPress(object);
    });
}

void Game::PressKey(stage::Key key) {
    for (const bool isDown : {true, false}) {
        stage::Get<stage::Input>().FeedKey(key, isDown);
        Pass(0.1);
    }
}

bool Game::CanPress(const stage::Object& object) const {
    return !stage::Get<stage::DoubleTap>().IsIgnored() && Contains(object, TouchedAt(PlaceOf(object))) &&
           !stage::Get<stage::LastTaps>().ShouldIgnorePress(PlaceOf(object));
}

std::string Game::WhyNotPressed(const std::string& name) const {
    const stage::Object* const object = Find([&](const stage::Object& any) { return any.Name() == name; });
    if (!object) return "there is no " + name + " to press";
    const stage::Object* const touched = TouchedAt(PlaceOf(*object));
    return name + " is covered by " + (touched ? touched->Path() : "nothing that can be touched");
}

void Game::Press(const stage::Object& object) {
    const auto isTooSoon = [&] {
        return stage::Get<stage::DoubleTap>().IsIgnored() ||
               stage::Get<stage::LastTaps>().ShouldIgnorePress(PlaceOf(object));
    };
    while (isTooSoon()) Pass(UsualFrame);
    if (!TryPress(object)) Fail(WhyNotPressed(object.Name()));
}

void Game::Press(const std::string& name) {
    if (TryPress(name)) return;
    std::optional<stage::Vector2> place;
    const auto standsStill = [&] {
        const stage::Object* const object = FindPressable(name);
        const auto before = std::exchange(place, object ? std::optional(PlaceOf(*object)) : std::nullopt);
        return place && before == place;
    };
    if (!BecomesTrue([&] { return standsStill() && TryPress(name); })) Fail(WhyNotPressed(name));
}

bool Game::TryPress(const std::string& name) {
    const stage::Object* const object = FindPressable(name);
    return object && TryPress(*object);
}

bool Game::TryPress(const stage::Object& object) {
    if (!CanPress(object)) return false;
    _lastPress = stage::Get<stage::Clock>().RealTime();
    _lastPlace = PlaceOf(object);
    Touch(_lastPlace);
    return true;
}

void Game::Touch(stage::Vector2 place) {
    LookAtScreen(*this);
    auto& input = stage::Get<stage::Input>();
    input.FeedTouch(1, stage::TouchPhase::Began, place);
    Pass(UsualFrame);
    input.FeedTouch(1, stage::TouchPhase::Ended, place);
    Pass(UsualFrame);
}

void Game::TapRepeatedly(const std::string& name) {
    constexpr double BetweenTaps = 0.4;
    // The offsets of further taps, as fractions of the screen's shorter side: a finger never hits the same point twice.
    constexpr stage::Vector2 Offsets[] = {{0.02f, 0.01f}, {-0.01f, -0.03f}, {0, 0}, {-0.02f, 0.03f}, {0.03f, -0.01f}};
    Press(name);
    const stage::Vector2 screen = stage::Get<stage::Surface>().Size();
    for (int tap = 0; tap < 25; ++tap) {
        Pass(BetweenTaps);
        Touch(_lastPlace + Offsets[tap % std::size(Offsets)] * std::min(screen.x, screen.y));
    }
}

void Game::Swipe(stage::Vector2 from, float up) {
    auto& input = stage::Get<stage::Input>();
    for (const float part : {0.0f, 0.5f, 1.0f}) {
        input.FeedTouch(
            1, part == 0 ? stage::TouchPhase::Began : stage::TouchPhase::Moved, {from.x, from.y + up * part});
        Pass(UsualFrame);
    }
    input.FeedTouch(1, stage::TouchPhase::Ended, {from.x, from.y + up});
    Pass(0.25);
}

void Game::WaitFor(const std::string& nameOrText) {
    WaitUntil([&] { return Shows(nameOrText); }, nameOrText);
}

void Game::WaitUntil(const std::function<bool()>& isTrue, const std::string& what) {
    if (!BecomesTrue(isTrue)) Fail("timed out waiting for: " + what);
    CheckForGaps(*this);
}

bool Game::BecomesTrue(const std::function<bool()>& isTrue) {
    for (double waited = 0; !isTrue();) {
        if (waited > LongestWait) return false;
        const double frame = FrameSeconds();
        RunFrame(frame);
        waited += frame;
    }
    return true;
}

void Game::Fail(const std::string& what) const {
    throw std::runtime_error(what + ". The screen shows: " + ReadScreen() + ReadLatestErrors());
}

void Game::EnterLobby(double seconds) {
    Press("Guest");
    WaitFor("WorldTour");
    Pass(seconds);
}

void Game::TakePicture(const std::string& name) const { stage::SavePicture("build/pictures/" + name + ".png"); }

practice::Player& Game::OnServer() { return *server.FindPlayer(GetFeature<LoginFeature>()->UserId()); }

std::int64_t Game::Held(ItemType type) { return GetService<InventoryBingoService>()->GetAmount(type)->GetAmount(); }

void Game::CheckScreen(const std::string& name, std::source_location place) {
    for (const std::string& text : CheckAllSizes(name))
        ADD_FAILURE_AT(place.file_name(), static_cast<int>(place.line())) << name << ": layout fault on " << text;
}

std::vector<std::string> Game::CheckAllSizes(const std::string& name) {
    constexpr struct {
        const char* device;
        int width, height;
    } Devices[] = {{"phone", 2400, 1080}, {"upright", 1080, 2400}, {"tablet", 2048, 1536},
        {"tabletupright", 1536, 2048}, {"desktop", 1920, 1080}, {"short", 1080, 1920}};
    std::vector<std::string> faults;
    auto& surface = stage::Get<stage::Surface>();
    const int width = surface.Width(), height = surface.Height();
    for (const auto& device : Devices)
        std::ranges::move(CheckSize(name, device.device, device.width, device.height), std::back_inserter(faults));
    surface.SetNotches(0, 0, 0, 0);
    surface.Resize(width, height);
    Pass(UsualFrame);
    return faults;
}

std::vector<std::string> Game::CheckSize(const std::string& name, const std::string& device, int width, int height) {
    std::vector<std::string> faults;
    auto& surface = stage::Get<stage::Surface>();
    surface.Resize(width, height);
    // Only tall phones have a notch. Phones with a 16:9 screen are older.
    if (surface.IsUpright() && height > 2100) surface.SetNotches(0, 0, 96, 48);
    else surface.SetNotches(0, 0, 0, 0);
    // Lists need another frame to adapt to the new size.
    Pass(2 * UsualFrame);
    // PICTURES=1 saves all sizes, PICTURES=phone,upright only these.
    const char* const wanted = std::getenv("PICTURES");
    const auto isWanted = [&] {
        return (',' + std::string(wanted) + ',').find(',' + device + ',') != std::string::npos;
    };
    if (wanted && (std::string(wanted) == "1" || isWanted())) {
        // The game scales images after it has painted them for the first time. Paint once before the screenshot, so
        // that they are sharp.
        stage::Get<stage::Painter>().Paint();
        Pass(UsualFrame);
        TakePicture(name + "-" + device);
    }
    stage::Get<stage::Scene>().Root().ForEach([&](stage::Object& object) {
        const auto* text = IsSeen(object) ? object.Find<stage::Text>() : nullptr;
        // A link can continue on the next line after any letter, so it always fits.
        const bool isLink = text && text->GetText().find("://") != std::string::npos;
        if (text && !isLink && text->IsOverflowing()) faults.push_back(device + ": " + text->GetText());
        if (text && RunsOverItsToggle(*text))
            faults.push_back(device + ": text outside its switch, " + text->GetText());
        if (IsSeen(object) && object.Name() == "Close" && object.Find<stage::Button>() && IsPartlyCovered(object))
            faults.push_back(device + ": covered by something else, " + object.Path());
        const auto* const pair = IsSeen(object) ? object.Find<ItemPair>() : nullptr;
        if (pair && IsIconWiderThanBackground(*pair))
            faults.push_back(device + ": icon outside its background, " + object.Path());
    });
    std::vector<std::string> crossing = FindCrossingTexts();
    if (!crossing.empty()) {
        // By the next frame, a text that only flies past another one has moved.
        Pass(UsualFrame);
        const std::vector<std::string> next = FindCrossingTexts();
        std::erase_if(crossing, [&](const std::string& fault) { return std::ranges::find(next, fault) == next.end(); });
    }
    for (const std::string& fault : crossing) faults.push_back(device + ": " + fault);
    return faults;
}

std::string Game::ReadLatestErrors() const {
    constexpr std::size_t Most = 5;
    std::string all;
    for (std::size_t i = _errors.size() - std::min(_errors.size(), Most); i < _errors.size(); ++i)
        all += "\n  before that: " + _errors[i];
    return all;
}

std::string Game::ReadScreen() const {
    std::string all;
    stage::Get<stage::Scene>().Root().ForEach([&](stage::Object& object) {
        const auto* text = IsSeen(object) ? object.Find<stage::Text>() : nullptr;
        if (text && !text->VisibleText().empty()) all += (all.empty() ? "" : " | ") + text->VisibleText();
    });
    return all;
}

bool IsIn(StateId state) {
    if (!Client::BaseInstance()) return false;
    const auto& current = Game::GetService<ClientFSM>()->CurrentState();
    return current && current->Is(state);
}

}  // namespace Engine
