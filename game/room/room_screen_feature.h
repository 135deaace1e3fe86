// What the screens of a room share: views made in advance, the room's own templates, its info popup, and the theme.
#pragma once

#include <set>
#include <string>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/engine.h"
#include "stage/core/ref.h"

namespace Engine {

class BoardBaseView;
class CardBaseView;
class PowerUpBaseView;
class PurchaseCardsView;
class RoomData;
class RoomView;
class SquareCompoundPatternView;

class RoomScreenFeature final : public BaseFeature {
public:
    stage::Event<> OnRoomThemeChanged;

    void InitRoomAssetsPool();
    void PrepareRoomAssets(ResultCallback onComplete = {});
    stage::Ref<RoomView> GetRoomView();
    stage::Ref<PowerUpBaseView> GetPowerUpBaseView();
    stage::Ref<PurchaseCardsView> GetPurchaseCardsView();
    stage::Ref<BoardBaseView> GetBoardBaseView();
    // The room's own views, if it has any: a bingo card, and an image that covers several squares of a card.
    // RoomController loads them, and each new card is made from copies.
    stage::Ref<Engine::CardBaseView> CardBaseView;
    stage::Ref<Engine::SquareCompoundPatternView> SquareCompoundPatternView;
    bool IsCardStandard() const;
    bool IsInScrollGameMode() const;

    bool CheckIfRoomHasInfoPopup() const;
    void ShowRoomInfoPopup();
    void TryShowRoomInfoPopup(ResultCallback onComplete);

    std::string ChosenRoomTheme() const;
    void SetRoomTheme(const std::string& theme);

private:
    void Initialize() override;
    const RoomData& Room() const;

    std::set<int> _shownInfoPopupsInRooms;
    bool _hasPools = false;
};

}  // namespace Engine
