// A button that sells something for coins, credits or gems. It is disabled when pressed, and enabled again if the
// purchase fails.
//
//     View()->_skipButton->SetPrice(ItemType::Gems, 40);
//     Keep(View()->_skipButton->WhenPressed([this](ResultCallback done) { Skip(std::move(done)); }));
#pragma once

#include "framework/ui/widgets/extended_button.h"
#include "game/inventory/item_type.h"

namespace stage {
class Image;
}

namespace Engine {

class PriceButton final : public ExtendedButton {
public:
    void SetPrice(ItemType type, std::int64_t amount);

private:
    // Opens the shop if the player can't pay.
    bool CanSendRequest() override;
    void ShowIcon();

    stage::Ref<stage::Image> _icon;
    stage::Ref<stage::Text> _amount;

    ItemType _type{};
    std::int64_t _price = 0;

    STAGE_DESCRIBE(PriceButton, (ExtendedButton), _icon, _amount)
};

}  // namespace Engine
