/*
 * Draws one album card and keeps it current. `Show` stores what to draw and subscribes to changes,
 * and `Refresh` derives the whole appearance from the stored card, display type and number won.
 * `Refresh` ends with the trophy part and the sending hours, and the latter also update themselves
 * through a countdown. Nothing is remembered between refreshes, so a view can be given another
 * card at any time.
 */
#include "game/album/collectible_card.h"

#include <algorithm>

#include "framework/core/feature_resolver.h"
#include "framework/ui/into_image.h"
#include "framework/ui/shown.h"
#include "game/album/global_collection_feature.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/round/room_feature.h"
#include "game/session/server_countdown.h"
#include "stage/core/describe_impl.h"

namespace Engine {

STAGE_REGISTER(GlobalCollectionCollectibleView);

// With a `roomId` of 0, `isLocked` is false too, which is why both buttons are hidden. The player
// is asked before leaving, and joins the room only from that callback. Keep the returned
// subscription as long as the button is in use.
stage::Subscription OfferTrophyRoom(int roomId, ExtendedButton& play, ExtendedButton& disabledPlay) {
    const auto features = BaseEngineBehaviour::GetServiceResolver()->Require<FeatureResolver>();
    const bool isLocked = roomId > 0 && features->Require<LobbyRoomFeature>()->IsRoomLocked(roomId);
    play.GetObject().SetActive(roomId > 0 && !isLocked);
    disabledPlay.GetObject().SetActive(isLocked);
    return play.OnClick.Subscribe([rooms = features->Require<RoomFeature>(), roomId] {
        rooms->AskBeforeLeavingFor(roomId, [rooms, roomId] { rooms->ForceJoinRoom(roomId); });
    });
}

void GlobalCollectionCollectibleView::Show(
    AlbumCollectiblePtr collectible, GlobalCollectibleDisplayType type, std::int64_t won) {
    _collectible = std::move(collectible);
    _type = type;
    _won = won;
    _title->SetText(_collectible->Name);
    ShowWhenLoaded(_picture, "collectibles/" + _collectible->Hri);
    // The handler compares with the stored card when the event comes, so a reused view reacts to
    // the card it shows now.
    _changes = GetFeature<GlobalCollectionFeature>()->OnCollectibleAdded.Subscribe([this](const std::string& hri) {
        if (hri == _collectible->Hri) Refresh();
    });
    Refresh();
}

void GlobalCollectionCollectibleView::Refresh() {
    constexpr stage::Color Silhouette{0.45f, 0.32f, 0.16f, 0.4f}, Pale{0.8f, 0.7f, 0.5f, 0.4f};
    const GlobalCollectionCollectibleModel& card = *_collectible;
    const bool isCounted = _type == GlobalCollectibleDisplayType::Normal;
    const bool isChest = _type == GlobalCollectibleDisplayType::Chest;
    const bool isMissing = isCounted && card.Count == 0;
    // With five stars and six frames, a rarity of 3 uses frame 2 and star sprite 2, and a rarity
    // of 9 is treated as 5. A missing card uses frame 5. A rarity of 0 makes `rank - 1` wrap round
    // to a huge number, so the checks below leave the frame and the title colour as they were.
    const std::size_t rank = std::min<std::size_t>(card.Rarity, _stars.size());
    const std::size_t look = isMissing ? _frames.size() - 1 : rank - 1;
    if (look < _frames.size()) _frame->SetSprite(_frames[look]);
    if (look < _titleColors.size()) _title->SetColor(_titleColors[look]);
    _picture->SetColor(isMissing ? Silhouette : stage::Color{1, 1, 1, 1});
    if (rank > 0) _rarityStars->SetSprite(_stars[rank - 1]);
    _rarityStars->SetColor(isMissing ? Pale : stage::Color{1, 1, 1, 1});

    // Three copies on a page give "+2", but three won in a chest give "×3". A single copy shows no
    // counter in either case, and neither does a reward.
    const std::int64_t more = isCounted ? card.Count - 1 : isChest ? _won - 1 : 0;
    _duplicatesCounter->SetActive(more > 0);
    _duplicatesCounterText->SetText(isChest ? "×" + std::to_string(_won) : "+" + std::to_string(more));
    // In a chest, a card is new as long as the album counts no copy of it.
    _newRibbon->SetActive(isChest ? card.Count == 0 : isCounted && card.IsNew);
    if (_button) _button->SetEnabled(isCounted && (!card.IsEvent() || card.Count > 0));
    ShowTrophy();
    ShowHours();
}

// Shows on the card itself how to win an event's trophy, because pressing a missing card of an event opens no popup.
void GlobalCollectionCollectibleView::ShowTrophy() {
    const GlobalCollectionCollectibleModel& card = *_collectible;
    const bool isTrophy = _type == GlobalCollectibleDisplayType::Normal && card.IsTrophy;
    const bool isSought = isTrophy && card.IsEvent() && card.Count == 0;
    _trophy->SetActive(isTrophy && !isSought);
    _picture->GetObject().SetActive(!isSought);
    _descriptionText->GetObject().SetActive(isSought);
    _descriptionText->SetText(card.Description);
    // A room of 0 hides both buttons. Assigning `_play` replaces the subscription of the previous
    // refresh.
    _play = OfferTrophyRoom(isSought ? card.GotoRoom : 0, *_playBtn, *_disabledPlayBtn);
}

// The countdown gets this method as its callback, so the signs are worked out again from the
// current state. Cards of an event get neither sign.
void GlobalCollectionCollectibleView::ShowHours() {
    const bool isMarked = _type == GlobalCollectibleDisplayType::Normal && !_collectible->IsEvent();
    const bool isNow = isMarked && GetFeature<GlobalCollectionFeature>()->IsNowTradable(*_collectible);
    // Show no countdown if the card can be sent without a time limit.
    const std::int64_t until = isNow ? _collectible->TradableAt->To : 0;
    _nowTradable->SetActive(until > 0);
    _unsendable->SetActive(isMarked && !isNow && !_collectible->Sendable && !_collectible->IsTrophy);
    CountDownTo(_nowTradableTimer, until, [this] { ShowHours(); });
}

}  // namespace Engine

namespace stage {
STAGE_COMPILE(Engine::GlobalCollectionCollectibleView);
}
