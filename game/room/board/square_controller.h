// One square of a card on the screen: hands the player's taps on, and shows what happened to it.
#pragma once

#include <memory>

#include "framework/ui/view_controller.h"
#include "game/room/board/square_view.h"

namespace Engine {

class SquareController final : public BaseViewController<SquareBaseView, SquareData> {
public:
    // The player has tapped it. Whether that counts is decided elsewhere.
    stage::Event<int /*card*/, int /*square*/, int /*number*/> OnSquareDaubed;

    SquareController(int cardPosition, int position) : _cardPosition(cardPosition), _position(position) {}

    int CardPosition() const { return _cardPosition; }
    int Position() const { return _position; }
    int Number() const { return Data()->Number; }

    // While squares are daubed by themselves, taps do nothing.
    void CheckButton();

    void SetDaub(const CardData& card) { View()->SetDaub(card); }
    void SetFreeDaub(const CardData& card);
    void SetFakeDaub(bool fakeDaub);
    void SetBonus(std::shared_ptr<const stage::Sprite> sprite);
    // Shows it while it lies on the square, and hides it once it has been collected.
    void ShowTokenPiece();
    void SetCardMinigameToken(ViewBase& token) { View()->SetCardMinigameToken(token); }
    void SetBurstPoint(ViewBase& burstPoint) { View()->SetBurstPoint(burstPoint); }

    // How the square's bonus looks.
    void LoadAssetConfig(const ResultCallback& onComplete);

private:
    void OnViewLoaded() override;
    void ShowDauber();

    const int _cardPosition, _position;
};

}  // namespace Engine
