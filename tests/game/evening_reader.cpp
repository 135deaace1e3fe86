#include "tests/game/evening_reader.h"

#include "framework/core/config_resolver.h"
#include "framework/net/command_channel.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/popup_view.h"
#include "framework/ui/popups/system_alerts.h"
#include "framework/ui/screen_registry.h"
#include "game/inventory/claim_button.h"
#include "game/inventory/rows/item_pair.h"
#include "game/inventory/rows/package_view.h"
#include "game/inventory/trade_feature.h"
#include "stage/core/loop.h"
#include "stage/scene/scene.h"
#include "stage/scene/transform.h"
#include "stage/screen/canvas.h"
#include "stage/widgets/pointer.h"

namespace Engine {

namespace {

// The longest times, in seconds: from a fault until the game shows an alert, from a claim until its button reacts, and
// from the appearance of an alert until its text is visible.
constexpr double UntilTold = 10, UntilAnswered = 5, UntilRead = 1;
// Seconds after a refusal until the player must be able to claim again.
constexpr double UntilClaimedAgain = 15;
// Seconds until a claim must have succeeded. It may have to be sent several times.
constexpr double LongestClaim = 60;
constexpr std::pair<ItemType, const char*> Currencies[] = {
    {ItemType::Coins, "coins"}, {ItemType::BingoCredits, "bingoCredits"}, {ItemType::Gems, "gems"}};

// Popups and commands that can't appear in any evening. Don't report them as untested.
constexpr const char* CannotBeSeen[] = {
    // Popups of the showrooms, which are linked into the tests.
    "GiftPopupView", "SurpriseGiftPopupView", "PartsPopupView", "PrizePopupView", "PrizesPopupView", "RewardPopupView",
    // A command of the developer tools.
    "SimulateGiftAcceptedMock",
    // Popups that the game never opens.
    "AchievementPopupView", "BonusRewardAnimationFlyPopup", "CollectionProgressPopupView", "EditProfileMainDataPopup",
    // The server sets a flag for all players that makes the game show the whole set of souvenirs instead of this popup.
    "AchievedCollectiblePopupView",
    // Only a button in the news sends this command, and that news arrives after many days.
    "FacebookInvite"};

// Returns the prize that is visible beside the button, such as {"coins", 500}. Empty if it isn't clear which prize
// belongs to the button.
std::map<std::string, std::int64_t> PrizeBeside(const stage::Object& button) {
    std::map<std::string, std::int64_t> prize;
    // Beside this button, the inbox shows items that the player has already claimed.
    if (button.Name() == "ClaimAll") return prize;
    for (const stage::Object* place = button.Parent(); place; place = place->Parent()) {
        // With several buttons, the nearest prize may belong to another one.
        if (place->FindAllInChildren<ClaimButton>().size() > 1) return {};
        const PackageViewBase* shown = nullptr;
        for (const PackageViewBase* const view : place->FindAllInChildren<PackageViewBase>()) {
            if (view->Pairs().empty() || !view->GetObject().IsActiveInHierarchy()) continue;
            // With several prizes, it is not clear whether the button claims one or all of them.
            if (shown) return {};
            shown = view;
        }
        if (!shown) continue;
        for (const auto& pair : shown->Pairs())
            for (const auto& [type, name] : Currencies)
                if (pair && pair->ItemType() == type) prize[name] += pair->Amount();
        return prize;
    }
    return prize;
}

bool IsTrading() {
    const auto isNext = std::make_shared<bool>(false);
    Game::GetFeature<TradeFeature>()->WhenIdle(stage::InAnyCase([isNext](int) { *isNext = true; }));
    return !*isNext;
}

// Returns the prize that the next claim must grant. Empty while another claim is under way, because the next command
// may belong to that claim.
EveningLedger::Held ExpectedPrize(const stage::Object& button) {
    return IsTrading() ? EveningLedger::Held() : PrizeBeside(button);
}

}  // namespace

EveningReader::EveningReader(Game& game, EveningLedger& ledger, std::function<void(const std::string& what)> complain)
    : _game(game),
      _ledger(ledger),
      _complain(std::move(complain)),
      _log(stage::OnLogLine().Subscribe([this](const stage::LogLine& line) {
          // Also count the faults that EveningTrouble logs: the game itself doesn't report every missing file.
          const bool isTrouble = line.text.find("  trouble: ") != std::string::npos;
          if (isTrouble || line.type != stage::LogType::Log) _lastFault = _game.network->Now();
      })) {
    OnNewStart();
}

void EveningReader::OnNewStart() {
    _alertedAt.reset();
    _popup = -1;
    _frames = stage::Get<stage::Loop>().At(stage::Phase::Arrivals).Subscribe([this] { OnFrame(); });
    auto& input = stage::Get<stage::Input>();
    _touches = input.OnRead.Subscribe([this, &input] {
        for (const auto& change : input.PointerChanges())
            if (change.phase == stage::TouchPhase::Began) OnTouch(change.position);
    });
}

stage::Vector2 EveningReader::MiddleOf(const stage::Object& object) {
    const stage::RectTransform& rect = *object.GetRect();
    return stage::Camera::WorldToScreen(rect.PointToWorld(rect.LocalRect().Center()));
}

// Reads the prize when the finger goes down, but only counts it when the button is clicked: another finger may close
// the popup before this one is lifted.
void EveningReader::OnTouch(stage::Vector2 place) {
    _lastTouch = place;
    stage::Object* const touched = stage::Get<stage::Pointers>().ObjectAt(place);
    if (ClaimButton* const button = touched ? touched->FindInParents<ClaimButton>() : nullptr)
        _claim = button->OnClick.Subscribe([this, button, prize = ExpectedPrize(button->GetObject())] {
            // Expect the prize only if the click has sent a command. Some buttons, such as the piggy bank's, send none,
            // because their prize has already arrived.
            _ledger.ExpectPrize(IsTrading() ? prize : EveningLedger::Held());
            _claimed = button;
            _claimedAt = _game.network->Now();
            _wasDisabled = false;
        });
}

// Checks that the player can go on after a claim, whether it was refused or not. If a claim button works, it is
// disabled for a while, or its popup closes.
void EveningReader::WatchClaim() {
    if (!_claimed) return;
    const double now = _game.network->Now();
    const bool isDisabled = !_claimed->CanBeUsed(), isTold = _alertedAt && *_alertedAt >= _claimedAt;
    const bool isRefused = _refusedAt >= _claimedAt && _ledger.LastPaid() < _claimedAt && _ledger.IsAllAnswered();
    // If no reward flies, the button is never seen disabled. Then only the granted prize shows that the claim has
    // succeeded.
    _wasDisabled |= isDisabled || _ledger.LastPaid() >= _claimedAt;
    if (!_claimed->GetObject().IsActiveInHierarchy() || (!isDisabled && (_wasDisabled || isTold))) _claimed = nullptr;
    else if (!isDisabled && now > _claimedAt + UntilAnswered) _complain("a claim button does nothing");
    // After a refusal, the player must be able to claim again as soon as the network has worked for a while.
    else if (isDisabled && isRefused && now > std::max(_refusedAt, _lastFault) + UntilClaimedAgain && !IsTrading())
        _complain("a refused reward can never be claimed again");
    // Complain about a button that stays disabled, unless the claim was paid: then there is nothing left to claim.
    else if (now > std::max(_claimedAt, _lastFault) + LongestClaim && _ledger.LastPaid() < _claimedAt)
        _complain("a claim never finishes");
}

void EveningReader::OnFrame() {
    ReadAlert();
    WatchClaim();

    const Client* const client = Client::BaseInstance();
    const auto services = client ? client->GetServiceResolver() : nullptr;
    if (!services || !services->Has<IPopupService>()) return;
    const int popup = services->Require<IPopupService>()->GetTopActivePopupId();
    // Look at the same popup again after a moment: its content may have been loading.
    const double now = _game.network->Now();
    const bool isSeen = std::exchange(_popup, popup) == popup && now < _lookedAt + UntilRead;
    if (isSeen || popup < 0) return;
    _lookedAt = now;
    for (const PopupViewBase* const view : stage::Get<stage::Scene>().Root().FindAllInChildren<PopupViewBase>())
        NoteSeen(view->GetType().Name());
}

void EveningReader::ReadAlert() {
    if (!stage::Get<stage::Scene>().Root().Child("UI Blocker of SystemAlertController")) return _alertedAt.reset();
    const double now = _game.network->Now();
    // Remember when the alert appeared: its text follows a moment later.
    if (!_alertedAt) _alertedAt = now;
    // While the game restarts, there is no client, but the alert is still visible.
    if (!Client::BaseInstance()) return;
    const auto alerts = Client::BaseInstance()->GetConfigResolver()->GetConfig<SystemAlertConfig>();
    if (now > *_alertedAt + UntilRead || !_game.Shows(*alerts->GenericError.Title)) return;
    _refusedAt = now;
    const bool isPaid = *_alertedAt < _ledger.LastPaid() + UntilAnswered;
    // The alert may be about another request, which the server has turned down.
    const double reason = std::max(_lastFault, _ledger.LastTurnedDown());
    if (isPaid && *_alertedAt > reason + UntilTold) _complain("an error alert appeared although the reward was paid");
}

void EveningReader::NoteSeen(const std::string& name) {
    // Turns the name of a command into that of its message: "join_room" becomes "JoinRoom".
    std::string type;
    for (bool isFirst = true; const char letter : name) {
        if (letter != '_') type += isFirst ? static_cast<char>(std::toupper(letter)) : letter;
        isFirst = letter == '_';
    }
    _seen.insert(type);
}

std::set<std::string> EveningReader::NeverSeen() {
    const stage::Stage stage({.headless = true, .drivenClocks = true});
    std::set<std::string> all;
    // A push has the name of its message. An answer has the name of its command, followed by "Response".
    constexpr std::string_view Answer = "Response";
    for (const std::string& type : std::make_shared<SocketService>()->UnmappedEvents())
        all.insert(type == "UsePowerupDaubsResponse" ? "UsePowerupDaub"
                   : type.ends_with(Answer)          ? type.substr(0, type.size() - Answer.size())
                                                     : type);
    for (const ScreenRegistry::Screen& screen : ScreenRegistry::All())
        if (std::dynamic_pointer_cast<PopupControllerBase>(screen.MakeController())) all.insert(screen.View().Name());
    for (const char* const name : CannotBeSeen) all.erase(name);
    for (const std::string& name : _seen) all.erase(name);
    return all;
}

}  // namespace Engine
