#include "game/room/board/card_kinds.h"

#include <map>

#include "game/room/board/card_controller.h"

namespace Engine {

namespace {

template <class T>
std::shared_ptr<CardController> Make() {
    return std::make_shared<T>();
}

}  // namespace

std::shared_ptr<CardController> MakeCard(CardControllerType kind) {
    static const std::map<CardControllerType, std::shared_ptr<CardController> (*)()> kinds = {
        {CardControllerType::Standard, &Make<CardBaseController<CardBaseView>>},
    };
    const auto found = kinds.find(kind);
    return found == kinds.end() ? MakeCard(CardControllerType::Standard) : found->second();
}

}  // namespace Engine
