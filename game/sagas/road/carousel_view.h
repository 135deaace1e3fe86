// A short row of buttons around the one that is chosen. Those further out are smaller; the outermost are not seen, and
// come in when the row moves.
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

    // Its place from the centre, which is 0, and its number in a row without end: that says what it shows.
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
    // After it has moved, and once it stands.
    stage::Event<> OnMoved;

    // Makes the buttons; an odd number of them, or a single one. `prepare` gives each what it needs to show something.
    void Build(int buttons, const std::function<void(CarouselButtonView& button)>& prepare);
    const std::vector<stage::Ref<CarouselButtonView>>& ButtonViews() const { return _buttons; }
    CarouselButtonView& Center() const { return *_buttons[_buttons.size() / 2]; }

    // By one place, whichever was pressed. Not while it moves.
    void OnCarouselBtnClick(const CarouselButtonView& pressed);

private:
    struct Seat {
        stage::Vector2 Position;
        float Scale = 1;
        float Alpha = 1;
    };
    void PlaceSeats();
    void Sit(const CarouselButtonView& button, const Seat& seat, float seconds);
    void Move(int places);
    void Renumber();

    stage::Ref<stage::Object> _container;
    stage::Ref<CarouselButtonView> _buttonPrefab;
    // How much smaller those beside the centre are; those after them twice as much.
    float _scaleDivider = 2;
    float _transitionTime = 0.3f;
    // Of each place over the one before, times its number.
    float _yOffset = 15;
    // Between two buttons, as a share of their widths.
    float _distanceCoefficient = 0.25f;

    // From left to right.
    std::vector<stage::Ref<CarouselButtonView>> _buttons;
    std::vector<Seat> _seats;
    int _firstIndex = 0;
    stage::Tween _move;

    STAGE_DESCRIBE(CarouselView, (BaseView<>), _container, _buttonPrefab, _scaleDivider, _transitionTime, _yOffset,
        _distanceCoefficient)
};

}  // namespace Engine
