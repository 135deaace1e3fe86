// A reward on the street. It flies to its counter when the car reaches it.
#pragma once

#include <functional>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/round_end/ride/round_rewards.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"

namespace Engine {

class EndGameRewardView final : public BaseView<> {
public:
    // Calls back once, when `car` reaches the reward.
    void Initialize(const RoundReward& reward, stage::Ref<stage::Transform> car, std::function<void()> onCollect);
    void SetIcon(const std::shared_ptr<const stage::Sprite>& icon) { _icon->SetSprite(icon); }
    const stage::Ref<stage::Image>& Icon() const { return _icon; }

private:
    void OnUpdate() override;

    stage::Ref<stage::Text> _valueTxt;
    stage::Ref<stage::Image> _icon;
    stage::Ref<stage::Object> _house;

    stage::Ref<stage::Transform> _car;
    std::function<void()> _onCollect;

    STAGE_DESCRIBE(EndGameRewardView, (BaseView<>), _valueTxt, _icon, _house)
};

class EndGameRewardController final : public BaseViewController<EndGameRewardView> {
public:
    // Call this before Initialize.
    void Init(const RoundReward& reward, stage::Ref<stage::Transform> car, std::function<void()> onCollect);

private:
    void OnViewLoaded() override;
    void LoadIcon(const ResultCallbackOf<stage::Sprite>& onLoaded) const;
    void OnCollect();

    RoundReward _reward;
    stage::Ref<stage::Transform> _car;
    std::function<void()> _onCollect;
};

}  // namespace Engine
