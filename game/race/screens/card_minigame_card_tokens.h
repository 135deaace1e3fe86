// What a race shows on a bingo card: a lantern in the middle, which burns down with each ball, and the number of
// lanterns that a bingo has won.
#pragma once

#include <functional>
#include <memory>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"

namespace Engine {

class CardMinigameBingoRewardView;
class CardMinigameGameConfigModel;
class CardMinigameGameTokenView;

class CardMinigameGameTokenController final : public BaseViewController<CardMinigameGameTokenView> {
public:
    using Callback = std::function<void(ViewBase& token)>;

    void Init(std::shared_ptr<const CardMinigameGameConfigModel> config, int tier, Callback onComplete);

private:
    void OnViewLoaded() override;
    void InitializeAutoInTransition() override {}

    std::shared_ptr<const CardMinigameGameConfigModel> _cardMinigameConfig;
    int _tier = 1;
    Callback _onComplete;
};

class CardMinigameBingoRewardController final : public BaseViewController<CardMinigameBingoRewardView> {
public:
    using Callback = std::function<void(ViewBase& reward)>;

    void Init(const std::string& assetName, int tokens, Callback onComplete);

private:
    void OnViewLoaded() override;
    void InitializeAutoInTransition() override {}

    int _value = 0;
    Callback _onComplete;
};

}  // namespace Engine
