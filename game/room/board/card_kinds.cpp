/*
 * Picks the controller for a card: a table maps each kind to a maker, which first looks for the
 * view type that it asks for, and a standard card replaces one that can't be made.
 */
#include "game/room/board/card_kinds.h"

#include <map>

#include "game/room/board/card_compound.h"
#include "game/room/board/card_image_reveal.h"
#include "game/room/board/card_path.h"
#include "game/room/board/card_random.h"
#include "game/room/board/card_vertical.h"

namespace Engine {

namespace {

using enum CardControllerType;

// Returns null if the card's template lacks the component that this kind needs.
template <class T, class TView = CardBaseView>
std::shared_ptr<CardController> Make(const CardBaseView& view) {
    // The view found serves only as a test; the controller isn't tied to it here.
    return view.GetObject().Find<TView>() ? std::make_shared<T>() : nullptr;
}

}  // namespace

std::shared_ptr<CardController> MakeCard(CardControllerType kind, CardBaseView& view) {
    static const std::map<CardControllerType, std::shared_ptr<CardController> (*)(const CardBaseView&)> kinds = {
        {Standard, &Make<CardController>},
        {VerticalUp, &Make<CardVerticalUpController, CardVerticalView>},
        {VerticalDown, &Make<CardVerticalDownController, CardVerticalView>},
        {Path, &Make<CardPathController, CardPathView>},
        {Random, &Make<CardRandomController>},
        {SequenceRandom, &Make<CardSequenceRandomController>},
        {Compound, &Make<CardCompoundController>},
        {ImageReveal, &Make<CardImageRevealController>},
    };
    // A kind without an entry makes at() throw std::out_of_range. The recursion ends with
    // Standard, whose maker looks only for CardBaseView, the type of the view itself.
    auto card = kinds.at(kind)(view);
    return card ? card : MakeCard(Standard, view);
}

}  // namespace Engine
