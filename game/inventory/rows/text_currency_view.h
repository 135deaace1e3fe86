// Shows how much the player has of one kind of item, as a text in a template.
#pragma once

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/inventory/item_type.h"
#include "stage/screen/text.h"

namespace Engine {

class TextCurrencyView final : public SubView<> {
public:
    Engine::ItemType ItemType() const { return _itemType; }
    void SetValue(std::int64_t amount);

private:
    stage::Ref<stage::Text> _textField;
    Engine::ItemType _itemType = Engine::ItemType::Coins;
    std::string _prefix;
    // Whether the amount is shortened: 12.3K instead of 12345.
    bool _trimValues = true;

    STAGE_DESCRIBE(TextCurrencyView, (SubView<>), _textField, _itemType, _prefix, _trimValues)
};

// Shows the amount at the time when the screen opens, and doesn't follow later changes.
class TextCurrencyViewController final : public BaseViewController<TextCurrencyView> {
    void OnViewLoaded() override;
};

}  // namespace Engine
