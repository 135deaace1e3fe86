#include "game/session/server_time_service.h"

#include <cmath>

#include "framework/core/socket_service.h"
#include "framework/core/time_utils.h"
#include "framework/logs/debugger.h"
#include "protocol/cmdDataAlive.pb.h"
#include "stage/core/stage.h"
#include "stage/system/format.h"

namespace Engine {

namespace {

// Milliseconds. If more time passes between two calls, the device was asleep, or its clock was set.
constexpr std::int64_t CriticalTimeDiff = 3'600'000;
// Milliseconds. If an answer takes longer, the time in it is too inaccurate, and is requested again. The same happens
// if the device's clock has been set back in the meantime, which makes the duration negative.
constexpr std::int64_t SlowAnswer = 5'000;
constexpr double SecondsBetweenRequests = 5;

}  // namespace

void ServerTimeService::FetchServerTime(ResultCallback onTimeFetched) {
    const std::int64_t sent = TimeUtils::GenerateRelativeTimestamp();
    _utcNow = sent;
    _realNow = stage::Get<stage::Clock>().RealTime();
    _isRequesting = true;

    pellavo::AliveRequest request;
    request.set_time(std::to_string(sent));
    GetSocketService()->Emit<pellavo::AliveResponse>(request, InAnyCase([this, sent, onTimeFetched](
                                                                            const auto& answer) {
        if (answer.Failed()) {
            GetTimerService()->StartTimer(
                SecondsBetweenRequests, WhileAlive([this] { FetchServerTime(); }), TimeMode::RealTime);
            if (onTimeFetched) onTimeFetched(Result<>::Failure("Failed to fetch time"));
            return;
        }
        const std::int64_t serverTime = answer.Data().servertime();
        const std::int64_t oneWay = (TimeUtils::GenerateRelativeTimestamp() - sent) / 2;
        _serverTimeOffset = sent - oneWay - serverTime;
        _isRequesting = false;
        Debugger::Log("[ServerTime] End fetching server time",
            stage::Format("server time: {0}, one way: {1} ms, offset: {2} ms", serverTime, oneWay, _serverTimeOffset));
        if (std::abs(2 * oneWay) > SlowAnswer) FetchServerTime();
        if (onTimeFetched) onTimeFetched(Result<>::Successful());
    }));
}

stage::UtcTime ServerTimeService::GetUtcTime() { return TimeUtils::LongToDateTime(Timestamp()); }

std::int64_t ServerTimeService::Timestamp() {
    const std::int64_t now = TimeUtils::GenerateRelativeTimestamp();
    const double realNow = stage::Get<stage::Clock>().RealTime();
    const std::int64_t elapsed = _utcNow ? now - _utcNow : 0;
    if (std::abs(elapsed) > CriticalTimeDiff && !_isRequesting) {
        // Correct the offset if the device's clock was set. RealTime can't be set, so it says how much time has really
        // passed. If the device was only asleep, both clocks agree, and the offset hardly changes.
        _serverTimeOffset += elapsed - std::llround((realNow - _realNow) * 1000);
        Debugger::Log(stage::Format("[ServerTime] Calculated new offset: {0}", _serverTimeOffset));
        FetchServerTime();
    }
    _utcNow = now;
    _realNow = realNow;
    return now - _serverTimeOffset;
}

stage::Ticks ServerTimeService::TimeLeft(std::int64_t endsAt) {
    return TimeUtils::LongToDateTime(endsAt) - GetUtcTime();
}

bool ServerTimeService::IsTimeSpanCurrentlyActive(std::int64_t startAt, std::int64_t endsAt) {
    if (startAt != 0 && TimeLeft(startAt) > stage::Ticks::zero()) return false;
    return endsAt == 0 || TimeLeft(endsAt) > stage::Ticks::zero();
}

}  // namespace Engine
