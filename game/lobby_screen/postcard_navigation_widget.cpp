/*
 * Shows a continent's rooms as a deck of postcards to scroll through, and joins the room in front.
 * The controller loads the view and images, then deals the cards; afterwards swipes, clicks and
 * arrows reach OnScroll through the view's callback, and subscriptions refresh the cards. Room i
 * in _rooms belongs to card i in PostcardViews, so both lists must change together, and
 * _selectedCardIndex points into both. Callbacks that outlast a load or a timer keep a room's id
 * and look up its card again. Scrolling past the end can change the lobby's continent, and
 * LobbyState then brings in a new deck.
 */
#include "game/lobby_screen/postcard_navigation_widget.h"

#include "content/gcMain.pb.h"
#include "framework/assets/asset_bundles_service.h"
#include "framework/logs/debugger.h"
#include "framework/states/fsm.h"
#include "framework/states/loading_screen.h"
#include "framework/ui/shown.h"
#include "framework/ui/sound_service.h"
#include "game/boosters/timed_booster_feature.h"
#include "game/catalogue/collection.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/game_content_model.h"
#include "game/collections/achievement_feature.h"
#include "game/collections/collectible_item_feature.h"
#include "game/collections/collection_feature.h"
#include "game/guide/tutorial_feature.h"
#include "game/happy_hours/double_achievement_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/island/treasure_island_feature.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/lobby_screen/postcard_navigation_widget_view.h"
#include "game/lobby_screen/postcard_transitions.h"
#include "game/lobby_screen/postcard_view.h"
#include "game/player/user_level_feature.h"
#include "game/round/room_config.h"
#include "game/round/room_feature.h"
#include "game/session/login_feature.h"
#include "protocol/cmdDataLogin.pb.h"

namespace Engine {

REGISTER_SCREEN(PostcardNavigationWidgetView, PostcardNavigationWidgetController);

namespace {

constexpr const char* SwitchSound = "sfx_Lobby_Continent_switch";
constexpr const char* FlipSound = "sfx_Generic_card_flip";
// On each side of the card in front: how many cards are visible at most, and how many have their images loaded in
// advance.
constexpr int Seen = 2, Prepared = 4;

bool SellsLuckyNumbers(const pellavo::GameContent& catalogue, int roomId) {
    return std::ranges::any_of(catalogue.rooms(), [roomId](const pellavo::Room& room) {
        return room.id() == roomId && room.pregameshop().type() == "luckyNumbers";
    });
}

}  // namespace

PostcardNavigationWidgetTransition& PostcardNavigationWidgetController::WidgetTransition() const {
    return View()->NavigationWidgetTransition();
}

// Throws for an index outside the deck, including the -1 that CardOf returns for an unknown room,
// so check the index or _rooms first.
const stage::Ref<PostcardView>& PostcardNavigationWidgetController::Card(int index) const {
    return View()->PostcardViews.at(index);
}

int PostcardNavigationWidgetController::CardOf(int roomId) const {
    const auto room = std::ranges::find(_rooms, roomId, &GameContentRoom::Id);
    return room == _rooms.end() ? -1 : static_cast<int>(room - _rooms.begin());
}

// Loading

void PostcardNavigationWidgetController::OnInitialize(ResultCallback operationComplete) {
    const auto state = ParentState();
    // A parent state that blocks transitions gets no loading screen from here. The flag is kept
    // for the end of the queue, so that showing and hiding stay paired.
    const bool coversScreen = state && !state->BlockTransitions();
    if (coversScreen) ShowLoadingScreen();
    InitContinent();

    OperationsQueue queue = CreateOperationQueue();
    // The view must exist before the optional steps, because LoadTourIcon asks it for the icon's
    // name. The icon, the background and the pictures may fail without stopping the deck.
    queue.Then([this](ResultCallback done) { ViewControllerBase::OnInitialize(std::move(done)); })
        .ThenOptional([this](ResultCallback done) { LoadTourIcon(std::move(done)); })
        .AndOptional([this](ResultCallback done) { LoadContinentBackground(std::move(done)); })
        .AndOptional([this](ResultCallback done) {
            // Choosing the rooms here tells LoadPictures which cards come first. With Seen at 2,
            // up to five rooms are covered: the one in front and two on each side.
            ChooseRooms();
            LoadPictures(_selectedCardIndex, Seen, std::move(done));
        })
        .Then([this](ResultCallback done) {
            ShowCards();
            done({});
        })
        .Finally([this, coversScreen, operationComplete = std::move(operationComplete)](const Result<>& result) {
            if (result.Failed())
                Debugger::LogError("[Controller][PostcardWidget]Failed load assets for continent",
                    result.ToString() + ", " + std::to_string(_continent->Id));
            if (coversScreen) HideLoadingScreen();
            operationComplete(result);
        });
    queue.Run("Load postcards");
}

void PostcardNavigationWidgetController::InitContinent() {
    const auto lobby = GetFeature<LobbyRoomFeature>();
    const auto tutorial = GetFeature<TutorialFeature>();
    // The tutorial's continent has to be set before _continent is read, or the deck would show the
    // rooms of the previous one.
    if (tutorial->ShowOnlyTutorialRooms())
        lobby->SetContinent(tutorial->TutorialContinent()->Id, LobbyRoomFeature::NoRoom);
    _continent = &lobby->Continent();
    const auto& groups = GetFeature<GameContentFeature>()->GetGameContentModel().ContinentGroups;
    // Without a group, _continents stays empty, and OnScroll then doesn't leave the deck at its
    // ends.
    if (const GameContentContinentGroup* group = groups.Find(_continent->ContinentGroupId))
        _continents = group->RoomGroups;
}

void PostcardNavigationWidgetController::LoadTourIcon(ResultCallback onComplete) {
    GetAssetBundlesService()->LoadAsset<stage::Sprite>(
        View()->TourIconName(_continent->ContinentGroupId, _continent->Id),
        InAnyCase([this, onComplete = std::move(onComplete)](const auto& icon) {
            _tourIcon = icon.SharedData();
            onComplete(icon);
        }));
}

void PostcardNavigationWidgetController::LoadContinentBackground(ResultCallback onComplete) {
    GetFeature<LobbyRoomFeature>()->SetContinentBackground(
        _continent->Id, true, LobbyRoomFeature::NoRoom, std::move(onComplete));
}

void PostcardNavigationWidgetController::ChooseRooms() {
    _rooms = GetFeature<LobbyRoomFeature>()->FilterRooms(*_continent);
    // Card 0 sits on the right, so the first room of the filtered list gets the highest index: A,
    // B, C becomes C, B, A, with A as card 2. CalcCardIndex comes after this, since it searches
    // the reversed list.
    std::ranges::reverse(_rooms);
    _selectedCardIndex = CalcCardIndex();
}

// Each room has an image of the place, and one of the ball that lives there.
void PostcardNavigationWidgetController::LoadPictures(int cardIndex, int reach, ResultCallback onComplete) {
    const auto& looks = GetFeature<LobbyRoomFeature>()->RoomConfigs();
    OperationsQueue queue = CreateOperationQueue();
    // The range is cut at the ends of the deck. With ten rooms, card 1 and a reach of 4, it covers
    // cards 0 to 5.
    for (int i = std::max(cardIndex - reach, 0); i < std::min(cardIndex + reach + 1, static_cast<int>(_rooms.size()));
         ++i) {
        const auto look = looks.find(_rooms[i]->Id);
        if (look == looks.end()) continue;
        for (const std::string& name : {look->second->Postcard, look->second->Host}) {
            // try_emplace stores a null picture under the name before loading starts, so rooms
            // that share an image and later calls don't request it again. A later call therefore
            // doesn't wait for an image that is still on its way.
            if (name.empty() || !_pictures.try_emplace(name).second) continue;
            queue.AndOptional([this, name](ResultCallback done) {
                const auto keep = [this, self = shared_from_this(), name, done](const Result<stage::Sprite>& picture) {
                    _pictures[name] = picture.SharedData();
                    done(picture);
                };
                GetAssetBundlesService()->LoadAsset<stage::Sprite>(name, stage::InAnyCase(keep));
            });
        }
    }
    queue.Finally(std::move(onComplete));
    queue.Run("Load pictures of rooms");
}

std::shared_ptr<const stage::Sprite> PostcardNavigationWidgetController::Picture(const std::string& name) const {
    const auto found = _pictures.find(name);
    return found == _pictures.end() ? nullptr : found->second;
}

void PostcardNavigationWidgetController::PrepareNextCards() {
    LoadPictures(_selectedCardIndex, Prepared, WhileAlive([this](const Result<>&) {
        const auto& looks = GetFeature<LobbyRoomFeature>()->RoomConfigs();
        // Goes over the whole deck instead of the requested range, because images from earlier
        // calls may have arrived since. _rooms is read when the load ends, so a room that closed
        // in the meantime is left out.
        for (int i = 0; i < std::ssize(_rooms); ++i)
            if (const auto look = looks.find(_rooms[i]->Id); look != looks.end())
                Card(i)->SetPictures(Picture(look->second->Postcard), Picture(look->second->Host));
    }));
}

void PostcardNavigationWidgetController::ShowCards() {
    // The rooms are chosen again, because the list or the current room may have changed while the
    // images loaded.
    ChooseRooms();
    WidgetTransition().Initialize();
    // Replays a press that OnScroll stored during the deal. Emptying _pressedEarly first keeps the
    // same press from being replayed after another deal.
    Keep(WidgetTransition().OnDealt.Subscribe([this] {
        if (const auto early = std::exchange(_pressedEarly, std::nullopt)) OnScroll(*early);
    }));
    // Must come before the first scroll, because DisplayArrows relies on _blockScroll to leave the
    // arrows hidden.
    SetUpTutorial();
    if (_rooms.empty())
        Debugger::LogError("[Controller][PostcardWidget] No available rooms", std::to_string(_continent->Id));
    // The cards must exist before the calls below, which reach them by index. The subscriptions
    // come last for the same reason.
    InstantiateCards();
    InitCardViews();
    PrepareNextCards();
    ScrollToSelectedPostcard(true);
    if (!_rooms.empty()) Card(_selectedCardIndex)->PlayAppearanceAnimation();
    SubscribeToChanges();
}

void PostcardNavigationWidgetController::SubscribeToChanges() {
    const auto inventory = GetService<InventoryBingoService>();
    Keep(inventory->Subscribe(
        ItemType::Collectible, [this](const IItemAmountFeature&) { OnCollectibleFeatureUpdated(); }));
    // Completing a set of souvenirs can unlock a room. The player may do so in the passport, while the deck is visible.
    Keep(inventory->Subscribe(ItemType::Achievement, [this](const IItemAmountFeature&) {
        // Compares the lock stored in the card with the current one, so an achievement that
        // changes no room leaves the cards alone.
        const auto isOutdated = [lobby = GetFeature<LobbyRoomFeature>()](const auto& card) {
            return card->Data().IsLocked() != lobby->IsRoomLocked(card->Data().RoomData.Id);
        };
        if (std::ranges::any_of(View()->PostcardViews, isOutdated)) UpdateLocks();
    }));
    // A room may open while the player is in the lobby.
    Keep(GetTimerService()->OnPerSecondUpdateRealtime.Subscribe([this](double) {
        // Looks just for rooms that have opened; OnPostcardTimerEnd handles closing. UpdateLocks
        // stores the new IsPlayable in the cards, so the check doesn't rebuild them again every
        // second.
        const auto hasOpened = [lobby = GetFeature<LobbyRoomFeature>()](const auto& card) {
            return !card->Data().IsPlayable && lobby->IsRoomPlayable(card->Data().RoomData, true);
        };
        if (std::ranges::any_of(View()->PostcardViews, hasOpened)) UpdateLocks();
    }));
    Keep(GetFeature<DoubleAchievementFeature>()->TBDoubleAchievement().OnDeposited.Subscribe(
        [this](const auto&) { ShowBoosters(); }));
    Keep(GetFeature<TimedBoosterFeature>()->RoomDiscounts().OnDeposited.Subscribe(
        [this](const auto&) { ShowBoosters(); }));
    // Players reach new levels at the end of a round. If they skip the animation of the round's prizes, the client may
    // learn of the new level only when the lobby is already open.
    Keep(GetFeature<UserLevelFeature>()->OnUserLevelChanged.Subscribe([this](int) { UpdateLocks(); }));
    const auto island = GetFeature<TreasureIslandFeature>();
    Keep(island->OnTreasureIslandEnabled.Subscribe([this] { RefreshTreasureIslandStamps(); }));
    Keep(island->OnTreasureIslandEnded.Subscribe([this] { RefreshTreasureIslandStamps(); }));
}

void PostcardNavigationWidgetController::SetUpTutorial() {
    _blockScroll = GetFeature<TutorialFeature>()->ShowOnlyTutorialRooms();
    View()->SetBackground(_blockScroll);
    if (!_blockScroll) return;
    View()->DisplayLeftArrow(false);
    View()->DisplayRightArrow(false);
}

// With no current room, or with a saga's room, the direction picks the end to start from: in a
// deck of six, card 0 for Left, otherwise card 5. A current room that isn't in the deck gives the
// last card. An empty deck can give -1, so callers check _rooms before using the index.
int PostcardNavigationWidgetController::CalcCardIndex() const {
    const int last = static_cast<int>(_rooms.size()) - 1;
    const int roomId = GetFeature<LobbyRoomFeature>()->RoomId();
    const GameContentRoom* room = GetFeature<GameContentFeature>()->GetGameContentModel().Rooms.Find(roomId);
    if (!room || room->IsSagaRoom) return CardsDirection == Direction::Left ? 0 : last;
    const int card = CardOf(roomId);
    return card < 0 ? last : card;
}

// The cards

void PostcardNavigationWidgetController::InstantiateCards() {
    std::vector<stage::Ref<PostcardView>> cards;
    for (const GameContentRoom* room : _rooms) {
        stage::Object& card = View()->PostcardTemplate().GetObject().Clone(View()->GetCardHolder().Get());
        card.SetName(room->Name);
        card.Show();
        cards.push_back(card.Find<PostcardView>());
    }
    View()->Initialize(std::move(cards), [this](Direction direction) { OnScroll(direction); });
}

void PostcardNavigationWidgetController::InitCardViews() {
    for (int i = 0; i < std::ssize(_rooms); ++i) InitializeRoomCardView(i);
    ShowBoosters();
    RefreshTreasureIslandStamps();
}

void PostcardNavigationWidgetController::InitializeRoomCardView(int cardIndex) {
    // The reference leads to the room itself, not to its pointer in _rooms, so the card's data
    // survives when OnPostcardTimerEnd erases that entry.
    const GameContentRoom& room = *_rooms[cardIndex];
    const auto lobby = GetFeature<LobbyRoomFeature>();
    const auto collections = GetFeature<CollectionFeature>();
    const GameContentCollection* roomCollection = collections->TryGetCollection(room.CollectionId);
    const GameContentCollection* continentCollection = collections->TryGetCollection(_continent->CollectionId);
    const auto config = lobby->RoomConfigs().find(room.Id);
    const LobbyRoomIdConfig look = config == lobby->RoomConfigs().end() ? LobbyRoomIdConfig() : *config->second;
    const bool isPlayable = lobby->IsRoomPlayable(room, true);

    // Without a collection the handler stays empty. Otherwise it keeps the collection's id and
    // reads _rooms at the time of the press, so rooms that have been removed aren't passed on.
    const auto openCollection = [&](const GameContentCollection* collection) -> PostcardView::Handler {
        if (!collection) return {};
        return [this, id = collection->Id] { GetFeature<CollectionFeature>()->ShowCollectionPopup(id, _rooms); };
    };
    PostcardView& card = *Card(cardIndex);
    card.Initialize(
        {
            .RoomData = room,
            .Continent = *_continent,
            .UserLevel = GetFeature<UserLevelFeature>()->Userlevel(),
            .RoomCollection = roomCollection,
            .ContinentCollection = continentCollection,
            .RoomCollectionTier = roomCollection ? collections->GetCollectionTier(*roomCollection) : 0,
            .ContinentCollectionTier = continentCollection ? collections->GetCollectionTier(*continentCollection) : 0,
            .UserCollectibles = GetFeature<CollectibleItemFeature>()->UserCollectibles(),
            .Postcard = Picture(look.Postcard),
            .Host = Picture(look.Host),
            .RoomTitleIcon = look.HeaderSpriteRow,
            .TourIcon = _tourIcon,
            .IsPlayable = isPlayable,
            .TagLuckNumbers = SellsLuckyNumbers(GetFeature<GameContentFeature>()->GameContent(), room.Id),
            .UnlockAchievementName = GetFeature<AchievementFeature>()->GetUnlockAchievementName(room),
        },
        {.OnPlay = [this] { OnPlayBtnClicked(); },
            .OnContinentCollection = openCollection(continentCollection),
            .OnRoomCollection = openCollection(roomCollection)},
        lobby->IsEarlyAccessAvailable());
    // The timer keeps the room's id, because indices shift as cards are removed: when card 1 goes,
    // card 2 becomes card 1.
    card.StartCloseTimer([this, id = room.Id] { OnPostcardTimerEnd(id); }, lobby->ClosesSoonAt(room));
    card.ShowWebappEarlyAccessTag(lobby->IsRoomPlayableOnlyOnWebappOrAllExceptFacebook(room));
}

// Fills the cards with new data, since the locks depend on values copied into PostcardData, and
// puts the same card in front again without animation or sound.
void PostcardNavigationWidgetController::UpdateLocks() {
    InitCardViews();
    ScrollToSelectedPostcard(false);
}

void PostcardNavigationWidgetController::ShowBoosters() {
    for (int i = 0; i < std::ssize(_rooms); ++i)
        Card(i)->ShowDoubleAchievement(GetFeature<DoubleAchievementFeature>()->TryGetRoomBooster(_rooms[i]->Id));
    const auto boosters = GetFeature<TimedBoosterFeature>();
    // The discounts wait for the config. If there is no discount or no look with its name, the
    // title falls back to a fixed text.
    boosters->LoadHHConfig(WhileAlive([this, boosters](const std::shared_ptr<const HappyHourConfig>& looks) {
        for (int i = 0; i < std::ssize(_rooms); ++i) {
            const auto discount = boosters->RoomDiscounts().TryGetActiveByRoom(_rooms[i]->Id);
            const auto* const look = discount && looks ? looks->TryGetConfigByName(discount->DefaultAsset()) : nullptr;
            Card(i)->ShowRoomDiscount(discount, look ? look->Title : "Discount");
        }
    }));
}

void PostcardNavigationWidgetController::RefreshTreasureIslandStamps() {
    const auto island = GetFeature<TreasureIslandFeature>();
    for (int i = 0; i < std::ssize(_rooms); ++i) {
        const stage::Ref<stage::RectTransform> stamp = Card(i)->TreasureIslandStampContainer();
        // When stamps belong to the front card alone, the result depends on _selectedCardIndex, so
        // call this again after the index changes.
        const bool mayShow = View()->ShowTreasureIslandStamp() && !island->IsLockedByLevel() &&
                             (i == _selectedCardIndex || !View()->ShowTreasureIslandStampOnFrontCardOnly());
        SetShown(stamp, mayShow && island->IsActiveInRoom(_rooms[i]->Id));
    }
}

void PostcardNavigationWidgetController::OnCollectibleFeatureUpdated() {
    const auto collections = GetFeature<CollectionFeature>();
    const auto tierOf = [&](const GameContentCollection* collection) {
        return collection ? collections->GetCollectionTier(*collection) : 0;
    };
    for (const auto& card : View()->PostcardViews)
        card->UpdateCollections(tierOf(card->Data().RoomCollection), tierOf(card->Data().ContinentCollection));
}

void PostcardNavigationWidgetController::OnPostcardTimerEnd(int roomId) {
    const int index = CardOf(roomId);
    // Staff accounts keep seeing rooms that have closed.
    if (index < 0 || GetFeature<LoginFeature>()->IsSystemUser()) return;
    // The room and its card are removed at the same index before anything else walks the deck, so
    // the two lists stay aligned.
    _rooms.erase(_rooms.begin() + index);
    View()->DestroyPostCardViewAt(index);
    // If the last card was in front, its neighbour takes its place: with five cards and card 4
    // removed, the index becomes 3. Removing the sole room leaves -1, which is why
    // ScrollToSelectedPostcard checks for an empty deck.
    _selectedCardIndex = std::min(_selectedCardIndex, static_cast<int>(_rooms.size()) - 1);
    InitCardViews();
    PrepareNextCards();
    ScrollToSelectedPostcard(true);
}

// Scrolling

bool PostcardNavigationWidgetController::CheckCurrentContinent() const {
    return _continent && _continent->Id == GetFeature<LobbyRoomFeature>()->Continent().Id;
}

// LobbyState scrolls to the lobby's room when this is false. NoRoom asks for no particular card,
// so it matches whichever is in front.
bool PostcardNavigationWidgetController::CheckContinentRoom() const {
    const int roomId = GetFeature<LobbyRoomFeature>()->RoomId();
    if (_rooms.empty()) return false;
    return roomId == LobbyRoomFeature::NoRoom || _rooms[_selectedCardIndex]->Id == roomId;
}

void PostcardNavigationWidgetController::ImmediateScrollTo(int roomId) {
    const int index = CardOf(roomId);
    if (index < 0) {
        const bool isKnown = GetFeature<GameContentFeature>()->GetGameContentModel().Rooms.Find(roomId) != nullptr;
        return Debugger::LogError("[Controller][PostcardWidget] ImmediateScrollTo, no room in _rooms",
            "room " + std::to_string(roomId) + ", absent " + (isKnown ? "True" : "False") + ", " +
                GetFeature<LoginFeature>()->LoginData()->gamecontentversion());
    }
    LoadPictures(index, Seen, WhileAlive([this, roomId](const Result<>&) {
        // The index found before the load may be out of date, because a room may have closed
        // meanwhile and shifted the others.
        const int card = CardOf(roomId);
        if (card < 0) return;
        // Hides the old header while _selectedCardIndex still points to it.
        // ScrollToSelectedPostcard shows the new one.
        Card(_selectedCardIndex)->SetHeaderOpacity(0);
        _selectedCardIndex = card;
        // Moving every card to the end in turn leaves the siblings in the order of their indices.
        for (const auto& card : View()->PostcardViews) card->GetObject().SetAsLastSibling();
        RefreshTreasureIslandStamps();
        ScrollToSelectedPostcard(false);
        PrepareNextCards();
    }));
}

void PostcardNavigationWidgetController::ScrollToSelectedPostcard(bool isAnimated) {
    WidgetTransition().ImmediateScrollTo(_selectedCardIndex, isAnimated);
    if (isAnimated) GetSoundService()->LoadAndPlaySound(SwitchSound);
    if (!_rooms.empty()) Card(_selectedCardIndex)->SetHeaderOpacity(1);
    DisplayArrows();
}

bool PostcardNavigationWidgetController::LeadsToNextContinent() const {
    return View()->LeadsToNextContinent(GetFeature<LobbyRoomFeature>()->Continent().ContinentGroupId);
}

void PostcardNavigationWidgetController::DisplayArrows() {
    if (_blockScroll || LeadsToNextContinent()) return;
    // The arrow that would lead out of the deck is hidden. In a deck of six, card 0 is the
    // rightmost and keeps the left arrow, card 5 keeps the right one, and card 3 has both.
    const int last = static_cast<int>(_rooms.size()) - 1;
    const bool isAtEnd = _selectedCardIndex <= 0 || _selectedCardIndex >= last;
    View()->DisplayLeftArrow(!isAtEnd || _selectedCardIndex == 0);
    View()->DisplayRightArrow(!isAtEnd || _selectedCardIndex == last);
}

void PostcardNavigationWidgetController::OnScroll(Direction direction) {
    if (IsDisposed() || _blockScroll) return;
    // Remember a press while the cards are being dealt, and scroll afterwards.
    if (WidgetTransition().IsDealing()) {
        _pressedEarly = direction;
        return;
    }
    // The value of Direction is the step between card indices. The selection moves there if Scroll
    // accepts the target.
    const int target = _selectedCardIndex + static_cast<int>(direction);
    if (WidgetTransition().Scroll(target, _selectedCardIndex)) {
        _selectedCardIndex = target;
        if (View()->ShowTreasureIslandStampOnFrontCardOnly()) RefreshTreasureIslandStamps();
        PrepareNextCards();
    }
    DisplayArrows();
    // A target outside the deck, such as -1 or 6 for six cards, asks for the neighbouring
    // continent if the group has more than one.
    const bool isInside = target >= 0 && target < std::ssize(_rooms);
    if (isInside || _continents.size() < 2) GetSoundService()->LoadAndPlaySound(FlipSound);
    else SwitchToTheNextContinent();
}

void PostcardNavigationWidgetController::SwitchToTheNextContinent() {
    const auto shown = std::ranges::find(_continents, _continent->Id, &GameContentContinent::Id);
    if (!LeadsToNextContinent() || shown == _continents.end()) return;
    const int count = static_cast<int>(_continents.size());
    const int place = static_cast<int>(shown - _continents.begin());
    // The cards are numbered from right to left, so the next continent follows after card 0.
    const int candidate = place + (_selectedCardIndex <= 0 ? 1 : -1);
    // Compares before wrapping round, so going from the last continent to the first still counts
    // as moving forward. It must be set before SetContinent, because LobbyState copies it to the
    // new deck.
    CardsDirection = candidate < place ? Direction::Left : Direction::Right;
    // The index wraps at both ends: with four continents, candidate 4 gives 0 and candidate -1
    // gives 3. Adding count keeps the remainder from being negative.
    GetFeature<LobbyRoomFeature>()->SetContinent(
        _continents[(candidate + count) % count]->Id, LobbyRoomFeature::NoRoom);
}

void PostcardNavigationWidgetController::ReturnToOwnContinent() {
    GetFeature<LobbyRoomFeature>()->SetContinentActionButton(_continent->Id);
}

// The view must stay until its way out has finished. WhileAlive drops the call if the controller
// is gone by then.
void PostcardNavigationWidgetController::DisposeAfterTransition() {
    Out(WhileAlive([this] { Dispose(); }));
}

// Playing

void PostcardNavigationWidgetController::OnPlayBtnClicked() {
    const int roomId = _rooms[_selectedCardIndex]->Id;
    _joining = CreateLoadingScreen();
    _joining->ShowBlockerBg = false;
    _joining->ShowLoadingScreen();
    // Hide the loading screen when the room opens, or when another state begins because the player can't enter the
    // room.
    const auto rooms = GetFeature<RoomFeature>();
    _untilJoined += rooms->OnRoomStateChanged.Subscribe([this](auto) { EndJoining(); });
    _untilJoined += Fsm()->OnStateChange.Subscribe([this](FSMState&) { EndJoining(); });
    // Covers a failure that brings no change of state: the loading screen goes, and the room's
    // play button can be pressed again if its card still exists. The card is found by id, since
    // another may be in front by now.
    rooms->JoinRoom(roomId, InAnyCase([this, roomId](const Result<>& result) {
        if (result.Success() || IsDisposed()) return;
        EndJoining();
        if (const int card = CardOf(roomId); card >= 0) Card(card)->TogglePlayButtonInteract(true);
    }));
}

// Several events can lead here. The first ends both subscriptions and takes the pointer, so a
// later call finds nothing left to hide.
void PostcardNavigationWidgetController::EndJoining() {
    _untilJoined.End();
    if (_joining) std::exchange(_joining, nullptr)->HideLoadingScreen({}, true);
}

// The view

void PostcardNavigationWidgetView::OnWake() {
    // The directions say where the cards move: the left arrow pushes them to the right, which
    // brings the card on the left to the front.
    _presses += _arrowLeftBtn->OnClick.Subscribe([this] { ScrollItem(Direction::Right); });
    _presses += _arrowRightBtn->OnClick.Subscribe([this] { ScrollItem(Direction::Left); });
}

void PostcardNavigationWidgetView::Initialize(
    std::vector<stage::Ref<PostcardView>> postcards, ScrollCallback onScroll) {
    PostcardViews = std::move(postcards);
    _onScroll = std::move(onScroll);
}

void PostcardNavigationWidgetView::DestroyPostCardViewAt(int index) {
    PostcardViews.at(index)->DestroyView();
    PostcardViews.erase(PostcardViews.begin() + index);
}

// The group whose id equals _worldTourIconId shares one icon, while other groups have one per
// continent. If that id were 7, group 7 would give the suffix 7, and continent 15 of group 2 the
// suffix 15.
std::string PostcardNavigationWidgetView::TourIconName(int continentGroupId, int continentId) const {
    return _tourIconPrefix + std::to_string(continentGroupId == _worldTourIconId ? _worldTourIconId : continentId);
}

bool PostcardNavigationWidgetView::LeadsToNextContinent(int continentGroupId) const {
    return std::ranges::count(_continentGroupIds, continentGroupId) > 0;
}

void PostcardNavigationWidgetView::SetBackground(bool isShown) { SetShown(_background, isShown); }

void PostcardNavigationWidgetView::ScrollItem(Direction direction) {
    if (_onScroll) _onScroll(direction);
}

// A drag moves the deck when it begins, so its final length doesn't matter. A press at x 500 that
// has reached 480 gives -20, so Left; a purely vertical drag gives None.
void PostcardNavigationWidgetView::OnDragBegin(const stage::PointerEvent& event) {
    const float way = event.position.x - event.pressPosition.x;
    ScrollItem(way > 0 ? Direction::Right : way < 0 ? Direction::Left : Direction::None);
}

void PostcardNavigationWidgetView::OnPointerClick(const stage::PointerEvent& event) {
    // Ignore the end of a swipe: it has already moved the cards.
    if (event.isDragging) return;
    // The click may land on a part inside a card, so climb the parents until one has a
    // PostcardView.
    const stage::Object* card = event.target.Get();
    while (card && !card->Find<PostcardView>()) card = card->Parent();
    // An x of 0 stands for the front card or for a click outside the cards, and moves nothing. A
    // card at -300 is on the left, so the deck moves one step to the Right, however far away that
    // card is.
    const float steps = card ? card->GetRect()->AnchoredPosition().x : 0;
    if (steps != 0) ScrollItem(steps < 0 ? Direction::Right : Direction::Left);
}

}  // namespace Engine
