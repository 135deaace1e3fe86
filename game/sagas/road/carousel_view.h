// A short row of buttons, with the selected one in the middle. Buttons further out are smaller. The outermost are
// invisible, and appear when the row moves.
#pragma once

#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "framework/ui/widgets/extended_button.h"
#include "stage/motion/tween.h"
#include "stage/screen/canvas.h"

namespace Engine {

class CarouselButtonView : public BaseView<> {
public:
    const stage::Ref<ExtendedButton>& Button() const { return _button; }
    const stage::Ref<stage::CanvasGroup>& Group() const { return _canvasGroup; }

    // Order is the button's place in the row, counted from the centre, which is 0. Index is its number in an endless
    // row, which decides what the button shows.
    int Order() const { return _order; }
    int Index() const { return _index; }
    void Place(int order, int index);

protected:
    virtual void OnPlaced() = 0;

private:
    stage::Ref<ExtendedButton> _button;
    stage::Ref<stage::CanvasGroup> _canvasGroup;
    int _order = 0, _index = 0;

    STAGE_DESCRIBE(CarouselButtonView, (BaseView<>), _button, _canvasGroup)
};

class CarouselView final : public BaseView<> {
public:
    // Raised after Build, and when the row begins to move. Each button has its new place then.
    stage::Event<> OnMoved;

    // Creates the buttons. Their number must be odd. `prepare` sets up each of them before it shows anything.
    void Build(int buttons, const std::function<void(CarouselButtonView& button)>& prepare);
    const std::vector<stage::Ref<CarouselButtonView>>& ButtonViews() const { return _buttons; }
    CarouselButtonView& Center() const { return *_buttons[_buttons.size() / 2]; }

    // Moves the row by one place, however far from the centre the pressed button is. Does nothing while the row is
    // moving.
    void OnCarouselBtnClick(const CarouselButtonView& pressed);

private:
    struct Seat {
        stage::Vector2 Position;
        float Scale = 1;
        float Alpha = 1;
    };
    void PlaceSeats();
    void MoveToSeat(const CarouselButtonView& button, const Seat& seat, float seconds);
    void Move(int places);
    void Renumber();

    stage::Ref<stage::Object> _container;
    stage::Ref<CarouselButtonView> _buttonPrefab;
    // How much smaller the outer buttons are. With 2, the scales from the centre outwards are 1, 1/2, 1/4 and 1/6.
    float _scaleDivider = 2;
    float _transitionTime = 0.3f;
    // How much higher the outer buttons are. With 15, they are 15, 45 and 90 above the one in the centre.
    float _yOffset = 15;
    // The space between two buttons, as a fraction of their widths.
    float _distanceCoefficient = 0.25f;

    // The buttons and their places, from left to right.
    std::vector<stage::Ref<CarouselButtonView>> _buttons;
    std::vector<Seat> _seats;
    int _firstIndex = 0;
    stage::Tween _move;

    STAGE_DESCRIBE(CarouselView, (BaseView<>), _container, _buttonPrefab, _scaleDivider, _transitionTime, _yOffset,
        _distanceCoefficient)
};

}  // namespace Engine
