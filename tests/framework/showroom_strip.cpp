/*
 * Fills a demo strip with cloned postcards and wires up its buttons. InitScroll prepares the
 * postcards and their subscriptions, and its result goes straight into SettingUpScroll. GetData
 * adds numbered records for the examples that show more records than postcards.
 */
#include "tests/framework/showroom_strip.h"

namespace Showroom {

STAGE_REGISTER(ScrollRectExtendedItemExample);
STAGE_REGISTER(ScrollRectExtendedExample);
STAGE_REGISTER(TestNavBarButton);

void ScrollRectExtendedItemExample::SetData(const std::any& data) {
    Id = std::any_cast<TestItemData>(data).Id;
    _text->SetText("Room " + std::to_string(Id));
}

void ScrollRectExtendedItemExample::OnStart() {
    _presses = _button->OnClick.Subscribe([this] { OnClick.Raise(*this); });
}

Foundation::ScrollRectExtended::Items ScrollRectExtendedExample::InitScroll() {
    // Only missing postcards are cloned, so with 15 wanted and 15 present, a second example reuses
    // those of the first.
    stage::Object& content = _scroll->Content()->GetObject();
    while (static_cast<int>(content.ChildCount()) < _itemsCount) _itemPrefab->GetObject().Clone(&content).Show();
    Foundation::ScrollRectExtended::Items items;
    for (int i = 0; i < _itemsCount; ++i) {
        auto& item = *content.Child(i)->Find<ScrollRectExtendedItemExample>();
        item.SetIndex(i);
        item.SetData(ScrollRectExtendedItemExample::TestItemData{i});
        items.emplace_back(&item);
    }
    _scroll->UpdateItemPositionsBySiblingIndices();
    _label->SetText("");
    // The subscriptions of the previous example must end first, or one press on a button would
    // move the strip twice.
    _presses.End();
    _presses += _buttonNext->OnClick.Subscribe([this] { _scroll->TweenFrontOn(1); });
    _presses += _buttonBack->OnClick.Subscribe([this] { _scroll->TweenBackOn(1); });
    return items;
}

std::vector<std::any> ScrollRectExtendedExample::GetData() const {
    std::vector<std::any> data;
    for (int id = 0; id < _dataCount; ++id) data.emplace_back(ScrollRectExtendedItemExample::TestItemData{id});
    return data;
}

void ScrollRectExtendedExample::ClickExample() {
    _scroll->SettingUpScroll(InitScroll(), GetData(), true, MostHidden);
    // This has to follow InitScroll, which ends all the subscriptions in _presses.
    _presses += _scroll->OnClick.Subscribe([this](Foundation::ScrollItemSimple& item) {
        _scroll->TweenToCenter(item.Index());
        _label->SetText(std::to_string(static_cast<ScrollRectExtendedItemExample&>(item).Id));
    });
}

}  // namespace Showroom
