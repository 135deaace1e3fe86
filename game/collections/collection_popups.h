// A tier of a collection, with what the player has of it; and what he gets when he has it all.
#pragma once

#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

class CollectibleCellView;
class CollectionCompletePopupView;
class CollectionPopupView;
struct GameContentCollection;

class CollectionPopupController final : public BasePopupController<CollectionPopupView, const GameContentCollection> {
public:
    void InitCollection(int tier) { _tier = tier; }

private:
    void OnViewLoaded() override;
    void ShowCounts();
    void Trade(const std::function<void(ResultCallback done)>& send);

    int _tier = 1;
    std::vector<stage::Ref<CollectibleCellView>> _cells;
    bool _isTrading = false;
};

class CollectionCompletePopupController final
    : public BasePopupController<CollectionCompletePopupView, const pellavo::Items> {
public:
    void InitAchievement(std::string achievementId) { _achievementId = std::move(achievementId); }

private:
    void OnViewLoaded() override;

    std::string _achievementId;
};

}  // namespace Engine
