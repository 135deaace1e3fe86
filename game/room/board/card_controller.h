// One bingo card on the screen. Other code uses it as an ICardController. The kinds of cards differ in the look of
// daubed squares.
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "framework/ui/view_controller.h"
#include "game/room/board/card_view.h"
#include "game/room/board/square_controller.h"

namespace Engine {

class BingoAlertBaseController;
class BurstPointController;
class RoomIdConfigNew;
struct PatternResult;

class ICardController {
public:
    virtual ~ICardController() = default;

    // Raised when the player has chosen the card, when they have pressed its bingo button, and when a shuffle has
    // ended.
    stage::Event<int /*card*/> OnCardSelected;
    stage::Event<int /*card*/, bool /*cooldown*/> OnBingo;
    stage::Event<> OnShuffleFinished;

    virtual CardData* Data() const = 0;
    virtual const std::vector<std::shared_ptr<SquareController>>& SquareControllers() const = 0;
    virtual stage::Ref<CardBaseView> GetCardBaseView() const = 0;
    virtual bool IsShuffling() const = 0;

    // Uses a view that is on the board already.
    virtual void Initialize(CardBaseView& view) = 0;
    virtual void InitializeBonusConfigs(ResultCallback onComplete) = 0;
    virtual void InitializeBurstPoints(ResultCallback onComplete) = 0;

    // Each getter logs an error and returns null if it finds nothing.
    virtual std::shared_ptr<SquareController> GetSquare(int position) const = 0;
    virtual std::shared_ptr<SquareController> GetSquareByNumber(int number) const = 0;
    virtual std::shared_ptr<BurstPointController> GetBurstPoint(int squarePosition) const = 0;

    // Shows all squares as they are in the card's data.
    virtual void Redraw() = 0;
    virtual void Redraw(SquareController& square) = 0;
    virtual void SetDaub(int position) = 0;
    virtual void SetFreeDaub(int position) = 0;
    virtual void FixWrongDaubs() = 0;

    virtual void SetBingo(int bingoPlace) = 0;
    virtual void BlockCard(bool lockCard) = 0;
    virtual void SetCoolDown(bool cooldown) = 0;
    virtual void SetCoolDownTimer(float tick) = 0;
    // Lets the player claim the bingo again after a failed request.
    virtual void EnableBingoButton() = 0;

    virtual void AnimateBingoReady() = 0;
    virtual void PlayAlerts(const std::vector<PatternResult>& results, bool forcePlayBingoAlert) = 0;
    virtual void StopAlerts() = 0;

    virtual void ActivateSelectCardState(ShuffleButtonState state) = 0;
    // Animates the shuffle. Call this after the card's data has been shuffled.
    virtual void Shuffle() = 0;
};

class CardController : public BaseViewController<CardBaseView, CardData>, public ICardController {
    using Base = BaseViewController<CardBaseView, CardData>;

public:
    CardData* Data() const override { return Base::Data(); }
    const std::vector<std::shared_ptr<SquareController>>& SquareControllers() const override { return _squares; }
    stage::Ref<CardBaseView> GetCardBaseView() const override { return View(); }
    bool IsShuffling() const override { return _isShuffling; }

    void Initialize(CardBaseView& view) override { Base::Initialize(view); }
    void InitializeBonusConfigs(ResultCallback onComplete) override;
    void InitializeBurstPoints(ResultCallback onComplete) override;

    std::shared_ptr<SquareController> GetSquare(int position) const override;
    std::shared_ptr<SquareController> GetSquareByNumber(int number) const override;
    std::shared_ptr<BurstPointController> GetBurstPoint(int squarePosition) const override;

    void Redraw() override;
    void Redraw(SquareController& square) override;
    void SetDaub(int position) override;
    void SetFreeDaub(int position) override;
    void FixWrongDaubs() override;

    void SetBingo(int bingoPlace) override;
    void BlockCard(bool lockCard) override;
    void SetCoolDown(bool cooldown) override;
    void SetCoolDownTimer(float tick) override;
    void EnableBingoButton() override;

    void AnimateBingoReady() override { View()->AnimateBingoReady(); }
    void PlayAlerts(const std::vector<PatternResult>& results, bool forcePlayBingoAlert) override;
    void StopAlerts() override;

    void ActivateSelectCardState(ShuffleButtonState state) override;
    void Shuffle() override;

protected:
    void OnViewLoaded() override;
    void OnInitialize(ResultCallback operationComplete) override { Base::OnInitialize(std::move(operationComplete)); }

    // The different kinds of cards override the following functions.
    virtual void AddBingoAlertOptionalControllers();
    virtual void SetCenterFreeDaub(int position) { SetFreeDaub(position); }
    virtual void ShowCenter(SquareController& square) { square.View()->SetCenter(); }
    // Shows a daubed square. `moves` is true if it has just been daubed, and false if the card is only redrawn.
    virtual void ShowDaubed(SquareController& square, bool moves);

    const RoomIdConfigNew& RoomConfig() const;
    template <class T, class... Args>
    void AddBingoAlert(Args&&... args) {
        _bingoAlerts.push_back(Create(std::make_shared<T>(std::forward<Args>(args)...)));
    }

    // Removes the lantern of the race from the middle of the card. Call this before the middle is daubed like other
    // squares.
    void RemoveCardMinigameToken();
    void RedrawShadow();
    // Updates the daubed squares whose look depends on the square at this position.
    void SetCardEmptyViews(int daubedPosition);

private:
    void CreateSquares();
    // Show on the card that there is a race. Before a bingo, there is a lantern in the middle or a special bingo
    // button. After a bingo, the banner shows the lanterns that it has won.
    void ShowCardMinigame();
    void PlaceCardMinigameToken(SquareController& square);
    void ShowCardMinigameReward(BingoAnimationView& banner);
    void CreateBingoAlerts();
    // Puts the markers on their squares, which a shuffle may have moved, and colours the squares around them.
    void ShowBurstPoints();
    bool IsRoundOver() const;
    bool IsCentre(const SquareData& square) const { return square.Number == 0 && square.IsFreeDaub; }
    std::shared_ptr<const SquareSpritesPerNeighboursConfig> SpritesFor(const SquareBaseView& square) const;

    std::vector<std::shared_ptr<SquareController>> _squares;
    // The burst points, by the position that their square had before any shuffle.
    std::map<int, std::shared_ptr<BurstPointController>> _burstPoints;
    std::vector<std::shared_ptr<BingoAlertBaseController>> _bingoAlerts;
    stage::Ref<ViewBase> _cardMinigameToken;
    bool _isShuffling = false;
    // How far the squares on the screen are shifted, by column.
    std::map<int, int> _shownShifts;
};

}  // namespace Engine
