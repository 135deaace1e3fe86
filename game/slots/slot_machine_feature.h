// The small red machine that turns its reels while a player waits for the first ball. The server decides what they
// show.
#pragma once

#include <functional>
#include <memory>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/engine.h"
#include "game/slots/slot_machine_data.h"
#include "stage/core/enum.h"
#include "stage/core/event.h"

namespace pellavo {
class PregameSlotsFetchResponse;
class SlotMachineSpinResponse;
}  // namespace pellavo

namespace Engine {

class PendingReward;

class SlotMachineFeature final : public BaseFeature {
public:
    enum class FeatureState { NotInitialized, Disabled, AwaitingResponse, Configured };
    // Without a reward it was refused or lost. Then the price is still the player's.
    using SpinCallback = std::function<void(const std::shared_ptr<const pellavo::SlotMachineSpinResponse>& spin,
        const std::shared_ptr<PendingReward>& prize)>;

    // Whether the machine can be had is known.
    stage::Event<> OnFetchCompleted;

    // With each room, until there is an answer for this player. Nobody waits for it.
    void FetchSlotsData(const ResultCallback& onComplete);
    FeatureState State() const { return _state; }
    // Nothing before it is configured.
    const std::shared_ptr<SlotMachineData>& Data() const { return _data; }

    // The round is about to begin.
    bool DoesTimerForbidToSpin() const;
    // In time, and he can pay.
    bool IsAllowedToSpin(const Bet& bet, ItemType type) const;
    // Takes the price, and grants the prize.
    void Spin(const Bet& bet, ItemType type, SpinCallback onComplete);

    void ShowPayTablePopup() const;

    // In this room he has looked for another page of the panel himself: the machine stays behind it.
    bool HasChosenPage = false;

private:
    void Initialize() override;
    FeatureState TakeIn(const Result<pellavo::PregameSlotsFetchResponse>& answer);

    FeatureState _state = FeatureState::NotInitialized;
    int _lockThresholdInMs = 0;
    std::shared_ptr<SlotMachineData> _data;

    BOOST_DESCRIBE_NESTED_ENUM(FeatureState, NotInitialized, Disabled, AwaitingResponse, Configured)
};

}  // namespace Engine
