// One square of a card on the screen: passes the player's taps on, and shows what has happened to the square.
#pragma once

#include <memory>

#include "framework/ui/view_controller.h"
#include "game/room/board/square_view.h"

namespace Engine {

class SquareController final : public BaseViewController<SquareBaseView, SquareData> {
public:
    // Raised when the player taps the square, even if that doesn't daub it.
    stage::Event<int /*card*/, int /*square*/, int /*number*/> OnSquareDaubed;

    SquareController(int cardPosition, int position) : _cardPosition(cardPosition), _position(position) {}

    int CardPosition() const { return _cardPosition; }
    int Position() const { return _position; }
    int Number() const { return Data()->Number; }

    // Disables taps while auto daub is on.
    void CheckButton();

    void SetDaub(const CardData& card) { View()->SetDaub(card); }
    void SetFreeDaub(const CardData& card);
    void SetFakeDaub(bool fakeDaub);
    void SetBonus(std::shared_ptr<const stage::Sprite> sprite);
    // Shows a piece of a token while it is on the square, and hides it once it has been collected.
    void ShowTokenPiece();
    void SetCardMinigameToken(ViewBase& token) { View()->SetCardMinigameToken(token); }
    void SetBurstPoint(ViewBase& burstPoint) { View()->SetBurstPoint(burstPoint); }

    // Loads the look of the square's bonus.
    void LoadAssetConfig(const ResultCallback& onComplete);

private:
    void OnViewLoaded() override;
    void ShowDauber();

    const int _cardPosition, _position;
};

}  // namespace Engine
