/*
 * Fills a stamp from a collection and keeps it in step with the player's level and cards. Show
 * stores the collection, sets what depends on the collection alone, such as title and prize, and
 * then calls Refresh for the rest. Refresh ends in ShowHours, which also runs again by itself when
 * its countdown ends.
 */
#include "game/album/album_stamp.h"

#include "framework/ui/into_image.h"
#include "game/album/global_collection_feature.h"
#include "game/inventory/item_kinds.h"
#include "game/player/user_level_feature.h"
#include "game/session/server_countdown.h"

namespace Engine {

STAGE_REGISTER(GlobalCollectionIconView);

void GlobalCollectionIconView::Show(AlbumCollectionPtr collection) {
    _collection = std::move(collection);
    const GlobalCollectionAlbumModel& album = _collection->Album();
    _title->SetText(_collection->Name);
    _title->GetObject().SetActive(!album.IsEvent);
    CountDownTo(_eventTimer, album.IsEvent ? album.EndsAt : 0);
    if (!_collection->Collectibles.empty())
        ShowWhenLoaded(_icon, "collectibles/" + _collection->Collectibles.front().Hri);
    const std::int64_t credits = TotalOf(_collection->Reward, ItemType::BingoCredits);
    _creditsText->SetText(std::to_string(credits));
    _credits->SetActive(credits > 0);
    const auto seals = EntriesOf<pellavo::ItemCurrency>(_collection->Reward, ItemType::GlobalCollectionMegaReward);
    _megaTokens->SetActive(!seals.empty());
    if (!seals.empty()) _megaTokensAmount->SetText(std::to_string(seals.front().amount()));
    Refresh();
}

void GlobalCollectionIconView::Refresh() {
    if (!_collection) return;
    const bool isLocked = GetFeature<UserLevelFeature>()->Userlevel() < _collection->UnlockLevel;
    const auto& others = _collection->Album().Collections;
    // The index comes from pointer arithmetic, so the collection must be an element of its album's
    // own vector, not a copy.
    const auto place = static_cast<std::size_t>(_collection.get() - others.data());
    // The last frame is kept out of the cycle. With four frames, places 0, 1 and 2 take frames 0
    // to 2, and place 3 takes frame 0 again. The size check also prevents a modulo by zero when
    // there is just one frame.
    if (_frames.size() > 1) _frame->SetSprite(isLocked ? _frames.back() : _frames[place % (_frames.size() - 1)]);
    _icon->GetObject().SetActive(!isLocked);
    _lock->SetActive(isLocked);
    _unlockLevelText->SetText("Level " + std::to_string(_collection->UnlockLevel));
    _progress->GetObject().SetActive(!isLocked);
    _progress->SetProgress(static_cast<float>(_collection->Count()), static_cast<float>(_collection->Total()));
    _complete->SetActive(_collection->IsCompleted);
    const int news = _collection->CountNew();
    _notification->SetActive(news > 0);
    _notificationText->SetText(std::to_string(news));
    _button->SetEnabled(!isLocked);
    ShowHours();
}

// Needs a collection from Show. The next Refresh puts the real count back.
void GlobalCollectionIconView::ShowAllCards() {
    const auto total = static_cast<float>(_collection->Total());
    _progress->SetProgress(total, total);
}

void GlobalCollectionIconView::ShowHours() {
    const auto tradable = std::ranges::find_if(_collection->Collectibles,
        [feature = GetFeature<GlobalCollectionFeature>()](const auto& card) { return feature->IsNowTradable(card); });
    const std::int64_t until = tradable != _collection->Collectibles.end() ? tradable->TradableAt->To : 0;
    _nowTradable->SetActive(until > 0);
    // When the time is up, search again, as another card may be tradable by then.
    CountDownTo(_nowTradableTimer, until, [this] { ShowHours(); });
}

}  // namespace Engine
