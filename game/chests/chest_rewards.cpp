/*
 * Turns the contents of a chest into cards and plays the sequence in which they come out. Prepare
 * splits the loot into reward cards, rows of other kinds, a car and album cards, and has to come
 * before Play. The rows may load slowly, so Play puts itself off until MakeCards has run. Play
 * then queues only the steps that have something to show, and each step starts the next by calling
 * its callback. Reward cards and album cards use the same slots and rows one after the other, so
 * making slots for one group removes those of the other.
 */
#include "game/chests/chest_rewards.h"

#include "framework/core/operations_queue.h"
#include "framework/texts/currency_utils.h"
#include "framework/ui/into_image.h"
#include "framework/ui/lists/copies.h"
#include "framework/ui/sound_service.h"
#include "game/cars/car_avatar.h"
#include "game/cars/car_items.h"
#include "game/catalogue/car.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/game_content_model.h"
#include "game/chests/chest_feature.h"
#include "game/chests/chest_rewards_view.h"
#include "game/inventory/flights/currency_effects.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/inventory/items_aggregator.h"
#include "game/inventory/rows/display_request.h"
#include "game/inventory/rows/package_view.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/core/stage.h"
#include "stage/motion/tween.h"
#include "stage/screen/canvas.h"
#include "stage/screen/surface.h"
#include "stage/system/format.h"
#include "stage/system/random.h"

namespace Engine {

STAGE_REGISTER(ChestRewardView);
REGISTER_SCREEN(ChestRewardsView, ChestRewardsController);

namespace {

// Seconds to wait for the rewards that LoadOtherKinds loads. A reward that isn't ready by then isn't shown, but the
// player still gets it.
constexpr float IconTimeout = 5;

std::string IconFor(const InventoryBingoService& inventory, ItemType type) {
    const auto feature = inventory.GetItemFeature(type);
    const auto config = feature ? feature->GetItemConfig() : nullptr;
    // XP isn't kept in the inventory, and has no configuration.
    return config ? config->GetStyle({})->IconStyle.IconAssetName : IconOf(type);
}

// Whether items of this type are shown separately, after the cards with the usual rewards.
bool IsShownSeparately(ItemType type) { return type == ItemType::CarAvatar || type == ItemType::Wildcard; }

}  // namespace

// The order of the calls is the order of the cards on the screen. Most types here are summed into
// one card: coins of 100 and 50 give a single card with 150. Chests and car addons get a card for
// each entry instead, because each card needs the entry's id to find its image.
std::vector<ChestRewardData> RewardCardsOf(const pellavo::Items& loot) {
    std::vector<ChestRewardData> cards;
    // Leaves out types that the loot doesn't contain, so the calls below needn't check for a total
    // of 0.
    const auto add = [&](ItemType type, std::int64_t amount, const std::string& id = {}) {
        if (amount > 0) cards.push_back({type, amount, id});
    };
    for (const ItemType type :
        {ItemType::BingoCredits, ItemType::Coins, ItemType::PowerUp, ItemType::Xp, ItemType::Ace, ItemType::Voucher})
        add(type, TotalOf(loot, type));
    for (const ItemType type : {ItemType::Chest, ItemType::CarAddon})
        for (const auto& item : EntriesOf<pellavo::Item>(loot, type)) add(type, item.amount(), item.id());
    for (const ItemType type : {ItemType::Gems, ItemType::GoldenSpinToken}) add(type, TotalOf(loot, type));
    // The album cards themselves are shown later, one by one. Add a reward card that says how many there are, unless it
    // would be the only reward card here.
    const auto forAlbum = EntriesOf<pellavo::Package>(loot, ItemType::UnlockedGlobalCollectible);
    if (!cards.empty()) add(ItemType::UnlockedGlobalCollectible, std::ssize(forAlbum));
    return cards;
}

// The card stays hidden in its slot, without a number, until PlayRevealAnimation shows it. The
// slot itself takes up its space from the start, so the other cards don't move when this one
// appears.
void ChestRewardView::SetReward(ChestRewardData reward) {
    _reward = std::move(reward);
    _valueText->SetText("");
    _card->GetObject().Hide();
}

// The image is taken over now, but the row is still used later to format the amount and to play
// the flight. It has to stay until the card has flown away.
void ChestRewardView::SetRow(ItemPair& row) {
    SetReward({row.ItemType(), row.Amount(), {}});
    SetIcon(row.Icon()->GetSprite());
    _row = &row;
}

void ChestRewardView::SetValue(std::int64_t value) {
    const std::string number = std::to_string(value);
    // Some rewards have a format of their own for the amount: boosters show minutes or hours.
    if (_row && _row->FormatAmount(value) != number) return _valueText->SetText(_row->FormatAmount(value));
    // Voucher amounts are in hundredths: 250 is divided by 100 as a double and shown as $2.50. A
    // car addon shows fixed words, whatever its amount.
    switch (_reward.Type) {
        case ItemType::Voucher: return _valueText->SetText(stage::Format("${0:N2}", static_cast<double>(value) / 100));
        case ItemType::CarAddon: return _valueText->SetText("For your car");
        case ItemType::UnlockedGlobalCollectible: return _valueText->SetText(_collectiblePrefix + number);
        default: return _valueText->SetText(_currencyPrefix + CurrencyUtils::InFull(value));
    }
}

// The card is placed at the start of its flight while its size is 0, so it seems to grow out of
// that point. Moving its anchored position to 0 brings it back to its own place in the slot.
void ChestRewardView::PlayRevealAnimation(stage::Vector3 from) {
    _card->GetObject().Show();
    _card->SetPosition(from);
    _card->SetLocalScale({0, 0, 1});
    // Use a different ease for each axis, so that the card flies in an arc. It flies to a position relative to the
    // slot, because the slot may move during the flight.
    Tweens().Register(stage::Tween::MoveAnchoredX(_card, 0, _appearDuration).SetEase(stage::Ease::OutSine));
    Tweens().Register(stage::Tween::MoveAnchoredY(_card, 0, _appearDuration).SetEase(stage::Ease::OutBack));
    Tweens().Register(stage::Tween::Scale(_card, 1, _appearDuration).SetEase(stage::Ease::OutBack));
    // Start counting at 1: a 0 would look as if the player had won nothing.
    Tweens().Register(stage::Tween::Value(1, _reward.Amount, _countDuration, [this](std::int64_t value) {
        SetValue(value);
    }).SetTarget(this));
    GetSoundService()->LoadAndPlaySound("sfx_Generic_card_flip");
}

// The card shrinks while its particles are already flying. onComplete belongs to the flight, not
// to the shrinking, and must not be empty.
void ChestRewardView::PlayFadeOutAnimation(std::function<void()> onComplete) {
    Tweens().Register(stage::Tween::Scale(_card, 0, _fadeOutDuration).SetEase(stage::Ease::InBack));
    // Small amounts get one particle per unit, larger ones stop at the maximum: with a maximum of
    // 10, an amount of 3 sends 3 particles and 5000 sends 10.
    const EffectContext flight{.ParticleAmount = std::min<std::int64_t>(_reward.Amount, _maxCurrencyParticlesCount),
        .CurrencyAmount = _reward.Amount,
        .Origin = _icon->GetRect(),
        .EffectDuration = _currencyEffectDuration,
        .SpawnDuration = _currencySpawnDuration,
        .CustomSprite = _icon->GetSprite(),
        .OnComplete = std::move(onComplete)};
    // A card made from a row leaves the flight to that row. For other cards, a type without an
    // effect reports its end at once, because FlyAway waits for all cards.
    if (_row) return _row->PlayCurrencyAnimation(flight);
    const auto effect = GetFeature<CurrencyAnimationEffectFeature>()->MakeEffect(_reward.Type);
    effect ? effect->StartEffect(flight) : flight.OnComplete();
}

void ChestRewardsController::OnViewLoaded() {
    const auto view = View();
    // The reward and the two slots are only templates. They stay hidden, and ShowCopy makes the
    // ones that are seen.
    view->_reward->GetObject().Hide();
    view->_slot->GetObject().Hide();
    view->_albumSlot->GetObject().Hide();
    view->_tapText->Hide();
    view->_tapBackgroundButton->GetObject().Hide();
    // Empties _onTap before calling it. A second tap then does nothing, and a callback that leads
    // straight to the next WaitForTap can store a new one without losing it.
    Keep(view->_tapBackgroundButton->OnClick.Subscribe([this] {
        if (const Done onTap = std::exchange(_onTap, {})) onTap();
    }));
    // Turning the screen changes how many slots fit in a row, so the existing slots are spread
    // again. The cards move along, because they are children of the slots.
    Keep(stage::Get<stage::Surface>().OnResized.Subscribe([this] {
        if (!_slots.empty()) DistributeSlots();
    }));
    // The rows of other kinds are built in an invisible view. MakeCards reads their images and
    // amounts from there and shows them on cards like the other rewards.
    stage::Object& rows = stage::Object::Create("OtherKinds", &view->GetObject());
    rows.Add<stage::CanvasGroup>().SetAlpha(0);
    _otherKinds = &rows.Add<PackageView>();
}

// Clearing _onLoaded drops a Play that is still waiting, along with its reference to the chest.
void ChestRewardsController::OnDispose() {
    if (_loading) std::exchange(_loading, nullptr)->Cancel();
    _onLoaded = {};
}

// Destroys the old slots together with the cards inside them, and takes back the space that
// FillChestSpace gave to the rows. The result refers to _slots itself, so it changes with the next
// call. New slots start in the first row, and DistributeSlots moves them to their final one.
const std::vector<stage::Ref<stage::RectTransform>>& ChestRewardsController::MakeSlots(
    std::size_t count, const stage::Ref<stage::RectTransform>& slot) {
    View()->_rowsArea->SetOffsetMin({0, 0});
    for (const auto& old : _slots) old->GetObject().Destroy();
    _slots.clear();
    while (_slots.size() < count) _slots.push_back(ShowCopy(*slot, &View()->_rows.front()->GetObject()));
    DistributeSlots();
    return _slots;
}

// The first entry of _rows is used alone when all slots fit in one row. Otherwise it is hidden and
// the remaining entries share the slots. The limit only chooses between these two layouts: it
// doesn't cap the rows of the second one.
void ChestRewardsController::DistributeSlots() {
    const auto view = View();
    const bool isUpright = stage::Get<stage::Surface>().IsUpright();
    const auto mostInARow = static_cast<std::size_t>(isUpright ? view->_mostInARowUpright : view->_mostInARow);
    const bool isOneRow = _slots.size() <= mostInARow || view->_rows.size() < 2;
    // Rounds up, so that no slot is left without a row. With 7 slots and 3 entries in _rows, 2
    // rows are used with (7 + 1) / 2 = 4 slots in each: slots 0 to 3 go to _rows[1], and 4 to 6 to
    // _rows[2]. With no slots, inARow is 0, but the loop that divides by it doesn't run.
    const std::size_t rows = isOneRow ? 1 : view->_rows.size() - 1, inARow = (_slots.size() + rows - 1) / rows;
    for (std::size_t i = 0; i < _slots.size(); ++i)
        _slots[i]->GetObject().SetParent(
            &view->_rows[i / inARow + (isOneRow ? 0 : 1)]->GetObject(), stage::Reparent::KeepLocal);
    for (const auto& row : view->_rows) row->GetObject().SetActive((&row == &view->_rows.front()) == isOneRow);
}

// LoadOtherKinds has to come last. It looks in _rewards to see which types already have a card,
// and it may call MakeCards before it returns.
void ChestRewardsController::Prepare(
    const pellavo::Items& loot, std::vector<std::shared_ptr<IChestRewardCard>> albumCards) {
    _albumCards = std::move(albumCards);
    _rewards = RewardCardsOf(loot);
    PrepareCar(loot);
    LoadOtherKinds(ItemsAggregator::Aggregate(loot));
}

// Goes through all values of ItemType and lets the feature of each type add its rows, unless the
// type has a reward card or is shown separately. A new type with a feature therefore appears here
// without a change to this method.
void ChestRewardsController::LoadOtherKinds(const pellavo::Items& loot) {
    _otherKinds->Clear();
    const auto request = _loading = std::make_shared<DisplayRequest>(*_otherKinds, ItemMultiplierEffect());
    const auto inventory = GetService<InventoryBingoService>();
    boost::mp11::mp_for_each<boost::describe::describe_enumerators<ItemType>>([&](auto kind) {
        const auto feature = inventory->GetItemFeature(kind.value);
        const bool hasCard = std::ranges::count(_rewards, kind.value, &ChestRewardData::Type) > 0;
        if (feature && !hasCard && !IsShownSeparately(kind.value)) feature->Display(request, loot);
    });
    request->Run(WhileAlive([this](const Result<>&) { MakeCards(); }));
    // The request may have finished during Run. MakeCards has then reset _loading, and no time
    // limit is needed.
    if (!_loading) return;
    After(IconTimeout, [this, request] {
        // The timer isn't stopped when loading ends, so it may fire after MakeCards has run or
        // after another Prepare. Comparing the requests makes it act only for the load that it was
        // started for.
        if (_loading != request) return;
        request->Cancel();
        MakeCards();
    });
}

void ChestRewardsController::MakeCards() {
    // Marks the loading as finished before anything else, so that the waiting Play doesn't put
    // itself off again.
    _loading.reset();
    auto rows = _otherKinds->Pairs();
    std::erase_if(rows, [](const auto& row) { return row->Amount() <= 0; });
    _cards.clear();
    // Reward cards come first, then the rows. With 2 rewards and 3 rows, slots 0 and 1 take the
    // rewards, and slots 2 to 4 take rows 0 to 2.
    for (const auto& slot : MakeSlots(_rewards.size() + rows.size(), View()->_slot)) {
        const std::size_t i = _cards.size();
        const auto card = _cards.emplace_back(ShowCopy(*View()->_reward, &slot->GetObject()));
        if (i < _rewards.size()) SetUpCard(card, _rewards[i]);
        else card->SetRow(*rows[i - _rewards.size()]);
    }
    // Give the layout time to place the slots first.
    if (_onLoaded) After(View()->DelayBetweenRewards, std::exchange(_onLoaded, {}));
}

void ChestRewardsController::SetUpCard(const stage::Ref<ChestRewardView>& card, const ChestRewardData& reward) const {
    card->SetReward(reward);
    // The image may arrive after the card has been destroyed, so the card is checked first. If
    // there is no image, the card keeps the one it has.
    const SpriteCallback show = [card](const Result<stage::Sprite>& icon) {
        if (card && icon.HasData()) card->SetIcon(icon.SharedData());
    };
    pellavo::Item item;
    item.set_id(reward.Id);
    if (reward.Type == ItemType::Chest) return GetFeature<ChestFeature>()->LoadItemSprite(item, Style::Default, show);
    if (reward.Type == ItemType::CarAddon)
        return GetFeature<CarAddonFeature>()->LoadItemSprite(item, Style::Default, show);
    const auto inventory = GetService<InventoryBingoService>();
    inventory->GetCurrencySprite(IconFor(*inventory, reward.Type), show);
}

// Shows the first car, if there are several.
void ChestRewardsController::PrepareCar(const pellavo::Items& loot) {
    // Removes the car of an earlier Prepare. Play uses _car to decide whether to show a car at
    // all, so it must be null when this loot has none.
    if (_car) std::exchange(_car, nullptr)->Dispose();
    const auto view = View();
    view->_car->GetObject().Hide();
    for (const auto& car : EntriesOf<pellavo::Item>(loot, ItemType::CarAvatar)) {
        const auto* const known = GetFeature<GameContentFeature>()->GetGameContentModel().CarAvatars.Find(car.id());
        // Cars that the catalogue doesn't know are passed over, so the first known car is shown
        // even if an unknown one comes before it.
        if (!known || _car) continue;
        _car = Create<CarAvatarController>();
        _car->Init(known->GenerateCarAvatarCosmetics(), view->_carAvatarContainer);
        view->_carName->SetText(known->Name);
        GetFeature<CarAvatarItemFeature>()->LoadItemSprite(car, Style::Default, IntoImage(view->_carBadge));
    }
}

// The chest is kept by reference, also while Play waits for the loading, so it has to outlive the
// whole sequence. With nothing to show, the queue has no steps and goes straight to onComplete.
void ChestRewardsController::Play(IRevealChest& chest, Done onComplete) {
    if (_loading) {
        _onLoaded = [this, &chest, onComplete = std::move(onComplete)] { Play(chest, onComplete); };
        return;
    }
    _chest = &chest;
    OperationsQueue queue = CreateOperationQueue();
    const auto add = [&](auto step) {
        // Each step is told only to call done, and the queue always gets a success from it. Taking
        // the step as auto allows both WaitForTap, which takes its callback by value, and the
        // steps that take a reference.
        queue.ThenOptional([this, step](const ResultCallback& done) { (this->*step)([done] { done({}); }); });
    };
    using Self = ChestRewardsController;
    if (!_cards.empty()) {
        add(&Self::ShowCards);
        add(&Self::WaitForTap);
        add(&Self::FlyAway);
    }
    if (_car) {
        add(&Self::ShowCar);
        add(&Self::WaitForTap);
        add(&Self::TakeCarAway);
    }
    if (!_albumCards.empty()) {
        add(&Self::ShowAlbumCards);
        add(&Self::WaitForTap);
        add(&Self::FadeAlbumCards);
    }
    queue.Finally([onComplete = std::move(onComplete)](const Result<>&) { onComplete(); })
        .Run("Run chest rewards animations sequence");
}

void ChestRewardsController::After(float seconds, Done action) {
    GetTimerService()->StartTimer(seconds, WhileAlive(std::move(action)));
}

// Cards start one delay apart. With 3 cards and a delay of 0.2 seconds they start at 0, 0.2 and
// 0.4, and the step ends RewardAppearDuration after 0.6.
void ChestRewardsController::ShowCards(const Done& done) {
    float delay = 0;
    for (const auto& card : _cards) {
        After(delay, [this, card] {
            if (card) card->PlayRevealAnimation(View()->_mouth->Position());
        });
        delay += View()->DelayBetweenRewards;
    }
    After(delay + View()->RewardAppearDuration, [this, done] {
        // Nothing else will come out of the chest, so hide it and give its space to the cards.
        if (WaitsForTap && !_car && _albumCards.empty()) {
            _chest->SetVisibility(false);
            FillChestSpace();
        }
        done();
    });
}

// Without WaitsForTap, the rewards stay in view for RevealDuration and the sequence goes on by
// itself. Otherwise it stands still until the tap. The button is hidden again before done runs, so
// it doesn't cover the next step.
void ChestRewardsController::WaitForTap(Done done) {
    if (!WaitsForTap) return After(View()->RevealDuration, std::move(done));
    View()->_tapText->Show();
    View()->_tapBackgroundButton->GetObject().Show();
    _onTap = [this, done = std::move(done)] {
        View()->_tapText->Hide();
        View()->_tapBackgroundButton->GetObject().Hide();
        done();
    };
}

// Cards leave at random moments, and the last one to land ends the step. The counter is shared
// because the timers run after this method has returned. With no cards, done would never be
// called, so Play adds this step only if there are some.
void ChestRewardsController::FlyAway(const Done& done) {
    const auto left = std::make_shared<std::size_t>(_cards.size());
    const auto landed = [left, done] {
        if (--*left == 0) done();
    };
    for (const auto& card : _cards)
        After(stage::Get<stage::Random>().Range(0.f, View()->RandomFadeDelay), [card, landed] {
            // A card that has been destroyed counts as landed. Otherwise the counter wouldn't
            // reach 0 and the sequence would stop here.
            if (card) card->PlayFadeOutAnimation(landed);
            else landed();
        });
}

void ChestRewardsController::ShowCar(const Done& done) {
    // The car begins to grow only when the chest reports that it is open.
    _chest->Open(WhileAlive([this, done] {
        const auto& container = View()->_car;
        container->GetObject().Show();
        container->SetLocalScale({0, 0, 1});
        GetSoundService()->LoadAndPlaySound("sfx_congratulations_popups");
        Tweens()
            .Register(stage::Tween::Scale(container, 1, View()->CarAvatarAnimDuration).SetEase(stage::Ease::OutBack))
            .OnComplete(done);
    }));
}

// Takes half as long as the car took to appear. The container is hidden at the end, before the
// next step starts.
void ChestRewardsController::TakeCarAway(const Done& done) {
    const auto& container = View()->_car;
    Tweens()
        .Register(stage::Tween::Scale(container, 0, View()->CarAvatarAnimDuration / 2).SetEase(stage::Ease::InBack))
        .OnComplete([container, done] {
            container->GetObject().Hide();
            done();
        });
}

void ChestRewardsController::ShowAlbumCards(const Done& done) {
    const Done show = WhileAlive([this, done] {
        // From here on the reward cards are gone, because their slots are replaced.
        const auto slots = MakeSlots(_albumCards.size(), View()->_albumSlot);
        // Give the layout time to place the rows first.
        float delay = View()->DelayBetweenRewards;
        // With a delay of 0.2 seconds, 3 cards get delays of 0.2, 0.4 and 0.6. The loop leaves
        // 0.8, when the chest disappears, and the step ends CollectibleFlipDuration later.
        for (std::size_t i = 0; i < slots.size(); ++i, delay += View()->DelayBetweenRewards) {
            _albumCards[i]->SetParent(*slots[i]);
            _albumCards[i]->PlayChestFlipAnimation(View()->_mouth->Position(), delay);
        }
        After(delay, [this] { _chest->SetVisibility(false); });
        After(delay + View()->CollectibleFlipDuration, [this, done] {
            FillChestSpace();
            done();
        });
    });
    // If other rewards were shown first, open the chest again. If not, it has just been opened for the album cards.
    _cards.empty() && !_car ? show() : _chest->Open(show);
}

// Moves the lower offset of the rows from 0 to minus _chestSpace, so the area grows while its
// other edge stays in place. It keeps this size until MakeSlots sets the offset back to 0.
void ChestRewardsController::FillChestSpace() {
    const auto grow = [room = View()->_rowsArea](float further) { room->SetOffsetMin({0, -further}); };
    Tweens().Register(stage::Tween::Value(0.f, View()->_chestSpace, View()->RewardAppearDuration / 2, grow)
                          .SetEase(stage::Ease::OutSine)
                          .SetTarget(View()->_rowsArea));
}

// One sound serves all cards. With 3 cards and 0.1 seconds between them, they fade at 0, 0.1 and
// 0.2, and done follows DelayAfterCollectiblesFade after 0.3.
void ChestRewardsController::FadeAlbumCards(const Done& done) {
    GetSoundService()->LoadAndPlaySound("sfx_album_page");
    float delay = 0;
    for (const auto& card : _albumCards) {
        card->PlayChestFadeoutAnimation(delay);
        delay += View()->DelayBetweenCollectiblesFade;
    }
    After(delay + View()->DelayAfterCollectiblesFade, done);
}

}  // namespace Engine
