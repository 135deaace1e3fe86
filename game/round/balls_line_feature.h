// The balls of a round. The server sends all of them in advance; each is revealed when it is due.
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
    // Players can buy cards for a running round as long as no more balls than this have been called.
    int CatchUpBalls = 5;
    // All balls of the round, in the order in which they are called.
    std::vector<BallData> Balls;
    // Index of the newest revealed ball in Balls; -1 before the first one.
    int CurrentBallIndex = -1;
    std::vector<BallData> AppearedBallNumbers;
};

class BallsLineFeature final : public BaseFeature {
public:
    // Raised for each ball, but only once for all balls that were called before the player joined.
    stage::Event<const BallsLineData&> OnBallAppeared;
    stage::Event<> OnBallsLineCompleted;

    // Null while no round is running.
    const std::shared_ptr<BallsLineData>& Data() const { return _data; }

    void JoinRoom(const pellavo::JoinRoomResponse& answer, const RoomData& room);
    void OnInstanceStateChanged(const pellavo::InstanceStateChange& change, const RoomData& room);
    // Stops revealing balls, and resets Data() to null.
    void StopBallsLineTimer();
    // Reveals the next ball. Called when that ball is due. Tests call this function directly, to save time.
    void RevealNextBall();

    bool IsAppearedNumber(int number) const;
    // The newest ball. Call this only after a ball has appeared.
    const BallData& LastBall() const { return _data->AppearedBallNumbers.back(); }
    bool CanCatchUp() const { return _data && _data->CurrentBallIndex < _data->CatchUpBalls; }
    int BallsLeftToCatchUp() const;

    static BallData ConvertToBallData(int ball) { return {ball, static_cast<BallHeader>((ball - 1) / 15)}; }
    // Converts the server's numbers to balls. Logs numbers that aren't balls, and leaves them out.
    static std::vector<BallData> ConvertToBallData(const google::protobuf::RepeatedField<std::int32_t>& balls);

private:
    void Initialize() override;
    void OnDispose() override { StopBallsLineTimer(); }
    // Returns false and logs an error if there are no balls, or no time between them.
    bool Prepare(const google::protobuf::RepeatedField<std::int32_t>& balls, int interval, const RoomData& room);
    void OnInitialDelayFinished();
    void StartRevealing();
    void Append();
    bool IsComplete() const;
    void Complete();

    std::shared_ptr<BallsLineData> _data;
    // The time when the first ball is due, in seconds of Clock::RealTime().
    double _firstBallAt = 0;
    // Checks in each frame whether a ball is due, until all have been revealed.
    stage::Subscription _frames;
};

}  // namespace Engine
