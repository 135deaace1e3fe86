#include "game/chests/chest_rewards.h"

#include "framework/core/operations_queue.h"
#include "framework/texts/currency_utils.h"
#include "framework/ui/into_image.h"
#include "framework/ui/lists/copies.h"
#include "framework/ui/sound_service.h"
#include "game/catalogue/car.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/game_content_model.h"
#include "game/chests/chest_feature.h"
#include "game/chests/chest_rewards_view.h"
#include "game/garage/car_avatar.h"
#include "game/garage/car_items.h"
#include "game/inventory/flights/currency_effects.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/round_end/ride/round_rewards.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/core/stage.h"
#include "stage/motion/tween.h"
#include "stage/screen/surface.h"
#include "stage/system/format.h"
#include "stage/system/random.h"

namespace Engine {

STAGE_REGISTER(ChestRewardView);
REGISTER_SCREEN(ChestRewardsView, ChestRewardsController);

namespace {

std::string IconFor(const InventoryBingoService& inventory, ItemType type) {
    const auto feature = inventory.GetItemFeature(type);
    const auto config = feature ? feature->GetItemConfig() : nullptr;
    // Experience is no item.
    return config ? config->GetStyle({})->IconStyle.IconAssetName : IconOf(type);
}

}  // namespace

std::vector<ChestRewardData> RewardCardsOf(const pellavo::Items& loot) {
    std::vector<ChestRewardData> cards;
    const auto add = [&](ItemType type, std::int64_t amount, const std::string& id = {}) {
        if (amount > 0) cards.push_back({type, amount, id});
    };
    for (const ItemType type :
        {ItemType::BingoCredits, ItemType::Coins, ItemType::PowerUp, ItemType::Xp, ItemType::Ace, ItemType::Voucher})
        add(type, TotalOf(loot, type));
    for (const ItemType type : {ItemType::Chest, ItemType::CarAddon})
        for (const auto& item : EntriesOf<pellavo::Item>(loot, type)) add(type, item.amount(), item.id());
    for (const ItemType type : {ItemType::Gems, ItemType::GoldenSpinToken}) add(type, TotalOf(loot, type));
    // They come by themselves, later. Here their sum stands beside everything else.
    const auto forAlbum = EntriesOf<pellavo::Package>(loot, ItemType::UnlockedGlobalCollectible);
    if (!cards.empty()) add(ItemType::UnlockedGlobalCollectible, std::ssize(forAlbum));
    return cards;
}

void ChestRewardView::SetReward(ChestRewardData reward) {
    _reward = std::move(reward);
    _valueText->SetText("");
    _card->GetObject().Hide();
}

void ChestRewardView::SetValue(std::int64_t value) {
    switch (_reward.Type) {
        case ItemType::Coins:
        case ItemType::BingoCredits:
        case ItemType::Xp: return _valueText->SetText(CurrencyUtils::InFull(value));
        case ItemType::Voucher: return _valueText->SetText(stage::Format("${0:N2}", static_cast<double>(value) / 100));
        case ItemType::CarAddon: return _valueText->SetText("For your car");
        default: return _valueText->SetText("×" + std::to_string(value));
    }
}

void ChestRewardView::PlayRevealAnimation(stage::Vector3 from) {
    _card->GetObject().Show();
    const stage::Vector3 slot = _card->Position();
    _card->SetPosition(from);
    _card->SetLocalScale({0, 0, 1});
    // Each axis in its own time, so that the way is an arc.
    Tweens().Register(stage::Tween::MoveX(_card, slot.x, _appearDuration).SetEase(stage::Ease::OutSine));
    Tweens().Register(stage::Tween::MoveY(_card, slot.y, _appearDuration).SetEase(stage::Ease::OutBack));
    Tweens().Register(stage::Tween::Scale(_card, 1, _appearDuration).SetEase(stage::Ease::OutBack));
    // Nobody wins nothing, not even for a moment.
    Tweens().Register(stage::Tween::Value(1, _reward.Amount, _countDuration, [this](std::int64_t value) {
        SetValue(value);
    }).SetTarget(this));
    GetSoundService()->LoadAndPlaySound("sfx_Generic_card_flip");
}

void ChestRewardView::PlayFadeOutAnimation(std::function<void()> onComplete) {
    const auto effect = GetFeature<CurrencyAnimationEffectFeature>()->MakeEffect(_reward.Type);
    Tweens().Register(stage::Tween::Scale(_card, 0, _fadeOutDuration).SetEase(stage::Ease::InBack));
    if (!effect) return onComplete();
    effect->StartEffect({.ParticleAmount = std::min<std::int64_t>(_reward.Amount, _maxCurrencyParticlesCount),
        .CurrencyAmount = _reward.Amount,
        .Origin = _icon->GetRect(),
        .EffectDuration = _currencyEffectDuration,
        .SpawnDuration = _currencySpawnDuration,
        .CustomSprite = _icon->GetSprite(),
        .OnComplete = std::move(onComplete)});
}

void ChestRewardsController::OnViewLoaded() {
    const auto view = View();
    view->_reward->GetObject().Hide();
    view->_slot->GetObject().Hide();
    view->_albumSlot->GetObject().Hide();
    view->_tapText->Hide();
    view->_tapBackgroundButton->GetObject().Hide();
    Keep(view->_tapBackgroundButton->OnClick.Subscribe([this] {
        if (const Done onTap = std::exchange(_onTap, {})) onTap();
    }));
}

std::vector<stage::Ref<stage::RectTransform>> ChestRewardsController::MakeSlots(
    std::size_t count, const stage::Ref<stage::RectTransform>& slot) {
    const auto view = View();
    view->_room->SetAnchors({0, 0}, {1, 1});
    for (const auto& row : view->_rows)
        for (std::size_t i = row->GetObject().ChildCount(); i-- > 0;) row->GetObject().Child(i)->Destroy();
    std::vector<stage::Ref<stage::RectTransform>> slots;
    const bool isUpright = stage::Get<stage::Surface>().IsUpright();
    const auto mostInARow = static_cast<std::size_t>(isUpright ? view->_mostInARowUpright : view->_mostInARow);
    const bool isOneRow = count <= mostInARow || view->_rows.size() < 2;
    const std::size_t rows = isOneRow ? 1 : view->_rows.size() - 1, inARow = (count + rows - 1) / rows;
    for (const auto& row : view->_rows) {
        const bool isUsed = (&row == &view->_rows.front()) == isOneRow;
        row->GetObject().SetActive(isUsed);
        for (std::size_t i = 0; i < inARow && isUsed && slots.size() < count; ++i)
            slots.push_back(ShowCopy(*slot, &row->GetObject()));
    }
    return slots;
}

void ChestRewardsController::Prepare(
    const pellavo::Items& loot, std::vector<std::shared_ptr<IChestRewardCard>> albumCards) {
    const auto view = View();
    _cards.clear();
    _albumCards = std::move(albumCards);
    _rewards = RewardCardsOf(loot);
    const auto slots = MakeSlots(_rewards.size(), view->_slot);
    const auto inventory = GetService<InventoryBingoService>();
    for (std::size_t i = 0; i < slots.size(); ++i) {
        const auto card = ShowCopy(*view->_reward, &slots[i]->GetObject());
        card->SetReward(_rewards[i]);
        _cards.push_back(card);
        const SpriteCallback show = [card](const Result<stage::Sprite>& icon) {
            if (card && icon.HasData()) card->SetIcon(icon.SharedData());
        };
        pellavo::Item item;
        item.set_id(_rewards[i].Id);
        if (_rewards[i].Type == ItemType::Chest) GetFeature<ChestFeature>()->LoadItemSprite(item, Style::Default, show);
        else if (_rewards[i].Type == ItemType::CarAddon)
            GetFeature<CarAddonFeature>()->LoadItemSprite(item, Style::Default, show);
        else inventory->GetCurrencySprite(IconFor(*inventory, _rewards[i].Type), show);
    }
    PrepareCar(loot);
}

// The first, should there be several.
void ChestRewardsController::PrepareCar(const pellavo::Items& loot) {
    if (_car) std::exchange(_car, nullptr)->Dispose();
    const auto view = View();
    view->_car->GetObject().Hide();
    for (const auto& car : EntriesOf<pellavo::Item>(loot, ItemType::CarAvatar)) {
        const auto* const known = GetFeature<GameContentFeature>()->GetGameContentModel().CarAvatars.Find(car.id());
        if (!known || _car) continue;
        _car = Create<CarAvatarController>();
        _car->Init(known->GenerateCarAvatarCosmetics(), view->_carAvatarContainer);
        view->_carName->SetText(known->Name);
        GetFeature<CarAvatarItemFeature>()->LoadItemSprite(car, Style::Default, IntoImage(view->_carBadge));
    }
}

void ChestRewardsController::Play(IRevealChest& chest, Done onComplete) {
    _chest = &chest;
    OperationsQueue queue = CreateOperationQueue();
    const auto add = [&](auto step) {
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

void ChestRewardsController::ShowCards(const Done& done) {
    float delay = 0;
    for (const auto& card : _cards) {
        After(delay, [this, card] {
            if (card) card->PlayRevealAnimation(View()->_mouth->Position());
        });
        delay += View()->DelayBetweenRewards;
    }
    After(delay + View()->RewardAppearDuration, done);
}

void ChestRewardsController::WaitForTap(Done done) {
    View()->_tapText->Show();
    View()->_tapBackgroundButton->GetObject().Show();
    _onTap = [this, done = std::move(done)] {
        View()->_tapText->Hide();
        View()->_tapBackgroundButton->GetObject().Hide();
        done();
    };
}

void ChestRewardsController::FlyAway(const Done& done) {
    if (!_car && _albumCards.empty()) _chest->SetVisibility(false);
    const auto left = std::make_shared<std::size_t>(_cards.size());
    const auto landed = [left, done] {
        if (--*left == 0) done();
    };
    for (const auto& card : _cards)
        After(stage::Get<stage::Random>().Range(0.f, View()->RandomFadeDelay), [card, landed] {
            if (card) card->PlayFadeOutAnimation(landed);
            else landed();
        });
}

void ChestRewardsController::ShowCar(const Done& done) {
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
        const auto slots = MakeSlots(_albumCards.size(), View()->_albumSlot);
        // The rows find their places first.
        float delay = View()->DelayBetweenRewards;
        for (std::size_t i = 0; i < slots.size(); ++i, delay += View()->DelayBetweenRewards) {
            _albumCards[i]->SetParent(*slots[i]);
            _albumCards[i]->PlayChestFlipAnimation(View()->_mouth->Position(), delay);
        }
        After(delay, [this] { _chest->SetVisibility(false); });
        After(delay + View()->CollectibleFlipDuration, [this, done] {
            GrowAlbumCards();
            done();
        });
    });
    // They come out of the first opening, unless something else did.
    _cards.empty() && !_car ? show() : _chest->Open(show);
}

void ChestRewardsController::GrowAlbumCards() {
    const auto grow = [room = View()->_room](float share) { room->SetAnchors({0, -share}, {1, 1}); };
    Tweens().Register(stage::Tween::Value(0.f, View()->_roomOfTheChest, View()->RewardAppearDuration / 2, grow)
                          .SetEase(stage::Ease::OutSine)
                          .SetTarget(View()->_room));
}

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
