/*
 * Connects one square's view to the features and data that affect it. A tap leaves as an event
 * with the card, the position and the number, while changes of auto daub or of the dauber arrive
 * as events and go straight to the view. The square's state stays in `Data()`, which the methods
 * read again on each call, so callers must update the data before they ask for a new look.
 */
#include "game/room/board/square_controller.h"

#include "framework/assets/asset_bundles_service.h"
#include "game/daubers/dauber_feature.h"
#include "game/room/effects/bonus_effect_config.h"
#include "game/round/auto_daub_feature.h"
#include "game/round/room_config.h"
#include "game/round/room_feature.h"
#include "stage/core/stage.h"
#include "stage/system/random.h"

namespace Engine {

void SquareController::OnViewLoaded() {
    Keep(View()->OnSquareClicked.Subscribe([this] { OnSquareDaubed.Raise(_cardPosition, _position, Number()); }));
    Keep(GetFeature<AutoDaubFeature>()->OnAutoDaubValueChanged.Subscribe(
        [this](const AutoDaubData&) { CheckButton(); }));
    Keep(GetFeature<DauberFeature>()->OnDauberUpdated.Subscribe([this] { ShowDauber(); }));
    // The subscriptions report only later changes, so the present state has to be applied once by
    // hand.
    CheckButton();
    ShowDauber();
    View()->SetDefault();
}

void SquareController::CheckButton() {
    if (const auto& button = View()->Button()) button->SetEnabled(!GetFeature<AutoDaubFeature>()->Data().IsAutoDaub);
}

void SquareController::ShowDauber() {
    const auto dauber = GetFeature<DauberFeature>();
    View()->SetDaubView(dauber->GetCurrentDaub(), dauber->GetCurrentDaubColor());
}

void SquareController::SetFreeDaub(const CardData& card) {
    View()->HasFreeDaubComponent() ? View()->SetFreeDaub() : View()->SetDaub(card);
}

// A call with `false` reaches the view only while `FakeDaub` is still set in the data. The view
// would otherwise hide the daub component of a square that has really been daubed.
void SquareController::SetFakeDaub(bool fakeDaub) {
    // On a square with a bonus, the number is in another place. Don't show it a second time.
    if (fakeDaub || Data()->FakeDaub) View()->SetFakeDaub(fakeDaub, !Data()->Bonus);
}

void SquareController::SetBonus(std::shared_ptr<const stage::Sprite> sprite) {
    View()->SetBonus(std::move(sprite));
    if (!Data()->Bonus || !Data()->Bonus->IsToken()) return;
    const RoomData& room = *GetFeature<RoomFeature>()->Data();
    const auto& times = room.RoomIdConfig->Animations();
    // The upper limit grows with the shadow tier: a maximum delay of 4 at tier 2 gives 4 * 2 *
    // 0.75 = 6.
    const float latest = times.MaxTokenAnimationDelay * static_cast<float>(room.ShadowTier) * 0.75f;
    GetTimerService()->StartTimer(stage::Get<stage::Random>().Range(times.MinTokenAnimationDelay, latest),
        WhileAlive([this] { View()->StartTokenAnimation(); }), true);
}

void SquareController::ShowTokenPiece() {
    View()->SetTokenPiece(Data()->HasTokenPiece, Data()->Bonus ? Data()->Bonus->TokenSprite : nullptr);
}

void SquareController::LoadAssetConfig(const ResultCallback& onComplete) {
    const auto bonus = Data()->Bonus;
    const auto assets = GetAssetBundlesService();
    // Tokens are left out because SquareTokenController loads their images. A square with nothing
    // to load still calls back at once, so a caller can wait for every square in the same way.
    if (!bonus || bonus->AssetName.empty() || bonus->IsToken() || !assets->AssetExists(bonus->AssetName))
        return onComplete({});
    // The callback shares ownership of the bonus and doesn't use the controller. After a failure
    // `BonusConfig` keeps its old value, and the caller gets the failed result.
    assets->LoadAsset<BonusEffectConfig>(bonus->AssetName, stage::InAnyCase([bonus, onComplete](const auto& result) {
        if (result.Success()) bonus->BonusConfig = result.SharedData();
        onComplete(result);
    }));
}

}  // namespace Engine
