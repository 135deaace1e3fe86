// The balls of the round. The server sends them all at once; each is shown when its time has come.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

#include "framework/core/base_feature.h"
#include "stage/core/enum.h"

namespace google::protobuf {
template <class T>
class RepeatedField;
}
namespace pellavo {
class InstanceStateChange;
class JoinRoomResponse;
}  // namespace pellavo

namespace Engine {

class RoomData;

enum class BallHeader { B, I, N, G, O };
BOOST_DESCRIBE_ENUM(BallHeader, B, I, N, G, O)

struct BallData {
    int Number = 0;
    BallHeader Header = BallHeader::B;
};

struct BallsLineData {
    int TimeBetweenBallsInMill = 0;
    // So many balls may have been called before it is too late to buy cards for this round.
    int CatchUpBalls = 5;
    // In the order in which they come, from 0.
    std::vector<BallData> Balls;
    // Of the newest ball that is shown; -1 before the first one.
    int CurrentBallIndex = -1;
    std::vector<BallData> AppearedBallNumbers;
};

class BallsLineFeature final : public BaseFeature {
public:
    // For each ball; once for all those that were there before the player joined.
    stage::Event<const BallsLineData&> OnBallAppeared;
    stage::Event<> OnBallsLineCompleted;

    // Nothing while no round runs.
    const std::shared_ptr<BallsLineData>& Data() const { return _data; }

    void JoinRoom(const pellavo::JoinRoomResponse& answer, const RoomData& room);
    void OnInstanceStateChanged(const pellavo::InstanceStateChange& change, const RoomData& room);
    // Forgets the round's balls as well.
    void StopBallsLineTimer();
    // The line does so by itself when a ball is due.
    void RevealNextBall();

    bool IsAppearedNumber(int number) const;
    // The most recent one. Only after a ball has appeared.
    const BallData& LastBall() const { return _data->AppearedBallNumbers.back(); }
    bool CanCatchUp() const { return _data && _data->CurrentBallIndex < _data->CatchUpBalls; }
    int BallsLeftToCatchUp() const;

    static BallData ConvertToBallData(int ball) { return {ball, static_cast<BallHeader>((ball - 1) / 15)}; }
    // Leaves out what is no ball.
    static std::vector<BallData> ConvertToBallData(const google::protobuf::RepeatedField<std::int32_t>& balls);

private:
    void Initialize() override;
    void OnDispose() override { StopBallsLineTimer(); }
    // False, and a line in the log, when there is nothing to show.
    bool Prepare(const google::protobuf::RepeatedField<std::int32_t>& balls, int interval, const RoomData& room);
    void OnInitialDelayFinished();
    void RevealInTime();
    void Append();
    bool IsComplete() const;
    void Complete();

    std::shared_ptr<BallsLineData> _data;
    // In seconds of the clock's real time.
    double _firstBallAt = 0;
    // Each frame while balls come.
    stage::Subscription _frames;
};

}  // namespace Engine
