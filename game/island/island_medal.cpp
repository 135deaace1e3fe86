// The treasure island's medal in a room. Parts of keys fly to it from the bingo cards. Between rounds, pressing the
// medal takes the player to the island.
#include "framework/core/timer_service.h"
#include "framework/ui/shown.h"
#include "framework/ui/sound_service.h"
#include "framework/ui/view_controller.h"
#include "game/inventory/flights/currency_targets.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/island/treasure_island_assets.h"
#include "game/island/treasure_island_feature.h"
#include "game/minigames/tokens/token_targets.h"
#include "game/player/user_level_feature.h"
#include "game/round/card_data.h"
#include "game/round/room_feature.h"
#include "game/session/server_countdown.h"
#include "protocol/sharedTreasureIsland.pb.h"
#include "stage/motion/clip_player.h"
#include "stage/motion/tween.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"
#include "stage/widgets/button.h"

namespace Engine {

class TreasureIslandRoomProgressBarView final : public SubView<> {
public:
    // Both kinds of flight end here: the inventory items and the tokens with parts of keys.
    // OnViewLoaded registers this transform once for each.
    stage::Ref<stage::RectTransform> _daubTokenFlyTarget;
    stage::Ref<stage::Image> _progressBar;
    stage::Ref<stage::Text> _progressText, _keyAmountText;
    stage::Ref<stage::Object> _keyAmountContainer;
    // Between rounds, _openContainer replaces _progressContainer if the player has a key.
    stage::Ref<stage::Object> _progressContainer, _openContainer;
    stage::Ref<stage::Button> _button;
    stage::Ref<TimerText> _timerText;
    stage::Ref<stage::ClipPlayer> _animation;
    // Seconds.
    float _barOneTokenFillTime = 0.3f, _barOnGetKeyDelay = 0.6f;

    STAGE_DESCRIBE(TreasureIslandRoomProgressBarView, (SubView<>), _daubTokenFlyTarget, _progressBar, _progressText,
        _keyAmountText, _keyAmountContainer, _progressContainer, _openContainer, _button, _timerText, _animation,
        _barOneTokenFillTime, _barOnGetKeyDelay)
};

// Keeps its own counts in _needs, _fragments and _keys. Refresh overwrites them with the feature's
// data, while OnFragmentsLanded, Fill and CompleteKey move them on as parts land.
class TreasureIslandRoomProgressBarController final : public BaseViewController<TreasureIslandRoomProgressBarView> {
    void OnViewLoaded() override {
        const auto island = GetFeature<TreasureIslandFeature>();
        const auto inventory = GetService<InventoryBingoService>();
        Keep(island->OnTreasureIslandEnabled.Subscribe([this] { Refresh(); }));
        Keep(island->OnTreasureIslandEnded.Subscribe([this] { Refresh(); }));
        Keep(GetFeature<UserLevelFeature>()->OnUserLevelChanged.Subscribe([this](int) { Refresh(); }));
        Keep(GetFeature<RoomFeature>()->OnRoomStateChanged.Subscribe([this](RoomSubState) { Refresh(); }));
        for (const ItemType type : {ItemType::TreasureIslandKeys, ItemType::TreasureIslandKeyFragments,
                 ItemType::TreasureIslandBonusChestBoostToken}) {
            // A change in the inventory goes through Refresh, so during a round it doesn't touch
            // the counts on a medal that is already shown.
            Keep(inventory->Subscribe(type, [this](const IItemAmountFeature&) { Refresh(); }));
            Keep(GetFeature<CurrencyAnimationEffectFeature>()->RegisterCurrencyTarget(
                type, {.TargetTransform = View()->_daubTokenFlyTarget, .ViewTransform = View()->GetRect()}));
        }
        // Unlike the targets above, this one gets a callback with the number of parts, which is
        // how the medal can count them without the inventory.
        Keep(GetFeature<TokenTargets>()->Register(stage::EnumName(BonusEffectType::treasureIslandKeyFragments),
            View()->_daubTokenFlyTarget, [this](int fragments) { OnFragmentsLanded(fragments); }));
        Keep(View()->_button->OnClick.Subscribe([this, island] {
            if (IsBreak()) island->StartTreasureIslandLobbyTransitionIn();
        }));
        Refresh();
    }

    bool IsBreak() const { return GetFeature<RoomFeature>()->CurrentRoomSubState() == RoomSubState::PurchaseCards; }

    // Shows what the player has. During a round the medal counts by itself, since the server reports the parts of keys
    // only after the round.
    void Refresh() {
        const auto island = GetFeature<TreasureIslandFeature>();
        const auto& room = GetFeature<RoomFeature>()->Data();
        // The room may be null, so it is tested before its flag is read. The medal also stays
        // hidden without a configuration, or while the player's level locks the island.
        const bool isHere =
            room && room->TreasureIslandEnabled && island->TryGetTreasureIslandConfig() && !island->IsLockedByLevel();
        View()->GetObject().SetActive(isHere);
        // The new state is stored even when the medal gets hidden. When it appears again, wasHere
        // is false and the counts are loaded afresh.
        const bool wasHere = std::exchange(_isHere, isHere);
        if (!isHere) return;
        CountDownTo(View()->_timerText, island->TryGetTreasureIslandData()->endsat());
        // A change of level or inventory can lead here in the middle of a round. Copying the
        // counts then would undo parts that have landed: a medal that shows 5 could fall back to
        // 2. A medal that has just appeared has no counts to lose, so it loads them even during a
        // round.
        if (!wasHere || GetFeature<RoomFeature>()->CurrentRoomSubState() != RoomSubState::Game) {
            const auto& needs = island->TryGetTreasureIslandData()->keyprogress().keyfragmentcounttonextkeys();
            _needs.assign(needs.begin(), needs.end());
            _fragments = static_cast<int>(island->GetTreasureIslandKeyFragmentsAmount());
            _keys = island->GetTreasureIslandKeysAmount();
            // Stop the local animation before showing the new counts. A running tween would draw
            // over them, and its end could complete a key a second time. Clearing _isKeyShown
            // makes a waiting timer of CompleteKey return without refilling the bar.
            _filling.Kill();
            _isKeyShown = false;
            Show(static_cast<float>(_fragments));
        }
        const bool isOpen = IsBreak() && _keys > 0 && !island->IsOver();
        View()->_openContainer->SetActive(isOpen);
        View()->_progressContainer->SetActive(!isOpen);
    }

    // How many parts the next key needs. 0 if the server hasn't said.
    int Need() const { return _needs.empty() ? 0 : _needs.front(); }

    // Takes a float because Fill passes values between whole parts. With 1.6 of 4 parts, the bar
    // is 0.4 full and the text is "2/4". If the need is unknown, the bar is full, which also
    // avoids a division by zero.
    void Show(float fragments) {
        const auto view = View();
        const int need = Need();
        view->_progressBar->SetFillAmount(need > 0 ? fragments / static_cast<float>(need) : 1);
        view->_progressText->SetText(std::to_string(std::lrint(fragments)) + "/" + std::to_string(need));
        view->_keyAmountContainer->SetActive(_keys > 0);
        view->_keyAmountText->SetText(std::to_string(_keys));
    }

    // Adds the parts to _fragments at once and lets the bar catch up. While a completed key is on
    // show, the parts are just counted, and the Fill that follows the delay includes them.
    void OnFragmentsLanded(int fragments) {
        if (!View() || Need() == 0) return;
        View()->_animation->Play();
        const int before = std::exchange(_fragments, _fragments + fragments);
        if (!_isKeyShown) Fill(static_cast<float>(before));
    }

    // Fills the bar up to the need at most. With a need of 5, 3 parts and 4 more landing,
    // _fragments is 7 and the bar runs from 3 to 5. CompleteKey then leaves 2, which fill the next
    // bar from 0. More parts may land during the run, so `from` can exceed the need and is capped
    // as well.
    void Fill(float from) {
        _filling.Kill();
        const int need = Need();
        const int to = std::min(_fragments, need);
        _filling = stage::Tween::Value(std::min(from, static_cast<float>(to)), static_cast<float>(to),
            View()->_barOneTokenFillTime, [this](float shown) { Show(shown); })
                       .SetTarget(View().Get())
                       .OnComplete([this, need] {
                           if (_fragments >= need) CompleteKey();
                       });
    }

    // Completes a key. Parts that are left over count for the next one.
    void CompleteKey() {
        // The need of the finished key is used here and in Show below, so it may leave _needs only
        // after both.
        _fragments -= Need();
        ++_keys;
        _isKeyShown = true;
        Show(static_cast<float>(Need()));
        GetSoundService()->LoadAndPlaySound("sfx_island_key");
        _needs.erase(_needs.begin());
        // Leaves the full bar visible for a moment. If that was the last known need, Need() is now
        // 0 and the bar stays full. Otherwise it restarts at 0, and Fill may complete another key
        // straight away if enough parts are left.
        GetTimerService()->StartTimer(View()->_barOnGetKeyDelay, WhileAlive([this] {
            if (!std::exchange(_isKeyShown, false) || !View() || Need() == 0) return;
            Show(0);
            Fill(0);
        }));
    }

    // The parts needed for each coming key, in order. The front belongs to the key in progress,
    // and CompleteKey removes it.
    std::vector<int> _needs;
    // Parts collected towards the front of _needs. Can exceed that need until the bar has filled
    // and CompleteKey has subtracted it.
    int _fragments = 0;
    std::int64_t _keys = 0;
    bool _isKeyShown = false, _isHere = false;
    stage::Tween _filling;
};
REGISTER_SCREEN(TreasureIslandRoomProgressBarView, TreasureIslandRoomProgressBarController);

}  // namespace Engine
