#include "game/room/board/square_token_controller.h"

#include <algorithm>

#include "content/gcMain.pb.h"
#include "framework/assets/asset_bundles_service.h"
#include "framework/ui/sound_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/inventory/counted_features.h"
#include "game/minigames/square_minigame_feature.h"
#include "game/room/board/square_controller.h"
#include "game/room/effects/effect_views.h"
#include "game/room/play/picture_guard.h"
#include "game/round/board_feature.h"
#include "game/sagas/saga_feature.h"

namespace Engine {

namespace {

constexpr const char* PieceName = "TokenPieceAnim";

std::function<void(RoomEffectView&)> WithPictureOf(const std::shared_ptr<SquareBonusData>& bonus) {
    return [bonus](RoomEffectView& view) {
        if (bonus) view.SetPicture(bonus->TokenSprite);
    };
}

}  // namespace

void SquareTokenController::OnInitialize(ResultCallback operationComplete) {
    const auto assets = GetAssetBundlesService();
    if (assets->AssetExists(PieceName))
        assets->LoadAsset<stage::Template>(PieceName,
                                           WhileAlive([this](const auto& loaded) { _piece = loaded.SharedData(); }));
    RoomGameAnimationController::OnInitialize(std::move(operationComplete));
}

// Some are called by their name in the catalogue.
std::string SquareTokenController::IdOf(const SquareBonusData& bonus) const {
    if (bonus.Hri.empty()) return bonus.Id;
    const auto& tokens = GetFeature<GameContentFeature>()->GameContent().minigametokens();
    const auto found = std::ranges::find_if(tokens, [&](const auto& token) { return token.hri() == bonus.Hri; });
    return found == tokens.end() ? bonus.Id : found->id();
}

void SquareTokenController::LoadPicture(const std::shared_ptr<SquareBonusData>& bonus) const {
    if (!bonus || !bonus->IsToken() || bonus->TokenSprite) return;
    pellavo::Item token;
    token.set_id(IdOf(*bonus));
    GetFeature<MinigameTokenFeature>()->LoadItemSprite(
        token, Style::Default, [bonus](const Result<stage::Sprite>& icon) { bonus->TokenSprite = icon.SharedData(); });
}

bool SquareTokenController::IsComplete() const {
    const SquareMinigame& minigame = *GetFeature<SquareMinigameFeature>()->ActiveMinigame();
    const auto& collected = GetFeature<BoardFeature>()->Data()->AmountByRoundSquareTokenId();
    const auto ofThisRound = collected.find(minigame.ProgressTokenId);
    return GetFeature<MinigameTokenFeature>()->GetAmount(minigame.ProgressTokenId) +
               (ofThisRound == collected.end() ? 0 : ofThisRound->second) >=
           minigame.InitialTokenProgress.Total;
}

void SquareTokenController::DaubToken(SquareController& square) {
    const auto bonus = square.Data()->Bonus;
    if (!bonus) return;
    // The island counts these by itself.
    if (bonus->Effect == BonusEffectType::treasureIslandKeyFragments) return Fly(square);
    const auto board = GetFeature<BoardFeature>()->Data();
    if (const auto* const saga = GetFeature<SagaFeature>()->SquareMiniGame()) {
        board->AddRoundSquareTokens(saga->TokenId, bonus->Amount);
        return Fly(square);
    }
    const SquareMinigame* const minigame = GetFeature<SquareMinigameFeature>()->ActiveMinigame();
    if (!minigame) return;
    if (IsComplete()) {
        Leave(_pieces.TakeAll());
        return Fly(square);
    }
    if (minigame->CompositeTokensTemplate.empty()) {
        board->AddRoundSquareTokens(IdOf(*bonus), bonus->Amount);
        return Fly(square);
    }
    const TokenPieces::Piece last{IdOf(*bonus), bonus->Amount, square.CardPosition(), square.SharedData()};
    _pieces.Add(last);
    last.Square->HasTokenPiece = true;
    ShowSafely([&] { square.ShowTokenPiece(); });
    const auto whole = _pieces.TakeWhole(minigame->CompositeTokensTemplate);
    if (whole.empty()) return;
    board->AddRoundSquareTokens(minigame->ProgressTokenId, bonus->Amount);
    Leave(whole);
    Join(whole, last);
}

void SquareTokenController::Fly(const SquareController& square) {
    if (!IsCardVisible(square.CardPosition())) return;
    ShowSafely([&] {
        Show(*square.View()->BonusTransform(),
             {.To = {square.CardPosition(), {}}, .Prepare = WithPictureOf(square.Data()->Bonus)});
    });
}

void SquareTokenController::Join(const std::vector<TokenPieces::Piece>& pieces, const TokenPieces::Piece& last) {
    const Target meeting{last.CardPosition, last.Square};
    for (const TokenPieces::Piece& piece : pieces) {
        const auto from = Find({piece.CardPosition, piece.Square});
        const bool isLast = piece.Square == last.Square;
        PlayOnSquare({.To = meeting,
                      .From = from ? PlaceOf(from->View()->GetRect()) : nullptr,
                      .Prepare = WithPictureOf(piece.Square->Bonus),
                      .Look = _piece},
                     [this, isLast, meeting] {
                         if (!isLast) return;
                         GetSoundService()->LoadAndPlaySound("sfx_token_fly");
                         if (const auto square = Find(meeting)) Fly(*square);
                     });
    }
}

void SquareTokenController::Leave(const std::vector<TokenPieces::Piece>& pieces) {
    for (const TokenPieces::Piece& piece : pieces) {
        piece.Square->HasTokenPiece = false;
        if (const auto square = Find({piece.CardPosition, piece.Square})) ShowSafely([&] { square->ShowTokenPiece(); });
    }
}

}  // namespace Engine
