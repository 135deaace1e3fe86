// The tile that leads to the treasure island, in the lobby and in sagas whose room has parts of keys.
#include "framework/states/fsm_state.h"
#include "framework/ui/view_controller.h"
#include "game/inventory/flights/currency_targets.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/island/treasure_island_assets.h"
#include "game/island/treasure_island_feature.h"
#include "game/lobby/lobby_tile.h"
#include "game/player/user_level_feature.h"
#include "game/sagas/saga.h"
#include "game/sagas/saga_feature.h"
#include "game/session/state_ids.h"
#include "game/shop/counters/currency_button.h"
#include "protocol/sharedTreasureIsland.pb.h"

namespace Engine {

// The number of keys passes through _keys, whether it is set at once or counted up, and SetKeys
// copies it to the tile's badge, so both ways leave the same number on the tile.
class TreasureIslandLobbyIconView final : public SubView<> {
public:
    stage::Ref<LobbyTile> _tile;
    // Where keys, parts of keys and boosts for the bonus chest land.
    stage::Ref<stage::RectTransform> _currencyAnimationTarget;

    void SetKeys(std::int64_t keys) {
        _keys.Set(keys);
        if (_tile) _tile->SetBadge(keys);
    }
    std::int64_t StopCounting() { return _keys.Stop(); }
    void CurrencyCountingAnimation(std::int64_t increment, float seconds, std::function<void()> onComplete) {
        // Each counted step goes back through SetKeys, so the badge follows the count and doesn't
        // jump at its end.
        _keys.Count(
            increment, seconds, [this](std::int64_t keys) { SetKeys(keys); }, std::move(onComplete));
    }

private:
    void OnBaseMonoDestroy() override {
        // The step callback holds a plain pointer to this view, so the count has to stop before
        // the view is gone.
        _keys.Stop();
        SubView::OnBaseMonoDestroy();
    }

    CountingNumber _keys;

    STAGE_DESCRIBE(TreasureIslandLobbyIconView, (SubView<>), _tile, _currencyAnimationTarget)
};

// Keeps no state of its own: each event leads to Refresh or ShowKeys, which read everything anew
// from the features. Events may therefore arrive in any order, or twice.
class TreasureIslandLobbyIconController final : public BaseViewController<TreasureIslandLobbyIconView> {
    void OnViewLoaded() override {
        const auto island = GetFeature<TreasureIslandFeature>();
        Keep(island->OnTreasureIslandEnabled.Subscribe([this] { Refresh(); }));
        Keep(island->OnTreasureIslandTimerEnded.Subscribe([this] { Refresh(); }));
        Keep(island->OnTreasureIslandEnded.Subscribe([this] { Refresh(); }));
        Keep(GetFeature<SagaFeature>()->OnTrackChanged.Subscribe([this] { Refresh(); }));
        Keep(GetFeature<UserLevelFeature>()->OnUserLevelChanged.Subscribe([this](int) { Refresh(); }));
        Keep(GetService<InventoryBingoService>()->Subscribe(
            ItemType::TreasureIslandKeys, [this](const IItemAmountFeature&) { ShowKeys(); }));
        Keep(View()->_tile->OnPress().Subscribe([island] { island->StartTreasureIslandLobbyTransitionIn(); }));
        const auto targets = GetFeature<CurrencyAnimationEffectFeature>();
        CurrencyTargetContext target{
            .TargetTransform = View()->_currencyAnimationTarget, .ViewTransform = View()->GetRect()};
        // These two types are registered while the target still has no counting animation, because
        // the badge counts whole keys and must not run when parts or boosts land. The animation is
        // added afterwards, for the keys.
        for (const ItemType type : {ItemType::TreasureIslandKeyFragments, ItemType::TreasureIslandBonusChestBoostToken})
            Keep(targets->RegisterCurrencyTarget(type, target));
        target.CurrencyCountingAnimation =
            CountingOn(*View(), ItemType::TreasureIslandKeys, GetService<InventoryBingoService>());
        Keep(targets->RegisterCurrencyTarget(ItemType::TreasureIslandKeys, target));
        // The island may have been enabled before this view was loaded, so the first state can't
        // come from an event.
        Refresh();
    }

    bool IsHere() const {
        const auto island = GetFeature<TreasureIslandFeature>();
        // The configuration is missing until the event's look has loaded, so the tile stays hidden
        // until then.
        if (!island->TryGetTreasureIslandConfig()) return false;
        if (!ParentState() || !ParentState()->Is(StateId::Saga)) return true;
        // In a saga, the room of the current track decides. If the event is active in rooms 3 and
        // 7, a track with room 7 shows the tile, and one with room 5 hides it.
        const GameContentSagaTrack* const track = GetFeature<SagaFeature>()->CurrentTrack();
        return track && track->Room && island->IsActiveInRoom(track->Room->Id);
    }

    void Refresh() {
        const auto island = GetFeature<TreasureIslandFeature>();
        View()->_tile->SetShown(IsHere());
        if (!IsHere()) return;
        const auto data = island->TryGetTreasureIslandData();
        // With an unlock level of 10, a player at level 8 passes 10 here, and a player at level 10
        // passes 0, which means no lock.
        View()->_tile->LockBelow(island->IsLockedByLevel() ? data->unlocklevel() : 0);
        View()->_tile->CountDownTo(data->endsat());
        ShowKeys();
    }

    void ShowKeys() {
        const auto island = GetFeature<TreasureIslandFeature>();
        const std::int64_t keys = island->GetTreasureIslandKeysAmount();
        View()->SetKeys(keys);
        // Apart from the keys, these are conditions that StartTreasureIslandLobbyTransitionIn also
        // checks, so the tile doesn't ask for a press that would lead nowhere.
        if (keys > 0 && !island->IsLockedByLevel() && !island->IsOver())
            View()->_tile->RequestAttention(AttentionReason::Keys, "Dig");
        else View()->_tile->CancelAttention();
    }
};
REGISTER_SCREEN(TreasureIslandLobbyIconView, TreasureIslandLobbyIconController);

}  // namespace Engine
