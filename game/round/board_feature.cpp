/*
 * Keeps the cards of the latest purchase together with what blocks them: cool-downs and locks.
 * CreateData replaces the whole board, and the bonuses that came with the cards are then placed on
 * it. SetCoolDown blocks a card until its timer calls FinishCoolDown, or until a new purchase or
 * the server's Idle state stops the timers. BingoFeature asks here whether a card is locked, and
 * CheckActive asks BingoFeature whether it is closed. The rest works out daubed neighbours and the
 * single-row layout.
 */
#include "game/round/board_feature.h"

#include "framework/core/ab_testing_service.h"
#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "framework/net/proto_serializer.h"
#include "framework/platform/device_service.h"
#include "game/round/bingo_feature.h"
#include "game/round/pregame_shop_feature.h"
#include "game/round/room_data.h"
#include "protocol/cmdDataInstanceStateChange.pb.h"
#include "protocol/cmdDataPurchaseCards.pb.h"
#include "stage/core/stage.h"
#include "stage/system/numbers.h"
#include "stage/system/preferences.h"

namespace Engine {

BoardData::BoardData(std::shared_ptr<const pellavo::PurchaseCardsResponse> purchase) : _purchase(std::move(purchase)) {
    int position = 0;
    for (const auto& card : _purchase->cards()) {
        ++position;
        // The pointer refers to a card inside the purchase message but shares ownership of the
        // whole message, so the card's data lives as long as any CardData holds it.
        _cards[position] =
            std::make_shared<CardData>(std::shared_ptr<const CardData::Message>(_purchase, &card), position);
    }
}

std::shared_ptr<CardData> BoardData::FindCard(int cardPosition) const {
    const auto found = _cards.find(cardPosition);
    return found == _cards.end() ? nullptr : found->second;
}

bool BoardData::HasComplementaryBonuses() const { return _purchase->complementarybonuses_size() > 0; }

void BoardData::AddRoundSquareTokens(const std::string& tokenId, int amount) {
    Debugger::Log("[Feature][SagaSquareMinigame] AddRoundSquareTokens " + tokenId + " " + std::to_string(amount));
    _amountByRoundSquareTokenId[tokenId] += amount;
}

void BoardData::ClearTokens() {
    std::string tokens;
    for (const auto& [id, amount] : _amountByRoundSquareTokenId)
        tokens += (tokens.empty() ? "[" : " [") + id + ", " + std::to_string(amount) + "]";
    Debugger::Log("[Feature][SagaSquareMinigame] ClearTokens " + tokens);
    _amountByRoundSquareTokenId.clear();
}

void BoardFeature::Initialize() {
    Keep(GetSocketService()->Register<pellavo::InstanceStateChange>([this](const auto& push) {
        if (push.Failed()) return Debugger::LogError("[Feature][Board] OnInstanceStateChange, response failed");
        if (push.Data().state() == static_cast<int>(ServerRoomState::Idle)) StopCoolDowns();
    }));
}

void BoardFeature::CreateData(std::shared_ptr<const pellavo::PurchaseCardsResponse> purchase) {
    // Must come before _data is replaced, because the timers are stored in the old data. One left
    // running would later unblock a card of the new board.
    StopCoolDowns();
    _data = std::make_shared<BoardData>(purchase);
    PlaceComplementaryBonuses(*purchase);
}

void BoardFeature::PlaceComplementaryBonuses(const pellavo::PurchaseCardsResponse& purchase) {
    for (const pellavo::SharedBonus& bonus : purchase.complementarybonuses()) {
        const auto effect = PregameShopFeature::TryConvertEffectType(bonus.effect());
        if (!effect || effect == BonusEffectType::minigameTokens ||
            effect == BonusEffectType::treasureIslandKeyFragments)
            continue;
        if (effect != BonusEffectType::bonusSquares) {
            // The pointer leads into the purchase message. It stays valid because BoardData owns
            // that message as well.
            _data->ComplementaryBonuses.push_back(&bonus);
            continue;
        }
        // For a bonus on a square, the secondary bonus says what the square gets; the outer effect
        // just says that it is on a square.
        const auto card = FindCard(bonus.position().card());
        const auto secondary = PregameShopFeature::TryConvertEffectType(bonus.secondarybonus().effect());
        if (card && secondary)
            card->AddSharedBonus(*secondary, card->CurrentPosition(bonus.position()), bonus.secondarybonus());
        else
            Debugger::LogError("[Feature][Board] A complementary bonus was left out: its card or its effect is unknown",
                LogText(bonus));
    }
}

void BoardFeature::Shuffle(int cardPosition, const std::map<std::string, int>& shifts) {
    const auto card = FindCard(cardPosition);
    if (!card)
        return Debugger::LogError(
            "[Feature][Board] Shuffle: there is no such card", "card " + std::to_string(cardPosition));
    // A column that can't be shifted is logged and the others are still shifted. A name that isn't
    // a number is passed on as 0.
    for (const auto& [name, shift] : shifts)
        if (!card->ShiftColumn(stage::ReadNumber(name).value_or(0), shift))
            Debugger::LogError("[Feature][Board] Shuffle: there is no such column, or it can't be shifted this far",
                "column " + name + " by " + std::to_string(shift));
    OnShuffle.Raise(cardPosition, *card);
}

void BoardFeature::RemoveLayerFromSquare(SquareData& square, int cardPosition) {
    square.RemoveLayer();
    OnLayerRemovedFromSquare.Raise(cardPosition, square);
}

void BoardFeature::SetCoolDown(int cardPosition) {
    // A card that is already cooling down is neither counted again nor given a second timer.
    if (!_data || CheckCooldown(cardPosition)) return;
    ++_data->CooldownLimitsPerCard[cardPosition];
    // Mark the card as cooling down before starting the timer: the timer may tick before StartTimer returns.
    _data->CoolingCards[cardPosition] = nullptr;
    const auto timer = GetTimerService()->StartTimer(BoardData::CooldownTimer,
        WhileAlive([this, cardPosition] { FinishCoolDown(cardPosition); }), false,
        WhileAlive([this, cardPosition](double left) { OnCoolDownTick.Raise(cardPosition, static_cast<float>(left)); }),
        TimeMode::RealTime);
    // If the timer has already finished, FinishCoolDown has erased the entry. Storing the timer
    // now would bring it back and leave the card blocked.
    if (CheckCooldown(cardPosition)) _data->CoolingCards[cardPosition] = timer;
}

void BoardFeature::FinishCoolDown(int cardPosition) {
    // Erased before the event, so a handler sees the card as free and can start another cool-down.
    _data->CoolingCards.erase(cardPosition);
    OnCoolDownFinished.Raise(cardPosition);
}

void BoardFeature::StopCoolDowns() {
    if (!_data) return;
    // The map is emptied first, so the cards are free before the timers stop, and the loop runs
    // over its own copy. A timer is null while SetCoolDown is still starting it.
    for (const auto& [card, timer] : std::exchange(_data->CoolingCards, {}))
        if (timer) timer->StopTimer();
}

bool BoardFeature::CheckCooldownLimit(int cardPosition) const {
    if (!_data) return false;
    const auto count = _data->CooldownLimitsPerCard.find(cardPosition);
    // A count of exactly 1000 is still within the limit; 1001 is above it. This just reports, and
    // LockCard does the locking.
    return count != _data->CooldownLimitsPerCard.end() && count->second > BoardData::CooldownLimit;
}

void BoardFeature::LockCard(int cardPosition) {
    if (_data) _data->LockedCards.insert(cardPosition);
}

// Looks for reasons against playing, not for the card itself: a position without a card counts as
// active.
bool BoardFeature::CheckActive(int cardPosition) const {
    return !CheckLock(cardPosition) && !CheckCooldown(cardPosition) &&
           !GetFeature<BingoFeature>()->CheckBingo(cardPosition);
}

int BoardFeature::GetCardMinigameTokensGuaranteed(int cardPosition) const {
    const auto card = FindCard(cardPosition);
    return card ? card->CardMinigameTokensGuaranteed : 0;
}

SquareSidesPerNeighbours BoardFeature::GetSquareDaubedNeighbours(int cardPosition, int squarePosition) const {
    const auto card = FindCard(cardPosition);
    return card ? DaubedSides(*card, squarePosition) : SquareSidesPerNeighbours::None;
}

SquareSidesPerNeighbours BoardFeature::GetSquareDefaultNeighbours(int cardPosition, int squarePosition) const {
    const auto card = FindCard(cardPosition);
    if (!card || !(card->DaubedSquares() & SquareBit(squarePosition))) return SquareSidesPerNeighbours::None;
    // Takes the daubed sides away from AllSides: with daubed neighbours at Top and Left, Bottom
    // and Right remain. Sides at the card's border remain too, as DaubedSides leaves them out.
    return static_cast<SquareSidesPerNeighbours>(
        static_cast<int>(SquareSidesPerNeighbours::AllSides) & ~static_cast<int>(DaubedSides(*card, squarePosition)));
}

// Squares are numbered down the columns. With 5 rows, square 7 has 6 above, 8 below, 2 on the left
// and 12 on the right.
SquareSidesPerNeighbours BoardFeature::DaubedSides(const CardData& card, int squarePosition) const {
    using enum SquareSidesPerNeighbours;
    const SquareSet daubed = card.DaubedSquares();
    const auto side = [&](SquareSidesPerNeighbours which, bool isAtBorder, int neighbour) {
        // Without the border check, the square below the last one of a column would be the top of
        // the next column.
        return !isAtBorder && (daubed & SquareBit(neighbour)) ? which : None;
    };
    return side(Top, card.IsSquareUpBorder(squarePosition), squarePosition - 1) |
           side(Bottom, card.IsSquareDownBorder(squarePosition), squarePosition + 1) |
           side(Left, card.IsSquareLeftBorder(squarePosition), squarePosition - card.Rows) |
           side(Right, card.IsSquareRightBorder(squarePosition), squarePosition + card.Rows);
}

Engine::OneRowSettings BoardFeature::OneRowSettings() const {
    // The cases match the enum's values, which SetOneRowSettings stores as they are. A missing or
    // unknown number means Default, so storing Default leaves the choice to the server again.
    switch (stage::Get<stage::Preferences>().GetInt(OneRowKey, -1)) {
        case 0: return Engine::OneRowSettings::Disable;
        case 1: return Engine::OneRowSettings::Enable;
        default: return Engine::OneRowSettings::Default;
    }
}

void BoardFeature::SetOneRowSettings(Engine::OneRowSettings settings) {
    stage::Get<stage::Preferences>().SetInt(OneRowKey, static_cast<int>(settings));
}

bool BoardFeature::WantsOneRow() const {
    const Engine::OneRowSettings chosen = OneRowSettings();
    if (chosen != Engine::OneRowSettings::Default) return chosen == Engine::OneRowSettings::Enable;
    // "Mongol mode" is the server's name for a single row of cards.
    return GetService<ABTestingService>()->FlagEnabled("enable_mongol_mode");
}

bool BoardFeature::IsOneRow() const {
    const auto device = GetService<DeviceService>();
    if (device->CurrentPlatform() == PlatformType::WebGL || device->Info().IsTablet()) return false;
    // Before the first purchase there are no cards to lay out, so the answer is false whatever the
    // player wants.
    if (!_data || (_data->Cards().size() != 3 && _data->Cards().size() != 4)) return false;
    return WantsOneRow();
}

}  // namespace Engine
