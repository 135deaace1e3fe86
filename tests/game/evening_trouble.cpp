#include "tests/game/evening_trouble.h"

#include <algorithm>
#include <string_view>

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
// Of the network, each way.
constexpr double LongestDelay = 4.1;

// By its name. What it costs or brings must be there whatever becomes of the command.
bool MovesMoney(std::string_view command) {
    constexpr std::string_view Words[] = {
        "urchase", "Powerup", "Claim", "Spin", "Unlock", "Trade", "Summary", "Complete", "Roll", "MailboxSend"};
    return std::ranges::any_of(Words, [&](std::string_view word) { return command.find(word) != command.npos; });
}

// These change nothing that lasts.
bool IsOnlyNews(std::string_view push) {
    constexpr std::string_view News[] = {
        "ChatMsg", "InstanceAboutToClose", "PendingMaintenance", "Reload", "TournamentScore"};
    return std::ranges::find(News, push) != std::end(News);
}

std::shared_ptr<AssetFolderService> Files() {
    const Client* const client = Client::BaseInstance();
    const auto services = client ? client->GetServiceResolver() : nullptr;
    if (!services || !services->Has<IAssetBundlesService>()) return nullptr;
    return std::dynamic_pointer_cast<AssetFolderService>(services->Resolve<IAssetBundlesService>());
}

}  // namespace

EveningTrouble::EveningTrouble(Game& game, std::uint64_t seed, Tell tell)
    : _game(game), _chance(seed), _tell(std::move(tell)), _severity(Sometimes(0.1) ? 0 : Between(0.1, 1)) {
    _game.server.onTraffic = [this](const practice::Traffic& traffic) { HearTraffic(traffic); };
    _log = stage::OnLogLine().Subscribe([this](const stage::LogLine& line) { HearLog(line.text); });
    OnNewStart();
}

// The game ends after it, and still asks for files.
EveningTrouble::~EveningTrouble() {
    _game.server.onTraffic = nullptr;
    if (const auto files = Files()) files->DebugDelivery = nullptr;
}

void EveningTrouble::OnNewStart() {
    _missed.clear();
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

void EveningTrouble::HearLog(const std::string& line) {
    // A command that is given up may have been carried out, or will be. When that matters, the game begins anew by
    // itself, as soon as no round is played.
    constexpr std::string_view GivenUp = "code=4000", Name = "name=";
    if (line.find(GivenUp) != line.npos) {
        const std::size_t name = line.find(Name) + Name.size();
        _missed.insert(line.substr(name, line.find(',', name) - name));
    }
    // A board that did not come is asked for again, and belongs to him like the other. So is one on which a swap may
    // yet happen.
    constexpr double UntilAskedAgain = 60;
    if (line.find("name=QuestFetch,") != line.npos || line.find("name=QuestForfeit,") != line.npos)
        _lastAnswer = std::max(_lastAnswer, _game.network->Now() + UntilAskedAgain);
    // The store hands over at the next start what was paid for.
    if (line.find("IAP Purchase failed") != line.npos) _missed.insert("ShopPurchaseConsume");
    if (line.starts_with("[Client] Restarting")) _missed.clear();
}

bool EveningTrouble::MayHaveMissed(const std::vector<std::string>& pushes) const {
    if (pushes.empty()) return IsAnythingMissed();
    return std::ranges::any_of(_missed, [&](const std::string& missed) {
        return MovesMoney(missed) || std::ranges::find(pushes, missed) != pushes.end();
    });
}

bool EveningTrouble::IsToldSomething() const {
    return _game.network->Now() < _lastWord + 1 + std::max(0.0, _game.server.manner.pushDelay);
}

void EveningTrouble::HearTraffic(const practice::Traffic& traffic) {
    using Kind = practice::Traffic;
    switch (traffic.kind) {
        case Kind::Request:
            _lastWord = traffic.time;
            // Where this came from, what had set out before has arrived.
            std::erase_if(_underWay, [&](const auto& push) { return push.second + LongestDelay < traffic.time; });
            // One that comes again has been judged already.
            if (_heard.insert(traffic.msgId).second) HitCommand(traffic.name);
            break;
        case Kind::Push:
            if (traffic.sequence != 0 || IsOnlyNews(traffic.name)) break;
            _underWay[traffic.name] = _lastWord = traffic.time;
            break;
        case Kind::MissedPush:
            if (!IsOnlyNews(traffic.name)) _missed.insert(traffic.name);
            break;
        case Kind::Disconnected:
            for (const auto& [push, time] : std::exchange(_underWay, {}))
                if (traffic.time < time + UnnoticedSilence) _missed.insert(push);
            break;
        // A push that the server holds back.
        case Kind::Remark: {
            const std::string push = traffic.name.substr(traffic.name.rfind(' ') + 1);
            if (!IsOnlyNews(push)) _heldBack[push] = _lastWord = traffic.time;
            break;
        }
        case Kind::Response:
            // Balances that are named here count what such a push will bring once more.
            if (traffic.name.starts_with("purchase_") || traffic.name == "TreasureIslandGet")
                for (const auto& [push, time] : _heldBack)
                    if (traffic.time < time + _game.server.manner.pushDelay) _missed.insert(push);
            // He may leave a screen while its prize still flies.
            if (_isOn && MovesMoney(traffic.name) && Sometimes(0.4 * _severity))
                _slip = _game.network->Now() + Between(0, 3);
            break;
        default: break;
    }
}

// What is rare goes wrong as well: the first of its kind more often than those after it.
void EveningTrouble::HitCommand(const std::string& name) {
    const double first = 1.0 / ++_times[name];
    // Of two choices the last one counts, whichever arrives first.
    const bool isChoice = name.find("Update") != name.npos;
    const double often = isChoice ? 0.6 : MovesMoney(name) ? 0.15 + 0.5 * first : 0.05 + 0.1 * first;
    if (!_isOn || !Sometimes(often * _severity)) return;
    switch (_chance() % 4) {
        case 0: {
            // The game waits for half a minute.
            const double seconds = Sometimes(0.1) ? 40 : Between(0.5, 12);
            _game.server.DelayNext(name, seconds);
            _lastAnswer = std::max(_lastAnswer, _game.network->Now() + seconds);
            return _tell(name + " takes " + std::to_string(seconds) + " s");
        }
        case 1: _game.server.SwallowNext(name); return _tell("the answer to " + name + " is lost");
        default: {
            constexpr int Errors[] = {1, 3, 500, 666, 777, 888};
            const int error = Errors[_chance() % std::size(Errors)];
            _game.server.RefuseNext(name, error);
            // What he owns beside his wallet. The game asks for it once, or seldom.
            constexpr std::string_view Rare[] = {"UserStateGetAfter", "AccomplishmentFetch", "TreasureIslandGet",
                "BuddyFetch", "PigBankFetch", "GarageFetchCosmetics", "GarageUpdateCosmetics"};
            if (std::ranges::find(Rare, name) != std::end(Rare)) _missed.insert(name);
            return _tell(name + " is refused with " + std::to_string(error));
        }
    }
}

std::optional<double> EveningTrouble::Deliver(const std::string& file) {
    // What is on the device stays there.
    if (file.empty() || _loadedFiles.contains(file)) return 0;
    if (!_isOn || !Sometimes(0.02 * _severity)) {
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
    if (const auto files = Files(); files && !files->DebugDelivery)
        files->DebugDelivery = [this](const std::string& file) { return Deliver(file); };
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
