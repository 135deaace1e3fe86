/*
 * Keeps the one minigame that belongs to the player's room, and answers questions about its
 * tokens. Joining a room creates the minigame, and leaving the room or disposing of the feature
 * removes it. Token images come from the minigame's configuration, which LoadConfig finds by room
 * and keeps by name for later requests. Token amounts combine the bank with the board of the
 * current round, until HandleEndGameSummary clears the board and deposits the round's tokens.
 */
#include "game/minigames/square_minigame_feature.h"

#include "content/gcMain.pb.h"
#include "framework/logs/debugger.h"
#include "framework/ui/controller_factory.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/room.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/minigames/memory/memory_minigame.h"
#include "game/minigames/picks/picker_minigame.h"
#include "game/minigames/risk/risk_minigame.h"
#include "game/minigames/tokens/token_items.h"
#include "game/round/board_feature.h"
#include "game/round/end_game_summary_feature.h"
#include "game/round/room_feature.h"
#include "protocol/cmdDataGameSummary.pb.h"

namespace Engine {

namespace {

// Returns null for sagas and for any number that has no case here. The room then has no minigame.
std::shared_ptr<BaseMinigameController> MakeController(int type) {
    switch (static_cast<SquareMinigameType>(type)) {
        case SquareMinigameType::Picker:
        case SquareMinigameType::SquarePicker: return std::make_shared<MinigamePickerController>();
        case SquareMinigameType::TieredPicker: return std::make_shared<MinigameTieredPickerController>();
        case SquareMinigameType::Risk: return std::make_shared<MinigameRiskController>();
        case SquareMinigameType::Abstract: return std::make_shared<MinigameMemoryController>();
        case SquareMinigameType::Saga: break;
    }
    return nullptr;
}

}  // namespace

// Ties the life of the minigame to the room's events, and asks the room to hold the player while a
// run is under way.
void SquareMinigameFeature::Initialize() {
    const auto room = GetFeature<RoomFeature>();
    Keep(room->OnJoinRoomCompleted.Subscribe([this](const RoomData& data) { InitializeRoomMinigame(data.RoomId); }));
    Keep(room->OnRoomLeft.Subscribe([this](const RoomData&) { TryDisposeActiveMinigame(); }));
    // The summary of a round may arrive as a letter, long after the player has left its room. Load that room's
    // minigame, because it counts the round's tokens.
    Keep(GetFeature<EndGameSummaryFeature>()->OnRideBegins.Subscribe([this] {
        // Inside a room this must not happen, because it could replace the minigame of the room
        // that the player is in.
        if (!GetFeature<RoomFeature>()->IsActiveRoom())
            InitializeRoomMinigame(GetFeature<EndGameSummaryFeature>()->Data().Room->Id);
    }));
    // The second callback uses `_activeMinigame` without a check. It relies on the first one,
    // which is only true if there is a minigame.
    room->StayWhile([this] { return IsMinigameWorking(); }, [this] { _activeMinigame->ShowStartNote(); });
}

void SquareMinigameFeature::TryDisposeActiveMinigame() {
    // The member is emptied before Dispose runs, so code called from there no longer finds this
    // minigame, and a second call does nothing.
    if (const auto minigame = std::exchange(_activeMinigame, nullptr)) minigame->Dispose();
}

const pellavo::SquareMinigame* SquareMinigameFeature::TryGetMinigameByRoomId(int roomId) const {
    return FindMinigameOfRoom(GetFeature<GameContentFeature>()->GameContent(), roomId);
}

void SquareMinigameFeature::InitializeRoomMinigame(int roomId) {
    // The server may have moved the player to another instance of the same room. Keep the minigame if it is under way.
    if (IsMinigameWorking() && _activeMinigame->RoomId() == roomId) return;
    // The old minigame goes before the new one is looked up. If the lookup fails below, the
    // feature is left with none rather than with that of another room.
    TryDisposeActiveMinigame();
    const GameContentRoom* const room = GetFeature<GameContentFeature>()->GetGameContentModel().Rooms.Find(roomId);
    const pellavo::SquareMinigame* const row = TryGetMinigameByRoomId(roomId);
    // A room that isn't in the catalogue's model can't be recognized as a saga, so only its
    // minigame row decides then.
    const auto minigame = row && !(room && room->IsSagaRoom) ? MakeController(row->type()) : nullptr;
    if (!minigame) return;
    // Without its bundle the minigame couldn't be shown. The error is logged and `_activeMinigame`
    // stays null.
    if (!GetAssetBundlesService()->AssetExists(row->bundle()))
        return Debugger::LogError("[Feature][SquareMinigame] This room has missed config", "Bundle: " + row->bundle());
    // The minigame is already the active one while it initializes and reads its row, so code
    // called from these steps can find it through ActiveMinigame.
    _activeMinigame = GetControllerFactory()->Create(minigame);
    minigame->Initialize();
    minigame->ParseStaticData(*row, roomId);
}

// The result arrives through the callback, as a failure with the configuration's name if it can't
// be loaded.
void SquareMinigameFeature::LoadConfig(const std::string& bundle, ResultCallbackOf<MinigameConfig> onLoaded) {
    const auto assets = GetAssetBundlesService();
    const auto& room = GetFeature<RoomFeature>()->Data();
    // For the bundle "risk" in room 12 this is "risk_12". If no such asset exists, plain "risk" is
    // loaded. Outside of rooms the number is 0.
    const std::string own = bundle + "_" + std::to_string(room ? room->RoomId : 0);
    const std::string& name = assets->AssetExists(own) ? own : bundle;
    // An existing entry is reused, so all requests for one name go through the same SharedAsset.
    // The callback holds its own copy of the name, because the local strings are gone if it runs
    // later.
    _configs.try_emplace(name, name).first->second.Load(*assets, [name, onLoaded = std::move(onLoaded)](auto config) {
        onLoaded(config ? Result<MinigameConfig>(std::move(config))
                        : Result<MinigameConfig>::Failure("the minigame's config " + name + " could not be loaded"));
    });
}

// `look` selects which image of the token to return, so that both public methods can share the
// lookup and the error handling.
void SquareMinigameFeature::GetTokenSprite(const std::string& tokenId, Picture MinigameConfig::TokenData::*look,
    const ResultCallbackOf<stage::Sprite>& onLoaded) {
    const auto content = GetFeature<GameContentFeature>();
    const std::string* const texture = content->GetGameContentModel().MinigameTokenTextures.Find(tokenId);
    const pellavo::SquareMinigame* const minigame = FindMinigameOfToken(content->GameContent(), tokenId);
    // Fails right away, without loading anything, if the catalogue has no texture or no minigame
    // for the token.
    if (!texture || !minigame) return onLoaded(Result<stage::Sprite>::Failure("no minigame has the token " + tokenId));
    // The configuration lists tokens by texture name, not by token id. The name is copied, so the
    // callback doesn't depend on the catalogue's string.
    LoadConfig(minigame->bundle(), [key = *texture, look, onLoaded](const Result<MinigameConfig>& config) {
        const auto* const token = config.Success() ? config.Data().FindToken(key) : nullptr;
        // A configuration that failed to load, a token it doesn't list and an image that isn't set
        // all end as null here, and are reported as the same failure.
        const Picture picture = token ? token->*look : nullptr;
        onLoaded(picture ? Result<stage::Sprite>(picture)
                         : Result<stage::Sprite>::Failure("the minigame's config has no image of the token " + key));
    });
}

void SquareMinigameFeature::GetTokenNormalSprite(
    const std::string& tokenId, const ResultCallbackOf<stage::Sprite>& onLoaded) {
    GetTokenSprite(tokenId, &MinigameConfig::TokenData::SpriteNormal, onLoaded);
}

void SquareMinigameFeature::GetTokenAlphaSprite(
    const std::string& tokenId, const ResultCallbackOf<stage::Sprite>& onLoaded) {
    GetTokenSprite(tokenId, &MinigameConfig::TokenData::SpriteAlpha, onLoaded);
}

// With 40 tokens in the bank and 3 collected on the board, returns 43 during the game.
std::int64_t SquareMinigameFeature::GetTokenTotalAmount(const std::string& tokenId) const {
    const std::int64_t banked = GetFeature<MinigameTokenFeature>()->GetAmount(tokenId);
    const auto& board = GetFeature<BoardFeature>()->Data();
    // The board only counts while the round is being played. At other times the bank alone is the
    // answer.
    if (!board || GetFeature<RoomFeature>()->CurrentRoomSubState() != RoomSubState::Game) return banked;
    const auto& ofThisRound = board->AmountByRoundSquareTokenId();
    const auto found = ofThisRound.find(tokenId);
    return found == ofThisRound.end() ? banked : banked + found->second;
}

// Moves the tokens of the round from the board to the bank. It calls back before it returns, with
// an empty result.
void SquareMinigameFeature::HandleEndGameSummary(ResultCallback onComplete) {
    const EndGameData& round = GetFeature<EndGameSummaryFeature>()->Data();
    // The board is cleared before the deposit. Otherwise GetTokenTotalAmount could count the same
    // tokens twice, once in the bank and once on the board.
    if (const auto& board = GetFeature<BoardFeature>()->Data()) board->ClearTokens();
    pellavo::Items tokens;
    // If the round's summary arrived as a letter, its tokens are claimed with the letter.
    if (round.IsOfThisRound)
        for (const auto& minigame : round.Response->squareminigames())
            for (const auto& collected : minigame.tokenscollected())
                if (stage::EqualIgnoringCase(collected.type(), "progress"))
                    AddEntry(tokens, ItemType::MinigameToken, collected.amount(), collected.token());
    // If the summary came as a letter, or the round has no progress tokens, the list is empty and
    // nothing is added.
    GetService<InventoryBingoService>()->Deposit(tokens);
    onComplete({});
}

}  // namespace Engine
