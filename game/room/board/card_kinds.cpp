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

// Nothing when the template has a view of another kind.
template <class T, class TView = CardBaseView>
std::shared_ptr<CardController> Make(CardBaseView* view) {
    return dynamic_cast<TView*>(view) ? std::make_shared<T>() : nullptr;
}

}  // namespace

std::shared_ptr<CardController> MakeCard(CardControllerType kind, CardBaseView& view) {
    static const std::map<CardControllerType, std::shared_ptr<CardController> (*)(CardBaseView*)> kinds = {
        {Standard, &Make<CardBaseController<CardBaseView>>},
        {VerticalUp, &Make<CardVerticalUpController, CardVerticalView>},
        {VerticalDown, &Make<CardVerticalDownController, CardVerticalView>},
        {Path, &Make<CardPathController, CardPathView>},
        {Random, &Make<CardRandomController>},
        {SequenceRandom, &Make<CardSequenceRandomController>},
        {Compound, &Make<CardCompoundController>},
        {ImageReveal, &Make<CardImageRevealController>},
    };
    auto card = kinds.at(kind)(&view);
    return card ? card : MakeCard(Standard, view);
}

}  // namespace Engine
