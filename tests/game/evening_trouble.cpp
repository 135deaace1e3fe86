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
// A push may be lost if the connection ends less than this many seconds later. The game notices after 45 seconds that a
// connection has fallen silent; the rest is a margin.
constexpr double UnnoticedSilence = 60;
// The network's longest delay in each direction, in seconds.
constexpr double LongestDelay = 4.1;

// Whether a command takes or gives something, judging by its name. Even if such a command is lost, the player must own
// the right amounts in the end.
bool MovesMoney(std::string_view command) {
    constexpr std::string_view Words[] = {
        "urchase", "Powerup", "Claim", "Spin", "Unlock", "Trade", "Summary", "Complete", "Roll", "MailboxSend"};
    return std::ranges::any_of(Words, [&](std::string_view word) { return command.find(word) != command.npos; });
}

// Whether the push only contains news, such as a chat message. Losing it does no lasting harm.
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

EveningTrouble::EveningTrouble(Game& game, std::uint64_t seed, Report report)
    : _game(game), _chance(seed), _report(std::move(report)), _severity(Sometimes(0.1) ? 0 : Between(0.1, 1)) {
    _game.server.onTraffic = [this](const practice::Traffic& traffic) { OnTraffic(traffic); };
    _log = stage::OnLogLine().Subscribe([this](const stage::LogLine& line) { ReadLogLine(line.text); });
    OnNewStart();
}

// The game still requests files while it ends, after this object is gone.
EveningTrouble::~EveningTrouble() {
    _game.server.onTraffic = nullptr;
    if (const auto files = Files()) files->DebugDelivery = nullptr;
}

void EveningTrouble::OnNewStart() {
    _missed.clear();
    _loadedFiles.clear();
    _finger.reset();
    _isBackHeld = false;
    _frames = stage::Get<stage::Loop>().At(stage::Phase::Arrivals).Subscribe([this] { OnFrame(); });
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
    _game.network->EndFaults();
}

void EveningTrouble::ReadLogLine(const std::string& line) {
    // If the game gives up on a command, the server may carry it out all the same. The game then lacks the result until
    // it restarts.
    constexpr std::string_view GivenUp = "code=4000", Name = "name=";
    if (line.find(GivenUp) != line.npos) {
        const std::size_t name = line.find(Name) + Name.size();
        _missed.insert(line.substr(name, line.find(',', name) - name));
    }
    // If the answer with the quest board was lost, or if the server may still swap a quest, the game requests the board
    // again within a minute.
    constexpr double UntilAskedAgain = 60;
    if (line.find("name=QuestFetch,") != line.npos || line.find("name=QuestForfeit,") != line.npos)
        _lastAnswer = std::max(_lastAnswer, _game.network->Now() + UntilAskedAgain);
    // The player may have paid although the purchase failed. The store then delivers the items later, at the latest at
    // the next start.
    if (line.find("IAP Purchase failed") != line.npos) _missed.insert("ShopPurchaseConsume");
    if (line.starts_with("[Client] Restarting")) _missed.clear();
}

bool EveningTrouble::MayHaveMissed(const std::vector<std::string>& pushes) const {
    if (pushes.empty()) return IsAnythingMissed();
    return std::ranges::any_of(_missed, [&](const std::string& missed) {
        return MovesMoney(missed) || std::ranges::find(pushes, missed) != pushes.end();
    });
}

bool EveningTrouble::IsAnythingInTransit() const {
    return _game.network->Now() < _lastMessageAt + 1 + std::max(0.0, _game.server.quirks.pushDelay);
}

void EveningTrouble::OnTraffic(const practice::Traffic& traffic) {
    using Kind = practice::Traffic;
    switch (traffic.kind) {
        case Kind::Request:
            _lastMessageAt = traffic.time;
            // A request has arrived, so the connection works. Pushes that were sent more than LongestDelay ago must
            // have arrived, too.
            std::erase_if(_inTransit, [&](const auto& push) { return push.second + LongestDelay < traffic.time; });
            // Disturb a command only the first time that the game sends it.
            if (_heard.insert(traffic.msgId).second) DisturbCommand(traffic.name);
            break;
        case Kind::Push:
            if (traffic.sequence != 0 || IsOnlyNews(traffic.name)) break;
            _inTransit[traffic.name] = _lastMessageAt = traffic.time;
            break;
        case Kind::MissedPush:
            if (!IsOnlyNews(traffic.name)) _missed.insert(traffic.name);
            break;
        case Kind::Disconnected:
            for (const auto& [push, time] : std::exchange(_inTransit, {}))
                if (traffic.time < time + UnnoticedSilence) _missed.insert(push);
            break;
        case Kind::DelayedPush:
            if (!IsOnlyNews(traffic.name)) _heldBack[traffic.name] = _lastMessageAt = traffic.time;
            break;
        case Kind::Response:
            // The balances in these answers already include what a delayed push is about to grant, so the game counts
            // it twice.
            if (traffic.name.starts_with("purchase_") || traffic.name == "TreasureIslandGet")
                for (const auto& [push, time] : _heldBack)
                    if (traffic.time < time + _game.server.quirks.pushDelay) _missed.insert(push);
            // Sometimes plan an accidental press: it may close a screen whose prize is still flying.
            if (_isOn && MovesMoney(traffic.name) && Sometimes(0.4 * _severity))
                _slip = _game.network->Now() + Between(0, 3);
            break;
        default: break;
    }
}

// The first command of each kind fails more often than later ones, so that rare commands fail as well.
void EveningTrouble::DisturbCommand(const std::string& name) {
    const double first = 1.0 / ++_times[name];
    // Commands that update a choice of the player are disturbed more often: if two of them overlap, the later choice
    // must win, whichever arrives first.
    const bool isChoice = name.find("Update") != name.npos;
    const double often = isChoice ? 0.6 : MovesMoney(name) ? 0.15 + 0.5 * first : 0.05 + 0.1 * first;
    if (!_isOn || !Sometimes(often * _severity)) return;
    switch (_chance() % 4) {
        case 0: {
            // Sometimes answer after 40 seconds, when the game has already given up.
            const double seconds = Sometimes(0.1) ? 40 : Between(0.5, 12);
            _game.server.DelayNext(name, seconds);
            _lastAnswer = std::max(_lastAnswer, _game.network->Now() + seconds);
            return _report(name + " takes " + std::to_string(seconds) + " s");
        }
        case 1: _game.server.DropNextAnswer(name); return _report("the answer to " + name + " is lost");
        default: {
            constexpr int Errors[] = {1, 3, 500, 666, 777, 888};
            const int error = Errors[_chance() % std::size(Errors)];
            _game.server.RefuseNext(name, error);
            // The answers to these commands contain possessions that aren't in the wallet. If one is refused, the game
            // may not learn of these possessions before its next start.
            constexpr std::string_view Rare[] = {"UserStateGetAfter", "AccomplishmentFetch", "TreasureIslandGet",
                "BuddyFetch", "PigBankFetch", "GarageFetchCosmetics", "GarageUpdateCosmetics"};
            if (std::ranges::find(Rare, name) != std::end(Rare)) _missed.insert(name);
            return _report(name + " is refused with " + std::to_string(error));
        }
    }
}

std::optional<double> EveningTrouble::DecideFileDelay(const std::string& file) {
    // Don't disturb a file that has been loaded since the game's latest start.
    if (file.empty() || _loadedFiles.contains(file)) return 0;
    if (!_isOn || !Sometimes(0.02 * _severity)) {
        _loadedFiles.insert(file);
        return 0;
    }
    if (Sometimes(0.3)) {
        _report(file + " cannot be loaded");
        return std::nullopt;
    }
    _loadedFiles.insert(file);
    const double seconds = Between(0.1, 10);
    _report(file + " loads " + std::to_string(seconds) + " s");
    return seconds;
}

void EveningTrouble::OnFrame() {
    const Client* const client = Client::BaseInstance();
    const auto services = client ? client->GetServiceResolver() : nullptr;
    if (const auto files = Files(); files && !files->DebugDelivery)
        files->DebugDelivery = [this](const std::string& file) { return DecideFileDelay(file); };
    if (services && services->Has<IPopupService>()) WatchPopups();
    MoveFinger();
}

// Sometimes plans an accidental press shortly after another popup has appeared. Random presses would rarely happen at
// such a moment.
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
        _report("the back key");
        _isBackHeld = true;
        input.FeedKey(stage::Key::Escape, true);
    } else {
        _report("a press outside everything");
        const auto& surface = stage::Get<stage::Surface>();
        _finger = stage::Vector2{static_cast<float>(surface.Width()) * 0.01f,
            static_cast<float>(surface.Height()) * static_cast<float>(Between(0.3, 0.7))};
        input.FeedTouch(Finger, stage::TouchPhase::Began, *_finger);
    }
}

}  // namespace Engine
