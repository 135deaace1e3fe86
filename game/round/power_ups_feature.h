// The round's power-ups: charged by daubs, used one at a time, and cooled down after each use.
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

// Messages and the inventory name a power-up by its number.
namespace PowerUpTypeUtils {
std::string ToId(PowerUpType type);
// None for what is no power-up.
PowerUpType FromId(const std::string& powerupId);
}  // namespace PowerUpTypeUtils

enum class PowerUpState { Charging, Ready, Cooldown, Using, NoPowerUps };
BOOST_DESCRIBE_ENUM(PowerUpState, Charging, Ready, Cooldown, Using, NoPowerUps)

struct PowerUpsData {
    // Daubs, and seconds.
    int StandardCharging = 3;
    int StandardCooling = 20;
    int NitroCharging = 2;
    int NitroCooling = 10;
    // After the power-up that brings nitro.
    int NitroReadyCooling = 2;

    int CurrentChargingDaubs = 0;
    float CurrentCoolingSeconds = 0;
    bool IsNitro = false;
    bool ActivateNitroReadyCooldown = false;
    PowerUpState State = PowerUpState::Charging;
    std::deque<PowerUpType> PowerUpIds;
    // Refused by the server, and used again before the others, the last one first.
    std::vector<PowerUpType> FailedPowerUpIds;
};

class PowerUpsFeature final : public BaseFeature {
public:
    // A daub counted, the power-up is ready, or a cooldown has ended.
    stage::Event<const PowerUpsData&> OnChargingProgressChanged;
    stage::Event<const PowerUpsData&> OnCooldownProgressChanged;
    stage::Event<bool> OnNitroValueChanged;
    // True when none is left, false when new ones came.
    stage::Event<const PowerUpsData&, bool> OnPowerUpZeroChanged;
    // The server has refused it, and the player has it again.
    stage::Event<PowerUpType> OnPowerUpReturned;

    // Nothing before the first purchase.
    const std::shared_ptr<PowerUpsData>& Data() const { return _data; }
    void CreateData(const pellavo::PurchaseCardsResponse& purchase, const RoomData& room);

    // The next one to be used. None when there is none.
    PowerUpType CurrentPowerUp() const;
    int TotalChargingDaubs() const;
    int TotalCoolingSeconds() const;

    void UpdateDaubProgress();
    void SetNitro(bool isNitro);
    // While the player chooses a card or a square for it, and when he would rather not.
    void Use();
    void StopUsing();
    void StartCooling();

    // Uses up the current power-up. It comes back if the server refuses, and then nobody is called.
    template <class TResponse>
    int SendPowerUpRequest(const google::protobuf::Message& request, ApiCallback<TResponse> callback) {
        return GetSocketService()->template Emit<TResponse>(request,
            [self = shared_from_this(), giveBack = TakePowerUp(), callback = std::move(callback)](const auto& answer) {
                if (answer.Failed()) giveBack(answer.ErrorCode());
                else if (callback) callback(answer);
            });
    }

private:
    void Initialize() override;
    // Gives what to do when the server refuses or does not answer.
    std::function<void(int errorCode)> TakePowerUp();
    void LeaveDoublesInBag();
    void BecomeReadyWhenCharged();
    void FinishCooling(PowerUpsData& data);
    void ChargeAgain();
    void OnPowerUpAddInGame(const pellavo::PowerupAddInGame& push);

    std::shared_ptr<PowerUpsData> _data;
};

}  // namespace Engine
