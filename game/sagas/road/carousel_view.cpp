/*
 * Makes a few buttons look like an endless row. Build clones the buttons and computes the seats
 * once. After that the seats stay fixed, and Move rotates _buttons, so that the button at position
 * i always belongs to the seat at position i. Renumber then gives the buttons their new numbers
 * and raises OnMoved.
 */
#include "game/sagas/road/carousel_view.h"

#include <algorithm>
#include <cmath>

namespace Engine {

STAGE_REGISTER(CarouselView);

void CarouselButtonView::Place(int order, int index) {
    _order = order;
    _index = index;
    OnPlaced();
}

void CarouselView::Build(int buttons, const std::function<void(CarouselButtonView& button)>& prepare) {
    for (int i = 0; i < buttons; ++i) {
        stage::Object& object = _buttonPrefab->GetObject().Clone(_container.Get());
        object.Show();
        auto& button = *object.Find<CarouselButtonView>();
        _buttons.emplace_back(&button);
        prepare(button);
    }
    // The centre starts with index 0: 7 buttons get the indices -3 to 3.
    _firstIndex = -buttons / 2;
    PlaceSeats();
    for (std::size_t i = 0; i < _buttons.size(); ++i) MoveToSeat(*_buttons[i], _seats[i], 0);
    Renumber();
}

void CarouselView::PlaceSeats() {
    const int half = static_cast<int>(_buttons.size()) / 2;
    const float width = _buttonPrefab->GetRect()->Width();
    _seats.resize(_buttons.size());
    const auto seatAt = [&](int order) -> Seat& { return _seats[static_cast<std::size_t>(half + order)]; };
    // Work outwards, because each seat is placed relative to its inner neighbour. The middle seat
    // keeps its defaults, position 0 and full size.
    for (const int side : {-1, 1})
        for (int step = 1; step <= half; ++step) {
            const Seat& inner = seatAt((step - 1) * side);
            Seat& seat = seatAt(step * side);
            seat.Scale = 1 / std::max(1.0f, _scaleDivider * static_cast<float>(step));
            // Half the width of both neighbours, at their scales. With a width of 100 and the
            // default settings, the first step is 75 * 1.25 = 93.75.
            const float halves = (inner.Scale + seat.Scale) * width / 2;
            seat.Position.x = inner.Position.x + static_cast<float>(side) * halves * (1 + _distanceCoefficient);
            seat.Position.y = inner.Position.y + _yOffset * static_cast<float>(step);
            // With 3 buttons, half is 1 and the outer two stay visible, or only the centre would
            // be left.
            seat.Alpha = step == half && half > 1 ? 0 : 1;
        }
}

void CarouselView::MoveToSeat(const CarouselButtonView& button, const Seat& seat, float seconds) {
    button.Group()->SetInteractable(seat.Alpha > 0);
    if (seconds <= 0) {
        button.GetRect()->SetAnchoredPosition(seat.Position);
        button.GetRect()->SetLocalScale({seat.Scale, seat.Scale, 1});
        return button.Group()->SetAlpha(seat.Alpha);
    }
    // All buttons that glide take equally long, so the last tween stored here tells whether the
    // row is still moving.
    _move = Tweens().Register(stage::Tween::MoveAnchored(button.GetRect(), seat.Position, seconds));
    Tweens().Register(stage::Tween::Scale(button.GetRect(), seat.Scale, seconds));
    Tweens().Register(stage::Tween::Fade(button.Group(), seat.Alpha, seconds));
}

void CarouselView::OnCarouselBtnClick(const CarouselButtonView& pressed) {
    if (_move.IsActive() || pressed.Order() == 0) return;
    Move(pressed.Order() > 0 ? 1 : -1);
}

// Moves the row by one place, forward for 1 and back for -1. The button that leaves the row at one end appears again at
// the other end. The player doesn't see this jump, because buttons are invisible at both ends.
void CarouselView::Move(int places) {
    _firstIndex += places;
    if (places > 0) std::ranges::rotate(_buttons, _buttons.begin() + 1);
    else std::ranges::rotate(_buttons, _buttons.end() - 1);
    // After the rotation, the button that changed ends is last if the row went forward and first
    // if it went back. It takes its seat at once instead of gliding across the row.
    const std::size_t jumped = places > 0 ? _buttons.size() - 1 : 0;
    for (std::size_t i = 0; i < _buttons.size(); ++i)
        MoveToSeat(*_buttons[i], _seats[i], i == jumped ? 0 : _transitionTime);
    Renumber();
}

void CarouselView::Renumber() {
    const int half = static_cast<int>(_buttons.size()) / 2;
    for (int i = 0; i < static_cast<int>(_buttons.size()); ++i)
        _buttons[static_cast<std::size_t>(i)]->Place(i - half, _firstIndex + i);
    OnMoved.Raise();
}

}  // namespace Engine
