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

// From a fault until the player reads of it, from his prize, and from the alert until its words are there.
constexpr double UntilTold = 10, UntilAnswered = 5, UntilRead = 1;
// What he has claimed may not have gone out yet, and what he reads be about something else.
constexpr double UntilClaimedAgain = 15;
// A claim, sent again and again.
constexpr double LongestClaim = 60;
constexpr std::pair<ItemType, const char*> Currencies[] = {
    {ItemType::Coins, "coins"}, {ItemType::BingoCredits, "bingoCredits"}, {ItemType::Gems, "gems"}};

// Beyond any evening.
constexpr const char* NotToBeMet[] = {
    // Of the showrooms that are linked in.
    "GiftPopupView", "SurpriseGiftPopupView", "PartsPopupView", "PrizePopupView", "PrizesPopupView", "RewardPopupView",
    // Of the developer tools.
    "SimulateGiftAcceptedMock",
    // The game has them, and no button of it opens them.
    "AchievementPopupView", "BonusRewardAnimationFlyPopup", "CollectionProgressPopupView", "EditProfileMainDataPopup",
    // A switch of the server, which is on for everybody, shows the set instead.
    "AchievedCollectiblePopupView",
    // For a button in news that come after many days.
    "FacebookInvite"};

// "coins" 500: what stands beside the button. Empty when it is not clear what belongs to it.
std::map<std::string, std::int64_t> PrizeBeside(const stage::Object& button) {
    std::map<std::string, std::int64_t> prize;
    // The inbox shows what earlier letters have brought.
    if (button.Name() == "ClaimAll") return prize;
    for (const stage::Object* place = button.Parent(); place; place = place->Parent()) {
        // The next prize may be that of another button.
        if (place->FindAllInChildren<ClaimButton>().size() > 1) return {};
        const PackageViewBase* shown = nullptr;
        for (const PackageViewBase* const view : place->FindAllInChildren<PackageViewBase>()) {
            if (view->Pairs().empty() || !view->GetObject().IsActiveInHierarchy()) continue;
            // One of several, or a part of them all.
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
    Game::GetFeature<TradeFeature>()->Between([isNext](int) { *isNext = true; });
    return !*isNext;
}

// Claims wait for each other: the next command that brings something may be one that he has asked for long ago.
EveningLedger::Held PromiseOf(const stage::Object& button) {
    return IsTrading() ? EveningLedger::Held() : PrizeBeside(button);
}

}  // namespace

EveningReader::EveningReader(Game& game, EveningLedger& ledger, std::function<void(const std::string& what)> complain)
    : _game(game),
      _ledger(ledger),
      _complain(std::move(complain)),
      _log(stage::OnLogLine().Subscribe([this](const stage::LogLine& line) {
          // Not every missing file is a line of the game's.
          const bool isTrouble = line.text.find("  trouble: ") != std::string::npos;
          if (isTrouble || line.type != stage::LogType::Log) _lastFault = _game.network->Now();
      })) {
    OnNewStart();
}

void EveningReader::OnNewStart() {
    _alertedAt.reset();
    _popup = -1;
    _frames = stage::Get<stage::Loop>().At(stage::Phase::Arrivals).Subscribe([this] { LookAround(); });
    auto& input = stage::Get<stage::Input>();
    _touches = input.OnRead.Subscribe([this, &input] {
        for (const auto& change : input.PointerChanges())
            if (change.phase == stage::TouchPhase::Began) HearTouch(change.position);
    });
}

stage::Vector2 EveningReader::MiddleOf(const stage::Object& object) {
    const stage::RectTransform& rect = *object.GetRect();
    return stage::Camera::WorldToScreen(rect.PointToWorld(rect.LocalRect().Center()));
}

// What he reads before the press counts from the click. Another finger may close the popup before this one is lifted.
void EveningReader::HearTouch(stage::Vector2 place) {
    _lastTouch = place;
    stage::Object* const touched = stage::Get<stage::Pointers>().ObjectAt(place);
    if (ClaimButton* const button = touched ? touched->FindInParents<ClaimButton>() : nullptr)
        _claim = button->OnClick.Subscribe([this, button, prize = PromiseOf(button->GetObject())] {
            // A button that asks for nothing hands out what has come before, as that of the money box does.
            _ledger.Promise(IsTrading() ? prize : EveningLedger::Held());
            _claimed = button;
            _claimedAt = _game.network->Now();
            _hasRested = false;
        });
}

// Refused or not, he can go on. A press that does something lets the button rest, or closes what it stands on.
void EveningReader::WatchClaim() {
    if (!_claimed) return;
    const double now = _game.network->Now();
    const bool isResting = !_claimed->CanBeUsed(), isTold = _alertedAt && *_alertedAt >= _claimedAt;
    const bool isRefused = _refusedAt >= _claimedAt && _ledger.LastPaid() < _claimedAt && _ledger.IsAllAnswered();
    // Where nothing flies, the next prize may be claimed at once.
    _hasRested |= isResting || _ledger.LastPaid() >= _claimedAt;
    if (!_claimed->GetObject().IsActiveInHierarchy() || (!isResting && (_hasRested || isTold))) _claimed = nullptr;
    else if (!isResting && now > _claimedAt + UntilAnswered) _complain("he claims, and nothing happens");
    // Without a connection his claim waits for its turn, and the alert was about something else.
    else if (isResting && isRefused && now > std::max(_refusedAt, _lastFault) + UntilClaimedAgain && !IsTrading())
        _complain("refused once, he can never claim it");
    // Once it has paid, a button that still rests has nothing left to claim.
    else if (now > std::max(_claimedAt, _lastFault) + LongestClaim && _ledger.LastPaid() < _claimedAt)
        _complain("what he has claimed never ends");
}

void EveningReader::LookAround() {
    ReadAlert();
    WatchClaim();

    const Client* const client = Client::BaseInstance();
    const auto services = client ? client->GetServiceResolver() : nullptr;
    if (!services || !services->Has<IPopupService>()) return;
    const int popup = services->Require<IPopupService>()->GetTopActivePopupId();
    // What it shows may still be loading.
    const double now = _game.network->Now();
    const bool isSeen = std::exchange(_popup, popup) == popup && now < _lookedAt + UntilRead;
    if (isSeen || popup < 0) return;
    _lookedAt = now;
    for (const PopupViewBase* const view : stage::Get<stage::Scene>().Root().FindAllInChildren<PopupViewBase>())
        Meet(view->GetType().Name());
}

void EveningReader::ReadAlert() {
    if (!stage::Get<stage::Scene>().Root().Child("UI Blocker of SystemAlertController")) return _alertedAt.reset();
    const double now = _game.network->Now();
    // Its words come a moment after it.
    if (!_alertedAt) _alertedAt = now;
    // It outlives a client that starts anew.
    if (!Client::BaseInstance()) return;
    const auto alerts = Client::BaseInstance()->GetConfigResolver()->GetConfig<SystemAlertConfig>();
    if (now > *_alertedAt + UntilRead || !_game.Shows(*alerts->GenericError.Title)) return;
    _refusedAt = now;
    const bool isPaid = *_alertedAt < _ledger.LastPaid() + UntilAnswered;
    // He may read of something else, which was turned down.
    const double reason = std::max(_lastFault, _ledger.LastTurnedDown());
    if (isPaid && *_alertedAt > reason + UntilTold) _complain("he was paid, and reads that it did not work");
}

void EveningReader::Meet(const std::string& name) {
    // "join_room" is a JoinRoomRequest.
    std::string type;
    for (bool isFirst = true; const char letter : name) {
        if (letter != '_') type += isFirst ? static_cast<char>(std::toupper(letter)) : letter;
        isFirst = letter == '_';
    }
    _met.insert(type);
}

std::set<std::string> EveningReader::NeverMet() {
    const stage::Stage stage({.headless = true, .drivenClocks = true});
    std::set<std::string> all;
    // A push is called like its type, an answer like its command with a word behind it.
    constexpr std::string_view Answer = "Response";
    for (const std::string& type : std::make_shared<SocketService>()->UnmappedEvents())
        all.insert(type == "UsePowerupDaubsResponse" ? "UsePowerupDaub"
                   : type.ends_with(Answer)          ? type.substr(0, type.size() - Answer.size())
                                                     : type);
    for (const ScreenRegistry::Screen& screen : ScreenRegistry::All())
        if (std::dynamic_pointer_cast<PopupControllerBase>(screen.MakeController())) all.insert(screen.View().Name());
    for (const char* const name : NotToBeMet) all.erase(name);
    for (const std::string& name : _met) all.erase(name);
    return all;
}

}  // namespace Engine
