#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "game/chests/chest_rewards.h"
#include "stage/motion/ease.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"
#include "stage/widgets/button.h"

namespace Engine {

class ItemPair;

// A card in its slot. The layout moves the slot, animations move the card inside it.
class ChestRewardView final : public BaseView<> {
public:
    void SetReward(ChestRewardData reward);
    // Takes the icon and the amount from this row. The row also animates the flight to the counter.
    void SetRow(ItemPair& row);
    void SetIcon(const std::shared_ptr<const stage::Sprite>& icon) { _icon->SetSprite(icon); }
    // Flies the card from the chest into its slot, and counts up the amount on it.
    void PlayRevealAnimation(stage::Vector3 from);
    // Shrinks the card, while its reward flies to the counter.
    void PlayFadeOutAnimation(std::function<void()> onComplete);

private:
    void SetValue(std::int64_t value);

    stage::Ref<stage::RectTransform> _card;
    stage::Ref<stage::Image> _icon;
    stage::Ref<stage::Text> _valueText;
    // `_currencyPrefix` is written before the amount of most rewards, `_collectiblePrefix` before the number of album
    // cards.
    std::string _currencyPrefix = "+", _collectiblePrefix = "x";
    // Seconds.
    float _appearDuration = 0.8f;
    float _countDuration = 0.7f;
    float _fadeOutDuration = 0.2f;
    float _currencySpawnDuration = 0.3f, _currencyEffectDuration = 0.5f;
    // The largest number of icons that fly from one card.
    int _maxCurrencyParticlesCount = 3;

    ChestRewardData _reward;
    stage::Ref<ItemPair> _row;

    STAGE_DESCRIBE(ChestRewardView, (BaseView<>), _card, _icon, _valueText, _currencyPrefix, _collectiblePrefix,
        _appearDuration, _countDuration, _fadeOutDuration, _currencySpawnDuration, _currencyEffectDuration,
        _maxCurrencyParticlesCount)
};

class ChestRewardsView final : public BaseView<> {
public:
    // The rows of cards. If all cards fit into the first row, only that row is used. If not, the cards are distributed
    // among the other rows.
    std::vector<stage::Ref<stage::RectTransform>> _rows;
    // The parent of the rows.
    stage::Ref<stage::RectTransform> _rowsArea;
    // The templates of a card, of its slot, and of the slot for an album card. They are copied for each reward.
    stage::Ref<ChestRewardView> _reward;
    stage::Ref<stage::RectTransform> _slot, _albumSlot;
    // The opening of the chest, from which the rewards fly to their places.
    stage::Ref<stage::RectTransform> _mouth;
    // A car, with its name and a badge for its rarity.
    stage::Ref<stage::RectTransform> _car, _carAvatarContainer;
    stage::Ref<stage::Image> _carBadge;
    stage::Ref<stage::Text> _carName;
    stage::Ref<stage::Button> _tapBackgroundButton;
    stage::Ref<stage::Object> _tapText;

    int _mostInARow = 5, _mostInARowUpright = 3;
    // How much further down the rows reach when the chest is hidden.
    float _chestSpace = 466;
    // Seconds.
    float DelayBetweenRewards = 0.2f;
    float RewardAppearDuration = 0.8f;
    // How long rewards stay visible if they don't wait for a tap.
    float RevealDuration = 1;
    float RandomFadeDelay = 0.3f;
    float CarAvatarAnimDuration = 0.5f;
    float CollectibleFlipDuration = 1;
    float DelayBetweenCollectiblesFade = 0.1f;
    float DelayAfterCollectiblesFade = 0.5f;

    STAGE_DESCRIBE(ChestRewardsView, (BaseView<>), _rows, _rowsArea, _reward, _slot, _albumSlot, _mouth, _car,
        _carAvatarContainer, _carBadge, _carName, _tapBackgroundButton, _tapText, _mostInARow, _mostInARowUpright,
        _chestSpace, DelayBetweenRewards, RewardAppearDuration, RevealDuration, RandomFadeDelay, CarAvatarAnimDuration,
        CollectibleFlipDuration, DelayBetweenCollectiblesFade, DelayAfterCollectiblesFade)
};

}  // namespace Engine
