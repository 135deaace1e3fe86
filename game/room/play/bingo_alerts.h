// Alerts for a card with a bingo to claim: its button pulses, and its squares light up.
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "framework/core/timer_service.h"
#include "framework/engine.h"
#include "framework/ui/controller.h"
#include "game/round/card_data.h"

namespace Engine {

class CardBaseView;
class CardController;
class ImageRevealView;
class SquareController;
struct PatternResult;

class BingoAlertBaseController : public BaseController<CardData> {
public:
    // With `forcePlay`, squares light up even for players without the booster for alerts.
    virtual void TryPlay(const std::vector<PatternResult>& patterns, bool forcePlay) = 0;
    virtual void Stop() = 0;

protected:
    void OnInitialize(ResultCallback operationComplete) override;

    bool IsAvailable() const;
    CardController& Card() const;
    stage::Ref<CardBaseView> View() const;
    void PlayAgain();
};

class BingoAlertButtonController final : public BingoAlertBaseController {
public:
    void TryPlay(const std::vector<PatternResult>& patterns, bool forcePlay) override;
    void Stop() override;

private:
    void OnInitialize(ResultCallback operationComplete) override;
};

// Lights up the squares of each pattern, one after the other.
class BingoAlertStaticController : public BingoAlertBaseController {
public:
    void TryPlay(const std::vector<PatternResult>& patterns, bool forcePlay) override;
    void Stop() override;

protected:
    virtual void AnimateStaticSquares(SquareController& square, bool active);

private:
    void OnDispose() override { StopTimers(); }
    void StopTimers();

    // Squares that are lit, or about to be.
    std::vector<int> _positions;
    std::vector<TimerPtr> _timers;
};

// The alert for cards whose daubed squares show images, such as dice. Unlike the base class, it doesn't hide these
// images while the squares are lit.
class BingoAlertRandomController final : public BingoAlertStaticController {
    void AnimateStaticSquares(SquareController& square, bool active) override;
};

// Animates all images of a card, even those that aren't revealed yet.
class BingoAlertImageRevealController final : public BingoAlertBaseController {
public:
    explicit BingoAlertImageRevealController(std::vector<stage::Ref<ImageRevealView>> imageRevealViews)
        : _imageRevealViews(std::move(imageRevealViews)) {}

    void TryPlay(const std::vector<PatternResult>& patterns, bool forcePlay) override;
    void Stop() override;

private:
    std::vector<stage::Ref<ImageRevealView>> _imageRevealViews;
};

// Lights up each complete cross as a whole. The light is one large image, placed on the square in the middle of the
// cross.
class BingoAlertXController final : public BingoAlertBaseController {
public:
    void TryPlay(const std::vector<PatternResult>& patterns, bool forcePlay) override;
    void Stop() override;

private:
    // The lights, by the position of the square in the middle.
    std::map<int, stage::Ref<stage::Object>> _markers;
};

}  // namespace Engine
