// A round without a server, for screens: the player is in room 1, and each ball comes when the test says so.
//
//     SampleRound round;      // joined
//     round.Buy(4);
//     round.Begin();
//     round.CallBall(round.NumberAt(2, 13));
#pragma once

namespace Engine {

class SampleRound {
public:
    // The game must be in a state from which it can go into a room.
    SampleRound();

    // What the server would answer to the purchase, and tell when the round begins and ends.
    void Buy(int cards);
    void Begin();
    void End();
    // Any of the 75, once.
    void CallBall(int number);
    // And to a claim, of which it hears in this way too.
    void AnswerBingo(int cardPosition, bool isBingo = true);

    // What shows there now; 0 is the free square.
    int NumberAt(int cardPosition, int squarePosition) const;

private:
    void ChangeState(int state);

    int _bingos = 0;
};

}  // namespace Engine
