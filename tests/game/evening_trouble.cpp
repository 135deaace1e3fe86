#include "tests/game/evening_trouble.h"

#include "framework/assets/asset_folder_service.h"
#include "framework/ui/popups/popup_service.h"
#include "stage/core/loop.h"
#include "stage/screen/surface.h"
#include "stage/widgets/input.h"

namespace Engine {

namespace {

constexpr int Finger = 2;
// A connection that fell silent is noticed after so many seconds.
constexpr double UnnoticedSilence = 60;

}  // namespace

EveningTrouble::EveningTrouble(Game& game, std::uint64_t seed, Tell tell)
    : _game(game), _chance(seed), _tell(std::move(tell)), _severity(Sometimes(0.1) ? 0 : Between(0.1, 1)) {
    _game.server.onTraffic = [this](const practice::Traffic& traffic) { HearTraffic(traffic); };
    _log = stage::OnLogLine().Subscribe([this](const stage::LogLine& line) {
        // The game has given up a command, which may have been carried out.
        if (line.text.find("code=4000") != std::string::npos) _isAnythingLost = true;
    });
    OnNewStart();
}

void EveningTrouble::OnNewStart() {
    _isAnythingLost = false;
    _loadedFiles.clear();
    _finger.reset();
    _isBackHeld = false;
    _frames = stage::Get<stage::Loop>().At(stage::Phase::Arrivals).Subscribe([this] { HitFrame(); });
}

void EveningTrouble::Begin() {
    _isOn = true;
    const double slowest = 0.05 + 4 * _severity * Between(0, 1) * Between(0, 1);
    _game.network->SetFaults({.shortestDelay = Sometimes(0.1) ? slowest : 0.02,
                              .longestDelay = slowest,
                              .lostRequests = 0.05 * _severity,
                              .repeatedRequests = 0.05 * _severity,
                              .cuts = 30 * _severity,
                              .silences = 6 * _severity,
                              .restarts = 4 * _severity,
                              .downtime = Between(1, 10)});
}

void EveningTrouble::End() {
    _isOn = false;
    _game.network->Mend();
}

void EveningTrouble::HearTraffic(const practice::Traffic& traffic) {
    using Kind = practice::Traffic;
    switch (traffic.kind) {
        case Kind::Request:
            // One that comes again has been judged already.
            if (_heard.insert(traffic.msgId).second) HitCommand(traffic.name);
            break;
        case Kind::Push:
            if (traffic.sequence == 0) _lastPush = traffic.time;
            break;
        case Kind::MissedPush: _isAnythingLost = true; break;
        case Kind::Disconnected:
            if (traffic.time < _lastPush + UnnoticedSilence) _isAnythingLost = true;
            break;
        default: break;
    }
}

void EveningTrouble::HitCommand(const std::string& name) {
    if (!_isOn || !Sometimes(0.06 * _severity)) return;
    switch (_chance() % 3) {
        case 0: {
            constexpr int Errors[] = {1, 3, 500, 666, 777, 888};
            const int error = Errors[_chance() % std::size(Errors)];
            _game.server.RefuseNext(name, error);
            // What he owns beside his wallet. The game asks for it once, at its start.
            if (name == "UserStateGetAfter") _isAnythingLost = true;
            return _tell(name + " is refused with " + std::to_string(error));
        }
        case 1: {
            // The game waits for half a minute.
            const double seconds = Sometimes(0.1) ? 40 : Between(0.5, 12);
            _game.server.DelayNext(name, seconds);
            _lastAnswer = std::max(_lastAnswer, _game.network->Now() + seconds);
            return _tell(name + " takes " + std::to_string(seconds) + " s");
        }
        default: _game.server.SwallowNext(name); return _tell("the answer to " + name + " is lost");
    }
}

std::optional<double> EveningTrouble::Deliver(const std::string& file) {
    // What is on the device stays there.
    if (!_isOn || file.empty() || _loadedFiles.contains(file)) return 0;
    if (!Sometimes(0.02 * _severity)) {
        _loadedFiles.insert(file);
        return 0;
    }
    if (Sometimes(0.3)) {
        _tell(file + " cannot be loaded");
        return std::nullopt;
    }
    _loadedFiles.insert(file);
    const double seconds = Between(0.1, 10);
    _tell(file + " loads " + std::to_string(seconds) + " s");
    return seconds;
}

void EveningTrouble::HitFrame() {
    const Client* const client = Client::BaseInstance();
    const auto services = client ? client->GetServiceResolver() : nullptr;
    if (services && services->Has<IAssetBundlesService>()) {
        const auto files = std::dynamic_pointer_cast<AssetFolderService>(services->Resolve<IAssetBundlesService>());
        if (files && !files->DebugDelivery)
            files->DebugDelivery = [this](const std::string& file) { return Deliver(file); };
    }
    if (services && services->Has<IPopupService>()) WatchPopups();
    MoveFinger();
}

// Popups come in and go out within a moment, so he slips right then.
void EveningTrouble::WatchPopups() {
    const auto popups = Game::GetService<IPopupService>();
    const int popup = popups->IsLoadingAnyPopup() ? 0 : popups->GetTopActivePopupId();
    if (popup == std::exchange(_popup, popup) || popup < 0 || !_isOn || !Sometimes(0.3 * _severity)) return;
    _slip = _game.network->Now() + Between(0, Sometimes(0.5) ? 0.5 : 4);
}

void EveningTrouble::MoveFinger() {
    auto& input = stage::Get<stage::Input>();
    if (std::exchange(_isBackHeld, false)) input.FeedKey(stage::Key::Escape, false);
    if (_finger) input.FeedTouch(Finger, stage::TouchPhase::Ended, *std::exchange(_finger, std::nullopt));
    if (_slip == 0 || _game.network->Now() < _slip) return;
    _slip = 0;
    if (Sometimes(0.5)) {
        _tell("the back key");
        _isBackHeld = true;
        input.FeedKey(stage::Key::Escape, true);
    } else {
        _tell("a press beside");
        const auto& surface = stage::Get<stage::Surface>();
        _finger = stage::Vector2{static_cast<float>(surface.Width()) * 0.01f,
                                 static_cast<float>(surface.Height()) * static_cast<float>(Between(0.3, 0.7))};
        input.FeedTouch(Finger, stage::TouchPhase::Began, *_finger);
    }
}

}  // namespace Engine
