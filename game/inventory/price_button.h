// Sells something for what the game itself pays out: coins, credits, gems. It rests from the press until the answer.
//
//     View()->_buyButton->SetPrice(ItemType::Gems, 40);
//     Keep(View()->_buyButton->WhenPressed([this](ResultCallback done) { GetFeature<Clubs>()->Found(std::move(done));
//     }));
#pragma once

#include "framework/ui/widgets/extended_button.h"
#include "game/inventory/item_type.h"

namespace stage {
class Image;
}

namespace Engine {

class PriceButton final : public ExtendedButton {
public:
    // `before` is what it costs without the discount.
    void SetPrice(ItemType type, std::int64_t amount, std::int64_t before = 0);

private:
    // Who can't pay is led to the shop instead.
    bool MayAsk() override;
    void ShowIcon();

    stage::Ref<stage::Image> _icon;
    stage::Ref<stage::Text> _amount;
    // Crossed out.
    stage::Ref<stage::Text> _before;

    ItemType _type{};
    std::int64_t _price = 0;

    STAGE_DESCRIBE(PriceButton, (ExtendedButton), _icon, _amount, _before)
};

}  // namespace Engine
