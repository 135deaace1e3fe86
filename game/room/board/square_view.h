// One square of a card. It shows one of its looks at a time, with marks such as an alert or a burst point on top.
#pragma once

#include <memory>
#include <string>

#include "game/room/board/square_components.h"
#include "stage/assets/template.h"
#include "stage/widgets/button.h"

namespace Engine {

class SquareBaseView final : public BaseView<SquareData> {
public:
    stage::Event<> OnSquareClicked;

    void OnWake() override;

    // Each of these functions gives the square a different look.
    void SetDefault();
    void SetDaub(const CardData& card);
    void SetFreeDaub();
    void SetCenter();
    void SetLayer();
    void SetBonus(std::shared_ptr<const stage::Sprite> sprite);
    void SetInstanceBingo();
    void SetEmpty();
    void SetEmpty(const std::shared_ptr<const stage::Sprite>& sprite);
    void SetEmpty(const std::shared_ptr<const stage::Sprite>& sprite, stage::Vector2 squareSize);
    void SetCompoundPattern(const std::string& groupId, int width, int height, int xPos, int yPos,
        const SquareCompoundPatternView& original);
    void SetRandomPattern(const std::string& groupId, int viewIndex);

    // Marks on top of the look.
    void SetFakeDaub(bool active, bool showText);
    void AnimateBingoAlert(bool active);
    void SetBackground(bool active, const std::shared_ptr<const stage::Sprite>& sprite, stage::Color color);
    void SetBurstPoint(ViewBase& burstPoint);
    // Shows or hides a piece of a token, which waits on the square for the other pieces.
    void SetTokenPiece(bool isThere, const std::shared_ptr<const stage::Sprite>& picture);
    // Shows the race's token instead of the square's look.
    void SetCardMinigameToken(ViewBase& token);

    // Sets the player's dauber and its colour.
    void SetDaubView(const std::shared_ptr<const stage::Sprite>& dauber, stage::Color color);
    void InjectTextColor(stage::Color color);
    void StartTokenAnimation();

    const stage::Ref<stage::Button>& Button() const { return _button; }
    const stage::Ref<SquareSelectView>& GetSquareSelectView() const { return _squareSelectView; }
    const stage::Ref<SquareAlertView>& GetSquareAlertView() const { return _squareAlertView; }
    const stage::Ref<SquareShadowComponentView>& ShadowComponent() const { return _shadowComponent; }
    const stage::Ref<SquareNeighboursComponentView>& NeighboursComponent() const {
        return _squareNeighboursComponentView;
    }
    const std::shared_ptr<const SquareSpritesPerNeighboursConfig>& SpritesPerNeighbours() const {
        return _squareSpritesPerNeighbours;
    }
    const stage::Ref<stage::Object>& ShuffleComponent() const { return _shuffleComponent; }
    // The place on the square from which a collected bonus or token flies off.
    stage::Ref<stage::RectTransform> BonusTransform() const;
    bool HasFreeDaubComponent() const { return static_cast<bool>(_freeDaubComponent); }
    bool HasCardMinigameComponent() const { return static_cast<bool>(_cardMinigameProgressContainer); }
    bool IsBingoHighlightAvailable() const { return static_cast<bool>(_bingoPatternComponentView); }

private:
    // Shows this look and hides the previous one. `number` is the square's number.
    void SetActive(BaseView<>& component, int number);
    // Shows a look that contains the number. Returns false if the square has no such look.
    bool SetActive(const stage::Ref<SquareComponentView>& component, int number);

    stage::Ref<stage::Button> _button;
    stage::Ref<SquareComponentView> _daubComponent, _layerComponent, _defaultComponent, _emptyComponent,
        _centerComponent, _freeDaubComponent;
    stage::Ref<SquareRotateComponentView> _instanceBingoComponent;
    stage::Ref<SquareCustomDauberComponentView> _customDauberComponent;
    stage::Ref<SquareBonusView> _squareBonusView;
    stage::Ref<SquareRandomPatternView> _randomPatternComponent;
    stage::Ref<SquareShadowComponentView> _shadowComponent;
    stage::Ref<SquareSelectView> _squareSelectView;
    stage::Ref<SquareAlertView> _squareAlertView;
    stage::Ref<stage::Object> _shuffleComponent;
    stage::Ref<stage::Image> _tokenPiece;
    stage::Ref<SquareComponentView> _bingoPatternComponentView;
    stage::Ref<stage::RectTransform> _cardMinigameProgressContainer;
    stage::Ref<SquareRandomEmptyComponentView> _squareRandomEmpty;
    stage::Ref<stage::RectTransform> _burstPointContainer;
    std::string _daubTrigger;
    stage::Ref<SquareComponentView> _background;
    stage::Ref<SquareNeighboursComponentView> _squareNeighboursComponentView;
    std::shared_ptr<const SquareSpritesPerNeighboursConfig> _squareSpritesPerNeighbours;
    // Created when it is first needed.
    stage::Ref<SquareCompoundPatternView> _compoundPattern;
    // If true, the square shows none of its looks.
    bool _turnedOff = false;

    stage::Ref<stage::Object> _currentActiveComponent;
    stage::Subscription _clicks;

    STAGE_DESCRIBE(SquareBaseView, (BaseView<SquareData>), _button, _daubComponent, _layerComponent, _defaultComponent,
        _emptyComponent, _centerComponent, _freeDaubComponent, _instanceBingoComponent, _customDauberComponent,
        _squareBonusView, _randomPatternComponent, _shadowComponent, _squareSelectView, _squareAlertView,
        _shuffleComponent, _tokenPiece, _bingoPatternComponentView, _cardMinigameProgressContainer, _squareRandomEmpty,
        _burstPointContainer, _daubTrigger, _background, _squareNeighboursComponentView, _squareSpritesPerNeighbours,
        _turnedOff)
};

}  // namespace Engine
