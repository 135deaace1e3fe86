/*
 * Fills the heading of a room: its name or logo, the progress of its collection, and one title
 * with a value that changes with the round. That value is a countdown, the balls left to catch up,
 * the bingos left, or nothing while the room waits for players. The controller draws the current
 * state once, then subscribes to the room and the line of balls and picks the title again on their
 * events. Throughout, a negative IntermissionTimer means that no countdown is running, and 0 still
 * counts as running.
 */
#include "game/room/purchase/room_head_line.h"

#include <cstdio>

#include "framework/ui/shown.h"
#include "framework/ui/sound_service.h"
#include "game/catalogue/room.h"
#include "game/collections/collectible_item_feature.h"
#include "game/happy_hours/double_achievement_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/room/find_in_room.h"
#include "game/room/hud/room_controller.h"
#include "game/room/purchase/room_head_line_view.h"
#include "game/round/balls_line_feature.h"
#include "game/round/card_purchase_feature.h"
#include "game/round/room_config.h"
#include "game/round/room_feature.h"

namespace Engine {

STAGE_REGISTER(RoomHeadLineView);

namespace {

// How many seconds before a round the voice welcomes the players, and tells them to get ready.
constexpr int WelcomeAt = 11, GetReadyAt = 4;

// Returns the minutes and seconds of a time, such as "01:15". Leaves out whole hours.
std::string MinutesAndSeconds(int seconds) {
    // Five characters and the terminating zero fit, because SetTimer doesn't pass negative times.
    char text[8];
    // For 3675 seconds, 3675 / 60 is 61 and 61 % 60 is 1, while 3675 % 60 is 15, which gives
    // "01:15".
    std::snprintf(text, sizeof text, "%02d:%02d", seconds / 60 % 60, seconds % 60);
    return text;
}

void Write(const stage::Ref<stage::Text>& text, std::string words) {
    if (text) text->SetText(std::move(words));
}

}  // namespace

// Title, value and color are set together, so that nothing of the previous state remains.
void RoomHeadLineView::Show(const std::string& title, std::string value, stage::Color color) {
    Write(_titleText, title);
    Write(_valueText, std::move(value));
    if (_valueText) _valueText->SetColor(color);
}

void RoomHeadLineView::SetTimer(int seconds, bool hasCards) {
    // A negative time is shown as "00:00".
    Show(hasCards ? _ownTimerTitle : _timerTitle, MinutesAndSeconds(std::max(seconds, 0)), _timerColor);
}
void RoomHeadLineView::SetBingoLeft(int bingosLeft) {
    Show(_bingoLeftTitle, std::to_string(bingosLeft), _bingosLeftColor);
}
void RoomHeadLineView::SetCatchUp(int ballsLeft) { Show(_catchUpTitle, std::to_string(ballsLeft), _catchUpColor); }
// The empty value clears the number left by the previous title.
void RoomHeadLineView::SetWaitingUsers() { Show(_waitingUsersTitle, "", _timerColor); }
void RoomHeadLineView::SetRoomName(const std::string& name) { Write(_nameText, name); }
void RoomHeadLineView::SetTier(const std::string& tier) {
    SetShown(_tier, !tier.empty());
    Write(_tier, "of set " + tier);
}
void RoomHeadLineView::SetTotalCollectibles(int current, int total) {
    Write(_totalCollectibles, std::to_string(current) + "/" + std::to_string(total));
    // With a total of 0 there is no collection to open, so the button is hidden.
    SetShown(_puzzleButton, total > 0);
}

// The logo and the name replace each other: a null logo brings the name back. A view without a
// place for a logo returns early and keeps its name as it is.
void RoomHeadLineView::SetLogo(const std::shared_ptr<const stage::Sprite>& logo) {
    if (!_logo) return;
    _logo->GetObject().SetActive(logo != nullptr);
    SetShown(_nameText, logo == nullptr);
    if (logo) _logo->SetSprite(logo);
}

void RoomHeadLineController::OnViewLoaded() {
    const RoomData& room = *GetFeature<RoomFeature>()->Data();
    if (const auto booster = GetFeature<DoubleAchievementFeature>()->TryGetRoomBooster(room.RoomId)) {
        SetShown(View()->DoubleAchievementContainer(), true);
        _doubleAchievement.Show(booster, View()->DoubleAchievementTimer(),
            [this] { SetShown(View()->DoubleAchievementContainer(), false); });
    }
    ShowState(room);
    ShowCollection();
    Keep(GetService<InventoryBingoService>()->Subscribe(
        ItemType::Collectible, [this](const IItemAmountFeature&) { ShowCollection(); }));
    // A room without this data keeps the name already in the view, and ShowCollection skips it
    // too.
    if (room.GcContinentRoom) View()->SetRoomName(room.GcContinentRoom->Name);
    View()->SetLogo(room.LobbyRoomIdConfig ? room.LobbyRoomIdConfig->HeaderSpriteRow : nullptr);
    SubscribeToChanges();
    if (const auto& puzzle = View()->PuzzleButton())
        Keep(puzzle->OnClick.Subscribe([this] {
            // If no room controller is found, the tap does nothing.
            if (const auto screen = FindInRoom<RoomController>(*this)) screen->ShowCollectionPopup();
        }));
}

void RoomHeadLineController::SubscribeToChanges() {
    const auto room = GetFeature<RoomFeature>();
    const auto line = GetFeature<BallsLineFeature>();
    // Whether a round is running for which the player has no cards.
    const auto isWatching = [purchases = GetFeature<CardPurchaseFeature>()](const RoomData& data) {
        return data.ServerRoomState == ServerRoomState::Game && !purchases->IsCurrentUserPresentInGameIds();
    };
    Keep(room->OnInterMissionTimerChanged.Subscribe([this](RoomData& data) { ShowIntermissionTimer(data); }));
    Keep(room->OnRoomStateChanged.Subscribe([this, room](RoomSubState state) {
        const int seconds = room->Data()->IntermissionTimer;
        // Switches to the title for players with cards right after the purchase, without waiting
        // for the next change of the timer. It doesn't go through ShowIntermissionTimer, which
        // could play a voice a second time in the same second.
        if (state == RoomSubState::PreGame && seconds >= 0) View()->SetTimer(seconds, true);
    }));
    Keep(room->OnInterMissionTimerEnded.Subscribe([this, isWatching](RoomData& data) {
        // Players with cards keep the countdown title here. Theirs changes with a later event,
        // such as the first ball.
        if (isWatching(data)) ShowBingoTitle();
    }));
    Keep(room->OnChangeStateCompleted.Subscribe([this, isWatching](RoomData& data) {
        // States other than Game are shown at once. During a game, this applies just to watchers
        // whose countdown is over, so that the heading of a player with cards isn't replaced
        // before the balls start.
        if (data.ServerRoomState != ServerRoomState::Game || (data.IntermissionTimer < 0 && isWatching(data)))
            ShowState(data);
    }));
    Keep(room->OnChangeInfoCompleted.Subscribe([this, line](RoomData& data) {
        // New room information may change the number of bingos left, but it must not cover a
        // countdown or the number of balls to catch up.
        if (!line->CanCatchUp() && data.IntermissionTimer < 0 && data.ServerRoomState == ServerRoomState::Game)
            ShowBingoTitle();
    }));
    Keep(room->OnChangeBingoCompleted.Subscribe([this](RoomData& data) {
        if (data.IntermissionTimer < 0) ShowBingoTitle();
    }));
    // A new ball can change how many are left to catch up, so the title is chosen again.
    Keep(line->OnBallAppeared.Subscribe([this](const BallsLineData&) { ShowBingoTitle(); }));
}

void RoomHeadLineController::ShowState(const RoomData& room) {
    switch (room.ServerRoomState) {
        case ServerRoomState::Idle: return View()->SetWaitingUsers();
        case ServerRoomState::InterMission: return ShowIntermissionTimer(room);
        // The server may already report a game while the countdown is still running. The countdown
        // then stays until its timer is negative.
        case ServerRoomState::Game: return room.IntermissionTimer < 0 ? ShowBingoTitle() : ShowIntermissionTimer(room);
        // The last title stays in place after the round.
        case ServerRoomState::GameEnd: return;
    }
}

void RoomHeadLineController::ShowIntermissionTimer(const RoomData& room) {
    // Being in PreGame is taken as the sign that the player has bought cards.
    const bool hasCards = GetFeature<RoomFeature>()->CurrentRoomSubState() == RoomSubState::PreGame;
    View()->SetTimer(room.IntermissionTimer, hasCards);
    const auto sounds = GetSoundService();
    // The voices depend on an exact match, so calling this twice at the same second would play one
    // twice. At 4 seconds, a player without cards hears nothing.
    if (room.IntermissionTimer == WelcomeAt) sounds->LoadAndPlayVoice("_voice_ladiesAnd");
    if (room.IntermissionTimer == GetReadyAt && hasCards) sounds->LoadAndPlayVoice("_voice_ready321go");
}

void RoomHeadLineController::ShowBingoTitle() {
    const auto line = GetFeature<BallsLineFeature>();
    // Catching up comes first: the bingos left are shown only when there is nothing to catch up.
    if (line->CanCatchUp()) View()->SetCatchUp(line->BallsLeftToCatchUp());
    else View()->SetBingoLeft(GetFeature<RoomFeature>()->Data()->BingoesLeft);
}

void RoomHeadLineController::ShowCollection() {
    const RoomData& room = *GetFeature<RoomFeature>()->Data();
    if (!room.GcContinentRoom) return;
    const CollectionTier tier =
        GetFeature<CollectibleItemFeature>()->GetCurrentTier(room.GcContinentRoom->CollectionId);
    View()->SetTotalCollectibles(tier.Achieved, tier.Total);
    // Sagas pass an empty text, which hides the "of set" label.
    View()->SetTier(room.IsSaga ? "" : std::to_string(tier.Tier));
}

}  // namespace Engine
