/*
 * Shows small copies of the bought cards in the space that the neighbouring panel leaves free.
 * Deal() makes the copies, has Arrange() place them and then lets them grow from nothing.
 * Arrange() compares a few areas of the screen, asks Fit() how large the cards could be in each,
 * and takes the best. It also remembers the two sizes it worked with, and OnLateUpdate() arranges
 * the cards again when either has changed.
 */
#include "game/room/purchase/pregame_cards_view.h"

#include <algorithm>

#include "game/round/board_feature.h"
#include "stage/core/stage.h"
#include "stage/motion/tween.h"
#include "stage/screen/surface.h"
#include "stage/screen/text.h"

namespace Engine {

STAGE_REGISTER(PregameCardView);
STAGE_REGISTER(PregameCardsView);

namespace {

constexpr float PreviewGap = 24;
constexpr float LargestPreview = 0.8f;
// Two medals hang over the upper left corner.
constexpr float MedalsHeight = 130, UprightMedalsHeight = 52, UprightMedalsWidth = 400;
// Seconds. Each card comes a moment after the one before it.
constexpr float Appears = 0.25f, Stagger = 0.06f;

}  // namespace

void PregameCardView::Show(const CardData& card) {
    GetObject().Show();
    // No position is set here: the copies join their parent in the order of ShuffledSquares().
    // Call Show() once per card, because a second call would add a second set of squares.
    for (const auto& [position, square] : card.ShuffledSquares()) {
        const auto& look = square->Number == 0 ? _star : _number;
        stage::Object& shown = look->Clone(look->Parent());
        shown.Show();
        if (auto* const number = shown.FindInChildren<stage::Text>()) number->SetText(std::to_string(square->Number));
    }
}

void PregameCardsView::Deal(const BoardData& board, stage::RectTransform& neighbour) {
    _neighbour = &neighbour;
    for (const auto& [position, data] : board.Cards()) {
        auto* const card = _card->GetObject().Clone(&GetObject()).Find<PregameCardView>();
        card->Show(*data);
        _cards.emplace_back(card);
    }
    // Arrange() must come first. It sets the final scales, which the loop reads as the targets of
    // its tweens, and it kills tweens that are already registered.
    Arrange();
    float delay = 0;
    for (const auto& card : _cards) {
        const stage::Vector3 scale = card->GetTransform().LocalScale();
        // Start from zero at once, or the later cards would stand there at full size until their
        // delay is over. The third card starts after 0.12 seconds and is complete after 0.37.
        card->GetTransform().SetLocalScale({});
        Tweens().Register(stage::Tween::Scale(card, scale, Appears).SetEase(stage::Ease::OutBack).SetDelay(delay));
        delay += Stagger;
    }
}

void PregameCardsView::OnLateUpdate() {
    // A shop's panel may go before the cards do.
    if (_cards.empty() || !_neighbour) return;
    if (GetRect()->Size() != _room || _neighbour->Size() != _taken) Arrange();
}

PregameCardsView::Rows PregameCardsView::Fit(stage::Vector2 room) const {
    const stage::Vector2 card = _card->GetRect()->Size();
    const int count = static_cast<int>(_cards.size());
    const auto along = [](float available, float size, int number) {
        return (available - PreviewGap * static_cast<float>(number - 1)) / (size * static_cast<float>(number));
    };
    Rows best;
    // Tries each possible row length. For four cards of 100 x 100 in a room of 524 x 300, one in a
    // row gives a scale of 0.57, two give 1.38, three also 1.38 and four 1.13. The first of equal
    // results stays, so there are two rows of two. If the room is too small for even the gaps, no
    // scale exceeds 0, and the cards get the scale 0.
    for (int inRow = 1; inRow <= count; ++inRow) {
        const int rows = (count + inRow - 1) / inRow;
        const float scale = std::min(along(room.x, card.x, inRow), along(room.y, card.y, rows));
        if (scale > best.scale) best = {inRow, rows, scale};
    }
    // Limit the scale only after the search. Otherwise, arrangements above the limit would look
    // equal, and the shortest row would win instead of the best fit.
    best.scale = std::min(best.scale, LargestPreview);
    return best;
}

void PregameCardsView::Arrange() {
    _room = GetRect()->Size();
    _taken = _neighbour->Size();
    const stage::Vector2 taken = _taken + stage::Vector2{PreviewGap, PreviewGap};
    struct Choice {
        Rows rows;
        stage::Vector2 middle;
    };
    // Cuts strips off the room and gives the shift from its middle to the middle of what is left.
    // With 300 cut off at the bottom and 130 at the top, the cards move up by 85.
    const auto without = [this](float left, float bottom, float top) {
        return Choice{Fit({_room.x - left, _room.y - bottom - top}), {left / 2, (bottom - top) / 2}};
    };
    const bool isUpright = stage::Get<stage::Surface>().IsUpright();
    // The first area is beside the neighbour, the second above it and below the medals. An upright
    // screen has a third: above the neighbour and to the right of the medals.
    std::vector choices{without(taken.x, 0, 0), without(0, taken.y, isUpright ? UprightMedalsHeight : MedalsHeight)};
    if (isUpright) choices.push_back(without(UprightMedalsWidth, taken.y, 0));
    // If scales are equal, for example because both reached the limit, the earlier area wins.
    const Choice best = *std::ranges::max_element(choices, {}, [](const Choice& choice) { return choice.rows.scale; });
    const auto [cardsInRow, rows, scale] = best.rows;
    const stage::Vector2 step = _card->GetRect()->Size() * scale + stage::Vector2{PreviewGap, PreviewGap};
    // A tween that is still running would overwrite the new scale with its old target. Cards that
    // were still growing are at full size from here on.
    Tweens().KillAllTweens();
    const int count = static_cast<int>(_cards.size());
    for (int i = 0; i < count; ++i) {
        // The last row may be shorter and is centred by its own length. With five cards, three in
        // a row, the last two stand half a step to the left and right of the middle.
        const int row = i / cardsInRow, cardsHere = std::min(cardsInRow, count - row * cardsInRow);
        const stage::Vector2 place{static_cast<float>(i % cardsInRow) - static_cast<float>(cardsHere - 1) / 2,
            static_cast<float>(rows - 1) / 2 - static_cast<float>(row)};
        const auto& card = _cards[static_cast<std::size_t>(i)];
        card->GetRect()->SetAnchoredPosition(best.middle + place * step);
        card->GetTransform().SetLocalScale({scale, scale, 1});
    }
}

}  // namespace Engine
