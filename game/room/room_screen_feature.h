// What the screens of the joined room share: views made in advance, the room's own templates, its popup, its theme.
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
    // The room's own templates for bingo cards, and for the images of shapes on them. The room's screen sets them, and
    // each new card is a copy.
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
