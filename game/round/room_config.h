// A designer's settings for one room. Room 7 reads the file "RoomId_7"; without it, the room can't be joined.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "framework/core/array2d.h"
#include "framework/engine.h"
#include "stage/assets/asset.h"
#include "stage/core/describe.h"

namespace stage {
class AudioClip;
class Sprite;
}  // namespace stage

namespace Engine {

enum class RoomPowerUpType { Standard, NoPowerUp, AlwaysNitro };
BOOST_DESCRIBE_ENUM(RoomPowerUpType, Standard, NoPowerUp, AlwaysNitro)

enum class CardControllerType {
    Standard,
    VerticalUp,
    VerticalDown,
    Path,
    Random,
    SequenceRandom,
    Compound,
    ImageReveal
};
BOOST_DESCRIBE_ENUM(
    CardControllerType, Standard, VerticalUp, VerticalDown, Path, Random, SequenceRandom, Compound, ImageReveal)

enum class PatternGroupType { Classic, Compound, Random, Path };
BOOST_DESCRIBE_ENUM(PatternGroupType, Classic, Compound, Random, Path)

// How a room hints at its winning patterns.
class PatternConfig : public stage::Asset {
public:
    PatternGroupType Type = PatternGroupType::Classic;
    float UpdateRate = 3;  // seconds for each pattern
    STAGE_DESCRIBE(PatternConfig, (), Type, UpdateRate)
};

class PatternClassicConfig final : public PatternConfig {
public:
    std::vector<Array2DBool> Patterns;

    // Returns each pattern as its cells, row by row; true marks a square of the pattern.
    std::vector<std::vector<bool>> GetPatterns() const;

    STAGE_DESCRIBE(PatternClassicConfig, (PatternConfig), Patterns)
};

class PatternRandomConfig final : public PatternConfig {
public:
    std::vector<std::shared_ptr<const stage::Sprite>> Sprites;
    STAGE_DESCRIBE(PatternRandomConfig, (PatternConfig), Sprites)
};

// Timing of a round's animations, in seconds unless a name says otherwise.
class RoomAnimationConfig final : public stage::Asset {
public:
    int InitialAnimationDuration = 10000;  // milliseconds; the server reads it too
    float MinInitialDelay = 4;
    float MinInitialSpeed = 0.6f;
    float RoundStartDurationMultiplier = 0.2f;
    bool ShowRoundStartAnimation = false;
    float CollectiblesDelayMultiplier = 0.3f;
    float CollectibleDelayPerCardMultiplier = 0.1f;
    float BonusesDelayMultiplier = 0.4f;
    float BombsDelayMultiplier = 0.5f;
    float TokenDelayMultiplier = 0.4f;
    float BonusesDelayPerCardMultiplier = 0.008f;
    float BonusesDelayPerSquareMultiplier = 0.015f;
    float ChestDelayMultiplier = 0.5f;
    float ChestIdleDelayMultiplier = 5;  // seconds, despite its name

    float DoubleDaubPowerUpPerWaveDelay = 0.2f;
    float DoubleDaubPowerUpPerSquareDelay = 0.05f;
    float DoubleDaubPUDurationFactor = 1;
    float FreeDaubPUPerCardDelay = 0.1f;
    float FreeDaubPUDurationFactor = 1;
    float ShufflePUDurationFactor = 0.5f;
    float DelayBetweenPressingAndPlayingPU = 1;

    float PickersStartDelayMul = 1.5f;
    float PickersPerEffectStartDelayMul = 1;
    float PickersPerEffectRemoveDelayMul = 1;
    float PickersRemoveDurationEffectMul = 1;

    float DelayBetweenBombExplosions = 0.2f;
    float DelayBetweenBurstPoint = 0.4f;
    float MinTokenAnimationDelay = 1;
    float MaxTokenAnimationDelay = 10;
    float AutoDaubSquareDelay = 0.1f;

    STAGE_DESCRIBE(RoomAnimationConfig, (), InitialAnimationDuration, MinInitialDelay, MinInitialSpeed,
        RoundStartDurationMultiplier, ShowRoundStartAnimation, CollectiblesDelayMultiplier,
        CollectibleDelayPerCardMultiplier, BonusesDelayMultiplier, BombsDelayMultiplier, TokenDelayMultiplier,
        BonusesDelayPerCardMultiplier, BonusesDelayPerSquareMultiplier, ChestDelayMultiplier, ChestIdleDelayMultiplier,
        DoubleDaubPowerUpPerWaveDelay, DoubleDaubPowerUpPerSquareDelay, DoubleDaubPUDurationFactor,
        FreeDaubPUPerCardDelay, FreeDaubPUDurationFactor, ShufflePUDurationFactor, DelayBetweenPressingAndPlayingPU,
        PickersStartDelayMul, PickersPerEffectStartDelayMul, PickersPerEffectRemoveDelayMul,
        PickersRemoveDurationEffectMul, DelayBetweenBombExplosions, DelayBetweenBurstPoint, MinTokenAnimationDelay,
        MaxTokenAnimationDelay, AutoDaubSquareDelay)
};

class RoomIdConfigNew final : public stage::Asset {
public:
    Engine::RoomPowerUpType RoomPowerUpType = Engine::RoomPowerUpType::Standard;
    Engine::CardControllerType CardControllerType = Engine::CardControllerType::Standard;

    // Templates of the room's screens and their parts.
    std::string CardAssetViewName;  // views of "CardStandard" are created in advance
    std::string CompoundAssetName;
    std::string BallAssetViewName;
    std::string BallsLineAssetViewName;
    std::string BallsLineAssetViewOneRowName;
    std::string BoardAssetViewOneRowName = "BoardPanel_oneRow";
    std::string PowerUpAssetViewOneRowName = "PlayPowerUp_oneRow";
    std::string NoPowerUpAssetViewOneRowName = "PlayNoPowerUp_oneRow";
    std::string NoPowerUpAssetView = "PlayNoPowerUp";
    std::string RoomInfoPopupAssetName;

    bool AutoBingo = false;  // whether the room claims each bingo for the player
    bool ShowCenter = true;
    bool ShowFakeDaub = false;
    bool ShowFreeDaub = false;
    bool ShowBingoAlert = false;  // whether players without the booster for alerts see this alert, too
    bool PlaySquareBingoAlert = true;
    bool PlayButtonBingoAlert = true;
    bool CanShowRewardsInLeaderBoard = true;

    // Templates of the round's animations.
    std::string BombAppearAssetName = "BombAppearAnimation";
    std::string FreeDaubAssetName = "FreeDaubAnimation";
    std::string DoubleFreeDaubAssetName = "DoubleFreeDaubAnimation";
    std::string LuckyNumberDaubAssetName = "LuckyNumberAppear";
    std::string BombExplosionAssetName = "BombExplosionAnimation";
    std::string RoundStartAssetName = "RoundStartAnim";
    std::string RoundOverAssetName = "RoundOverAnim";
    std::string CoinAppearAssetName = "CoinAppearAnim";
    std::string CreditAppearAssetName = "CreditAppearAnim";
    std::string HouseAppearOverAssetName = "HouseAppearAnim";
    std::string CoinDisappearAssetName = "CoinTakeAnim";
    std::string CreditDisappearAssetName = "CreditTakeAnim";
    std::string HouseDisappearOverAssetName = "HouseTakeAnim";
    std::string SquareTokenAssetName = "TokenAppearAnimation";
    std::string JokerAppearView = "JokerAppearAnim";
    std::string InstantBingoAppear = "InstantBingoAnimation";

    // Milliseconds before the first ball, added to InitialAnimationDuration. The server reads this delay too.
    std::int64_t InitialDelayInMs = 0;
    std::shared_ptr<const RoomAnimationConfig> AnimationConfig;
    std::shared_ptr<const Engine::PatternConfig> PatternConfig;
    std::shared_ptr<const stage::AudioClip> BackgroundClip;

    // Returns the defaults if the room has no AnimationConfig.
    const RoomAnimationConfig& Animations() const;

    STAGE_DESCRIBE(RoomIdConfigNew, (), RoomPowerUpType, CardControllerType, CardAssetViewName, CompoundAssetName,
        BallAssetViewName, BallsLineAssetViewName, BallsLineAssetViewOneRowName, BoardAssetViewOneRowName,
        PowerUpAssetViewOneRowName, NoPowerUpAssetViewOneRowName, NoPowerUpAssetView, RoomInfoPopupAssetName, AutoBingo,
        ShowCenter, ShowFakeDaub, ShowFreeDaub, ShowBingoAlert, PlaySquareBingoAlert, PlayButtonBingoAlert,
        CanShowRewardsInLeaderBoard, BombAppearAssetName, FreeDaubAssetName, DoubleFreeDaubAssetName,
        LuckyNumberDaubAssetName, BombExplosionAssetName, RoundStartAssetName, RoundOverAssetName, CoinAppearAssetName,
        CreditAppearAssetName, HouseAppearOverAssetName, CoinDisappearAssetName, CreditDisappearAssetName,
        HouseDisappearOverAssetName, SquareTokenAssetName, JokerAppearView, InstantBingoAppear, InitialDelayInMs,
        AnimationConfig, PatternConfig, BackgroundClip)
};

// How the lobby shows a room. Room 7 reads the file "LobbyRoomId_7"; without it, players don't see the room.
class LobbyRoomIdConfig final : public stage::Asset {
public:
    std::shared_ptr<const stage::Sprite> HeaderSpriteRow;  // the room's name as an image
    // Names of two large images: the place, and its host, a character who is a bingo ball.
    std::string Postcard;
    std::string Host;
    std::string Scenery;      // behind the room; a phone held upright shows the image whose name ends in "-upright"
    int OpeningBarrier = 48;  // how many hours before its opening the lobby announces the room
    STAGE_DESCRIBE(LobbyRoomIdConfig, (), HeaderSpriteRow, Postcard, Host, Scenery, OpeningBarrier)
};

}  // namespace Engine
