// The configuration of the treasure island: the look of each event, and settings for all of them.
//
// The server names a template such as assets/island/SandIsland.json, which refers to a TreasureIslandAssetConfig with
// the event's look, SandIslandLook.json. SandIslandLobby.json has the places for the chests of each level. Sales that
// are only valid during an event are listed in TreasureIslandGlobalConfig.json.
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
    // The name of the event in TreasureIslandGlobalConfig, which lists its sales.
    std::string FeatureId;
    std::shared_ptr<const stage::Sprite> KeySprite, KeyFragmentSprite, BonusChestBoostToken;
    // The image of a part of a key on a square that isn't daubed yet.
    std::shared_ptr<const stage::Sprite> CardKeyFragmentAlphaSprite;

    std::string GameplayLobbyPrefabName, LobbyTransitionPrefabName, TutorialPopupPrefabName;
    std::string OutOfKeysSalePopupPrefabName, EndFeaturePopupPrefabName, MegaRewardPopupPrefabName;
    // The server sends a `context` with the event. It has the name of the last chest under this key.
    std::string FinalChestPrizeContextKeyId;

    STAGE_DESCRIBE(TreasureIslandAssetConfig, (), FeatureId, KeySprite, KeyFragmentSprite, BonusChestBoostToken,
        CardKeyFragmentAlphaSprite, GameplayLobbyPrefabName, LobbyTransitionPrefabName, TutorialPopupPrefabName,
        OutOfKeysSalePopupPrefabName, EndFeaturePopupPrefabName, MegaRewardPopupPrefabName, FinalChestPrizeContextKeyId)
};

// The template that the server names. It is never shown, and only refers to the configuration with the event's look.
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

    // The sales of the shop that are only valid during a certain event.
    std::vector<TiSaleAssets> _tiSaleDataList;
    // The states in which the player can be told that an island is over.
    std::vector<StateId> _statesToCheckIfFeatureEnded{StateId::Lobby, StateId::Room, StateId::Saga};
    // Whether the game regularly checks for the next island, how often in seconds, and in which states.
    bool _useTimedCalls = false;
    float _timeIntervalsToCall = 60;
    std::vector<StateId> _statesToCallIn;

    STAGE_DESCRIBE(TreasureIslandGlobalConfig, (), _tiSaleDataList, _statesToCheckIfFeatureEnded, _useTimedCalls,
        _timeIntervalsToCall, _statesToCallIn)
};

}  // namespace Engine
