// The slot machine, which players can use while they are waiting for the first ball of a round. The server decides at
// which symbols the reels stop.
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
    // Receives the result of a spin, and its prize. Both are null if the player may not spin now, or if the server
    // refuses or doesn't answer.
    using SpinCallback = std::function<void(const std::shared_ptr<const pellavo::SlotMachineSpinResponse>& spin,
        const std::shared_ptr<PendingReward>& prize)>;

    // Raised when the server has said whether there is a slot machine, or when the request has failed.
    stage::Event<> OnFetchCompleted;

    // Called for each room. Fetches the slot machine, unless the server has sent one or an earlier request has failed.
    // Calls back immediately.
    void FetchSlotsData(const ResultCallback& onComplete);
    FeatureState State() const { return _state; }
    // Null until the server has sent a slot machine.
    const std::shared_ptr<SlotMachineData>& Data() const { return _data; }

    // Whether the round begins so soon that there is no time for a spin.
    bool DoesTimerForbidToSpin() const;
    // Whether there is time for a spin, and the player can pay for it.
    bool IsAllowedToSpin(const Bet& bet, ItemType type) const;
    // Requests a spin from the server, which charges the player for the bet. Passes the result to `onComplete`.
    void Spin(const Bet& bet, ItemType type, SpinCallback onComplete);

    void ShowPayTablePopup() const;

    // Whether the player has opened the chat or a similar page in the room's panel. If so, the slot machine replaces
    // only the ball board when it appears, and leaves other pages open. Reset when the player leaves the room.
    bool HasChosenPage = false;

private:
    void Initialize() override;
    FeatureState ReadAnswer(const Result<pellavo::PregameSlotsFetchResponse>& answer);

    FeatureState _state = FeatureState::NotInitialized;
    int _lockThresholdInMs = 0;
    std::shared_ptr<SlotMachineData> _data;

    BOOST_DESCRIBE_NESTED_ENUM(FeatureState, NotInitialized, Disabled, AwaitingResponse, Configured)
};

}  // namespace Engine
