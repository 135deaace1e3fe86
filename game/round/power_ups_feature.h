// The round's power-ups. Daubs charge them, the player uses one at a time, and each use is followed by a cooldown.
#pragma once

#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/socket_service.h"
#include "stage/core/enum.h"

namespace pellavo {
class PowerupAddInGame;
class PurchaseCardsResponse;
}  // namespace pellavo

namespace Engine {

class RoomData;

enum class PowerUpType {
    None,
    Daub,
    DoublePayout,
    Coins,
    Houses,
    DoubleDaub,
    DoubleXp,
    BingoCredits,
    Shuffler,
    Joker,
    Nitro,
    InstanceBingo
};
BOOST_DESCRIBE_ENUM(PowerUpType, None, Daub, DoublePayout, Coins, Houses, DoubleDaub, DoubleXp, BingoCredits, Shuffler,
    Joker, Nitro, InstanceBingo)

// Messages and the inventory identify a power-up by its number.
namespace PowerUpTypeUtils {
std::string ToId(PowerUpType type);
// None if the id isn't that of a power-up.
PowerUpType FromId(const std::string& powerupId);
}  // namespace PowerUpTypeUtils

enum class PowerUpState { Charging, Ready, Cooldown, Using, NoPowerUps };
BOOST_DESCRIBE_ENUM(PowerUpState, Charging, Ready, Cooldown, Using, NoPowerUps)

struct PowerUpsData {
    // How many daubs charge a power-up, and how many seconds the cooldown after its use lasts.
    int StandardCharging = 3;
    int StandardCooling = 20;
    int NitroCharging = 2;
    int NitroCooling = 10;
    // Seconds of cooldown after the power-up that switches nitro on.
    int NitroReadyCooling = 2;

    int CurrentChargingDaubs = 0;
    float CurrentCoolingSeconds = 0;
    bool IsNitro = false;
    bool ActivateNitroReadyCooldown = false;
    PowerUpState State = PowerUpState::Charging;
    std::deque<PowerUpType> PowerUpIds;
    // Power-ups whose use has failed. They are used again before all others, the latest first.
    std::vector<PowerUpType> FailedPowerUpIds;
};

class PowerUpsFeature final : public BaseFeature {
public:
    // Raised when a daub has been counted, when the power-up is ready, and when a cooldown has ended.
    stage::Event<const PowerUpsData&> OnChargingProgressChanged;
    stage::Event<const PowerUpsData&> OnCooldownProgressChanged;
    stage::Event<bool> OnNitroValueChanged;
    // Raised with true when a daub has no power-up left to charge, and with false when the player has one again.
    stage::Event<const PowerUpsData&, bool> OnPowerUpZeroChanged;
    // Raised when the player gets a power-up back, because its use has failed.
    stage::Event<PowerUpType> OnPowerUpReturned;

    // Null before the first purchase of cards.
    const std::shared_ptr<PowerUpsData>& Data() const { return _data; }
    void CreateData(const pellavo::PurchaseCardsResponse& purchase, const RoomData& room);

    // The next power-up to be used, or None.
    PowerUpType CurrentPowerUp() const;
    int TotalChargingDaubs() const;
    int TotalCoolingSeconds() const;

    void UpdateDaubProgress();
    void SetNitro(bool isNitro);
    // Call Use() when the player starts to choose a card or a square for the power-up, and StopUsing() if they cancel.
    void Use();
    void StopUsing();
    void StartCooling();

    // Sends a request that uses up the current power-up. If it fails, the player gets the power-up back, and the
    // callback isn't called.
    template <class TResponse>
    int SendPowerUpRequest(
        const google::protobuf::Message& request, stage::LateCallback<const ApiResponse<TResponse>&> callback) {
        return GetSocketService()->template Emit<TResponse>(
            request, InAnyCase([giveBack = TakePowerUp(), callback = callback.Take()](const auto& answer) {
                if (answer.Failed()) giveBack(answer.ErrorCode());
                else if (callback) callback(answer);
            }));
    }

private:
    void Initialize() override;
    // Uses up the current power-up. Returns a function that gives it back if the request fails.
    std::function<void(int errorCode)> TakePowerUp();
    void SkipBoughtEffects();
    void BecomeReadyWhenCharged();
    void FinishCooling(PowerUpsData& data);
    void ChargeAgain();
    void OnPowerUpAddInGame(const pellavo::PowerupAddInGame& push);

    std::shared_ptr<PowerUpsData> _data;
};

}  // namespace Engine
