#include "game/collections/collection_popup.h"

#include <array>

#include "framework/assets/asset_bundles_service.h"
#include "framework/logs/debugger.h"
#include "framework/states/fsm.h"
#include "framework/ui/into_image.h"
#include "framework/ui/lists/copies.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/sound_service.h"
#include "framework/ui/widgets/extended_button.h"
#include "framework/ui/widgets/timer_text.h"
#include "game/catalogue/collection.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/game_content_model.h"
#include "game/catalogue/room.h"
#include "game/collections/collection_type_controller.h"
#include "game/collections/collection_type_view.h"
#include "game/collections/set_prize.h"
#include "game/collections/trade_up_popup.h"
#include "game/friends/share_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/rows/package_view.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/round/room_config.h"
#include "game/round/room_feature.h"
#include "game/session/state_ids.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/core/enum.h"
#include "stage/motion/tween.h"
#include "stage/widgets/toggle.h"

namespace Engine {

// A button that opens another set or, in a tour of a continent's collections, another collection. It shows the number
// of the set, or the image of the collection.
class CollectionChoiceView final : public BaseView<> {
public:
    stage::Ref<ExtendedButton> _button;
    stage::Ref<stage::Image> _picture;

    void Show(bool isChosen, bool isComplete) {
        _chosen->SetActive(isChosen);
        _complete->SetActive(isComplete);
    }
    // Shows the number of the set. It is paler as long as the player has no collectible of this set, except for the
    // first set.
    void SetNumber(const std::string& number, bool isReached) {
        constexpr float Soft = 0.55f;
        for (const auto& text : _numbers) {
            text->SetText(number);
            text->SetAlpha(isReached ? 1 : Soft);
        }
    }

private:
    std::vector<stage::Ref<stage::Text>> _numbers;
    stage::Ref<stage::Object> _chosen, _complete;

    STAGE_DESCRIBE(CollectionChoiceView, (BaseView<>), _button, _picture, _numbers, _chosen, _complete)
};
STAGE_REGISTER(CollectionChoiceView);

// Says whether the pointer is over a trade button. While it is, the pieces of a jigsaw show how many copies the player
// has.
class TradeHoverView final : public BaseEngineBehaviour, public stage::PointerHoverHandler {
public:
    stage::Event<bool> OnHovered;

    void OnPointerEnter(const stage::PointerEvent&) override { OnHovered.Raise(true); }
    void OnPointerExit(const stage::PointerEvent&) override { OnHovered.Raise(false); }
    // Raise the event here too: after the last possible trade, the button disappears without OnPointerExit.
    void OnDisable() override { OnHovered.Raise(false); }

private:
    STAGE_DESCRIBE(TradeHoverView, (BaseEngineBehaviour))
};
STAGE_REGISTER(TradeHoverView);

class CollectionPopupView final : public BasePopupView<CollectionData> {
public:
    stage::Ref<stage::Text> _title;
    // Three places for the set, of which one is used: `_place` if there are buttons for other sets, `_placeAlone` if
    // there are none, and `_placeInTour` in a tour of a continent's collections.
    stage::Ref<stage::RectTransform> _place, _placeAlone, _placeInTour;
    // Copied for each button: `_tier` for the sets of this collection, `_stop` for the collections of a tour.
    stage::Ref<CollectionChoiceView> _tier, _stop;
    stage::Ref<stage::Object> _tiers, _tour;

    // The prize for the set, and a check mark that is visible if the player has already won it.
    stage::Ref<stage::Object> _prize, _paid;
    stage::Ref<stage::Text> _prizeTitle;
    stage::Ref<PackageView> _reward;
    stage::Ref<TimerText> _paysTwice;
    // Shown instead of the prize in another player's collection.
    stage::Ref<stage::Object> _guest;

    stage::Ref<ExtendedButton> _tradeUpButton, _tradeAllButton, _goOnButton;
    // How many collectibles are new.
    stage::Ref<stage::Text> _newCollectiblesText;
    // Says how to complete the collection. Only shown if the collection has a single set. After a round,
    // `_newCollectiblesText` is shown in this place instead.
    stage::Ref<stage::Text> _rule;
    // The check box for sharing a new collectible with friends, above the "Continue" button.
    stage::Ref<stage::Toggle> _shareNewTgl;
    // `_ratio` is on the button that trades everything, and says how many copies are traded for one of the next
    // collectible. While no trade is possible, `_closed` replaces the button, and `_needed` says how many copies the
    // player needs.
    stage::Ref<stage::Text> _ratio, _needed;
    stage::Ref<stage::Object> _closed;
    stage::Ref<stage::Button> _closeButton;
    // Catches all presses while the collectibles that were won in a round drop into their places.
    stage::Ref<stage::Object> _blocker;

    // Beside a shelf, `_room` shows the postcard and the host of the collection's room. Beside a jigsaw, `_visit` shows
    // only the host, who says how many pieces are missing.
    stage::Ref<stage::Object> _room, _visit;
    stage::Ref<stage::Image> _postcard, _host, _visitor;
    stage::Ref<stage::Text> _words;

    // The celebration of a complete set, and the paper with its prize.
    stage::Ref<stage::Object> _celebration;
    stage::Ref<stage::RectTransform> _celebrationStage, _prizePaper;
    stage::Ref<stage::Text> _celebrationTitle, _celebrationName;
    stage::Ref<PackageView> _won;
    stage::Ref<stage::Toggle> _shareTgl;
    stage::Ref<ExtendedButton> _claimButton;

    void ShowPrizePaper() {
        _prizePaper->GetObject().Show();
        _prizePaper->SetLocalScale({0, 0, 1});
        Tweens().Register(stage::Tween::Scale(_prizePaper, 1, 0.35f).SetEase(stage::Ease::OutBack));
    }

    STAGE_DESCRIBE(CollectionPopupView, (BasePopupView<CollectionData>), _title, _place, _placeAlone, _placeInTour,
        _tier, _stop, _tiers, _tour, _prize, _paid, _prizeTitle, _reward, _paysTwice, _guest, _tradeUpButton,
        _tradeAllButton, _ratio, _needed, _closed, _goOnButton, _newCollectiblesText, _rule, _shareNewTgl, _closeButton,
        _blocker, _room, _visit, _postcard, _host, _visitor, _words, _celebration, _celebrationStage, _prizePaper,
        _celebrationTitle, _celebrationName, _won, _shareTgl, _claimButton)
};
REGISTER_SCREEN(CollectionPopupView, CollectionPopupController);

namespace {

constexpr std::array Ordinals{"first", "second", "third", "fourth", "fifth", "sixth"};

std::string TitleOfPrize(const CollectionData& data) {
    const auto number = static_cast<std::size_t>(data.Tier - 1);
    const bool isOnly = data.Collection->Collectibles.Size() < 2 || number >= Ordinals.size();
    return isOnly ? "Prize for the set" : std::string("Prize for the ") + Ordinals[number] + " set";
}

std::string Spelled(int number) {
    constexpr std::array Words{"one", "two", "three", "four", "five", "six", "seven", "eight", "nine", "ten"};
    const auto place = static_cast<std::size_t>(number - 1);
    return place < Words.size() ? Words[place] : std::to_string(number);
}

// Returns what the host says beside a jigsaw with this number of missing pieces.
std::string WordsOfVisitor(int missing) {
    if (missing == 0) return "Complete!\nWhat a view.";
    std::string words = Spelled(missing) + " to go.\nOur rooms have them.";
    words[0] = static_cast<char>(std::toupper(words[0]));
    return words;
}

std::string RuleOf(const GameContentCollection& collection) {
    const int ratio = collection.CollectiblesTradeupRatio;
    if (ratio < 1)
        return collection.PuzzleTexture.empty() ? "Complete the collection to get a great prize!"
                                                : "Complete the puzzle to get a great prize!";
    return "With " + Spelled(ratio + 1) + " of the same, trade " + Spelled(ratio) + " for the next.";
}

// The largest number of rooms whose collections are part of a tour. The continent's own collection isn't counted.
constexpr std::size_t MostRoomsOfTour = 5;

// Sets of balls are named after the columns of a bingo card.
std::string NameOfSet(const GameContentCollection& collection, int tier) {
    constexpr std::string_view Columns = "BINGO";
    const auto column = static_cast<std::size_t>(tier - 1);
    const bool isBalls = DisplayTypeOf(collection) == CollectionDisplayType::Balls && column < Columns.size();
    return (isBalls ? std::string(1, Columns[column]) : "") + std::to_string(tier);
}

bool HasLayout(CollectionDisplayType type) {
    return type != CollectionDisplayType::Stickers && type != CollectionDisplayType::Spookies &&
           type != CollectionDisplayType::SpookiesBonus;
}

}  // namespace

void CollectionPopupController::InitTour(std::vector<const GameContentRoom*> rooms) {
    const auto collections = GetFeature<CollectionFeature>();
    std::ranges::sort(rooms, {}, &GameContentRoom::Id);
    std::vector<const GameContentCollection*> tour;
    if (Data()->Collection->IsWorldTour) tour.push_back(Data()->Collection);
    for (const GameContentRoom* room : rooms)
        if (const auto* const collection = collections->TryGetCollection(room->CollectionId))
            if (std::ranges::count(tour, collection) == 0) tour.push_back(collection);
    if (std::ranges::none_of(tour, &GameContentCollection::IsWorldTour)) return;
    const auto& continents = GetFeature<GameContentFeature>()->GetGameContentModel().Continents;
    const GameContentContinent* const continent = rooms.empty() ? nullptr : continents.Find(rooms.front()->ContinentId);
    const auto* const own = continent ? collections->TryGetCollection(continent->CollectionId) : nullptr;
    if (own && std::ranges::count(tour, own) == 0) tour.insert(tour.begin(), own);
    tour.resize(std::min(tour.size(), MostRoomsOfTour + 1));
    _tour = std::move(tour);
}

void CollectionPopupController::InitTour() {
    if (const auto* const continent = Data()->Collection->Continent)
        InitTour(GetFeature<LobbyRoomFeature>()->FilterRooms(*continent));
}

// Loading

void CollectionPopupController::OnPreLoadAssets(ResultCallback onComplete) {
    const auto type =
        Data() && Data()->Collection ? DisplayTypeOf(*Data()->Collection) : CollectionDisplayType::Collection;
    if (_isForPrize && !TakePrize()) return onComplete(Result<>::Failure("the prize of this set was already shown"));
    if (HasLayout(type)) return onComplete({});
    Debugger::LogError("[Controller][Collections] Unsupported collection type", stage::EnumName(type));
    onComplete(Result<>::Failure("there is no layout for collections of the type " + stage::EnumName(type)));
}

void CollectionPopupController::OnViewLoaded() {
    const auto view = View();
    _heldPrizes = GetFeature<CollectionFeature>()->DontShowCompleteCollectionPopup();
    view->_celebration->Hide();
    Keep(view->_tradeAllButton->OnClick.Subscribe([this] { _set->TradeAll(); }));
    Keep(view->_tradeUpButton->OnClick.Subscribe([this] {
        if (_set->IsMoving()) return;
        GetPopupService()->Show(
            GetControllerFactory()->Create<TradeUpPopupController>(SharedData()), PopupDisplayMode::OnTopShowPrevious);
    }));
    for (const auto& button : {view->_tradeAllButton, view->_tradeUpButton})
        Keep(button->GetObject().FindOrAdd<TradeHoverView>().OnHovered.Subscribe([this](bool isHovered) {
            if (_set && !(isHovered && _set->IsMoving())) _set->ShowAmounts(isHovered);
        }));
    Keep(view->_goOnButton->OnClick.Subscribe([this] { GoOn(); }));
    Keep(view->_closeButton->OnClick.Subscribe([this] { View()->Close(); }));
    Keep(view->_claimButton->OnClick.Subscribe([this] { Claim(); }));
    Keep(GetFeature<RoomFeature>()->OnRoomStateChanged.Subscribe([this](RoomSubState state) {
        if (state == RoomSubState::Game && _completed.Reward) View()->Close();
    }));
    Keep(GetFeature<CollectionFeature>()->OnSetCompleted.Subscribe(
        [this](const CompletedSet&) { RefreshUnlessMoving(); }));
    Keep(GetPopupService()->OnPopupClosed.Subscribe([this](const PopupControllerBase&) { RefreshUnlessMoving(); }));
}

void CollectionPopupController::OnPostLoadAssets(ResultCallback onComplete) {
    if (!Data() || !Data()->Collection) return onComplete({});
    ShowCollection(std::move(onComplete));
}

void CollectionPopupController::PopupStateChanged() {
    if (State() != PopupState::Shown || ShownTimes() > 1 || !_set) return;
    if (_won.Sum() == 0) return RefreshUnlessMoving();
    for (const GameContentCollectible* const collectible : Data()->Set()) {
        if (_won[collectible->Id] == 0 || Data()->UserCollectibles[collectible->Id] > 0) continue;
        if (++_newOnes == 1) _firstNew = collectible->Id;
    }
    _set->DisplayAchievedCollectibles(std::exchange(_won, {}));
}

void CollectionPopupController::OnPreClose() {
    // If the popup closes before it was shown, take the prize, so that the player still gets it: `_completed` deposits
    // it when this popup is destroyed.
    if (_isForPrize && ShownTimes() == 0) TakePrize();
    _heldPrizes.End();
    const bool isRoundBetween = GetFeature<RoomFeature>()->CurrentRoomSubState() == RoomSubState::Game;
    if (_completed.Reward && isRoundBetween && GetService<ClientFSM>()->CurrentState()->Is(StateId::Room))
        GetFeature<CollectionFeature>()->StoreCollectionComplete(std::move(_completed));
}

// Showing a collection and its sets

void CollectionPopupController::Open(const GameContentCollection& collection) {
    if (&collection == Data()->Collection || _set->IsMoving()) return;
    const auto former = _set;
    InjectData(std::make_shared<CollectionData>(CollectionData{
        .Collection = &collection,
        .Tier = GetFeature<CollectionFeature>()->GetCollectionTier(collection, Data()->UserCollectibles),
        .UserCollectibles = Data()->UserCollectibles,
        .IsMyCollection = Data()->IsMyCollection,
    }));
    // Keep the previous set on the screen until the new one is visible.
    ShowCollection(WhileAlive([former](const Result<>&) { former->Dispose(); }));
}

void CollectionPopupController::ShowCollection(ResultCallback onReady) {
    View()->_title->SetText(Data()->Collection->Name);
    const auto& place = _tour.size() > 1          ? View()->_placeInTour
                        : TiersToChoose().empty() ? View()->_placeAlone
                                                  : View()->_place;
    _set = ShowSet(*this, *place, SharedData(), std::move(onReady));
    _movements.End();
    _movements += _set->OnMoving.Subscribe([this] { ShowButtons(); });
    _movements += _set->OnStopped.Subscribe([this] { RefreshUnlessMoving(); });
    ShowTiers();
    ShowTour();
    ShowHost();
    ShowReward();
    ShowButtons();
}

std::vector<int> CollectionPopupController::TiersToChoose() const {
    const auto collectibles = GetFeature<CollectibleItemFeature>();
    std::vector<int> tiers;
    for (const auto& [tier, set] : Data()->Collection->Collectibles)
        if (collectibles->IsTierOpen(*Data()->Collection, tier)) tiers.push_back(tier);
    if (tiers.size() < 2 || Data()->IsSaga()) tiers.clear();
    return tiers;
}

void CollectionPopupController::ShowTiers() {
    const std::vector<int> tiers = TiersToChoose();
    View()->_tiers->SetActive(!tiers.empty());
    ShowCopies(View()->_tier, _tiers, tiers.size());
    _tierChoices.End();
    for (std::size_t i = 0; i < tiers.size(); ++i) {
        CollectionData other = *Data();
        other.Tier = tiers[i];
        _tiers[i]->GetObject().SetName("Set " + std::to_string(tiers[i]));
        _tiers[i]->SetNumber(NameOfSet(*Data()->Collection, tiers[i]), tiers[i] == 1 || other.Owned() > 0);
        _tiers[i]->Show(tiers[i] == Data()->Tier, other.IsComplete());
        _tierChoices += _tiers[i]->_button->OnClick.Subscribe([this, tier = tiers[i]] { ChooseTier(tier); });
    }
}

void CollectionPopupController::ChooseTier(int tier) {
    if (tier == Data()->Tier || _set->IsMoving()) return;
    Data()->Tier = tier;
    _set->UpdateView();
    RefreshUnlessMoving();
}

void CollectionPopupController::ShowTour() {
    View()->_tour->SetActive(_tour.size() > 1);
    ShowCopies(View()->_stop, _stops, _tour.size());
    _stopChoices.End();
    const auto lobby = GetFeature<LobbyRoomFeature>();
    const auto collectibles = GetFeature<CollectibleItemFeature>();
    for (std::size_t i = 0; i < _tour.size(); ++i) {
        CollectionData other = *Data();
        other.Collection = _tour[i];
        // Choose a lower set if the other collection has no set with this number, or if that set isn't open yet.
        while (other.Tier > 1 && (other.Set().empty() || !collectibles->IsTierOpen(*_tour[i], other.Tier)))
            --other.Tier;
        _stops[i]->GetObject().SetName("Stop " + std::to_string(i + 1));
        _stops[i]->Show(_tour[i] == Data()->Collection, other.IsComplete());
        _stopChoices += _stops[i]->_button->OnClick.Subscribe([this, collection = _tour[i]] { Open(*collection); });
        const auto room = lobby->RoomConfigs().find(_tour[i]->Room ? _tour[i]->Room->Id : 0);
        if (room == lobby->RoomConfigs().end())
            collectibles->LoadPostcard(*_tour[i], 1, IntoImage(_stops[i]->_picture));
        else GetAssetBundlesService()->LoadAsset<stage::Sprite>(room->second->Postcard, IntoImage(_stops[i]->_picture));
    }
}

void CollectionPopupController::ShowHost() {
    const auto view = View();
    const bool isPuzzle = IsPuzzle(*Data()->Collection);
    const auto look = GetFeature<CollectionFeature>()->LookOfRoom(*Data()->Collection);
    const auto load = [&](const std::string& name, const stage::Ref<stage::Image>& image) {
        GetAssetBundlesService()->LoadAsset<stage::Sprite>(name, IntoImage(image));
    };
    view->_room->SetActive(!isPuzzle && !look->Host.empty());
    view->_visit->SetActive(isPuzzle && !look->Host.empty());
    if (look->Host.empty()) return;
    load(look->Host, isPuzzle ? view->_visitor : view->_host);
    if (!isPuzzle) return load(look->Postcard, view->_postcard);
    view->_words->SetText(WordsOfVisitor(static_cast<int>(Data()->Set().size()) - Data()->Owned()));
}

// Shows the prize for the set. If a booster doubles the prize, shows both the single and the double amount.
void CollectionPopupController::ShowReward() {
    const auto view = View();
    const auto prize = Data()->IsMyCollection ? PrizeOf(*Data(), *GetFeatureResolver()) : std::nullopt;
    view->_guest->SetActive(!Data()->IsMyCollection);
    view->_prize->SetActive(prize.has_value());
    if (!prize) return _time.Stop();
    view->_prizeTitle->SetText(TitleOfPrize(*Data()));
    // After a round, the server has already paid the prize, but the player hasn't seen it yet. Don't show the prize as
    // paid until they have claimed it.
    const bool isComing = Data()->IsAfterRound && (_completed.Reward || TakePrize());
    view->_paid->SetActive(prize->IsPaid && !isComing);
    view->_paysTwice->GetObject().SetActive(prize->Doubles != nullptr);
    _time.Show(prize->Doubles, view->_paysTwice, WhileAlive([this] { ShowReward(); }));
    GetService<InventoryBingoService>()->Display(
        isComing ? _completed.Reward->Items() : prize->Items, *view->_reward, {}, prize->Multiplier);
}

void CollectionPopupController::ShowButtons() {
    const auto view = View();
    const bool mayTrade = Data()->MayTrade() && Data()->Collection->CollectiblesTradeupRatio > 0;
    view->_tradeUpButton->GetObject().SetActive(mayTrade && IsPuzzle(*Data()->Collection));
    view->_tradeAllButton->GetObject().SetActive(mayTrade && _set->CanTrade());
    view->_closed->SetActive(mayTrade && !_set->CanTrade());
    const int ratio = Data()->Collection->CollectiblesTradeupRatio;
    // On a puzzle's page there is less room, and its own button shows what the player gets.
    view->_ratio->SetText(
        "keep one, trade " + Spelled(ratio) + (IsPuzzle(*Data()->Collection) ? "" : " for the next on the shelf"));
    // If the player has enough copies of the set's last collectible, say that copies of another one are needed: the
    // last one can't be traded.
    const int needed = ratio + 1;
    const bool hasTheLast = !Data()->Set().empty() && Data()->UserCollectibles[Data()->Set().back()->Id] >= needed;
    view->_needed->SetText("needs " + Spelled(needed) + (hasTheLast ? " of another" : " of the same"));
    view->_tradeUpButton->SetInteractable(_set->CanTrade());
    const bool isComing = _won.Sum() > 0 || _set->IsMoving();
    view->_goOnButton->GetObject().SetActive(Data()->IsAfterRound && !isComing);
    view->_newCollectiblesText->GetObject().SetActive(Data()->IsAfterRound && !isComing && _newOnes > 0);
    view->_newCollectiblesText->SetText(
        std::to_string(_newOnes) + (_newOnes == 1 ? " new souvenir" : " new souvenirs"));
    const bool isOnlySet = Data()->Collection->Collectibles.Size() < 2 && _tour.empty();
    view->_rule->GetObject().SetActive(isOnlySet && !Data()->IsAfterRound);
    view->_rule->SetText(RuleOf(*Data()->Collection));
    // Don't set up the box again while it is visible: this function runs each time the player looks at another set, and
    // would undo their choice.
    if (!view->_shareNewTgl->GetObject().IsActive())
        OfferToShare(view->_shareNewTgl, Data()->IsAfterRound && !isComing && _firstNew != 0);
    // Hide the countdown while the box is visible, because they are in the same place.
    if (view->_shareNewTgl->GetObject().IsActive()) view->_paysTwice->GetObject().Hide();
    view->_blocker->SetActive(Data()->IsAfterRound && isComing);
    view->_closeButton->GetObject().SetActive(!Data()->IsAfterRound);
}

void CollectionPopupController::RefreshUnlessMoving() {
    if (!_set || _set->IsMoving() || State() != PopupState::Shown) return;
    ShowTiers();
    ShowTour();
    ShowHost();
    ShowReward();
    ShowButtons();
    Celebrate();
}

void CollectionPopupController::GoOn() {
    ShareIfWanted(View()->_shareNewTgl, "collectible", _firstNew);
    View()->Close();
}

// Shows the box for sharing something with friends, or hides it if there is nothing to share. The box is ticked unless
// the player cleared it the last time.
void CollectionPopupController::OfferToShare(const stage::Ref<stage::Toggle>& box, bool isSomethingToTell) {
    const auto share = GetFeature<ShareFeature>();
    box->GetObject().SetActive(isSomethingToTell && Data()->Collection->FbStoryShareEnabled && share->OffersStories());
    box->SetOn(share->IsFacebookShareToggleOn);
}

void CollectionPopupController::ShareIfWanted(const stage::Ref<stage::Toggle>& box, const char* what, int id) {
    if (!box->GetObject().IsActive()) return;
    const auto share = GetFeature<ShareFeature>();
    share->IsFacebookShareToggleOn = box->IsOn();
    if (box->IsOn()) share->ShareFacebook(what, "share", std::to_string(id));
}

// The celebration

bool CollectionPopupController::TakePrize() {
    auto stored = GetFeature<CollectionFeature>()->TakeStoredCollectionComplete(Data()->Collection->Id, Data()->Tier);
    if (stored) _completed = std::move(*stored);
    return stored.has_value();
}

void CollectionPopupController::Celebrate() {
    const auto view = View();
    if (!Data()->IsMyCollection || view->_celebration->IsActive()) return;
    // Don't celebrate under another popup, such as the one in which the player has just exchanged an ace for the last
    // piece. This function is called again when that popup closes.
    if (GetPopupService()->GetTopActivePopupId() != Id()) return;
    if (!_completed.Reward && !TakePrize()) return;
    GetSoundService()->LoadAndPlaySound("sfx_congratulations_popups");
    view->_celebration->Show();
    view->_prizePaper->GetObject().Hide();
    const bool isOnlySet = Data()->Collection->Collectibles.Size() < 2;
    view->_celebrationTitle->SetText(isOnlySet ? "Collection complete" : "Set complete");
    view->_celebrationName->SetText(
        Data()->Collection->Name + (isOnlySet ? "" : ", set " + std::to_string(_completed.Tier)));
    _completed.Reward->ShowIn(*view->_won);
    const auto* const achievement =
        GetFeature<GameContentFeature>()->GetGameContentModel().Achievements.Find(_completed.AchievementId);
    OfferToShare(view->_shareTgl, achievement && achievement->FbStoryShareEnabled);
    _set->ShowCollectionCompleteAnimation(*view->_celebrationStage, WhileAlive([this] { View()->ShowPrizePaper(); }));
}

void CollectionPopupController::Claim() {
    // Without a prize, this button is only visible in the plain popup that replaces a missing template. Let it close
    // that popup.
    if (!_completed.Reward) return View()->Close();
    View()->_claimButton->SetInteractable(false);
    ShareIfWanted(View()->_shareTgl, "achievement", _completed.AchievementId);
    std::exchange(_completed.Reward, nullptr)->Collect(*this, [this] {
        if (Data()->IsAfterRound || Data()->IsSaga()) return View()->Close();
        View()->_claimButton->SetInteractable(true);
        View()->_celebration->Hide();
        _set->UpdateView();
        RefreshUnlessMoving();
    });
}

}  // namespace Engine
