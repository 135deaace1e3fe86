/*
 * Fills one postcard with the data of its room, and keeps it up to date. Initialize stores the
 * data in `_data` and draws everything from it, so it has to come before the methods that read or
 * change that data. SetPictures and UpdateCollections change part of the stored data, then redraw
 * what depends on it. While the deck scrolls, SetHeaderOpacity swaps the card's edges for its
 * header, and InCardItemsChange enables the room's collection button on the front card.
 */
#include "game/lobby_screen/postcard_view.h"

#include <algorithm>

#include <boost/algorithm/string/replace.hpp>

#include "framework/ui/shown.h"
#include "game/boosters/timed_booster.h"
#include "game/catalogue/collection.h"
#include "game/collections/collectible_item_feature.h"
#include "game/session/server_countdown.h"
#include "stage/core/stage.h"

namespace Engine {

STAGE_REGISTER(PostcardEdge);
STAGE_REGISTER(PostcardView);

namespace {

// Does nothing without a label, so callers needn't check whether the card has one.
void SetText(const stage::Ref<stage::Text>& label, const std::string& text) {
    if (label) label->SetText(text);
}
// A null sprite hides the image's object. Callers use this to switch an image off.
void SetSprite(const stage::Ref<stage::Image>& image, const std::shared_ptr<const stage::Sprite>& sprite) {
    if (!image) return;
    image->SetSprite(sprite);
    image->GetObject().SetActive(sprite != nullptr);
}

// Hides the timer while no booster is running.
void ShowBooster(
    BoosterCountdown& countdown, std::shared_ptr<TimedBoosterUser> booster, const stage::Ref<TimerText>& timer) {
    if (!timer) return;
    // A missing booster is treated like one that has run out: the countdown stops and the timer is
    // hidden.
    const bool isRunning = booster && booster->IsActive();
    timer->GetObject().SetActive(isRunning);
    if (!isRunning) return countdown.Stop();
    countdown.Show(std::move(booster), timer, [timer] { timer->GetObject().Hide(); });
}

}  // namespace

void PostcardView::Initialize(PostcardData data, Handlers handlers, bool isEarlyAccessAvailable) {
    _data.emplace(std::move(data));
    // Set this before ShowPicture, which uses it to choose the picture of a closed room.
    _isEarlyAccessAvailable = isEarlyAccessAvailable;
    ShowTitle();
    ShowPicture();
    ShowEdges();
    ShowRoomTags();
    ShowCollections();
    SetHeaderOpacity(0);

    const bool isOpen = _data->IsPlayable && !_data->IsLocked();
    _playBtn->GetObject().SetActive(isOpen);
    // A press on the button disables it, so a card that is initialized again has to enable it.
    _playBtn->SetInteractable(true);
    // This button waits for InCardItemsChange, which enables it when the card comes to the front.
    // The continent's button depends on its handler alone, which must be checked before it is
    // moved away below.
    if (_roomCollectionBtn) _roomCollectionBtn->SetInteractable(false);
    if (_continentCollectionBtn) _continentCollectionBtn->SetInteractable(handlers.OnContinentCollection != nullptr);

    // Drop the subscriptions of an earlier call. Otherwise, one press would also run the old
    // handlers.
    _presses.End();
    _presses += _playBtn->OnClick.Subscribe([this, onPlay = std::move(handlers.OnPlay)] {
        // Disable the button before calling `onPlay`, not after: if `onPlay` fails immediately, it enables the button
        // again.
        _playBtn->SetInteractable(false);
        onPlay();
    });
    // Without a handler, nothing subscribes. InCardItemsChange notices this and leaves the button
    // disabled.
    if (_roomCollectionBtn && handlers.OnRoomCollection)
        _presses += _roomCollectionBtn->OnClick.Subscribe(std::move(handlers.OnRoomCollection));
    if (_continentCollectionBtn && handlers.OnContinentCollection)
        _presses += _continentCollectionBtn->OnClick.Subscribe(std::move(handlers.OnContinentCollection));
}

void PostcardView::ShowTitle() {
    // An image of the room's name replaces both the written name and the tour icon.
    const bool hasPicture = _data->RoomTitleIcon != nullptr;
    SetSprite(_roomTitleIcon, _data->RoomTitleIcon);
    SetText(_titleTxt, hasPicture ? "" : _data->RoomData.Name);
    SetSprite(_tourIcon, hasPicture ? nullptr : _data->TourIcon);
    SetText(_continentTxt, _data->Continent.Name);

    const GameContentCollection* continent = _data->ContinentCollection;
    SetShown(_roomCollectionBtn, _data->RoomCollection != nullptr);
    // The ribbon names the continent, and opens its collection. If the room's name is an image, show the ribbon only if
    // there is a collection to open.
    SetShown(_titleRibbon, !hasPicture || continent);
    SetShown(_worldTourPuzzlePieces, continent != nullptr);
    SetShown(_continentCollectiblesCountTxt, continent != nullptr);
    if (!continent || !_worldTourPuzzlePieces) return;
    // Continent ids start at 1 and children at 0, so continent 3 shows child 2. An id without a
    // matching child hides all pieces.
    for (std::size_t i = 0; i < _worldTourPuzzlePieces->ChildCount(); ++i)
        _worldTourPuzzlePieces->Child(i)->SetActive(static_cast<int>(i) + 1 == _data->Continent.Id);
}

void PostcardView::SetPictures(
    std::shared_ptr<const stage::Sprite> postcard, std::shared_ptr<const stage::Sprite> host) {
    // Does nothing if both images are the ones already shown. Either may be null, which hides the
    // host or brings back the closed picture.
    if (_data->Postcard == postcard && _data->Host == host) return;
    _data->Postcard = std::move(postcard);
    _data->Host = std::move(host);
    ShowPicture();
    // The edges have their own images of the host, which ShowPicture doesn't change.
    for (const auto& edge : _edges) SetSprite(edge->_host, _data->Host);
}

void PostcardView::ShowPicture() {
    // A playable room whose postcard is null also gets the closed picture, but not the "coming
    // soon" component, which depends on `IsPlayable` alone.
    const bool isOpen = _data->IsPlayable && _data->Postcard;
    const auto& closed = _isEarlyAccessAvailable ? _webappEarlyAccessPostcard : _comingSoonPostcard;
    SetSprite(_cardImg, isOpen ? _data->Postcard : closed);
    SetSprite(_host, _data->Host);
    if (_frame) _frame->SetSprite(_data->RoomData.IsHighRollersRoom ? _highlightedSprite : _defaultSprite);
    // The lock takes precedence: a room that is both locked and not playable shows the lock, not
    // "coming soon".
    SetShown(_lockComponent, _data->IsLocked());
    SetShown(_comingSoonComponent, !_data->IsPlayable && !_data->IsLocked());
    SetText(_unlockTxt, UnlockHint());
}

// An achievement lock comes first. In all other cases, the hint names the unlock level, even if
// the room isn't locked.
std::string PostcardView::UnlockHint() const {
    std::string hint = _data->IsLockedByAchievement()
                           ? _achievementLockFormatter.GetFormattedString({_data->UnlockAchievementName})
                           : _textFormatter.GetFormattedString({std::to_string(_data->RoomData.UnlockLevelId)});
    // The text can contain a backslash followed by the letter n. Turn these two characters into a
    // real line break.
    boost::replace_all(hint, "\\n", "\n");
    return hint;
}

void PostcardView::ShowEdges() {
    for (const auto& edge : _edges) {
        SetSprite(edge->_host, _data->Host);
        SetText(edge->_titleTxt, _data->RoomData.Name);
        // Show only the level: the name of an achievement would be too long for the edge.
        const std::string level = std::to_string(_data->RoomData.UnlockLevelId);
        // A room locked by an achievement gets an empty text here, but its lock is still shown
        // below.
        SetText(edge->_unlockTxt, _data->IsLockedByLevel() ? edge->_levelFormatter.GetFormattedString({level}) : "");
        SetShown(edge->_lockComponent, _data->IsLocked());
        SetShown(edge->_comingSoonComponent, !_data->IsPlayable && !_data->IsLocked());
    }
}

void PostcardView::ShowRoomTags() {
    const GameContentRoom& room = _data->RoomData;
    SetShown(_tagHighRoller, room.IsHighRollersRoom);
    SetShown(_tagLuckNumbers, _data->TagLuckNumbers);
    SetShown(_tagNoPowerUps, room.RoomType == RoomType::NoPowerUps);
    SetShown(_tagSpecialPatterns, room.IntermissionShowPattern > 0);
}

// Initialize doesn't touch this tag, so it stays as it was until this is called.
void PostcardView::ShowWebappEarlyAccessTag(bool isShown) { SetShown(_tagWebappEarlyAccess, isShown); }

// Collections

std::optional<PostcardView::Progress> PostcardView::ProgressOf(
    const GameContentCollection* collection, int tier) const {
    // Returns nothing if there is no collection, or if it doesn't have this tier. That differs
    // from a tier with no owned items, which gives 0 of its total.
    const auto* collectibles = collection ? collection->Collectibles.Find(tier) : nullptr;
    if (!collectibles) return {};
    // Owning several of the same item counts once. With 12 collectibles, of which the player has
    // one three times and four others once, the progress is 5 of 12.
    const auto isOwned = [this](const GameContentCollectible* one) { return _data->UserCollectibles[one->Id] > 0; };
    return Progress{
        static_cast<int>(std::ranges::count_if(*collectibles, isOwned)), static_cast<int>(collectibles->size())};
}

void PostcardView::UpdateCollections(int roomTier, int continentTier) {
    _data->RoomCollectionTier = roomTier;
    _data->ContinentCollectionTier = continentTier;
    ShowCollections();
}

void PostcardView::ShowCollections() {
    const auto write = [](const stage::Ref<stage::Text>& label, const Progress& progress) {
        SetText(label, std::to_string(progress.Owned) + "/" + std::to_string(progress.Total));
    };
    if (const auto* collection = _data->RoomCollection; collection && _tierTxt) {
        _tierTxt->SetText(std::to_string(_data->RoomCollectionTier));
        // The number of the tier is shown if the collection has more than one.
        _tierTxt->GetObject().SetActive(collection->Collectibles.Size() > 1);
    }
    // Without any progress, the label and the bar keep what they showed before.
    if (const auto progress = ProgressOf(_data->RoomCollection, _data->RoomCollectionTier)) {
        write(_roomCollectiblesCountTxt, *progress);
        // An empty tier would divide by zero. The casts matter too: 3 of 12 fills the bar to 0.25,
        // but dividing the integers would give 0.
        if (_roomProgressBar && progress->Total > 0)
            _roomProgressBar->SetFillAmount(static_cast<float>(progress->Owned) / static_cast<float>(progress->Total));
    }
    if (const auto progress = ProgressOf(_data->ContinentCollection, _data->ContinentCollectionTier))
        write(_continentCollectiblesCountTxt, *progress);
}

// Countdowns

void PostcardView::StartCloseTimer(const Handler& onClosed, std::int64_t closesAt) {
    // The edges count down without a handler. Only the main timer gets `onClosed`, so it isn't
    // called again for each edge.
    for (const auto& edge : _edges) CountDownTo(edge->_timerTxt, closesAt);
    CountDownTo(_timerTxt, closesAt, onClosed);
}

void PostcardView::ShowDoubleAchievement(std::shared_ptr<TimedBoosterUser> booster) {
    ShowBooster(_doubleAchievementCountdown, std::move(booster), _doubleAchievementTimer);
}

void PostcardView::ShowRoomDiscount(std::shared_ptr<TimedBoosterUser> booster, const std::string& title) {
    // The title is written even if no discount is running. ShowBooster then hides the timer's
    // object.
    SetText(_roomDiscountTitle, title + ":");
    ShowBooster(_roomDiscountCountdown, std::move(booster), _roomDiscountTimer);
}

// The postcard's header and edges

void PostcardView::SetHeaderOpacity(float alpha) {
    // Fade out the edges before the header fades in. Both show the room's name, which would be visible twice.
    constexpr float EdgesEnd = 0.25f;
    // The first quarter of `alpha` belongs to the edges, the rest to the header. At 0.1 the edges
    // have opacity 0.6 and the header 0, at 0.25 both have 0, and at 0.625 the header has 0.5.
    const float header = std::max((alpha - EdgesEnd) / (1 - EdgesEnd), 0.0f);
    _headerCanvasGroup->SetAlpha(header);
    // The header's buttons react only when `alpha` is above 0.9, so a card can't be pressed during
    // most of its fade.
    const bool isInFront = std::abs(alpha - 1) < 0.1f;
    _headerCanvasGroup->SetInteractable(isInFront);
    _headerCanvasGroup->SetCatchesPointer(isInFront);
    // The host gets the header's opacity separately, and may be missing.
    if (_host) _host->SetAlpha(header);
    if (_edgesCanvasGroup) _edgesCanvasGroup->SetAlpha(std::max(1 - alpha / EdgesEnd, 0.0f));
}

void PostcardView::ShowEdge(bool isRight) {
    // Edge 1 is the right one and edge 0 the left one, so exactly one of the two is active.
    for (std::size_t i = 0; i < _edges.size(); ++i) _edges[i]->GetObject().SetActive((i == 1) == isRight);
}

void PostcardView::InCardItemsChange(bool isSelected) {
    // Behind the front, or without a subscriber, the button stays disabled.
    if (_roomCollectionBtn)
        _roomCollectionBtn->SetInteractable(isSelected && _roomCollectionBtn->OnClick.HasSubscribers());
}

void PostcardView::PlayAppearanceAnimation() {
    // Shrink both parts now. The tweens start after a delay, and until then the parts would be
    // visible at their old size.
    _titleContainer->SetLocalScale({_initialScale, _initialScale, 1});
    _playBtnRectTransform->SetLocalScale({_initialScale, _initialScale, 1});
    const auto pop = [this](const stage::Ref<stage::RectTransform>& part) {
        return stage::Tween::Scale(part, _endScale, _animTime).SetEase(_animEase);
    };
    // The button's delay counts from the start of the title's animation. With delays of 0.2 and
    // 0.1 seconds, the title starts at 0.2 and the button at 0.3.
    Tweens().Register(stage::Tween::Sequence()
                          .Insert(_delayBeforeTitleShowsUp, pop(_titleContainer))
                          .Insert(_delayBeforeTitleShowsUp + _delayBeforePlayBtnShowsUp, pop(_playBtnRectTransform)));
}

}  // namespace Engine
