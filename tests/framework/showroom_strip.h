// A strip of postcards with four examples: a plain strip, an endless one, one that shows many records on few postcards,
// and one with postcards that can be pressed.
#pragma once

#include "framework/ui/lists/scroll_strip.h"
#include "stage/screen/text.h"

namespace Showroom {

class ScrollRectExtendedItemExample final : public Foundation::ScrollItemSimple {
public:
    struct TestItemData {
        int Id = 0;
    };

    int Id = 0;

    // `data` is a TestItemData.
    void SetData(const std::any& data) override;
    void OnIndexChanged() override { _buttonText->SetText(std::to_string(Index())); }
    void OnStart() override;

private:
    stage::Ref<stage::Text> _text, _buttonText;
    stage::Ref<stage::Button> _button;
    stage::Subscription _presses;
    STAGE_DESCRIBE(ScrollRectExtendedItemExample, (ScrollItemSimple), _text, _buttonText, _button)
};

// A button in the row below the strip.
class TestNavBarButton final : public Foundation::BaseView<> {
    STAGE_DESCRIBE(TestNavBarButton, (Foundation::BaseView<>))
};

class ScrollRectExtendedExample final : public Foundation::BaseEngineBehaviour {
public:
    void NavigationExample() { _scroll->SettingUpScroll(InitScroll(), false, MostHidden); }
    void InfiniteExample() { _scroll->SettingUpScroll(InitScroll(), true, MostHidden); }
    void SwapDataExample() { _scroll->SettingUpScroll(InitScroll(), GetData(), false, MostHidden); }
    void ClickExample();

private:
    // If a strip reuses its postcards, it keeps at least this many hidden ones ready on each side.
    static constexpr int MostHidden = 3;

    Foundation::ScrollRectExtended::Items InitScroll();
    std::vector<std::any> GetData() const;

    stage::Ref<ScrollRectExtendedItemExample> _itemPrefab;
    int _itemsCount = 15, _dataCount = 50;
    stage::Ref<Foundation::ScrollRectExtended> _scroll;
    stage::Ref<stage::Button> _buttonNext, _buttonBack;
    stage::Ref<stage::Text> _label;
    stage::Subscriptions _presses;
    STAGE_DESCRIBE(ScrollRectExtendedExample, (Foundation::BaseEngineBehaviour), _itemPrefab, _itemsCount, _dataCount,
        _scroll, _buttonNext, _buttonBack, _label)
};

}  // namespace Showroom
