/*
 * Switches between tabs so that one is shown at a time. TabSet::Start wires each tab to Select and
 * hides them all, so Select has to follow before a tab is visible; it hides the old tab and shows
 * the new one.
 */
#include "framework/ui/widgets/tabs.h"

#include "framework/logs/debugger.h"
#include "framework/ui/shown.h"

namespace Foundation {

STAGE_REGISTER(BaseTabButtonView);
STAGE_REGISTER(TabButtonView);

class TabController final : public BaseTabController<TabView> {};
REGISTER_SCREEN(TabView, TabController);

void BaseTabButtonView::SetCount(std::int64_t count) {
    // A negative count hides the counter as well.
    SetShown(_counter, count > 0);
    if (_counterText) _counterText->SetText(std::to_string(count));
}

void TabButtonView::ChangeSelectionState(bool isChosen) {
    SetShown(_chosen, isChosen);
    SetShown(_idle, !isChosen);
}

int TabSet::Start(std::vector<std::shared_ptr<ITabController>> tabs, int initialIndex) {
    _tabs = std::move(tabs);
    for (int i = 0; i < Count(); ++i) {
        const auto& tab = _tabs[static_cast<std::size_t>(i)];
        tab->Init([this, i] { Select(i); }, i);
        tab->HideTab();
    }
    _current = initialIndex >= 0 && initialIndex < Count() ? initialIndex : 0;
    return _current;
}

void TabSet::Select(int index) {
    if (index < 0 || index >= Count())
        return Debugger::LogError("[View][Tabs] a tab that does not exist was selected",
            "index " + std::to_string(index) + ", " + std::to_string(Count()) + " tabs");
    // Hiding comes first, so selecting the tab that is already shown leaves it visible.
    _tabs[static_cast<std::size_t>(_current)]->HideTab();
    _current = index;
    _tabs[static_cast<std::size_t>(index)]->ShowTab();
}

}  // namespace Foundation

namespace stage {
STAGE_COMPILE(Foundation::BaseTabButtonView);
}
