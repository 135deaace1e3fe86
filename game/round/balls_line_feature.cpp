/*
 * Reveals the balls of a round one by one, on a schedule counted from the end of the initial
 * delay. Prepare stores the balls and the time of the first one. Then OnInitialDelayFinished
 * starts the reveal, or JoinRoom does if the player enters when balls are already due. From there
 * a frame subscription calls RevealNextBall until the list is used up. That subscription reads
 * _data unchecked, so the two have to be ended together.
 */
#include "game/round/balls_line_feature.h"

#include "content/gcRoom.pb.h"
#include "framework/core/timer_service.h"
#include "framework/logs/debugger.h"
#include "game/round/room_feature.h"
#include "protocol/cmdDataInstanceStateChange.pb.h"
#include "protocol/cmdDataJoinRoom.pb.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/system/numbers.h"

namespace Engine {

namespace {

constexpr int HighestBall = 75;

}  // namespace

void BallsLineFeature::Initialize() {
    Keep(GetFeature<RoomFeature>()->OnInitialDelayFinished.Subscribe([this](RoomData&) { OnInitialDelayFinished(); }));
}

std::vector<BallData> BallsLineFeature::ConvertToBallData(const google::protobuf::RepeatedField<std::int32_t>& balls) {
    if (balls.empty()) Debugger::LogError("[Feature][BallsLine] Server balls array is null or empty");
    std::vector<BallData> converted;
    for (const int ball : balls) {
        // Balls that are left out take no time in the schedule: 5, 80, 12 becomes 5, 12, and 12
        // follows one interval after 5.
        if (ball >= 1 && ball <= HighestBall) converted.push_back(ConvertToBallData(ball));
        else
            Debugger::LogError(
                "[Feature][BallsLine] A ball was left out: its number is not on any card", std::to_string(ball));
    }
    return converted;
}

bool BallsLineFeature::Prepare(
    const google::protobuf::RepeatedField<std::int32_t>& balls, int interval, const RoomData& room) {
    StopBallsLineTimer();
    // A positive delay in the room's content takes precedence over the interval from the server.
    if (room.GcRoom && room.GcRoom->delaybetweenballsinms() > 0) interval = room.GcRoom->delaybetweenballsinms();
    auto data = std::make_shared<BallsLineData>();
    data->TimeBetweenBallsInMill = interval;
    data->Balls = ConvertToBallData(balls);
    if (interval <= 0)
        Debugger::LogError("[Feature][BallsLine] No balls are called: the time between them must be above 0",
            std::to_string(interval) + " ms");
    if (interval <= 0 || data->Balls.empty()) return false;
    _data = std::move(data);
    // In seconds. A start at 100 with a delay of 5000 ms puts the first ball at 105.
    _firstBallAt = room.StartedAt + static_cast<double>(room.InitialDelayInMs) / 1000;
    return true;
}

void BallsLineFeature::JoinRoom(const pellavo::JoinRoomResponse& answer, const RoomData& room) {
    StopBallsLineTimer();
    if (room.ServerRoomState != ServerRoomState::Game ||
        !Prepare(answer.balls(), answer.time_between_balls_in_mill(), room))
        return;
    const std::int64_t elapsed = stage::WrappingSubtract(
        stage::WrappingSubtract(answer.server_timestamp(), answer.started_at()), room.InitialDelayInMs);
    // The first ball isn't due yet. The data stays prepared, and OnInitialDelayFinished will begin
    // the reveal.
    if (elapsed < 1) return;
    // The ball at time 0 counts too, hence >= 0. After 7000 ms with an interval of 3000, due runs
    // through 2, 1 and 0, which adds three balls. They share the single event below.
    for (std::int64_t due = elapsed / _data->TimeBetweenBallsInMill; due >= 0 && !IsComplete(); --due) Append();
    OnBallAppeared.Raise(*_data);
    IsComplete() ? Complete() : StartRevealing();
}

void BallsLineFeature::OnInstanceStateChanged(const pellavo::InstanceStateChange& change, const RoomData& room) {
    StopBallsLineTimer();
    if (room.ServerRoomState == ServerRoomState::Game)
        Prepare(change.balls(), change.time_between_balls_in_mill(), room);
}

void BallsLineFeature::StopBallsLineTimer() {
    _frames.End();
    _data.reset();
}

void BallsLineFeature::OnInitialDelayFinished() {
    // If JoinRoom has already revealed balls, the frame subscription is running, and another
    // reveal here would come too early.
    if (!_data || _data->CurrentBallIndex >= 0) return;
    // Subscribe before revealing: if the first ball is also the last, Complete has to find the
    // subscription in order to end it.
    StartRevealing();
    RevealNextBall();
}

void BallsLineFeature::StartRevealing() {
    _frames = GetTimerService()->OnUpdateRealtime.Subscribe([this](double) {
        // The time of the next ball after _firstBallAt. With index 2 and 3000 ms it is 9 seconds.
        // Counting from a fixed start keeps late frames from adding up.
        const double seconds = (_data->CurrentBallIndex + 1) * (_data->TimeBetweenBallsInMill / 1000.0);
        // After a suspension, several balls may be due. Reveal one in each frame, so that each is shown and daubed
        // separately.
        if (stage::Get<stage::Clock>().RealTime() + stage::FrameTolerance >= _firstBallAt + seconds) RevealNextBall();
    });
}

void BallsLineFeature::RevealNextBall() {
    if (!_data || IsComplete()) return;
    Append();
    // Copy the pointer: a subscriber may end the round and replace the data.
    const auto data = _data;
    OnBallAppeared.Raise(*data);
    // If a subscriber has replaced the data, Complete would end the reveal of the new round.
    if (data == _data && IsComplete()) Complete();
}

void BallsLineFeature::Append() {
    // Keeps the index one below the number of revealed balls. Callers check IsComplete first, or
    // the index would pass the end of Balls.
    ++_data->CurrentBallIndex;
    _data->AppearedBallNumbers.push_back(_data->Balls[static_cast<std::size_t>(_data->CurrentBallIndex)]);
}

bool BallsLineFeature::IsComplete() const { return _data->AppearedBallNumbers.size() == _data->Balls.size(); }

void BallsLineFeature::Complete() {
    // End the reveal before raising the event, so that anything a subscriber starts isn't ended
    // here. _data stays, so IsAppearedNumber still works.
    _frames.End();
    OnBallsLineCompleted.Raise();
}

bool BallsLineFeature::IsAppearedNumber(int number) const {
    return _data && std::any_of(_data->AppearedBallNumbers.begin(), _data->AppearedBallNumbers.end(),
                        [&](const BallData& ball) { return ball.Number == number; });
}

int BallsLineFeature::BallsLeftToCatchUp() const {
    // Before the first ball the index counts as 0. With CatchUpBalls at 5 and index 3, 2 are left;
    // the result never drops below 0.
    return _data ? std::max(0, _data->CatchUpBalls - std::max(0, _data->CurrentBallIndex)) : 0;
}

}  // namespace Engine
