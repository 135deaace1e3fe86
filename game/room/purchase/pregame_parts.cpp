/*
 * Formats a shop price with its currency icon, colours it by whether the player can pay, and tells
 * the shops when selling must stop. WhenSaleEnds bundles three room events into one set of
 * subscriptions, and the shop's `close` runs for whichever fires.
 */
#include "game/room/purchase/pregame_parts.h"

#include "framework/texts/currency_utils.h"
#include "framework/ui/shown.h"
#include "game/round/room_feature.h"

namespace Engine {

STAGE_REGISTER(PregamePriceView);

namespace {

constexpr std::int64_t ShortFrom = 10000;

}  // namespace

void PregamePriceView::SetPrice(int price, bool isGold) {
    if (_priceText) _priceText->SetText(CurrencyUtils::FormatCurrencyDefault(price, ShortFrom));
    SetShown(_coinIcon, isGold);
    SetShown(_creditIcon, !isGold);
}

void PregamePriceView::SetAffordable(bool isAffordable) {
    if (_priceText) _priceText->SetColor(isAffordable ? _priceColor : _notEnoughMoneyColor);
}

// Each event holds its own copy of `close`. A timer that changes to 0 and then ends can call it
// twice, so `close` must tolerate repeats.
stage::Subscriptions WhenSaleEnds(RoomFeature& room, const std::function<void()>& close) {
    stage::Subscriptions events;
    events += room.OnChangeStateCompleted.Subscribe([close](RoomData& data) {
        if (data.ServerRoomState == ServerRoomState::Game && data.CurrentGameId == data.BoughtGameId) close();
    });
    events += room.OnInterMissionTimerEnded.Subscribe([close](RoomData&) { close(); });
    events += room.OnInterMissionTimerChanged.Subscribe([close](RoomData& data) {
        if (data.IntermissionTimer < 1) close();
    });
    return events;
}

}  // namespace Engine
