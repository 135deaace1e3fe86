/*
 * Decides which rooms the player can see and enter, keeps the continent and room that the lobby
 * shows, and brings the player back there from rooms and sagas. LoadConfigs fills `_roomConfigs`,
 * which IsRoomShowable reads, so for ordinary players it should be filled before Init looks for a
 * postcard. Init sets `_continent`, on which the travelling methods rely without a null check.
 * Setting a continent raises OnContinentUpdated, and joining a room updates `_roomId`.
 */
#include "game/lobby/lobby_room_feature.h"

#include "content/gcRoom.pb.h"
#include "framework/assets/asset_bundles_service.h"
#include "framework/core/ab_testing_service.h"
#include "framework/core/action_service.h"
#include "framework/core/operations_queue.h"
#include "framework/net/client_version.h"
#include "framework/platform/device_service.h"
#include "framework/states/fsm.h"
#include "framework/states/loading_screen.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/sound_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/game_content_model.h"
#include "game/catalogue/room.h"
#include "game/friends/friends_feature.h"
#include "game/guide/tutorial_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/lobby/continent_background.h"
#include "game/lobby/lobby_room_configuration.h"
#include "game/loyalty/loyalty_feature.h"
#include "game/player/user_level_feature.h"
#include "game/player/user_state_feature.h"
#include "game/round/room_config.h"
#include "game/round/room_data.h"
#include "game/round/room_feature.h"
#include "game/session/bingo_actions.h"
#include "game/session/login_feature.h"
#include "game/session/server_time_service.h"
#include "game/session/state_ids.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "stage/system/numbers.h"

namespace Engine {

namespace {

constexpr std::int64_t MillisecondsPerHour = 60 * 60 * 1000;
// The lowest loyalty level with early access to rooms, if the flag "early_access_mobile_loyalty" is on. Two other flags
// extend this to the two levels below.
constexpr int EarlyAccessTier = 8;

bool HasSagaRooms(const GameContentContinent& continent) {
    return std::ranges::any_of(continent.Rooms, [](const GameContentRoom* room) { return room->IsSagaRoom; });
}

}  // namespace

void LobbyRoomFeature::Initialize() {
    _configuration = GetConfig<LobbyRoomConfiguration>();
    Keep(GetFeature<RoomFeature>()->OnSeated.Subscribe([this](const std::string& id) { _instanceId = id; }));
    const auto actions = GetService<IActionService>();
    actions->BindAction(BingoActions::GoToLobby, [this](ResultCallback done) { GoToLobby(std::move(done)); });
    actions->BindAction(BingoActions::GoToContinent,
        [this](int continentId, ResultCallback done) { SetContinentActionButton(continentId, done); });
    actions->BindAction(BingoActions::GoToLobbyContinent,
        [this](int continentId, ResultCallback done) { GoToLobbyContinent(continentId, std::move(done)); });
    // IsRoomPlayable ignores the player's level and achievements, so a room counts as open only if
    // IsRoomLocked agrees. Show passes the room's id to bring its postcard to the front.
    GetFeature<FriendsFeature>()->LobbyRooms = {
        .IsOpen = [this](const GameContentRoom& room) { return !IsRoomLocked(room.Id) && IsRoomPlayable(room, true); },
        .Show = [this](const GameContentRoom& room,
                    const ResultCallback& onComplete) { SetContinent(room.ContinentId, room.Id, onComplete); },
    };
}

void LobbyRoomFeature::OnDispose() {
    if (_continentBackgroundController) _continentBackgroundController->Dispose();
    if (_loadingScreenController) _loadingScreenController->Dispose();
}

const LobbyRoomConfiguration& LobbyRoomFeature::Configuration() const { return *_configuration; }

void LobbyRoomFeature::LoadRoomConfigs(ResultCallback onComplete) {
    const bool isNewPlayer = !GetFeature<TutorialFeature>()->IsTutorialCompleted();
    LoadConfigs(std::move(onComplete), isNewPlayer);
    if (isNewPlayer) LoadConfigs({}, false);
}

// Availability is judged at the moment of loading. A room left out here has no entry in
// `_roomConfigs`, and IsRoomShowable hides it from ordinary players until a later call loads it.
void LobbyRoomFeature::LoadConfigs(ResultCallback onComplete, bool onlyTutorialRoom) {
    OperationsQueue queue;
    const auto assets = GetAssetBundlesService();
    for (const auto& [id, room] : GetFeature<GameContentFeature>()->GetGameContentModel().Rooms) {
        // Always load the tutorial room: its souvenirs can still be completed after the tutorial.
        if (!room->IsTutorialRoom && (onlyTutorialRoom || !IsRoomAvailable(*room))) continue;
        const std::string name = "LobbyRoomId_" + std::to_string(id);
        // A room without a file gets no entry at all, unlike one whose file is broken.
        // IsRoomShowable depends on this difference.
        if (!assets->AssetExists(name, {})) continue;
        queue.And([this, self = shared_from_this(), assets, id = id, name](ResultCallback done) {
            const auto keep = [this, self, id, done](const Result<LobbyRoomIdConfig>& config) {
                // If the file is broken, use the defaults: the room then has a plain postcard, and the player can still
                // enter it.
                _roomConfigs[id] = config.HasData() ? config.SharedData() : std::make_shared<const LobbyRoomIdConfig>();
                done({});
            };
            assets->LoadAsset<LobbyRoomIdConfig>(
                name, stage::InAnyCase(keep), {.Managed = false, .Instantiate = false});
        });
    }
    queue.Finally(std::move(onComplete));
    queue.Run("Load lobby rooms");
}

void LobbyRoomFeature::Init(ResultCallback onComplete) {
    // Init runs again after each sign-in. Do this only the first time.
    if (!_continentBackgroundController) {
        // A second subscription would handle each join twice. The controller created below doubles
        // as the mark that this was done.
        Keep(GetFeature<RoomFeature>()->OnJoinRoomCompleted.Subscribe(
            [this](RoomData& room) { OnJoinRoomCompleted(room); }));
        _continentBackgroundController = Create<ContinentBackgroundController>();
        _continentBackgroundController->Initialize();
    }
    TryDefineLastRoom();
    onComplete(_continent ? Result<>() : Result<>::Failure("The catalogue has no continent that the lobby can show"));
}

// The player's last room

void LobbyRoomFeature::TryDefineLastRoom() {
    // Sources are tried in turn: the room in the player's state, the one saved on this device, the
    // default continent, and then the first continent in the alive list with a room to show.
    const auto& player = GetFeature<UserStateFeature>()->UserStateBefore().base_info();
    const auto& last = player.last_visited_room();
    if (player.has_last_visited_room() && TryDefineLastRoom(last.continent_id(), last.continent_room_id())) return;
    if (TryDefineLastRoom(RoomPrefs::GetLastPlayedContinentId(-1), RoomPrefs::GetLastPlayedRoomId(NoRoom))) return;

    _roomId = 0;
    _continent = FindContinent(Configuration().DefaultContinentId());
    // The default continent is taken even if none of its rooms can be shown; the others need at
    // least one. If the default is not in the catalogue and the list is 4, 7 with rooms to show
    // only on 7, the loop passes over 4 and takes 7. If nothing fits, Init fails.
    for (const int id : Configuration().AliveContinentIds()) {
        if (_continent) return;
        const GameContentContinent* continent = FindContinent(id);
        if (continent && !FilterRooms(*continent).empty()) _continent = continent;
    }
}

bool LobbyRoomFeature::TryDefineLastRoom(int continentId, int roomId) {
    const GameContentContinent* continent = FindContinent(continentId);
    if (!continent || !Configuration().IsContinentAlive(continentId) || HasSagaRooms(*continent)) return false;
    _continent = continent;
    // The continent is kept even if the room no longer has a postcard; then no particular one is
    // in front.
    const bool hasCard = std::ranges::count(FilterRooms(*continent), roomId, &GameContentRoom::Id) > 0;
    _roomId = hasCard ? roomId : NoRoom;
    return true;
}

// Hands the room its postcard config, from which SetContinentBackground later takes the scenery. A
// saga room changes `_roomId` and the music too, but isn't saved on the device.
void LobbyRoomFeature::OnJoinRoomCompleted(RoomData& room) {
    _roomId = room.RoomId;
    if (const auto look = _roomConfigs.find(_roomId); look != _roomConfigs.end()) room.LobbyRoomIdConfig = look->second;
    if (room.RoomIdConfig) GetSoundService()->PlayMusic(room.RoomIdConfig->BackgroundClip);
    if (room.IsSaga) return;
    if (const GameContentRoom* record = GetFeature<GameContentFeature>()->GetGameContentModel().Rooms.Find(_roomId))
        RoomPrefs::SetLastPlayedContinentId(record->ContinentId);
    RoomPrefs::SetLastPlayedRoomId(_roomId);
}

// Rooms

const GameContentContinent* LobbyRoomFeature::FindContinent(int continentId) const {
    return GetFeature<GameContentFeature>()->GetGameContentModel().Continents.Find(continentId);
}

std::vector<const GameContentRoom*> LobbyRoomFeature::FilterRooms(const GameContentContinent& continent) const {
    const auto tutorial = GetFeature<TutorialFeature>();
    if (tutorial->ShowOnlyTutorialRooms()) return {tutorial->GcTutorialRoom()};
    std::vector<const GameContentRoom*> rooms;
    std::ranges::copy_if(continent.Rooms, std::back_inserter(rooms),
        [this](const GameContentRoom* room) { return IsRoomShowable(*room); });
    return rooms;
}

bool LobbyRoomFeature::IsVersionValid(const GameContentRoom& room) const {
    const int version = ClientVersionUtils::VersionCode();
    // `blacklist` is read as the oldest version allowed, not as a list. Without a number in it
    // there is no lower limit, and a MaxClientVersion of 0 means no upper one. Both limits are
    // inclusive: with 120 and 130, version 120 passes and 131 doesn't.
    const std::optional<int> oldest = stage::ReadNumber(room.MinClientVersions.blacklist());
    const bool isTooOld = oldest && version < *oldest;
    const bool isTooNew = room.MaxClientVersion != 0 && version > room.MaxClientVersion;
    return !isTooOld && !isTooNew;
}

// The tutorial room depends on the tutorial's progress alone and skips the checks of version and
// dates. For other rooms, staff accounts skip the dates but not the version.
bool LobbyRoomFeature::IsRoomAvailable(const GameContentRoom& room) const {
    if (room.IsTutorialRoom) {
        const auto tutorial = GetFeature<TutorialFeature>();
        const GameContentRoom* current = tutorial->GcTutorialRoom();
        return !tutorial->IsTutorialCompleted() && current && current->Id == room.Id;
    }
    if (!IsVersionValid(room)) return false;
    if (GetFeature<LoginFeature>()->IsSystemUser()) return true;
    // An AllEndsAt of 0 means that the room never closes. One start date has to be set, but it may
    // lie in the future: a room is available before it opens.
    const bool hasClosed = room.AllEndsAt != 0 && GetService<ServerTimeService>()->Timestamp() >= room.AllEndsAt;
    return !hasClosed && (room.WebappStartsAt != 0 || room.AllStartsAt != 0);
}

bool LobbyRoomFeature::IsRoomShowable(const GameContentRoom& room) const {
    if (!IsRoomAvailable(room)) return false;
    if (GetFeature<LoginFeature>()->IsSystemUser()) return true;
    const auto config = _roomConfigs.find(room.Id);
    if (config == _roomConfigs.end()) return false;
    // The web app's start is used if there is one, on other platforms too. With an OpeningBarrier
    // of 48 the limit is 172,800,000 ms: a room that opens in 47 hours shows, one that opens in 49
    // doesn't. Only a tutorial room gets here without a start date, as IsRoomAvailable turns the
    // others away.
    const std::int64_t opensAt = room.WebappStartsAt != 0 ? room.WebappStartsAt : room.AllStartsAt;
    return opensAt == 0 || opensAt - GetService<ServerTimeService>()->Timestamp() <=
                               config->second->OpeningBarrier * MillisecondsPerHour;
}

bool LobbyRoomFeature::IsRoomPlayable(const GameContentRoom& room, bool includeSystemUserCheck) const {
    if (room.IsTutorialRoom) return !GetFeature<TutorialFeature>()->IsTutorialCompleted();
    if (!IsVersionValid(room)) return false;
    if (includeSystemUserCheck && GetFeature<LoginFeature>()->IsSystemUser()) return true;
    // The time is read once, so both starts are compared with the same moment. A date of 0 never
    // counts as open. The closing time plays no part here; IsRoomAvailable looks at it.
    const auto isOpen = [now = GetService<ServerTimeService>()->Timestamp()](
                            std::int64_t opensAt) { return opensAt != 0 && now > opensAt; };
    return isOpen(room.AllStartsAt) || (isOpen(room.WebappStartsAt) && IsEarlyAccessAvailable());
}

bool LobbyRoomFeature::IsEarlyAccessAvailable() const {
    const PlatformAppType platform = GetService<DeviceService>()->GetPlatformType();
    if (platform == PlatformAppType::Facebook) return false;
    const auto flags = GetService<ABTestingService>();
    const bool isOpenToLoyalPlayers = flags->FlagEnabled("early_access_mobile_loyalty");
    if (flags->FlagEnabled("early_access_all_mobile_platforms")) return isOpenToLoyalPlayers;
    if (platform == PlatformAppType::Webapp) return true;
    if (!isOpenToLoyalPlayers) return false;
    const int tier = GetFeature<LoyaltyFeature>()->CurrentStatusData().Level;
    // The number in each flag's name is one above the lowest tier that it lets in. Tier 8 needs
    // neither flag, tier 7 gets in with either of them, tier 6 only with the one ending in level7,
    // and tier 5 with none.
    return tier >= EarlyAccessTier ||
           (tier >= EarlyAccessTier - 1 && flags->FlagEnabled("early_access_mobile_loyalty_level8")) ||
           (tier >= EarlyAccessTier - 2 && flags->FlagEnabled("early_access_mobile_loyalty_level7"));
}

// Looks at platform and dates only, so it can be true for a player whom IsEarlyAccessAvailable
// turns away. Both dates must be set, and the present must lie strictly between them.
bool LobbyRoomFeature::IsRoomPlayableOnlyOnWebappOrAllExceptFacebook(const GameContentRoom& room) const {
    const PlatformAppType platform = GetService<DeviceService>()->GetPlatformType();
    const bool isOpenToMobiles = GetService<ABTestingService>()->FlagEnabled("early_access_all_mobile_platforms");
    const bool isEarlier =
        isOpenToMobiles ? platform != PlatformAppType::Facebook : platform == PlatformAppType::Webapp;
    const std::int64_t now = GetService<ServerTimeService>()->Timestamp();
    return isEarlier && room.WebappStartsAt != 0 && now > room.WebappStartsAt && room.AllStartsAt != 0 &&
           now < room.AllStartsAt;
}

std::int64_t LobbyRoomFeature::ClosesSoonAt(const GameContentRoom& room) const {
    constexpr std::chrono::days Soon{30};
    // A room that never closes has an AllEndsAt of 0, so both branches give 0 for it, whatever
    // TimeLeft answers.
    return IsRoomPlayable(room, true) && GetService<ServerTimeService>()->TimeLeft(room.AllEndsAt) < Soon
               ? room.AllEndsAt
               : 0;
}

bool LobbyRoomFeature::IsRoomLocked(int roomId) const {
    const GameContentRoom* const room = GetFeature<GameContentFeature>()->GetGameContentModel().Rooms.Find(roomId);
    if (!room) return false;
    if (GetFeature<UserLevelFeature>()->Userlevel() < room->UnlockLevelId) return true;
    return LacksAchievement(*room);
}

bool LobbyRoomFeature::LacksAchievement(const GameContentRoom& room) const {
    const int id = room.UnlockAchievementId;
    // An id below 1 means that no achievement is needed. One that the catalogue doesn't know isn't
    // demanded either, so it can't shut the room for everyone.
    if (id < 1 || !GetFeature<GameContentFeature>()->GetGameContentModel().Achievements.Find(id)) return false;
    const auto completed = std::dynamic_pointer_cast<BaseItemMapFeature>(
        GetService<InventoryBingoService>()->GetItemFeature(ItemType::Achievement));
    return !completed || completed->GetAmount(std::to_string(id)) == 0;
}

// One room that passes all three checks opens the continent. An unknown continent is locked, and
// so is one without rooms, because none_of is true for an empty list.
bool LobbyRoomFeature::IsContinentLocked(int continentId) const {
    const GameContentContinent* continent = FindContinent(continentId);
    const int level = GetFeature<UserLevelFeature>()->Userlevel();
    return !continent || std::ranges::none_of(continent->Rooms, [&](const GameContentRoom* room) {
        return IsRoomAvailable(*room) && !LacksAchievement(*room) && room->UnlockLevelId <= level;
    });
}

const GameContentContinent* LobbyRoomFeature::TryGetContinentUnlockAtLevel(int level) const {
    for (const auto& [id, continent] : GetFeature<GameContentFeature>()->GetGameContentModel().Continents) {
        // A continent opens at the lowest unlock level among its rooms: with levels 12, 5 and 9,
        // only level 5 matches. Without rooms, min_element returns the end, which must not be
        // dereferenced.
        const auto first = std::ranges::min_element(continent->Rooms, {}, &GameContentRoom::UnlockLevelId);
        if (first != continent->Rooms.end() && (*first)->UnlockLevelId == level) return continent;
    }
    return nullptr;
}

// Travelling

void LobbyRoomFeature::SetContinent(int continentId, int roomId, const ResultCallback& onComplete) {
    // Both fields are set before the event is raised, so its listeners can read them. If the
    // continent is unknown, the old one stays and no event is raised, but the room still changes
    // and `onComplete` hears success.
    _roomId = roomId;
    if (const GameContentContinent* continent = FindContinent(continentId)) {
        _continent = continent;
        OnContinentUpdated.Raise();
    }
    if (onComplete) onComplete({});
}

void LobbyRoomFeature::SetContinentActionButton(int continentId, const ResultCallback& onComplete) {
    if (continentId != _continent->Id) {
        // Has to come before SetContinent: the background fades only if the new continent differs
        // from `_continent`, and afterwards they would be the same.
        SetContinentBackground(continentId);
        return SetContinent(continentId, NoRoom, onComplete);
    }
    if (onComplete) onComplete({});
}

void LobbyRoomFeature::SetContinentBackground(int continentId, ResultCallback onComplete) {
    const int shown = continentId < 1 ? _continent->Id : continentId;
    SetContinentBackground(shown, shown != _continent->Id, NoRoom, std::move(onComplete));
}

void LobbyRoomFeature::SetContinentBackground(
    int continentId, bool enableTransition, int roomId, ResultCallback onComplete) {
    // Use a room's own scenery only if the player has joined that room.
    const auto room = roomId > 0 ? GetFeature<RoomFeature>()->Data() : nullptr;
    // Data may belong to another room than the one asked for, and its config is only there if
    // OnJoinRoomCompleted found one.
    const bool isThere = room && room->RoomId == roomId && room->LobbyRoomIdConfig;
    _continentBackgroundController->LoadContinentAsset(
        {.ContinentId = continentId,
            .RoomId = roomId,
            .RoomScenery = isThere ? room->LobbyRoomIdConfig->Scenery : "",
            .SagaBackground = SagaOfPlayer.IsThere() ? SagaOfPlayer.Background() : "",
            .EnableTransition = enableTransition},
        std::move(onComplete));
}

void LobbyRoomFeature::GoToLobby(ResultCallback onComplete) {
    if (GetService<ClientFSM>()->CurrentState()->Is(StateId::Lobby)) {
        if (onComplete) onComplete({});
        return;
    }
    if (GetFeature<RoomFeature>()->IsActiveRoom())
        return LeaveRoomForLobby([this, onComplete = std::move(onComplete)] { GoToLobbyState(onComplete); });
    // In a saga, Leave takes over both the way back and the callback. The functions of
    // SagaOfPlayer must be set by then.
    SagaOfPlayer.IsThere() ? SagaOfPlayer.Leave(onComplete) : GoToLobbyState(onComplete);
}

void LobbyRoomFeature::GoToLobbyContinent(int continentId, ResultCallback onComplete) {
    const auto hide = [this](const Result<>&) { HideLoadingScreen(); };
    if (GetFeature<RoomFeature>()->IsActiveRoom())
        return LeaveRoomForLobby([this, continentId, hide, onComplete] {
            SetContinentActionButton(continentId, hide);
            GoToLobbyState(onComplete);
        });
    const bool isInLobby = GetService<ClientFSM>()->CurrentState()->Is(StateId::Lobby);
    if (!isInLobby && SagaOfPlayer.IsThere()) return SagaOfPlayer.Leave(onComplete);
    // Has to be checked before SetContinentActionButton changes `_continent`. That call runs
    // `hide` when it is done.
    if (isInLobby && _continent->Id != continentId) ShowLoadingScreen();
    SetContinentActionButton(continentId, hide);
    if (!isInLobby) GoToLobbyState(onComplete);
    else if (onComplete) onComplete({});
}

void LobbyRoomFeature::LeaveRoomForLobby(std::function<void()> onLeft) {
    // Don't leave a room that is still opening: it would open anyway, and the player could not play in it.
    if (GetService<ClientFSM>()->IsInTransition()) return;
    // If leaving fails, the player stays in the room: no loading screen comes up, and `onLeft`
    // with the caller's callback doesn't run.
    GetFeature<RoomFeature>()->LeaveRoom(WhileAlive([this, onLeft](const Result<>& left) {
        if (left.Failed()) return;
        ShowLoadingScreen();
        onLeft();
    }));
}

// The loading screen goes away whether or not the transition succeeded, so the player isn't stuck
// behind it. `onComplete` doesn't wait for that: it follows directly on the request.
void LobbyRoomFeature::GoToLobbyState(const ResultCallback& onComplete) {
    GetService<ClientFSM>()->PerformTransition(
        StateTransitionId::ToLobby, [this](const Result<>&) { HideLoadingScreen(); });
    if (onComplete) onComplete({});
}

void LobbyRoomFeature::ShowLoadingScreen() {
    if (!_loadingScreenController || _loadingScreenController->IsDisposed())
        _loadingScreenController = GetService<LoadingScreenService>()->CreateLoadingScreen();
    _loadingScreenController->ShowLoadingScreen();
}

void LobbyRoomFeature::HideLoadingScreen() {
    if (_loadingScreenController) _loadingScreenController->HideLoadingScreen({}, true);
}

}  // namespace Engine
