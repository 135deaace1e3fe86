// What belongs to the island: its own look, which comes with the event, and what the game always knows of it.
//
// The event's look is a TreasureIslandAssetConfig that the server names, such as assets/island/SandIsland.json. A level
// has its chests in SandIslandLobby.json, by the level's number. A sale that only counts while the island is there is a
// line in TreasureIslandGlobalConfig.json.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/popups/popup_view.h"
#include "game/session/state_ids.h"
#include "stage/screen/texture.h"

namespace Engine {

class TreasureIslandAssetConfig final : public stage::Asset {
public:
    // Sales of the shop belong to one event: see TreasureIslandGlobalConfig.
    std::string FeatureId;
    std::shared_ptr<const stage::Sprite> KeySprite, KeyFragmentSprite, BonusChestBoostToken;
    // As it lies on a square that nobody has covered yet.
    std::shared_ptr<const stage::Sprite> CardKeyFragmentAlphaSprite;

    std::string GameplayLobbyPrefabName, LobbyTransitionPrefabName, TutorialPopupPrefabName;
    std::string OutOfKeysSalePopupPrefabName, EndFeaturePopupPrefabName, MegaRewardPopupPrefabName;
    // Which entry of the event's context says how the last chest looks.
    std::string FinalChestPrizeContextKeyId;

    STAGE_DESCRIBE(TreasureIslandAssetConfig, (), FeatureId, KeySprite, KeyFragmentSprite, BonusChestBoostToken,
        CardKeyFragmentAlphaSprite, GameplayLobbyPrefabName, LobbyTransitionPrefabName, TutorialPopupPrefabName,
        OutOfKeysSalePopupPrefabName, EndFeaturePopupPrefabName, MegaRewardPopupPrefabName, FinalChestPrizeContextKeyId)
};

// The template that the server names. It is never shown: it only says which configuration holds the event's look.
class TreasureIslandAssetHookView final : public BasePopupView<> {
public:
    const std::shared_ptr<const TreasureIslandAssetConfig>& Config() const { return _config; }

private:
    std::shared_ptr<const TreasureIslandAssetConfig> _config;

    STAGE_DESCRIBE(TreasureIslandAssetHookView, (BasePopupView<>), _config)
};

class TreasureIslandGlobalConfig final : public stage::Asset {
public:
    struct TiSaleAssets {
        std::string FeatureId;
        std::vector<std::string> SalesList;
        STAGE_DESCRIBE(TiSaleAssets, (), FeatureId, SalesList)
    };

    // Which sales count on which island only.
    std::vector<TiSaleAssets> _tiSaleDataList;
    // Where the player hears that an island is over.
    std::vector<StateId> _statesToCheckIfFeatureEnded{StateId::Lobby, StateId::Room, StateId::Saga};
    // Whether, how often and where the game asks for the next island. In seconds.
    bool _useTimedCalls = false;
    float _timeIntervalsToCall = 60;
    std::vector<StateId> _statesToCallIn;

    STAGE_DESCRIBE(TreasureIslandGlobalConfig, (), _tiSaleDataList, _statesToCheckIfFeatureEnded, _useTimedCalls,
        _timeIntervalsToCall, _statesToCallIn)
};

}  // namespace Engine
