/*
 * Decides what becomes of a token when its square is daubed, and plays the matching animation.
 * `DaubToken` is the entry: the token fades, waits on its square as a piece, or is collected.
 * Waiting pieces are kept in `_pieces` until they make up a whole token, then they meet in one
 * place and the whole token flies on. The round's token count is raised before an animation
 * starts, whereas the medal is told only when the flight has ended.
 */
#include "game/room/board/square_token_controller.h"

#include <algorithm>

#include "content/gcMain.pb.h"
#include "framework/assets/asset_bundles_service.h"
#include "framework/ui/sound_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/island/island_items.h"
#include "game/island/treasure_island_feature.h"
#include "game/minigames/square_minigame_feature.h"
#include "game/minigames/tokens/token_items.h"
#include "game/minigames/tokens/token_targets.h"
#include "game/room/board/board_controller.h"
#include "game/room/board/board_view.h"
#include "game/room/board/square_controller.h"
#include "game/room/effects/effect_views.h"
#include "game/room/play/show_safely.h"
#include "game/round/board_feature.h"

namespace Engine {

void SquareTokenController::OnInitialize(ResultCallback operationComplete) {
    const auto assets = GetAssetBundlesService();
    const std::pair<const char*, std::shared_ptr<const stage::Template>*> looks[] = {
        {"TokenFades", &_fading}, {"TokenPieceFlight", &_joining}};
    // Both templates are optional, and their fields stay null until they are loaded. `look` points
    // into this controller, so the callback must remain bound to its lifetime by `WhileAlive`.
    // Completion is reported by the base class and isn't tied to these two loads.
    for (const auto& [name, look] : looks)
        if (assets->AssetExists(name))
            assets->LoadAsset<stage::Template>(
                name, WhileAlive([look](const auto& loaded) { *look = loaded.SharedData(); }));
    RoomGameAnimationController::OnInitialize(std::move(operationComplete));
}

// Returns the token's id in the catalogue. Some bonuses contain a readable name (`hri`) instead of the id.
std::string SquareTokenController::IdOf(const SquareBonusData& bonus) const {
    if (bonus.Effect == BonusEffectType::treasureIslandKeyFragments) return stage::EnumName(bonus.Effect);
    if (bonus.Hri.empty()) return bonus.Id;
    const auto& tokens = GetFeature<GameContentFeature>()->GameContent().minigametokens();
    const auto found = std::ranges::find_if(tokens, [&](const auto& token) { return token.hri() == bonus.Hri; });
    // A readable name that the catalogue doesn't know falls back to the bonus's own id.
    return found == tokens.end() ? bonus.Id : found->id();
}

// Loads the pale image that the token has on a square or, if there is none, its full image.
void SquareTokenController::LoadPicture(
    const std::shared_ptr<SquareBonusData>& bonus, std::function<void()> onLoaded) const {
    if (!bonus || !bonus->IsToken() || bonus->TokenSprite) return;
    // The callback shares ownership of the bonus, so the bonus still exists when its image
    // arrives.
    const auto keep = [bonus, onLoaded = std::move(onLoaded)](const Result<stage::Sprite>& icon) {
        bonus->TokenSprite = icon.SharedData();
        if (onLoaded) onLoaded();
    };
    if (bonus->Effect == BonusEffectType::treasureIslandKeyFragments) {
        const auto* const island = GetFeature<TreasureIslandFeature>()->TryGetTreasureIslandConfig();
        // Without an island config, key fragments take the general path below. `LoadFullPicture`
        // recognises them there by the effect name that `IdOf` returns.
        if (island) return keep(island->CardKeyFragmentAlphaSprite);
    }
    GetFeature<SquareMinigameFeature>()->GetTokenAlphaSprite(
        IdOf(*bonus), InAnyCase([this, keep, id = IdOf(*bonus)](const Result<stage::Sprite>& faded) {
            faded.Success() ? keep(faded) : LoadFullPicture(id, keep);
        }));
}

void SquareTokenController::ShowFullPicture(const SquareBonusData& token, RoomEffectView& flying) const {
    // The flying view may be destroyed before its picture has been loaded, so it is held by a
    // reference that is tested first.
    LoadFullPicture(IdOf(token), [view = stage::Ref<RoomEffectView>(&flying)](const Result<stage::Sprite>& picture) {
        if (view) view->SetPicture(picture.SharedData());
    });
}

void SquareTokenController::LoadFullPicture(
    const std::string& tokenId, const ResultCallbackOf<stage::Sprite>& onLoaded) const {
    // Key fragments aren't catalogue tokens, so another feature supplies their image. The
    // comparison relies on `IdOf` using the same effect name.
    if (tokenId == stage::EnumName(BonusEffectType::treasureIslandKeyFragments))
        return GetFeature<TreasureIslandFragmentFeature>()->LoadItemSprite({}, Style::Default, onLoaded);
    pellavo::Item token;
    token.set_id(tokenId);
    GetFeature<MinigameTokenFeature>()->LoadItemSprite(token, Style::Default, onLoaded);
}

// The order of the cases matters. A finished minigame is checked first, so that a late piece fades
// instead of waiting for a token that is no longer needed. Without an active minigame both flags
// are false, and the token is simply collected.
void SquareTokenController::DaubToken(SquareController& square) {
    const auto bonus = square.Data()->Bonus;
    if (!bonus) return;
    const std::string tokenId = IdOf(*bonus);
    const auto& minigame = GetFeature<SquareMinigameFeature>()->ActiveMinigame();
    const auto isPiece = [&](const auto& piece) { return piece.first == tokenId; };
    const bool isPart = minigame && std::ranges::any_of(minigame->BaseData().CompositeTokensTemplate, isPiece);
    // A token belongs to the minigame either as a piece or as the whole token that its progress
    // counts.
    const bool isOfMinigame = isPart || (minigame && minigame->ProgressTokenId() == tokenId);
    if (isOfMinigame && minigame->IsCompleteProgress()) {
        // No card is given here, so the waiting pieces are taken from all cards, not just from the
        // one that was daubed.
        RemoveFromSquares(_pieces.TakeAll());
        Fade(square);
    } else if (isPart) {
        AddPiece(square, tokenId);
    } else {
        Collect(square, tokenId, bonus->Amount);
    }
}

// Needs an active minigame and a bonus on the square. `DaubToken` has checked both before it calls
// this.
void SquareTokenController::AddPiece(SquareController& square, const std::string& tokenId) {
    const BaseMinigameController& minigame = *GetFeature<SquareMinigameFeature>()->ActiveMinigame();
    const int amount = square.Data()->Bonus->Amount;
    _pieces.Add({tokenId, amount, square.CardPosition(), square.SharedData()});
    // Set the flag before the call below, because `ShowTokenPiece` reads it from the data.
    square.Data()->HasTokenPiece = true;
    ShowSafely([&] { square.ShowTokenPiece(); });
    const auto whole = _pieces.TakeWhole(minigame.BaseData().CompositeTokensTemplate);
    if (whole.empty()) return;
    // Counts the amount of the piece that completed the token, not the sum: if three pieces have
    // an amount of 2 each, this adds 2, not 6.
    GetFeature<BoardFeature>()->Data()->AddRoundSquareTokens(minigame.ProgressTokenId(), amount);
    // The resting pieces must leave their squares before `Join` shows them flying, or they would
    // be seen twice. `Join` takes its pictures from the bonus, so clearing the flag doesn't
    // disturb it.
    RemoveFromSquares(whole);
    Join(whole, minigame.ProgressTokenId());
}

void SquareTokenController::Collect(const SquareController& square, const std::string& tokenId, int amount) {
    GetFeature<BoardFeature>()->Data()->AddRoundSquareTokens(tokenId, amount);
    // Without a medal the token fades, but it has already been counted for the round.
    if (!GetFeature<TokenTargets>()->Find(tokenId)) return Fade(square);
    Fly({square.CardPosition(), square.SharedData()}, PlaceOf(square.View()->BonusTransform()), {tokenId, amount});
}

void SquareTokenController::Fade(const SquareController& square) {
    ShowSafely([&] {
        Show(*square.View()->BonusTransform(),
            {.To = {square.CardPosition(), square.SharedData()},
                .Prepare = [&](RoomEffectView& view) { view.SetPicture(square.Data()->Bonus->TokenSprite); },
                .Look = _fading,
                .IsAlwaysSeen = true});
    });
}

// Loads the picture first and starts the flight in the callback, so a token doesn't set off
// without its image having been requested.
void SquareTokenController::Fly(const Target& from, std::function<stage::Vector3()> place, const Tokens& tokens) {
    const auto fly = [this, from, place = std::move(place), tokens](const Result<stage::Sprite>& picture) {
        // Look for the medal only now, since it may have gone while the picture was loading. In
        // that case there is no flight and no call of `OnLanded`.
        const auto target = GetFeature<TokenTargets>()->Find(tokens.Id);
        if (!target) return;
        // Stays 0 if no view is shown. The timer below is started all the same, so the medal's
        // count doesn't depend on the animation.
        float duration = 0;
        ShowSafely([&] {
            const RoomEffectView* const view = Show(
                *target->Place, {.To = from,
                                    .From = place,
                                    .Prepare = [&](RoomEffectView& token) { token.SetPicture(picture.SharedData()); },
                                    .IsAlwaysSeen = true});
            if (view) duration = view->Duration(1);
        });
        StartTimer(duration, [onLanded = target->OnLanded, amount = tokens.Amount] { onLanded(amount); });
    };
    LoadFullPicture(tokens.Id, WhileAlive(fly));
}

// Returns either the board's own rectangle or a new object made for this one meeting. The caller
// has to destroy the new object, but never the board's.
stage::Ref<stage::RectTransform> SquareTokenController::MeetingPlace(
    const std::vector<TokenPieces::Piece>& pieces) const {
    const auto& board = *Board()->View();
    const auto& minigame = GetFeature<SquareMinigameFeature>()->ActiveMinigame();
    // If the minigame's settings haven't been loaded, let the pieces meet halfway between their squares.
    const auto config = minigame ? minigame->MinigameConfig() : nullptr;
    if (config && config->TokenJoinStrategy() == TokenJoinStrategy::CommonAnimation) return board.GetRect();
    std::vector<stage::Vector3> places;
    // Pieces whose square can't be found don't influence the place. If none is left, the board's
    // rectangle is used.
    for (const TokenPieces::Piece& piece : pieces)
        if (const auto square = Find({piece.CardPosition, piece.Square}))
            places.push_back(square->View()->GetTransform().Position());
    if (places.empty() || !board.BonusesContainer()) return board.GetRect();
    // Takes the middle of the area that the squares span, not their average: x values of 0, 1 and
    // 5 give 2.5, not 2.
    const auto [left, right] = std::ranges::minmax(places, {}, &stage::Vector3::x);
    const auto [bottom, top] = std::ranges::minmax(places, {}, &stage::Vector3::y);
    const auto place = stage::Object::Create("MeetingPlace", &board.BonusesContainer()->GetObject()).GetRect();
    place->SetPosition({(left.x + right.x) / 2, (bottom.y + top.y) / 2, left.z});
    return place;
}

// `pieces` must not be empty, because the last one supplies the amount and the starting card of
// the flight. `AddPiece` returns early if there is no whole token.
void SquareTokenController::Join(const std::vector<TokenPieces::Piece>& pieces, const std::string& tokenId) {
    const stage::Ref<stage::RectTransform> middle = MeetingPlace(pieces);
    float duration = 0;
    for (const TokenPieces::Piece& piece : pieces)
        ShowSafely([&] {
            const Target from{piece.CardPosition, piece.Square};
            const auto square = Find(from);
            const RoomEffectView* const view = Show(*middle,
                {.To = from,
                    .From = square ? PlaceOf(square->View()->GetRect()) : nullptr,
                    .Prepare = [&](RoomEffectView& view) { view.SetPicture(piece.Square->Bonus->TokenSprite); },
                    .Look = _joining,
                    .IsAlwaysSeen = true});
            // The pieces move at the same time, so the wait is the duration of one view, not a
            // sum. It is 0 if none could be shown, and the whole token still flies.
            if (view) duration = view->Duration(1);
        });
    // The timer runs after this method has returned, so it copies the last piece instead of
    // referring to `pieces`.
    StartTimer(duration, [this, tokenId, last = pieces.back(), place = PlaceOf(middle)] {
        GetSoundService()->LoadAndPlaySound("sfx_token_fly");
        Fly({last.CardPosition, last.Square}, place, {tokenId, last.Amount});
    });
    // Destroys only the object that `MeetingPlace` created. If the pieces met at the board's
    // rectangle, that must survive.
    if (middle != Board()->View()->GetRect()) middle->GetObject().Destroy();
}

void SquareTokenController::RemoveFromSquares(const std::vector<TokenPieces::Piece>& pieces) {
    for (const TokenPieces::Piece& piece : pieces) {
        // The data is corrected even if the square has no controller at the moment. It has to
        // happen before `ShowTokenPiece`, which reads the flag.
        piece.Square->HasTokenPiece = false;
        if (const auto square = Find({piece.CardPosition, piece.Square})) ShowSafely([&] { square->ShowTokenPiece(); });
    }
}

}  // namespace Engine
